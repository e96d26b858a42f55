#pragma once

#include "platform/window/background_question.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"
#include "plugins/framework/looked_at.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// That a task waits for a file or folder; without one, for the user's files.
ProgressText waitingFor(const PluginHost& host, std::u16string_view path);

/// Asks what only the disks of a run's files can tell, before it begins, while the window goes on.
/// When one takes its time, a pane says what the task waits for, and there the user can give up. As
/// with BackgroundQuestion, the question captures by value, and only the last one is answered.
class DiskQuestion {
  public:
    /// `note` may add a line about the place that the task waits for.
    using Note = std::function<std::u16string(const std::u16string& place)>;

    explicit DiskQuestion(const TaskHost& host, Note note = {})
        : host_(host), note_(std::move(note)) {}

    /// `done` gets the answer, or nothing when the user has given up.
    template <class Question, class Done>
    void ask(Question question, Done done) {
        using Answer = std::optional<std::invoke_result_t<Question>>;
        begin({}, [done] { done(Answer()); });
        disks_.ask(
            [question = std::move(question), place = place_] { return place->during(question); },
            [this, done](auto answer) {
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
    /// The same for a call that looks at `path`, dispatches messages until it has its answer, and
    /// is ended by `stop`.
    template <class Call>
    auto during(std::u16string path, Call call, std::function<void()> stop) {
        begin(std::move(path), std::move(stop));
        auto answer = call();
        end();
        return answer;
    }
    /// For who waits when nobody is there to give up: when its disk takes longer, the question that
    /// was just asked ends with `tooLate`, and not with an answer.
    void giveUpAfter(DWORD milliseconds, std::function<void()> tooLate);
    /// Another run has the panes now.
    void drop();
    /// What the last question was looking at when it ended.
    std::u16string place() const { return place_ ? place_->path() : u""; }

  private:
    void begin(std::u16string path, std::function<void()> givenUp);
    void end();
    void showThatItWaits();

    const TaskHost& host_;
    const Note note_;
    BackgroundQuestion disks_;
    std::shared_ptr<LookedAt> place_;
    std::function<void()> givenUp_;
    bool isShown_ = false;
    std::optional<MessageWindow> clock_;
};

}  // namespace tovan::plugin
