/*
 * Translates the recorder's description of a disc into the types, masks and names that clients
 * use, and into the abilities a drive needs to write it. The table kKinds answers for physicalType
 * and abilitiesFor. For isMedia, properties gathers all that is true of the disc in one mask,
 * which is then held against the mask asked for. Nothing is kept between calls; the answers depend
 * on the disc and on what the Build knows.
 */
#include "engine/disclib/disc_kinds.h"

#include <algorithm>

#include "outside/recorder/library.h"

namespace tovan::engine {
namespace {

using recorder::Disc;
using recorder::DiscState;
using recorder::Family;
using recorder::Medium;

/// A kind of medium as clients and drives know it.
struct Kind {
    Medium medium;
    MediaPhysicalType type;
    MediaPhysicalType typeOfTwoLayers;
    // Zero means that no drive writes this medium, as with the ROM kinds.
    std::uint32_t ability = 0;
    // Takes over the member before it unless a row gives its own, so bdR needs the same ability
    // for one layer as for two, while dvdPlusR needs a different one.
    std::uint32_t abilityForTwoLayers = ability;
};

constexpr Kind kKinds[] = {
    {Medium::cdR, MPT_CDR, MPT_CDR, recorder::kWritesCdR},
    {Medium::cdRw, MPT_CDRW, MPT_CDRW, recorder::kWritesCdRw},
    {Medium::dvdMinusR, MPT_DVDMR, MPT_DVDR9, recorder::kWritesDvdMinusR,
     recorder::kWritesDvdMinusRTwoLayers},
    {Medium::dvdMinusRw, MPT_DVDMRW, MPT_DVDMRW, recorder::kWritesDvdMinusRw},
    {Medium::dvdRam, MPT_DVDRAM, MPT_DVDRAM, recorder::kWritesDvdRam},
    {Medium::dvdPlusR, MPT_DVDPR, MPT_DVDPR9, recorder::kWritesDvdPlusR,
     recorder::kWritesDvdPlusRTwoLayers},
    {Medium::dvdPlusRw, MPT_DVDPRW, MPT_DVDPRW, recorder::kWritesDvdPlusRw},
    {Medium::bdRe, MPT_BDRE, MPT_BDRE, recorder::kWritesBdRe},
    {Medium::bdR, MPT_BDR, MPT_BDR, recorder::kWritesBdR},
    {Medium::hdDvdR, MPT_HDR, MPT_HDR, recorder::kWritesHdDvdR},
    {Medium::bdRom, Build::knowsBdRom ? MPT_BDROM : MPT_None,
     Build::knowsBdRom ? MPT_BDROM : MPT_None},
    {Medium::hdDvdRom, MPT_HDROM, MPT_HDROM},
};

// Null for a medium without a row; callers turn that into MPT_None or no abilities.
const Kind* kindOf(Medium medium) {
    const auto* const found = std::ranges::find(kKinds, medium, &Kind::medium);
    return found == std::end(kKinds) ? nullptr : found;
}

/// What a disc is, in the bits of a mask.
NeedMediaType properties(const Disc& disc, NeedMediaType need) {
    const auto is = [](bool condition, NeedMediaType bits) {
        return condition ? bits : NeedMediaType{};
    };
    // Each disc gets one side of both pairs, blank or not and erasable or not. A blank CD-R starts
    // with NMT_DISC, NMT_BLANK, NMT_AO and NMT_APPEND, since a blank disc counts as appendable
    // too.
    NeedMediaType all = NMT_DISC | (disc.blank() ? NMT_BLANK : NMT_NONBLANK) |
                        (IsErasable(disc) ? NMT_ERASABLE | NMT_RW : NMT_AO) |
                        is(isAppendable(disc), NMT_APPEND) | is(disc.hasAudio(), NMT_AUDIO);
    // NMT_DVDAO goes only to the write-once kinds; the test for NMT_FINALIZABLE at the end relies
    // on that.
    switch (disc.medium) {
        case Medium::dvdMinusR:
            all |= NMT_DVDMinus | NMT_DVDR | NMT_DVDAO;
            break;
        case Medium::dvdPlusR:
            all |= NMT_DVDPlus | NMT_DVDPR | NMT_DVDAO;
            break;
        case Medium::dvdMinusRw:
            all |= NMT_DVDMinus;
            break;
        case Medium::dvdPlusRw:
            all |= NMT_DVDPlus;
            break;
        default:
            break;
    }
    switch (disc.family()) {
        case Family::cd:
            all |= NMT_CD;
            break;
        case Family::dvd:
            all |= NMT_DVD | (hasTwoLayers(disc) ? NMT_DVD9 : NMT_SINGLELAYER);
            break;
        case Family::bluRay: {
            // Asking for both kinds means either.
            const NeedMediaType either = Build::NMT_BDR | Build::NMT_BDRE;
            const NeedMediaType own =
                disc.medium == Medium::bdRe ? Build::NMT_BDRE : Build::NMT_BDR;
            all |= Build::NMT_BD | ((need & either) == either ? either : own);
            break;
        }
        case Family::hdDvd:
            all |= NMT_HD | NMT_HDR;
            break;
        case Family::none:
            break;
    }
    // Has to come last, as it reads the bits gathered above. A DVD-R with room left has NMT_DVDAO
    // and can be finalized; a DVD-RW in the same state has none of these bits and cannot.
    const bool canBeEnded = all & (NMT_CD | NMT_DVDAO | Build::NMT_BDR | NMT_HDR);
    return all | is(isAppendable(disc) && !disc.blank() && canBeEnded, NMT_FINALIZABLE);
}

}  // namespace

MediaPhysicalType physicalType(const Disc& disc) {
    const Kind* kind = kindOf(disc.medium);
    if (!kind) return MPT_None;
    return hasTwoLayers(disc) ? kind->typeOfTwoLayers : kind->type;
}

MediaLogicalType logicalType(const Disc& disc) {
    // The order of the checks decides: a disc that takes files directly is MLT_ZelWritable even
    // when blank, and audio is looked at before any file system.
    if (disc.takesFiles()) return MLT_ZelWritable;
    if (disc.blank()) return MLT_Blank;
    if (disc.hasAudio()) {
        if (!disc.hasData()) return MLT_Audio;
        // Audio and data together: the kind depends on which of them the first track is.
        return disc.tracks.front().audio ? MLT_CDExtra : MLT_MixedMode;
    }
    const recorder::FileSystems& files = disc.files;
    if (files.video) return MLT_DVDVideo;
    // Written, but with no file system that is known here.
    if (!files.iso && !files.joliet && !files.udf) return MLT_Other;
    return isAppendable(disc) ? MLT_DataAppendable : MLT_Data;
}

bool IsErasable(const Disc& disc) {
    return traits(disc.medium).rewritable;
}

bool isAppendable(const Disc& disc) {
    // A disc with video counts as finished even if its state is still open.
    return disc.state != DiscState::closed && !disc.files.video;
}

bool IsBD(const Disc& disc) {
    return disc.family() == Family::bluRay && (Build::knowsBdRom || disc.medium != Medium::bdRom);
}

std::u16string GetMediaTypeName(const Disc& disc) {
    if (disc.medium == Medium::bdRom && !Build::knowsBdRom) return {};
    std::u16string name = traits(disc.medium).name;
    // Only DVDs get the suffix; a Blu-ray disc with two layers keeps its plain name.
    if (disc.family() == Family::dvd && hasTwoLayers(disc)) name += u" DL";
    return name;
}

bool isMedia(const Disc* disc, NeedMediaType need) {
    // Some bits say what to do and not what the disc is.
    need = need & ~(NMT_NOCLOSE | Build::instructions);
    // Without a disc only an empty mask fits, and an empty mask fits no disc that is there.
    // NMT_NOCLOSE alone counts as empty, since it was taken out above.
    if (!disc || need == NeedMediaType{}) return !disc && need == NeedMediaType{};
    // Every bit asked for must be there. For NMT_DVD9 | NMT_BLANK a blank DVD+R with one layer
    // offers NMT_SINGLELAYER instead of NMT_DVD9 and does not fit.
    return (properties(*disc, need) & need) == need;
}

std::uint32_t abilitiesFor(const Disc& disc) {
    const Kind* kind = kindOf(disc.medium);
    if (!kind) return 0;
    return hasTwoLayers(disc) ? kind->abilityForTwoLayers : kind->ability;
}

}  // namespace tovan::engine
