/*
 * Fills a gallery page with two toolbars, a tab control, three track bars and a progress bar, and
 * answers the messages they send. The controls are created from top to bottom and then given their
 * starting state, and the handlers find them again by number. Moving a track bar moves the
 * progress bar, the drop-down button opens a menu, and a change of system colours draws the
 * toolbar icons anew. One number can serve as control id, command, text number and menu number at
 * once.
 */
#include "platform/controls/progress_bar.h"
#include "platform/controls/tab_control.h"
#include "platform/controls/tool_tip.h"
#include "platform/controls/toolbar.h"
#include "platform/controls/track_bar.h"
#include "platform/menus/menu.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

class BarPage final : public Page {
  public:
    BarPage() : Page(kBarPage) {}

  private:
    enum : int {
        toolbars = 1401,
        flat,
        raised,
        tabs,
        trackBars,
        volume,
        speed,
        locked,
        progressBars,
        progress,
        // The toolbars' buttons, in the order of their icons.
        addAudio,
        up,
        down,
        list,
        grid,
        more,
        remove,
    };

    // A strip 536 wide whose top is counted from kTop: line(68, 36) reaches from kTop + 68 to kTop
    // + 104.
    static RECT line(LONG top, LONG height) { return RECT::at({kLeft, kTop + top}, {536, height}); }

    const MessageMap& messages() const override {
        static const MessageMap map(
            {
                on<WM_CTLCOLORBTN>(&BarPage::colorBar),
                on<WM_SYSCOLORCHANGE>(&BarPage::drawButtons),
                on<WM_HSCROLL>(&BarPage::follow),
                onNotify(TBN_DROPDOWN, &BarPage::openMenu),
            },
            Page::messages());
        return map;
    }

    void fill() override;
    void fillToolbar(const Toolbar& bar) const;
    Answer drawButtons();
    LRESULT colorBar(DC& dc);
    LRESULT openMenu(const NMTOOLBAR& button);
    /// The progress bar shows where the track bar stands.
    void follow(int, int, HWND bar) {
        // WM_HSCROLL comes from whichever track bar was moved, so volume and speed both drive the
        // one progress bar and the last one moved decides.
        ProgressBar(GetDlgItem(hwnd(), progress)).setPos(TrackBar(bar).pos());
    }

    ToolTip tip_;
};

void BarPage::fill() {
    // CCS_NORESIZE makes the toolbars keep the size given here instead of taking one of their own.
    constexpr DWORD kBar =
        WS_TABSTOP | TBSTYLE_LIST | TBSTYLE_TOOLTIPS | CCS_NODIVIDER | CCS_NORESIZE;
    addTitle(toolbars, {kLeft, kTop});
    fillToolbar(Toolbar(add(u"ToolbarWindow32", flat, line(24, 36), kBar | TBSTYLE_FLAT)));
    fillToolbar(Toolbar(add(u"ToolbarWindow32", raised, line(68, 36), kBar)));
    // Both toolbars must exist by now, because they are looked up by number.
    drawButtons();

    const TabControl pages(add(u"SysTabControl32", tabs, line(124, 36), WS_TABSTOP));
    for (const char16_t* name : {u"General", u"Tracks", u"Label"}) pages.insertItem(-1, {name});

    addTitle(trackBars, {kLeft, kTop + 188});
    const TrackBar volumeBar(
        add(u"msctls_trackbar32", volume, line(212, 28), WS_TABSTOP | TBS_NOTICKS));
    const TrackBar speedBar(add(u"msctls_trackbar32", speed, line(244, 36), WS_TABSTOP));
    speedBar.setTicFrequency(10);
    add(u"msctls_trackbar32", locked, line(284, 28), TBS_NOTICKS | WS_DISABLED);
    addTitle(progressBars, {kLeft, kTop + 336});
    const ProgressBar progressBar(add(u"msctls_progress32", progress, line(364, 8)));
    for (const TrackBar& bar : {volumeBar, speedBar}) bar.setPos(40);
    // The same 40 as the track bars, so that all three agree until one is moved.
    progressBar.setPos(40);

    tip_ = ToolTip::create(hwnd());
    tip_.addTool(TOOLINFO::of(volumeBar, galleryText(volume)));
    tip_.addTool(TOOLINFO::of(speedBar, galleryText(speed)));
}

void BarPage::fillToolbar(const Toolbar& bar) const {
    // For a separator, the image field is its width in pixels and not an icon.
    const TBBUTTON space{.image = 12, .style = TBSTYLE_SEP};
    // With TBSTYLE_LIST, mixed buttons show their text beside the icon just where BTNS_SHOWTEXT is
    // set, here on addAudio. The text of the others serves as their tool tip.
    bar.setExtendedStyle(TBSTYLE_EX_MIXEDBUTTONS);
    // The image is the distance from addAudio: list is 1414 and addAudio 1411, so it gets image 3,
    // the fourth path in drawButtons. A new button needs its number and its path at the same place
    // in both lists.
    const auto addButton = [&](int command, UINT style = 0) {
        bar.addButton({.image = command - addAudio,
                       .command = command,
                       .style = style,
                       .text = galleryText(command)});
    };
    addButton(addAudio, TBSTYLE_AUTOSIZE | BTNS_SHOWTEXT);
    addButton(up);
    addButton(down);
    bar.addButton(space);
    // list and grid stand side by side between separators and so form one group, in which pressing
    // one releases the other.
    addButton(list, TBSTYLE_CHECK | TBSTYLE_GROUP);
    addButton(grid, TBSTYLE_CHECK | TBSTYLE_GROUP);
    bar.addButton(space);
    addButton(more, TBSTYLE_DROPDOWN);
    addButton(remove);
    bar.enableButton(down, false);
    bar.checkButton(list);
}

Answer BarPage::drawButtons() {
    const ImageList icons = drawIcons({
        u"M12 5V19M5 12H19",
        u"M12 19V5M6 11L12 5L18 11",
        u"M12 5V19M6 13L12 19L18 13",
        u"M5 7H19M5 12H19M5 17H19",
        u"M5 5H10V10H5ZM14 5H19V10H14ZM5 14H10V19H5ZM14 14H19V19H14Z",
        u"M5 12h1M11.5 12h1M18 12h1",
        u"M5 7H19M9 7V5H15V7M7 7L8 20H16L17 7",
    });
    for (const int bar : {flat, raised}) Toolbar(GetDlgItem(hwnd(), bar)).setImageList(icons);
    // The message goes on after this handler, so that others can answer the colour change too.
    return passOn();
}

LRESULT BarPage::colorBar(DC& dc) {
    // Static, because the brush is used after the handler has returned its handle.
    static const Brush paper(SysColor::window);
    dc.SetTextColor(GetSysColor(SysColor::windowText));
    dc.SetBkColor(GetSysColor(SysColor::window));
    return paper.handle().lparam();
}

LRESULT BarPage::openMenu(const NMTOOLBAR& button) {
    // The button's rectangle is in the toolbar's coordinates, while the menu wants a point on the
    // screen.
    const POINT below = ClientToScreen(button.hwndFrom, {button.rect.left, button.rect.bottom});
    TrackPopupMenu(Menu::load(galleryTexts(), more), 0, below, hwnd());
    return 0;
}

}  // namespace

std::unique_ptr<Page> makeBarPage() {
    return std::make_unique<BarPage>();
}

}  // namespace tovan::gallery
