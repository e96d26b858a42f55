#pragma once

#include <map>
#include <string>
#include <utility>

#include "launcher/core/tasks/task_mgr.h"

namespace tovan::monkey {

std::vector<const launcher::TaskElement*> tasksOf(const launcher::TaskMgr& tasks);

/// Counts the runs of each task by how they end, which tells how deep chance has led.
class Tally {
  public:
    /// After every move.
    void look(const launcher::TaskMgr& tasks);
    bool isRunning(const launcher::TaskElement& task) const;
    bool isAnyRunning() const;
    void print() const;

  private:
    /// How often something has come to be true.
    struct Edges {
        /// Whether it has just now.
        bool see(bool now) {
            const bool rises = !std::exchange(last, now) && now;
            count += rises;
            return rises;
        }

        int count = 0;
        bool last = false;
    };
    struct Runs {
        Edges begun, completed, failed;
    };

    std::map<std::u16string, Runs> runs_;
};

}  // namespace tovan::monkey
