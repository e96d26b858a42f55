/*
 * Declares the adapter that offers the launcher's file view under the older IHubViewManager2.
 * Paths, label, tip text and commands go straight to the launcher's view, which keeps all the
 * state. The file container is the exception, because its interfaces differ between the two sides
 * and it has to be wrapped first.
 */
#pragma once

#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/com/object.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

namespace tovan::ferrow::vn {

/// The launcher's file view, for a container of Quillet.
class HubViewManagerTrans final : public ComObject<IHubViewManager2> {
  public:
    explicit HubViewManagerTrans(ComPtr<tovan::IHubViewManager> host) : host_(std::move(host)) {}

    // The one call here that is not a plain forward: it takes any IUnknown, but accepts just an
    // object that has Quillet's container interface.
    HRESULT put_FileContainer(IUnknown* container) override;
    HRESULT put_BootablePath(std::u16string_view path) override {
        return host_->put_BootablePath(path);
    }
    HRESULT get_BootablePath(BSTR* path) override { return host_->get_BootablePath(path); }
    HRESULT put_VolumeLabel(std::u16string_view label) override {
        return host_->put_VolumeLabel(label);
    }
    HRESULT get_VolumeLabel(BSTR* label) override { return host_->get_VolumeLabel(label); }
    HRESULT put_BrowsePath(std::u16string_view path) override {
        return host_->put_BrowsePath(path);
    }
    HRESULT get_BrowsePath(BSTR* path) override { return host_->get_BrowsePath(path); }
    HRESULT put_TipText(std::u16string_view text) override { return host_->put_TipText(text); }
    HRESULT AddFiles() override { return host_->AddFiles(); }
    HRESULT Refresh() override { return host_->Refresh(); }
    HRESULT get_Modified(VARIANT_BOOL* modified) override { return host_->get_Modified(modified); }
    HRESULT Empty() override { return host_->Empty(); }
    HRESULT put_CurrentPath(std::u16string_view path) override {
        return host_->put_CurrentPath(path);
    }
    HRESULT get_CurrentPath(BSTR* path) override { return host_->get_CurrentPath(path); }

  private:
    // Must not be null, as the methods use it without a check.
    const ComPtr<tovan::IHubViewManager> host_;
};

}  // namespace tovan::ferrow::vn
