/*
 * Shows edit fields, combo boxes, static texts, a date picker and an up-down control on one page.
 * fill() lays them out in two columns, mostly through addLabeled(), and the helpers then find a
 * control again by its id to give it choices, arrows or a picture. Since the id is also the number
 * of the text, the enum ties together layout, strings and lookups.
 */
#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/combo_box_ex.h"
#include "platform/controls/edit.h"
#include "platform/controls/up_down.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

class TextPage final : public Page {
  public:
    TextPage() : Page(kTextPage) {}

  private:
    // addLabeled() takes id - 1 for the label, so a label must stand directly before its field:
    // 1201 is the label of 1202. An entry put in between shifts the numbers after it, and the
    // strings must follow.
    enum : int {
        titleLabel = 1201,
        title,
        copiesLabel,
        copies,
        readOnlyLabel,
        readOnly,
        disabledLabel,
        disabled,
        notesLabel,
        notes,
        driveLabel,
        drive,
        artistLabel,
        artist,
        speedLabel,
        speed,
        path,
        centered,
        atRight,
        placeLabel,
        place,
        dateLabel,
        date,
        copiesArrows,
    };

    // Messages that this map doesn't name go on to the map of Page.
    const MessageMap& messages() const override {
        static const MessageMap map({on<WM_SYSCOLORCHANGE>(&TextPage::drawFolder)},
                                    Page::messages());
        return map;
    }

    void fill() override {
        constexpr DWORD kField = WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL;
        addLabeled(u"EDIT", title, 0, 0, kField);
        addLabeled(u"EDIT", copies, 0, 1, kField | ES_NUMBER | ES_RIGHT);
        // Must directly follow the field: UDS_AUTOBUDDY takes the window before the arrows in
        // z-order as their partner.
        addArrows();
        addLabeled(u"EDIT", readOnly, 0, 2, kField | ES_READONLY);
        addLabeled(u"EDIT", disabled, 0, 3, kField | WS_DISABLED);

        addLabeled(u"COMBOBOX", drive, 1, 0, WS_TABSTOP | CBS_DROPDOWNLIST | CBS_HASSTRINGS);
        addLabeled(u"COMBOBOX", artist, 1, 1, WS_TABSTOP | CBS_DROPDOWN | CBS_HASSTRINGS);
        addLabeled(u"COMBOBOX", speed, 1, 2, WS_TABSTOP | CBS_DROPDOWNLIST | WS_DISABLED);
        for (const int id : {drive, artist, speed}) offerChoices(id);
        addLabeled(u"ComboBoxEx32", place, 1, 3, WS_TABSTOP | CBS_DROPDOWN | CBS_AUTOHSCROLL);
        offerPlaces();

        add(u"STATIC", notesLabel, {kLeft, kTop + 248, kLeft + 200, kTop + 268});
        add(u"EDIT", notes, {kLeft, kTop + 268, kLeft + 256, kTop + 376},
            WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN);

        const LONG x = kLeft + kColumn;
        add(u"STATIC", path, {x, kTop + 268, x + 256, kTop + 288}, SS_ENDELLIPSIS);
        add(u"STATIC", centered, {x, kTop + 292, x + 256, kTop + 312}, SS_CENTER);
        add(u"STATIC", atRight, {x, kTop + 316, x + 256, kTop + 336}, SS_RIGHT);
        add(u"STATIC", dateLabel, {x, kTop + 352, x + 104, kTop + 372});
        add(u"SysDateTimePick32", date, {x + 112, kTop + 346, x + 256, kTop + 376}, WS_TABSTOP);
    }

    static constexpr LONG kColumn = 280;

    /// The label comes before the field, so that its underlined letter leads there.
    void addLabeled(std::u16string_view kind, int id, LONG column, LONG row, DWORD style) const {
        // Column 1, row 2 gives x = 24 + 280 = 304 and y = 88 + 120 = 208; the field itself begins
        // at 228.
        const POINT at{kLeft + column * kColumn, kTop + row * 60};
        add(u"STATIC", id - 1, RECT::at(at, {256, 20}));
        // A combo box counts its dropped list in its height, hence 200 where an edit field gets
        // 30.
        add(kind, id, RECT::at({at.x, at.y + 20}, {256, kind == u"EDIT" ? 30 : 200}), style);
    }

    void addArrows() const {
        const HWND field = GetDlgItem(hwnd(), copies);
        const RECT both = GetPlace(field);
        // The field gives up 28 and the arrows take the last 24, which leaves a gap of 4: the
        // field ends at 252, the arrows reach from 256 to 280.
        MoveWindow(field, {both.left, both.top, both.right - 28, both.bottom});
        const UpDown arrows(add(u"msctls_updown32", copiesArrows,
                                {both.right - 24, both.top, both.right, both.bottom},
                                UDS_SETBUDDYINT | UDS_ARROWKEYS | UDS_AUTOBUDDY));
        arrows.setRange(1, 99);
    }

    /// The box's text has a line for each.
    void offerChoices(int id) const {
        const ComboBox box(GetDlgItem(hwnd(), id));
        const std::u16string texts = galleryText(id);
        for (const std::u16string_view text : split(texts, u"\n")) box.addString(text);
        box.select(0);
    }

    /// The first line holds the others.
    void offerPlaces() {
        const ComboBoxEx box(GetDlgItem(hwnd(), place));
        const std::u16string texts = galleryText(place);
        // Three lines get the indents 0, 1 and 1. Each item shows picture 0, the only one that
        // drawFolder() supplies.
        for (int indent = 0; const std::u16string_view text : split(texts, u"\n"))
            box.insertItem({.text = text, .image = 0, .indent = std::min(indent++, 1)});
        box.select(0);
        drawFolder();
    }
    // Runs once when the box is filled and again when the system colours change, since the picture
    // is drawn in the ink of the moment.
    Answer drawFolder() {
        const ImageList icons = drawIcons({u"M4 6H10L12 8H20V18H4Z"});
        ComboBoxEx(GetDlgItem(hwnd(), place)).setImageList(icons);
        return passOn();
    }
};

}  // namespace

// No window exists yet after this; open() creates it.
std::unique_ptr<Page> makeTextPage() {
    return std::make_unique<TextPage>();
}

}  // namespace tovan::gallery
