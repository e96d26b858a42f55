/*
 * Keeps a tree in which each item owns its children, and beside it a map from handle numbers to
 * items. insert and erase change both together, so a handle finds its item just as long as the
 * item exists. openItems flattens the expanded part into a list of rows.
 */
#include "platform/controls/internal/tree_items.h"

#include <algorithm>

namespace tovan {

namespace {

// Needs an item with a parent, so not the root. It searches the siblings one by one.
auto placeOf(const TreeItem& item) {
    return std::ranges::find_if(item.parent->children,
                                [&](const auto& each) { return each.get() == &item; });
}

void collect(const TreeItem& parent, std::vector<TreeItem*>& items) {
    // A closed item hides its whole branch. Items inside keep their own expanded flag and come
    // back as they were.
    if (!parent.expanded) return;
    for (const auto& child : parent.children) {
        items.push_back(child.get());
        collect(*child, items);
    }
}

}  // namespace

int TreeItem::depth() const {
    // The invisible root counts as one step, so an item directly below it gets 0.
    int depth = -1;
    for (const TreeItem* outer = parent; outer; outer = outer->parent) ++depth;
    return depth;
}

TreeItem* TreeItem::next() const {
    const auto behind = std::next(placeOf(*this));
    return behind == parent->children.end() ? nullptr : behind->get();
}

bool TreeItem::isIn(const TreeItem& other) const {
    for (const TreeItem* outer = parent; outer; outer = outer->parent) {
        if (outer == &other) return true;
    }
    return false;
}

TreeItem* TreeItems::find(HTREEITEM item) {
    if (item == TVI_ROOT) return &root_;
    const auto found = byNumber_.find(item.number());
    return found == byNumber_.end() ? nullptr : found->second;
}

TreeItem& TreeItems::insert(TreeItem& parent, const TVITEM& item) {
    auto fresh = std::make_unique<TreeItem>();
    // Numbers only count up and are not given out again after an erase, so an old handle does not
    // meet a new item.
    fresh->handle = HTREEITEM(++lastNumber_);
    fresh->parent = &parent;
    fresh->text = item.text;
    fresh->param = item.param;
    fresh->image = item.image;
    fresh->selectedImage = item.selectedImage.value_or(item.image);
    // The plain pointer stays valid when the list of children grows, as only the owning pointers
    // move.
    byNumber_[lastNumber_] = fresh.get();
    return *parent.children.emplace_back(std::move(fresh));
}

void TreeItems::erase(TreeItem& item) {
    // Has to come first, since it walks through the branch that is destroyed next.
    forget(item);
    if (item.parent) {
        item.parent->children.erase(placeOf(item));
    } else {
        // The root itself stays and only loses its children.
        item.children.clear();
    }
}

void TreeItems::forget(const TreeItem& item) {
    byNumber_.erase(item.handle.number());
    for (const auto& child : item.children) forget(*child);
}

std::vector<TreeItem*> TreeItems::openItems() {
    std::vector<TreeItem*> items;
    collect(root_, items);
    return items;
}

}  // namespace tovan
