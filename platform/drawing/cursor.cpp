/*
 * Keeps the one current cursor and tells a display function about changes. SetCursor swaps the
 * stored cursor under the mutex and calls the function only when the new cursor differs from the
 * old; setCursorDisplay replaces that function under the same mutex.
 */
#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/drawing/icon.h"

namespace tovan {

class CursorData : public Numbered<CursorData> {
  public:
    explicit CursorData(SystemCursor which) : shape(which) {}

    const SystemCursor shape;
};

template class Counted<CursorData>;

namespace {

constexpr SystemCursor kShapes[] = {
    SystemCursor::arrow,       SystemCursor::ibeam,    SystemCursor::wait,     SystemCursor::cross,
    SystemCursor::upArrow,     SystemCursor::sizeNWSE, SystemCursor::sizeNESW, SystemCursor::sizeWE,
    SystemCursor::sizeNS,      SystemCursor::sizeAll,  SystemCursor::no,       SystemCursor::hand,
    SystemCursor::appStarting,
};

struct Pointer {
    std::mutex changing;
    Cursor shown;
    std::function<void(const Cursor&)> show;
};

Pointer& pointer() {
    static Pointer current;
    return current;
}

}  // namespace

// A value that is not in kShapes leaves the cursor without data, and shape() then answers arrow.
Cursor::Cursor(SystemCursor shape)
    : Counted(std::ranges::count(kShapes, shape) ? std::make_shared<CursorData>(shape) : nullptr) {}

SystemCursor Cursor::shape() const {
    return data_ ? data_->shape : SystemCursor::arrow;
}

Cursor SetCursor(const Cursor& cursor) {
    std::function<void(const Cursor&)> show;
    Cursor before;
    {
        std::scoped_lock lock(pointer().changing);
        before = std::exchange(pointer().shown, cursor);
        if (before != cursor) show = pointer().show;
    }
    // Runs on a copy after the lock is released, so that a display function may call SetCursor
    // itself without locking the mutex twice.
    if (show) show(cursor);
    return before;
}

void setCursorDisplay(std::function<void(const Cursor&)> show) {
    std::scoped_lock lock(pointer().changing);
    pointer().show = std::move(show);
}

}  // namespace tovan
