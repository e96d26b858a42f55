/*
 * Keeps how a client wants its discs written, and converts between its units and those of
 * WriteSettings. Setters change only the stored settings; writeSettings() completes a copy of them
 * for a run, so nothing of one run's mode stays for the next.
 */
#include "engine/tasks/record_settings_qv.h"

#include <algorithm>

#include "engine/objects/drive_qv.h"
#include "engine/objects/engine_qv.h"

namespace tovan::engine {
namespace {

/// Clients have two numbers for "as fast as possible".
HRESULT setSpeed(std::int32_t& into, LONG speed, LONG unit = 1) {
    // Full speed is a mark and must not be multiplied, or giveSpeed() would not know it again. A
    // CD speed of 16 is kept as 1600.
    into = speed == 0 || speed == recorder::kFullSpeed ? recorder::kFullSpeed : speed * unit;
    return S_OK;
}

// Whoever set 0 reads back kFullSpeed; a kept 1600 with unit 100 gives 16.
HRESULT giveSpeed(LONG* speed, std::int32_t from, LONG unit = 1) {
    *speed = from == recorder::kFullSpeed ? from : from / unit;
    return S_OK;
}

/// Speeds of CDs are whole multiples here.
constexpr LONG kCdUnit = 100;

}  // namespace

HRESULT RecordSettingsQv::put_SpeedCD(LONG speed) {
    return setSpeed(settings_.speedOfCd, speed, kCdUnit);
}
HRESULT RecordSettingsQv::get_SpeedCD(LONG* speed) {
    return giveSpeed(speed, settings_.speedOfCd, kCdUnit);
}
HRESULT RecordSettingsQv::put_SpeedDVD(LONG speed) {
    return setSpeed(settings_.speedOfDvd, speed);
}
HRESULT RecordSettingsQv::get_SpeedDVD(LONG* speed) {
    return giveSpeed(speed, settings_.speedOfDvd);
}
HRESULT RecordSettingsQv::put_SpeedBD(LONG speed) {
    return setSpeed(settings_.speedOfBluRay, speed);
}
HRESULT RecordSettingsQv::get_SpeedBD(LONG* speed) {
    return giveSpeed(speed, settings_.speedOfBluRay);
}
HRESULT RecordSettingsQv::put_SpeedHD(LONG speed) {
    return setSpeed(settings_.speedOfHdDvd, speed);
}
HRESULT RecordSettingsQv::get_SpeedHD(LONG* speed) {
    return giveSpeed(speed, settings_.speedOfHdDvd);
}

HRESULT RecordSettingsQv::put_Burnproof(VARIANT_BOOL enable) {
    settings_.survivesUnderruns = enable;
    return S_OK;
}
HRESULT RecordSettingsQv::put_CacheSize(LONG units) {
    constexpr LONG kBytesOfUnit = 38'400;
    constexpr LONG kMostUnits = 2048;
    // Clamped before it is multiplied, so the product cannot overflow: at most 2048 * 38,400 =
    // 78,643,200 bytes. Negative numbers give 0.
    settings_.fifoBytes =
        static_cast<std::uint32_t>(std::clamp(units, 0, kMostUnits) * kBytesOfUnit);
    return S_OK;
}
HRESULT RecordSettingsQv::put_EnableBDFastWrite(VARIANT_BOOL enable) {
    settings_.fastBluRay = enable;
    return S_OK;
}

WriteSettings RecordSettingsQv::writeSettings(RecordModeType mode) const {
    WriteSettings settings = settings_;
    // The flag asks for an open disc, so a mode without it closes the disc.
    settings.closesDisc = !(mode & RMT_OpenDisc);
    settings.trackAtOnce = mode & RMT_TrackAtOnce;
    // Belongs to the whole process and is asked for at each call, so a later change counts for the
    // next one.
    settings.overburn = EngineQv::ofProcess()->overburn();
    return settings;
}

}  // namespace tovan::engine
