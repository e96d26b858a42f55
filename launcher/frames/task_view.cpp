/*
 * Hosts the windows of tasks as children below an optional title bar, and passes the bar's buttons
 * on to the task manager as commands. Panes are placed by binding their edges to the parent or the
 * title bar, after which RepositionChildren() applies the bindings. One flag, dontDrawBackground_,
 * decides both whether the title bar is seen and which of two background images is set. A second,
 * waiting_, decides who answers for the cursor.
 */
#include "launcher/frames/task_view.h"

#include "launcher/controls/shown_window.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskView> taskViewFactory(u"taskView");

constexpr std::u16string_view kTitle = u"taskBarTitle.stxt";
constexpr std::u16string_view kBack = u"back.btn";
constexpr std::u16string_view kForward = u"fwd.btn";
constexpr std::u16string_view kHome = u"home.btn";

// The same order as in the image[@zorder='1'] that OnCreate() looks up, so that setImage()
// addresses the skin's own background.
constexpr int kBackgroundOrder = 1;
// Around a pane below the title bar
constexpr int kSideMargin = 2;
constexpr int kBottomMargin = 5;

}  // namespace

const MessageMap& TaskView::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskView::OnCreate),
            on<WM_SIZE>(&TaskView::OnSize),
            on<WM_SETCURSOR>(&TaskView::OnSetCursor),
            onCommand(command::kBack, &TaskView::OnBack),
            onCommand(command::kForward, &TaskView::OnForward),
            onCommand(command::kHome, &TaskView::OnHome),
        },
        XMLWindowImpl::messages());
    return map;
}

LRESULT TaskView::OnCreate() {
    const LRESULT result = XMLWindowImpl::OnCreate();
    joinTabOrder(hwnd());
    XMLSkin& skin = *GetSkin();
    // A skin without such an image leaves skinBackground_ null, and showBackground() then passes
    // that null on.
    if (const XMLNode image = GetXMLNode().selectSingleNode(u"image[@zorder='1']")) {
        skinBackground_ = skin.CreateSkinBitmapForNode(*this, image);
    }
    noBackground_ = skin.CreateSkinBitmap(u"nobackground.ebmp", *this);
    if (noBackground_) noBackground_->BindToParentOnAllSides();
    // The flag starts as true, so a new view has its title bar hidden and the empty background set
    // until a task wants it otherwise.
    showBackground();
    return result;
}

LRESULT TaskView::OnSize() {
    const LRESULT result = XMLWindowImpl::OnSize();
    // The whole area is painted again, not just the strip that a larger size uncovers.
    InvalidateRect(hwnd());
    return result;
}

// Panes

void TaskView::AddPane(ref_ptr<XMLWindow> pane, bool fullArea) {
    // A pane comes in hidden and whoever added it shows it later, unlike one from CreatePane(),
    // which is visible at once.
    ShowWindow(*pane, Show::hide);
    pane->bind(kLeft, u"parent", fullArea ? 0 : kSideMargin);
    pane->bind(kRight, u"parent", fullArea ? 0 : kSideMargin);
    // A pane that isn't full starts at the title bar, 2 from the sides and 5 from the bottom. In a
    // skin without a title bar it starts at the parent's top but keeps those margins.
    pane->bind(kTop, fullArea || !childWindow(*this, kTitle) ? u"parent" : kTitle);
    pane->bind(kBottom, u"parent", fullArea ? 0 : kBottomMargin);
    addChildWindow(std::move(pane));
    RepositionChildren();
}

ref_ptr<XMLWindow> TaskView::CreatePane(std::u16string_view name) {
    const auto pane = GetSkin()->CreateWindowByPath(*this, name, 0);
    if (!pane) return nullptr;
    ShowWindow(*pane, Show::show);
    addChildWindow(pane);
    RepositionChildren();
    return pane;
}

ref_ptr<XMLWindow> TaskView::RemovePane(const XMLWindow* pane) {
    return removeChildWindow(pane);
}

void TaskView::DestroyPane(const ref_ptr<XMLWindow>& pane) {
    if (!pane) return;
    // Holds the reference that the list of children gives up, so that the object outlasts the
    // destruction of its window.
    const auto keptAlive = removeChildWindow(pane.get());
    DestroyWindow(*pane);
}

// The title bar

void TaskView::SetDontDrawBackground(bool apply, bool dontDraw) {
    // Without `apply` the exchange isn't reached and the flag stays as it was. With it, the images
    // and the title bar are only touched when the value really changes.
    if (apply && std::exchange(dontDrawBackground_, dontDraw) != dontDraw) showBackground();
}

void TaskView::showBackground() {
    ShowWindow(childWindow(*this, kTitle), dontDrawBackground_ ? Show::hide : Show::show);
    setImage(kBackgroundOrder, dontDrawBackground_ ? noBackground_ : skinBackground_);
}

void TaskView::SetTitle(std::u16string_view title) {
    SetWindowText(childWindow(*this, kTitle), title);
}

void TaskView::ShowNavButtons(bool show) {
    for (const auto id : {kBack, kForward, kHome}) {
        ShowWindow(childWindow(*this, id), show ? Show::show : Show::hide);
    }
}

void TaskView::EnableBack(bool enable) {
    EnableWindow(childWindow(*this, kBack), enable);
}

void TaskView::EnableForward(bool enable) {
    EnableWindow(childWindow(*this, kForward), enable);
}

void TaskView::OnBack() {
    GetSuite().GetTaskMgr()->sendCommand(CT_Back);
}

void TaskView::OnForward() {
    GetSuite().GetTaskMgr()->sendCommand(CT_Forward);
}

void TaskView::OnHome() {
    GetSuite().GetTaskMgr()->sendCommand(CT_Home);
}

// The cursor

void TaskView::SetWaitCursor(bool arrow) {
    // The flag makes OnSetCursor() keep the wait cursor while the mouse moves. The call below
    // changes it at once, without waiting for the next WM_SETCURSOR.
    waiting_ = !arrow;
    SetCursor(Cursor(arrow ? SystemCursor::arrow : SystemCursor::wait));
}

Answer TaskView::OnSetCursor() {
    // At other times links and text fields show their own.
    if (!waiting_) return passOn();
    SetCursor(Cursor(SystemCursor::wait));
    // True ends the handling of WM_SETCURSOR, so that nobody else puts another cursor in place.
    return true;
}

}  // namespace tovan::launcher
