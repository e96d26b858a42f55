#pragma once

#include <cstdint>

#include "platform/com/com_ptr.h"
#include "platform/com/variant_type.h"

namespace tovan {

/// What an IDiscQv of either engine tells of its disc besides: which one it is, and whether what
/// is read from it is all there was.
struct IDiscReadingQv : IUnknown {
    /// Another one once another disc is in, or it holds something else; 0 without a disc.
    virtual HRESULT get_Reading(std::uint64_t* reading) = 0;
    /// The same whenever the disc comes in, until it is written to; 0 for a blank disc or none.
    virtual HRESULT get_Fingerprint(std::uint64_t* fingerprint) = 0;
    /// Its last recording was stopped, or never finished.
    virtual HRESULT get_Incomplete(VARIANT_BOOL* incomplete) = 0;
    /// It is an image whose sound files have more than a CD, and so than what is read from it.
    virtual HRESULT get_FromFinerSound(VARIANT_BOOL* finer) = 0;
    /// It is an image that does not tell of what kind of disc it is. That which the other members
    /// name is the smallest with room for it.
    virtual HRESULT get_MediumUnknown(VARIANT_BOOL* unknown) = 0;
    /// It is an image that was verified, and does not hold what it should.
    virtual HRESULT get_Damaged(VARIANT_BOOL* damaged) = 0;
};
template <>
inline constexpr GUID idOf<IDiscReadingQv> = "{B2C9E0F4-5D17-4E63-9A8B-7F31D60C2E95}"_guid;

inline bool areAlike(IUnknown* one, IUnknown* other,
                     HRESULT (IDiscReadingQv::*get)(std::uint64_t*)) {
    const auto factOf = [get](IUnknown* disc) {
        std::uint64_t fact = 0;
        if (const auto known = ComPtr(disc).query<IDiscReadingQv>()) (known.get()->*get)(&fact);
        return fact;
    };
    const std::uint64_t fact = factOf(one);
    return fact != 0 && fact == factOf(other);
}
/// Whether no other disc has come in since the first of them was read.
inline bool isSameDisc(IUnknown* one, IUnknown* other) {
    return areAlike(one, other, &IDiscReadingQv::get_Reading);
}
/// Whether it may be the same disc, wherever it has been in between. A copy on the same kind of
/// disc cannot be told from it, not even one that was broken off.
inline bool mayBeSameDisc(IUnknown* one, IUnknown* other) {
    return areAlike(one, other, &IDiscReadingQv::get_Fingerprint);
}

inline bool tells(IUnknown* disc, HRESULT (IDiscReadingQv::*get)(VARIANT_BOOL*)) {
    VARIANT_BOOL fact = false;
    if (const auto known = ComPtr(disc).query<IDiscReadingQv>()) (known.get()->*get)(&fact);
    return fact;
}
/// Whether something may be missing on the disc, since its recording was broken off.
inline bool isIncomplete(IUnknown* disc) {
    return tells(disc, &IDiscReadingQv::get_Incomplete);
}
inline bool isDamaged(IUnknown* disc) {
    return tells(disc, &IDiscReadingQv::get_Damaged);
}
/// Whether nobody can say if that image is of a CD, a DVD or another disc.
inline bool isMediumUnknown(IUnknown* disc) {
    return tells(disc, &IDiscReadingQv::get_MediumUnknown);
}

}  // namespace tovan
