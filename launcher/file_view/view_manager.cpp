/*
 * Runs the window of the file view: it turns window messages, shortcuts and the plug-in's calls
 * into calls to the browser, which shows folders, and to the file commands, which add, rename and
 * delete. These parts share one file container and one link to the task, and are made together in
 * OnCreate(). Until then parts_ is null, so the plug-in's calls need a created window. Binding or
 * emptying the container ends in startAnew(), which resets label, boot image and history before
 * the task is told.
 */
#include "launcher/file_view/view_manager.h"

#include "launcher/file_view/context_menu.h"
#include "launcher/file_view/drop_target.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/path_text.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::launcher {

using namespace file_view;

namespace {

XMLWindowFactoryImpl<CViewManager> viewManagerFactory(u"viewManager");

constexpr WPARAM kShowLabelTimer = 2;
constexpr DWORD kShowLabelDelay = 100;

}  // namespace

// The order of the members counts: later ones are built from those above them and go first, so the
// key filter ends before the browser it uses. The destructor revokes the drop target while the
// list and the commands still exist.
struct CViewManager::Parts {
    explicit Parts(CViewManager& view)
        : task(view),
          files(std::bind_front(OnReplace, std::cref(task))),
          browser(view, files, task),
          commands(view, files, browser, task),
          drops(makeObject<CDropTarget>(browser.list(), commands)),
          // Before the frame, for which Return and Ctrl+N mean something else.
          keys([this, &view](const MSG& message) {
              // Alt+Left comes as WM_SYSKEYDOWN, hence both kinds. Keys typed while a name is
              // edited go to the edit's own window and so pass by this filter.
              const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
              return isKey && message.window == browser.list().hwnd() &&
                     guarded([&] { return view.OnListKey(static_cast<int>(message.wparam)); },
                             true);
          }) {}
    ~Parts() { drops->Revoke(); }

    TaskLink task;
    FileContainer files;
    FolderBrowser browser;
    FileCommands commands;
    ComPtr<CDropTarget> drops;
    MessageFilter keys;
};

CViewManager::CViewManager() = default;
CViewManager::~CViewManager() = default;

// Built at the first call and shared by all views, so it holds member functions and no view. The
// toolbar range runs from 100 to 103; a new command numbered outside it would not reach
// OnToolbarCommand().
const MessageMap& CViewManager::messages() const {
    using View = CViewManager;
    using enum FolderBrowser::Child;
    static const MessageMap map(
        {
            on<WM_CREATE>(&View::OnCreate),
            on<WM_DESTROY>(&View::OnDestroy),
            on<WM_SIZE>(&View::OnSize),
            on<WM_SETFONT>(&View::OnSetFont),
            on<WM_SETFOCUS>(&View::OnSetFocus),
            onMessage(WM_CTLCOLORBTN, &View::OnToolbarColor),
            on<WM_TIMER>(&View::OnTimer),
            on<WM_CONTEXTMENU>(&View::OnContextMenu),
            onCommandRange(FolderToolbar::kBack, FolderToolbar::kUp, &View::OnToolbarCommand),
            onNotify(TTN_GETDISPINFO, &View::OnToolTipGetText),
            onCommand(kAddressBox, CBN_SELCHANGE, &View::OnAddressChosen),
            onCommand(kAddressBox, CBN_DROPDOWN, &View::OnAddressDropDown),
            onNotify(kAddressBox, CBEN_ENDEDIT, &View::OnAddressEndEdit),
            onNotify(kList, LVN_GETDISPINFO, &View::OnGetDispInfo),
            onNotify(kList, LVN_ITEMCHANGED, &View::OnItemChanged),
            onNotify(kList, LVN_COLUMNCLICK, &View::OnColumnClick),
            onNotify(kList, LVN_DBLCLK, &View::OnDoubleClick),
            onNotify(kList, LVN_BEGINLABELEDIT, &View::OnBeginLabelEdit),
            onNotify(kList, LVN_ENDLABELEDIT, &View::OnEndLabelEdit),
        },
        XMLWindowImpl::messages());
    return map;
}

// The window

void CViewManager::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindowImpl::ReadAttributes(attributes);
    // Only kept here. OnCreate() applies it, so the attributes have to be read before the window
    // is created.
    if (const auto name = attributes.GetValue(u"font")) font_ = GetSkin()->findFont(*name);
}

LRESULT CViewManager::OnCreate() {
    ModifyStyle(hwnd(), 0, WS_TABSTOP);
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    // Needs the window: the browser makes its children in it, and the task is looked up through
    // its parent.
    parts_ = std::make_unique<Parts>(*this);
    parts_->drops->Register();
    // The hint lies over the list, so files dropped on it need the same target.
    parts_->browser.hint().SetDropTarget(parts_->drops.get());
    // Goes to OnSetFont(), which also lays out the children, so the parts have to be there.
    if (font_) SendMessage(hwnd(), WM_SETFONT, font_->GetHFont().handle().wparam(), true);
    return 0;
}

Answer CViewManager::OnDestroy() {
    // WM_DESTROY comes while the child windows still exist, whereas the parts go later, with the
    // view. There are none if making them failed.
    if (parts_) parts_->drops->Revoke();
    return passOn();
}

Answer CViewManager::OnSize() {
    parts_->browser.layOut(clientArea().size());
    return passOn();
}

Answer CViewManager::OnSetFont(const Font& font) {
    parts_->browser.setFont(font);
    // The layout rests on the heights of the address box and the list header, which may change
    // with the font.
    return OnSize();
}

void CViewManager::PaintBackground(DC& dc) {
    XMLWindowImpl::PaintBackground(dc);
    const auto line = GetSkin()->findColor(u"paper.line.eclr");
    // The layout leaves this line free: one pixel at y = 46, between bar and list.
    dc.FillRect(parts_->browser.dividingLine(),
                line ? withoutAlpha(*line) : GetSysColor(SysColor::buttonShadow));
}

void CViewManager::OnSetFocus() {
    FolderBrowser& browser = parts_->browser;
    // Shift is held when Tab goes backwards, so the focus enters at the list, the last child,
    // instead of the first.
    SetFocus(isKeyDown(VK_SHIFT) ? browser.list().hwnd() : browser.address().hwnd());
}

void CViewManager::OnTimer(WPARAM timer) {
    // A window timer repeats until it is killed, and the label is due once.
    KillTimer(hwnd(), timer);
    parts_->browser.address().showLabel();
}

void CViewManager::OnContextMenu(HWND, POINT screen) {
    ShowContextMenu(hwnd(), screen, parts_->browser, parts_->commands);
}

void CViewManager::OnToolbarCommand(int command) {
    switch (command) {
        case FolderToolbar::kBack:
            return parts_->browser.GoBack();
        case FolderToolbar::kUp:
            return parts_->browser.GoUp();
        case FolderToolbar::kNewFolder:
            return parts_->commands.NewFolder(currentPath());
        case FolderToolbar::kDelete:
            return parts_->commands.DeleteSelected();
    }
}

Answer CViewManager::OnToolTipGetText(NMTTDISPINFO& tip) {
    return FolderToolbar::supplyTip(tip) ? Answer(0) : passOn();
}

// The address box

void CViewManager::OnAddressChosen() {
    NavigateTo(parts_->browser.address().chosenFolder());
}

void CViewManager::OnAddressDropDown() {
    parts_->browser.address().OnDropDown();
}

void CViewManager::OnAddressEndEdit(const NMCBEENDEDIT& edit) {
    if (!parts_->browser.address().OnEndEdit(edit)) return;
    SetTimer(hwnd(), kShowLabelTimer, kShowLabelDelay);
    // An edit that changed nothing or was given up with Escape is no news for the task.
    if (edit.changed && edit.why != EditEnd::escape) parts_->task.containerChanged();
}

// The list

void CViewManager::OnGetDispInfo(NMLVDISPINFO& cell) {
    parts_->browser.list().OnGetDispInfo(cell);
}

void CViewManager::OnItemChanged() {
    parts_->browser.updateControls();
}

void CViewManager::OnColumnClick(const NMLISTVIEW& click) {
    parts_->browser.list().sortBy(static_cast<Column>(click.subItem));
}

void CViewManager::OnDoubleClick(const NMLISTVIEW& click) {
    parts_->browser.open(click.item);
}

bool CViewManager::OnBeginLabelEdit(NMLVLABELEDIT& edit) {
    const Entry* const entry = parts_->browser.list().at(edit.item);
    // The boot image is a row that ShowFolder() adds from a path, not an entry of the container,
    // so its name is not for editing.
    if (!entry || entry->isBootImage()) return true;
    // Who types another name keeps the ending.
    edit.selected = entry->name.size() - entry->ending().size();
    return false;
}

bool CViewManager::OnEndLabelEdit(const NMLVLABELEDIT& edit) {
    return parts_->commands.OnEndLabelEdit(edit);
}

bool CViewManager::OnListKey(int key) {
    struct Shortcut {
        int key;
        /// VK_CONTROL, VK_MENU or 0.
        int held;
        // Lambdas without a capture turn into plain function pointers, which lets the table be
        // constexpr; the parts come in as the argument.
        void (*run)(Parts&);
    };
    static constexpr Shortcut kShortcuts[] = {
        {VK_BACK, 0, [](Parts& view) { view.browser.GoUp(); }},
        {VK_RETURN, 0, [](Parts& view) { view.browser.OpenSelected(); }},
        {VK_LEFT, VK_MENU, [](Parts& view) { view.browser.GoBack(); }},
        {VK_F5, 0, [](Parts& view) { view.browser.refresh(); }},
        {VK_DELETE, 0, [](Parts& view) { view.commands.DeleteSelected(); }},
        {VK_F2, 0, [](Parts& view) { view.commands.BeginRename(); }},
        {'A', VK_CONTROL, [](Parts& view) { view.browser.list().select(-1, true); }},
        {'N', VK_CONTROL,
         [](Parts& view) { view.commands.NewFolder(view.browser.history().current()); }},
        {'V', VK_CONTROL,
         [](Parts& view) { view.commands.PasteFiles(view.browser.history().current()); }},
    };
    // One held key counts, Ctrl before Alt: Ctrl+Alt+Left is looked up as Ctrl+Left and finds
    // nothing. Shift is not looked at, so Shift+F5 refreshes like F5.
    const int held = isKeyDown(VK_CONTROL) ? VK_CONTROL : isKeyDown(VK_MENU) ? VK_MENU : 0;
    for (const Shortcut& shortcut : kShortcuts) {
        if (shortcut.key != key || shortcut.held != held) continue;
        shortcut.run(*parts_);
        return true;
    }
    return false;
}

// What the plug-in asks for

void CViewManager::SetFileContainer(IUnknown& container) {
    parts_->files.bind(container);
    startAnew();
}

void CViewManager::Empty() {
    parts_->files.clear();
    startAnew();
}

void CViewManager::startAnew() {
    parts_->browser.address().resetLabel();
    // Before the history: clearing that lists the root at once, and the old boot image would show
    // up there again.
    parts_->browser.setBootImage({});
    ClearNavHistory();
    parts_->task.containerChanged();
}

// One of the three is enough, so a project with a boot image but no files counts as modified.
bool CViewManager::IsModified() const {
    return !parts_->files.empty() || !bootablePath().empty() ||
           parts_->browser.address().hasOwnLabel();
}

void CViewManager::SetBootablePath(std::u16string_view path) {
    parts_->browser.setBootImage(path);
    // Setting the path only stores it. The row appears with this listing if the root is shown,
    // otherwise on the way back to it.
    parts_->browser.refresh();
}

std::u16string CViewManager::bootablePath() const {
    return parts_->browser.bootImage();
}

void CViewManager::SetVolumeLabel(std::u16string_view label) {
    parts_->browser.address().SetVolumeLabel(label);
}

std::u16string CViewManager::GetVolumeLabel() {
    return parts_->browser.address().GetVolumeLabel();
}

void CViewManager::SetLabelMaxLength(int length) {
    // A negative length would turn into a huge one as size_t; -1 becomes 0 instead.
    parts_->browser.address().edit().limit(static_cast<std::size_t>(std::max(length, 0)));
}

void CViewManager::enableVolumeLabel(bool enable) {
    // Turns off the whole box, so no folder can be chosen in it either.
    EnableWindow(parts_->browser.address(), enable);
}

void CViewManager::setBrowsePath(std::u16string_view path) {
    parts_->commands.browsePath = path;
}

std::u16string CViewManager::browsePath() const {
    return parts_->commands.browsePath;
}

void CViewManager::SetTipText(std::u16string_view text) {
    parts_->browser.hint().SetText(text);
    parts_->browser.refresh();
}

void CViewManager::NavigateTo(std::u16string_view folder) {
    parts_->browser.NavigateTo(folder);
}

std::u16string CViewManager::currentPath() const {
    return parts_->browser.history().current();
}

void CViewManager::ShowFolder(std::u16string_view folder) {
    // The history stays as it is: currentPath() still names the folder from before, and AddFiles()
    // adds there.
    parts_->browser.ShowFolder(folder);
}

void CViewManager::ClearNavHistory() {
    parts_->browser.ClearNavHistory();
}

void CViewManager::AddFiles() {
    parts_->commands.BrowseAndAddFiles(currentPath());
}

}  // namespace tovan::launcher
