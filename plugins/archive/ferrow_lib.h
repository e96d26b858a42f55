#pragma once

#include "platform/com/dual_interface.h"

/// FerrowLib. Interfaces without members only tell the classes apart.
namespace tovan {
namespace ferrow {

inline constexpr TypeLibrary kFerrowLib{"{107A52B9-32D0-40F8-950F-6E79C6890A55}"_guid,
                                        u"Ferrow 1.0 Type Library"};

struct IPlugin : IDispatch {};
struct IQuickScanCtrl : IDispatch {};
struct IZelTask : IDispatch {};
struct IZelDropWnd : IDispatch {};
struct ISchedulerCtrl : IDispatch {};

/// What the quick scan panel asks of the data disc task.
struct IDataTask : IDispatch {
    virtual HRESULT AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                    const SAFEARRAY& includePaths,
                                    const SAFEARRAY& excludePaths) = 0;
    virtual HRESULT ClearScanCategories() = 0;
    /// For files written since a local FILETIME, or 0 for all. Returns when the scan is over.
    virtual HRESULT Scan(LONG timeLo, LONG timeHi) = 0;
};

/// What the schedule panel asks of the backup task.
struct IArchiveTask : IDispatch {
    /// Shows the schedule with that id.
    virtual HRESULT UpdateScheduledTask(LONG id) = 0;
    virtual HRESULT UpdateSize() = 0;
    /// What is shown belongs to no schedule any more.
    virtual HRESULT InvalidateCurrentTask() = 0;
    virtual HRESULT IsCurrentTaskChanged(VARIANT_BOOL* changed) = 0;
    virtual HRESULT IsOpticalDestination(VARIANT_BOOL* optical) = 0;
    /// How often the backup runs has been changed.
    virtual HRESULT FollowRepeat() = 0;
    /// Whether the user has changed something that would be gone once that schedule is shown.
    virtual HRESULT LosesChoices(LONG opened, VARIANT_BOOL* loses) = 0;
};

inline constexpr GUID kPluginClass = "{8E4630A2-4CF3-401D-9B19-CA5325349CC9}"_guid;
inline constexpr GUID kQuickScanCtrlClass = "{03FFEAB2-3FBB-4DE6-9DEF-C2A8862DEC21}"_guid;
inline constexpr GUID kDataTaskClass = "{D3597E9E-9CD8-486C-826B-16FF6CA4B158}"_guid;
inline constexpr GUID kZelTaskClass = "{326DADD4-3307-4ED1-A97B-29304BC5C881}"_guid;
inline constexpr GUID kZelDropWndClass = "{8AC2AFAE-D342-41AC-B9BE-E3E6508EA47E}"_guid;
inline constexpr GUID kArchiveTaskClass = "{2E6E3A14-F6F5-404E-AC33-87F20083074D}"_guid;
inline constexpr GUID kSchedulerCtrlClass = "{27AE3AD1-7A0C-4DDE-A649-CFB784EA8546}"_guid;

// Their elements in the skin
inline constexpr std::u16string_view kDataWindow = u"dataTask";
inline constexpr std::u16string_view kQuickScanWindow = u"quickScan";
inline constexpr std::u16string_view kArchiveWindow = u"archiveTask";
inline constexpr std::u16string_view kSchedulerWindow = u"scheduler";
inline constexpr std::u16string_view kZelWindow = u"zelTask";
inline constexpr std::u16string_view kZelDropWindow = u"ZelDropWnd";
inline constexpr std::u16string_view kZelMiniDropWindow = u"ZelMiniDropWnd";

}  // namespace ferrow

template <>
inline constexpr GUID idOf<ferrow::IPlugin> = "{C68AA840-CDA8-4A04-9159-43061A307E70}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IPlugin> = members(ferrow::kFerrowLib);
template <>
inline constexpr GUID idOf<ferrow::IQuickScanCtrl> = "{3147CB78-3D1C-4172-8CFC-B7CA952297BF}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IQuickScanCtrl> = members(ferrow::kFerrowLib);
template <>
inline constexpr GUID idOf<ferrow::IDataTask> = "{F5410610-AD5D-4A0B-B7F7-D98AA060A8A9}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IDataTask> =
    members(ferrow::kFerrowLib, method<&ferrow::IDataTask::AddScanCategory>(1, u"AddScanCategory"),
            method<&ferrow::IDataTask::ClearScanCategories>(2, u"ClearScanCategories"),
            method<&ferrow::IDataTask::Scan>(3, u"Scan"));
template <>
inline constexpr GUID idOf<ferrow::IZelTask> = "{C31B2018-F975-4F7F-883E-909BAF65E3C9}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IZelTask> = members(ferrow::kFerrowLib);
template <>
inline constexpr GUID idOf<ferrow::IZelDropWnd> = "{39FA4290-3A3C-4DFE-80CB-AF9C8CF8EAEE}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IZelDropWnd> = members(ferrow::kFerrowLib);
template <>
inline constexpr GUID idOf<ferrow::IArchiveTask> = "{62AC2496-713B-4329-A058-04BB05431F19}"_guid;
template <>
inline constexpr auto membersOf<ferrow::IArchiveTask> =
    members(ferrow::kFerrowLib,
            method<&ferrow::IArchiveTask::UpdateScheduledTask>(1, u"UpdateScheduledTask"),
            method<&ferrow::IArchiveTask::UpdateSize>(2, u"UpdateSize"),
            method<&ferrow::IArchiveTask::InvalidateCurrentTask>(3, u"InvalidateCurrentTask"),
            method<&ferrow::IArchiveTask::IsCurrentTaskChanged>(4, u"IsCurrentTaskChanged"),
            method<&ferrow::IArchiveTask::IsOpticalDestination>(5, u"IsOpticalDestination"),
            method<&ferrow::IArchiveTask::FollowRepeat>(6, u"FollowRepeat"),
            method<&ferrow::IArchiveTask::LosesChoices>(7, u"LosesChoices"));
template <>
inline constexpr GUID idOf<ferrow::ISchedulerCtrl> = "{40D24FAB-DC57-4AF7-9C9A-48EAFA7AA5EF}"_guid;
template <>
inline constexpr auto membersOf<ferrow::ISchedulerCtrl> = members(ferrow::kFerrowLib);

}  // namespace tovan
