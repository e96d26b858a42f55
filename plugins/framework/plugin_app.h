#pragma once

#include <map>
#include <optional>

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::plugin {

/// What the About box shows of a plug-in.
struct PluginInfo {
    std::u16string name;
    std::u16string version;
    std::u16string build;
    std::u16string copyright;
    std::u16string additionalInfo;
};

/// Base of a plug-in's main object, of which a module has one at a time.
class IPluginAppImpl : public IPluginApp {
  public:
    HRESULT GetTaskID(std::u16string_view windowName, GUID* taskId) override;
    HRESULT SetupWindow(std::u16string_view windowName, ComPtr<IUnknown>* window) override;
    HRESULT InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) override;
    HRESULT ExitInstance() override;
    HRESULT GetSkinInfo(BSTR* folder, BSTR* name) override;
    HRESULT GetPluginInfo(BSTR* name, BSTR* version, BSTR* build, BSTR* fourthText, BSTR* copyright,
                          BSTR* additionalInfo) override;
    HRESULT SetHubApp(IHubApp* hubApp) override;
    HRESULT ExecPluginCommand(PluginCmdType type, const VARIANT& data, LONG* result) override;
    HRESULT QueryLoadTask(std::u16string_view nodeName, VARIANT_BOOL* load) override;

    /// Throws before the launcher has made itself known. It has a language from InitInstance on.
    const PluginHost& host() const;

  protected:
    IPluginAppImpl();
    ~IPluginAppImpl();

    virtual PluginInfo OnGetPluginInfo() = 0;
    /// Runs once the language library is loaded; without that the plug-in declines anyway.
    virtual bool OnInitInstance() = 0;
    virtual void OnExitInstance() {}
    virtual bool OnQueryLoadTask(std::u16string_view /*nodeName*/) { return true; }
    virtual void OnExecPluginCommand(PluginCmdType, const VARIANT& /*data*/, LONG* /*result*/) {}
    virtual std::u16string GetSkinName() const { return u"plugin"; }

    /// Name, version and rights of the product, and the build as that key of the machine has it.
    PluginInfo productInfo(std::u16string_view buildKey) const;

  private:
    void freeLibrary();

    const std::u16string folder_;
    ComPtr<IHubApp> hubApp_;
    HMODULE library_;
    std::optional<PluginHost> host_;
};

/// The module's main object. Throws when there is none.
IPluginAppImpl& thisPlugin();

/// Tells the launcher what the ids in the plug-in's skin stand for. Filled in OnInitInstance; the
/// numbers of texts are those of the plug-in's language library.
class IPluginXMLMapImpl : public IPluginXMLMap {
  public:
    HRESULT GetMap(XMLMapType type, VARIANT* xmlIds, VARIANT* items) override;

  protected:
    ~IPluginXMLMapImpl() = default;

    void AddCommand(std::u16string_view xmlId, int command);
    void AddToolTip(std::u16string_view xmlId, int text);
    void AddToolTip(std::u16string_view xmlId, std::u16string_view text);
    void AddString(std::u16string_view stringId, int text);

  private:
    std::map<std::u16string, LONG> commands_;
    std::map<std::u16string, BSTR> toolTips_;
    std::map<std::u16string, BSTR> strings_;
};

}  // namespace tovan::plugin
