/*
 * Runs the small frame as a partner of the full-mode one. Create() makes the window, whose
 * WM_CREATE builds the view, and OnSize() cuts it to the outline of the skin's picture. Saving and
 * closing are sent on to the full frame, which decides on them, and destroying either this window
 * or its object takes the view's window along.
 */
#include "launcher/frames/mini/mini_frame.h"

#include "launcher/core/config/config.h"
#include "launcher/core/hand_over_messages.h"
#include "launcher/core/suite.h"
#include "launcher/frames/frame_placement.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/suite_skin.h"

namespace tovan::launcher {

MiniFrame::MiniFrame()
    : FrameBase(kMiniFrameClass),
      filter_([this](MSG& message) { return PreTranslateMessage(message); }) {}

MiniFrame::~MiniFrame() {
    // While the view is still there.
    DestroyWindow(hwnd());
}

const MessageMap& MiniFrame::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&MiniFrame::OnCreate),
            on<WM_CLOSE>(&MiniFrame::OnClose),
            on<WM_DESTROY>(&MiniFrame::OnDestroy),
            on<WM_SIZE>(&MiniFrame::OnSize),
            on<WM_HELP>(&MiniFrame::OnHelpKey),

            // Of the keys that both frames have.
            onCommand(menu::kMiniMode, &MiniFrame::leaveMiniMode),
            onCommand(menu::kExit, &MiniFrame::OnClose),
            onCommand(menu::kHelp, &MiniFrame::OnHelpKey),
            onCommand(menu::kSave, &MiniFrame::save),
            onCommand(menu::kSaveAs, &MiniFrame::save),
        },
        FrameBase::messages());
    return map;
}

HWND MiniFrame::Create() {
    const auto shape = mainSkin()->requireBitmap(u"miniAppBack.ebmp");
    // Must be set before the window is created, as OnSize() makes it the window's region.
    outline_ = shape->outline(true);
    const SIZE size = shape->GetRect().size();
    const POINT stored = GetSuite().GetConfig()->GetMiniAppPosition();
    const POINT corner = placeCorner(storedCorner(stored), size, screenSize());
    return create({.style = WS_POPUP | WS_SYSMENU | WS_MINIMIZEBOX,
                   .exStyle = WS_EX_CONTROLPARENT,
                   .x = corner.x,
                   .y = corner.y,
                   .cx = size.cx,
                   .cy = size.cy});
}

LRESULT MiniFrame::OnCreate() {
    showProductNameAndIcon();
    setMenu({});
    // Windows gives up the creation of the window on -1, so there is no frame without a view.
    return CreateMiniView() ? 0 : -1;
}

bool MiniFrame::CreateMiniView() {
    view_ = std::make_unique<MiniView>();
    if (!view_->CreateInFrame(hwnd(), u"MiniView")) return false;
    setView(*view_);
    return true;
}

Answer MiniFrame::OnSize(SizeKind kind, SIZE) {
    if (kind != SizeKind::minimized) SetWindowRgn(hwnd(), outline_, true);
    return passOn();
}

bool MiniFrame::PreTranslateMessage(MSG& message) {
    // Accelerators come first: a key that has run a command does not move the focus as well.
    return isOwnMessage(message) && (TranslateAccelerator(message) || moveFocusByKey(message));
}

void MiniFrame::leaveMiniMode() {
    SendMessage(*view_, WM_COMMAND, command::kMiniSwitchToFull);
}

void MiniFrame::save() {
    // Serves both save commands. The wparam carries the id on, by which the full frame can tell
    // them apart.
    SendMessage(GetSuite().fullFrameWindow(), WM_COMMAND, currentMessage().wparam);
}

bool MiniFrame::OnHelpKey() {
    view_->OnHelp();
    return true;
}

void MiniFrame::OnClose() {
    SendMessage(GetSuite().fullFrameWindow(), WM_CLOSE);
}

Answer MiniFrame::OnDestroy() {
    destroying_ = true;
    // The rectangle of a minimized window is not where it will stand again, so the position stored
    // before is kept.
    if (!IsIconic(hwnd())) {
        GetSuite().GetConfig()->SetMiniAppPosition(GetWindowRect(hwnd()).origin());
    }
    destroyOtherFrame(GetSuite().fullFrameWindow());
    return passOn();
}

}  // namespace tovan::launcher
