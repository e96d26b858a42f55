#pragma once

#include <optional>
#include <string>

#include "launcher/core/tasks/task_news.h"
#include "launcher/foundation/kept_text.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class TaskMgr;

/// What the next start has to tell: the news that nobody has read, and all that somebody has asked
/// for and does not have. It is on the disk as soon as there is any, so it outlives a crash as it
/// does a log-off, and stays there until somebody has confirmed it, however many sessions that
/// takes.
class UntoldNews final : TaskNews::Listener {
  public:
    explicit UntoldNews(TaskMgr& tasks);

    /// Once the launcher has started again.
    void tell();
    /// The session ends with what is so now. The tasks end after it, and so does their work.
    void close();
    /// Returns once all that there is to tell is on the disk.
    void awaitDisk() { file_.finish(); }
    /// The launcher is taken down. Without a close, nobody has a next start to wait for.
    void stop();

  private:
    void OnNewsChange() override;
    std::u16string ofThisSession() const;
    void store(std::u16string_view ofThisSession) {
        file_.keep(ofEarlierSessions_ + std::u16string(ofThisSession));
    }

    TaskMgr& tasks_;
    TextKeeper file_;
    std::u16string ofEarlierSessions_;
    bool isWaiting_ = false;
    bool isClosed_ = false;
    /// Made when it is first needed.
    std::optional<MessageWindow> later_;
    const Subscription listening_;
};

}  // namespace tovan::launcher
