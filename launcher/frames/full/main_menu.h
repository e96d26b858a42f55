#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/guid.h"
#include "platform/menus/menu.h"

namespace tovan::launcher {

/// The menu of the language library, completed by what only the running program knows: tasks,
/// drives and recent projects.
class MainMenu {
  public:
    // The commands of the items that are added.
    static constexpr int kFirstTask = 10000;
    static constexpr int kFirstTool = 11000;
    static constexpr int kFirstDrive = 12000;
    static constexpr int kFirstRecent = 13000;

    /// An empty text makes no item.
    struct Task {
        GUID id;
        std::u16string menuText;
        std::u16string toolText;
    };
    struct Category {
        std::u16string text;
        std::vector<Task> tasks;
    };
    /// One without a path makes no item.
    struct Drive {
        std::u16string path;
        std::u16string name;
    };
    /// What the product has. The items of the rest are removed.
    struct Features {
        bool webLinks = false;
        bool discLookup = false;
        bool mediaLibrary = false;
    };

    MainMenu(Menu menu, std::span<const Category> categories, const Features& features);

    /// In the engine's order.
    void setDrives(const std::vector<Drive>& drives);
    /// The oldest first.
    void setRecentProjects(std::vector<std::u16string> paths);
    /// Of the item that switches between the task list and the category list.
    void setCategoryMode(bool showsCategories);
    void enable(int command, bool enabled);

    std::optional<GUID> task(int command) const;
    std::optional<std::u16string> drive(int command) const;
    std::optional<std::u16string> recentProject(int command) const;

  private:
    void addTasks(std::span<const Category> categories);
    void addTools(std::span<const Category> categories);
    void removeWebLinks();

    Menu menu_;
    std::map<int, GUID> tasks_;
    std::vector<std::u16string> drives_;
    std::vector<std::u16string> recent_;
};

}  // namespace tovan::launcher
