#pragma once

#include <optional>
#include <vector>

#include "plugins/archive/backup/agenda.h"
#include "plugins/framework/task_panes.h"

namespace tovan::ferrow {

/// How backups have ended, until somebody has taken note of it. A page tells of all failures
/// together, and then one of all successes; of each backup counts the last. What has come since a
/// page was shown is not read with it.
class BackupNews {
  public:
    struct Success {
        LONG id;
        plugin::Completion pane;
        bool isShown = false;
    };
    struct Failure {
        LONG id;
        std::u16string text;
        bool mayRetry = true;
        bool isShown = false;
    };

    void tell(const Success& success);
    void tell(const Failure& failure);
    /// It has been made since.
    void takeBackFailure(LONG id);
    /// Whether somebody has read just that of it, and it has not been made since.
    bool isKnown(const Failure& failure) const;

    /// The pages.
    std::optional<plugin::Failure> failures() const;
    std::optional<plugin::Completion> successes() const;
    void noteFailuresShown();
    void noteSuccessesShown();
    bool areSuccessesShown() const;

    /// What "Try again" means.
    std::vector<LONG> retried() const;
    /// Somebody has read the page. Answers whose failures they were.
    std::vector<LONG> takeFailures();
    void takeSuccesses();

  private:
    std::vector<Failure> failures_;
    std::vector<Failure> readFailures_;
    std::vector<Success> successes_;
};

}  // namespace tovan::ferrow
