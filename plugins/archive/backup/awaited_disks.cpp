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
    const auto disks = look.running() ? std::nullopt : disksOf(awaited);
    if (!disks) return;
    look.ask([folder = awaited.folder,
              disks = *disks] { return FolderFacts::of(folderToday(folder, disks), disks); },
             [this, awaited](const FolderFacts& now) {
                 const bool isAwaited = std::ranges::count(agenda_.awaitedDisks(), awaited) > 0;
                 if (isAwaited && now.state == FolderState::there) isBack_(awaited.schedule);
             });
}

std::optional<FormerDisks> AwaitedDisks::disksOf(const Awaited& awaited) const {
    const auto schedule = Schedules(host_).find(awaited.schedule);
    if (!schedule || !schedule->asksFirst()) return {};
    const BackupRecord& record = schedule->record;
    BackupDisks disks = UsedFolders(host_).disksOf(*schedule);
    if (awaited.folder == record.source) return std::move(disks.source);
    if (awaited.folder == record.destination) return std::move(disks.destination);
    return {};
}

}  // namespace tovan::ferrow
