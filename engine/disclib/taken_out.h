#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "platform/system/tree_walk.h"

namespace tovan::engine {

/// The files and folders that its user has taken out of a list. They are known by what they are
/// (TreeEntry::identity), so they stay out under any name and in any folder.
class TakenOut {
  public:
    TakenOut() = default;
    /// As a project has saved it.
    explicit TakenOut(std::u16string_view notes);
    std::u16string notes() const;

    bool isEmpty() const { return chosen_.empty() && related_.empty(); }
    void add(std::uint64_t identity);
    /// What lay in a folder that was taken out, or may be a copy: nobody has chosen it by itself.
    void addRelated(std::uint64_t identity);
    void add(const TakenOut& others);
    /// Its user has put it in again.
    void erase(std::uint64_t identity);

    bool holds(std::uint64_t identity) const { return chosen_.contains(identity); }
    bool holdsOrRelates(std::uint64_t identity) const {
        return holds(identity) || related_.contains(identity);
    }
    bool mayHoldCopyOf(const TreeEntry& entry) const {
        return entry.kind == TreeEntry::Kind::file &&
               holdsOrRelates(identityOfCopies(entry.size, entry.lastWrite));
    }

  private:
    std::set<std::uint64_t> chosen_;
    std::set<std::uint64_t> related_;
};

/// Tells whose something is that lies in the folders of a list by now.
class Belongings {
  public:
    Belongings() = default;
    explicit Belongings(TakenOut takenOut) : takenOut_(std::move(takenOut)) {}
    /// The list has it from there.
    void keep(std::uint64_t identity, std::u16string source) {
        if (identity != 0) kept_.emplace(identity, std::move(source));
    }
    /// What looks like a file of the list is told from that by its content.
    void keepApart(std::uint64_t identityOfCopies) { twins_.insert(identityOfCopies); }
    /// As lookAtEntry() has it, or a walk.
    TreeEntry identified(TreeEntry entry) const;

    enum class Standing {
        /// Nobody has seen it: its name decides.
        unknown,
        /// The list has it, maybe under another name.
        kept,
        takenOut,
        /// It may have been taken out, so no disc gets it before its user was asked.
        doubtful,
    };
    Standing of(const TreeEntry& entry) const;

    bool isKept(std::uint64_t identity) const { return kept_.contains(identity); }
    /// Where it was at the last look.
    const std::u16string& sourceOf(std::uint64_t kept) const { return kept_.at(kept); }
    bool isAnyTakenOut() const { return !takenOut_.isEmpty(); }
    /// Whether something that was taken out has got the place of what the list has there.
    bool isTakenOut(const TreeEntry& entry) const {
        return !isKept(entry.identity) && takenOut_.holdsOrRelates(entry.identity);
    }

  private:
    TakenOut takenOut_;
    std::unordered_map<std::uint64_t, std::u16string> kept_;
    std::unordered_set<std::uint64_t> twins_;
};

}  // namespace tovan::engine
