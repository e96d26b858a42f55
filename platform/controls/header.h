#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/controls/request.h"
#include "platform/window/window_object.h"

/// The class "SysHeader32": the titles above the columns of a list. The user drags their edges to
/// size the columns and clicks them to sort.
namespace tovan {

enum HeaderFormat : unsigned {
    HDF_LEFT = 0x000,
    HDF_RIGHT = 0x001,
    HDF_CENTER = 0x002,
    HDF_JUSTIFYMASK = 0x003,
    /// The list is sorted by this column: up from the smallest to the greatest, or down.
    HDF_SORTDOWN = 0x200,
    HDF_SORTUP = 0x400,
    /// The texts below the title are paths. What is too long loses folders in the middle.
    HDF_PATHS = 0x10000,
};

/// What is to be set of a column.
struct HDITEM {
    std::optional<std::u16string_view> text;
    std::optional<int> width;
    std::optional<unsigned> format;
};

/// The columns as they stand.
class HeaderColumns {
  public:
    struct Column {
        std::u16string text;
        int width = 0;
        unsigned format = HDF_LEFT;
    };

    int count() const { return static_cast<int>(columns_.size()); }
    const Column& operator[](int index) const { return columns_[static_cast<std::size_t>(index)]; }
    bool has(int index) const { return index >= 0 && index < count(); }

    /// Where a column begins, from the beginning of the first one.
    LONG left(int index) const;
    LONG width() const { return left(count()); }
    /// The column at a distance from the beginning, or -1.
    int at(LONG x) const;

    int insert(int index, const HDITEM& item);
    void set(int index, const HDITEM& item);
    void erase(int index);

  private:
    std::vector<Column> columns_;
};

/// A notification about a column.
struct NMHEADER : NMHDR {
    int item = -1;
    int width = 0;
};
inline constexpr NotifyCode<NMHEADER> HDN_ITEMCHANGED{-321};
inline constexpr NotifyCode<NMHEADER> HDN_ITEMCLICK{-322};
inline constexpr NotifyCode<NMHEADER> HDN_DIVIDERDBLCLICK{-325};
/// The user has sized a column.
inline constexpr NotifyCode<NMHEADER> HDN_ENDTRACK{-327};

inline constexpr Request<int(int, const HDITEM&)> HDM_INSERTITEM{0x120A};
inline constexpr Request<void(int)> HDM_DELETEITEM{0x1202};
inline constexpr Request<void(int, const HDITEM&)> HDM_SETITEM{0x120C};
inline constexpr Request<RECT(int)> HDM_GETITEMRECT{0x1207};
inline constexpr Request<int()> HDM_LAYOUT{0x1205};
/// All columns at once. They go on following the header.
inline constexpr Request<std::shared_ptr<const HeaderColumns>()> HDM_GETCOLUMNS{0x12F0};

/// A window of the class, for its owner.
class Header : public CWindow {
  public:
    using CWindow::CWindow;

    /// Returns the column's place.
    int insertItem(int index, const HDITEM& item) const {
        return ask(window_, HDM_INSERTITEM, index, item);
    }
    void deleteItem(int index) const { ask(window_, HDM_DELETEITEM, index); }
    void setItem(int index, const HDITEM& item) const { ask(window_, HDM_SETITEM, index, item); }
    std::shared_ptr<const HeaderColumns> columns() const { return ask(window_, HDM_GETCOLUMNS); }
    /// In the header's client coordinates.
    RECT itemRect(int index) const { return ask(window_, HDM_GETITEMRECT, index); }
    /// Marks the column that the list is sorted by; the marks of the others go.
    void markSorted(int index, bool ascending) const;
    /// How high the header wants to be.
    int wantedHeight() const { return ask(window_, HDM_LAYOUT); }
};

}  // namespace tovan
