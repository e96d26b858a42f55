#pragma once

#include <memory>

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/window/window_object.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::plugin {

/// Stands in front of a dialog that the launcher has made from the plug-in's template.
class PluginOptionPage : public CWindowImpl {
  public:
    /// Fills the controls with what is stored.
    virtual void InitPage() = 0;
    /// Puts the default values into the controls, and stores nothing.
    virtual void RestoreDefaults() = 0;
    void ClosePage(bool saved);

  protected:
    virtual void save() = 0;
    const MessageMap& messages() const override;
    const PluginHost& host() const;

    HWND item(int id) const { return GetDlgItem(hwnd(), id); }
    void enable(std::initializer_list<int> ids, bool enabled) const;
    /// And disables them, so that no key reaches them either.
    void hide(std::initializer_list<int> ids) const;
    /// For the user of a Blu-ray recorder who has clicked the box for verifying. Where the product
    /// ties fast writing to it, it stays ticked unless they answer Yes.
    void confirmSkippingVerify(int box, std::u16string_view question) const;
};

/// Enters a page into the module's list for as long as it lives.
class PluginOptDlgEntryBase {
  public:
    PluginOptDlgEntryBase(int dialogId, std::u16string_view category, LONG priority);
    virtual ~PluginOptDlgEntryBase();

    /// Null for an unknown one.
    static PluginOptDlgEntryBase* FindByDialogId(LONG id);
    /// A page that is not offered keeps its index.
    void setEnabled(bool enabled) { enabled_ = enabled; }

  private:
    friend class IPluginOptionsImpl;

    virtual std::unique_ptr<PluginOptionPage> makePage() const = 0;
    void CreatePage(HWND dialog);

    const int dialogId_;
    const std::u16string category_;
    const LONG priority_;
    bool enabled_ = true;
    std::unique_ptr<PluginOptionPage> page_;
};

/// A static one adds a page to the launcher's options; the highest priority stands first.
template <class Page>
class PluginOptDlgEntry final : public PluginOptDlgEntryBase {
  public:
    using PluginOptDlgEntryBase::PluginOptDlgEntryBase;

  private:
    std::unique_ptr<PluginOptionPage> makePage() const override { return std::make_unique<Page>(); }
};

/// Base of a plug-in's main object.
class IPluginOptionsImpl : public IPluginOptions {
  public:
    HRESULT GetOptionsWindowCount(LONG* count) override;
    HRESULT GetOptionsWindow(LONG index, HMODULE* resources, LONG* dialogId, BSTR* category,
                             LONG* priority) override;
    HRESULT InitOptionDlg(HWND dialog, LONG dialogId) override;
    HRESULT CloseOptionDlg(HWND dialog, LONG dialogId, VARIANT_BOOL save) override;
    HRESULT RestoreDefaultsOptionDlg(HWND dialog, LONG dialogId) override;
    HRESULT DeleteOptionDlg(LONG dialogId) override;

  protected:
    ~IPluginOptionsImpl() = default;

  private:
    static PluginOptionPage* pageOf(LONG dialogId);
};

}  // namespace tovan::plugin
