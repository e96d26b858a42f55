/*
 * Stands in for a window caption inside the view: it paints the ground, switches between two title
 * labels and turns mouse input into system commands for the parent frame. The active flag selects
 * both the label and the bitmap, so it is set before either is refreshed. Mouse points arrive in
 * view coordinates and are converted to screen coordinates where the frame or a menu needs them.
 */
#include "launcher/frames/full/title_band.h"

#include "launcher/controls/shown_window.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/command_ids.h"
#include "platform/menus/system_menu.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

namespace {

// The band is painted 33 pixels high but takes the mouse only above 30, so a press at y = 29 acts
// and one at y = 30 does nothing.
constexpr LONG kHeight = 33;
constexpr LONG kGripHeight = 30;

constexpr std::u16string_view kIcon = u"appTitle.simg";
constexpr std::u16string_view kTitle = u"appTitle.stxt";
constexpr std::u16string_view kInactiveTitle = u"appTitleInactive.stxt";

}  // namespace

// The view must already have its skin and child windows, and must outlive this object, which keeps
// a reference to it.
TitleBand::TitleBand(XMLWindow& view)
    : view_(view),
      activeGround_(view.GetSkin()->findBitmap(u"activeTitle.ebmp")),
      inactiveGround_(view.GetSkin()->findBitmap(u"inactiveTitle.ebmp")) {
    // Its clicks come to the view that way.
    presentWindow(childWindow(view_, kIcon), true, false);
    // Needed here because active_ starts as false, so a first setActive(false) returns before it
    // shows a label.
    showTitle();
    setMaximized(false);
}

void TitleBand::setTitle(std::u16string_view title) {
    const auto font = view_.GetSkin()->findFont(u"appTitle.efont");
    DeferredPositions positions;
    // Both labels get the text, so a change of activation only has to swap which one is shown.
    for (const std::u16string_view id : {kTitle, kInactiveTitle}) {
        XMLWindow* label = view_.FindChildWindow(id);
        if (!label) continue;
        SetWindowText(*label, title);
        label->SizeWindowToText(title, 0, font ? font->GetHFont() : Font());
        label->Reposition(positions);
    }
}

void TitleBand::setActive(bool active) {
    if (std::exchange(active_, active) == active) return;
    showTitle();
    view_.InvalidateBackground();
    const RECT band = area();
    // The children are included because the labels and buttons lie over the ground that has
    // changed.
    RedrawWindow(view_, &band, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void TitleBand::showTitle() const {
    presentWindow(childWindow(view_, kTitle), active_);
    presentWindow(childWindow(view_, kInactiveTitle), !active_);
}

void TitleBand::setMaximized(bool maximized) {
    presentWindow(GetDlgItem(view_, command::kFullRestoreDown), maximized);
    presentWindow(GetDlgItem(view_, command::kFullMaximize), !maximized);
}

void TitleBand::show(const std::optional<TaskState>& task) {
    // Visibility follows the rule for enabling: with no task only the mini-mode button is shown,
    // and an error hides it.
    for (const int button : {command::kHelp, command::kTutorial, command::kSwitchToMiniMode}) {
        presentWindow(GetDlgItem(view_, button), isCommandEnabled(button, task));
    }
}

RECT TitleBand::area() const {
    return {0, 0, GetClientRect(view_).right, kHeight};
}

void TitleBand::paint(DC& dc) const {
    if (const auto& ground = active_ ? activeGround_ : inactiveGround_) ground->Draw(dc, area());
}

// The mouse

bool TitleBand::isOnIcon(POINT at) const {
    return GetPlace(childWindow(view_, kIcon)).contains(at);
}

void TitleBand::press(POINT at) const {
    if (at.y >= kGripHeight) return;
    if (isOnIcon(at)) {
        const RECT icon = GetPlace(childWindow(view_, kIcon));
        openSystemMenu({icon.left, icon.bottom});
    } else {
        // Posing as a press on the caption lets the system move the frame. The message is posted,
        // so this handler returns before the move begins.
        PostMessage(frame(), WM_NCLBUTTONDOWN, HTCAPTION, toParam(ClientToScreen(view_, at)));
    }
}

void TitleBand::pressRight(POINT at) const {
    if (at.y < kGripHeight) openSystemMenu(at);
}

void TitleBand::doubleClick(POINT at) const {
    if (at.y >= kGripHeight) return;
    const SystemCommand resize = IsZoomed(frame()) ? SC_RESTORE : SC_MAXIMIZE;
    PostMessage(frame(), WM_SYSCOMMAND, isOnIcon(at) ? SC_CLOSE : resize);
}

void TitleBand::openSystemMenu(POINT at) const {
    const int chosen =
        TrackPopupMenu(GetSystemMenu(frame()), TPM_RETURNCMD, ClientToScreen(view_, at), frame());
    // With TPM_RETURNCMD the choice is returned rather than sent, so it is passed on here; zero
    // means that nothing was chosen.
    if (chosen) PostMessage(frame(), WM_SYSCOMMAND, static_cast<WPARAM>(chosen));
}

}  // namespace tovan::launcher
