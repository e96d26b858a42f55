#pragma once

#include "engine/interfaces/engine_types.h"
#include "platform/com/dual_interface.h"
#include "platform/com/event.h"

/// The interfaces of the disc engine are put together from groups of members. There are two
/// engines, Ostrel and Quillet, whose interfaces have different ids and versions; what is the same
/// in both is one group:
///
///     template <class Base>
///     struct BluRayRecorder : Base {
///         using Older = Base;
///         virtual HRESULT get_BDRecorder(VARIANT_BOOL* records) = 0;
///
///         static constexpr auto table() {
///             return members(membersOf<Base>,
///                            property<&BluRayRecorder::get_BDRecorder>(24, u"BDRecorder"));
///         }
///     };
///
/// The first group of an interface knows its `Engine`, whose other interfaces it mentions.
/// ostrel_lib.h and quillet_lib.h say which interface consists of what: `using IDriveQv4 =
/// BluRayRecorder<IDriveQv3>`. A member called "unused" or "reserved" only keeps its place.
namespace tovan {

template <class Group>
requires requires {
    Group::table();
}
inline constexpr auto membersOf<Group> = Group::table();

}  // namespace tovan
