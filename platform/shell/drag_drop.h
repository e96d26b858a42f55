#pragma once

#include "platform/shell/data_object.h"
#include "platform/window/window.h"

/// Drag and drop: windows that take data, and taking it there.
namespace tovan {

/// What a drop does, or may do.
enum DROPEFFECT : DWORD { DROPEFFECT_NONE = 0, DROPEFFECT_COPY = 1, DROPEFFECT_MOVE = 2 };

/// What a window does with data that the user drags over it. `keys` are the buttons and keys that
/// are held (MouseKeys). `effect` comes in with all that the source allows; what is left there is
/// what a drop would do, or has done.
struct IDropTarget : IUnknown {
    virtual HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) = 0;
    virtual HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) = 0;
    virtual HRESULT DragLeave() = 0;
    virtual HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) = 0;
};
template <>
inline constexpr GUID idOf<IDropTarget> = "{00000122-0000-0000-C000-000000000046}"_guid;

inline constexpr HRESULT DRAGDROP_E_NOTREGISTERED = makeResult(0x80040100);
inline constexpr HRESULT DRAGDROP_E_ALREADYREGISTERED = makeResult(0x80040101);
inline constexpr HRESULT DRAGDROP_E_INVALIDHWND = makeResult(0x80040102);

/// From now on the window, with all in it that has no target of its own, takes drops. Belongs to
/// the user-interface thread, as all of this does.
HRESULT RegisterDragDrop(HWND window, IDropTarget* target);
HRESULT RevokeDragDrop(HWND window);

inline constexpr HRESULT DRAGDROP_S_DROP = makeResult(0x00040100);
inline constexpr HRESULT DRAGDROP_S_CANCEL = makeResult(0x00040101);
inline constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = makeResult(0x00040102);

struct IDropSource : IUnknown {
    /// S_OK to go on, DRAGDROP_S_DROP or DRAGDROP_S_CANCEL.
    virtual HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) = 0;
    /// May show a cursor of its own for what a drop would do.
    virtual HRESULT GiveFeedback(DWORD effect) = 0;
};
template <>
inline constexpr GUID idOf<IDropSource> = "{00000121-0000-0000-C000-000000000046}"_guid;

/// Lets the user drag the data from where a mouse button is held to another window of the program.
/// Returns how that ended: DRAGDROP_S_DROP, with what the target has done, or DRAGDROP_S_CANCEL.
/// A label follows the mouse as the drag image.
HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect,
                   std::u16string_view label = {});

/// Data on its way over the program's windows, whoever drags it. Tells the targets that it meets.
class Drag {
  public:
    Drag(ComPtr<IDataObject> data, DWORD allowed) : data_(std::move(data)), allowed_(allowed) {}
    Drag(const Drag&) = delete;
    Drag& operator=(const Drag&) = delete;
    ~Drag() { leave(); }

    /// Both return what a drop there would do, or has done.
    DWORD move(POINT screen, DWORD keys);
    DWORD drop(POINT screen, DWORD keys);
    void leave();

  private:
    const ComPtr<IDataObject> data_;
    const DWORD allowed_;
    ComPtr<IDropTarget> target_;
    HWND over_;
};

}  // namespace tovan
