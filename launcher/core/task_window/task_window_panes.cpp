#include "launcher/core/task_window/task_window_panes.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/xml_window.h"
#include "platform/window/input.h"
#include "platform/window/input_pause.h"

namespace tovan::launcher {
namespace {

void show(const std::weak_ptr<XMLWindow>& pane, bool shown) {
    if (const auto window = pane.lock()) ShowWindow(*window, shown ? Show::show : Show::hide);
}

/// Or to nobody, because the pane has disabled its buttons.
bool takesKeys(const std::weak_ptr<XMLWindow>& pane) {
    const auto window = pane.lock();
    const HWND focus = GetFocus();
    return window && GetActiveWindow() == GetTopLevelWindow(*window) &&
           (!focus || focus == *window || IsChild(*window, focus));
}

}  // namespace

template <class Interface>
ref_ptr<Interface> TaskWindowPanes::Pane<Interface>::get() const {
    const auto living = window.lock();
    return living && living->hwnd() ? std::dynamic_pointer_cast<Interface>(living) : nullptr;
}

HubTaskUI& TaskWindowPanes::ui() const {
    return *tasks_.GetTaskUI(task_.guid);
}

bool TaskWindowPanes::isCurrent() const {
    return tasks_.IsCurrentTask(task_.guid);
}

// What the plug-in sets

void TaskWindowPanes::follow(NotifierType kind, const PropBag& bag, PropertyId id) {
    if (kind == NotifierType::progressPane) OnProgressPaneChange(id);
    if (kind == NotifierType::completePane && id == complete_prop::kShown)
        OnCompletePaneChange(bag);
    if (kind == NotifierType::errorPane && id == error_prop::kShown) OnErrorPaneChange(bag);
    if (kind == NotifierType::taskUI && id == TPST_NavigateToURL) {
        showWebPage(bag.GetString(TPST_NavigateToURL));
    }
}

void TaskWindowPanes::OnProgressPaneChange(PropertyId id) {
    using namespace progress_prop;
    if (id != kShown) {
        const auto pane = progress_.get();
        if (pane && id == kTitle) pane->SetStatus(ui().progressPane().step());
        if (pane && id == kExtraInfo) pane->SetExtraStatus(ui().progressPane().details());
    } else if (ui().progressPane().coversTask()) {
        if (const auto pane = raise(progress_)) pane->Reset();
        hideOthers(ui().progressPane());
    } else {
        destroy(progress_.window);
        restoreTaskWindow();
    }
}

void TaskWindowPanes::OnCompletePaneChange(const PropBag& bag) {
    using namespace complete_prop;
    if (!bag.GetBool(kShown)) {
        const bool withKeys = takesKeys(complete_.window);
        destroy(complete_.window);
        return restoreTaskWindow(withKeys);
    }
    if (const auto pane = raise(complete_)) {
        pane->SetFlags(bag.GetLong(kFlags));
        pane->SetText(bag.GetString(kText));
    }
    hideOthers(ui().completePane());
}

void TaskWindowPanes::OnErrorPaneChange(const PropBag& bag) {
    using namespace error_prop;
    if (!bag.GetBool(kShown)) {
        const bool withKeys = takesKeys(error_.window);
        show(error_.window, false);
        return restoreTaskWindow(withKeys);
    }
    if (const auto pane = raise(error_)) {
        pane->SetFlags(bag.GetLong(kFlags));
        pane->SetText(bag.GetString(kText));
        pane->SetAdvancedText(bag.GetString(kAdvancedText));
        pane->SetRetryText(bag.GetString(kRetryText));
        pane->setExplainCode(bag.GetLong(kExplainCode));
    }
    hideOthers(ui().errorPane());
}

void TaskWindowPanes::showWebPage(const std::u16string& address) {
    const bool isNew = !web_.get();
    const auto pane = raise(web_);
    if (!pane) return;
    // The page stays in front when an activation shows the task's window again.
    SetWindowPos(taskWindow_, *web_.window.lock(), {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    if (isNew) ui().change(ui_prop::kShowNavigation, true);
    pane->Navigate(address);
}

// The windows

template <class Interface>
ref_ptr<Interface> TaskWindowPanes::raise(Pane<Interface>& pane) {
    const auto& view = tasks_.shell().taskView;
    if (!pane.get() && view) pane.window = view->CreatePane(pane.name);
    const auto raised = pane.get();
    if (!raised) return nullptr;
    if (auto* const bound = dynamic_cast<TaskObject*>(raised.get())) bound->Attach(&task_);
    ShowWindow(taskWindow_, Show::hide);
    EnableWindow(taskWindow_, false);
    const HWND window = *pane.window.lock();
    // A "Back" that was meant for the last page would put this one away unread.
    if (!IsWindowVisible(window)) expectNewAim(window);
    show(pane.window, isCurrent());
    return raised;
}

void TaskWindowPanes::destroy(std::weak_ptr<XMLWindow>& pane) {
    const auto window = std::exchange(pane, {}).lock();
    if (window && tasks_.shell().taskView) tasks_.shell().taskView->DestroyPane(window);
}

void TaskWindowPanes::hideOthers(const HubPane& shown) {
    HubPane* const all[] = {&ui().progressPane(), &ui().completePane(), &ui().errorPane()};
    for (HubPane* pane : all) {
        if (pane != &shown) pane->hide();
    }
}

void TaskWindowPanes::restoreTaskWindow(bool withKeys) {
    if (!ui().IsNoPaneShowing()) return;
    EnableWindow(taskWindow_, ui().takesInput());
    if (!isCurrent()) return;
    ShowWindow(taskWindow_, Show::show);
    if (withKeys) tasks_.sendCommand(CT_SetInitialFocus);
}

void TaskWindowPanes::activate() {
    if (error_.get() && ui().errorPane().isShown() && tasks_.isMiniMode()) {
        tasks_.ActivateTask(task_.guid);
    }
    show(progress_.window, ui().progressPane().isShown());
    show(complete_.window, ui().completePane().isShown());
    show(error_.window, ui().errorPane().isShown());
    if (const auto web = web_.get()) web->OnActivate();
    show(web_.window, true);
}

void TaskWindowPanes::deactivate() {
    for (const auto& pane : {progress_.window, complete_.window, error_.window, web_.window}) {
        show(pane, false);
    }
}

// What the user does

std::optional<bool> TaskWindowPanes::requestCancel() {
    // The run goes on behind the question, and may end there.
    if (ui().progressPane().isShown()) return confirmCancel() && ui().progressPane().isShown();
    if (const auto pane = error_.get(); pane && ui().errorPane().isShown()) pane->OnCancel();
    return std::nullopt;
}

bool TaskWindowPanes::confirmCancel() const {
    const auto pane = progress_.get();
    return pane ? pane->ConfirmCancel() : tasks_.confirmStop(task_.guid);
}

void TaskWindowPanes::navigate(LONG command) {
    const auto web = web_.get();
    if (web && command == CT_Back) web->GoBack();
    if (web && command == CT_Forward) web->GoForward();
}

}  // namespace tovan::launcher
