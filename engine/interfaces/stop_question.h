#pragma once

#include "platform/com/com_ptr.h"
#include "platform/com/variant_type.h"

namespace tovan {

/// Among the launcher's objects for each task.
struct IStopQuestion : IUnknown {
    /// Whether the user is deciding on a stop of the task's run, is pressing a button that may be
    /// its Cancel, or has decided on it.
    virtual HRESULT get_IsOpen(VARIANT_BOOL* isOpen) = 0;
};
template <>
inline constexpr GUID idOf<IStopQuestion> = "{B27F4D0A-51C6-4E9B-8A3D-F4096C17E25B}"_guid;

/// Every task of either engine has this.
struct IStoppableQv : IUnknown {
    /// As long as that question is open, no run begins to change its disc.
    virtual HRESULT put_StopQuestion(IStopQuestion* question) = 0;
};
template <>
inline constexpr GUID idOf<IStoppableQv> = "{0E95A3C7-6D18-4B2F-9F40-82D7B1C5E36A}"_guid;

inline void heedStopQuestion(IUnknown* task, const ComPtr<IStopQuestion>& question) {
    if (const auto stoppable = ComPtr(task).query<IStoppableQv>())
        stoppable->put_StopQuestion(question.get());
}

}  // namespace tovan
