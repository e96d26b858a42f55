#pragma once

#include <optional>

#include "platform/controls/list_view.h"

namespace tovan::launcher {

/// The text field over a cell. It posts endMessage() to its parent: with 1 to keep the text, with 0
/// to drop it.
class ListViewEditCtrl final : public CWindowImpl {
  public:
    static UINT endMessage();

  private:
    const MessageMap& messages() const override;
    Answer OnKeyDown(int key);
    Answer OnChar(char16_t character);
    Answer OnKillFocus();
    LRESULT OnGetDlgCode();
};

/// Lets the user edit the cells of a list view: subclass() the list, and reflect its notifications.
/// A second click on a selected row edits the cell under the mouse; F2 edits the first one, and Tab
/// goes on to the next.
class EditListViewCtrl final : public CWindowImpl {
  public:
    /// Ends the editing, if any. An emptied cell keeps the text that it had.
    void finishEditing();

  private:
    struct Cell {
        int item;
        int subItem;
    };

    const MessageMap& messages() const override;
    Answer OnLButtonDown();
    void OnClick(const NMLISTVIEW& click);
    Answer OnKeyDown(int key);
    LRESULT OnScroll();
    void OnEditEnd(const MSG& end);

    ListView list() const { return ListView(hwnd()); }
    void beginEditing(Cell cell);
    void endEditing(bool keep);
    void PlaceEdit();

    ListViewEditCtrl edit_;
    std::optional<Cell> edited_;
    int lastClickedItem_ = -1;
    /// While the edited cell is scrolled under the header.
    bool editHidden_ = false;
};

/// A text field that posts doneMessage() to its parent whenever the user leaves it.
class SubmitArtistEditCtrl final : public CWindowImpl {
  public:
    static UINT doneMessage();

  private:
    const MessageMap& messages() const override;
    Answer OnKillFocus();
};

}  // namespace tovan::launcher
