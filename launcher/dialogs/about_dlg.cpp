/*
 * Shows a picture with a read-only look at a text below it, in colours of its own or, under high
 * contrast, those of the system. A caller sets title and text before DoModal(), because
 * OnInitDialog() copies them into the window once. It also loads the picture and fits the dialog
 * to it, and OnPaint() draws that same picture later. The credits are shown by a second AboutDlg,
 * opened on top of the first with another title and text.
 */
#include "launcher/dialogs/about_dlg.h"

#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/draw_transparent.h"
#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/skin/skin_app.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "platform/system/files.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

enum AboutControl { kAboutText = 137, kUnused = 139 };

constexpr UINT kAboutPicture = 1135;
/// Those of the frame, on which the picture is drawn.
constexpr COLORREF kGround = RGB(0x22, 0x26, 0x2F);
constexpr COLORREF kInk = RGB(0xE9, 0xEC, 0xF2);
constexpr COLORREF kTransparent = RGB(0, 0xFF, 0);

// A skin's own About.bmp wins. If there is no skin, or the file is missing or cannot be decoded,
// the picture in the language library is used.
Bitmap loadPicture() {
    if (const XMLSkin* const skin = GetCurrentSkin()) {
        const auto file = readFile(joinPath(skin->folder(), u"About.bmp"));
        if (Bitmap own = file ? Bitmap::decode(*file) : Bitmap()) return own;
    }
    return Bitmap::decode(findBitmap(languageLibrary(), kAboutPicture));
}

// Turns "Recording|libburn" into "Recording - libburn". An entry without exactly one bar is left
// out. The pieces are views into the loaded text, so that text has to stay in a variable for the
// whole loop. Lines end in \r\n because an edit control breaks lines only there.
std::u16string credits() {
    std::u16string lines = LoadResString(text::kCreditsHeading) + u"\r\n\r\n";
    const std::u16string entries = LoadResString(text::kCredits);
    for (const std::u16string_view entry : split(entries, u"\n")) {
        const auto parts = split(entry, u"|");
        if (parts.size() == 2) lines += format(u"%s - %s\r\n", parts[0], parts[1]);
    }
    return lines;
}

}  // namespace

// The brush is made from ground_, so ground_ must stay declared before background_ in the class:
// members are initialised in that order. High contrast is looked up here only, so a box that is
// already open keeps its colours.
AboutDlg::AboutDlg()
    : CDialogImpl(languageLibrary(), dialog::kAbout),
      ground_(GetHighContrastMode() ? GetSysColor(SysColor::window) : kGround),
      ink_(GetHighContrastMode() ? GetSysColor(SysColor::windowText) : kInk),
      background_(ground_) {}

const MessageMap& AboutDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&AboutDlg::OnInitDialog),
        on<WM_PAINT>(&AboutDlg::OnPaint),
        on<WM_CTLCOLORDLG>(&AboutDlg::OnCtlColor),
        on<WM_CTLCOLORSTATIC>(&AboutDlg::OnCtlColor),
        on<WM_CTLCOLOREDIT>(&AboutDlg::OnCtlColor),
        on<WM_LBUTTONDBLCLK>(&AboutDlg::OnLButtonDblClk),
    };
    return map;
}

void AboutDlg::OnInitDialog() {
    SendMessage(hwnd(), WM_SETICON, ICON_SMALL,
                SendMessage(GetSkinApp().GetMainWindow(), WM_GETICON, ICON_SMALL));
    SetWindowText(hwnd(), title_.empty() ? LoadResString(text::kAboutTitle) : title_);
    showControls(hwnd(), {kUnused}, false);
    SetDlgItemText(hwnd(), kAboutText, text_);

    picture_ = loadPicture();
    if (picture_) {
        // The dialog takes its width from the picture but keeps the height of the template. With a
        // picture of 440 by 112 and a margin of 10, the text reaches from 10 to 430 across and
        // begins at 112. Without a picture the template's layout stays.
        const SIZE client{picture_.size().cx, GetClientRect(hwnd()).height()};
        const LONG margin = controlPlace(hwnd(), kAboutText).left;
        resizeClientArea(hwnd(), client);
        placeControl(hwnd(), kAboutText,
                     {margin, picture_.size().cy, client.cx - margin, client.cy - margin});
    }
    SetFocus(GetDlgItem(hwnd(), kAboutText));
    Edit(GetDlgItem(hwnd(), kAboutText)).select(0, 0);
}

void AboutDlg::OnPaint() {
    // Made even when there is nothing to draw: it validates the window, and without that Windows
    // would send WM_PAINT again and again.
    PaintDC dc(hwnd());
    if (!picture_) return;
    // Only a picture of pixels has a colour key; a drawing stays as sharp as the screen.
    if (picture_.scale() == 1) {
        DrawBitmapTransparent(dc, RECT::at({}, picture_.size()), picture_, kTransparent);
    } else {
        dc.DrawBitmap(POINT{}, picture_);
    }
}

// Serves the dialog and its controls alike. The brush fills the area and the background colour
// lies behind the letters, so both must be the same or the text would stand in blocks. Windows
// uses the brush after this returns, which is why it is a member.
HBRUSH AboutDlg::OnCtlColor(DC& dc) {
    dc.SetTextColor(ink_);
    dc.SetBkColor(ground_);
    return background_.handle();
}

void AboutDlg::OnLButtonDblClk(UINT keys) {
    if (!(keys & MK_CONTROL)) return;
    AboutDlg box;
    box.SetTitle(LoadResString(text::kCreditsTitle));
    box.SetText(credits());
    box.DoModal(hwnd());
}

}  // namespace tovan::launcher
