#pragma once

#include "platform/window/messages.h"

/// What the data disc task sends to its quick scan panel.
namespace tovan::ferrow::quick_scan {

inline constexpr UINT kReset = WM_USER + 500;
/// A recording is complete: "changed since" becomes now.
inline constexpr UINT kRecorded = WM_USER + 501;
/// wParam: percent, or -1 for no bar. Answers E_FAIL once the user has cancelled.
inline constexpr UINT kProgress = WM_USER + 502;
/// lParam: the folder to search, a `char16_t*` that ends with a zero.
inline constexpr UINT kSetSource = WM_USER + 503;
/// wParam: the size of the `char16_t` buffer in lParam.
inline constexpr UINT kGetSource = WM_USER + 504;

}  // namespace tovan::ferrow::quick_scan
