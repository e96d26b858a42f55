/*
 * Remembers the mount points of folders in a text setting and tells when a folder lies below one
 * that is no longer mounted. An object reads the list once, when it is built, and hasLeft()
 * compares against that copy. noteThatOf() reads the stored list afresh and writes it back, so
 * objects that exist already do not see the change.
 */
#include "launcher/core/config/known_disks.h"

#include <algorithm>
#include <filesystem>

#include "launcher/core/config/settings.h"
#include "platform/base/text.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {
namespace {

/// A line each.
constexpr TextSetting kKnownDisks{Hive::currentUser, u"KnownDisks"};
constexpr std::size_t kMostKnown = 16;

std::string behindLinksOf(std::u16string_view folder) {
    // With an error code, a failure of the file system gives an empty path instead of an
    // exception.
    std::error_code failed;
    return std::filesystem::weakly_canonical(findHostPath(folder), failed);
}

}  // namespace

KnownDisks::KnownDisks() {
    const std::u16string stored = readSetting(kKnownDisks);
    for (const std::u16string_view each : split(stored, u"\n"))
        mountPoints_.push_back(toUtf8(each));
}

bool KnownDisks::hasLeft(std::u16string_view folder) const {
    const std::string place = behindLinksOf(folder);
    const std::string disk = mountPointAbove(place);
    return std::ranges::any_of(mountPoints_, [&](const std::string& known) {
        // With "/media/stick" known and mounted, a folder in it has that same mount point, and the
        // sizes are equal. Once the stick is away, the mount point above is a shorter one such as
        // "/", so the known one is longer and still contains the folder.
        return known.size() > disk.size() && isWithin(place, known);
    });
}

void KnownDisks::noteThatOf(std::u16string_view folder) {
    const auto place =
        askAwakeDisk([name = std::u16string(folder)] { return behindLinksOf(name); });
    // Without an answer from the disk the stored list stays as it is.
    if (!place) return;
    std::vector<std::string> all = KnownDisks().mountPoints_;
    // Whoever uses the empty place of a disk has given that up.
    std::erase_if(all, [&](const std::string& known) { return isWithin(*place, known); });
    // The erasure above has removed this mount point if it was known, so it moves to the end
    // instead of appearing twice.
    all.push_back(mountPointAbove(*place));
    // The oldest stands first, and only one was added, so dropping one is enough.
    if (all.size() > kMostKnown) all.erase(all.begin());
    std::u16string stored;
    for (const std::string& each : all) stored += fromUtf8(each) + u'\n';
    if (stored != readSetting(kKnownDisks)) writeSetting(kKnownDisks, stored);
}

}  // namespace tovan::launcher
