/*
 * Carries data between the windows of the program. RegisterDragDrop fills a map from windows to
 * targets, in which Drag looks up what lies under a point, turning movement into DragEnter,
 * DragOver, DragLeave and Drop. DoDragDrop runs a message loop of its own, whose filter passes
 * mouse and key messages to the source and to a Drag until the source ends it or the capture is
 * lost.
 */
#include "platform/shell/drag_drop.h"

#include <map>
#include <optional>

#include "platform/shell/drag_image.h"
#include "platform/window/input.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

std::map<HWND, ComPtr<IDropTarget>>& targets() {
    // Never destroyed: what is still registered at the end may belong to libraries that are gone.
    static auto* const registered = new std::map<HWND, ComPtr<IDropTarget>>;
    return *registered;
}

/// The innermost window at the point that takes drops.
HWND targetAt(POINT screen) {
    HWND window = WindowFromPoint(screen);
    // The climb ends at the first window that is not a child. GetParent would give the owner of a
    // popup, which must not get what is dropped on the popup.
    while (window && !targets().contains(window)) {
        window = GetWindowStyle(window) & WS_CHILD ? GetParent(window) : HWND();
    }
    return window;
}

/// What the target answers; nothing when it fails.
template <class Call>
DWORD effectOf(DWORD allowed, Call call) {
    DWORD effect = allowed;
    const HRESULT result = resultOf([&] { return call(&effect); });
    // A target may answer more than it was offered: DROPEFFECT_COPY where only DROPEFFECT_MOVE is
    // allowed gives 1 & 2 = 0, no drop.
    return SUCCEEDED(result) ? effect & allowed : DWORD{DROPEFFECT_NONE};
}

}  // namespace

HRESULT RegisterDragDrop(HWND window, IDropTarget* target) {
    if (!target) return E_INVALIDARG;
    if (!IsWindow(window)) return DRAGDROP_E_INVALIDHWND;
    // Windows may be destroyed without RevokeDragDrop; their entries, and the references to their
    // targets, go at the next registration.
    std::erase_if(targets(), [](const auto& entry) { return !IsWindow(entry.first); });
    const bool added = targets().try_emplace(window, target).second;
    return added ? S_OK : DRAGDROP_E_ALREADYREGISTERED;
}

HRESULT RevokeDragDrop(HWND window) {
    return targets().erase(window) ? S_OK : DRAGDROP_E_NOTREGISTERED;
}

DWORD Drag::move(POINT screen, DWORD keys) {
    const HWND window = targetAt(screen);
    if (window != over_) {
        leave();
        if (!window) return DROPEFFECT_NONE;
        over_ = window;
        target_ = targets()[window];
        // What DragEnter answers is not used, since DragOver follows at once for the same point
        // and decides.
        effectOf(allowed_, [&](DWORD* effect) {
            return target_->DragEnter(data_.get(), keys, screen, effect);
        });
    }
    if (!target_) return DROPEFFECT_NONE;
    return effectOf(allowed_,
                    [&](DWORD* effect) { return target_->DragOver(keys, screen, effect); });
}

DWORD Drag::drop(POINT screen, DWORD keys) {
    // The last move may have been elsewhere, so the target is entered and asked at this very point
    // first. If it refuses, it gets DragLeave in place of Drop.
    if (move(screen, keys) == DROPEFFECT_NONE) {
        leave();
        return DROPEFFECT_NONE;
    }
    // Both members are cleared before Drop, so that the destructor sends no DragLeave after it.
    // The local reference keeps the target alive during the call.
    over_ = {};
    const auto target = std::exchange(target_, nullptr);
    return effectOf(allowed_,
                    [&](DWORD* effect) { return target->Drop(data_.get(), keys, screen, effect); });
}

void Drag::leave() {
    over_ = {};
    if (const auto target = std::exchange(target_, nullptr)) target->DragLeave();
}

HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect,
                   std::u16string_view label) {
    if (!data || !source || !effect) return E_INVALIDARG;
    *effect = DROPEFFECT_NONE;
    Drag drag(data, allowed);
    HRESULT state = S_OK;
    const auto showEffect = [&](DWORD next) {
        if (source->GiveFeedback(next) != DRAGDROP_S_USEDEFAULTCURSORS) return;
        SetCursor(Cursor(next == DROPEFFECT_NONE ? SystemCursor::no : SystemCursor::arrow));
    };
    const InputState& input = WindowThread::current().input;
    const HWND holder = GetActiveWindow();
    std::optional<DragImage> image;
    if (!label.empty()) image.emplace(holder, label);
    const MessageFilter filter([&](MSG& message) {
        const bool mouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
        const bool key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
        if (!mouse && !key) return false;
        const bool escape = message.message == WM_KEYDOWN && message.wparam == VK_ESCAPE;
        if (state == S_OK) state = source->QueryContinueDrag(escape, heldKeys(input));
        // Once the source has decided, it is not asked again, and input that still comes in is
        // swallowed without reaching a window.
        if (state != S_OK) return true;
        if (image) image->follow(message.point);
        showEffect(drag.move(message.point, heldKeys(input)));
        return true;
    });
    SetCapture(holder);
    MessageLoop::runUntil([&] { return state != S_OK || !holder || GetCapture() != holder; });
    image.reset();
    if (GetCapture() == holder) ReleaseCapture();
    SetCursor(Cursor(SystemCursor::arrow));
    // The loop has also ended if there was no active window or another one took the capture; that
    // counts as cancelled.
    if (state == S_OK) state = DRAGDROP_S_CANCEL;
    if (state == DRAGDROP_S_DROP) *effect = drag.drop(GetMessagePos(), heldKeys(input));
    return state;
}

}  // namespace tovan
