/*
 * Shows the launcher to a plug-in as the older IHubApp5. The work is split between two objects:
 * lookups of other objects go to the launcher's IHubApp, and nearly all the rest goes straight to
 * IHubFunctions, with arguments and result unchanged. A few members do nothing and report success.
 * The class has no state besides its two references.
 */
#pragma once

#include "platform/com/object.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

namespace tovan::ferrow::vn {

/// The door to all other adapters.
class HubAppTrans final : public ComObject<IHubApp5> {
  public:
    // Neither pointer is checked here or in the methods, so both must be set.
    HubAppTrans(ComPtr<tovan::IHubApp> host, ComPtr<IHubFunctions> functions)
        : host_(std::move(host)), functions_(std::move(functions)) {}

    HRESULT GetTempFile(TempFileType flags, std::u16string_view prefix, LONG kilobytes,
                        BSTR* path) override {
        return functions_->GetTempFile(flags, prefix, kilobytes, path);
    }
    HRESULT GetString(LONG id, BSTR* text) override { return functions_->GetString(id, text); }
    // Gives an adapter for the older task interfaces. For an id that it does not know, the object
    // is null and the result E_NOINTERFACE.
    HRESULT QueryTaskObject(std::u16string_view windowName, GUID id,
                            ComPtr<IUnknown>* object) override;
    // Takes older ids, but the object found is the launcher's own, so the caller has to query it
    // for the launcher's interface.
    HRESULT QueryPluginObject(GUID id, ComPtr<IUnknown>* object) override;
    HRESULT FormatKB(LONG kilobytes, BSTR* text) override {
        return functions_->FormatKB(kilobytes, text);
    }
    HRESULT FormatTime(LONG seconds, BSTR* text) override {
        return functions_->FormatTime(seconds, text);
    }
    HRESULT FormatNumber(LONG number, BSTR* text) override {
        return functions_->FormatNumber(number, text);
    }
    HRESULT SendWindowCmd(WindowCmdType command) override {
        return functions_->SendWindowCmd(command);
    }
    HRESULT get_AppName(BSTR* name) override { return functions_->get_AppName(name); }
    HRESULT PumpMessages(LONG milliseconds) override {
        return functions_->PumpMessages(milliseconds);
    }
    // Differs from QueryPluginObject() in the ids that it translates: kIHubConfig is known only
    // here, the ids for browsing only there.
    HRESULT QueryPluginObjectForClass(GUID classId, GUID id, ComPtr<IUnknown>* object) override;
    HRESULT GetXMLColor(std::u16string_view xmlId, LONG* color) override {
        return functions_->GetXMLColor(xmlId, color);
    }
    HRESULT GetXMLString(std::u16string_view xmlId, BSTR* text) override {
        return functions_->GetXMLString(xmlId, text);
    }
    HRESULT GetXMLFont(std::u16string_view xmlId, LONG* font) override {
        return functions_->GetXMLFont(xmlId, font);
    }
    // Has no effect, whichever value is passed; the caller still sees success.
    HRESULT EnableCDLookup(VARIANT_BOOL) override { return S_OK; }
    HRESULT LaunchHelp(std::u16string_view topic) override { return functions_->LaunchHelp(topic); }
    // Like the other reserved members, it must be overridden, or the class would stay abstract and
    // could not be created. The number that it gets is ignored.
    HRESULT reserved23(LONG) override { return S_OK; }
    HRESULT get_AppFullName(BSTR* name) override { return functions_->get_AppFullName(name); }
    HRESULT LaunchTutorial(std::u16string_view page) override {
        return functions_->LaunchTutorial(page);
    }
    // As in the two other registrations, the window name goes on as the plug-in gave it, without a
    // check that such a task exists.
    HRESULT RegisterLegacyJobLoad(std::u16string_view windowName, JobFileType type,
                                  VARIANT_BOOL notifyTask) override {
        return functions_->RegisterLegacyJobLoad(windowName, type, notifyTask);
    }
    HRESULT RegisterOpenFileFilter(std::u16string_view windowName, std::u16string_view filter,
                                   VARIANT_BOOL notifyTask) override {
        return functions_->RegisterOpenFileFilter(windowName, filter, notifyTask);
    }
    HRESULT Eject(std::u16string_view drive) override { return functions_->Eject(drive); }
    HRESULT get_MiniMode(VARIANT_BOOL* miniMode) override {
        return functions_->get_MiniMode(miniMode);
    }
    HRESULT reserved30(LONG) override { return S_OK; }
    HRESULT reserved31(LONG) override { return S_OK; }
    HRESULT RegisterFileAssociations(std::u16string_view windowName, std::u16string_view filter,
                                     VARIANT_BOOL notifyTask) override {
        return functions_->RegisterFileAssociations(windowName, filter, notifyTask);
    }
    HRESULT reserved33(LONG) override { return S_OK; }

  private:
    // Used only to look up objects. Both references are const, so an adapter serves the same
    // launcher objects, and keeps them alive, for its whole life.
    const ComPtr<tovan::IHubApp> host_;
    const ComPtr<IHubFunctions> functions_;
};

}  // namespace tovan::ferrow::vn
