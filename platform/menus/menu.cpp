#include "platform/menus/menu.h"

#include <algorithm>
#include <vector>

#include "platform/resources/resources.h"

namespace tovan {

class MenuData final : public Numbered<MenuData> {
  public:
    std::vector<MenuItem> items;
};

template class Counted<MenuData>;

namespace {

MenuItem makeItem(const MenuItemTemplate& description) {
    using Kind = MenuItemTemplate::Kind;
    MenuItem item{.id = description.id,
                  .text = description.text,
                  .separator = description.kind == Kind::separator,
                  .enabled = !description.grayed,
                  .checked = description.checked};
    if (description.kind == Kind::popup) {
        item.popup = Menu::create();
        for (const MenuItemTemplate& each : description.items) item.popup.append(makeItem(each));
    }
    return item;
}

}  // namespace

Menu Menu::create() {
    return Menu(std::make_shared<MenuData>());
}

Menu Menu::load(HMODULE library, UINT id) {
    const MenuTemplate* description = findMenu(library, id);
    if (!description) return {};
    const Menu menu = create();
    for (const MenuItemTemplate& each : *description) menu.append(makeItem(each));
    return menu;
}

std::span<MenuItem> Menu::items() const {
    return data_ ? std::span(data_->items) : std::span<MenuItem>();
}

MenuItem* Menu::find(UINT id) const {
    for (MenuItem& item : items()) {
        if (item.id == id) return &item;
        if (MenuItem* below = item.popup.find(id)) return below;
    }
    return nullptr;
}

Menu Menu::popupAt(int position) const {
    const auto at = static_cast<std::size_t>(position);
    return at < items().size() ? items()[at].popup : Menu();
}

void Menu::insert(int position, MenuItem item) const {
    if (!data_) return;
    auto& all = data_->items;
    all.insert(all.begin() + std::clamp(position, 0, static_cast<int>(all.size())),
               std::move(item));
}

void Menu::append(MenuItem item) const {
    insert(static_cast<int>(items().size()), std::move(item));
}

void Menu::removeAt(int position) const {
    if (static_cast<std::size_t>(position) >= items().size()) return;
    data_->items.erase(data_->items.begin() + position);
}

bool Menu::remove(UINT id) const {
    for (const MenuItem& item : items()) {
        if (item.id == id) {
            removeAt(static_cast<int>(&item - items().data()));
            return true;
        }
        if (item.popup.remove(id)) return true;
    }
    return false;
}

}  // namespace tovan
