#pragma once

#include "platform/com/dual_interface.h"
#include "platform/com/event.h"

// What the classes of the test server look like from outside.
namespace tovan {

inline constexpr TypeLibrary kCounterLibrary{"{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C01}"_guid,
                                             u"Counter 1.0 Type Library"};
inline constexpr GUID kCounterClass = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C02}"_guid;
inline constexpr GUID kSharedCounterClass = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C03}"_guid;
inline constexpr GUID kForgottenClass = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C04}"_guid;

struct ICounter : IDispatch {
    virtual HRESULT get_Value(LONG* value) = 0;
    /// Tells the sinks, which may refuse the step.
    virtual HRESULT Add(LONG step, LONG* value) = 0;
};
template <>
inline constexpr GUID idOf<ICounter> = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C05}"_guid;
template <>
inline constexpr auto membersOf<ICounter> = members(kCounterLibrary,
                                                    property<&ICounter::get_Value>(1, u"Value"),
                                                    method<&ICounter::Add>(2, u"Add"));

struct ICounterEvents : EventInterface<ICounterEvents> {
    static constexpr Event<LONG, VARIANT_BOOL*> OnAdd{1};
};
template <>
inline constexpr GUID idOf<ICounterEvents> = "{9D2A6C10-7C57-4D0B-8C06-3E5F0A7B1C06}"_guid;

}  // namespace tovan
