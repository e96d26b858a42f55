#pragma once

#include <optional>

#include "launcher/core/config/pconfig_file.h"
#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// A product configuration file that a plug-in names.
class HubPConfig final : public ComObject<IHubPConfig> {
  public:
    HRESULT Load(std::u16string_view path) override {
        return resultOf([&] {
            if (!file_.emplace().Load(path)) file_.reset();
            return file_ ? S_OK : E_FAIL;
        });
    }

    /// Leaves the value as it is while no file is loaded.
    HRESULT GetValue(std::u16string_view section, std::u16string_view item, BSTR* value) override {
        if (!value) return E_POINTER;
        return resultOf([&] {
            if (file_) *value = file_->GetValue(section, item);
        });
    }

  private:
    std::optional<PConfigFile> file_;
};

}  // namespace tovan::launcher
