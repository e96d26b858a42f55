/*
 * Offers the mini tasks as a row of buttons and sums up in a hint what the tasks have to tell.
 * OnCreate collects the tasks on offer, adds XML elements for them and then lets the base class
 * make windows of those. A click is turned back into an index into choices_ and goes to the mini
 * view, which does the switching. Overlays and hint are worked out afresh by OnNewsChange, both
 * when news arrives and when the selected task changes.
 */
#include "launcher/frames/mini/mini_task_selector.h"

#include <algorithm>
#include <ranges>

#include "launcher/controls/shown_window.h"
#include "launcher/core/config/config.h"
#include "launcher/core/player.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/outcome_text.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_dialogs.h"
#include "launcher/frames/task_list/task_marks.h"
#include "launcher/frames/view_base.h"
#include "launcher/hubcontrols/hub_button.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// Registers the class under the name by which the mini view asks the skin for its selector.
XMLWindowFactoryImpl<MiniTaskSelector> miniTaskSelectorFactory(u"miniTaskSelector");

// Control ids count up from here in the order of choices_, and OnTaskButton subtracts it again.
constexpr int kFirstButton = 1;
constexpr std::u16string_view kPlayerTask = u"taskMiniAudio";

// Where the choices stand
constexpr int kBeforeChoices = 25;
constexpr int kBehindChoices = 44;
constexpr int kWidestChoice = 88;
constexpr SIZE kButton{39, 32};
constexpr int kButtonTop = 18;
constexpr int kNameHeight = 16;

std::u16string partName(std::u16string_view part, int index) {
    return format(u"%s%i._btn_", part, index);
}

// A task other than the player's is offered in any case. The player's needs both a player and a
// configuration that doesn't disable it.
bool isOffered(const MiniTaskElement& task) {
    if (task.windowName != kPlayerTask) return true;
    return hasPlayer() && !GetSuite().GetConfig()->GetDisableMiniAudioPlayer();
}

// Does nothing while no mini view is registered with the shell.
void select(const MiniTaskElement& task) {
    const auto tasks = GetSuite().GetTaskMgr();
    if (const auto& view = tasks->shell().miniView) view->SelectTask(task.guid);
}

/// What is running has no window here, or not the one that was open last. Empty for nothing.
std::u16string whatIsRunning(TaskMgr& tasks) {
    const TaskNews& news = tasks.news();
    // A copy, since the tasks that need no mention are taken out of it below.
    std::vector<GUID> running = news.unfinishedTasks();
    // Nobody has asked for a look, such as when the last project comes back, and who asks is named
    // with the question.
    std::erase_if(running, [&](const GUID& task) {
        return news.stopCost(task) == StopCost::nothing || news.asks(task);
    });
    const auto names = tasks.namesOf(running);
    if (names.empty()) return {};
    if (names.size() == 1) return FormatMessage(LoadResString(text::kStillRunning), {names[0]});
    // Names the first task and counts the others: with three running, the number is 2.
    return FormatMessage(LoadResString(text::kSeveralRunning),
                         {names[0], FormatNumberForLocale(names.size() - 1)});
}

/// One thing must not hide another. There may be no room for all of it, so questions come first and
/// results, which have their marks, last.
std::u16string hint(TaskMgr& tasks) {
    std::vector<std::u16string> parts = headlines(tasks, [](const GUID&) { return true; });
    if (const std::u16string running = whatIsRunning(tasks); !running.empty()) {
        const auto first = tasks.news().mostPressing();
        const bool asks = !parts.empty() && first && tasks.news().asks(*first);
        // The bool moves the place by 0 or 1. If the most pressing task asks something, a question
        // and a result become question, running, result; otherwise what is running goes to the
        // front. With no parts asks is false, so the place never lies beyond the end.
        parts.insert(parts.begin() + asks, running);
    }
    return parts.empty() ? LoadResString(text::kTipChooseTask) : joined(parts, u" · ");
}

}  // namespace

const MessageMap& MiniTaskSelector::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&MiniTaskSelector::OnCreate),
            onCommand(command::kMiniSelectOptions, &MiniTaskSelector::OnOptions),
            onCommand(command::kMiniSelectBack, &MiniTaskSelector::goBack),
            on<WM_COMMAND>(&MiniTaskSelector::OnTaskButton),
            on<WM_NCHITTEST>(&MiniTaskSelector::OnNcHitTest),
        },
        XMLWindowImpl::messages());
    return map;
}

void MiniTaskSelector::addChoiceElements() const {
    // Also keeps the division by count below from dividing by zero.
    if (choices_.empty()) return;
    const XMLNode window = GetXMLNode();
    // The room is shared out evenly, up to kWidestChoice. In a parent 400 wide, 331 remain: four
    // tasks get 82 each, while three would get 110 and are held to 88. In the latter case the
    // third choice starts at 25 + 2 * 88 = 201, and its button, centred in the 88, at 225.
    const int count = static_cast<int>(choices_.size());
    const int width =
        std::min(kWidestChoice,
                 (GetClientRect(*parent()).width() - kBeforeChoices - kBehindChoices) / count);
    for (int i = 0; i < count; ++i) {
        const int left = kBeforeChoices + i * width;
        HubTovanButton::addElement(window,
                                   {{u"id", partName(u"button", i)},
                                    {u"boundLeft", u"parent"},
                                    {u"offsetLeft", format(u"%i", left + (width - kButton.cx) / 2)},
                                    {u"boundTop", u"parent"},
                                    {u"offsetTop", format(u"%i", kButtonTop)},
                                    {u"width", format(u"%i", kButton.cx)},
                                    {u"height", format(u"%i", kButton.cy)},
                                    {u"tabstop", u"1"}});
        // Font and colour come from the selector's own element, so the skin decides them. The name
        // has the full width of its choice and ends in an ellipsis if that isn't enough.
        const std::pair<std::u16string_view, std::u16string> name[] = {
            {u"id", partName(u"name", i)},
            {u"font", XMLAttributeParser(window).GetString(u"nameFont")},
            {u"normalText", XMLAttributeParser(window).GetString(u"nameColor")},
            {u"transparent", u"true"},
            {u"endEllipsis", u"true"},
            {u"boundLeft", u"parent"},
            {u"offsetLeft", format(u"%i", left)},
            {u"boundTop", u"parent"},
            {u"offsetTop", format(u"%i", kButtonTop + kButton.cy)},
            {u"width", format(u"%i", width)},
            {u"height", format(u"%i", kNameHeight)}};
        const XMLNode element = window.appendElement(u"staticText");
        for (const auto& [attribute, value] : name) element.setAttribute(attribute, value);
    }
}

LRESULT MiniTaskSelector::OnCreate() {
    for (const MiniTaskElement* task : GetSuite().GetTaskMgr()->miniTasks()) {
        if (isOffered(*task)) choices_.push_back({task});
    }
    // Has to precede the base class's OnCreate, which makes the child windows that the loop below
    // looks up.
    addChoiceElements();
    const LRESULT result = XMLWindowImpl::OnCreate();
    joinTabOrder(hwnd());

    // The index ties a choice to its element names, its control id and its place in the tab order.
    // The loop must run upwards, because each button after the first is put behind the one before
    // it, whose pointer was set in the previous round.
    for (std::size_t i = 0; i < choices_.size(); ++i) {
        auto& [task, button] = choices_[i];
        button = child<HubTovanButton>(partName(u"button", static_cast<int>(i)));
        SetWindowText(childWindow(*this, partName(u"name", static_cast<int>(i))), task->toolTip);
        if (const auto look = task->GetButton()) button->SetButtonElement(look);
        button->SetToolTipText(task->toolTip);
        SetDlgCtrlID(*button, kFirstButton + static_cast<int>(i));
        // The Tab key comes to the tasks first.
        SetWindowPos(*button, i == 0 ? HWND_TOP : choices_[i - 1].button->hwnd(), {},
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    if (XMLWindow* options = FindChildWindow(u"miniSelect.options.btn")) {
        options->SetToolTipText(optionsToolTip());
    }
    // Comes after the loop, since OnNewsChange uses the button pointers.
    news_ = GetSuite().GetTaskMgr()->news().add(*this);
    presentWindow(childWindow(*this, u"miniSelect.hint.stxt"), !choices_.empty());
    presentWindow(childWindow(*this, u"miniSelect.empty.stxt"), choices_.empty());
    return result;
}

void MiniTaskSelector::SetSelectedTask(const MiniTaskElement* task) {
    selectedTask_ = task;
    presentWindow(childWindow(*this, u"miniSelect.back.btn"), task);
    // No news has come, but the overlays depend on the selected task too.
    OnNewsChange();
}

void MiniTaskSelector::OnNewsChange() {
    const auto tasks = GetSuite().GetTaskMgr();
    const auto selected = GetSkin()->findBitmap(u"miniSelectedTaskOverlay.ebmp");
    for (const auto& [task, button] : choices_) {
        const auto dot = newsDot(*tasks, [&](const GUID& each) { return each == task->guid; });
        // An overlay holds one image, so a news dot takes precedence over the mark of the selected
        // task. Null removes an earlier image.
        button->SetOverlayImage(dot ? dot : task == selectedTask_ ? selected : nullptr);
    }
    SetWindowText(childWindow(*this, u"miniSelect.hint.stxt"), hint(*tasks));
}

void MiniTaskSelector::goBack() {
    // Takes the same way as a click on the task's button, so the mini view leaves the selector.
    if (selectedTask_) select(*selectedTask_);
}

Answer MiniTaskSelector::OnTaskButton(int id) {
    const auto index = static_cast<std::size_t>(id - kFirstButton);
    // Id 3 gives index 2. An id below kFirstButton turns into a huge unsigned number, so this one
    // comparison catches both ends and leaves foreign commands to others.
    if (index >= choices_.size()) return passOn();
    select(*choices_[index].task);
    return 0;
}

void MiniTaskSelector::OnOptions() {
    if (auto* view = dynamic_cast<ViewBase*>(parent())) view->ShowOptions();
}

}  // namespace tovan::launcher
