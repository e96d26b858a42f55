#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/disclib/taken_out.h"
#include "platform/system/tree_walk.h"

namespace tovan::engine {

/// What was taken out of a folder, by the names that it had there: which file or folder that was,
/// as TreeEntry has it.
using TakenOutNames = std::map<std::u16string, std::uint64_t>;

/// A folder of the disc that is a folder of the host, whatever comes into that and goes from it,
/// less what its user has taken out. Several may have become one on the disc.
struct FollowedFolder {
    std::u16string path;
    /// The host's own path, which stays the same when its disk is out.
    std::string source;
    /// As idOfRemovableDisk() knows it.
    std::string disk;
    /// The names there that the list has, under whatever name, or could not have.
    std::set<std::u16string> known{};
    TakenOutNames takenOut{};
    /// Whether a file is among them, or in a folder below.
    bool hasFiles = false;
    /// As TreeEntry has it; 0 where nobody knows.
    std::uint64_t identity = 0;
    /// It has come in the place of another one, whatever it holds.
    bool isAgreed = false;
};

/// What its user has chosen for a list, and what they have taken out of it: which file or folder of
/// the host has each place on the disc, and which folders the list follows. Whatever comes into a
/// list, leaves it or has another place is told here, once, by what it is.
///
/// Any thread may use it.
class Choices {
  public:
    // What its user does

    /// Whatever was taken out before, they want to have this.
    void putIn(std::u16string_view path, const TreeEntry& entry);
    /// What goes from a place.
    struct Removed {
        /// From where it is; empty for nothing.
        std::string source;
        /// From where something could not be had there.
        std::vector<std::string> lacking;
        /// Both of what lies below it, each with its path on the disc.
        std::vector<std::pair<std::u16string, std::string>> below;
        /// That of each file (identityOfCopies).
        std::vector<std::uint64_t> copies;
    };
    void takeOut(const std::u16string& path, const Removed& removed);
    /// It has another place on the disc.
    void move(std::u16string_view path, const std::u16string& to);
    /// Nobody has taken it out.
    void forget(std::u16string_view path);

    // What happens outside

    /// A folder of the host has gone to another path.
    void moveSources(const std::string& before, const std::string& now);
    /// Which files lie now at the places from which the list has those at these paths.
    using Identities = std::map<std::u16string, std::uint64_t>;
    void noteIdentities(const Identities& found);
    /// Something in a followed folder of the host has got the place of what was taken out there.
    void keepOut(const std::string& source, std::uint64_t identity);
    /// What the last look has found in the followed folders and does not bring into the list, by
    /// the paths of the host. It may have been taken out, or lies in a folder that was.
    struct Held {
        std::uint64_t identity = 0;
        /// What it is and holds, and where.
        TakenOut all;
    };
    using HeldBack = std::map<std::string, Held>;
    void holdBack(HeldBack found);
    /// A recording has named that and was made without it, so its user has taken it out.
    void keepOutHeldBack();

    // Which folders it follows

    void follow(std::u16string_view path, const std::string& source, const std::string& disk,
                std::uint64_t identity = 0);
    /// With those below it.
    void unfollow(const FollowedFolder& folder);
    /// What is in the place of a folder of the host is followed from now on, with those below it,
    /// of which nobody knows yet which they are.
    void followInstead(const std::string& folder, const std::string& disk, std::uint64_t identity);
    bool follows(const std::u16string& path, const std::string& source) const;
    /// Whether another folder has taken the place of one that is followed there.
    bool followsAnother(const std::u16string& path, const TreeEntry& folder) const;
    /// Without what is known of them.
    std::vector<FollowedFolder> followedFolders() const;
    std::vector<FollowedFolder> followedAt(const std::u16string& path) const;

    // Who is who

    /// As TreeEntry has it; 0 where nobody knows.
    std::uint64_t identityAt(const std::u16string& path) const;
    TakenOut takenOut() const;
    /// Whether something in a followed folder stays out of the list, by the last look.
    bool isTakenOut(std::u16string_view path, const TreeEntry& entry) const;
    /// Whether its folders or files can tell more than that they have changed.
    bool mayHaveNews() const;

    // Saved projects, and those of other lists

    struct Note {
        std::u16string path;
        std::u16string text;
    };
    std::vector<Note> notes() const;
    static bool isNote(std::u16string_view text);
    void putBack(const Note& note);
    /// What its user has taken out, if a note tells that.
    static TakenOut takenOutOf(std::u16string_view note);

    void addTakenOut(const TakenOut& others);
    /// What another list follows at a path.
    void followToo(const Choices& other, const std::u16string& path, const std::u16string& place);
    void clear();

  private:
    struct Followed {
        std::string disk;
        std::uint64_t identity = 0;
        bool isAgreed = false;
        TakenOutNames takenOut{};
    };
    void keepOutUnlocked(const std::string& source, std::uint64_t identity);

    mutable std::mutex changing_;
    /// By the path on the disc, then by that of the folder on the host.
    std::map<std::u16string, std::map<std::string, Followed, std::less<>>> followed_;
    TakenOut takenOut_;
    HeldBack heldBack_;
    Identities identities_;
};

}  // namespace tovan::engine
