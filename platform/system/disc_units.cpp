#include "platform/system/disc_units.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// One key for each letter.
constexpr std::u16string_view kSettings = u"SOFTWARE\\Tovan\\DiscUnits";
constexpr std::u16string_view kName = u"Name", kSerial = u"Serial", kPort = u"Port";

std::u16string lineOf(const fs::path& file) {
    std::ifstream stream(file);
    std::string line;
    std::getline(stream, line);
    return std::u16string(trim(fromUtf8(line)));
}

/// Page 80h of the vital product data: the number follows a head of four bytes.
std::u16string serialOfScsi(const fs::path& device) {
    std::ifstream stream(device / "vpd_pg80", std::ios::binary);
    std::string page(std::istreambuf_iterator<char>(stream), {});
    page.erase(0, 4);
    return std::u16string(trim(fromUtf8(page.substr(0, page.find('\0')))));
}

/// That of the USB bridge, through which many units tell none of their own.
std::u16string serialOf(const fs::path& device) {
    std::error_code ignored;
    for (fs::path above = device; above.has_relative_path(); above = above.parent_path()) {
        if (fs::exists(above / "idVendor", ignored)) return lineOf(above / "serial");
    }
    return serialOfScsi(device);
}

/// Without the numbers that the kernel counts up each time that a unit is plugged in: of
/// ".../usb1/1-2/1-2:1.0/host6/target6:0:0/6:0:0:1" it is ".../usb1/1-2/1-2:1.0 0:0:1".
std::u16string portOf(const fs::path& device) {
    const std::string path = device.native();
    const std::string unit = device.filename().native();
    return fromUtf8(path.substr(0, path.find("/host")) + ' ' + unit.substr(unit.find(':') + 1));
}

}  // namespace

std::optional<DiscUnit> DiscUnit::at(const std::string& device, const std::string& sysfs) {
    std::error_code failed;
    const fs::path place =
        fs::canonical(fs::path(sysfs) / "block" / fs::path(device).filename() / "device", failed);
    if (failed) return std::nullopt;
    const fs::path vendor = place / "vendor", model = place / "model";
    DiscUnit unit{std::u16string(trim(lineOf(vendor) + u' ' + lineOf(model))), serialOf(place),
                  portOf(place)};
    // They go before the device file does. What was read is whole if they are still there.
    if (!fs::exists(vendor, failed) || !fs::exists(model, failed)) return std::nullopt;
    return unit;
}

DiscUnitLetters::DiscUnitLetters() {
    const RegistryKey settings = RegistryKey::open(Hive::currentUser, kSettings);
    if (!settings) return;
    for (const std::u16string& letter : settings.subkeys()) {
        const RegistryKey unit = settings.open(letter);
        const auto text = [&](std::u16string_view name) { return unit.text(name).value_or(u""); };
        if (letter.size() == 1) units_[letter[0]] = {text(kName), text(kSerial), text(kPort)};
    }
}

const DiscUnit* DiscUnitLetters::at(char16_t letter) const {
    const auto found = units_.find(letter);
    return found == units_.end() ? nullptr : &found->second;
}

std::u16string DiscUnitLetters::numbered(std::u16string name, char16_t letter) const {
    const DiscUnit* const unit = at(letter);
    const auto before = std::ranges::count_if(units_, [&](const auto& each) {
        return unit && each.first < letter && each.second.name == unit->name;
    });
    return before == 0 ? name : format(u"%s (%d)", name, static_cast<int>(before) + 1);
}

std::u16string DiscUnitLetters::find(std::span<const DiscUnit> units, std::u16string taken) const {
    std::u16string letters(units.size(), u'\0');
    const auto findWhere = [&](auto isSame) {
        for (std::size_t at = 0; at < units.size(); ++at) {
            if (letters[at] != 0) continue;
            const auto found = std::ranges::find_if(units_, [&](const auto& each) {
                return taken.find(each.first) == taken.npos && isSame(each.second, units[at]);
            });
            if (found != units_.end()) taken += letters[at] = found->first;
        }
    };
    findWhere(std::equal_to<DiscUnit>());
    // Somebody has plugged them in at other places.
    findWhere([](const DiscUnit& known, const DiscUnit& unit) {
        return known.name == unit.name && known.serial == unit.serial;
    });
    return letters;
}

void DiscUnitLetters::give(char16_t letter, const DiscUnit& unit) {
    if (const DiscUnit* const known = at(letter); known && *known == unit) return;
    units_[letter] = unit;
    // Where nothing can be kept, it holds until the program ends.
    const RegistryKey settings =
        RegistryKey::create(Hive::currentUser, kSettings).create({&letter, 1});
    (void)(settings && settings.set(kName, unit.name) && settings.set(kSerial, unit.serial) &&
           settings.set(kPort, unit.port));
}

}  // namespace tovan
