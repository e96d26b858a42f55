#pragma once

#include <optional>

#include "platform/controls/control.h"
#include "platform/controls/list_items.h"
#include "platform/controls/request.h"
#include "platform/window/window_object.h"

/// What list boxes and combo boxes have in common: they are asked for their items in the same way,
/// only by other numbers.
namespace tovan {

struct ItemRequests {
    Request<int(std::u16string_view)> add;
    Request<int(int, std::u16string_view)> insert;
    Request<int(int)> remove;
    Request<void()> clear;
    Request<int()> count;
    Request<std::optional<std::u16string>(int)> text;
    Request<int(int, std::u16string_view)> find;
    Request<std::optional<LPARAM>(int)> data;
    Request<bool(int, LPARAM)> setData;
    Request<int()> selected;
    Request<bool(int)> select;
    Request<LONG(int)> height;
    Request<void(int, LONG)> setHeight;
};

/// A window of such a class, for its owner. Places count from 0; -1 is none, or the end.
template <const ItemRequests& requests>
class ItemWindow : public CWindow {
  public:
    using CWindow::CWindow;

    /// Returns the item's place.
    int addString(std::u16string_view text) const { return ask(window_, requests.add, text); }
    int insertString(int index, std::u16string_view text) const {
        return ask(window_, requests.insert, index, text);
    }
    /// Returns how many are left, or -1 if there was none.
    int deleteString(int index) const { return ask(window_, requests.remove, index); }
    void resetContent() const { ask(window_, requests.clear); }
    int count() const { return ask(window_, requests.count); }
    /// Nothing for a place without an item.
    std::optional<std::u16string> text(int index) const {
        return ask(window_, requests.text, index);
    }
    /// The next item after `after`, going round, that begins with the text, whatever its case.
    int findString(int after, std::u16string_view beginning) const {
        return ask(window_, requests.find, after, beginning);
    }
    /// Anything that the owner keeps with an item.
    std::optional<LPARAM> itemData(int index) const { return ask(window_, requests.data, index); }
    bool setItemData(int index, LPARAM data) const {
        return ask(window_, requests.setData, index, data);
    }
    int selected() const { return ask(window_, requests.selected); }
    /// Tells the parent nothing. False when there is no such item, and none is selected then.
    bool select(int index) const { return ask(window_, requests.select, index); }
};

/// Keeps the items of a control and answers for them.
template <class Base>
class ItemControl : public Base {
  public:
    using Base::Base;

  protected:
    static MessageMap itemMessages(const ItemRequests& requests, const MessageMap& rest) {
        return {{
                    onRequest(requests.add, &ItemControl::addItem),
                    onRequest(requests.insert, &ItemControl::insertItem),
                    onRequest(requests.remove, &ItemControl::removeItem),
                    onRequest(requests.clear, &ItemControl::clearItems),
                    onRequest(requests.count, &ItemControl::itemCount),
                    onRequest(requests.text, &ItemControl::itemText),
                    onRequest(requests.find, &ItemControl::findItem),
                    onRequest(requests.data, &ItemControl::itemData),
                    onRequest(requests.setData, &ItemControl::setItemData),
                    onRequest(requests.selected, &ItemControl::selected),
                    onRequest(requests.select, &ItemControl::select),
                    on<WM_DESTROY>(&ItemControl::ended),
                },
                rest};
    }

    const ListItems& items() const { return items_; }
    ListItems& items() { return items_; }
    int selected() const { return items_.selected(); }
    bool select(int index) {
        const int before = selected();
        const bool found = items_.select(index);
        if (selected() != before) selectionChanged();
        return found;
    }

    virtual bool sorted() const = 0;
    virtual bool ownerDraws() const = 0;
    /// One of OwnerDrawType.
    virtual UINT kind() const = 0;
    /// There are more items, or fewer, or others.
    virtual void itemsChanged() = 0;
    virtual void selectionChanged() = 0;

  private:
    int addItem(std::u16string_view text) { return told(items_.add(text, sorted())); }
    int insertItem(int index, std::u16string_view text) { return told(items_.insert(index, text)); }
    int told(int index) {
        itemsChanged();
        return index;
    }
    int removeItem(int index) {
        if (!items_.has(index)) return -1;
        letOwnerDelete(index);
        items_.remove(index);
        return told(itemCount());
    }
    void clearItems() {
        ended();
        items_.clear();
        itemsChanged();
    }
    Answer ended() {
        for (int i = itemCount() - 1; i >= 0; --i) letOwnerDelete(i);
        return passOn();
    }
    int itemCount() const { return items_.count(); }
    std::optional<std::u16string> itemText(int index) const {
        return items_.has(index) ? std::optional(items_[index].text) : std::nullopt;
    }
    int findItem(int after, std::u16string_view beginning) const {
        return items_.find(after, beginning);
    }
    std::optional<LPARAM> itemData(int index) const {
        return items_.has(index) ? std::optional(items_[index].data) : std::nullopt;
    }
    bool setItemData(int index, LPARAM data) {
        if (!items_.has(index)) return false;
        items_[index].data = data;
        return true;
    }
    /// An owner that draws items may keep something for each of them.
    void letOwnerDelete(int index) {
        if (!ownerDraws()) return;
        DELETEITEMSTRUCT item{.type = kind(), .item = index, .data = items_[index].data};
        this->askOwner(item);
    }

    ListItems items_;
};

}  // namespace tovan
