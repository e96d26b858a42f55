#pragma once

#include <stop_token>

#include "platform/com/unknown.h"

namespace tovan {

/// The drives of both engines have this too, for whoever needs to know what is in there now, and
/// has a user who may give up.
struct IAwaitDiscQv : IUnknown {
    /// Looks at the drive anew, and dispatches messages until it has answered and a new disc has
    /// started up. 0xE0002025 when there is none, 0xE000202A when nothing is heard from the drive,
    /// and E_ABORT once that is stopped.
    virtual HRESULT AwaitDisc(const std::stop_token& stop) = 0;
};
template <>
inline constexpr GUID idOf<IAwaitDiscQv> = "{94E7C1B8-2F60-4D3A-A5B9-60D81C7E3F42}"_guid;

}  // namespace tovan
