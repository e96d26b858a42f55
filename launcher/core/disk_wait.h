#pragma once

#include "platform/dialogs/disk_wait.h"

namespace tovan::launcher {

DiskWaitBox diskWaitBox();

/// In the launcher's words:
///
///     const auto exists = awaitDisk([path] { return FileExists(path); });
///     if (!exists) return;  // the user did not want to wait
template <class Question>
auto awaitDisk(Question question) {
    return tovan::awaitDisk(std::move(question), diskWaitBox);
}

inline std::optional<DWORD> awaitSaving(Saving save) {
    return tovan::awaitSaving(std::move(save), diskWaitBox);
}

}  // namespace tovan::launcher
