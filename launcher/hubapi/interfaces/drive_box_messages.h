#pragma once

#include <cstddef>

#include "platform/window/messages.h"

/// What a plug-in may send to a "driveComboBox" in its window. Texts are `char16_t*` and end with a
/// zero.
namespace tovan::drive_box {

/// Of the buffer of kGetItemPath, with the zero.
inline constexpr std::size_t kPathBuffer = 260;
/// The path of the entry that asks for a folder.
inline constexpr char16_t kBrowsePath[] = u"BROWSE";

inline constexpr UINT kRefill = WM_USER + 500;
/// wParam: the row; lParam: a buffer or null. Answers the path's length plus one, or 0 when there
/// is no path or the buffer cannot hold it.
inline constexpr UINT kGetItemPath = WM_USER + 501;
/// lParam: the path.
inline constexpr UINT kSetBrowsedPath = WM_USER + 502;
/// wParam: the size of the buffer in lParam.
inline constexpr UINT kGetBrowsedPath = WM_USER + 503;
/// wParam: whether only DVD recorders are listed.
inline constexpr UINT kSetDvdOnly = WM_USER + 504;

}  // namespace tovan::drive_box
