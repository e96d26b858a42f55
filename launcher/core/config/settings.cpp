/*
 * Reads and writes typed settings in the registry and opens the key anew on each call. Flags pass
 * through the overloads for numbers, while texts have their own. Writes that fail end in
 * reportUnstoredSetting(), which logs them and raises the count that unstoredSettings() returns.
 */
#include "launcher/core/config/settings.h"

#include "launcher/foundation/log.h"
#include "launcher/foundation/win_registry.h"

namespace tovan::launcher {
namespace {

int unstored = 0;

}  // namespace

void reportUnstoredSetting(std::u16string_view name, std::u16string_view key) {
    ++unstored;
    LogMessage(u"Could not store the setting %s of %s (%u)", name, key, GetLastError());
}

int unstoredSettings() {
    return unstored;
}

bool readSetting(const FlagSetting& setting, std::u16string_view key) {
    // Any stored number other than 0 reads as true.
    return readSetting(NumberSetting{setting.hive, setting.name, setting.fallback}, key) != 0;
}

int readSetting(const NumberSetting& setting, std::u16string_view key) {
    DWORD number = static_cast<DWORD>(setting.fallback);
    const WinRegistry registry(setting.hive, key);
    // A value of another type is not read at all, so the number stays at the fallback.
    if (!registry.HoldsOtherThan(ValueType::number, setting.name))
        registry.GetDWORD(setting.name, number);
    // The casts to DWORD and back preserve negative numbers: -1 is stored as 4294967295 and is
    // read as -1 again.
    return static_cast<int>(number);
}

std::u16string readSetting(const TextSetting& setting, std::u16string_view key) {
    std::u16string text(setting.fallback);
    const WinRegistry registry(setting.hive, key);
    // As with numbers, a value of another type leaves the fallback in place.
    if (!registry.HoldsOtherThan(ValueType::text, setting.name))
        registry.GetString(setting.name, text);
    return text;
}

void writeSetting(const FlagSetting& setting, bool value, std::u16string_view key) {
    // The fallback is left out because writing does not use it. The bool becomes 1 or 0.
    writeSetting(NumberSetting{setting.hive, setting.name}, value, key);
}

void writeSetting(const NumberSetting& setting, int value, std::u16string_view key) {
    const WinRegistry registry(setting.hive, key, true);
    registry.DeleteOtherThan(ValueType::number, setting.name);
    if (registry.SetDWORD(setting.name, static_cast<DWORD>(value)) != ERROR_SUCCESS) {
        reportUnstoredSetting(setting.name, key);
    }
}

void writeSetting(const TextSetting& setting, std::u16string_view value, std::u16string_view key) {
    const WinRegistry registry(setting.hive, key, true);
    registry.DeleteOtherThan(ValueType::text, setting.name);
    if (registry.SetString(setting.name, value) != ERROR_SUCCESS) {
        reportUnstoredSetting(setting.name, key);
    }
}

}  // namespace tovan::launcher
