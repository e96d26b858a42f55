#pragma once

#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/engine_types.h"
#include "launcher/hubapi/interfaces/hub_strings.h"

/// How the launcher and the plug-ins speak of the disc in a drive.
namespace tovan::hub_text {

inline constexpr struct {
    MediaPhysicalType medium;
    int text;
} kMediumNames[] = {
    {MPT_CDR, kMediumCdR},           {MPT_CDRW, kMediumCdRw},
    {MPT_DVDMR, kMediumDvdMinusR},   {MPT_DVDMRW, kMediumDvdMinusRw},
    {MPT_DVDPR, kMediumDvdPlusR},    {MPT_DVDPRW, kMediumDvdPlusRw},
    {MPT_DVDR9, kMediumDvdMinusRDl}, {MPT_DVDPR9, kMediumDvdPlusRDl},
    {MPT_DVDRAM, kMediumDvdRam},     {MPT_BDR, kMediumBdR},
    {MPT_BDRE, kMediumBdRe},         {MPT_HDR, kMediumHdDvdR},
};

/// Just "disc" for one that cannot be recorded on, such as a pressed CD.
constexpr int mediumName(MediaPhysicalType medium) {
    for (const auto& [known, text] : kMediumNames) {
        if (known == medium) return text;
    }
    return kMediumOther;
}

/// Why the last disc will not do while another is asked for. Its tray is open by then, so the text
/// must hold whatever is put there.
constexpr int objectionTo(bool isBlank, bool isOfKind, NeedMediaType needed) {
    if (isBlank || !isOfKind) return kDiscUnsuitable;
    if (needed & NMT_BLANK) return kDiscNotBlank;
    return needed & NMT_ERASABLE ? kDiscNotErasable : kDiscNotAppendable;
}

/// The same for what the asking task has against it, with %1 for its medium and %2 for the size
/// that is needed; 0 for nothing.
constexpr int textFor(DiscObjection objection) {
    switch (objection) {
        case DiscObjection::tooSmall:
            return kDiscTooSmallToErase;
        case DiscObjection::ofSameSet:
            return kDiscOfSameSet;
        case DiscObjection::swapped:
            return kEraseOtherDisc;
        case DiscObjection::none:
            break;
    }
    return 0;
}

/// What is true of a disc on which nothing was recorded, however that has ended.
constexpr int whatIsLeft(DiscFate fate) {
    switch (fate) {
        case DiscFate::unchanged:
            return kDiscUnchanged;
        case DiscFate::blank:
            return kDiscStillBlank;
        default:
            return kContentLost;
    }
}

}  // namespace tovan::hub_text
