#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "platform/system/tree_walk.h"

namespace tovan::engine {

/// That of a name in a folder of the host, whatever has it there: programs write a document anew as
/// another file. `folder` is the identity of that folder, or 0 where its disk keeps none.
std::uint64_t identityOfPlace(std::uint64_t folder, std::string_view path);

/// The files and folders that its user has taken out of a list, with all that lay in them. They are
/// known by what they are (TreeEntry::identity), so they are found under any name and in any
/// folder, and by where they were.
class TakenOut {
  public:
    TakenOut() = default;
    /// As a project has saved it.
    explicit TakenOut(std::u16string_view notes);
    std::u16string notes() const;

    bool isEmpty() const { return known_.empty(); }
    void add(std::uint64_t identity);
    void add(const TakenOut& others);
    /// Its user has put it in again.
    void erase(std::uint64_t identity) { known_.erase(identity); }

    bool holds(std::uint64_t identity) const { return known_.contains(identity); }
    bool mayHoldCopyOf(const TreeEntry& entry) const {
        return entry.kind == TreeEntry::Kind::file &&
               holds(identityOfCopies(entry.size, entry.lastWrite));
    }
    /// Whether something was taken out from there.
    bool holdsPlace(std::uint64_t folder, std::string_view path) const {
        return holds(identityOfPlace(folder, path));
    }

  private:
    std::set<std::uint64_t> known_;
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
        /// Nobody has seen it: its place decides.
        unknown,
        /// The list has it, maybe under another name.
        kept,
        /// Or it may be a copy of what was.
        takenOut,
    };
    Standing of(const TreeEntry& entry) const;
    /// Whether something was taken out from this place in a folder, whatever has it by now.
    bool isPlaceOfTakenOut(std::uint64_t folder, std::string_view path) const {
        return takenOut_.holdsPlace(folder, path);
    }

    bool isKept(std::uint64_t identity) const { return kept_.contains(identity); }
    /// Where it was at the last look.
    const std::u16string& sourceOf(std::uint64_t kept) const { return kept_.at(kept); }
    bool isAnyTakenOut() const { return !takenOut_.isEmpty(); }
    /// Whether something that was taken out has got the place of what the list has there.
    bool isTakenOut(const TreeEntry& entry) const {
        return !isKept(entry.identity) && takenOut_.holds(entry.identity);
    }

  private:
    TakenOut takenOut_;
    std::unordered_map<std::uint64_t, std::u16string> kept_;
    std::unordered_set<std::uint64_t> twins_;
};

}  // namespace tovan::engine
