/*
 * Asks the user whether work may be stopped or put off, and lets the run learn that such a
 * question is open. The two sides meet in properties of the progress pane: askAbout() leaves the
 * text of its question there, OpenQuestion counts there, and StopQuestion reads both when it is
 * polled. A question holds only while the run's cost stays the same, so the cost is derived from
 * the flags again while the user thinks.
 */
#include "launcher/core/tasks/stop_question.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_panes.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/skin/skin_app.h"
#include "platform/base/format.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/window/input.h"
#include "platform/window/mouse_buttons.h"

namespace tovan::launcher {
namespace {

constexpr int kVerbClose = 57357;
constexpr int kVerbWait = 41985;
/// %1: the product.
constexpr int kClosesAfterStop = 42124;

// Raises the run's count for as long as it lives. A count, not a flag, lets questions overlap:
// with two open it goes 0, 1, 2, and the run still sees one after the first has closed. Copying is
// forbidden because each copy would subtract without having added.
class OpenQuestion {
  public:
    explicit OpenQuestion(HubProgressPane& run) : run_(&run) { count(1); }
    OpenQuestion(const OpenQuestion&) = delete;
    ~OpenQuestion() { count(-1); }

  private:
    void count(LONG more) {
        using progress_prop::kOpenQuestions;
        run_->SetLong(kOpenQuestions, run_->GetLong(kOpenQuestions) + more);
    }

    const ComPtr<HubProgressPane> run_;
};

class StopQuestion : public ComObject<IStopQuestion> {
  public:
    explicit StopQuestion(HubProgressPane& run) : run_(&run) {}

    HRESULT get_IsOpen(VARIANT_BOOL* isOpen) override {
        using namespace progress_prop;
        // A click counts from the moment when its button is pressed. And a run notices only a
        // little later that it was stopped.
        const bool isClicking = GetCapture() && isKeyDown(VK_LBUTTON);
        *isOpen = isClicking || run_->GetLong(kOpenQuestions) > 0 || run_->GetBool(kAborted);
        // Asking has a side effect: a run that polls while the text of a question is set is marked
        // as awaiting the answer. The destructor in askAbout() takes the mark back.
        if (!run_->GetString(kStopQuestion).empty()) run_->setAwaitsAnswer(true);
        return S_OK;
    }

  private:
    const ComPtr<HubProgressPane> run_;
};

/// askWhile(), about a run that may come to where it needs the answer.
int askAbout(HubProgressPane& run, const std::function<bool()>& matters,
             const std::u16string& question, std::initializer_list<std::u16string_view> buttons) {
    // Clears the text and the mark on every way out, an exception included, and holds the run
    // until then. It stands before the text is set, so that nothing can leave the text behind.
    struct Asked {
        ~Asked() {
            run->SetString(progress_prop::kStopQuestion, u"");
            run->setAwaitsAnswer(false);
        }
        const ComPtr<HubProgressPane> run;
    } const asked{ComPtr(&run)};
    run.SetString(progress_prop::kStopQuestion, question);
    return askWhile(matters, GetSkinApp().GetMainWindow(), question, GetSkinApp().GetAppName(),
                    MB_ICONQUESTION | MB_YESNO, buttons);
}

StopCost costOf(const HubProgressPane& run) {
    return stopCostOf(run.GetLong(progress_prop::kFlags));
}

}  // namespace

bool askWhetherToPutOff(const TaskNews::Work& work, std::u16string_view taskName) {
    const auto isUnderWay = [&] {
        // Both must match: the same task with work of another cost is not what the question was
        // about.
        return std::ranges::any_of(
            GetSuite().GetTaskMgr()->news().workUnderWay(),
            [&](const auto& each) { return each.task == work.task && each.cost == work.cost; });
    };
    const int question = textAboutStop(work.cost, StoppedBy::closing);
    const int answer =
        askWhile(isUnderWay, GetSkinApp().GetMainWindow(),
                 FormatMessage(LoadResString(question),
                               {taskName, GetSuite().GetConfig()->GetProductName(), work.name}),
                 GetSkinApp().GetAppName(), MB_ICONQUESTION | MB_YESNO,
                 {LoadResString(kVerbClose), LoadResString(kVerbWait)});
    // Work that is no longer under way needs no putting off, so the result is then true whatever
    // the answer was.
    return answer == IDYES || !isUnderWay();
}

bool askWhetherToStop(HubProgressPane& run, StoppedBy by, std::u16string_view taskName) {
    // This comes before the test of PSFT_DisableCancel, so with both flags set the cancel button
    // gets true.
    if (by == StoppedBy::cancelButton && run.hasFlag(PSFT_DontShowCancelPrompt)) return true;
    const auto canStop = [&] { return !run.hasFlag(PSFT_DisableCancel); };
    if (!canStop()) return false;
    const StopCost cost = costOf(run);
    const int question = textAboutStop(cost, by);
    // No text means that nothing worth a question is lost. The cancel button on a run that has not
    // begun ends here, for example, while closing the program goes on to ask.
    if (!question) return true;
    // Compares the present flags with the cost taken before the question, which must therefore
    // stay a copy.
    const auto isTrue = [&] { return run.isShown() && canStop() && costOf(run) == cost; };
    const bool isWaiting = cost == StopCost::notBegun;
    const std::u16string product = GetSuite().GetConfig()->GetProductName();
    std::u16string text = FormatMessage(LoadResString(question), {taskName, product});
    // The question about what waits is only asked then, and says so itself.
    if (by == StoppedBy::closing && !isWaiting)
        text += u"\n\n" + FormatMessage(LoadResString(kClosesAfterStop), {product});
    // IDYES belongs to the first button, so the verb that stops must stay in front.
    const int answer = askAbout(run, isTrue, text,
                                {LoadResString(isWaiting ? kVerbClose : hub_text::kVerbStop),
                                 LoadResString(isWaiting ? kVerbWait : hub_text::kVerbGoOn)});
    // Behind a question that promised to spoil nothing, say, the recording has begun.
    if (answer == IDCANCEL && run.isShown() && !isTrue())
        return askWhetherToStop(run, by, taskName);
    // Whatever is not IDYES leaves the run alone, also when it has vanished from view meanwhile.
    return answer == IDYES;
}

// The count rises at once and falls when the last copy of the pointer goes. Although the type is
// void, the shared pointer still runs the destructor of OpenQuestion.
std::shared_ptr<const void> openStopQuestion(HubProgressPane& run) {
    return std::make_shared<const OpenQuestion>(run);
}

ComPtr<IStopQuestion> stopQuestionOf(HubProgressPane& run) {
    return makeObject<StopQuestion>(run);
}

}  // namespace tovan::launcher
