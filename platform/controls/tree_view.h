#pragma once

#include <optional>
#include <string>

#include "platform/controls/control_styles.h"
#include "platform/controls/request.h"
#include "platform/drawing/image_list.h"
#include "platform/window/window_object.h"

/// The class "SysTreeView32": items below items, which open and close.
namespace tovan {

struct TreeItem;
using HTREEITEM = Handle<TreeItem>;

/// Stands for the invisible item that all others are in.
inline constexpr HTREEITEM TVI_ROOT{};

struct TVITEM {
    std::u16string_view text;
    LPARAM param = 0;
    int image = 0;
    /// While the item is selected; the same as the other one when it is left out.
    std::optional<int> selectedImage = std::nullopt;
};

struct NMTREEVIEW : NMHDR {
    HTREEITEM oldItem;
    LPARAM oldParam = 0;
    HTREEITEM newItem;
    LPARAM newParam = 0;
};
inline constexpr NotifyCode<NMTREEVIEW> TVN_SELCHANGED{-451};

/// Items that an item leads to.
enum class TreeStep { firstChild, next };
enum class TreeColor { text, ground, lines };

inline constexpr Request<HTREEITEM(HTREEITEM, const TVITEM&)> TVM_INSERTITEM{0x1132};
inline constexpr Request<void(HTREEITEM)> TVM_DELETEITEM{0x1101};
inline constexpr Request<void(HTREEITEM, bool)> TVM_EXPAND{0x1102};
inline constexpr Request<RECT(HTREEITEM)> TVM_GETITEMRECT{0x1104};
inline constexpr Request<void(int)> TVM_SETINDENT{0x1107};
inline constexpr Request<void(const ImageList&)> TVM_SETIMAGELIST{0x1109};
inline constexpr Request<HTREEITEM(HTREEITEM, TreeStep)> TVM_GETNEXTITEM{0x110A};
inline constexpr Request<HTREEITEM()> TVM_GETSELECTION{0x11F0};
inline constexpr Request<void(HTREEITEM)> TVM_SELECTITEM{0x110B};
inline constexpr Request<void(HTREEITEM)> TVM_SETDROPTARGET{0x11F1};
inline constexpr Request<HTREEITEM(POINT)> TVM_HITTEST{0x1111};
inline constexpr Request<void(HTREEITEM)> TVM_ENSUREVISIBLE{0x1114};
inline constexpr Request<void(int)> TVM_SETITEMHEIGHT{0x111B};
inline constexpr Request<void(TreeColor, COLORREF)> TVM_SETCOLOR{0x111D};
inline constexpr Request<std::u16string(HTREEITEM)> TVM_GETITEMTEXT{0x11F2};
inline constexpr Request<LPARAM(HTREEITEM)> TVM_GETITEMPARAM{0x11F3};

/// A window of the class, for its owner. An item that does not exist is none, and asking about it
/// gives an empty answer.
class TreeView : public CWindow {
  public:
    using CWindow::CWindow;

    // Items
    /// Behind the last one in the same parent.
    HTREEITEM insertItem(HTREEITEM parent, const TVITEM& item) const {
        return ask(window_, TVM_INSERTITEM, parent, item);
    }
    /// With all that is in it; TVI_ROOT empties the tree.
    void deleteItem(HTREEITEM item) const { ask(window_, TVM_DELETEITEM, item); }
    std::u16string itemText(HTREEITEM item) const { return ask(window_, TVM_GETITEMTEXT, item); }
    LPARAM itemParam(HTREEITEM item) const { return ask(window_, TVM_GETITEMPARAM, item); }
    HTREEITEM firstChild(HTREEITEM parent = TVI_ROOT) const {
        return ask(window_, TVM_GETNEXTITEM, parent, TreeStep::firstChild);
    }
    HTREEITEM nextSibling(HTREEITEM item) const {
        return ask(window_, TVM_GETNEXTITEM, item, TreeStep::next);
    }

    // States
    void expand(HTREEITEM item, bool expand = true) const {
        ask(window_, TVM_EXPAND, item, expand);
    }
    HTREEITEM selection() const { return ask(window_, TVM_GETSELECTION); }
    /// Opens what the item is in.
    void select(HTREEITEM item) const { ask(window_, TVM_SELECTITEM, item); }
    /// Marks where something would be dropped.
    void setDropTarget(HTREEITEM item) const { ask(window_, TVM_SETDROPTARGET, item); }
    void ensureVisible(HTREEITEM item) const { ask(window_, TVM_ENSUREVISIBLE, item); }

    // Places, in client coordinates
    HTREEITEM hitTest(POINT point) const { return ask(window_, TVM_HITTEST, point); }
    /// Empty while the item is in a closed one.
    RECT itemRect(HTREEITEM item) const { return ask(window_, TVM_GETITEMRECT, item); }

    // Look
    void setImageList(const ImageList& images) const { ask(window_, TVM_SETIMAGELIST, images); }
    /// 0 lets the font and the images decide.
    void setItemHeight(int height) const { ask(window_, TVM_SETITEMHEIGHT, height); }
    /// How much further right the items in an item begin; there is a least measure.
    void setIndent(int indent) const { ask(window_, TVM_SETINDENT, indent); }
    void setColor(TreeColor which, COLORREF color) const {
        ask(window_, TVM_SETCOLOR, which, color);
    }
};

}  // namespace tovan
