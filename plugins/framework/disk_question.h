#pragma once

#include "platform/window/background_question.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// Asks what only the disks of a run's files can tell, before it begins, while the window goes on.
/// When one takes its time, a pane says what the task waits for, and there the user can give up. As
/// with BackgroundQuestion, the question captures by value, and only the last one is answered.
class DiskQuestion {
  public:
    explicit DiskQuestion(const TaskHost& host) : host_(host) {}

    /// `done` gets the answer, or nothing when the user has given up.
    template <class Question, class Done>
    void ask(Question question, Done done) {
        using Answer = std::optional<std::invoke_result_t<Question>>;
        begin([done] { done(Answer()); });
        disks_.ask(std::move(question), [this, done](auto answer) {
            end();
            done(Answer(std::move(answer)));
        });
    }
    /// The same for who cannot go on before: messages are dispatched meanwhile.
    template <class Question, class Answer = std::invoke_result_t<Question>>
    std::optional<Answer> await(Question question) {
        std::optional<std::optional<Answer>> answer;
        ask(std::move(question),
            [&answer](std::optional<Answer> heard) { answer = std::move(heard); });
        if (!MessageLoop::runUntil([&] { return answer.has_value(); })) drop();
        return answer.value_or(std::nullopt);
    }
    /// The same for a call that dispatches messages until it has its answer, and that `stop` ends.
    template <class Call>
    auto during(Call call, std::function<void()> stop) {
        begin(std::move(stop));
        auto answer = call();
        end();
        return answer;
    }
    /// For who waits when nobody is there to give up: when its disk takes longer, the question that
    /// was just asked ends with `tooLate`, and not with an answer.
    void giveUpAfter(DWORD milliseconds, std::function<void()> tooLate);
    /// Another run has the panes now.
    void drop();

  private:
    void begin(std::function<void()> givenUp);
    void end();
    void showThatItWaits();

    const TaskHost& host_;
    BackgroundQuestion disks_;
    std::function<void()> givenUp_;
    bool isShown_ = false;
    std::optional<MessageWindow> clock_;
};

}  // namespace tovan::plugin
