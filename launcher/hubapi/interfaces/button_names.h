#pragma once

#include <string_view>

#include "platform/com/object.h"

namespace tovan {

/// A task's IHubCommonDlg has this too, so that a question can be answered by its buttons alone.
struct IHubButtonNames : IUnknown {
    /// For the next ShowMsgBox or ShowAskDlg, from the left. An empty name leaves the usual one.
    virtual HRESULT NameButtons(std::u16string_view first, std::u16string_view second) = 0;
};
template <>
inline constexpr GUID idOf<IHubButtonNames> = "{7D0B6C52-93E4-4A1F-B8D7-2C5E61F04A39}"_guid;

}  // namespace tovan

/// The launcher's verbs for such buttons.
namespace tovan::hub_text {

inline constexpr int kVerbCancel = 1041;
inline constexpr int kVerbUseAnyway = 41994;
inline constexpr int kVerbDiscard = 41305;
inline constexpr int kVerbReplace = 41306;
inline constexpr int kVerbAnotherName = 41307;
inline constexpr int kVerbStop = 41640;
inline constexpr int kVerbGoOn = 41641;
inline constexpr int kVerbRecord = 41820;
inline constexpr int kVerbErase = 41821;
inline constexpr int kVerbKeep = 57365;

}  // namespace tovan::hub_text
