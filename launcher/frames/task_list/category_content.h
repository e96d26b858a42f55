#pragma once

#include "launcher/hubcontrols/hub_category.h"

namespace tovan::launcher {

struct CategoryTasks;

/// What the task list and the pop-up show of a category.
CategoryContent contentOf(const CategoryTasks& category);

}  // namespace tovan::launcher
