/*
 * Fills a gallery page with push buttons, check boxes and radio buttons in their enabled,
 * disabled, checked and unchecked states. All the work is done once in fill, and no handler is
 * added to those of the base page. The order of the add calls matters, because Tab and the radio
 * groups follow the order in which the controls are created.
 */
#include "platform/controls/button.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

class ButtonPage final : public Page {
  public:
    ButtonPage() : Page(kButtonPage) {}

  private:
    enum : int {
        pushButtons = 1101,
        record,
        addAudio,
        eject,
        longText,
        checkBoxes,
        verify,
        simulate,
        overburn,
        closeDisc,
        radioButtons,
        wholeDisc,
        newTracks,
        session,
        group,
        quick,
        complete,
    };

    void fill() override {
        addTitle(pushButtons, {kLeft, kTop});
        add(u"BUTTON", record, row(0, 24), BS_DEFPUSHBUTTON | WS_TABSTOP);
        add(u"BUTTON", addAudio, row(1, 24), WS_TABSTOP);
        add(u"BUTTON", eject, row(2, 24), WS_TABSTOP | WS_DISABLED);
        add(u"BUTTON", longText, row(3, 24), WS_TABSTOP);

        addTitle(checkBoxes, {kLeft, kTop + 80});
        add(u"BUTTON", verify, line(0, 0), BS_AUTOCHECKBOX | WS_TABSTOP);
        add(u"BUTTON", simulate, line(0, 1), BS_AUTOCHECKBOX | WS_TABSTOP);
        add(u"BUTTON", overburn, line(0, 2), BS_AUTOCHECKBOX | WS_TABSTOP | WS_DISABLED);
        add(u"BUTTON", closeDisc, line(0, 3), BS_AUTOCHECKBOX | WS_TABSTOP | WS_DISABLED);

        addTitle(radioButtons, {kLeft + kColumn, kTop + 80});
        // WS_GROUP starts a radio group that lasts until the next control with that style, here
        // the group box. Checking one button clears the others within the group.
        add(u"BUTTON", wholeDisc, line(1, 0), BS_AUTORADIOBUTTON | WS_TABSTOP | WS_GROUP);
        add(u"BUTTON", newTracks, line(1, 1), BS_AUTORADIOBUTTON);
        add(u"BUTTON", session, line(1, 2), BS_AUTORADIOBUTTON | WS_DISABLED);

        add(u"BUTTON", group, {kLeft, kTop + 240, kLeft + kColumn * 2 - 24, kTop + 328},
            BS_GROUPBOX | WS_GROUP);
        // Starts a second group, so that quick and wholeDisc can be checked at the same time.
        add(u"BUTTON", quick, {kLeft + 16, kTop + 264, kLeft + 320, kTop + 288},
            BS_AUTORADIOBUTTON | WS_TABSTOP | WS_GROUP);
        add(u"BUTTON", complete, {kLeft + 16, kTop + 292, kLeft + 320, kTop + 316},
            BS_AUTORADIOBUTTON);

        // One button of each radio group is checked. closeDisc is checked although disabled, which
        // shows that state beside overburn, disabled and unchecked.
        for (const int id : {verify, closeDisc, wholeDisc, quick})
            Button(GetDlgItem(hwnd(), id)).check();
    }

    static constexpr LONG kColumn = 280;

    // Buttons are 128 wide and 8 apart: column 3 starts at kLeft + 408.
    static RECT row(LONG column, LONG y) {
        return RECT::at({kLeft + column * 136, kTop + y}, {128, 30});
    }
    // The second column starts 280 to the right, and lines are 24 high and 4 apart: line(1, 2)
    // starts at kLeft + 280, kTop + 160.
    static RECT line(LONG column, LONG index) {
        return RECT::at({kLeft + column * kColumn, kTop + 104 + index * 28}, {256, 24});
    }
};

}  // namespace

std::unique_ptr<Page> makeButtonPage() {
    return std::make_unique<ButtonPage>();
}

}  // namespace tovan::gallery
