#include "launcher/app/frames.h"

namespace tovan::launcher {

void Frames::create() {}

void Frames::selectStartTask() {}

void Frames::show() {}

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
    return {};
}

HWND Frames::miniWindow() const {
    return {};
}

}  // namespace tovan::launcher
