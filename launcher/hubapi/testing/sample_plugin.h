#pragma once

#include <string>
#include <vector>

#include "platform/base/guid.h"

/// What tests know of the plug-ins in "sample_plugin.dll" and "unwilling_plugins.dll".
namespace tovan::sample {

/// The entry "journal" of either library: what its plug-ins were told, and what they found.
using Journal = std::vector<std::u16string>;

inline constexpr GUID kSamplePlugin = "{5A3F0001-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;
inline constexpr GUID kDecliningPlugin = "{5A3F0002-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;
inline constexpr GUID kThrowingPlugin = "{5A3F0003-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;

/// Their windows are "burnTask" and "backupTask".
inline constexpr GUID kBurnTask = "{5A3F0011-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;
inline constexpr GUID kBackupTask = "{5A3F0012-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;

/// The command of "finish.btn", which ends a run.
inline constexpr int kFinish = 2001;
inline constexpr int kOptionsDialog = 300;

}  // namespace tovan::sample
