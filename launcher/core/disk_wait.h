#pragma once

#include "platform/dialogs/disk_wait.h"

namespace tovan::launcher {

/// `file` is what is waited for, where that is not plain from what was just clicked.
DiskWaitBox diskWaitBox(std::u16string_view file = {});

/// In the launcher's words:
///
///     const auto exists = awaitDisk([path] { return FileExists(path); });
///     if (!exists) return;  // the user did not want to wait
template <class Question>
auto awaitDisk(Question question, std::u16string_view file = {}) {
    return tovan::awaitDisk(std::move(question), [=] { return diskWaitBox(file); });
}

inline std::optional<DWORD> awaitSaving(Saving save, std::u16string_view file) {
    return tovan::awaitSaving(std::move(save), [=] { return diskWaitBox(file); });
}

}  // namespace tovan::launcher
