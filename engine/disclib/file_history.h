#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace tovan::engine {

/// By which a project knows one disc, or several. One has more than one name once another program
/// has continued it.
using DiscNames = std::set<std::u16string>;

/// What a project knows of one of its files beside what that is now. Versions are texts of the
/// file list.
class FileHistory {
  public:
    /// What a disc has at a path; empty where that is no file.
    using VersionAt = std::function<std::u16string(const std::u16string& path)>;

    FileHistory() = default;
    /// As a project has saved it.
    explicit FileHistory(std::u16string_view notes);
    std::u16string notes() const;

    /// A disc that has the file in one of these has that very file, and no other of its name.
    bool holds(const std::u16string& version) const;
    bool holdsOnly(const std::u16string& version) const;
    /// Empty when it knows none.
    std::u16string newest() const;
    void goOnWith(const std::u16string& version);
    /// Another file has its place, and looks the same: two pictures of one size have swapped their
    /// names. Only discs that get it from now on have it.
    void goOnWithAnother(const std::u16string& path);
    /// Its place is another from now on. The discs have it where it was.
    void leave(const std::u16string& path);
    bool wasRecordedOn(const DiscNames& disc) const;
    /// One disc, by its names, has the file only where `versionAt` still tells one of its versions.
    /// Its place is `path`.
    void forgetWhereGone(const DiscNames& disc, const std::u16string& path,
                         const VersionAt& versionAt);
    /// Whether a disc that has a file in this version has the newest one.
    bool isOn(const DiscNames& disc, const std::u16string& version) const;

    /// Whether its user has agreed that the newest version replaces another on a disc. They are
    /// asked again about the next one.
    bool mayReplace(const std::u16string& version) const { return replaceable_.contains(version); }
    void agreeToReplace(const std::u16string& version) { replaceable_.insert(version); }
    void agreeToReplaceAll();

    /// The very file (TreeEntry::identity); 0 where nobody knows.
    std::uint64_t identity = 0;
    /// What the list has put behind its name on the disc, since that was taken; 0 for nothing.
    int number = 0;
    /// Those that have got the file at its place, as the file list names them.
    DiscNames discs;
    /// The same for its earlier places, by their paths.
    std::map<std::u16string, DiscNames> earlier;
    /// Whether any disc has got it, wherever its place was then. It may be there no more.
    bool wasRecorded = false;
    /// Whether the disc that the project was on last had it by its own records when that was let
    /// go.
    bool isOnLastDisc = false;

  private:
    /// The newest last.
    std::vector<std::u16string> versions_;
    std::set<std::u16string> replaceable_;
    /// Another had its place that looked the same, so only `discs` are known to have this one.
    bool isMistakable_ = false;
};

/// Takes those out of the discs of a file by which one disc is known.
DiscNames takeNames(DiscNames& discs, const DiscNames& names);

}  // namespace tovan::engine
