#pragma once

#include <memory>

#include "platform/controls/combo_box.h"
#include "platform/controls/combo_edit.h"
#include "platform/controls/internal/drop_down.h"
#include "platform/controls/internal/typed_search.h"

namespace tovan {

class ComboBoxControl : public ItemControl<Control> {
  public:
    using ItemControl::ItemControl;

  protected:
    const MessageMap& messages() const override;

    /// Draws the chosen item in the closed field.
    virtual void paintField(DC& dc, const RECT& rect);
    /// What the field leaves free before its text.
    virtual LONG textIndent() const { return 0; }
    virtual DWORD listStyle() const { return style() & CBS_OWNERDRAWFIXED; }
    virtual void letOwnerPaint(DRAWITEMSTRUCT& item);
    /// The user has written in the field and is done with it, or has not written anything.
    virtual void editEnded(EditEnd) {}

    bool isWritable() const { return (style() & CBS_DROPDOWNLIST) == CBS_DROPDOWN; }
    HWND edit() const { return edit_ ? edit_->hwnd() : HWND(); }
    RECT fieldRect() const;
    void layOutField();
    bool textChanged() const { return textChanged_; }
    /// Puts the chosen item's text in the field.
    void showSelectedText();

    bool sorted() const override { return has(CBS_SORT); }
    bool ownerDraws() const override { return has(CBS_OWNERDRAWFIXED); }
    UINT kind() const override { return ODT_COMBOBOX; }
    void itemsChanged() override { redraw(); }
    void selectionChanged() override;

  private:
    void paint(DC& dc) override;
    bool focused() const override;

    // Places
    Answer created(const CREATESTRUCT& create);
    void measureItems();
    void choosePlace(WINDOWPOS& next);
    LONG closedHeight() const;
    void fitHeight();
    void fontChanged() override;
    Answer resized();
    LONG lineHeight() const;
    LONG itemHeight(int item) const;
    void setItemHeight(int item, LONG height);
    void setDroppedWidth(LONG width) { droppedWidth_ = width; }

    // The list
    bool isOpen() const { return list_ && list_->isOpen(); }
    void open();
    void close(bool chosen);
    void showDropDown(bool show);
    /// The user has chosen.
    void choose(int index);
    LRESULT askListColors(const MSG& question);
    /// The text stands on the ground of the field, also while it can only be read.
    LRESULT colorEdit(const MSG& question);

    // Mouse and keyboard
    void press();
    Answer pressKey(int key, LPARAM details);
    Answer pressSystemKey(int key, LPARAM details);
    void type(char16_t letter);
    LRESULT dialogCode(const MSG& question) const;
    Answer focusCame();
    Answer focusLeft();
    Answer enabledChanged(bool enabled);

    // The text
    void endEdit(EditEnd why);
    void editTells(int id, int code, HWND edit);
    LRESULT getText(std::u16string& text) const;
    LRESULT textLength(WPARAM, LPARAM) const;
    LRESULT setText(std::u16string_view text);

    std::unique_ptr<ComboEdit> edit_;
    std::unique_ptr<DropDown> list_;
    /// As the owner wants them; 0 leaves them to the font.
    LONG fieldHeight_ = 0;
    LONG itemHeight_ = 0;
    /// Of the field and the open list together.
    LONG openHeight_ = 0;
    LONG droppedWidth_ = 0;
    TypedSearch search_;
    /// The program itself changes the text.
    bool settingText_ = false;
    bool textChanged_ = false;
};

}  // namespace tovan
