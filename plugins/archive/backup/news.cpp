#include "plugins/archive/backup/news.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

using Result = BackupNews::Result;

bool sharesPage(const Result& one, const Result& other) {
    return &one == &other || (!one.cause.empty() && one.cause == other.cause);
}

}  // namespace

void BackupNews::tell(Result result) {
    const auto isIts = [&](const Result& each) { return each.backup.isSameAs(result.backup); };
    const auto known = std::ranges::find_if(unread_, isIts);
    if (known != unread_.end() && known->text() == result.text()) {
        // Who has its page before them sees nothing new.
        result.isShown |= known->isShown;
        *known = std::move(result);
        return;
    }
    remove(isIts);
    unread_.push_back(std::move(result));
}

void BackupNews::takeBackFailure(const BackupSchedule& backup) {
    const auto isIts = [&](const Result& each) {
        return each.hasFailed() && each.backup.isSameAs(backup);
    };
    std::erase_if(readFailures_, isIts);
    remove(isIts);
}

void BackupNews::remove(const std::function<bool(const Result&)>& isMeant) {
    const std::vector<Result> before = unread_;
    std::erase_if(unread_, isMeant);
    // What is left of their pages reads otherwise.
    for (const Result& each : before) {
        if (!isMeant(each)) continue;
        for (Result& other : unread_) other.isShown &= !sharesPage(other, each);
    }
}

void BackupNews::forgetFailures(const std::function<bool(const BackupSchedule&)>& ofWhich) {
    remove([&](const Result& each) { return each.hasFailed() && ofWhich(each.backup); });
}

bool BackupNews::isKnown(const Result& result) const {
    return std::ranges::any_of(readFailures_, [&](const Result& each) {
        return each.backup.isSameAs(result.backup) && each.text() == result.text();
    });
}

bool BackupNews::isOf(const BackupRun& run) const {
    return std::ranges::count(unread_, &run, &Result::run) > 0;
}

const Result* BackupNews::shown() const {
    const auto found = std::ranges::find(unread_, true, &Result::isShown);
    return found == unread_.end() ? nullptr : &*found;
}

const BackupRun* BackupNews::shownRun() const {
    return shown() ? shown()->run : nullptr;
}

bool BackupNews::hidesFailure() const {
    return isUp() && !shown()->hasFailed() && std::ranges::any_of(unread_, &Result::hasFailed);
}

std::optional<BackupNews::Page> BackupNews::turnPage() {
    if (unread_.empty()) return {};
    const auto failure = std::ranges::find_if(unread_, &Result::hasFailed);
    const Result& next = failure == unread_.end() ? unread_.front() : *failure;
    std::vector<std::u16string> texts;
    for (Result& each : unread_) {
        each.isShown = sharesPage(each, next);
        if (each.isShown) texts.push_back(each.text());
    }
    Page page = next.page;
    std::visit([&](auto& pane) { pane.text = joined(texts, u"\n\n"); }, page);
    return page;
}

void BackupNews::putBack(bool isSeen) {
    std::erase_if(unread_,
                  [&](const Result& each) { return isSeen && each.isShown && !each.hasFailed(); });
    for (Result& each : unread_) each.isShown = false;
}

std::vector<Result> BackupNews::take() {
    std::vector<Result> read;
    std::ranges::copy_if(unread_, std::back_inserter(read), &Result::isShown);
    std::erase_if(unread_, &Result::isShown);
    for (Result each : read) {
        if (!each.hasFailed()) continue;
        std::erase_if(readFailures_,
                      [&](const Result& old) { return old.backup.isSameAs(each.backup); });
        each.run = nullptr;
        readFailures_.push_back(std::move(each));
    }
    return read;
}

}  // namespace tovan::ferrow
