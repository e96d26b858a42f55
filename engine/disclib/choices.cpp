/*
 * Keeps which file or folder of the host stands at each path of a list, which folders of the host
 * the list follows and what its user has taken out. followed_ goes by the path on the disc and
 * then by that on the host, and each entry has the names that are missing there, while takenOut_
 * remembers by identity what shall stay out. The methods lock a plain mutex, so none may call
 * another that locks while it holds it. notes() and putBack() turn the followed folders and what
 * was taken out into text and back.
 */
#include "engine/disclib/choices.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/disclib/path_notes.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

/// Before a folder of the host that one of the disc follows, with the id of its disk, and before
/// what was taken out of it.
constexpr char16_t kFollowsMark = u'+';
constexpr char16_t kTakenOutMark = u'-';
/// Between the id of that disk and the identity of the folder.
constexpr char16_t kFolderMark = u'=';

std::string_view folderOf(std::string_view source) {
    return source.substr(0, source.rfind('/'));
}
std::u16string nameOf(std::string_view source) {
    // Without a slash, rfind() gives npos, which becomes 0 with the 1 added, so the whole text is
    // the name.
    return fromHostName(source.substr(source.rfind('/') + 1));
}

/// A path of the host for a project: by the time that it is opened, another disk may have the
/// letter, or none.
std::u16string withoutLetter(const std::string& path) {
    // Drops the root with its letter and joins the rest by backslashes: /home/music becomes
    // \home\music, and a bare root a single backslash.
    std::u16string result;
    for (const auto& name : std::filesystem::path(path).relative_path())
        result.append(u"\\").append(fromHostName(name.native()));
    return result.empty() ? u"\\" : result;
}
std::string atRoot(std::u16string_view path) {
    // The way back for putBack(): whatever letter the path once had, it is now looked for under
    // C:.
    return toHostPath(std::u16string(u"C:").append(path));
}

/// The folder from which something at a path is, if that is followed.
auto* folderAbove(auto& followed, std::u16string_view path, std::string_view source) {
    // Both parents have to fit: \Music\a.mp3 from /m/a.mp3 belongs to the entry for /m at \Music,
    // and to none if only one of them is there. The result points into the map, so it is good only
    // while the caller holds the lock.
    const auto here = followed.find(parentFolder(path));
    decltype(&here->second.begin()->second) above = nullptr;
    if (here == followed.end()) return above;
    const auto folder = here->second.find(folderOf(source));
    if (folder != here->second.end()) above = &folder->second;
    return above;
}

void addFolders(std::vector<FollowedFolder>& folders, const std::u16string& path,
                const auto& sources) {
    for (const auto& [source, each] : sources)
        folders.push_back({.path = path,
                           .source = source,
                           .disk = each.disk,
                           .takenOut = each.takenOut,
                           .identity = each.identity,
                           .isAgreed = each.isAgreed});
}

}  // namespace

// What its user does

void Choices::putIn(std::u16string_view path, const TreeEntry& entry) {
    const std::scoped_lock lock(changing_);
    auto* const folder = folderAbove(followed_, path, entry.path);
    if (folder) {
        folder->takenOut.erase(fromHostName(entry.name()));
        // It may have another name now than when it was taken out, so names that stand for the
        // same identity go as well.
        if (takenOut_.holds(entry.identity))
            std::erase_if(folder->takenOut,
                          [&](const auto& each) { return each.second == entry.identity; });
    }
    if (entry.identity != 0) identities_.insert_or_assign(std::u16string(path), entry.identity);
    if (takenOut_.isEmpty()) return;
    // The same thing can be noted by its place, by its identity and, for a file, by size and time.
    // What stayed noted here could keep it out again. Without an identity, only the place can be
    // cleared.
    takenOut_.erase(identityOfPlace(folder ? folder->identity : 0, entry.path));
    if (entry.identity == 0) return;
    takenOut_.erase(entry.identity);
    if (entry.kind != TreeEntry::Kind::folder)
        takenOut_.erase(identityOfCopies(entry.size, entry.lastWrite));
}

// Reads the identities of the path and of what lies below from identities_ and followed_, and
// leaves both as they are. So it has to run before forget() is called for that path.
void Choices::takeOut(const std::u16string& path, const Removed& removed) {
    const std::scoped_lock lock(changing_);
    // Later steps overwrite earlier ones: 0 for what could not be had, then the identity known at
    // the path, then that of each folder followed there.
    std::map<std::string, std::uint64_t> sources;
    for (const std::string& each : removed.lacking) sources[each] = 0;
    const auto known = identities_.find(path);
    if (!removed.source.empty())
        sources[removed.source] = known == identities_.end() ? 0 : known->second;
    // Several folders may have been merged into this one.
    if (const auto here = followed_.find(path); here != followed_.end())
        for (const auto& [source, folder] : here->second) sources[source] = folder.identity;
    // The place is noted even where no folder is followed, then with 0 for the folder. The folder
    // is handed back so that the loop below can also note the name in it.
    const auto takePlace = [&](const std::u16string& place, const std::string& source) {
        auto* const folder = folderAbove(followed_, place, source);
        takenOut_.add(identityOfPlace(folder ? folder->identity : 0, source));
        return folder;
    };
    for (const auto& [source, identity] : sources)
        if (auto* const folder = takePlace(path, source))
            folder->takenOut.insert_or_assign(nameOf(source), identity);

    // With all below it, wherever that goes.
    for (const auto& [place, source] : removed.below) takePlace(place, source);
    visitPaths(identities_, path,
               [&](const auto&, std::uint64_t identity) { takenOut_.add(identity); });
    visitPaths(followed_, path, [&](const auto&, const auto& folders) {
        for (const auto& [source, folder] : folders) takenOut_.add(folder.identity);
    });
    for (const std::uint64_t each : removed.copies) takenOut_.add(each);
}

void Choices::move(std::u16string_view path, const std::u16string& to) {
    // Both maps change under one lock, so no other thread sees them disagree. takenOut_ can stay,
    // as it does not go by paths on the disc.
    const std::scoped_lock lock(changing_);
    movePaths(identities_, path, to);
    movePaths(followed_, path, to);
}

void Choices::forget(std::u16string_view path) {
    const std::scoped_lock lock(changing_);
    movePaths(identities_, path, {});
    movePaths(followed_, path, {});
}

// What happens outside

void Choices::moveSources(const std::string& before, const std::string& now) {
    const std::scoped_lock lock(changing_);
    for (auto& [path, sources] : followed_) moveHostPaths(sources, before, now);
}

void Choices::noteIdentities(const Identities& found) {
    const std::scoped_lock lock(changing_);
    for (const auto& [path, identity] : found) identities_.insert_or_assign(path, identity);
}

void Choices::keepOut(const std::string& source, std::uint64_t identity) {
    const std::scoped_lock lock(changing_);
    keepOutUnlocked(source, identity);
}

// The caller holds changing_ already; locking it again here would hang.
void Choices::keepOutUnlocked(const std::string& source, std::uint64_t identity) {
    takenOut_.add(identity);
    const std::u16string name = nameOf(source);
    std::vector<TakenOutNames*> all;
    for (auto& [path, sources] : followed_)
        if (const auto folder = sources.find(folderOf(source)); folder != sources.end())
            all.push_back(&folder->second.takenOut);
    // A folder that the list has twice may lack it in one place alone.
    const auto lacksIt = [&](const TakenOutNames* names) { return names->contains(name); };
    // If the folder is followed at \A and \B and only \A lacks the name, only \A gets the new
    // identity and \B keeps the file. If neither lacks it, both do from now on.
    const bool isKnown = std::ranges::any_of(all, lacksIt);
    for (TakenOutNames* const names : all)
        if (!isKnown || lacksIt(names)) names->insert_or_assign(name, identity);
}

void Choices::holdBack(HeldBack found) {
    const std::scoped_lock lock(changing_);
    heldBack_ = std::move(found);
}

void Choices::keepOutHeldBack() {
    const std::scoped_lock lock(changing_);
    // The exchange empties heldBack_ first, so a second call without a new look has nothing to do.
    for (const auto& [source, held] : std::exchange(heldBack_, {})) {
        keepOutUnlocked(source, held.identity);
        takenOut_.add(held.all);
    }
}

// Which folders it follows

void Choices::follow(std::u16string_view path, const std::string& source, const std::string& disk,
                     std::uint64_t identity) {
    const std::scoped_lock lock(changing_);
    // An entry that is there already keeps its names taken out and its isAgreed; only disk and
    // identity are replaced.
    Followed& folder = followed_[std::u16string(path)][source];
    folder.disk = disk;
    folder.identity = identity;
}

void Choices::unfollow(const FollowedFolder& folder) {
    const std::scoped_lock lock(changing_);
    // Goes by both paths: other folders that were merged into the same place on the disc are still
    // followed.
    visitPaths(followed_, folder.path, [&](const auto&, auto& sources) {
        std::erase_if(sources,
                      [&](const auto& each) { return isWithin(each.first, folder.source); });
    });
}

void Choices::followInstead(const std::string& folder, const std::string& disk,
                            std::uint64_t identity) {
    const std::scoped_lock lock(changing_);
    for (auto& [path, sources] : followed_)
        for (auto& [source, each] : sources) {
            if (!isWithin(source, folder)) continue;
            each.disk = disk;
            // The identity is that of the folder itself. For those below, 0 keeps followsAnother()
            // from comparing them with the folders that were there before.
            each.identity = source == folder ? identity : 0;
            each.isAgreed = true;
        }
}

bool Choices::follows(const std::u16string& path, const std::string& source) const {
    const std::scoped_lock lock(changing_);
    const auto followed = followed_.find(path);
    return followed != followed_.end() && followed->second.contains(source);
}

bool Choices::followsAnother(const std::u16string& path, const TreeEntry& folder) const {
    // Takes no lock of its own, since followedAt() does and gives a copy. An identity of 0 on
    // either side proves nothing, so it does not count as another folder.
    return std::ranges::any_of(followedAt(path), [&](const FollowedFolder& each) {
        return each.source == folder.path && each.identity != 0 && folder.identity != 0 &&
               each.identity != folder.identity;
    });
}

std::vector<FollowedFolder> Choices::followedFolders() const {
    const std::scoped_lock lock(changing_);
    std::vector<FollowedFolder> folders;
    for (const auto& [path, sources] : followed_) addFolders(folders, path, sources);
    return folders;
}

std::vector<FollowedFolder> Choices::followedAt(const std::u16string& path) const {
    const std::scoped_lock lock(changing_);
    std::vector<FollowedFolder> folders;
    const auto here = followed_.find(path);
    if (here != followed_.end()) addFolders(folders, path, here->second);
    return folders;
}

// Who is who

std::uint64_t Choices::identityAt(const std::u16string& path) const {
    const std::scoped_lock lock(changing_);
    const auto known = identities_.find(path);
    return known == identities_.end() ? 0 : known->second;
}

TakenOut Choices::takenOut() const {
    const std::scoped_lock lock(changing_);
    return takenOut_;
}

bool Choices::isTakenOut(std::u16string_view path, const TreeEntry& entry) const {
    const std::scoped_lock lock(changing_);
    // Outside a followed folder the answer is false, even for something in heldBack_.
    const auto* const folder = folderAbove(followed_, path, entry.path);
    return folder && (folder->takenOut.contains(fromHostName(entry.name())) ||
                      heldBack_.contains(entry.path));
}

bool Choices::mayHaveNews() const {
    const std::scoped_lock lock(changing_);
    return !followed_.empty() || !takenOut_.isEmpty();
}

// Saved projects, and those of other lists

std::vector<Choices::Note> Choices::notes() const {
    const std::scoped_lock lock(changing_);
    std::vector<Note> notes;
    for (const auto& [path, sources] : followed_) {
        for (const auto& [source, each] : sources) {
            // Folder /home/music on disk ab with identity 0x1f gives "+ab=1f\home\music"; x.mp3
            // taken out of it with identity 0x2a gives "-2a\home\music\x.mp3". An identity of 0 is
            // left out.
            const std::u16string folder = withoutLetter(source);
            const std::u16string identity =
                each.identity ? kFolderMark + format(u"%x", each.identity) : u"";
            notes.push_back({path, kFollowsMark + fromUtf8(each.disk) + identity + folder});
            for (const auto& [name, which] : each.takenOut)
                notes.push_back({path, kTakenOutMark + (which ? format(u"%x", which) : u"") +
                                           joinPath(folder, name)});
        }
    }
    // Has no path of the host: putBack() and takenOutOf() know this note by its lack of a
    // backslash.
    if (!takenOut_.isEmpty()) notes.push_back({u"\\", kTakenOutMark + takenOut_.notes()});
    return notes;
}

bool Choices::isNote(std::u16string_view text) {
    return text.starts_with(kFollowsMark) || text.starts_with(kTakenOutMark);
}

void Choices::putBack(const Note& note) {
    const std::size_t start = note.text.find(u'\\');
    // Has to come before the lock below, as addTakenOut() takes that itself.
    if (start == note.text.npos) return addTakenOut(takenOutOf(note.text));
    const std::u16string facts = note.text.substr(1, start - 1);
    const std::u16string source = note.text.substr(start);
    const std::scoped_lock lock(changing_);
    auto& sources = followed_[note.path];
    if (note.text.starts_with(kTakenOutMark)) {
        // Makes the entry of the folder if its own note has not come yet, so the order of the
        // notes does not matter. Without digits the identity is 0, which is unknown.
        sources[atRoot(parentFolder(source))].takenOut[fileName(source)] =
            std::strtoull(toUtf8(facts).c_str(), nullptr, 16);
        return;
    }
    Followed& folder = sources[atRoot(source)];
    // For "ab=1f" end is 2, which gives disk ab and identity 0x1f. Without the mark, end is the
    // whole length, so all is the disk and the identity becomes 0.
    const std::size_t end = std::min(facts.find(kFolderMark), facts.size());
    folder.disk = toUtf8(facts.substr(0, end));
    const std::string identity = toUtf8(facts.substr(std::min(end + 1, facts.size())));
    folder.identity = std::strtoull(identity.c_str(), nullptr, 16);
}

TakenOut Choices::takenOutOf(std::u16string_view note) {
    const bool tellsIt = note.starts_with(kTakenOutMark) && note.find(u'\\') == note.npos;
    return tellsIt ? TakenOut(note.substr(1)) : TakenOut();
}

void Choices::addTakenOut(const TakenOut& others) {
    const std::scoped_lock lock(changing_);
    takenOut_.add(others);
}

void Choices::followToo(const Choices& other, const std::u16string& path,
                        const std::u16string& place) {
    // Takes both locks together, so two lists that copy from each other at once cannot block one
    // another. The other one must not be this same object, whose mutex would then be locked twice.
    const std::scoped_lock lock(changing_, other.changing_);
    const auto followed = other.followed_.find(path);
    if (followed == other.followed_.end()) return;
    for (const auto& [source, each] : followed->second) {
        Followed& here = followed_[place][source];
        here.disk = each.disk;
        here.identity = each.identity;
        here.isAgreed = each.isAgreed;
        // Adds to the names taken out here; one that is there already keeps its identity.
        here.takenOut.insert(each.takenOut.begin(), each.takenOut.end());
    }
}

void Choices::clear() {
    const std::scoped_lock lock(changing_);
    followed_.clear();
    takenOut_ = {};
    heldBack_.clear();
    identities_.clear();
}

}  // namespace tovan::engine
