#pragma once

#include <list>

#include "platform/system/pending_answer.h"
#include "platform/window/background_work.h"

namespace tovan {

/// Asks in the background what may take its time, as with a disk that sleeps or is far away:
///
///     files_.ask([path] { return FileExists(path); }, [this](bool exists) { show(exists); });
///
/// Only the question that was asked last is answered. A slow one holds up neither the next nor the
/// end of who asked, so it captures all that it needs by value.
class BackgroundQuestion {
  public:
    BackgroundQuestion() = default;
    BackgroundQuestion(const BackgroundQuestion&) = delete;
    ~BackgroundQuestion() { drop(); }

    template <class Question, class Done, class Answer = std::invoke_result_t<Question>>
    void ask(Question question, Done done) {
        drop();
        const auto answer = std::make_shared<std::optional<Answer>>();
        asked_.emplace_back(
            [answer, question = std::move(question)](BackgroundWork::Owner&) {
                *answer = question();
            },
            [answer, done = std::move(done)](const BackgroundWork::Outcome& outcome) {
                if (outcome.completed()) done(std::move(**answer));
            });
        isDropped_ = false;
    }
    /// Nobody wants to know any more.
    void drop() {
        isDropped_ = true;
        // The others get their time to end.
        asked_.remove_if([](const BackgroundWork& each) { return !each.running(); });
        for (BackgroundWork& each : asked_) each.cancel();
    }
    /// An answer is to come.
    bool running() const { return !isDropped_ && asked_.back().running(); }

  private:
    std::list<BackgroundWork> asked_;
    bool isDropped_ = true;
};

}  // namespace tovan
