/*
 * Walks a tree of files and folders into the list for a disc and settles what happens where a name
 * is taken. add() starts the walk, which calls back into enter(), meet() and leave(). The folders
 * entered so far form a stack, whose top gives the disc path and the rules for what comes next.
 * Answers given for all, and a cancel, outlast one add() and apply to the next.
 */
#include "engine/disclib/tree_adder.h"

#include "platform/system/mounts.h"
#include "platform/system/paths.h"

namespace tovan::engine {

using recorder::CatalogEntry;
using recorder::Result;

void TreeAdder::add(const TreeRecord& source, std::u16string mediaPath) {
    if (isCancelled_) return;
    top_ = std::move(mediaPath);
    files_.noteSourceDisk(source.above(), source.diskAbove());
    source.follow(*this);
}

std::u16string TreeAdder::pathOf(const TreeEntry& entry) const {
    return folders_.empty() ? top_ : folders_.back().path + u'\\' + fromHostName(entry.name());
}

// Has to run first for an entry: at the top of the walk it sets asked_, which the checks compare
// with. A project file is passed over when met below a chosen folder, but not when it was chosen
// itself.
bool TreeAdder::isPassedOver(const TreeEntry& entry) {
    if (folders_.empty()) asked_ = entry.path;
    return own_.isLeftOut(entry.path, asked_) || passedOver_.contains(entry.path) ||
           (entry.path != asked_ && files_.projectFiles().contains(entry.path));
}

// Returns true only after pushing the folder, so that the pop in leave() has its counterpart.
bool TreeAdder::enter(const TreeEntry& entry) {
    if (isPassedOver(entry)) return false;
    Folder folder{pathOf(entry), isMerging()};
    if (staysOut(folder.path, entry)) return false;
    folder.isAnother = folders_.empty() && files_.choices().followsAnother(folder.path, entry);
    // A folder directly in a merged one gets no known, so staysOut() holds back nothing that lies
    // in it.
    if (!folder.isAnother && !isMerging() && files_.choices().follows(folder.path, entry.path))
        folder.known = files_.sourcesIn(folder.path);
    files_.noteSourceDisk(entry.path, entry.id.device);
    const Result result = noted(files_.add(folder.path, entry), folder.path, entry);
    const auto existing = result == Result::exists ? files_.find(folder.path) : std::nullopt;
    // Where the name was free, only done lets the walk in; where it was taken, joins() or
    // replaces() decides.
    const bool isIn = !existing          ? result == Result::done
                      : existing->folder ? joins(*existing, folder, entry)
                                         : replaces(*existing, folder.path, entry);
    if (!isIn) return false;
    if (readers_ == For::computers)
        files_.choices().follow(folder.path, entry.path, diskOf(entry), entry.identity);
    folders_.push_back(std::move(folder));
    return true;
}

bool TreeAdder::staysOut(const std::u16string& path, const TreeEntry& entry) {
    // A path that is still in the list is not held back here; it goes on to the handling of taken
    // names.
    if (folders_.empty() || !folders_.back().known || files_.find(path)) return false;
    const std::u16string source = fromHostPath(entry.path);
    // Its user has given it another name.
    if (folders_.back().known->contains(source)) return true;
    if (!files_.choices().isTakenOut(path, entry)) return false;
    notAdded_.push_back({source, FET_TakenOut});
    return true;
}

const std::string& TreeAdder::diskOf(const TreeEntry& entry) {
    // The id is looked up once for each disk number, even when that yields an empty one. The
    // reference stays valid because a std::map does not move its elements as it grows.
    const auto [disk, isNew] = disks_.try_emplace(entry.id.device);
    if (isNew) disk->second = idOfRemovableDisk(entry.id.device);
    return disk->second;
}

void TreeAdder::meet(const TreeEntry& entry) {
    if (isPassedOver(entry)) return;
    const std::u16string path = pathOf(entry);
    if (staysOut(path, entry)) return;
    if (entry.kind == TreeEntry::Kind::link && readers_ == For::players)
        return leaveOut(path, entry.path, FET_MissingFile);
    // What could not be had from a folder gives way to another's, too.
    const bool isFree = isMerging() && !files_.find(path);
    const Result result = isFree ? files_.replace(path, entry) : files_.add(path, entry);
    if (noted(result, path, entry) != Result::exists) return;
    // From here on the name is taken. Each step is tried only when the one before has declined, so
    // replaces(), which may ask, comes last.
    const bool isBelow = !folders_.empty();
    if (isBelow && files_.addAgain(path, entry)) return;
    if (isMerging() && files_.addRecorded(path, entry)) return;
    if (const auto existing = files_.find(path)) replaces(*existing, path, entry);
}

void TreeAdder::leaveOut(std::u16string_view path, const std::string& source,
                         FileErrorType reason) {
    files_.leaveOut(path, source, reason);
    notAdded_.push_back({fromHostPath(source), reason});
}

// Hands the result back unchanged, so callers can wrap a call in it. A result of exists is no
// refusal yet, since the name may still be settled.
Result TreeAdder::noted(Result result, const std::u16string& path, const TreeEntry& entry) {
    const bool isRefused = result != Result::done && result != Result::exists;
    // The recording asks about what a folder holds and a disc cannot have.
    if (isRefused && folders_.empty())
        notAdded_.push_back({fromHostPath(entry.path), files_.whyLeftOut(path, entry.path)});
    return result;
}

TreeAdder::Answer TreeAdder::ask(const CatalogEntry& existing, const std::u16string& path,
                                 const TreeEntry& entry) {
    const Answer answer = ask_(existing, path, fromHostPath(entry.path));
    // A missing answer compares unequal to RRT_Cancel, so the walk goes on without one.
    isCancelled_ = answer == RRT_Cancel;
    return answer;
}

/// Both are folders.
bool TreeAdder::joins(const CatalogEntry& existing, Folder& folder, const TreeEntry& entry) {
    const bool isFromThere = existing.source == fromHostPath(entry.path) && !folder.isAnother;
    if (folder.isMerged || folder.known || isFromThere) return true;
    folder.isMerged = mergesAll_;
    if (folder.isMerged) return true;
    const Answer answer = ask(existing, folder.path, entry);
    mergesAll_ = answer == RRT_YesToAll;
    folder.isMerged = mergesAll_ || answer == RRT_Yes;
    // Without an answer the folder is joined but not merged, so clashes between files in it are
    // still settled one by one. RRT_No keeps the whole folder out.
    return folder.isMerged || !answer;
}

/// At least one of the two is a file.
bool TreeAdder::replaces(const CatalogEntry& existing, const std::u16string& path,
                         const TreeEntry& entry) {
    const bool areFiles = !existing.folder && entry.kind != TreeEntry::Kind::folder;
    const bool isMerged = areFiles && isMerging();
    // With a folder on either side the question is put each time, even after RRT_YesToAll.
    const bool isAgreed = isMerged || (areFiles && replacesAll_);
    const Answer answer = isAgreed ? RRT_Yes : ask(existing, path, entry);
    if (answer == RRT_Yes || answer == RRT_YesToAll) {
        replacesAll_ |= areFiles && answer == RRT_YesToAll;
        const auto agreed = isMerged ? FileList::Agreed::toMerge : FileList::Agreed::toReplace;
        // For enter(), true means that the folder has taken the file's place and can be walked.
        return noted(files_.replace(path, entry, agreed), path, entry) == Result::done;
    }
    const std::u16string source = fromHostPath(entry.path);
    const bool isUnanswered = !answer && existing.source != source;
    // Nobody has heard of it, so the recording will tell.
    if (isUnanswered) files_.leaveOut(path, entry.path, FET_InvalidFileName);
    // RRT_No between two files names nothing, and neither does a cancel.
    if (isUnanswered || (answer == RRT_No && !areFiles)) notAdded_.push_back({source, {}});
    return false;
}

}  // namespace tovan::engine
