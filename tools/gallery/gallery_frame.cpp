/*
 * Builds the gallery's main window and keeps its page list, menu marks and visible page in step.
 * Creating the window makes the command bar, the page list, all pages and the status line; from
 * then on pages are just shown or hidden. A page can be chosen by list or by command, and both
 * ways end in openPage, which sets the page index that the menu marks are later read from. Layout
 * happens on each change of size, and the background and the controls around the page are painted
 * in the caption's colours.
 */
#include "tools/gallery/gallery_frame.h"

#include "platform/dialogs/dialog.h"
#include "platform/window/desktop.h"
#include "platform/window/paint.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

constexpr SIZE kSize{960, 640};
constexpr SIZE kLeastSize{800, 540};
constexpr LONG kCommandBarHeight = 36;
constexpr LONG kPageListWidth = 208;
constexpr LONG kStatusHeight = 32;

// The order must follow the page numbers from kButtonPage to kBrowserPage, because number -
// kButtonPage is the index into the pages and the rows of the list.
constexpr std::unique_ptr<Page> (*kPages[])() = {makeButtonPage, makeTextPage,   makeListPage,
                                                 makeBarPage,    makeDialogPage, makeColorPage,
                                                 makeBrowserPage};

}  // namespace

GalleryFrame::GalleryFrame() : CFrameWindowImpl(u"Gallery", galleryTexts(), kGallery) {
    // Called here and not in the base's constructor, where messages() would not yet reach this
    // class's map. The window is shown after its parts have been made.
    create({.x = CW_USEDEFAULT, .y = CW_USEDEFAULT, .cx = kSize.cx, .cy = kSize.cy});
    ShowWindow(hwnd(), Show::show);
}

const MessageMap& GalleryFrame::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&GalleryFrame::created),
            on<WM_SIZE>(&GalleryFrame::resized),
            on<WM_GETMINMAXINFO>(&GalleryFrame::limitSize),
            on<WM_SETFOCUS>(&GalleryFrame::focusCame),
            on<WM_ERASEBKGND>(&GalleryFrame::erase),
            on<WM_CTLCOLORBTN>(&GalleryFrame::colorChrome),
            on<WM_CTLCOLORSTATIC>(&GalleryFrame::colorChrome),
            on<WM_CTLCOLORLISTBOX>(&GalleryFrame::colorChrome),
            on<WM_INITMENUPOPUP>(&GalleryFrame::markChoices),

            onCommand(kPageList, LBN_SELCHANGE, &GalleryFrame::choosePage),
            onCommandRange(kButtonPage, kBrowserPage, &GalleryFrame::openPage),
            onCommandRange(kStandardColors, kHighContrastDark, &GalleryFrame::useColors),
            onCommand(kAbout, &GalleryFrame::openAbout),
            onCommand(kClose, &GalleryFrame::close),
            reflectNotifications(),
        },
        CFrameWindowImpl::messages());
    return map;
}

void GalleryFrame::created() {
    commandBar_.create({.parent = hwnd()});
    commandBar_.attachMenu(menu());
    pageList_.create({.parent = hwnd(), .id = kPageList});
    for (const auto make : kPages) {
        // The vector holds pointers, so this reference stays good when it grows.
        Page& page = *pages_.emplace_back(make());
        page.open(hwnd());
        // A page's control id is its page number and also the number of its name.
        pageList_.rows().addString(galleryText(GetDlgCtrlID(page)));
    }
    status_ = StaticText(CreateWindowEx({.className = u"STATIC",
                                         .text = galleryText(kStatusLine),
                                         .style = WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE,
                                         .parent = hwnd(),
                                         .id = kStatusLine}));
    // Comes after the loop, as it needs the rows and the pages. It also hides the other pages.
    openPage(kButtonPage);
    // Shortcuts are tried before Tab, arrows and the other dialog keys. The filter holds this
    // frame's pointer; as the last member, keys_ is destroyed first.
    keys_.emplace([this](MSG& message) {
        return TranslateAccelerator(message) || IsDialogMessage(hwnd(), message);
    });
}

// The look of the frame

void GalleryFrame::resized(SizeKind kind, SIZE client) {
    // A minimized window has no client area to share out, so the old layout is kept.
    if (kind == SizeKind::minimized) return;
    const LONG bottom = client.cy - kStatusHeight;
    MoveWindow(commandBar_, {8, 3, client.cx, kCommandBarHeight - 3});
    MoveWindow(pageList_, {8, kCommandBarHeight + 8, kPageListWidth - 8, bottom});
    MoveWindow(status_, {16, bottom, client.cx - 16, client.cy});
    // All pages get the same place, hidden ones too, so that openPage needs no layout. In a client
    // area of 960 by 640, bottom is 608 and a page reaches from 208, 36 to 960, 607; the row left
    // free above the status line is for the border.
    for (const auto& page : pages_)
        MoveWindow(*page, {kPageListWidth, kCommandBarHeight, client.cx, bottom - 1});
}

void GalleryFrame::limitSize(MINMAXINFO& limits) {
    limits.minTrackSize = {kLeastSize.cx, kLeastSize.cy};
}

LRESULT GalleryFrame::erase(DC& dc) {
    dc.FillRect(GetClientRect(hwnd()), GetSysColor(SysColor::activeCaption));
    // A line around the page, which has the frame's own colour in strong contrasts.
    const RECT page = GetPlace(*pages_.front());
    dc.FillRect(page.grownBy(1, 1), GetSysColor(SysColor::activeBorder));
    return true;
}

LRESULT GalleryFrame::colorChrome(DC& dc) {
    // Static, as the brush is used after the handler has returned.
    static const Brush chrome(SysColor::activeCaption);
    dc.SetTextColor(GetSysColor(SysColor::captionText));
    dc.SetBkColor(GetSysColor(SysColor::activeCaption));
    return chrome.handle().lparam();
}

// Commands

void GalleryFrame::choosePage() {
    openPage(kButtonPage + pageList_.rows().selected());
}

void GalleryFrame::openPage(int number) {
    page_ = number - kButtonPage;
    pageList_.rows().select(page_);
    // The counter i runs along with the pages, so exactly the one at page_ is shown.
    for (int i = 0; const auto& page : pages_)
        ShowWindow(*page, i++ == page_ ? Show::show : Show::hide);
}

void GalleryFrame::useColors(int command) {
    // The colour commands must stand in the order of ColorScheme, since the distance from the
    // first is cast to it.
    setColorScheme(static_cast<ColorScheme>(command - kStandardColors));
    deliver(AppearanceEvent{hwnd()});
}

void GalleryFrame::markChoices() {
    const int colors = kStandardColors + static_cast<int>(colorScheme());
    // The range runs over page and colour commands and whatever numbers lie between; those without
    // a menu item are skipped. Marking here, when a menu is about to open, spares openPage and
    // useColors from touching it.
    for (int id = kButtonPage; id <= kHighContrastDark; ++id) {
        if (MenuItem* item = menu().find(static_cast<UINT>(id)))
            item->checked = id == colors || id == kButtonPage + page_;
    }
}

void GalleryFrame::openAbout() {
    CDialogImpl(galleryTexts(), kAbout).DoModal(hwnd());
}

}  // namespace tovan::gallery
