#include "plugins/archive/backup/awaited_disks.h"

#include <utility>

namespace tovan::ferrow {

void AwaitedDisks::add(LONG schedule, std::u16string folder, FormerDisks disks) {
    awaited_.insert_or_assign(schedule, Awaited{std::move(folder), std::move(disks)});
    look();
}

void AwaitedDisks::look() {
    const auto look = [awaited = awaited_] {
        States states;
        for (const auto& [id, each] : awaited)
            states.emplace(id, FolderFacts::of(each.folder, each.disks).state);
        return states;
    };
    question_.ask(look, [this](const States& states) { follow(states); });
}

void AwaitedDisks::follow(const States& states) {
    constexpr DWORD kPollInterval = 10'000;
    std::vector<LONG> back;
    for (const auto& [id, state] : states) {
        const auto known = awaited_.find(id);
        if (known == awaited_.end()) continue;
        const bool wasAway = std::exchange(known->second.isAway, true);
        if (state == FolderState::disconnected) continue;
        if (wasAway && state == FolderState::there) back.push_back(id);
        awaited_.erase(known);
    }
    if (!awaited_.empty()) clock_.later(kPollInterval, [this] { look(); });
    for (const LONG id : back) isBack_(id);
}

}  // namespace tovan::ferrow
