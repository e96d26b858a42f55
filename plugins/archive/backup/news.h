#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "plugins/archive/backup/schedules/schedules.h"
#include "plugins/framework/task_panes.h"

namespace tovan::ferrow {

class BackupRun;

/// How backups have ended, until somebody has answered it. The launcher knows of each at once, and
/// whether it was read; here stands which page comes when. Each result carries its backup, and so
/// what "Try again" repeats, and has a page of its own. Only what one cause has ended shares a
/// page. Of each backup counts the last result.
class BackupNews {
  public:
    using Page = std::variant<plugin::Completion, plugin::Failure>;
    struct Result {
        bool hasFailed() const { return std::holds_alternative<plugin::Failure>(page); }
        /// Something is missing, if not all of it.
        bool isWarning() const;
        const std::u16string& text() const {
            return std::visit(
                [](const auto& each) -> const auto& { return each.text; }, page);
        }

        BackupSchedule backup;
        Page page;
        /// What has ended several, such as a disk; empty for none.
        std::u16string cause{};
        /// Null when it never began. Its owner keeps it as long as the result is here.
        const BackupRun* run = nullptr;
        /// The page is up.
        bool isShown = false;
        /// Somebody has read the page and left it without an answer. Others come before it.
        bool isSeen = false;
        ComPtr<IHubReport> report{};
    };

    explicit BackupNews(ComPtr<IHubReports> launcher) : launcher_(std::move(launcher)) {}

    /// Of a backup that nobody has asked for, only a warning is news, and that no longer once
    /// somebody has read just that.
    void tell(Result result, bool isAskedFor = true);
    /// Nobody cares any more what these lack.
    void forgetWarnings(const std::function<bool(const BackupSchedule&)>& ofWhich);
    bool isOf(const BackupRun& run) const;

    bool isUp() const { return shown() != nullptr; }
    plugin::Reports reportsOnPage() const;
    /// Somebody wants to read how that backup has ended, also if they have before.
    Page open(Result result);
    /// Nobody stays at the page that is up. If it was read, what waits behind it comes first.
    void leavePage();
    /// Whether what waits behind the page that is up matters more.
    bool hidesNews() const;
    /// The next one, which is up from then on: what nobody has seen comes first, of that the
    /// warnings, and of them the oldest.
    std::optional<Page> turnPage();
    /// Nothing is up any more, though nobody has answered it.
    void putBack();
    /// Whose page is up, if that has had a run.
    const BackupRun* shownRun() const;
    /// Somebody has answered the page. These were its results.
    std::vector<Result> take();

  private:
    const Result* shown() const;
    ComPtr<IHubReport> reportOf(const Result& result, bool isNews) const;
    void takeDown(const std::function<bool(const Result&)>& isMeant);
    void remove(const std::function<bool(const Result&)>& isMeant);

    ComPtr<IHubReports> launcher_;
    /// In the order of their arrival.
    std::vector<Result> unread_;
    /// Until they hold no longer.
    std::vector<Result> readWarnings_;
};

}  // namespace tovan::ferrow
