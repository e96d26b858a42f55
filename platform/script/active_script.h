#pragma once

#include <string>

#include "platform/com/com_ptr.h"
#include "platform/com/dispatch.h"

/// Active Scripting, with an engine for VBScript; docs/scripts.md tells what that lacks. A host
/// gives the engine its site, names its objects, has the text parsed and starts it. All that
/// happens on one thread; others may ask for the state and interrupt.
namespace tovan {

inline constexpr GUID CLSID_VBScript = "{B54F3741-5B07-11CF-A4B0-00AA004A55E8}"_guid;

enum SCRIPTSTATE {
    SCRIPTSTATE_UNINITIALIZED = 0,
    SCRIPTSTATE_STARTED = 1,
    SCRIPTSTATE_CLOSED = 4,
    SCRIPTSTATE_INITIALIZED = 5,
};
enum : DWORD { SCRIPTITEM_ISVISIBLE = 0x2, SCRIPTITEM_ISSOURCE = 0x4 };
enum : DWORD { SCRIPTINFO_IUNKNOWN = 0x1, SCRIPTINFO_ITYPEINFO = 0x2 };

struct EXCEPINFO {
    std::u16string bstrSource;
    std::u16string bstrDescription;
    HRESULT scode = S_OK;
};

struct IActiveScriptError : IUnknown {
    virtual HRESULT GetExceptionInfo(EXCEPINFO* info) = 0;
    /// The first line is 0.
    virtual HRESULT GetSourcePosition(DWORD* line) = 0;
};
template <>
inline constexpr GUID idOf<IActiveScriptError> = "{EAE1BA61-A4ED-11CF-8F20-00805F2CD064}"_guid;

/// The host, as the engine sees it.
struct IActiveScriptSite : IUnknown {
    /// `item` and `typeInfo` may be null.
    virtual HRESULT GetItemInfo(std::u16string_view name, DWORD mask, ComPtr<IUnknown>* item,
                                const TypeInfo** typeInfo) = 0;
    /// The text does not parse, or the script has ended with an error or by an interrupt.
    virtual HRESULT OnScriptError(IActiveScriptError* error) = 0;
};
template <>
inline constexpr GUID idOf<IActiveScriptSite> = "{DB01A1E3-A42B-11CF-8F20-00805F2CD064}"_guid;

struct IActiveScript : IUnknown {
    virtual HRESULT SetScriptSite(IActiveScriptSite* site) = 0;
    /// SCRIPTSTATE_STARTED runs the script to its end; how that went, only the site hears.
    virtual HRESULT SetScriptState(SCRIPTSTATE state) = 0;
    virtual HRESULT GetScriptState(SCRIPTSTATE* state) = 0;
    virtual HRESULT Close() = 0;
    /// Scripts can use the name of an item that is SCRIPTITEM_ISVISIBLE.
    virtual HRESULT AddNamedItem(std::u16string_view name, DWORD flags) = 0;
    /// Ends the script before its next statement, also one that has yet to start.
    virtual HRESULT InterruptScriptThread(const EXCEPINFO& reason) = 0;
};
template <>
inline constexpr GUID idOf<IActiveScript> = "{BB1A2AE1-A4F9-11CF-8F20-00805F2CD064}"_guid;

struct IActiveScriptParse : IUnknown {
    virtual HRESULT InitNew() = 0;
    /// The members of the named item, if there is one, need no name before them.
    virtual HRESULT ParseScriptText(std::u16string_view text, std::u16string_view itemName) = 0;
};
template <>
inline constexpr GUID idOf<IActiveScriptParse> = "{BB1A2AE2-A4F9-11CF-8F20-00805F2CD064}"_guid;

}  // namespace tovan
