#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/resources/resources.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

namespace tovan {

/// The buttons that every dialog knows by their number.
enum DialogButton : int { IDOK = 1, IDCANCEL = 2, IDYES = 6, IDNO = 7 };

/// A window that a resource library describes: a question, a form, a page of settings.
///
///     class EraseDialog final : public CDialogImpl {
///       public:
///         EraseDialog() : CDialogImpl(languageLibrary(), 1113) {}
///
///       private:
///         const MessageMap& messages() const override {
///             static const MessageMap map{
///                 on<WM_INITDIALOG>(&EraseDialog::start),
///                 onCommand(142, &EraseDialog::erase),
///             };
///             return map;
///         }
///     };
///
///     const bool erased = EraseDialog().DoModal(frame) == IDOK;
///
/// WM_INITDIALOG comes once all controls are there, before the user sees them. Commands with the
/// numbers 1 to 7 end the dialog with their number unless its map answers them; the Escape key and
/// the close box give the command IDCANCEL. Only that also ends a dialog whose handler fails.
class CDialogImpl : public CWindowImpl {
  public:
    /// Throws when the library has no such dialog.
    CDialogImpl(HMODULE library, UINT id);

    /// Shows the dialog until it is ended, and returns what it was ended with. The owner takes no
    /// input meanwhile, and gets the keyboard back afterwards. When the program ends, or the dialog
    /// goes together with its owner, the answer is IDCANCEL.
    int DoModal(HWND owner = GetActiveWindow(), LPARAM param = 0);
    /// Makes the dialog and leaves it to the message loop. ShowWindow() shows it.
    HWND create(HWND owner, LPARAM param = 0);
    /// What it says first, for who hears of it before it is shown. Its title where it has no label.
    std::u16string firstText() const;

  protected:
    /// For a dialog that makes its controls itself. The description must outlive the object.
    explicit CDialogImpl(const DialogTemplate& description) : description_(description) {}

    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_CLIPCHILDREN; }

  private:
    void make(HWND owner);
    void start(LPARAM param);

    const DialogTemplate& description_;
    std::optional<MessageFilter> keys_;
};

/// Ends a dialog: DoModal() returns the result, and any other dialog is destroyed. May be called at
/// any time from WM_INITDIALOG on.
void EndDialog(HWND dialog, int result);

/// Puts the window in the middle of its owner or, if that cannot be seen, of the screen. A frame
/// that it would hide has it below or above, where there is room.
void CenterWindow(HWND window);

// Controls by their numbers, in any window
void SetDlgItemText(HWND dialog, int id, std::u16string_view text);
std::u16string GetDlgItemText(HWND dialog, int id);
void CheckDlgButton(HWND dialog, int id, bool checked = true);
bool IsDlgButtonChecked(HWND dialog, int id);

/// Which button the Enter key presses: the answer holds its number and DC_HASDEFID.
inline constexpr UINT DM_GETDEFID = WM_USER;
inline constexpr UINT DM_SETDEFID = WM_USER + 1;
inline constexpr WORD DC_HASDEFID = 0x534B;

}  // namespace tovan
