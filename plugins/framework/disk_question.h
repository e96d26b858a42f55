#pragma once

#include "platform/window/background_question.h"
#include "platform/window/message_loop.h"
#include "plugins/framework/looked_at.h"
#include "plugins/framework/waiting_pane.h"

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
            [this, done](auto answer) { done(end() ? Answer(std::move(answer)) : Answer()); });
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
    template <class Call, class Answer = std::invoke_result_t<Call>>
    std::optional<Answer> during(std::u16string path, Call call, std::function<void()> stop) {
        begin(std::move(path), std::move(stop));
        Answer answer = call();
        return end() ? std::optional(std::move(answer)) : std::nullopt;
    }
    /// How long a disk may take that nobody calls out of reach.
    static constexpr DWORD kLongestAnswer = 90'000;
    /// When its disk takes longer, the question that was just asked ends with `tooLate`, and not
    /// with an answer.
    void giveUpAfter(DWORD milliseconds, std::function<void()> tooLate);
    /// What the last question was looking at when it ended.
    std::u16string place() const { return place_ ? place_->path() : u""; }

  private:
    void begin(std::u16string path, std::function<void()> givenUp);
    /// False when the user has given up right before.
    bool end();
    void drop();
    ProgressText text() const;

    const TaskHost& host_;
    const Note note_;
    BackgroundQuestion disks_;
    std::shared_ptr<LookedAt> place_;
    std::optional<WaitingPane> pane_;
    std::optional<MessageWindow> limit_;
};

}  // namespace tovan::plugin
