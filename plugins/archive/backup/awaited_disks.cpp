/*
 * Polls in the background for the folders that schedules wait for, and reports a schedule once its
 * folder is found. look() trims its stored questions to the agenda's list, asks about each entry
 * that has no question running, and repeats by timer until the list is empty.
 */
#include "plugins/archive/backup/awaited_disks.h"

#include <algorithm>

#include "plugins/archive/backup/used_folders.h"

namespace tovan::ferrow {

void AwaitedDisks::look() {
    constexpr DWORD kPollInterval = 10'000;
    const std::vector<Awaited> awaited = agenda_.awaitedDisks();
    std::erase_if(looks_,
                  [&](const auto& look) { return std::ranges::count(awaited, look.first) == 0; });
    for (const Awaited& each : awaited) lookFor(each);
    if (!awaited.empty()) clock_.later(kPollInterval, [this] { look(); });
}

void AwaitedDisks::lookFor(const Awaited& awaited) {
    BackgroundQuestion& look = looks_[awaited];
    // A question still running is left alone, so a disk that needs longer than the ten seconds
    // between two looks is not asked twice.
    const auto question = look.running() ? nullptr : questionAbout(awaited);
    if (!question) return;
    look.ask(question, [this, awaited](const FolderFacts& now) {
        // The agenda may have changed while the disk was being asked.
        const bool isAwaited = std::ranges::count(agenda_.awaitedDisks(), awaited) > 0;
        if (isAwaited && now.state == FolderState::there) isBack_(awaited.schedule);
    });
}

std::function<FolderFacts()> AwaitedDisks::questionAbout(const Awaited& awaited) const {
    const auto schedule = Schedules(host_).find(awaited.schedule);
    if (!schedule || !schedule->asksFirst()) return {};
    const UsedFolders folders(host_);
    const BackupRecord today = folders.today(*schedule);
    const BackupEnds former = folders.endsOf(*schedule);
    const auto lookAt = [](const std::u16string& folder, const BackupEnd& end) {
        return [folder, places = end.places] { return FolderFacts::of(folder, places); };
    };
    // An entry is matched by the folder as its schedule recorded it, but looked for where that
    // folder is today.
    if (awaited.folder == former.source.path) return lookAt(today.source, former.source);
    if (awaited.folder == former.destination.path)
        return lookAt(today.destination, former.destination);
    return {};
}

}  // namespace tovan::ferrow
