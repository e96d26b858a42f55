#pragma once

#include "engine/interfaces/engine_values.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/engine_run.h"

/// Short names for what all copy tasks use of the engine and the framework.
namespace tovan::caddeck {

using Drive = ComPtr<Ostrel::IDriveQv>;
using Disc = ComPtr<Ostrel::IDiscQv>;
using Run = plugin::EngineRun<Ostrel>;
using plugin::createEngineObject;
using plugin::Failure;
using plugin::Outcome;
using plugin::TaskHost;

inline std::u16string pathOf(const Drive& drive) {
    return valueOf(drive, &Ostrel::IDriveQv::get_Path).str();
}

inline MediaLogicalType contentOf(const Disc& disc) {
    return valueOf(disc, &Ostrel::IDiscQv::get_LogicalType);
}

inline MediaPhysicalType mediumIn(const Drive& drive) {
    return valueOf(discIn(drive), &Ostrel::IDiscQv::get_PhysicalType);
}

inline std::u16string describe(const plugin::PluginHost& host, const Drive& drive) {
    BSTR description;
    if (drive) drive->GetDescription(host.language(), &description);
    return description.str();
}

/// The program that holds the drive; nothing when it is available.
inline std::optional<std::u16string> holderOf(const Drive& drive) {
    BSTR program;
    VARIANT_BOOL available = true;
    if (drive) drive->IsAvailable(&program, &available);
    return available ? std::nullopt : std::optional(program.str());
}

}  // namespace tovan::caddeck
