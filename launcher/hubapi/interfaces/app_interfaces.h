/*
 * Declares the COM interfaces through which a plug-in reaches the launcher. A plug-in starts at
 * IHubApp, whose two query methods hand out the other objects by GUID, either for one task's
 * window or for the plug-in as a whole. Each interface here has three parts that must agree: the
 * struct, whose order of virtual functions is the binary layout, its GUID in idOf, and the table
 * in membersOf, which gives the numbers and names for calls through IDispatch. Results come back
 * through pointers, since the return value is an HRESULT.
 */
#pragma once

#include "launcher/hubapi/interfaces/job_file_types.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/base/flags.h"
#include "platform/com/dual_interface.h"

/// A plug-in's door into the launcher, and the services that belong to no task.
namespace tovan {

// Each value is a bit of its own, so they can be combined: TFT_TempDir with TFT_Unique is 2 + 4 =
// 6. A further flag would have to be 16.
enum TempFileType : LONG {
    TFT_TempFile = 1,
    TFT_TempDir = 2,
    TFT_Unique = 4,
    TFT_DontCreate = 8,
};
// Marks the values as combinable. By the plain rules of C++, TFT_TempDir | TFT_Unique is just a
// number, which doesn't turn back into a TempFileType without a cast.
template <>
inline constexpr bool isFlags<TempFileType> = true;

// These are plain numbers, not bits, and so have no isFlags: WCT_Restore | WCT_Maximize would be
// 3, which is WCT_Minimize.
enum WindowCmdType : LONG {
    WCT_Restore = 1,
    WCT_Maximize = 2,
    WCT_Minimize = 3,
    WCT_Close = 4,
    WCT_Save = 5,
};

// The keys for the launcher's own settings in IHubConfig. Plug-ins are compiled with these
// numbers, so a new item needs a new number at the end. As the underlying type is fixed, a caller
// can also pass a number that isn't listed here.
enum ConfigItemType : LONG {
    CIT_RecordSpeedCD = 1,
    CIT_RecordSpeedDVD = 2,
    CIT_EnableOverBurn = 3,
    CIT_OverBurnAmount = 4,
    CIT_RecordMemCache = 5,
    CIT_PromptToSave = 6,
    CIT_EnableAudioLookup = 7,
};

/// What it hands out is also a pointer to the interface that was asked for.
struct IHubApp : IDispatch {
    /// IHubTaskUI, IHubCommonDlg, IHubQuickFind, IHubQuickFind2, IHubScheduler, IHubPlayControl or
    /// the task's IPluginTask.
    virtual HRESULT QueryTaskObject(std::u16string_view taskWindowName, GUID id,
                                    ComPtr<IUnknown>* object) = 0;
    /// IHubFunctions, IHubConfig, IHubPConfig, IHubBrowseForPath, IHubDiscLabeler or IHubTaskFile.
    virtual HRESULT QueryPluginObject(GUID id, ComPtr<IUnknown>* object) = 0;
};
// Compiled plug-ins ask for the interface by this value. Should the functions of the struct change
// their order or parameters, the same GUID would lead such a plug-in to call the wrong function.
template <>
inline constexpr GUID idOf<IHubApp> = "{ED3A0C49-8DA9-4152-BBD1-2F49BF6B4A80}"_guid;
// The numbers are the dispatch ids. A caller through IDispatch may look one up by name once and
// then keep using it, so neither number nor name can change freely.
template <>
inline constexpr auto membersOf<IHubApp> =
    members(kPluginApiLibrary, method<&IHubApp::QueryTaskObject>(1, u"QueryTaskObject"),
            method<&IHubApp::QueryPluginObject>(2, u"QueryPluginObject"));

// One object serves the whole plug-in, so the functions that concern a certain task take its
// window name.
struct IHubFunctions : IDispatch {
    /// Empty when no place has that much room.
    virtual HRESULT GetTempFile(TempFileType flags, std::u16string_view prefix,
                                LONG kilobytesNeeded, BSTR* path) = 0;
    /// One of the launcher's own strings.
    virtual HRESULT GetString(LONG id, BSTR* text) = 0;
    // A LONG of kilobytes reaches 2,147,483,647, just under 2 TB, where one of bytes would end
    // just under 2 GB.
    virtual HRESULT FormatKB(LONG kilobytes, BSTR* text) = 0;
    virtual HRESULT FormatTime(LONG seconds, BSTR* text) = 0;
    /// The number counts as unsigned.
    virtual HRESULT FormatNumber(LONG number, BSTR* text) = 0;
    virtual HRESULT get_AppName(BSTR* name) = 0;
    virtual HRESULT PumpMessages(LONG milliseconds) = 0;
    virtual HRESULT SendWindowCmd(WindowCmdType command) = 0;
    /// A COLORREF.
    virtual HRESULT GetXMLColor(std::u16string_view xmlId, LONG* color) = 0;
    virtual HRESULT GetXMLString(std::u16string_view xmlId, BSTR* text) = 0;
    /// The number of an HFONT, which stays the skin's.
    virtual HRESULT GetXMLFont(std::u16string_view xmlId, LONG* font) = 0;
    // In COM true is VARIANT_TRUE, which is -1, and false is 0. A comparison with VARIANT_TRUE
    // misses a plain 1, so test such values against 0.
    virtual HRESULT EnableCDLookup(VARIANT_BOOL enable) = 0;
    virtual HRESULT LaunchHelp(std::u16string_view helpPath) = 0;
    /// Only keeps the place of the members after it.
    virtual HRESULT Reserved() = 0;
    // Stands apart from get_AppName because its place in the vtable is fixed. Moved up beside it,
    // it would shift every function in between by one.
    virtual HRESULT get_AppFullName(BSTR* name) = 0;
    virtual HRESULT LaunchTutorial(std::u16string_view page) = 0;
    /// With `notifyTask` the file goes to that task, without it to IPluginApp::ExecPluginCommand.
    virtual HRESULT RegisterLegacyJobLoad(std::u16string_view taskWindowName, JobFileType type,
                                          VARIANT_BOOL notifyTask) = 0;
    virtual HRESULT RegisterOpenFileFilter(std::u16string_view taskWindowName,
                                           std::u16string_view filter, VARIANT_BOOL notifyTask) = 0;
    // Takes the drive as text, whereas the media prompts of IHubCommonDlg want the engine's drive
    // object.
    virtual HRESULT Eject(std::u16string_view drive) = 0;
    virtual HRESULT get_MiniMode(VARIANT_BOOL* miniMode) = 0;
    virtual HRESULT Trace(std::u16string_view message) = 0;
    virtual HRESULT NavigateToTask(std::u16string_view taskWindowName) = 0;
    virtual HRESULT get_SavePath(BSTR* path) = 0;
    /// As RegisterOpenFileFilter, but the open dialog doesn't offer the filter.
    virtual HRESULT RegisterFileAssociations(std::u16string_view taskWindowName,
                                             std::u16string_view filter,
                                             VARIANT_BOOL notifyTask) = 0;
    // The last function, with the highest number. A further one belongs below it in the struct and
    // gets 26 in the table, so that the places of the others stay.
    virtual HRESULT GetRedirectURL(std::u16string_view redirectType, BSTR* url) = 0;
};
template <>
inline constexpr GUID idOf<IHubFunctions> = "{3CC8D09C-C534-427B-AE2A-CFDD11720719}"_guid;
// The numbers follow the order of the struct, Reserved included. `property` takes the name without
// its get_, so a script reads AppName like a variable, while `method` entries are called.
template <>
inline constexpr auto membersOf<IHubFunctions> =
    members(kPluginApiLibrary, method<&IHubFunctions::GetTempFile>(1, u"GetTempFile"),
            method<&IHubFunctions::GetString>(2, u"GetString"),
            method<&IHubFunctions::FormatKB>(3, u"FormatKB"),
            method<&IHubFunctions::FormatTime>(4, u"FormatTime"),
            method<&IHubFunctions::FormatNumber>(5, u"FormatNumber"),
            property<&IHubFunctions::get_AppName>(6, u"AppName"),
            method<&IHubFunctions::PumpMessages>(7, u"PumpMessages"),
            method<&IHubFunctions::SendWindowCmd>(8, u"SendWindowCmd"),
            method<&IHubFunctions::GetXMLColor>(9, u"GetXMLColor"),
            method<&IHubFunctions::GetXMLString>(10, u"GetXMLString"),
            method<&IHubFunctions::GetXMLFont>(11, u"GetXMLFont"),
            method<&IHubFunctions::EnableCDLookup>(12, u"EnableCDLookup"),
            method<&IHubFunctions::LaunchHelp>(13, u"LaunchHelp"),
            method<&IHubFunctions::Reserved>(14, u"Reserved"),
            property<&IHubFunctions::get_AppFullName>(15, u"AppFullName"),
            method<&IHubFunctions::LaunchTutorial>(16, u"LaunchTutorial"),
            method<&IHubFunctions::RegisterLegacyJobLoad>(17, u"RegisterLegacyJobLoad"),
            method<&IHubFunctions::RegisterOpenFileFilter>(18, u"RegisterOpenFileFilter"),
            method<&IHubFunctions::Eject>(19, u"Eject"),
            property<&IHubFunctions::get_MiniMode>(20, u"MiniMode"),
            method<&IHubFunctions::Trace>(21, u"Trace"),
            method<&IHubFunctions::NavigateToTask>(22, u"NavigateToTask"),
            property<&IHubFunctions::get_SavePath>(23, u"SavePath"),
            method<&IHubFunctions::RegisterFileAssociations>(24, u"RegisterFileAssociations"),
            method<&IHubFunctions::GetRedirectURL>(25, u"GetRedirectURL"));

/// A plug-in's own settings, the user's or the machine's, and some of the launcher's.
struct IHubConfig : IDispatch {
    // `user` chooses between the user's settings and the machine's, in this and the next three
    // functions.
    virtual HRESULT SetConfigItem(VARIANT_BOOL user, std::u16string_view item,
                                  std::u16string_view value) = 0;
    virtual HRESULT SetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG value) = 0;
    virtual HRESULT GetConfigItem(VARIANT_BOOL user, std::u16string_view item, BSTR* value) = 0;
    virtual HRESULT GetConfigItemLong(VARIANT_BOOL user, std::u16string_view item, LONG* value) = 0;
    // The launcher's own settings go by ConfigItemType instead of a name and have no `user` flag.
    // What that enum doesn't list can't be reached by this way.
    virtual HRESULT GetConfigItemHubLong(ConfigItemType item, LONG* value) = 0;
    // Asks for the setting of one drive. It has no counterpart for writing, as
    // SetConfigItemHubLong takes no drive.
    virtual HRESULT GetConfigItemHubDriveLong(ConfigItemType item, std::u16string_view drive,
                                              LONG* value) = 0;
    // The functions for the list take no name of their own, so the name belongs to the state of
    // this object. Set it before reading, adding to or clearing a list.
    virtual HRESULT put_MRUName(std::u16string_view name) = 0;
    virtual HRESULT get_MRUName(BSTR* name) = 0;
    virtual HRESULT put_MRUSize(LONG size) = 0;
    virtual HRESULT get_MRUSize(LONG* size) = 0;
    /// Oldest first.
    virtual HRESULT get_MRUList(SAFEARRAY* entries) = 0;
    virtual HRESULT MRUAdd(std::u16string_view entry) = 0;
    virtual HRESULT MRUClear() = 0;
    /// Gives a recording task of the engine the user's speeds and cache size.
    virtual HRESULT SetupRecordFlags(IUnknown* task) = 0;
    // Belongs to GetConfigItemHubLong by its purpose, but stands last so that the functions before
    // it keep their places in the vtable.
    virtual HRESULT SetConfigItemHubLong(ConfigItemType item, LONG value) = 0;
};
template <>
inline constexpr GUID idOf<IHubConfig> = "{49DF3F6F-2A23-449E-9CD5-22A457823CFD}"_guid;
// A property has one number for two functions, the getter named first here although the struct
// declares the setter first. So numbers and places in the struct drift apart: MRUList has number 9
// but is the eleventh function.
template <>
inline constexpr auto membersOf<IHubConfig> = members(
    kPluginApiLibrary, method<&IHubConfig::SetConfigItem>(1, u"SetConfigItem"),
    method<&IHubConfig::SetConfigItemLong>(2, u"SetConfigItemLong"),
    method<&IHubConfig::GetConfigItem>(3, u"GetConfigItem"),
    method<&IHubConfig::GetConfigItemLong>(4, u"GetConfigItemLong"),
    method<&IHubConfig::GetConfigItemHubLong>(5, u"GetConfigItemHubLong"),
    method<&IHubConfig::GetConfigItemHubDriveLong>(6, u"GetConfigItemHubDriveLong"),
    property<&IHubConfig::get_MRUName, &IHubConfig::put_MRUName>(7, u"MRUName"),
    property<&IHubConfig::get_MRUSize, &IHubConfig::put_MRUSize>(8, u"MRUSize"),
    property<&IHubConfig::get_MRUList>(9, u"MRUList"), method<&IHubConfig::MRUAdd>(10, u"MRUAdd"),
    method<&IHubConfig::MRUClear>(11, u"MRUClear"),
    method<&IHubConfig::SetupRecordFlags>(12, u"SetupRecordFlags"),
    method<&IHubConfig::SetConfigItemHubLong>(13, u"SetConfigItemHubLong"));

/// Reads a product configuration file.
struct IHubPConfig : IDispatch {
    // Comes before GetValue, which takes no path and so depends on the file loaded here.
    virtual HRESULT Load(std::u16string_view path) = 0;
    // The value comes as text, also where it is a number, so converting it is up to the caller.
    virtual HRESULT GetValue(std::u16string_view section, std::u16string_view item,
                             BSTR* value) = 0;
};
template <>
inline constexpr GUID idOf<IHubPConfig> = "{3A1996F3-CF28-423B-B17C-6E66A5BDD776}"_guid;
template <>
inline constexpr auto membersOf<IHubPConfig> = members(kPluginApiLibrary,
                                                       method<&IHubPConfig::Load>(1, u"Load"),
                                                       method<&IHubPConfig::GetValue>(2,
                                                                                      u"GetValue"));

/// Reads a job file of an older recording program. What a job doesn't have is left as it was.
struct IHubTaskFile : IDispatch {
    /// Succeeds in any case; the job type tells whether the file could be read.
    virtual HRESULT Load(std::u16string_view path) = 0;
    // `index` runs from 0 to IndexItemCount - 1. With any other, HubTaskFile leaves `value` alone,
    // so the caller should set it beforehand and not rely on the HRESULT alone.
    virtual HRESULT GetIndexItem(LONG index, IndexItemStringType item, BSTR* value) = 0;
    virtual HRESULT GetIndexItemLong(LONG index, IndexItemLongType item, LONG* value) = 0;
    // 0 after a file that couldn't be read, even if the one before it had items.
    virtual HRESULT get_IndexItemCount(LONG* count) = 0;
    // For what concerns the whole job, such as the disc title or volume label, and so without an
    // index.
    virtual HRESULT GetItem(ItemStringType item, BSTR* value) = 0;
    virtual HRESULT GetItemLong(ItemLongType item, LONG* value) = 0;
    // Ask for this right after Load: JFT_Unknown means that the file was not understood.
    virtual HRESULT get_JobType(JobFileType* type) = 0;
};
template <>
inline constexpr GUID idOf<IHubTaskFile> = "{3BEE4284-3451-4947-A0F5-568BA746EB83}"_guid;
// IndexItemCount and JobType are properties without a setter, so a caller through IDispatch can
// read but not assign them. What a job contains changes through Load alone.
template <>
inline constexpr auto membersOf<IHubTaskFile> =
    members(kPluginApiLibrary, method<&IHubTaskFile::Load>(1, u"Load"),
            method<&IHubTaskFile::GetIndexItem>(2, u"GetIndexItem"),
            method<&IHubTaskFile::GetIndexItemLong>(3, u"GetIndexItemLong"),
            property<&IHubTaskFile::get_IndexItemCount>(4, u"IndexItemCount"),
            method<&IHubTaskFile::GetItem>(5, u"GetItem"),
            method<&IHubTaskFile::GetItemLong>(6, u"GetItemLong"),
            property<&IHubTaskFile::get_JobType>(7, u"JobType"));

}  // namespace tovan
