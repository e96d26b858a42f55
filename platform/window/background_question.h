#pragma once

#include <list>

#include "platform/window/background_work.h"

namespace tovan {

/// Asks in the background what may take its time, as with a disk that sleeps or is far away:
///
///     files_.ask([path] { return FileExists(path); }, [this](bool exists) { show(exists); });
///
/// Only the question that was asked last is answered, and a slow one doesn't hold up the next.
class BackgroundQuestion {
  public:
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
    }
    /// Nobody wants to know any more.
    void drop() {
        // Destroying one that runs would wait for its disk.
        asked_.remove_if([](const BackgroundWork& each) { return !each.running(); });
        for (BackgroundWork& each : asked_) each.cancel();
    }
    bool running() const { return !asked_.empty() && asked_.back().running(); }

  private:
    std::list<BackgroundWork> asked_;
};

}  // namespace tovan
