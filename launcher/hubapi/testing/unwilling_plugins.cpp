/*
 * Two plug-in classes that refuse to work are put behind one server here. The methods of Throwing
 * all end in its virtual fail(), which throws; Declining replaces fail() to return a failure code
 * instead, and overrides two methods to say no politely. What Declining notes in the shared
 * journal can be read through the exported journal().
 */
#include <stdexcept>

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/testing/sample_plugin.h"
#include "platform/com/server.h"

namespace tovan::sample {
namespace {

using Text = std::u16string_view;

Journal notes;

/// Breaks the rule that no exception leaves a component.
class Throwing : public ComObject<IPluginApp> {
  public:
    // Returning fail() keeps the outcome in one place: the override in Declining turns this into
    // E_NOTIMPL without touching the method.
    HRESULT GetTaskID(Text, GUID*) override { return fail(); }
    HRESULT SetupWindow(Text, ComPtr<IUnknown>*) override { return fail(); }
    HRESULT InitInstance(Text, VARIANT_BOOL*) override { return fail(); }
    HRESULT ExitInstance() override { return fail(); }
    HRESULT GetSkinInfo(BSTR*, BSTR*) override { return fail(); }
    HRESULT GetPluginInfo(BSTR*, BSTR*, BSTR*, BSTR*, BSTR*, BSTR*) override { return fail(); }
    HRESULT SetHubApp(IHubApp*) override { return fail(); }
    HRESULT ExecPluginCommand(PluginCmdType, const VARIANT&, LONG*) override { return fail(); }
    HRESULT QueryLoadTask(Text, VARIANT_BOOL*) override { return fail(); }

  private:
    virtual HRESULT fail() { throw std::runtime_error("out of order"); }
};

class Declining final : public Throwing {
  public:
    // The call succeeds and the answer is no, which a host has to tell apart from a failed call.
    HRESULT InitInstance(Text, VARIANT_BOOL* ok) override {
        *ok = false;
        return S_OK;
    }
    HRESULT ExitInstance() override {
        notes.push_back(u"exit");
        return S_OK;
    }

  private:
    HRESULT fail() override { return E_NOTIMPL; }
};

constexpr TypeLibrary kLibrary{"{5A3F00F1-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid, u"Unwilling"};

}  // namespace

// Hands out the live journal, not a copy, so later entries show through the same pointer.
MODULE_ENTRY Journal* journal() {
    return &notes;
}

}  // namespace tovan::sample

const tovan::Server tovan::thisServer{
    .name = u"Unwilling",
    .library = sample::kLibrary,
    .classes = {{sample::kDecliningPlugin, u"Declining", createObject<sample::Declining>},
                {sample::kThrowingPlugin, u"Throwing", createObject<sample::Throwing>}},
};
