/*
 * Gives the plugin's COM types their identity: the type library, the class ids, the interfaces and
 * the names of the task windows in the skin. An interface is an empty struct here, and the
 * templates idOf and membersOf supply its id and library by type. Another interface takes the same
 * three parts.
 */
#pragma once

#include "platform/com/dual_interface.h"

/// BrantorLib. Its interfaces have no members: they only tell the classes apart.
namespace tovan {
namespace brantor {

inline constexpr TypeLibrary kBrantorLib{"{244D9467-0F41-4A9F-B935-2F3503AF1658}"_guid,
                                         u"Brantor 1.0 Type Library"};

struct IPlugin : IDispatch {};
struct IAudioCDTask : IDispatch {};
struct IJukeboxCDTask : IDispatch {};
struct IConvertTask : IDispatch {};

// COM clients find a class by this id, so a changed one is a different class to them. The
// interface ids below are separate from these.
inline constexpr GUID kPluginClass = "{6DCEC11E-6084-4508-A5B1-A186E1134071}"_guid;
inline constexpr GUID kAudioCDTaskClass = "{8E376824-EA6C-4CB7-AA05-A30CB84D359B}"_guid;
inline constexpr GUID kJukeboxCDTaskClass = "{3A44A6DA-3D0A-4FD5-8CF3-7704298B60C4}"_guid;
inline constexpr GUID kConvertTaskClass = "{5FE596AF-35D6-463B-94B5-7760DA96FEC7}"_guid;

// The tasks' elements in the skin
inline constexpr std::u16string_view kAudioCDWindow = u"AudioCDTask";
inline constexpr std::u16string_view kJukeboxWindow = u"JukeboxCDTask";
inline constexpr std::u16string_view kConvertWindow = u"ConvertTask";

}  // namespace brantor

// These stand outside brantor because a specialization must be declared in a namespace that
// encloses its template.
template <>
inline constexpr GUID idOf<brantor::IPlugin> = "{E4688932-BD99-4926-98AE-8F15A067492C}"_guid;
// Names the library alone, in keeping with an interface without members.
template <>
inline constexpr auto membersOf<brantor::IPlugin> = members(brantor::kBrantorLib);
template <>
inline constexpr GUID idOf<brantor::IAudioCDTask> = "{4F03D72F-E948-4CD4-99ED-9896387EAA6C}"_guid;
template <>
inline constexpr auto membersOf<brantor::IAudioCDTask> = members(brantor::kBrantorLib);
template <>
inline constexpr GUID idOf<brantor::IJukeboxCDTask> = "{6B77A11C-B31B-4DE3-B8E8-69B43EF0EC51}"_guid;
template <>
inline constexpr auto membersOf<brantor::IJukeboxCDTask> = members(brantor::kBrantorLib);
template <>
inline constexpr GUID idOf<brantor::IConvertTask> = "{3C3199B5-CF84-4FE7-97B4-4764E7703705}"_guid;
template <>
inline constexpr auto membersOf<brantor::IConvertTask> = members(brantor::kBrantorLib);

}  // namespace tovan
