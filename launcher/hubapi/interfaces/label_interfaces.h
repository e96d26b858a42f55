/*
 * Describes a disc label piece by piece over COM: fields and tracks are set first, then one of the
 * launch calls hands them on. The interface is dual, so callers reach it through its vtable or by
 * dispatch id.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/com/dual_interface.h"

namespace tovan {

enum LabelField : LONG {
    LF_DiscTitle = 0,
    LF_Artist = 1,
    LF_Description = 2,
    /// Both counts are texts.
    LF_FolderCount = 3,
    LF_FileCount = 4,
    /// In kilobytes.
    LF_DiscSize = 5,
    /// In seconds.
    LF_DiscDuration = 6,
};

/// Collects what a disc label shall say, and hands it to a label program.
struct IHubDiscLabeler : IDispatch {
    virtual HRESULT SetString(LabelField field, std::u16string_view text) = 0;
    virtual HRESULT SetULong(LabelField field, DWORD value) = 0;
    // No track number is passed, so only the order of the calls can give the tracks theirs. A
    // track of 3:25 is passed as 205.
    virtual HRESULT AddAudioTrackInfo(std::u16string_view title, std::u16string_view artist,
                                      LONG seconds) = 0;
    virtual HRESULT AddDataTrackInfo(std::u16string_view title) = 0;
    virtual HRESULT LaunchData() = 0;
    virtual HRESULT LaunchAudio() = 0;
    /// With an empty label.
    virtual HRESULT Launch() = 0;
    // The answer comes in `installed`, apart from the HRESULT; VARIANT_TRUE is -1, so never
    // compare it with 1.
    virtual HRESULT IsInstalled(VARIANT_BOOL* installed) = 0;
};
template <>
inline constexpr GUID idOf<IHubDiscLabeler> = "{BA0ABF44-797B-4E07-A5B2-1D78EDA99D9C}"_guid;
// The ids 1 to 8 follow the order of declaration.
template <>
inline constexpr auto membersOf<IHubDiscLabeler> =
    members(kPluginApiLibrary, method<&IHubDiscLabeler::SetString>(1, u"SetString"),
            method<&IHubDiscLabeler::SetULong>(2, u"SetULong"),
            method<&IHubDiscLabeler::AddAudioTrackInfo>(3, u"AddAudioTrackInfo"),
            method<&IHubDiscLabeler::AddDataTrackInfo>(4, u"AddDataTrackInfo"),
            method<&IHubDiscLabeler::LaunchData>(5, u"LaunchData"),
            method<&IHubDiscLabeler::LaunchAudio>(6, u"LaunchAudio"),
            method<&IHubDiscLabeler::Launch>(7, u"Launch"),
            method<&IHubDiscLabeler::IsInstalled>(8, u"IsInstalled"));

}  // namespace tovan
