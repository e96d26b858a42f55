#pragma once

#include <string>
#include <vector>

#include "engine/interfaces/ostrel_lib.h"

/// The engine's properties as values. What cannot be read is zero, false or empty.
namespace tovan::launcher {

template <class Object, class Owner, class Value>
Value valueOf(const ComPtr<Object>& object, HRESULT (Owner::*getter)(Value*)) {
    Value value{};
    return object && SUCCEEDED((object.get()->*getter)(&value)) ? value : Value{};
}

template <class Object, class Owner>
bool isSet(const ComPtr<Object>& object, HRESULT (Owner::*getter)(VARIANT_BOOL*)) {
    return valueOf(object, getter);
}

/// By its number or its path; none when the engine has no such drive.
inline ComPtr<Ostrel::IDriveQv> findDrive(Ostrel::IEngineQv& engine, const VARIANT& which) {
    ComPtr<Ostrel::IDriveQv> drive;
    return SUCCEEDED(engine.get_Drive(which, &drive)) ? drive : nullptr;
}

/// By the engine's numbers.
inline std::vector<std::u16string> drivePaths(const ComPtr<Ostrel::IEngineQv>& engine) {
    std::vector<std::u16string> paths;
    for (LONG i = 0; i < valueOf(engine, &Ostrel::IEngineQv::get_DriveCount); ++i) {
        paths.push_back(valueOf(findDrive(*engine, i), &Ostrel::IDriveQv::get_Path).str());
    }
    return paths;
}

}  // namespace tovan::launcher
