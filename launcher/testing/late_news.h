#pragma once

#include <map>
#include <string>
#include <vector>

#include "launcher/core/tasks/task_news.h"

namespace tovan::launcher {

/// Finds what a task has kept to itself: how a run has ended has to be news at its end, not when
/// the task finds the moment fit to show it. Until then no mark, no closing and no next start would
/// know of it.
class LateNews final : TaskNews::Listener {
  public:
    void follow(TaskNews& news) {
        news_ = &news;
        listening_ = news.add(*this);
    }

    /// Those since the last call.
    std::vector<std::string> take() { return std::exchange(found_, {}); }

  private:
    void OnNewsChange() override;
    void noteWork();
    bool isOfWork(const GUID& task) const;

    TaskNews* news_ = nullptr;
    std::vector<GUID> atWork_;
    std::map<GUID, DWORD> lastWork_;
    std::vector<TaskNews::Item> known_;
    std::vector<std::string> found_;
    Subscription listening_;
};

}  // namespace tovan::launcher
