/*
 * Runs a piece of VBScript in a new engine and gives back what it said as one line of text, so
 * that a test can compare it. Script makes its Host the site of the engine; the engine asks it for
 * the named item, gets the same object back as an IDispatch and calls that. Words and errors go
 * into one string in the order in which they come. run() closes the engine, so each text needs a
 * Script of its own, as in expectAll().
 */
#pragma once

#include <gtest/gtest.h>

#include <atomic>

#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/script/active_script.h"

/// Scripts in tests.
namespace tovan {

/// A site that is its own object, whose one member notes what it is given.
class Host final : public ComObject<IActiveScriptSite, IDispatch> {
  public:
    HRESULT GetItemInfo(std::u16string_view, DWORD, ComPtr<IUnknown>* item,
                        const TypeInfo**) override {
        *item = static_cast<IDispatch*>(this);
        return S_OK;
    }
    HRESULT OnScriptError(IActiveScriptError* error) override {
        EXCEPINFO info;
        DWORD line = 0;
        error->GetExceptionInfo(&info);
        error->GetSourcePosition(&line);
        said += "error " + std::to_string(info.scode & 0xFFFF) + " in " + std::to_string(line + 1);
        return S_OK;
    }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, const TypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(std::u16string_view name, DISPID*) override {
        // The DISPID is left unset, since Invoke() does not look at it.
        return equalIgnoringCase(name, u"Say") ? S_OK : DISP_E_UNKNOWNNAME;
    }
    HRESULT Invoke(DISPID, WORD, std::span<const VARIANT> lastFirst, VARIANT*) override {
        // Arguments arrive last first: 1, 2 comes as [2, 1] and is noted as "1 2 ". run() trims
        // the space at the end.
        for (auto each = lastFirst.rbegin(); each != lastFirst.rend(); ++each) {
            BSTR text;
            convert(*each, &text);
            said += toUtf8(text) + ' ';
        }
        hasSpoken = true;
        return S_OK;
    }

    std::string said;
    std::atomic<bool> hasSpoken = false;
};

struct Script {
    Script() { CheckError(CoCreateInstance(CLSID_VBScript, &engine)); }

    std::string run(const std::string& text) const {
        const auto parser = engine.query<IActiveScriptParse>();
        engine->SetScriptSite(host.get());
        parser->InitNew();
        engine->AddNamedItem(u"Host", SCRIPTITEM_ISVISIBLE);
        if (SUCCEEDED(parser->ParseScriptText(fromUtf8(text), u"Host")))
            engine->SetScriptState(SCRIPTSTATE_STARTED);
        engine->Close();
        return toUtf8(trim(fromUtf8(host->said)));
    }

    ComPtr<IActiveScript> engine;
    const ComPtr<Host> host = makeObject<Host>();
};

inline void expectAll(std::initializer_list<std::pair<std::string, std::string>> cases) {
    for (const auto& [text, said] : cases)
        EXPECT_EQ(Script().run(text), said) << text.substr(0, 200);
}

}  // namespace tovan
