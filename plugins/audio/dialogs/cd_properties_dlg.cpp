/*
 * Runs a dialog with two tabs, one for the selected tracks and one for the album, each page a
 * dialog of its own that is made a child of this one. Both pages live as long as the dialog, so
 * edited() reads them together whichever is shown. OK asks both pages before take_ gets the
 * result; the end of the session passes on what is typed without that check.
 */
#include "plugins/audio/dialogs/cd_properties_dlg.h"

#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

constexpr int kHelp = 1100;
constexpr int kTabs = 1101;
constexpr LONG kGapBelowTabs = 4;

}  // namespace

CDPropertiesDlg::CDPropertiesDlg(const plugin::TaskHost& host, const CDProperties& properties,
                                 bool doubleByteCdText,
                                 std::function<void(const CDProperties&)> take)
    : CDialogImpl(host.library(), dialog::kCDProperties),
      host_(host),
      take_(std::move(take)),
      trackCount_(properties.tracks.size()),
      track_(host, properties.tracks, doubleByteCdText),
      album_(host, properties.album, doubleByteCdText) {}

const MessageMap& CDPropertiesDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&CDPropertiesDlg::OnInitDialog),
        onNotify(kTabs, TCN_SELCHANGE, &CDPropertiesDlg::showSelectedPage),
        onCommand(IDOK, &CDPropertiesDlg::OnOK),
        onCommand(kHelp, &CDPropertiesDlg::OnHelp),
    };
    return map;
}

void CDPropertiesDlg::OnInitDialog() {
    // The tabs come first because embed() measures them, and in the order of Tab, whose values are
    // compared with the selected index.
    tabs().insertItem(kTrackTab, {trackCount_ > 1 ? host_.ownText(text::kTracksTab, trackCount_)
                                                  : host_.ownText(text::kTrackTab)});
    tabs().insertItem(kAlbumTab, {host_.ownText(text::kAlbumTab)});
    embed(track_);
    embed(album_);
    goTo(trackCount_ > 0 ? kTrackTab : kAlbumTab);
    typed_.emplace([this] { take_(edited()); }, TextEntry::Until::endOfSession);
    tabKeys_.emplace([this](const MSG& message) { return turnPageByKey(message); });
}

/// Ctrl+Tab; with two pages, Shift makes no difference.
bool CDPropertiesDlg::turnPageByKey(const MSG& message) {
    const bool turns = message.message == WM_KEYDOWN && message.wparam == VK_TAB &&
                       isKeyDown(VK_CONTROL) && IsChild(hwnd(), message.window);
    if (turns) goTo(tabs().selection() == kTrackTab ? kAlbumTab : kTrackTab);
    return turns;
}

void CDPropertiesDlg::OnOK() {
    // The first page that refuses is brought up with its faulty field, and the dialog stays open
    // without a call of take_.
    for (const Tab tab : {kAlbumTab, kTrackTab}) {
        if (!page(tab).mayApply()) return goTo(tab, page(tab).faultyField());
    }
    // Has to come before EndDialog(), since edited() reads the fields.
    take_(edited());
    EndDialog(hwnd(), IDOK);
}

void CDPropertiesDlg::OnHelp() {
    host_.functions().LaunchHelp(u"cd_properties.chm::/kt_cd_props_using.html");
}

/// The tabs shrink to their row, and the page takes the room below, next in the Tab key's order.
void CDPropertiesDlg::embed(EditPage& page) {
    const HWND window = page.create(hwnd());
    // WS_CHILD has to be set before SetParent(), and DS_CONTROL lets the Tab key go through the
    // page's fields. SWP_FRAMECHANGED below makes the new frame styles take effect.
    ModifyStyle(window, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME, WS_CHILD | DS_CONTROL);
    SetParent(window, hwnd());
    RECT row = GetPlace(tabs());
    row.bottom = row.top + tabs().itemRect(0).bottom;
    MoveWindow(tabs(), row);
    const RECT below{row.left, row.bottom + kGapBelowTabs, row.right,
                     GetPlace(GetDlgItem(hwnd(), IDOK)).top};
    SetWindowPos(window, tabs(), below, SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void CDPropertiesDlg::showSelectedPage() {
    for (const Tab tab : {kTrackTab, kAlbumTab}) {
        const bool shown = tab == tabs().selection();
        // Hiding alone would leave the Alt keys of the page's fields working.
        EnableWindow(page(tab), shown);
        ShowWindow(page(tab), shown ? Show::noActivate : Show::hide);
    }
}

void CDPropertiesDlg::goTo(Tab tab, HWND field) {
    tabs().select(tab);
    // Selecting a tab from code sends no TCN_SELCHANGE, so the page is switched here, before its
    // first field is looked for.
    showSelectedPage();
    if (!field) field = GetNextDlgTabItem(hwnd(), tabs(), false);
    SetFocus(field);
    Edit(field).selectAll();
}

TabControl CDPropertiesDlg::tabs() const {
    return TabControl(GetDlgItem(hwnd(), kTabs));
}

}  // namespace tovan::brantor
