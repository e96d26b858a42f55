#include <algorithm>

#include "platform/controls/combo_box_ex.h"
#include "platform/controls/internal/combo_box_control.h"
#include "platform/controls/internal/popup.h"
#include "platform/controls/row_look.h"

namespace tovan {

namespace {

constexpr LONG kStep = 10;
/// Between an image and its text.
constexpr LONG kGapAfterImage = 8;

int chosenImage(const ListItems::Item& item) {
    return item.selectedImage >= 0 ? item.selectedImage : item.image;
}

class ComboBoxExControl final : public ComboBoxControl {
  public:
    using ComboBoxControl::ComboBoxControl;

  private:
    const MessageMap& messages() const override;

    int insertItem(const COMBOBOXEXITEM& item);
    bool setItem(const COMBOBOXEXITEM& item);
    void setImageList(const ImageList& images);

    bool ownerDraws() const override { return false; }
    DWORD listStyle() const override { return LBS_OWNERDRAWFIXED; }
    void letOwnerPaint(DRAWITEMSTRUCT& item) override;
    void paintField(DC& dc, const RECT& rect) override;
    void paintImage(DC& dc, const RECT& rect, int image) const;
    LONG textIndent() const override {
        return images_ ? images_.imageSize().cx + kGapAfterImage : 0;
    }
    void editEnded(EditEnd why) override;

    ImageList images_;
};

const ControlClass<ComboBoxExControl> kComboBoxExClass({
    .className = u"ComboBoxEx32",
    .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
});

const MessageMap& ComboBoxExControl::messages() const {
    using Box = ComboBoxExControl;
    static const MessageMap map{
        {
            onRequest(CBEM_INSERTITEM, &Box::insertItem),
            onRequest(CBEM_SETITEM, &Box::setItem),
            onRequest(CBEM_SETIMAGELIST, &Box::setImageList),
            onRequest(CBEM_GETEDITCONTROL, &Box::edit),
        },
        ComboBoxControl::messages(),
    };
    return map;
}

int ComboBoxExControl::insertItem(const COMBOBOXEXITEM& item) {
    COMBOBOXEXITEM placed = item;
    placed.item = items().insert(item.item, item.text.value_or(u""));
    setItem(placed);
    return placed.item;
}

bool ComboBoxExControl::setItem(const COMBOBOXEXITEM& item) {
    if (!items().has(item.item)) return false;
    ListItems::Item& own = items()[item.item];
    if (item.text) own.text = *item.text;
    own.image = item.image.value_or(own.image);
    own.selectedImage = item.selectedImage.value_or(own.selectedImage);
    own.indent = item.indent.value_or(own.indent);
    if (item.item == selected()) showSelectedText();
    redraw();
    return true;
}

void ComboBoxExControl::setImageList(const ImageList& images) {
    images_ = images;
    layOutField();
    redraw();
}

void ComboBoxExControl::letOwnerPaint(DRAWITEMSTRUCT& item) {
    if (item.action != ODA_DRAWENTIRE || !items().has(item.item)) return;
    DC& dc = *item.dc;
    const bool chosen = item.state & ODS_SELECTED;
    if (chosen) dc.SetTextColor(paintPopupChoice(dc, item.rect, dc.bkColor()));
    const ListItems::Item& own = items()[item.item];
    RECT rest = item.rect.grownBy(-look::kCellPadding, 0);
    rest.left += own.indent * kStep;
    paintImage(dc, rest, chosen ? chosenImage(own) : own.image);
    rest.left += textIndent();
    dc.DrawText(own.text, rest, look::cellFormat(0));
}

void ComboBoxExControl::paintField(DC& dc, const RECT& rect) {
    if (!items().has(selected())) return;
    const ListItems::Item& own = items()[selected()];
    paintImage(dc, rect, chosenImage(own));
    if (isWritable()) return;
    const RECT rest{rect.left + textIndent(), rect.top, rect.right, rect.bottom};
    dc.DrawText(own.text, rest, look::cellFormat(0));
}

void ComboBoxExControl::paintImage(DC& dc, const RECT& rect, int image) const {
    if (!images_) return;
    const LONG free = rect.height() - images_.imageSize().cy;
    images_.Draw(dc, image, {rect.left, rect.top + free / 2}, enabled() ? 255 : 96);
}

void ComboBoxExControl::editEnded(EditEnd why) {
    NMCBEENDEDIT record;
    record.changed = textChanged();
    record.text = text();
    record.why = why;
    for (int i = 0; i < items().count() && record.newSelection < 0; ++i) {
        if (items()[i].text == record.text) record.newSelection = i;
    }
    notify(CBEN_ENDEDIT, record);
}

}  // namespace

}  // namespace tovan
