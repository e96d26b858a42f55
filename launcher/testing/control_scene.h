#pragma once

#include <functional>
#include <utility>

#include "launcher/controls/controls_skin.h"
#include "launcher/controls/parent_messages.h"
#include "launcher/controls/sliders/slider_base.h"
#include "launcher/testing/skin_scene.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// Stands in front of the parent of controls, and notes the commands and private messages that it
/// gets. It frees the values of sliders, as their parent must.
class ParentListener final : public WindowProcedure {
  public:
    /// The message, and the value of a slider or else wParam.
    using Heard = std::vector<std::pair<UINT, double>>;

    explicit ParentListener(HWND parent)
        : parent_(parent), rest_(SetWindowProcedure(parent, this)) {}
    ~ParentListener() { SetWindowProcedure(parent_, rest_); }

    /// Since the last call.
    Heard heard() { return std::exchange(heard_, {}); }

    /// Sees each message first.
    std::function<Answer(const MSG&)> answers = [](const MSG&) { return passOn(); };

  private:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        // Buttons ask to be the default one whenever they get the focus.
        constexpr UINT kFirstPrivate = WM_USER + 2;
        if (message == kSliderMoving || message == kSliderMoved) {
            heard_.emplace_back(message, takeValue(lparam));
        } else if (message == WM_COMMAND || (message >= kFirstPrivate && message < WM_APP)) {
            heard_.emplace_back(message, static_cast<double>(wparam));
        }
        if (const Answer answer = answers({window, message, wparam, lparam})) return *answer;
        return rest_->handle(window, message, wparam, lparam);
    }

    HWND parent_;
    WNDPROC rest_;
    Heard heard_;
};

/// Controls in a window where the Tab key works. The colours "red", "green" and "blue" are defined,
/// and squares of 10 units in each, "redSquare" and so on.
class ControlScene : public SkinScene<UIControlsSkin> {
  public:
    explicit ControlScene(const std::string& controls, const std::string& definitions = {},
                          std::map<std::string, std::string> entries = {})
        : SkinScene(kBasics + definitions + "<window>" + controls + "</window>", {300, 200},
                    withSquare(std::move(entries))) {}

    template <class Control>
    Control& get(std::u16string_view id = u"it") {
        return dynamic_cast<Control&>(*frame.FindChildWindow(id, true));
    }
    /// How the parent hears a command of that control.
    std::pair<UINT, double> commandOf(std::u16string_view id, WORD code = 0) {
        return {WM_COMMAND, MAKELONG(static_cast<WORD>(GetDlgCtrlID(frame[id])), code)};
    }
    void reflect() {
        parent.answers = [this](const MSG& message) {
            return reflectNotifications().call(frame, message);
        };
    }
    void drag(POINT from, POINT to) {
        desktop.moveMouse(from);
        desktop.press();
        desktop.moveMouse(to);
    }

    ParentListener parent{frame};

  private:
    static constexpr const char* kBasics =
        "<colors><red red='255' green='0' blue='0'/><green red='0' green='255' blue='0'/>"
        "<blue red='0' green='0' blue='255'/></colors><bitmaps>"
        "<redSquare file='square.svg' color='red' alpha='true'/>"
        "<greenSquare file='square.svg' color='green' alpha='true'/>"
        "<blueSquare file='square.svg' color='blue' alpha='true'/></bitmaps>";

    static std::map<std::string, std::string> withSquare(
        std::map<std::string, std::string> entries) {
        entries["square.svg"] =
            "<svg xmlns='http://www.w3.org/2000/svg' width='10' height='10'>"
            "<rect width='10' height='10' fill='currentColor'/></svg>";
        return entries;
    }

    MessageFilter keys_{[this](MSG& message) {
        return message.wparam == VK_TAB && IsDialogMessage(frame, message);
    }};
};

inline constexpr COLORREF kRed = RGB(255, 0, 0);
inline constexpr COLORREF kGreen = RGB(0, 255, 0);
inline constexpr COLORREF kBlue = RGB(0, 0, 255);

}  // namespace tovan::launcher
