#pragma once

#include <string>

#include "launcher/foundation/win_registry.h"
#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// A plug-in's own settings and lists of recent items, and what it may know of the launcher's.
class HubConfig final : public ComObject<IHubConfig> {
  public:
    explicit HubConfig(std::u16string_view registryName);

    // A write that fails is only logged: plug-ins have no better answer to it.
    HRESULT SetConfigItem(VARIANT_BOOL user, std::u16string_view item,
                          std::u16string_view value) override;
    HRESULT SetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG value) override;
    HRESULT GetConfigItem(VARIANT_BOOL user, std::u16string_view item, BSTR* value) override;
    HRESULT GetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG* value) override;

    HRESULT GetConfigItemHubLong(ConfigItemType item, LONG* value) override;
    HRESULT GetConfigItemHubDriveLong(ConfigItemType item, std::u16string_view drive,
                                      LONG* value) override;
    HRESULT SetConfigItemHubLong(ConfigItemType item, LONG value) override;
    HRESULT SetupRecordFlags(IUnknown* task) override;

    HRESULT put_MRUName(std::u16string_view name) override;
    HRESULT get_MRUName(BSTR* name) override;
    HRESULT put_MRUSize(LONG size) override;
    HRESULT get_MRUSize(LONG* size) override;
    HRESULT get_MRUList(SAFEARRAY* entries) override;
    HRESULT MRUAdd(std::u16string_view entry) override;
    HRESULT MRUClear() override;

  private:
    WinRegistry key(bool user) const;
    template <class Set>
    HRESULT write(bool user, std::u16string_view item, Set set) const;
    /// Throws E_FAIL while the list has no name.
    std::u16string mruKey() const;

    const std::u16string keyPath_;
    std::u16string mruName_;
    LONG mruSize_ = 0;
};

}  // namespace tovan::launcher
