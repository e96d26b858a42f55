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
    const bool mayRetry = std::ranges::any_of(failures_, &Failure::mayRetry);
    return plugin::Failure{textOf(failures_, [](const Failure& each) { return each.text; }),
                           mayRetry ? plugin::Failure::kMayRetry : EFT_ShowCancel};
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

void BackupNews::noteFailuresShown() {
    for (Failure& each : failures_) each.isShown = true;
}

void BackupNews::noteSuccessesShown() {
    for (Success& each : successes_) each.isShown = true;
}

bool BackupNews::areSuccessesShown() const {
    return std::ranges::all_of(successes_, &Success::isShown);
}

std::vector<LONG> BackupNews::retried() const {
    std::vector<LONG> ids;
    for (const Failure& each : failures_) {
        if (each.isShown && each.mayRetry) ids.push_back(each.id);
    }
    return ids;
}

std::vector<LONG> BackupNews::takeFailures() {
    std::vector<LONG> ids;
    for (const Failure& each : failures_) {
        if (!each.isShown) continue;
        ids.push_back(each.id);
        std::erase_if(readFailures_, [&](const Failure& read) { return read.id == each.id; });
        readFailures_.push_back(each);
    }
    std::erase_if(failures_, &Failure::isShown);
    return ids;
}

void BackupNews::takeSuccesses() {
    std::erase_if(successes_, &Success::isShown);
}

}  // namespace tovan::ferrow
