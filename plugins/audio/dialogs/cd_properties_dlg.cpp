#include "plugins/audio/dialogs/cd_properties_dlg.h"

#include "platform/controls/edit.h"
#include "platform/controls/tab_control.h"
#include "platform/window/input.h"
#include "platform/window/text_entry.h"
#include "plugins/audio/dialogs/album_edit_dlg.h"
#include "plugins/audio/dialogs/track_edit_dlg.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

constexpr int kHelp = 1100;
constexpr int kTabs = 1101;
constexpr LONG kGapBelowTabs = 4;

class CDPropertiesDlg final : public CDialogImpl {
  public:
    CDPropertiesDlg(const plugin::TaskHost& host, CDProperties& properties, bool doubleByteCdText,
                    std::function<void()> take)
        : CDialogImpl(host.library(), dialog::kCDProperties),
          host_(host),
          take_(std::move(take)),
          trackCount_(properties.tracks.size()),
          first_(properties.tracks.empty() ? kAlbumTab : kTrackTab),
          track_(host, properties.tracks, doubleByteCdText),
          album_(host, properties.album, doubleByteCdText) {}

  private:
    enum Tab { kTrackTab, kAlbumTab };

    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_INITDIALOG>(&CDPropertiesDlg::OnInitDialog),
            onNotify(kTabs, TCN_SELCHANGE, &CDPropertiesDlg::showSelectedPage),
            onCommand(IDOK, &CDPropertiesDlg::OnOK),
            onCommand(kHelp, &CDPropertiesDlg::OnHelp),
        };
        return map;
    }

    void OnInitDialog() {
        tabs().insertItem(kTrackTab, {trackCount_ > 1 ? host_.ownText(text::kTracksTab, trackCount_)
                                                      : host_.ownText(text::kTrackTab)});
        tabs().insertItem(kAlbumTab, {host_.ownText(text::kAlbumTab)});
        embed(track_);
        embed(album_);
        goTo(first_);
        typed_.emplace([this] { apply(); }, TextEntry::Until::endOfSession);
        tabKeys_.emplace([this](const MSG& message) { return turnPageByKey(message); });
    }

    /// Ctrl+Tab; with two pages, Shift makes no difference.
    bool turnPageByKey(const MSG& message) {
        const bool turns = message.message == WM_KEYDOWN && message.wparam == VK_TAB &&
                           isKeyDown(VK_CONTROL) && IsChild(hwnd(), message.window);
        if (turns) goTo(tabs().selection() == kTrackTab ? kAlbumTab : kTrackTab);
        return turns;
    }

    void OnOK() {
        for (const Tab tab : {kAlbumTab, kTrackTab}) {
            if (!page(tab).mayApply()) return goTo(tab, page(tab).faultyField());
        }
        apply();
        EndDialog(hwnd(), IDOK);
    }

    void apply() {
        track_.apply();
        album_.apply();
        take_();
    }

    void OnHelp() { host_.functions().LaunchHelp(u"cd_properties.chm::/kt_cd_props_using.html"); }

    /// The tabs shrink to their row, and the page takes the room below, next in the Tab key's
    /// order.
    void embed(EditPage& page) {
        const HWND window = page.create(hwnd());
        ModifyStyle(window, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                    WS_CHILD | DS_CONTROL);
        SetParent(window, hwnd());
        RECT row = GetPlace(tabs());
        row.bottom = row.top + tabs().itemRect(0).bottom;
        MoveWindow(tabs(), row);
        const RECT below{row.left, row.bottom + kGapBelowTabs, row.right,
                         GetPlace(GetDlgItem(hwnd(), IDOK)).top};
        SetWindowPos(window, tabs(), below, SWP_NOACTIVATE | SWP_FRAMECHANGED);
    }

    void showSelectedPage() {
        for (const Tab tab : {kTrackTab, kAlbumTab}) {
            const bool shown = tab == tabs().selection();
            EnableWindow(page(tab), shown);
            ShowWindow(page(tab), shown ? Show::noActivate : Show::hide);
        }
    }

    void goTo(Tab tab, HWND field = {}) {
        tabs().select(tab);
        showSelectedPage();
        if (!field) field = GetNextDlgTabItem(hwnd(), tabs(), false);
        SetFocus(field);
        Edit(field).selectAll();
    }

    TabControl tabs() const { return TabControl(GetDlgItem(hwnd(), kTabs)); }
    EditPage& page(Tab tab) { return tab == kTrackTab ? static_cast<EditPage&>(track_) : album_; }

    const plugin::TaskHost& host_;
    const std::function<void()> take_;
    const std::size_t trackCount_;
    const Tab first_;
    TrackEditDlg track_;
    AlbumEditDlg album_;
    std::optional<TextEntry> typed_;
    std::optional<MessageFilter> tabKeys_;
};

}  // namespace

void editCDProperties(const plugin::TaskHost& host, CDProperties properties, bool doubleByteCdText,
                      const std::function<void(const CDProperties&)>& take) {
    CDPropertiesDlg(host, properties, doubleByteCdText, [&] { take(properties); }).DoModal();
}

}  // namespace tovan::brantor
