#include "launcher/app/frames.h"

#include "launcher/app/start_failure.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/task_list/task_list_view.h"

namespace tovan::launcher {

void Frames::create() {
    full_ = std::make_shared<SuiteFrame>();
    if (!full_->Create()) throw StartFailure{u"The main window could not be made."};
    full_->RestoreMaximizedState();
    mini_ = std::make_shared<MiniFrame>();
    if (!mini_->Create()) throw StartFailure{u"The small window could not be made."};
}

void Frames::selectStartTask() {
    full_->ShowStartTask();
}

void Frames::show() {
    ShowWindow(*full_, Show::show);
    SetForegroundWindow(*full_);
    full_->view().taskList().FocusSelectedCategory();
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
    return full_ ? full_->hwnd() : HWND();
}

HWND Frames::miniWindow() const {
    return mini_ ? mini_->hwnd() : HWND();
}

}  // namespace tovan::launcher
