#pragma once

#include <optional>
#include <vector>

#include "plugins/archive/backup/agenda.h"
#include "plugins/framework/task_panes.h"

namespace tovan::ferrow {

/// How backups have ended, until somebody has taken note of it. A pane tells of all failures
/// together, and then one of all successes; of each backup counts the last.
class BackupNews {
  public:
    struct Success {
        LONG id;
        plugin::Completion pane;
    };
    struct Failure {
        LONG id;
        std::u16string text;
        bool mayRetry = true;
    };

    void tell(const Success& success);
    void tell(const Failure& failure);
    /// It has been made since.
    void takeBackFailure(LONG id);
    /// Whether somebody has read just that of it, and it has not been made since.
    bool isKnown(const Failure& failure) const;

    std::optional<plugin::Failure> failures() const;
    std::optional<plugin::Completion> successes() const;

    /// What "Try again" means.
    std::vector<LONG> retried() const;
    /// Somebody has read them. Answers whose they were.
    std::vector<LONG> takeFailures();
    void takeSuccesses() { successes_.clear(); }

  private:
    std::vector<Failure> failures_;
    std::vector<Failure> readFailures_;
    std::vector<Success> successes_;
};

}  // namespace tovan::ferrow
