#pragma once

#include "engine/interfaces/ostrel_lib.h"

namespace tovan {

/// What people hear of a track on the disc, but not of its file. Bits of a mask.
enum TrackChange : LONG {
    /// Quieter than the level that all were to be brought to: making up for so much would raise its
    /// noise.
    TC_TooQuiet = 1,
    /// It went beyond full scale.
    TC_TurnedDown = 2,
    /// Too short for a CD, so it ends with the beginning of the next.
    TC_FilledUp = 4,
    /// The next goes on from it, but has too little sound itself to give any, so silence lies
    /// between.
    TC_Torn = 8,
};

/// The newest version of the audio task.
template <class Base, class Track>
struct TrackOrder : Base {
    using Older = Base;
    /// Takes a track out and puts it in so that its index is `to`. No file is looked at, so this
    /// works for one that has vanished.
    virtual HRESULT MoveTrack(LONG from, LONG to) = 0;
    /// A track for a file that the caller has opened and measured, in frames. Inserting it then
    /// does not open the file again, which can take long.
    virtual HRESULT MakeTrack(std::u16string_view path, LONG length, ComPtr<Track>* track) = 0;
    /// What the CD-Text calls a track without a title, in each of its blocks. "%1" becomes the
    /// track's number on the disc, which lacks the files that cannot be played.
    virtual HRESULT SetStandInTitles(std::u16string_view western, std::u16string_view japanese) = 0;

    /// What is told of a track, once the recording has begun: a mask of TrackChange.
    virtual HRESULT GetTrackChanges(LONG index, LONG* changes) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&TrackOrder::MoveTrack>(25, u"MoveTrack"),
                       method<&TrackOrder::MakeTrack>(26, u"MakeTrack"),
                       method<&TrackOrder::SetStandInTitles>(28, u"SetStandInTitles"),
                       method<&TrackOrder::GetTrackChanges>(29, u"GetTrackChanges"));
    }
};

using ITrackOrderQv = TrackOrder<Ostrel::AudioTaskQv, Ostrel::ITrackQv>;
template <>
inline constexpr GUID idOf<ITrackOrderQv> = "{B4D1F6C8-7E25-4A90-8C3B-59E07A6D12F4}"_guid;

}  // namespace tovan
