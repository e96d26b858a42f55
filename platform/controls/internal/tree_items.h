#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/controls/tree_view.h"

namespace tovan {

struct TreeItem {
    HTREEITEM handle;
    TreeItem* parent = nullptr;
    std::vector<std::unique_ptr<TreeItem>> children;
    std::u16string text;
    LPARAM param = 0;
    int image = 0;
    int selectedImage = 0;
    bool expanded = false;

    /// 0 for an item that is in no other.
    int depth() const;
    TreeItem* next() const;
    bool isIn(const TreeItem& other) const;
};

/// What a tree view holds.
class TreeItems {
  public:
    /// The invisible item for TVI_ROOT; null for one that does not exist.
    TreeItem* find(HTREEITEM item);

    TreeItem& insert(TreeItem& parent, const TVITEM& item);
    void erase(TreeItem& item);
    /// The items that can be seen by scrolling, from top to bottom.
    std::vector<TreeItem*> openItems();

  private:
    void forget(const TreeItem& item);

    TreeItem root_{.expanded = true};
    std::unordered_map<std::int32_t, TreeItem*> byNumber_;
    std::int32_t lastNumber_ = 0;
};

}  // namespace tovan
