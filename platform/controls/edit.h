#pragma once

#include "platform/base/text_boundaries.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/request.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "EDIT": text that the user writes, in one line or several.
namespace tovan {

/// Both parameters may give the address of a DWORD for the first and the last place.
inline constexpr UINT EM_GETSEL = 0x00B0;
/// From the first to the second place, where the caret goes. 0 and -1 select all, -1 alone nothing.
inline constexpr UINT EM_SETSEL = 0x00B1;
inline constexpr UINT EM_SCROLLCARET = 0x00B7;
/// How much the user can write; 0 is without limit.
inline constexpr UINT EM_LIMITTEXT = 0x00C5;
inline constexpr UINT EM_UNDO = 0x00C7;
inline constexpr UINT EM_SETREADONLY = 0x00CF;
/// Says in an empty field what it stands for. That is no part of its text.
inline constexpr Request<void(std::u16string_view)> EM_SETCUEBANNER{0x1501};

inline constexpr int EN_SETFOCUS = 0x0100;
inline constexpr int EN_KILLFOCUS = 0x0200;
inline constexpr int EN_CHANGE = 0x0300;

template <>
struct MessageArguments<EM_SETREADONLY> : arguments::Flag {};

/// A window of the class, for its owner.
class Edit : public CWindow {
  public:
    using CWindow::CWindow;

    TextRange selection() const {
        DWORD begin = 0;
        DWORD end = 0;
        SendMessage(window_, EM_GETSEL, reinterpret_cast<WPARAM>(&begin),
                    reinterpret_cast<LPARAM>(&end));
        return {begin, end};
    }
    void select(int from, int to) {
        SendMessage(window_, EM_SETSEL, static_cast<WPARAM>(from), to);
    }
    void selectAll() { select(0, -1); }
    void limit(std::size_t length) { SendMessage(window_, EM_LIMITTEXT, length); }
    void setReadOnly(bool readOnly) { SendMessage(window_, EM_SETREADONLY, readOnly); }
    void setCue(std::u16string_view cue) { ask(window_, EM_SETCUEBANNER, cue); }
};

}  // namespace tovan
