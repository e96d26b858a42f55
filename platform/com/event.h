#pragma once

#include "platform/com/dispatch.h"

namespace tovan {

/// One event of an event interface: its number and what its sinks are told.
template <class Events, class... Types>
struct Event {
    DISPID id;
};

/// Base of event interfaces. They have no members to implement; they say which events there are,
/// for those who fire them (event_source.h) and those who want to know (event_sink.h).
///
///     struct IDiscTaskQvEvents : EventInterface<IDiscTaskQvEvents> {
///         static constexpr Event<IDriveQv*, LONG, VARIANT_BOOL*> OnInsertMedia{1};
///         static constexpr Event<> OnStart{2};
///     };
///     template <>
///     inline constexpr GUID idOf<IDiscTaskQvEvents> =
///     "{2071257A-F845-47D4-84E6-C49BA7994F66}"_guid;
///
/// An answer comes back through VARIANT_BOOL* or LONG*.
template <class Events>
struct EventInterface : IDispatch {
    template <class... Types>
    using Event = tovan::Event<Events, Types...>;
};

}  // namespace tovan
