/*
 * Finds out which source the copies below a destination were made from, using the records that
 * copies_ keeps of earlier copying. visitNames lists files by name within limits, and copiesOf
 * pairs those names with records. compare then samples both the copies and the files of the source
 * as it is now, and counts them in a Likeness. isSameSource weighs these counts. Since a look can
 * be partial, isAll is carried along, and an incomplete look never counts as proof that nothing is
 * there.
 */
#include "plugins/archive/recorder/copy_owners.h"

#include <sys/stat.h>

#include <cerrno>
#include <map>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/exact_copy.h"
#include "platform/system/disk_places.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "platform/system/tree_walk.h"
#include "plugins/archive/categories.h"
#include "plugins/framework/looked_at.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;
using Left = EarlierCopies::Left;

// The folders are relative to the top and include the top itself as an empty path. isAll turns
// false as soon as anything was left unread.
struct Looked {
    std::set<fs::path> folders;
    bool isAll = true;
};

/// Has the files below a folder visited, by their paths in it. It reads names alone, which is quick
/// however many a folder has; of very many folders it reads a part, and begins with those of
/// `first` and what lies in them. Other disks that are mounted there may keep silent.
template <class Visit>
Looked visitNames(const fs::path& top, const std::set<fs::path>& first, Visit visit) {
    constexpr std::size_t kMostFolders = 300;
    constexpr int kMostNames = 100'000;
    const MountedDisks mounts;
    std::error_code unknown;
    // Mount points are compared by resolved path, while the walk itself keeps to the path it was
    // given.
    const fs::path real = fs::weakly_canonical(top, unknown);
    Looked looked;
    // The map hands out the lowest turn first and equal turns in the order they were added. With A
    // in `first`, A waits as itself, A/x as beside, and both A/x/y and an unrelated B as last.
    enum Turn { itself, beside, last };
    std::multimap<Turn, fs::path> waiting{{itself, {}}};
    int names = 0;
    while (!waiting.empty() && looked.folders.size() < kMostFolders && names < kMostNames) {
        const fs::path folder = waiting.extract(waiting.begin()).mapped();
        // The top is exempt, being the empty path. A silent disk is skipped before it is opened,
        // since opening it could block.
        if (!folder.empty() && mounts.isMountPoint((real / folder).native()) &&
            !silentDiskOf(top / folder).empty()) {
            looked.isAll = false;
            continue;
        }
        const Turn next = !folder.empty() && first.contains(folder) ? beside : last;
        looked.folders.insert(folder);
        std::error_code failed, ignored;
        fs::directory_iterator entry(top / folder, fs::directory_options::skip_permission_denied,
                                     failed);
        for (; entry != end(entry) && names < kMostNames; entry.increment(failed), ++names) {
            const fs::path inside = folder / entry->path().filename();
            // Programs change what is theirs by themselves.
            if (inside.filename().native().starts_with('.')) continue;
            // A link is visited like a file even if it leads to a folder, so the walk cannot run
            // in circles.
            if (entry->is_symlink(ignored) || !entry->is_directory(ignored))
                visit(inside);
            else
                waiting.emplace(first.contains(inside) ? itself : next, inside);
        }
        // A folder that does not exist counts as fully read, because it surely holds nothing. Any
        // other error, or stopping at the limit of names, makes the look partial.
        looked.isAll &=
            entry == end(entry) && (!failed || failed == std::errc::no_such_file_or_directory);
    }
    // Folders still waiting mean that one of the two limits ended the walk.
    looked.isAll &= waiting.empty();
    return looked;
}

/// Every how many-th is enough to know them all. They are taken from everywhere, since folders may
/// list their oldest files first, and people delete those first.
std::size_t stepThrough(std::size_t count) {
    constexpr std::size_t kEnough = 500;
    // 499 files give a step of 1 and all are taken; 500 give 2 and so 250 files; 1200 give 3 and
    // so 400. The sample never exceeds 500.
    return count / kEnough + 1;
}

/// A sample of the files that can be looked at.
template <class File>
std::vector<const File*> sampleOf(const std::vector<File>& files, const auto& pathOf) {
    // taken and paths grow together, so that an index into silentDisks fits both. The pointers
    // lead into `files`, which must outlive the sample unchanged.
    std::vector<const File*> taken;
    std::vector<std::string> paths;
    for (std::size_t i = 0; i < files.size(); i += stepThrough(files.size())) {
        taken.push_back(&files[i]);
        paths.push_back(pathOf(files[i]));
    }
    const std::vector<std::string> silentDisks = silentDisksOf(paths);
    std::vector<const File*> sample;
    for (std::size_t i = 0; i < taken.size(); ++i)
        if (silentDisks[i].empty()) sample.push_back(taken[i]);
    return sample;
}

/// Then it may take its time over each file, and proves nothing.
bool isDiskFailing() {
    // errno is only good right after the failed call, so nothing may come between that call and
    // this question.
    return errno == EIO;
}

/// Cameras and recorders begin with the same names again once they are empty, and nobody saves all
/// of these files anew.
bool isRecording(const fs::path& file) {
    static const std::set<std::u16string, std::less<>> kExtensions = [] {
        std::set<std::u16string, std::less<>> all;
        for (const FileTypes kind : {kPhotos, kVideo, kMusic}) {
            for (const std::u16string_view each : split(categoryOf(kind).extensions, u","))
                all.emplace(each);
        }
        return all;
    }();
    // The extension keeps its leading dot and is put into lower case, so a match needs the
    // category lists to spell theirs that way.
    return kExtensions.contains(toLower(fromHostName(file.extension().native())));
}

/// Two recordings differ from the start. Reading a long one to its end would take too long.
bool beginAlike(const fs::path& one, const fs::path& other) {
    constexpr std::uint64_t kEnough = 1 << 20;
    std::error_code failed;
    // If neither size can be read, the two error values are equal, and only `failed` tells that
    // nothing was compared.
    if (file_size(one, failed) != file_size(other, failed) || failed) return false;
    bool isEnough = false;
    // Ends the comparison after 1 MiB. Stopping there counts as alike, whatever hasSameContent
    // returns for a comparison that was cut short.
    const auto goesOn = [&](std::uint64_t compared) {
        isEnough = compared >= kEnough;
        return !isEnough;
    };
    return hasSameContent(one, other, goesOn) || isEnough;
}

// Says whether a card was emptied and used again. With no recording the same, 4 changed and 1
// gone, 5 reaches the minimum of 3; if 2 copies in all are still the same, 2 < 5 holds and the
// card counts as refilled. With 5 such copies it does not.
bool isRefilled(const Likeness& seen) {
    constexpr int kFew = 3;
    const auto& [same, changed, gone] = seen.copiedRecordings;
    const bool isAnyLeft = same + seen.recordings.same > 0;
    const bool areNamesTaken = changed + seen.recordings.changed > 0;
    // Where people work, a few pictures may all be new ones by now.
    const bool isLittleElseLeft = seen.copies.same < changed + gone;
    return !isAnyLeft && areNamesTaken && changed + gone >= kFew && isLittleElseLeft;
}

}  // namespace

bool isSameSource(const Likeness& seen, SourcePlace place) {
    // Here the source is presumed to be the same one, and only signs of a refilled card speak
    // against it.
    if (place == SourcePlace::itself) return !isRefilled(seen);
    const Likeness::Sample &copies = seen.copies, &files = seen.files;
    const auto areMostSame = [](const Likeness::Sample& sample, int more = 0) {
        return sample.same > sample.changed + sample.alone + more;
    };
    // Copies that were read only in part are not enough by themselves; the files of the source
    // must then agree as well.
    if (areMostSame(copies) && (seen.hasAllCopies || areMostSame(files))) return true;
    // Cards of one maker have a few files in common, which prove nothing, least of all where a copy
    // would give way. Many delete photos once they are saved, so those that are left have to do.
    constexpr int kInCommon = 10;
    // The second test leaves out originals that are gone, and each changed file weighs ten. With 4
    // alone and 1 changed, more than 4 + 10 * 2 = 24 must be the same, so 25 pass; with 2 changed
    // the bar rises to 34.
    return place == SourcePlace::same &&
           (areMostSame(copies, kInCommon) ||
            files.same > files.alone + kInCommon * (1 + files.changed));
}

CopyOwners::CopyOwners(std::u16string_view destination, const std::vector<std::u16string>& folders,
                       std::vector<std::u16string> others)
    : destination_(destination),
      copies_(findHostPath(destination), EarlierCopies::Use::lookingUp),
      others_(std::move(others)) {
    const fs::path top = findHostPath(destination);
    for (const std::u16string& name : folders) tops_.push_back(top / toHostName(name));
    // The destination itself must stay last, since placesOf and mayBeIn take it from tops_.back().
    tops_.push_back(top);
}

std::optional<CopyOwners::Original> CopyOwners::originalOf(std::u16string_view copy) const {
    const std::string path = toHostPath(copy);
    struct stat there {};
    if (lstat(path.c_str(), &there) != 0) return {};
    for (const fs::path& top : tops_) {
        if (!isWithin(path, top.native())) continue;
        // A copy can lie within several tops. With the destination /d and a folder P, /d/P/x is
        // tried as x first and then as P/x.
        const fs::path inside = fs::path(path).lexically_relative(top);
        for (const std::u16string& source : others_) {
            const fs::path original = toHostPath(source) / inside;
            const auto* const left = copies_.find(original, path);
            // A record alone is not enough: the file there now must still be the one that the
            // copying left, or it has been replaced since.
            if (left && EarlierCopies::isLeftBy(*left, there))
                return Original{fromHostPath(original.native()), source};
        }
    }
    return {};
}

CopyOwners::Paths CopyOwners::placesOf(const fs::path& source) const {
    Paths places = tops_;
    // Copies may also lie under the full path of their source: for /home/a and the destination /d
    // this adds /d/home/a.
    places.push_back(tops_.back() / source.relative_path());
    return places;
}

CopyOwners::Copies CopyOwners::copiesOf(std::u16string_view source, const Paths& places,
                                        const std::set<fs::path>& first) const {
    plugin::lookAt(destination_);
    const fs::path originals = toHostPath(source);
    Copies copies;
    for (const fs::path& place : places) {
        const Looked looked = visitNames(place, first, [&](const fs::path& inside) {
            // Names without a record are passed over, so files that came here in another way never
            // count as copies.
            if (const Left* const left = copies_.find(originals / inside, place / inside))
                copies.found.push_back({place / inside, inside, *left});
        });
        copies.isAll &= looked.isAll;
    }
    return copies;
}

bool CopyOwners::mayBeIn(const Paths& places, std::u16string_view source) const {
    const Copies copies = copiesOf(source, places);
    std::error_code failed;
    // When the look was partial and found nothing, the mere presence of a record file keeps the
    // answer at "maybe".
    return !copies.found.empty() ||
           (!copies.isAll && exists(tops_.back() / EarlierCopies::kRecordName, failed));
}

bool CopyOwners::mayHoldCopiesOf(std::u16string_view source) const {
    return mayBeIn(placesOf(toHostPath(source)), source);
}

bool CopyOwners::mayShareFoldersWith(std::u16string_view source) const {
    // Unlike mayHoldCopiesOf, this leaves out the place that is named after the source's full
    // path, which other sources do not use.
    return mayBeIn(tops_, source);
}

bool CopyOwners::isSameSource(std::u16string_view earlier, std::u16string_view now,
                              SourcePlace place) const {
    return ferrow::isSameSource(compare(earlier, now), place);
}

Likeness CopyOwners::compare(std::u16string_view earlier, std::u16string_view now) const {
    const fs::path before = toHostPath(earlier), after = toHostPath(now);
    plugin::lookAt(now);
    Paths files;
    const Looked source =
        visitNames(after, {}, [&](const fs::path& inside) { files.push_back(inside); });
    // Should the look at the copies be partial, it begins with the folders the source has now,
    // where a match is most likely.
    const Copies copies = copiesOf(earlier, placesOf(before), source.folders);

    // copiesOf has called lookAt for the destination, and the samples go back to the files of the
    // source.
    plugin::lookAt(now);
    const Samples ofCopies = sampleCopies(copies.found, after);
    const Samples ofFiles = sampleFiles(files, before, after);
    return {.copies = ofCopies.all,
            .files = ofFiles.all,
            .hasAllCopies = copies.isAll,
            .copiedRecordings = ofCopies.recordings,
            .recordings = ofFiles.recordings};
}

// `fate` picks the counter, so that the total and the share of recordings rise together.
void CopyOwners::Samples::count(const fs::path& file, int Likeness::Sample::*fate) {
    ++(all.*fate);
    if (isRecording(file)) ++(recordings.*fate);
}

CopyOwners::Samples CopyOwners::sampleCopies(const std::vector<Copy>& copies,
                                             const fs::path& source) {
    using Sample = Likeness::Sample;
    Samples samples;
    const auto original = [&](const Copy& copy) { return source / copy.inside; };
    // Silent disks are looked for by the original's path, as that is the file examined below.
    for (const Copy* const copy : sampleOf(copies, original)) {
        const auto& [path, inside, left] = *copy;
        struct stat file {};
        const bool isThere = stat((source / inside).c_str(), &file) == 0;
        // The whole sample is dropped, not just this file. Counts of 0 satisfy neither areMostSame
        // nor the minimum in isRefilled.
        if (!isThere && isDiskFailing()) return {};
        const bool isSame = isThere && EarlierCopies::isLeftBy(left, file);
        samples.count(inside, !isThere ? &Sample::alone
                              : isSame ? &Sample::same
                                       : &Sample::changed);
        // One is enough to know them.
        if (isThere && !isSame && samples.recordings.same == 0 && isRecording(inside) &&
            beginAlike(source / inside, path)) {
            // The content still matches although the file no longer fits its record. Only the
            // recordings are corrected, which is enough for isRefilled to see that one is left;
            // the totals keep it as changed.
            --samples.recordings.changed;
            ++samples.recordings.same;
        }
    }
    return samples;
}

CopyOwners::Samples CopyOwners::sampleFiles(const Paths& files, const fs::path& before,
                                            const fs::path& now) const {
    using Sample = Likeness::Sample;
    const Paths places = placesOf(before);
    Samples samples;
    for (const fs::path* const each :
         sampleOf(files, [&](const fs::path& inside) { return now / inside; })) {
        struct stat file {};
        if (stat((now / *each).c_str(), &file) != 0) {
            if (isDiskFailing()) return {};
            // A file that vanished since it was listed tells nothing and is not counted.
            continue;
        }
        // One matching place is enough for same. Changed means that there are records but none
        // fits the file, and alone that no place has a record of it.
        bool isCopied = false, isSame = false;
        for (const fs::path& place : places) {
            const Left* const left = copies_.find(before / *each, place / *each);
            isCopied |= left != nullptr;
            isSame |= left && EarlierCopies::isLeftBy(*left, file);
        }
        samples.count(*each, isSame ? &Sample::same : isCopied ? &Sample::changed : &Sample::alone);
    }
    return samples;
}

}  // namespace tovan::ferrow
