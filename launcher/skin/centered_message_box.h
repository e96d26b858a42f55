#pragma once

#include <string_view>

#include "platform/dialogs/message_box.h"

namespace tovan::launcher {

/// A message box in the middle of its owner, which is the main window unless given. A type without
/// an icon gets that for information.
int ShowCenteredMessageBox(std::u16string_view caption, std::u16string_view text, UINT type = MB_OK,
                           HWND owner = {},
                           std::initializer_list<std::u16string_view> buttons = {});
/// The same with the program's name as caption.
int ShowAppMessageBox(std::u16string_view text, UINT type = MB_OK, HWND owner = {},
                      std::initializer_list<std::u16string_view> buttons = {});

/// Shows its box when it is made: `CenteredMsgBox(text::kBusy, MB_YESNO).result() == IDYES`.
class CenteredMsgBox {
  public:
    CenteredMsgBox(std::u16string_view caption, std::u16string_view text, UINT type)
        : result_(ShowCenteredMessageBox(caption, text, type)) {}
    CenteredMsgBox(std::u16string_view text, UINT type) : result_(ShowAppMessageBox(text, type)) {}
    CenteredMsgBox(int stringId, UINT type) : CenteredMsgBox(LoadString(stringId), type) {}

    int Show(std::u16string_view text) { return result_ = ShowAppMessageBox(text); }
    int result() const { return result_; }

  private:
    int result_;
};

}  // namespace tovan::launcher
