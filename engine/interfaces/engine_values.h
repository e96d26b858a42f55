#pragma once

#include "engine/interfaces/ostrel_lib.h"

/// The engine's properties as values. What cannot be read is zero, false or empty.
namespace tovan {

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

/// None when the drive cannot tell; an empty drive has one that is not valid.
inline ComPtr<Ostrel::IDiscQv> discIn(const ComPtr<Ostrel::IDriveQv>& drive) {
    ComPtr<Ostrel::IDiscQv> disc;
    return drive && SUCCEEDED(drive->get_Disc(DIT_Normal, &disc)) ? disc : nullptr;
}

/// Whether a disc with that content has tracks of sound.
constexpr bool hasAudio(MediaLogicalType content) {
    return content == MLT_Audio || content == MLT_CDExtra || content == MLT_MixedMode;
}
inline bool hasAudio(const ComPtr<Ostrel::IDiscQv>& disc) {
    return isSet(disc, &Ostrel::IDiscQv::get_Valid) &&
           hasAudio(valueOf(disc, &Ostrel::IDiscQv::get_LogicalType));
}

}  // namespace tovan
