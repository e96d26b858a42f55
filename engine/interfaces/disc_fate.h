#pragma once

#include "platform/com/com_ptr.h"

namespace tovan {

/// What the last run of a task has made of the disc that it records, however it has ended.
enum class DiscFate {
    /// Nothing was sent to it.
    unchanged,
    /// An erase has begun and did not come to its end, so that its content is probably lost.
    erasing,
    /// It was erased or formatted, is blank and can be used.
    blank,
    /// The recording has begun, or a blank disc was not formatted to the end.
    begun,
    /// It holds all that was to be recorded. Only verifying can follow.
    complete,
};

/// Whether the disc has got anything of the recording. One that has not can be tried again.
constexpr bool isWrittenTo(DiscFate fate) {
    return fate >= DiscFate::begun;
}

/// Every task of either engine tells that, also while it runs.
struct IDiscFateQv : IUnknown {
    virtual HRESULT get_DiscFate(DiscFate* fate) = 0;
};
template <>
inline constexpr GUID idOf<IDiscFateQv> = "{6E0B7C14-39D2-4A85-B1F6-0C5D92E3A748}"_guid;

inline DiscFate fateOfDisc(IUnknown* task) {
    DiscFate fate = DiscFate::begun;
    if (const auto known = ComPtr(task).query<IDiscFateQv>()) known->get_DiscFate(&fate);
    return fate;
}

}  // namespace tovan
