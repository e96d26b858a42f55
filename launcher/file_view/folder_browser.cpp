/*
 * Puts an address box, a toolbar and an entry list into one window and fills them from one folder
 * at a time. A move changes the history first; if that succeeds, refresh() hands the new current
 * folder to ShowFolder(), which reads the entries, fills list and address box, sets buttons and
 * hint and then tells the task. ShowFolder() leaves the history alone, so a folder shown directly
 * is left again at the next refresh.
 */
#include "launcher/file_view/folder_browser.h"

#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "platform/base/com_error.h"

namespace tovan::launcher::file_view {
namespace {

constexpr LONG kBarHeight = 46;
constexpr LONG kMargin = 16;
constexpr LONG kGap = 8;

}  // namespace

FolderBrowser::FolderBrowser(XMLWindow& view, const FileContainer& files, const TaskLink& task)
    : files_(files),
      task_(task),
      address_(view, kAddressBox, icons_),
      toolbar_(view, kToolbar, *view.GetSkin()),
      list_(view, kList, icons_) {
    if (!address_.hwnd() || !toolbar_.hwnd() || !list_.hwnd()) throw _com_error(E_FAIL);
    hint_.SetSkin(view.GetSkin());
    hint_.SetText(LoadResString(hub_text::kDropFilesHere));
    hint_.Create({}, list_);
}

// Look

void FolderBrowser::layOut(SIZE size) {
    const auto centered = [](LONG left, SIZE child) {
        return RECT::at({left, (kBarHeight - child.cy) / 2}, child);
    };
    const SIZE buttons = toolbar_.wantedSize();
    // A narrow view must not give the address box a negative width. With a width of 100 and
    // buttons 128 wide, 100 - 16 - 128 is -44, so the buttons start at 24 and the box gets 24 - 8
    // - 16 = 0.
    const LONG buttonsLeft = std::max(size.cx - kMargin - buttons.cx, kMargin + kGap);
    MoveWindow(toolbar_, centered(buttonsLeft, buttons));
    MoveWindow(address_,
               centered(kMargin, {buttonsLeft - kGap - kMargin, GetWindowRect(address_).height()}));
    MoveWindow(list_, {0, kBarHeight + 1, size.cx, std::max(size.cy, kBarHeight + 1)});
    list_.fitColumns();

    // The hint is a child of the list, so its place counts from the list's corner, and the list
    // must have its new size first.
    const RECT rows = GetClientRect(list_);
    MoveWindow(hint_, {kMargin, list_.header().wantedHeight() + kMargin, rows.right - kMargin,
                       rows.bottom - kGap});
}

void FolderBrowser::setFont(const Font& font) {
    for (const HWND child : {address_.hwnd(), toolbar_.hwnd(), list_.hwnd(), hint_.hwnd()}) {
        SendMessage(child, WM_SETFONT, font.handle().wparam(), true);
    }
}

RECT FolderBrowser::dividingLine() const {
    return {0, kBarHeight, GetPlace(list_).right, kBarHeight + 1};
}

void FolderBrowser::updateControls() {
    toolbar_.enableButton(FolderToolbar::kBack, history_.canGoBack());
    toolbar_.enableButton(FolderToolbar::kUp, !history_.isAtRoot());
    toolbar_.enableButton(FolderToolbar::kDelete, list_.selectedCount() > 0);
    hint_.Show(history_.isAtRoot() && list_.itemCount() == 0);
}

// Moving

void FolderBrowser::ShowFolder(std::u16string_view shown) {
    // The task may move the view as soon as it is told.
    const std::u16string folder(shown);
    // Lives to the end of the function, so the task hears folderShown() before the end of the
    // listing.
    const TaskLink::Activity listing(task_, TaskLink::Work::listing);
    std::vector<Entry> entries = files_.entriesOf(folder);
    if (auto boot = folder == kRoot ? bootImageEntry(bootImage_) : std::nullopt) {
        entries.push_back(std::move(*boot));
    }
    list_.fill(std::move(entries));
    address_.FillAddressPath(folder);
    updateControls();
    task_.folderShown(folder);
}

void FolderBrowser::NavigateTo(std::u16string_view folder) {
    if (history_.goTo(folder)) refresh();
}

void FolderBrowser::GoBack() {
    if (history_.goBack()) refresh();
}

void FolderBrowser::open(int row) {
    // OpenSelected() passes -1 when nothing is selected; a row without an entry opens nothing.
    const Entry* const entry = list_.at(row);
    if (entry && entry->isFolder()) NavigateTo(entry->mediaPath);
}

void FolderBrowser::ClearNavHistory() {
    history_ = {};
    refresh();
}

}  // namespace tovan::launcher::file_view
