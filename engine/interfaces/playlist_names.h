#pragma once

#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/ostrel_lib.h"

namespace tovan {

/// The newest version of the playlist task.
template <class Base>
struct PlaylistNames : Base {
    using Older = Base;
    /// Of the files and folders that the last disc calls differently, so that every system finds
    /// them; both are empty behind the last one.
    virtual HRESULT GetChangedName(LONG index, BSTR* own, BSTR* onDisc) = 0;
    /// The same as AddItem for a song that the client has found itself. No disk is asked.
    virtual HRESULT AddFoundItem(std::u16string_view name, const FoundFile& song, LONG index) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       method<&PlaylistNames::GetChangedName>(28, u"GetChangedName"));
    }
};

using IPlaylistNamesQv = PlaylistNames<Ostrel::PlaylistTaskQv>;
template <>
inline constexpr GUID idOf<IPlaylistNamesQv> = "{8E2B7A15-3C0D-4F69-A1D4-72F05B96CE38}"_guid;

}  // namespace tovan
