/*
 * Keeps the write speeds picked for each drive and kind of disc in a map until store() writes them
 * to the Config, and turns speeds into text and wishes into speeds on offer. The kind of disc
 * selects the Config's getter and setter.
 */
#include "launcher/dialogs/options/record_speeds.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "platform/base/format.h"
#include "platform/base/locale.h"

namespace tovan::launcher {
namespace {

struct Preference {
    int (Config::*get)(Config::TextView) const;
    void (Config::*set)(Config::TextView, int);
};

const std::map<DisplayMediaSpeedsType, Preference> kPreferences{
    {DST_CD, {&Config::GetCDSpeed, &Config::SetDriveCDSpeed}},
    {DST_DVD, {&Config::GetDVDSpeed, &Config::SetDriveDVDSpeed}},
    {DST_BD, {&Config::GetDriveBDSpeed, &Config::SetDriveBDSpeed}},
    {DST_HD, {&Config::GetDriveHDSpeed, &Config::SetDriveHDSpeed}},
};

}  // namespace

std::u16string speedText(DisplayMediaSpeedsType kind, LONG speed) {
    if (kind == DST_CD) return format(u"%dx", speed);
    // Rounding comes before the split into digits, so 1596 becomes 160 tenths and reads 16.0x.
    const LONG tenths = (speed + 5) / 10;
    return format(u"%d%s%dx", tenths / 10, decimalSeparator(), tenths % 10);
}

LONG offeredSpeed(std::span<const LONG> offered, LONG wished) {
    if (wished == 0 || wished == Config::kSpeedNotSet || offered.empty()) return 0;
    // The list runs from fast to slow, so the first match is the fastest allowed: of 52, 48, 40
    // and 32, a wish of 44 gets 40.
    const auto slowEnough =
        std::ranges::find_if(offered, [&](LONG each) { return each <= wished; });
    return slowEnough != offered.end() ? *slowEnough : offered.back();
}

LONG RecordSpeeds::get(const std::u16string& drive, DisplayMediaSpeedsType kind) {
    const LONG stored = (config_.*kPreferences.at(kind).get)(drive);
    // An entry already there wins over the stored value. A new one is from now on covered by
    // resetToFastest() and store().
    return speeds_.try_emplace({drive, kind}, stored).first->second;
}

void RecordSpeeds::set(const std::u16string& drive, DisplayMediaSpeedsType kind, LONG speed) {
    speeds_[{drive, kind}] = speed;
}

void RecordSpeeds::resetToFastest() {
    for (auto& [key, speed] : speeds_) speed = 0;
}

void RecordSpeeds::store() const {
    for (const auto& [key, speed] : speeds_) {
        (config_.*kPreferences.at(key.second).set)(key.first, speed);
    }
}

}  // namespace tovan::launcher
