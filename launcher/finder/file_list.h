#pragma once

#include <array>

#include "launcher/finder/file_icons.h"
#include "platform/base/global_memory.h"
#include "platform/controls/list_view.h"
#include "platform/menus/menu.h"

namespace tovan::launcher {

struct SelectionCounts {
    int files = 0;
    int rows = 0;
};

enum class FileMenuItem { add = 1, preview = 2 };

// What a list sends to its parent, which must reflect notifications.
/// Enter or a double click on a file: the address of its path, a std::u16string.
inline constexpr UINT kFileActivated = WM_USER + 4;
/// Somebody has taken what was selected.
inline constexpr UINT kFilesDragged = WM_USER + 7;
/// The FileMenuItem.
inline constexpr UINT kFileMenuChosen = WM_USER + 8;
/// The two SelectionCounts.
inline constexpr UINT kFileSelectionChanged = WM_USER + 9;

/// A list of audio files and their groups, which can be sorted, chosen from and dragged out of.
/// Texts and icons are made only for the rows that are seen.
class CFileList : public CWindowImpl {
  public:
    ~CFileList() override;

    bool Create(HWND parent, const RECT& place);
    virtual int GetControlId() const { return 10000; }
    ListView view() const { return ListView(hwnd()); }

    // Rows
    const std::vector<FileListItem>& rows() const { return rows_; }
    /// In the order that the user has chosen, if any.
    void setRows(std::vector<FileListItem> rows);
    /// The same for rows that are mostly those which are there: the user sees them stay.
    void updateRows(std::vector<FileListItem> rows);
    /// At the end for -1; returns the place.
    int InsertItem(int index, FileListItem row);
    void DeleteAllItems() { setRows({}); }
    /// Ascending, or the other way round when it is sorted by that column already.
    void SortByColumn(FileColumn column);

    // The selection
    std::vector<FileListItem> GetSelectedItems() const;
    SelectionCounts GetSelectionCounts() const;
    /// Of the files; none unless the selection begins with one.
    std::vector<std::u16string> GetSelectedPaths() const;
    /// See BuildDragText().
    std::u16string GetSelectionText() const;
    /// GetSelectedPaths() as CF_HDROP.
    GlobalMemory BuildFileDrop() const;
    virtual void ClearSelection();

    // Look and words
    /// An empty text and a width of 0 change nothing.
    virtual void SetColumnText(FileColumn column, std::u16string_view text, int width = 0);
    virtual void ShowSizeColumn(bool show);
    virtual void SetTimeShowsSize(bool showsSize);
    virtual void SetMenuItemText(FileMenuItem item, std::u16string_view text);
    virtual void SetDragFormat(UINT format) { dragFormat_ = format; }
    /// For all rows of that kind.
    virtual void SetStateIcon(FileListItem::Kind kind, const Icon& icon) { icons_.set(kind, icon); }

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

    /// The list that the user sees in this one's place.
    virtual const CFileList& shownList() const { return *this; }
    virtual bool sortsOnClick() const { return true; }
    void replaceRows(int first, int count, std::vector<FileListItem> rows);
    void setOpen(int row, bool open);
    void tellSelection() const;

  private:
    struct Column {
        std::u16string title;
        int width = 0;
    };
    struct Order {
        FileColumn column;
        bool ascending;
    };

    FileColumn columnAt(int index) const;
    /// -1 while it is hidden.
    int indexOf(FileColumn column) const;
    FileColumn contentOf(FileColumn column) const;
    /// Gives the view the rows from `first` to `end` in place of some of its own.
    void showRows(std::ptrdiff_t first, std::ptrdiff_t removed, std::ptrdiff_t end);
    void insertColumn(FileColumn column);
    /// 0 for a column of texts, which may be cut short.
    int leastWidth(FileColumn column) const;
    void fitNameColumn();
    /// Returns where each row was before.
    std::vector<std::size_t> sortRows();
    void activate(int row) const;
    bool PrepareContextMenu();

    LRESULT OnCreate();
    Answer OnDestroy();
    LRESULT OnSize();
    LRESULT OnGetDlgCode();
    Answer OnKeyDown(int key);
    LRESULT OnSelecting();
    void OnDoubleClick(const NMLISTVIEW& click) { activate(click.item); }
    void OnContextMenu(HWND, POINT screen);
    Answer OnEndTrack(const NMHEADER& sized);
    void OnColumnClick(const NMLISTVIEW& click);
    void OnGetDispInfo(NMLVDISPINFO& cell);
    void OnBeginDrag();

    std::vector<FileListItem> rows_;
    std::array<Column, kFileColumnCount> columns_{{{}, {{}, 72}, {{}, 76}, {{}, 120}, {{}, 320}}};
    std::optional<Order> order_;
    bool showsSizeColumn_ = true;
    bool timeShowsSize_ = false;
    FileIcons icons_;
    Menu menu_;
    UINT dragFormat_ = 0;
};

}  // namespace tovan::launcher
