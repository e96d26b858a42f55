#pragma once

#include <string>
#include <vector>

#include "engine/interfaces/engine_values.h"

namespace tovan::launcher {

/// By the engine's numbers.
inline std::vector<std::u16string> drivePaths(const ComPtr<Ostrel::IEngineQv>& engine) {
    std::vector<std::u16string> paths;
    for (LONG i = 0; i < valueOf(engine, &Ostrel::IEngineQv::get_DriveCount); ++i) {
        paths.push_back(valueOf(findDrive(*engine, i), &Ostrel::IDriveQv::get_Path).str());
    }
    return paths;
}

/// What people call the drive at that path.
inline std::u16string driveName(const ComPtr<Ostrel::IEngineQv>& engine,
                                const std::u16string& path) {
    return valueOf(findDrive(*engine, path), &Ostrel::IDriveQv::get_Description).str();
}

}  // namespace tovan::launcher
