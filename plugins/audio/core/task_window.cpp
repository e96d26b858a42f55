/*
 * Takes the messages of a task's window and turns them into calls to its core. A message map sends
 * commands, notifications and a few window messages to member functions, and menus that are built
 * on demand lead to the same core operations. Keys reach OnListKeyDown in two ways: as a
 * notification from the list, or through passToList when a control beside it has the focus.
 */
#include "plugins/audio/core/task_window.h"

#include "platform/menus/menu.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::brantor {
namespace {

// Returns the chosen id instead of sending a command. 0 stands for an empty menu or one that was
// closed without a choice, so the ids of the menus here begin with 1.
int choose(const Menu& menu, POINT screen, HWND owner) {
    if (menu.items().empty()) return 0;
    return TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, screen, owner);
}

bool clipboardHasFiles() {
    ComPtr<IDataObject> data;
    return SUCCEEDED(OleGetClipboard(&data)) && !filesIn(*data).empty();
}

}  // namespace

Answer TaskWindow::answer(const MSG& message) {
    // Built at the first message and shared by the objects of this class, which works because it
    // holds member functions and gets the object with each call.
    static const MessageMap map{
        onCommand(command::kBrowse, &TaskWindow::OnBrowse),
        onCommand(command::kNewProject, &TaskWindow::RequestNewTask),
        onCommand(command::kRemove, &TaskWindow::OnRemove),
        onCommand(command::kMoveUp, &TaskWindow::OnMoveUp),
        onCommand(command::kMoveDown, &TaskWindow::OnMoveDown),
        onCommand(command::kProperties, &TaskWindow::OnProperties),
        onCommand(command::kSave, &TaskWindow::RequestSave),
        onCommand(command::kSaveAsPlaylist, &TaskWindow::OnSaveAsPlaylist),
        onNotify(LVN_GETDISPINFO, &TaskWindow::OnGetDispInfo),
        onNotify(NM_CUSTOMDRAW, &TaskWindow::OnCustomDraw),
        onNotify(LVN_ITEMCHANGED, &TaskWindow::OnItemChanged),
        onNotify(LVN_KEYDOWN, &TaskWindow::OnListKeyDown),
        onNotify(LVN_DBLCLK, &TaskWindow::OnProperties),
        onNotify(LVN_ENDLABELEDIT, &TaskWindow::OnListEndLabelEdit),
        on<WM_CONTEXTMENU>(&TaskWindow::ShowContextMenu),
        on<WM_SIZE>(&TaskWindow::OnSize),
    };
    return map.answer(*this, message);
}

void TaskWindow::OnBrowse() {
    if (!core_.kind().holdsFiles()) return core_.BrowseAndAddFiles();
    enum : UINT { kFiles = 1, kFolder };
    const Menu menu = Menu::create();
    menu.append({kFiles, host_.ownText(text::kAddFiles)});
    menu.append({kFolder, host_.ownText(text::kAddFolder)});
    const HWND button = host_.control(core_.kind().id(u"browse.btn"));
    const int choice =
        choose(menu, ClientToScreen(button, {0, GetClientRect(button).bottom}), button);
    if (choice == kFiles) core_.BrowseAndAddFiles();
    if (choice == kFolder) core_.browseAndAddFolder();
}

Answer TaskWindow::OnSize(SizeKind, SIZE size) {
    view().fitColumns(size.cx);
    return passOn();
}

// True tells the sender that the key has been used. Other keys, and plus or minus together with
// Ctrl, are left to the control.
bool TaskWindow::OnListKeyDown(NMLVKEYDOWN& press) {
    const bool ctrl = isKeyDown(VK_CONTROL);
    const int key = press.key;
    if (key == VK_DELETE) {
        core_.DeleteSelectedRows();
    } else if (key == VK_F2) {
        core_.EditTrackProperties();
    } else if (ctrl && key == 'A') {
        view().selectAll();
    } else if (ctrl && key == 'V') {
        core_.PasteFiles();
    } else if (!ctrl && (key == VK_ADD || key == VK_OEM_PLUS)) {
        core_.MoveSelectedDown();
    } else if (!ctrl && (key == VK_SUBTRACT || key == VK_OEM_MINUS)) {
        core_.MoveSelectedUp();
    } else {
        return false;
    }
    return true;
}

bool TaskWindow::passToList(const MSG& message) {
    const ListView& list = view().list();
    // Beside means another window with the same parent as the list. The list itself is excluded,
    // since its keys already arrive as notifications and would otherwise act twice.
    const bool isBeside = message.window != list && GetParent(message.window) == GetParent(list);
    if (message.message != WM_KEYDOWN || !isBeside) return false;
    // Stays false unless OnListKeyDown has returned, so a key whose handling fails goes on to its
    // control.
    bool isTaken = false;
    plugin::guardedCall([&] {
        NMLVKEYDOWN press{.key = static_cast<int>(message.wparam)};
        isTaken = OnListKeyDown(press);
    });
    return isTaken;
}

void TaskWindow::OnListEndLabelEdit(NMLVLABELEDIT& edit) {
    // There is no text when the editing was cancelled, and the old name stays.
    if (edit.text) core_.rename(edit.item, *edit.text);
}

void TaskWindow::ShowContextMenu(HWND, POINT screen) {
    const ListView& list = view().list();
    // Windows sends -1 for both coordinates when the menu was called by a key, and the focused row
    // takes the place of the one under the mouse.
    const bool byKeyboard = screen.x == -1 || screen.y == -1;
    const int row = byKeyboard ? list.nextItem(-1, LVNI_FOCUSED) : view().rowAt(screen);
    if (byKeyboard) {
        // Without a focused row the rectangle is empty, and the menu opens at the top left corner
        // of the list.
        const RECT label = list.itemRect(row, LVIR_LABEL).value_or(RECT());
        screen = ClientToScreen(list, {label.left, label.bottom});
    }
    const bool onRow = core_.list().has(row);
    // The operations work on the selection, so a row outside it is selected first. A row that is
    // already part of it leaves the selection as it is.
    if (onRow && !list.itemState(row, LVIS_SELECTED)) view().select(row);

    enum : UINT { kPaste = 1, kProperties, kPreview, kUsePresent };
    const Menu menu = Menu::create();
    // An item appears only if it can be used, in the order of the calls. The name completes the
    // text's id: paste gives audioTask.contextMenu.paste.estr.
    const auto offer = [&](bool wanted, UINT id, std::u16string_view name) {
        if (wanted)
            menu.append({id, host_.skinText(format(u"audioTask.contextMenu.%s.estr", name))});
    };
    offer(clipboardHasFiles(), kPaste, u"paste");
    offer(onRow && core_.canPreview() && !core_.list().IsRowWithoutFile(row), kPreview, u"preview");
    offer(onRow && core_.kind().editsRows(), kProperties, u"properties");
    // onRow has to be tested first here, because row may be -1 and is used as an index.
    offer(onRow && !core_.list().tracks()[row].replacedSongs().empty(), kUsePresent, u"usePresent");
    const int choice = choose(menu, screen, list);
    // Files go in at the row that was clicked, or after the last one when the click was beside the
    // rows.
    if (choice == kPaste) core_.PasteFiles(onRow ? row : core_.list().count());
    if (choice == kProperties) core_.EditTrackProperties();
    if (choice == kUsePresent) core_.choosePresentFiles();
    if (choice == kPreview) core_.ExecCmd(CT_Play, {});
}

}  // namespace tovan::brantor
