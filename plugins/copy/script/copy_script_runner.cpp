#include "plugins/copy/script/copy_script_runner.h"

#include <thread>

#include "platform/base/code_page.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"
#include "platform/com/activation.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "plugins/copy/script/caddeck_app.h"
#include "plugins/copy/script/script_ids.h"

namespace tovan::caddeck {
namespace {

constexpr HRESULT kCancelled = makeResult(0x800A3328);
constexpr std::uint64_t kLargestScript = 4 << 20;
/// A script can raise errors with texts of its own.
constexpr std::size_t kLongestDescription = 200;

void interrupt(IActiveScript& engine) {
    engine.InterruptScriptThread({u"InterruptScriptThread", u"Cancelled", kCancelled});
}

class CopyScriptSite final : public ComObject<IActiveScriptSite> {
  public:
    explicit CopyScriptSite(ComPtr<ICaddeckApp> app) : app_(std::move(app)) {}
    HRESULT finalConstruct() { return app_->GetTypeInfo(0, &typeInfo_); }

    HRESULT GetItemInfo(std::u16string_view name, DWORD mask, ComPtr<IUnknown>* item,
                        const TypeInfo** typeInfo) override {
        if (typeInfo) *typeInfo = mask & SCRIPTINFO_ITYPEINFO ? typeInfo_ : nullptr;
        const bool wantsApp =
            (mask & SCRIPTINFO_IUNKNOWN) && equalIgnoringCase(name, kCaddeckAppName);
        if (item) *item = wantsApp ? app_ : nullptr;
        return S_OK;
    }

    HRESULT OnScriptError(IActiveScriptError* error) override {
        EXCEPINFO info;
        const bool interrupted =
            SUCCEEDED(error->GetExceptionInfo(&info)) && info.scode == kCancelled;
        outcome_ = interrupted ? E_ABORT : E_FAIL;
        if (DWORD line = 0; !interrupted && SUCCEEDED(error->GetSourcePosition(&line)))
            fault_ = {line + 1,
                      std::u16string(beginningOf(info.bstrDescription, kLongestDescription))};
        return S_OK;
    }

    HRESULT outcome() const { return outcome_; }
    const std::optional<ScriptFault>& fault() const { return fault_; }

  private:
    const ComPtr<ICaddeckApp> app_;
    const TypeInfo* typeInfo_ = nullptr;
    HRESULT outcome_ = S_OK;
    std::optional<ScriptFault> fault_;
};

/// Stays until the engine is closed.
class ScriptProgressDialog final : public CDialogImpl {
  public:
    ScriptProgressDialog(HMODULE library, IActiveScript& engine)
        : CDialogImpl(library, dialog::IDD_SCRIPTPROGRESS), engine_(engine) {}

  private:
    static constexpr WPARAM kPollTimer = 1;
    static constexpr DWORD kPollMilliseconds = 1000;

    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_INITDIALOG>(&ScriptProgressDialog::OnInitDialog),
            on<WM_TIMER>(&ScriptProgressDialog::OnTimer),
            onCommand(IDCANCEL, &ScriptProgressDialog::OnCancel),
            // The Enter key must not end the dialog under a running script.
            onCommand(IDOK, &ScriptProgressDialog::OnOK),
        };
        return map;
    }

    void OnInitDialog() { SetTimer(hwnd(), kPollTimer, kPollMilliseconds); }
    void OnTimer() {
        SCRIPTSTATE state{};
        if (FAILED(engine_.GetScriptState(&state)) || state == SCRIPTSTATE_CLOSED)
            EndDialog(hwnd(), 0);
    }
    void OnCancel() {
        interrupt(engine_);
        EnableWindow(GetDlgItem(hwnd(), IDCANCEL), false);
    }
    void OnOK() {}

    IActiveScript& engine_;
};

std::u16string readScript(std::u16string_view path) {
    const auto bytes = readFile(path, kLargestScript);
    if (!bytes) throw _com_error(GetLastError() ? HRESULT_FROM_WIN32(GetLastError()) : E_FAIL);
    return fromAnsi({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

}  // namespace

bool CopyScriptRunner::Run(HMODULE library, HWND owner) {
    ComPtr<IActiveScript> engine;
    if (FAILED(CoCreateInstance(CLSID_VBScript, &engine))) {
        result_ = E_FAIL;
        return false;
    }
    ScriptProgressDialog progress(library, *engine);
    {
        // The dialog also goes when the program ends; the script must not outlast it.
        const std::jthread worker([&](std::stop_token stop) {
            const std::stop_callback abandoned(stop, [&] { interrupt(*engine); });
            result_ = resultOf([&] { return execute(engine); });
            engine->Close();
        });
        progress.DoModal(owner);
    }
    return SUCCEEDED(result_);
}

HRESULT CopyScriptRunner::execute(const ComPtr<IActiveScript>& engine) {
    const auto app = makeObject<CaddeckApp>();
    CheckError(app->put_SourcePath(sourcePath_));
    const auto site = makeObject<CopyScriptSite>(app);
    const auto parser = engine.query<IActiveScriptParse>();
    if (!parser) return E_NOINTERFACE;
    CheckError(engine->SetScriptSite(site.get()));
    CheckError(parser->InitNew());
    CheckError(engine->AddNamedItem(kCaddeckAppName, SCRIPTITEM_ISVISIBLE | SCRIPTITEM_ISSOURCE));

    HRESULT result = parser->ParseScriptText(readScript(scriptPath_), kCaddeckAppName);
    if (SUCCEEDED(result)) result = engine->SetScriptState(SCRIPTSTATE_STARTED);
    // A cancel may come while the text is still being parsed.
    if (SUCCEEDED(result) || site->outcome() == E_ABORT) result = site->outcome();
    if (SUCCEEDED(result)) sourcePath_ = app->sourcePath();
    fault_ = site->fault();
    return result;
}

}  // namespace tovan::caddeck
