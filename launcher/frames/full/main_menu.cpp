/*
 * Completes a loaded menu with tasks, tools, drives and recent projects, and translates a chosen
 * command back into what it stands for. Each kind numbers its items from its own first command,
 * and the lookups rely on the same numbers. Tasks and tools are fixed at construction, while
 * drives and recent projects can be replaced at any time. A popup is edited through the Menu that
 * popupAt() returns and needs no writing back.
 */
#include "launcher/frames/full/main_menu.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/drawing/dc.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {

namespace {

constexpr int kFirstToolPosition = 2;
constexpr int kRecentPathWidth = 200;

MenuItem item(int command, std::u16string text) {
    return {.id = static_cast<UINT>(command), .text = std::move(text)};
}

// Doubles each ampersand, as a single one would underline the next letter: "R&B" becomes "R&&B".
std::u16string withoutMnemonic(std::u16string_view name) {
    std::u16string text;
    for (const char16_t c : name) text.append(c == u'&' ? 2 : 1, c);
    return text;
}

std::u16string recentText(int number, std::u16string_view path) {
    MemoryDC dc(SIZE{1, 1});
    // Number 3 gives "&3 " and number 10 gives "1&0 ", so that the tenth is reached by the key 0
    // and not by the 1 of the first.
    return (number == 10 ? u"1&0 " : format(u"&%i ", number)) +
           withoutMnemonic(dc.PathCompactPath(shownPath(path), kRecentPathWidth));
}

std::optional<std::u16string> pathAt(const std::vector<std::u16string>& paths, int index) {
    // A command of another kind ends here too: 12001 asked as a recent project gives the index
    // -1000.
    if (index < 0 || index >= std::ssize(paths)) return std::nullopt;
    return paths[static_cast<std::size_t>(index)];
}

/// What was removed may leave separators with nothing to separate.
void tidySeparators(const Menu& menu) {
    // Goes from the end, so that a removal does not shift what is still to be visited, and reads
    // the items anew each time. In "A, -, -" the last separator goes first; then the other one is
    // last and goes as well.
    for (auto at = std::ssize(menu.items()) - 1; at >= 0; --at) {
        const std::span<const MenuItem> rest = menu.items().subspan(static_cast<std::size_t>(at));
        if (rest[0].separator && (at == 0 || rest.size() == 1 || rest[1].separator)) {
            menu.removeAt(static_cast<int>(at));
        }
    }
}

}  // namespace

MainMenu::MainMenu(Menu menu, std::span<const Category> categories, const Features& features)
    : menu_(std::move(menu)) {
    addTasks(categories);
    addTools(categories);
    if (!features.discLookup) menu_.remove(menu::kDiscLookupSite);
    if (!features.webLinks) removeWebLinks();
    if (!features.mediaLibrary) menu_.remove(menu::kMediaLibrary);
    // Comes after all the removals above, which may leave stray separators.
    for (const MenuItem& each : menu_.items()) tidySeparators(each.popup);
}

void MainMenu::addTasks(std::span<const Category> categories) {
    const Menu all = Menu::create();
    int command = kFirstTask;
    for (const Category& category : categories) {
        const Menu popup = Menu::create();
        for (const Task& task : category.tasks) {
            // A task that is left out uses up no number, so the commands run on without gaps
            // across the categories.
            if (task.menuText.empty()) continue;
            tasks_[command] = task.id;
            popup.append(item(command++, task.menuText));
        }
        if (!popup.items().empty()) all.append({.text = category.text, .popup = popup});
    }
    if (all.items().empty()) {
        menu_.remove(menu::kNewProject);
    } else if (MenuItem* placeholder = menu_.find(menu::kNewProject)) {
        placeholder->popup = all;
    }
}

void MainMenu::addTools(std::span<const Category> categories) {
    const Menu tools = menu_.popupAt(menu::kToolsPosition);
    int count = 0;
    for (const Category& category : categories) {
        for (const Task& task : category.tasks) {
            if (task.toolText.empty()) continue;
            tasks_[kFirstTool + count] = task.id;
            // Counting up the position keeps the tools in the order of their tasks; the separator
            // then goes below the last one.
            tools.insert(kFirstToolPosition + count, item(kFirstTool + count, task.toolText));
            ++count;
        }
    }
    if (count > 0) tools.insert(kFirstToolPosition + count, {.separator = true});
}

void MainMenu::removeWebLinks() {
    menu_.remove(menu::kSupportFolder);
    const Menu help = menu_.popupAt(menu::kHelpPosition);
    const auto items = help.items();
    // The first item of the help menu that has a popup is taken to be the links.
    const auto links =
        std::ranges::find_if(items, [](const MenuItem& each) { return bool(each.popup); });
    if (links != items.end()) help.removeAt(static_cast<int>(links - items.begin()));
}

void MainMenu::setDrives(const std::vector<Drive>& drives) {
    drives_.clear();
    const Menu popup = Menu::create();
    for (int command = kFirstDrive; const auto& [path, name] : drives) {
        drives_.push_back(path);
        if (!path.empty()) popup.append(item(command, withoutMnemonic(name)));
        // Counts drives without a path too, so that the number stays the index in drives_: if the
        // first of two has none, the second is still 12001.
        ++command;
    }
    MenuItem* eject = menu_.find(menu::kEject);
    if (!eject) return;
    eject->enabled = !popup.items().empty();
    eject->popup = eject->enabled ? popup : Menu();
}

void MainMenu::setRecentProjects(std::vector<std::u16string> paths) {
    const Menu file = menu_.popupAt(menu::kFilePosition);
    // The separator has the number after the last project's.
    for (int i = 0; i <= std::ssize(recent_); ++i) file.remove(static_cast<UINT>(kFirstRecent + i));
    // Only now, since the loop above needs the old count to find the old items.
    recent_ = std::move(paths);
    if (recent_.empty() || file.items().empty()) return;

    const auto count = static_cast<int>(recent_.size());
    const auto aboveExit = static_cast<int>(file.items().size()) - 1;
    // Gets an id, unlike other separators, so that the next call can remove it.
    file.insert(aboveExit, {.id = static_cast<UINT>(kFirstRecent + count), .separator = true});
    for (int i = 0; const std::u16string& path : recent_) {
        // Every project goes in at the same place and pushes the earlier ones down. Of three, the
        // last has i = 2, gets the number 3 - 2 = 1 and ends up on top.
        file.insert(aboveExit, item(kFirstRecent + i, recentText(count - i, path)));
        ++i;
    }
}

void MainMenu::setCategoryMode(bool showsCategories) {
    if (MenuItem* toggle = menu_.find(menu::kToggleCategoryMode)) {
        toggle->text =
            LoadResString(showsCategories ? text::kMenuViewShowPane : text::kMenuViewHidePane);
    }
}

void MainMenu::enable(int command, bool enabled) {
    if (MenuItem* found = menu_.find(static_cast<UINT>(command))) found->enabled = enabled;
}

std::optional<GUID> MainMenu::task(int command) const {
    const auto found = tasks_.find(command);
    return found == tasks_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<std::u16string> MainMenu::drive(int command) const {
    return pathAt(drives_, command - kFirstDrive);
}

std::optional<std::u16string> MainMenu::recentProject(int command) const {
    return pathAt(recent_, command - kFirstRecent);
}

}  // namespace tovan::launcher
