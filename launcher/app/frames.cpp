/*
 * Makes the launcher's two main windows, brings the full one to the front and releases both.
 * create() has to come first, because selectStartTask() and show() use the full window without a
 * check.
 */
#include "launcher/app/frames.h"

#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/errors.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/skin/skin_errors.h"

namespace tovan::launcher {

void Frames::create() {
    full_ = std::make_shared<SuiteFrame>();
    if (!full_->Create()) throw TovanUIErr{skin_error::kSkinNotLoaded};
    full_->RestoreMaximizedState();
    mini_ = std::make_shared<MiniFrame>();
    // If this throws, the full window already exists and stays until destroy() or the end of this
    // object.
    if (!mini_->Create()) throw TovanUIErr{skin_error::kSkinNotLoaded};
}

void Frames::selectStartTask() {
    full_->ShowStartTask();
}

void Frames::show() {
    ShowWindow(*full_, Show::show);
    SetForegroundWindow(*full_);
    // The focus moves into the view after the window has been shown and brought to the front.
    full_->view().taskList().FocusSelectedCategory();
    GetSuite().GetTaskMgr()->untoldNews().tell();
}

void Frames::destroy() {
    full_.reset();
    mini_.reset();
}

SuiteFrame* Frames::full() const {
    return full_.get();
}

MiniFrame* Frames::mini() const {
    return mini_.get();
}

HWND Frames::fullWindow() const {
    // Before create() and after destroy() this is a null handle, so callers can ask at any time.
    return full_ ? full_->hwnd() : HWND();
}

HWND Frames::miniWindow() const {
    return mini_ ? mini_->hwnd() : HWND();
}

}  // namespace tovan::launcher
