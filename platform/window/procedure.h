#pragma once

#include "platform/base/handle.h"

namespace tovan {

class WindowData;
/// A window. Windows live in a tree; the handle is all that others know of them.
using HWND = Handle<WindowData>;

/// What answers the messages of a window. It is an object, so a window's own object can be its
/// procedure, and replacing one keeps the old to call for the rest.
class WindowProcedure {
  public:
    virtual LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) = 0;

  protected:
    ~WindowProcedure() = default;
};

using WNDPROC = WindowProcedure*;

/// Makes a procedure of a function: `static FunctionProcedure procedure(answer);`
template <class Function>
class FunctionProcedure final : public WindowProcedure {
  public:
    explicit FunctionProcedure(Function function) : function_(function) {}
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        return function_(window, message, wparam, lparam);
    }

  private:
    Function function_;
};

/// The last word on every message that nobody else has answered.
extern WindowProcedure& defaultWindowProcedure;
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam);

}  // namespace tovan
