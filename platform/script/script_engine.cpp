/*
 * Runs one VBScript program for a host through the Active Scripting interfaces. The host calls
 * SetScriptSite and InitNew in either order, may add named items, parses one text and then starts
 * it; the program runs to its end inside SetScriptState. Parsing and running both go through
 * reporting, which turns whatever they throw into a result code and an error for the site. An
 * interrupt can come from another thread while the script runs, and reaches it through an atomic
 * flag and a reason that is written once.
 */
#include <mutex>

#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/script/active_script.h"
#include "platform/script/internal/run/interpreter.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

class ReportedError final : public ComObject<IActiveScriptError> {
  public:
    ReportedError(EXCEPINFO info, int line) : info_(std::move(info)), line_(line) {}

    HRESULT GetExceptionInfo(EXCEPINFO* info) override {
        return info ? resultOf([&] { *info = info_; }) : E_POINTER;
    }
    HRESULT GetSourcePosition(DWORD* line) override {
        // The site counts lines from 0. The line given here is at least 1, so the result cannot
        // wrap around.
        return line ? resultOf([&] { *line = static_cast<DWORD>(line_ - 1); }) : E_POINTER;
    }

  private:
    const EXCEPINFO info_;
    const int line_;
};

class ScriptEngine final : public ComObject<IActiveScript, IActiveScriptParse> {
  public:
    HRESULT SetScriptSite(IActiveScriptSite* site) override {
        if (!site) return E_POINTER;
        if (site_ || state_ == SCRIPTSTATE_CLOSED) return E_UNEXPECTED;
        site_ = site;
        return S_OK;
    }

    HRESULT InitNew() override {
        if (state_ != SCRIPTSTATE_UNINITIALIZED) return E_UNEXPECTED;
        state_ = SCRIPTSTATE_INITIALIZED;
        return S_OK;
    }

    HRESULT AddNamedItem(std::u16string_view name, DWORD flags) override {
        if (!isReady()) return E_UNEXPECTED;
        return resultOf([&] {
            // The key is in lower case because names in scripts ignore case. An item without the
            // visible flag is accepted but not stored.
            if (flags & SCRIPTITEM_ISVISIBLE) surroundings_.objects[toLower(name)] = item(name);
        });
    }

    HRESULT ParseScriptText(std::u16string_view text, std::u16string_view itemName) override {
        // Takes one program. A text that fails to parse leaves program_ empty, so another may
        // follow.
        if (!isReady() || program_) return E_UNEXPECTED;
        return reporting([&] {
            if (!itemName.empty()) surroundings_.context = item(itemName);
            program_ = parse(text);
        });
    }

    HRESULT SetScriptState(SCRIPTSTATE state) override {
        if (state != SCRIPTSTATE_STARTED) return E_INVALIDARG;
        if (!isReady() || !program_) return E_UNEXPECTED;
        // Set before the run, so that isReady refuses a second start while the script is still at
        // work.
        state_ = state;
        // The site hears of an error in the script; the caller still gets S_OK, as the start
        // itself worked.
        reporting([&] { Interpreter(surroundings_).run(*program_); });
        return S_OK;
    }

    HRESULT GetScriptState(SCRIPTSTATE* state) override {
        return state ? resultOf([&] { *state = state_; }) : E_POINTER;
    }

    HRESULT InterruptScriptThread(const EXCEPINFO& reason) override {
        return resultOf([&] {
            // The first reason stays. Later calls leave it alone, so the running script can read
            // it without a lock.
            std::call_once(interrupting_, [&] { reason_ = reason; });
            interrupted_ = true;
        });
    }

    HRESULT Close() override {
        // Lets go of the host's objects and its site, which ends a circle of references when the
        // host holds the engine.
        surroundings_.objects.clear();
        surroundings_.context = nullptr;
        site_ = nullptr;
        state_ = SCRIPTSTATE_CLOSED;
        return S_OK;
    }

  private:
    bool isReady() const { return site_ && state_ == SCRIPTSTATE_INITIALIZED; }

    ComPtr<IDispatch> item(std::u16string_view name) const {
        ComPtr<IUnknown> found;
        CheckError(site_->GetItemInfo(name, SCRIPTINFO_IUNKNOWN, &found, nullptr));
        auto object = found.query<IDispatch>();
        if (!object) throw _com_error(E_INVALIDARG);
        return object;
    }

    /// Tells the site of whatever ends the work.
    HRESULT reporting(auto work) {
        // These stay for an exception that is neither of the two caught below: resultOf supplies
        // the code, and the line remains 1.
        EXCEPINFO info{u"VBScript", descriptionOf(Fault::unknown)};
        int line = 1;
        info.scode = resultOf([&] {
            // Parsing and running find their locale through session(), so it must be current
            // before the work begins.
            const CurrentSession current(session_);
            try {
                work();
                return S_OK;
            } catch (const ScriptError& error) {
                info.bstrSource = error.source;
                info.bstrDescription = error.description;
                line = std::max(error.line, 1);
                return error.code;
            } catch (const Interruption& interruption) {
                info = reason_;
                line = std::max(interruption.line, 1);
                // A reason with a success code becomes E_ABORT, since an interrupted script must
                // not pass as finished.
                return FAILED(reason_.scode) ? reason_.scode : E_ABORT;
            }
        });
        if (FAILED(info.scode))
            resultOf([&] { site_->OnScriptError(makeObject<ReportedError>(info, line).get()); });
        return info.scode;
    }

    std::atomic<SCRIPTSTATE> state_ = SCRIPTSTATE_UNINITIALIZED;
    std::atomic<bool> interrupted_ = false;
    std::once_flag interrupting_;
    /// Written once, before interrupted_ is set.
    EXCEPINFO reason_;
    ComPtr<IActiveScriptSite> site_;
    Surroundings surroundings_;
    Session session_{interrupted_};
    std::optional<Program> program_;
};

const bool registered = (registerBuiltInClass(CLSID_VBScript, createObject<ScriptEngine>), true);

}  // namespace
}  // namespace tovan::script
