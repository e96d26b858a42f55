#include "plugins/archive/backup/news.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

template <class Items, class Text>
std::u16string textOf(const Items& items, Text text) {
    std::vector<std::u16string> texts;
    for (const auto& each : items) texts.push_back(text(each));
    return joined(texts, u"\n\n");
}

}  // namespace

void BackupNews::tell(const Success& success) {
    takeBackFailure(success.id);
    std::erase_if(successes_, [&](const Success& each) { return each.id == success.id; });
    successes_.push_back(success);
}

void BackupNews::tell(const Failure& failure) {
    std::erase_if(failures_, [&](const Failure& each) { return each.id == failure.id; });
    failures_.push_back(failure);
}

void BackupNews::takeBackFailure(LONG id) {
    for (std::vector<Failure>* const failures : {&failures_, &readFailures_})
        std::erase_if(*failures, [&](const Failure& each) { return each.id == id; });
}

bool BackupNews::isKnown(const Failure& failure) const {
    return std::ranges::any_of(readFailures_, [&](const Failure& each) {
        return each.id == failure.id && each.text == failure.text;
    });
}

std::optional<plugin::Failure> BackupNews::failures() const {
    if (failures_.empty()) return {};
    return plugin::Failure{textOf(failures_, [](const Failure& each) { return each.text; }),
                           retried().empty() ? EFT_ShowCancel : plugin::Failure::kMayRetry};
}

std::optional<plugin::Completion> BackupNews::successes() const {
    if (successes_.empty()) return {};
    // The disc labeler knows only of the last backup.
    CompleteFlagType buttons = successes_.back().pane.buttons;
    if (successes_.size() > 1) buttons = buttons & ~CFT_ShowDiscLabeler;
    for (const Success& each : successes_) buttons |= each.pane.buttons & CFT_Incomplete;
    return plugin::Completion{
        textOf(successes_, [](const Success& each) { return each.pane.text; }), buttons};
}

std::vector<LONG> BackupNews::retried() const {
    std::vector<LONG> ids;
    for (const Failure& each : failures_) {
        if (each.mayRetry) ids.push_back(each.id);
    }
    return ids;
}

std::vector<LONG> BackupNews::takeFailures() {
    std::vector<LONG> ids;
    for (const Failure& each : failures_) ids.push_back(each.id);
    std::erase_if(readFailures_,
                  [&](const Failure& each) { return std::ranges::count(ids, each.id) > 0; });
    std::ranges::move(std::exchange(failures_, {}), std::back_inserter(readFailures_));
    return ids;
}

}  // namespace tovan::ferrow
