/*
 * Offers buttons that open message boxes, a modal dialog and a popup menu, and one that throws an
 * exception out of its handler. Button presses come in as commands and reach their handlers by
 * number. The menu can be opened by its button, by a right click or by the keyboard, and these
 * ways meet in one method that takes a point on the screen.
 */
#include <stdexcept>

#include "platform/base/text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/menus/menu.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

class DialogPage final : public Page {
  public:
    DialogPage() : Page(kDialogPage) {}

  private:
    enum : int {
        dialogs = 1501,
        question,
        warning,
        form,
        fault,
        menus,
        openMenu,
        menuHint,
        questionText,
        replace,
        keep,
        warningText,
        faultText,
    };

    const MessageMap& messages() const override {
        static const MessageMap map(
            {
                onCommand(question, &DialogPage::ask),
                onCommand(warning, &DialogPage::warn),
                onCommand(form, &DialogPage::openForm),
                onCommand(fault, &DialogPage::fail),
                onCommand(openMenu, &DialogPage::openMenuBelow),
                on<WM_CONTEXTMENU>(&DialogPage::openContextMenu),
            },
            Page::messages());
        return map;
    }

    void fill() override {
        addTitle(dialogs, {kLeft, kTop});
        // The four numbers from question to fault must stay consecutive, since the loop also turns
        // them into columns 0 to 3.
        for (int id = question; id <= fault; ++id) addButton(id, id - question, kTop + 24);
        addTitle(menus, {kLeft, kTop + 88});
        addButton(openMenu, 0, kTop + 112);
        add(u"STATIC", menuHint, {kLeft, kTop + 152, kLeft + 520, kTop + 172});
    }
    void addButton(int id, LONG column, LONG y) const {
        add(u"BUTTON", id, RECT::at({kLeft + column * 136, y}, {128, 30}), WS_TABSTOP);
    }

    void ask() {
        // The two texts at the end label the buttons. The answer is not used.
        MessageBox(hwnd(), galleryText(questionText), galleryText(kGallery),
                   MB_YESNO | MB_ICONQUESTION, {galleryText(replace), galleryText(keep)});
    }
    void warn() {
        MessageBox(hwnd(), galleryText(warningText), galleryText(kGallery),
                   MB_ABORTRETRYIGNORE | MB_HELP | MB_ICONWARNING);
    }
    // The number form names both the button and the dialog that it opens.
    void openForm() { CDialogImpl(galleryTexts(), form).DoModal(hwnd()); }
    /// What leaves a handler is shown, and the program lives on.
    void fail() { throw std::runtime_error(toUtf8(galleryText(faultText))); }

    void openMenuBelow(int, int, HWND button) {
        const RECT place = GetWindowRect(button);
        openMenuAt({place.left, place.bottom + 4});
    }
    void openContextMenu(HWND, POINT at) {
        // WM_CONTEXTMENU gives this point when the menu is asked for by key. The menu then opens
        // at the page's upper left content corner instead of off the screen.
        constexpr POINT kByKeyboard{-1, -1};
        openMenuAt(at == kByKeyboard ? ClientToScreen(hwnd(), {kLeft, kTop}) : at);
    }
    // The page is the menu's owner, so the commands chosen there are sent to it.
    void openMenuAt(POINT at) { TrackPopupMenu(Menu::load(galleryTexts(), menus), 0, at, hwnd()); }
};

}  // namespace

std::unique_ptr<Page> makeDialogPage() {
    return std::make_unique<DialogPage>();
}

}  // namespace tovan::gallery
