#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/guid.h"

namespace tovan::launcher {

/// What a command line asks of the program.
struct StartRequest {
    /// All but the first need no window, and end the run.
    enum class Command {
        launch,
        nothing,
        registerTypeLibrary,
        unregisterTypeLibrary,
        updateTutorial
    };

    Command command = Command::launch;
    std::optional<GUID> taskId;
    std::u16string taskName;
    std::u16string file;
    std::optional<int> scheduleId;
    std::u16string linkTag;

    friend bool operator==(const StartRequest&, const StartRequest&) = default;
};

/// Takes the line without the program. Of several switches only one counts: "UnregTypeLib",
/// "RegTypeLib", "Launch", a file, "Sched", "UpdateTutorial" or "HomePage", in this order.
StartRequest ParseCommandLine(std::u16string_view commandLine);

}  // namespace tovan::launcher
