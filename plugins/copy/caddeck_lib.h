/*
 * Holds the fixed identities by which COM and the skin know the copy tasks: the type library,
 * empty dispatch interfaces, class IDs and the names of the task windows. BurnImagePage, for one,
 * takes its class ID and window name from here. The templates at the end tie each interface to its
 * ID and to the library, so that generic code finds both from the type alone.
 */
#pragma once

#include "platform/com/dual_interface.h"

/// CaddeckLib. These of its interfaces have no members: they only tell the classes apart.
namespace tovan {
namespace caddeck {

inline constexpr TypeLibrary kCaddeckLib{"{B58F5DF1-36B8-417B-B6CC-48295C41A433}"_guid,
                                         u"Caddeck 1.0 Type Library"};

struct IPlugin : IDispatch {};
struct IExactCopy : IDispatch {};
struct IBurnImage : IDispatch {};
struct ISaveImage : IDispatch {};

// COM clients ask for a class by such a value, so a changed one is no longer found by those that
// know the old.
inline constexpr GUID kPluginClass = "{57AFE8A1-C621-49AF-A800-D62A81617C7E}"_guid;
inline constexpr GUID kExactCopyClass = "{6123D5C0-0B6A-4B67-A692-C0863AB98CDA}"_guid;
inline constexpr GUID kBurnImageClass = "{090D3AD5-459B-47DC-BC31-2D671B70BF36}"_guid;
inline constexpr GUID kSaveImageClass = "{02165322-C29B-4B1B-94A2-98A07A2CA741}"_guid;

// For skins that offer the exact copy in other categories too
inline constexpr GUID kExactCopyInAudioTask = "{523C1EF2-05C3-4DCD-88B9-DCB9BF5563CD}"_guid;
// These two have class IDs and windows of their own, but no interface of their own.
inline constexpr GUID kExactCopyInDataTask = "{369A88DD-E5F5-4BF6-9721-27DFC65D8D7C}"_guid;

// The tasks' elements in the skin
inline constexpr std::u16string_view kExactCopyWindow = u"ExactCopy";
inline constexpr std::u16string_view kBurnImageWindow = u"BurnImage";
inline constexpr std::u16string_view kSaveImageWindow = u"SaveImage";
inline constexpr std::u16string_view kExactCopyInAudioWindow = u"ExactCopyInAudio";
inline constexpr std::u16string_view kExactCopyInDataWindow = u"ExactCopyInData";

}  // namespace caddeck

// Stands outside caddeck because a specialisation must be in a namespace that encloses its
// template.
template <>
inline constexpr GUID idOf<caddeck::IPlugin> = "{E76940ED-4F35-4B9F-A68E-E890478139F7}"_guid;
template <>
inline constexpr auto membersOf<caddeck::IPlugin> = members(caddeck::kCaddeckLib);
template <>
inline constexpr GUID idOf<caddeck::IExactCopy> = "{6D7BAC52-870D-46B5-B6A3-08BA7BA2019D}"_guid;
template <>
inline constexpr auto membersOf<caddeck::IExactCopy> = members(caddeck::kCaddeckLib);
template <>
inline constexpr GUID idOf<caddeck::IBurnImage> = "{37F6E7A1-E11A-4245-A9EE-50885CB3F3EC}"_guid;
template <>
inline constexpr auto membersOf<caddeck::IBurnImage> = members(caddeck::kCaddeckLib);
template <>
inline constexpr GUID idOf<caddeck::ISaveImage> = "{B7DE73AB-23CB-4EB7-8972-26523D3F0608}"_guid;
template <>
inline constexpr auto membersOf<caddeck::ISaveImage> = members(caddeck::kCaddeckLib);

}  // namespace tovan
