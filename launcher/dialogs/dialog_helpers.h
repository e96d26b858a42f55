#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/dialogs/message_box.h"
#include "platform/drawing/color.h"

namespace tovan {
class Bitmap;
class DC;
}  // namespace tovan

namespace tovan::launcher {

/// Where dialogs come from: `CDialogImpl(languageLibrary(), kId)`. That of the running launcher;
/// without one, the English library if it is loaded.
HMODULE languageLibrary();

/// A message box in the middle of its owner, which is the main window unless given and comes back
/// if it is minimised. A type without an icon gets that for information.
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

/// Sorts a list view by the texts of a column, in any case. The rows have their own data again once
/// the object is gone: `CSortClass(list, column).Sort(ascending)`.
class CSortClass {
  public:
    CSortClass(HWND listView, int column);
    CSortClass(const CSortClass&) = delete;
    CSortClass& operator=(const CSortClass&) = delete;
    ~CSortClass();

    void Sort(bool ascending);

  private:
    struct Row {
        LPARAM data;
        std::u16string text;
    };

    HWND list_;
    std::vector<Row> rows_;
};

/// Stretches a part of the source onto the destination, without the pixels of one colour.
void DrawTransparent(DC& destination, const RECT& to, const DC& source, const RECT& from,
                     COLORREF transparent);
/// As much of the bitmap, from its corner, as the rectangle holds.
void DrawBitmapTransparent(DC& destination, const RECT& to, const Bitmap& bitmap,
                           COLORREF transparent);

}  // namespace tovan::launcher
