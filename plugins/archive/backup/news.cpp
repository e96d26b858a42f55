/*
 * Keeps the results of backups that wait for an answer and chooses which of them is on the page.
 * tell() adds or renews a result and reports it to the launcher, turnPage() or open() brings one
 * up, leavePage() notes that it was read, and take() removes what was answered. Answered warnings
 * are remembered, so that the same one is not news again when a backup repeats unasked. The flags
 * isShown and isSeen in the list carry this state between the calls.
 */
#include "plugins/archive/backup/news.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

using Result = BackupNews::Result;

bool sharesPage(const Result& one, const Result& other) {
    // A result without a cause shares its page with itself alone.
    return &one == &other || (!one.cause.empty() && one.cause == other.cause);
}

bool isRead(const Result& result) {
    VARIANT_BOOL read = false;
    result.report->get_Read(&read);
    return read;
}

/// The larger, the sooner somebody has to see it.
int urgencyOf(const Result& result) {
    // Gives 3 for an unseen warning, 2 for an unseen success, 1 for a seen warning and 0 for a
    // seen success.
    return 2 * !result.isSeen + result.isWarning();
}

}  // namespace

bool Result::isWarning() const {
    const auto* const made = std::get_if<plugin::Completion>(&page);
    // A page that is no Completion is a Failure, and that is a warning too.
    return !made || made->buttons & CFT_Incomplete;
}

ComPtr<IHubReport> BackupNews::reportOf(const Result& result, bool isNews) const {
    // hasFailed() has to be asked first, because isWarning() is also true of failures.
    const RunEnd end = result.hasFailed()   ? RunEnd::failed
                       : result.isWarning() ? RunEnd::incomplete
                                            : RunEnd::complete;
    ComPtr<IHubReport> report;
    CheckError(launcher_->Tell(end, result.text(), isNews, &report));
    return report;
}

void BackupNews::tell(Result result, bool isAskedFor) {
    const auto isIts = [&](const Result& each) { return each.backup.isSameAs(result.backup); };
    const auto isRepeated = [&](const Result& each) {
        return isIts(each) && each.text() == result.text();
    };
    if (!isAskedFor && std::ranges::any_of(readWarnings_, isRepeated)) return;
    // Anything else that the backup tells ends the memory of its answered warning, which would be
    // news if it came back.
    std::erase_if(readWarnings_, isIts);
    // An unasked success is not reported itself, but settles the warnings that still wait for this
    // backup. Its waiting successes stay.
    if (!isAskedFor && !result.isWarning())
        return remove([&](const Result& each) { return each.isWarning() && isIts(each); });
    const auto known = std::ranges::find_if(unread_, isRepeated);
    if (known != unread_.end()) {
        // Who has its page before them sees nothing new.
        result.isShown |= known->isShown;
        result.isSeen |= known->isShown && known->isSeen;
        // The old report stays unless somebody asked for the backup and its page is not up; then
        // the launcher is told anew. Either way the result keeps its place in the order.
        const bool isKnown = known->isShown || !isAskedFor;
        result.report = isKnown ? known->report : reportOf(result, true);
        *known = std::move(result);
        return;
    }
    // A result with another text replaces the earlier one and goes to the end.
    remove(isIts);
    result.report = reportOf(result, true);
    unread_.push_back(std::move(result));
}

// Pages are taken down before the results are erased, since they are found through those very
// results. Others that shared such a page stay in the list and can come up again without them.
void BackupNews::remove(const std::function<bool(const Result&)>& isMeant) {
    // What is left of their pages reads otherwise.
    takeDown([&](const Result& other) {
        return std::ranges::any_of(
            unread_, [&](const Result& each) { return isMeant(each) && sharesPage(other, each); });
    });
    std::erase_if(unread_, isMeant);
}

void BackupNews::forgetWarnings(const std::function<bool(const BackupSchedule&)>& ofWhich) {
    remove([&](const Result& each) { return each.isWarning() && ofWhich(each.backup); });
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

plugin::Reports BackupNews::reportsOnPage() const {
    plugin::Reports reports;
    for (const Result& each : unread_) {
        if (each.isShown) reports.push_back(each.report);
    }
    return reports;
}

void BackupNews::leavePage() {
    for (Result& each : unread_) each.isSeen |= each.isShown && isRead(each);
}

bool BackupNews::hidesNews() const {
    // isUp() also guarantees that the list is not empty, which the maximum requires.
    return isUp() &&
           urgencyOf(*shown()) < std::ranges::max(unread_ | std::views::transform(urgencyOf));
}

std::optional<BackupNews::Page> BackupNews::turnPage() {
    if (unread_.empty()) return {};
    // Of equals, max_element gives the first, which is the oldest.
    const Result& next = *std::ranges::max_element(unread_, {}, urgencyOf);
    std::vector<std::u16string> texts;
    for (Result& each : unread_) {
        // Set for each result, so this also takes down the page that was up before.
        each.isShown = sharesPage(each, next);
        if (each.isShown) texts.push_back(each.text());
    }
    // A copy: the stored text has to stay that of one result, as tell() compares it to recognise a
    // repetition.
    Page page = next.page;
    std::visit(
        [&](auto& pane) {
            pane.text = joined(texts, u"\n\n");
            pane.reports = reportsOnPage();
        },
        page);
    return page;
}

BackupNews::Page BackupNews::open(Result result) {
    putBack();
    auto known = std::ranges::find_if(
        unread_, [&](const Result& each) { return each.backup.isSameAs(result.backup); });
    // A result already waiting for this backup is shown instead of the one passed in. Otherwise
    // that one joins the list with a report that is not marked as news.
    if (known == unread_.end()) {
        result.report = reportOf(result, false);
        known = unread_.insert(known, std::move(result));
    }
    known->isShown = true;
    Page page = known->page;
    std::visit([&](auto& pane) { pane.reports = reportsOnPage(); }, page);
    return page;
}

void BackupNews::putBack() {
    takeDown([](const Result&) { return true; });
}

void BackupNews::takeDown(const std::function<bool(const Result&)>& isMeant) {
    for (Result& each : unread_) each.isShown &= !isMeant(each);
}

std::vector<Result> BackupNews::take() {
    std::vector<Result> read;
    std::ranges::copy_if(unread_, std::back_inserter(read), &Result::isShown);
    std::erase_if(unread_, &Result::isShown);
    for (Result& each : read) each.report = nullptr;
    // Has to follow the line that drops the reports, or the remembered warnings would hold on to
    // them.
    std::ranges::copy_if(read, std::back_inserter(readWarnings_), &Result::isWarning);
    // The run is kept by its owner only while its result waits here, so the memory must not point
    // to it. The results returned still do.
    for (Result& each : readWarnings_) each.run = nullptr;
    return read;
}

}  // namespace tovan::ferrow
