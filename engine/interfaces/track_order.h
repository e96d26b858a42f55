#pragma once

#include "engine/interfaces/ostrel_lib.h"

namespace tovan {

/// The newest version of the audio task.
template <class Base>
struct TrackOrder : Base {
    using Older = Base;
    /// Takes a track out and puts it in so that its index is `to`. No file is looked at, so this
    /// works for one that has vanished.
    virtual HRESULT MoveTrack(LONG from, LONG to) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&TrackOrder::MoveTrack>(25, u"MoveTrack"));
    }
};

using ITrackOrderQv = TrackOrder<Ostrel::AudioTaskQv>;
template <>
inline constexpr GUID idOf<ITrackOrderQv> = "{B4D1F6C8-7E25-4A90-8C3B-59E07A6D12F4}"_guid;

}  // namespace tovan
