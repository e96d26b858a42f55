#pragma once

#include "platform/com/bstr.h"
#include "platform/com/event.h"
#include "platform/com/variant.h"

/// The browser control, which a host window (controls/object_host.h) makes and shows. It reads
/// local pages in UTF-8, in the subset of HTML 4 and CSS 2 that Qt's text documents know: no
/// scripts, no forms, nothing from the network. A link to the web opens in the desktop's browser.
///
/// Tab goes from link to link and Enter follows; wheel, arrows and the paging keys scroll. Text and
/// ground have the colours that the host's parent answers to WM_CTLCOLORSTATIC.
namespace tovan {

inline constexpr GUID CLSID_WebBrowser = "{8856F961-340A-11D0-A96B-00C04FD705A2}"_guid;

/// All events have been fired when a call returns.
struct IWebBrowser2 : IUnknown {
    /// To the path of a page. A web address is a NavigateError, since it cannot be shown here;
    /// unless the browser is offline, it opens in the desktop's browser as well.
    virtual HRESULT Navigate(std::u16string_view address) = 0;
    /// E_FAIL at the end of the history.
    virtual HRESULT GoBack() = 0;
    virtual HRESULT GoForward() = 0;
    /// Of the last page that could be shown.
    virtual HRESULT get_LocationURL(BSTR* address) = 0;
    virtual HRESULT get_Offline(VARIANT_BOOL* offline) = 0;
    virtual HRESULT put_Offline(VARIANT_BOOL offline) = 0;
    /// Whether it keeps quiet about a link that nothing opens.
    virtual HRESULT put_Silent(VARIANT_BOOL silent) = 0;
};
template <>
inline constexpr GUID idOf<IWebBrowser2> = "{D30C1661-CDAF-11D0-8A3E-00C04FC9E26E}"_guid;

inline constexpr LONG CSC_NAVIGATEFORWARD = 1;
inline constexpr LONG CSC_NAVIGATEBACK = 2;

/// There is no such page.
inline constexpr LONG HTTP_STATUS_NOT_FOUND = 404;
/// The address is not one of this machine.
inline constexpr auto INET_E_RESOURCE_NOT_FOUND = static_cast<LONG>(0x800C0005);

struct DWebBrowserEvents2 : EventInterface<DWebBrowserEvents2> {
    /// One of the CSC_ commands, and whether it can be given.
    static constexpr Event<LONG, VARIANT_BOOL> CommandStateChange{105};
    /// The address, and whether to cancel.
    static constexpr Event<std::u16string_view, VARIANT_BOOL*> BeforeNavigate2{250};
    static constexpr Event<std::u16string_view> NavigateComplete2{252};
    /// The address, the status, and whether to do without the browser's own page about that.
    static constexpr Event<std::u16string_view, LONG, VARIANT_BOOL*> NavigateError{271};
};
template <>
inline constexpr GUID idOf<DWebBrowserEvents2> = "{34A715A0-6587-11D0-924A-0020AFC7AC4D}"_guid;

}  // namespace tovan
