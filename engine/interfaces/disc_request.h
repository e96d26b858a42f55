#pragma once

#include "engine/interfaces/engine_values.h"

namespace tovan {

/// Why a task that asks for a disc would not have the one that is in, not even erased.
enum class DiscObjection : LONG {
    none,
    /// What it records would still not go on that disc.
    tooSmall,
    /// It has recorded the disc itself, as one of the set that it is making.
    ofSameSet,
    /// It was to erase a disc, and finds another in its place.
    swapped,
};

/// The drives of both engines have this too, for whoever brings a disc to a task.
struct IDiscRequestQv : IUnknown {
    /// Also none while no task asks.
    virtual HRESULT get_Objection(DiscObjection* objection) = 0;
    /// What a disc must hold to be of any use to the task that asks; 0 where any size will do.
    virtual HRESULT get_LeastKB(LONG* kilobytes) = 0;
    /// The user agrees to lose what is on that disc. The task that asks for a blank one erases it
    /// as its last step before it records. Fails when there is no such task.
    virtual HRESULT LetErase(IUnknown* disc, VARIANT_BOOL fully) = 0;
    /// What lies on the open tray is nobody's answer to the next task that needs a disc: it asks
    /// for one before it closes the tray. Holds until that, or until somebody else has closed it.
    virtual HRESULT LeaveOpen() = 0;
};
template <>
inline constexpr GUID idOf<IDiscRequestQv> = "{5C0D93B7-8E41-4F2A-B6D3-17A94E60C85F}"_guid;

inline DiscObjection objectionOf(IUnknown* drive) {
    return valueOf(ComPtr(drive).query<IDiscRequestQv>(), &IDiscRequestQv::get_Objection);
}
inline LONG leastKBFor(IUnknown* drive) {
    return valueOf(ComPtr(drive).query<IDiscRequestQv>(), &IDiscRequestQv::get_LeastKB);
}

}  // namespace tovan
