/*
 * Keeps a plug-in's settings and recent lists in the registry, under a key that ends in the
 * plug-in's registry name, and gives it a narrow view of the launcher's configuration. Own
 * settings go through key for the chosen hive; the launcher's values come from currentConfig,
 * where one item can also be set. A recent list needs put_MRUName before it can be read, added to
 * or cleared, and put_MRUSize before MRUAdd. SetupRecordFlags carries the launcher's recording
 * settings over to a disc task.
 */
#include "launcher/hubapi/hub_config.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/foundation/log.h"

namespace tovan::launcher {
namespace {

std::optional<LONG> launcherSetting(const Config& config, ConfigItemType item) {
    switch (item) {
        case CIT_EnableOverBurn:
            return config.GetEnableOverburn();
        case CIT_OverBurnAmount:
            return config.GetOverburnAmount();
        case CIT_RecordMemCache:
            return config.GetRecordMemCache();
        case CIT_PromptToSave:
            return config.GetPromptToSave();
        case CIT_EnableAudioLookup:
            return config.GetEnableInternetLookup();
        default:
            return std::nullopt;
    }
}

HRESULT applyRecordSettings(const Config& config, const ComPtr<IUnknown>& task) {
    const auto record = task.query<Ostrel::IRecordDiscTaskQv>();
    if (!record) return E_FAIL;
    // These two are set before the drive is looked up, so a task without a drive gives E_FAIL with
    // both already applied.
    record->put_Burnproof(true);
    record->put_CacheSize(config.GetRecordMemCache());

    const auto discTask = task.query<Ostrel::IDiscTaskQv>();
    ComPtr<Ostrel::IDriveQv> drive;
    if (!discTask || FAILED(discTask->get_Drive(&drive)) || !drive) return E_FAIL;
    BSTR id;
    drive->get_StringID(&id);
    record->put_SpeedCD(config.GetCDSpeed(id));
    record->put_SpeedDVD(config.GetDVDSpeed(id));
    if (const auto bluRay = task.query<Ostrel::IRecordDiscTaskQv2>()) {
        bluRay->put_SpeedBD(config.GetDriveBDSpeed(id));
    }
    if (const auto hdDvd = task.query<Ostrel::IRecordDiscTaskQv3>()) {
        hdDvd->put_SpeedHD(config.GetDriveHDSpeed(id));
    }
    return S_OK;
}

}  // namespace

HubConfig::HubConfig(std::u16string_view registryName)
    : keyPath_(format(uR"(%s\Plugins\%s)", kPreferenceKey, registryName)) {}

WinRegistry HubConfig::key(bool user) const {
    return {user ? Hive::currentUser : Hive::localMachine, keyPath_};
}

// The function set runs only once Create has succeeded, so a plug-in's first setting needs no key
// beforehand. It must return a Windows error code, of which ERROR_SUCCESS alone counts as stored.
template <class Set>
HRESULT HubConfig::write(bool user, std::u16string_view item, Set set) const {
    const HRESULT result = resultOf([&] {
        const WinRegistry target = key(user);
        return target.Create() && set(target) == ERROR_SUCCESS ? S_OK : E_FAIL;
    });
    if (FAILED(result)) reportUnstoredSetting(item, keyPath_);
    return S_OK;
}

HRESULT HubConfig::SetConfigItem(VARIANT_BOOL user, std::u16string_view item,
                                 std::u16string_view value) {
    return write(user, item, [&](const WinRegistry& to) {
        to.DeleteOtherThan(ValueType::text, item);
        return to.SetString(item, value);
    });
}

HRESULT HubConfig::SetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG value) {
    return write(user, item, [&](const WinRegistry& to) {
        to.DeleteOtherThan(ValueType::number, item);
        // The number is stored unsigned: -1 goes in as 4294967295, and the cast in
        // GetConfigItemLong turns it back into -1.
        return to.SetDWORD(item, static_cast<DWORD>(value));
    });
}

HRESULT HubConfig::GetConfigItem(VARIANT_BOOL user, std::u16string_view item, BSTR* value) {
    if (!value) return E_POINTER;
    return resultOf([&] {
        std::u16string text;
        // A missing item still overwrites the caller's value, so a default has to be applied after
        // the call, going by its result.
        const bool found = key(user).GetString(item, text) == ERROR_SUCCESS;
        *value = text;
        return found ? S_OK : E_FAIL;
    });
}

HRESULT HubConfig::GetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG* value) {
    if (!value) return E_POINTER;
    return resultOf([&] {
        DWORD number = 0;
        const bool found = key(user).GetDWORD(item, number) == ERROR_SUCCESS;
        *value = static_cast<LONG>(number);
        return found ? S_OK : E_FAIL;
    });
}

HRESULT HubConfig::GetConfigItemHubLong(ConfigItemType item, LONG* value) {
    // An item that launcherSetting does not know hands back what the caller had in *value, so 7
    // stays 7 and the call succeeds. The fallback is read for known items too, so *value must be
    // initialized before the call.
    return give(value, [&] { return launcherSetting(*currentConfig(), item).value_or(*value); });
}

HRESULT HubConfig::GetConfigItemHubDriveLong(ConfigItemType item, std::u16string_view drive,
                                             LONG* value) {
    return give(value, [&] {
        if (item == CIT_RecordSpeedCD) return currentConfig()->GetCDSpeed(drive);
        if (item == CIT_RecordSpeedDVD) return currentConfig()->GetDVDSpeed(drive);
        return *value;
    });
}

HRESULT HubConfig::SetConfigItemHubLong(ConfigItemType item, LONG value) {
    // This is the one launcher setting that can be changed here, and any value but 0 turns it on.
    if (item != CIT_EnableAudioLookup) return E_INVALIDARG;
    return resultOf([&] { currentConfig()->SetEnableInternetLookup(value != 0); });
}

HRESULT HubConfig::SetupRecordFlags(IUnknown* task) {
    return resultOf([&] { return applyRecordSettings(*currentConfig(), task); });
}

HRESULT HubConfig::put_MRUName(std::u16string_view name) {
    if (name.empty()) return E_INVALIDARG;
    return resultOf([&] { mruName_ = name; });
}

HRESULT HubConfig::get_MRUName(BSTR* name) {
    return give(name, mruName_);
}

HRESULT HubConfig::put_MRUSize(LONG size) {
    return size == 0 ? E_INVALIDARG : give(&mruSize_, size);
}

HRESULT HubConfig::get_MRUSize(LONG* size) {
    return give(size, mruSize_);
}

HRESULT HubConfig::get_MRUList(SAFEARRAY* entries) {
    // All that is stored, whatever size this object was told.
    return give(entries, [&] { return SAFEARRAY(MRUConfig(mruKey(), INT32_MAX).GetList()); });
}

HRESULT HubConfig::MRUAdd(std::u16string_view entry) {
    // The size starts at 0, so adding fails until put_MRUSize has set a positive one.
    if (mruSize_ <= 0) return E_FAIL;
    return resultOf([&] { MRUConfig(mruKey(), mruSize_).Add(entry); });
}

HRESULT HubConfig::MRUClear() {
    return resultOf([&] {
        const auto list = RegistryKey::open(Hive::currentUser, mruKey());
        // Values are named 01, 02 and so on, and the first one that cannot be deleted ends the
        // loop. The list is cleared completely only as long as its numbers have no gaps.
        for (int number = 1; list.deleteValue(format(u"%02d", number));) ++number;
    });
}

std::u16string HubConfig::mruKey() const {
    if (mruName_.empty()) throw E_FAIL;
    return keyPath_ + u'\\' + mruName_;
}

}  // namespace tovan::launcher
