#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/time.h"

namespace tovan::launcher {

/// The name of a schedule's work item: "VoRidIdez 3 1 {GUID} 0~0".
struct WorkItemName {
    LONG id = 0;
    LONG triggerOptions = 0;
    /// The GUID of the task.
    std::u16string componentId;
    /// The run that was next when the launcher last closed; 0 for none.
    FILETIME recordedTime = 0;

    friend bool operator==(const WorkItemName&, const WorkItemName&) = default;
};

std::u16string FormatWorkItemName(const WorkItemName& name);
/// Nothing for the work items of other programs.
std::optional<WorkItemName> ParseWorkItemName(std::u16string_view text);

}  // namespace tovan::launcher
