/*
 * Answers questions about one reading of a disc, mostly by handing a small function or a member of
 * Disc to answer(), which applies it to the stored disc and converts the result. Without a disc
 * those getters give zero, false or an empty value and still succeed, while get_Track refuses the
 * call. A few answers, such as the speeds and the reason why there is no disc, come from the drive
 * at the time of the call, so they can differ from what held when the disc was read.
 */
#include "engine/objects/disc_qv.h"

#include <algorithm>

#include "engine/disclib/disc_kinds.h"
#include "engine/objects/track_qv.h"
#include "outside/recorder/qv_library.h"

namespace tovan::engine {
namespace {

using recorder::Disc;
using recorder::Family;
using recorder::Medium;

// A block counts as 2 KB, so 353000 blocks give 706000. The product is made in 64 bits, since
// 0x80000000 blocks would wrap to 0 in 32, and is capped at 2147483647 so that it never turns
// negative as a LONG.
LONG kilobytes(std::uint32_t blocks) {
    return static_cast<LONG>(std::min<std::uint64_t>(std::uint64_t{blocks} * 2, INT32_MAX));
}

}  // namespace

HRESULT DiscQv::get_Used(LONG* blocks) {
    return answer(blocks, &Disc::used);
}
HRESULT DiscQv::get_Free(LONG* blocks) {
    return answer(blocks, [](const Disc& disc) { return disc.free; });
}
HRESULT DiscQv::get_UsedKB(LONG* size) {
    return answer(size, [](const Disc& disc) { return kilobytes(disc.used()); });
}
HRESULT DiscQv::get_FreeKB(LONG* size) {
    return answer(size, [](const Disc& disc) { return kilobytes(disc.free); });
}
HRESULT DiscQv::get_UsedSeconds(LONG* seconds) {
    // A block is taken as one CD frame, 75 to the second: 333000 blocks make 4440 seconds, or 74
    // minutes. A begun second is dropped.
    return answer(seconds,
                  [](const Disc& disc) { return disc.used() / recorder::kCdFramesPerSecond; });
}
HRESULT DiscQv::get_FreeSeconds(LONG* seconds) {
    return answer(seconds,
                  [](const Disc& disc) { return disc.free / recorder::kCdFramesPerSecond; });
}

HRESULT DiscQv::get_TrackCount(LONG* count) {
    return answer(count, [](const Disc& disc) { return disc.tracks.size(); });
}

HRESULT DiscQv::get_Track(LONG number, ComPtr<Build::ITrackQv>* track) {
    *track = nullptr;
    // Clients count tracks from 1 and the vector from 0: of three tracks, number 3 becomes index
    // 2, and 0 and 4 are refused. The test for a disc must come first, as the size is read through
    // it. The result is already null by then, so a refused caller holds no old track.
    if (!disc_ || number < 1 || number > static_cast<LONG>(disc_->tracks.size())) {
        return E_INVALIDARG;
    }
    *track =
        makeObject<TrackQv>(recorder::heardTrack(*disc_, static_cast<std::size_t>(number - 1)));
    return S_OK;
}

// The function given is true for whatever disc there is, so the answer is false just when answer()
// finds none. This tells a missing disc from one whose values happen to be zero.
HRESULT DiscQv::get_Valid(VARIANT_BOOL* valid) {
    return answer(valid, [](const Disc&) { return true; });
}
HRESULT DiscQv::get_Blank(VARIANT_BOOL* blank) {
    return answer(blank, &Disc::blank);
}
HRESULT DiscQv::get_Erasable(VARIANT_BOOL* erasable) {
    return answer(erasable, IsErasable);
}
HRESULT DiscQv::get_Audio(VARIANT_BOOL* audio) {
    return answer(audio, &Disc::hasAudio);
}
HRESULT DiscQv::get_CD(VARIANT_BOOL* cd) {
    return answer(cd, [](const Disc& disc) { return disc.family() == Family::cd; });
}
HRESULT DiscQv::get_DVD(VARIANT_BOOL* dvd) {
    return answer(dvd, [](const Disc& disc) { return disc.family() == Family::dvd; });
}
HRESULT DiscQv::get_DVD9(VARIANT_BOOL* dvd9) {
    // Narrower than get_DVD, which is true for these discs as well.
    return answer(
        dvd9, [](const Disc& disc) { return disc.family() == Family::dvd && hasTwoLayers(disc); });
}
HRESULT DiscQv::get_ISO(VARIANT_BOOL* iso) {
    return answer(iso, [](const Disc& disc) { return disc.files.iso; });
}
HRESULT DiscQv::get_UDF(VARIANT_BOOL* udf) {
    return answer(udf, [](const Disc& disc) { return disc.files.udf; });
}

HRESULT DiscQv::get_LogicalType(MediaLogicalType* type) {
    if (disc_) {
        *type = logicalType(*disc_);
    } else {
        // The lack of a disc has two causes, and the drive is asked now which it is: a unit that
        // is not ready counts as empty, a ready one holds something that could not be read.
        const bool isEmpty = drive_->unit().state().status != recorder::UnitStatus::ready;
        *type = isEmpty ? MLT_NoMedia : Build::unreadable;
    }
    return S_OK;
}
HRESULT DiscQv::get_PhysicalType(MediaPhysicalType* type) {
    return answer(type, physicalType);
}

HRESULT DiscQv::get_VolumeLabel(BSTR* label) {
    return answer(label, [](const Disc& disc) { return disc.files.label; });
}

HRESULT DiscQv::GetCDText(BSTR* title, BSTR* performer, BSTR* composer) {
    // Without a disc an empty CdText takes the same way through giveText, so all three results are
    // still dealt with in one place.
    return giveText(disc_ ? disc_->text : recorder::CdText(), title, performer, composer);
}
HRESULT DiscQv::GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) {
    return giveText(disc_ ? disc_->japanese : recorder::CdText(), title, performer, composer);
}
HRESULT DiscQv::get_title(BSTR* title) {
    // Goes through shownText, unlike GetCDText, which hands on the disc's text member as it is.
    return answer(title, [](const Disc& disc) { return recorder::shownText(disc).title; });
}
HRESULT DiscQv::get_artist(BSTR* artist) {
    return answer(artist, [](const Disc& disc) { return recorder::shownText(disc).performer; });
}
HRESULT DiscQv::get_WMPTitle(BSTR* title) {
    *title = nullptr;
    return S_OK;
}

HRESULT DiscQv::get_Reading(std::uint64_t* reading) {
    *reading = disc_ ? reading_ : 0;
    return S_OK;
}

HRESULT DiscQv::get_Fingerprint(std::uint64_t* fingerprint) {
    *fingerprint = 0;
    // 0 stands for "nothing to compare", both without a disc and when the fingerprint is still in
    // its default state. Clients must not take two zeros for the same disc.
    if (!disc_ || disc_->fingerprint == recorder::Fingerprint()) return S_OK;
    // Each step multiplies by 31 before adding, so the order of the facts counts. Facts 2, 5 and 7
    // give 2, then 67, then 2084; 2, 7 and 5 would give 2144. Overflow wraps, as it does for any
    // unsigned type.
    const auto add = [&](std::uint64_t fact) { *fingerprint = *fingerprint * 31 + fact; };
    add(static_cast<std::uint64_t>(disc_->medium));
    add(disc_->fingerprint.layout);
    // for_each takes its own copy of add, but that copy refers to the same pointer, so the runs
    // still go into the caller's value.
    std::ranges::for_each(disc_->fingerprint.runs, add);
    return S_OK;
}

HRESULT DiscQv::get_Incomplete(VARIANT_BOOL* incomplete) {
    return answer(incomplete, &recorder::Disc::incomplete);
}
HRESULT DiscQv::get_FromFinerSound(VARIANT_BOOL* finer) {
    return answer(finer, &recorder::Disc::fromFinerSound);
}
HRESULT DiscQv::get_MediumUnknown(VARIANT_BOOL* unknown) {
    return answer(unknown, &recorder::Disc::mediumUnknown);
}
HRESULT DiscQv::get_Damaged(VARIANT_BOOL* damaged) {
    return answer(damaged, &recorder::Disc::damaged);
}

HRESULT DiscQv::get_MediumSpeed(LONG* speed) {
    *speed = disc_ ? drive_->unit().GetMediumSpeed() : 0;
    return S_OK;
}

HRESULT DiscQv::get_WriteSpeeds(SAFEARRAY* speeds) {
    // These are the drive's speeds at this moment, not ones kept with the reading; the stored disc
    // only decides whether there is an answer at all.
    const auto all = disc_ ? drive_->unit().state().speeds : std::vector<int>();
    *speeds = std::vector<LONG>(all.begin(), all.end());
    return S_OK;
}

// The null pointer lets isMedia judge the lack of a disc too, instead of a fixed answer being
// given here.
HRESULT DiscQv::IsMedia(NeedMediaType media, VARIANT_BOOL* is) {
    *is = isMedia(disc_ ? &*disc_ : nullptr, media);
    return S_OK;
}

HRESULT DiscQv::get_RWCompatible(VARIANT_BOOL* compatible) {
    return answer(compatible, [&](const Disc& disc) {
        // Only an erasable disc is put to the drive. Any other counts as compatible without
        // asking, and no disc at all gives false.
        return !IsErasable(disc) || drive_->unit().SupportsMedia(disc);
    });
}

HRESULT DiscQv::GetDescription(std::u16string_view, BSTR* text) {
    // Kinds of discs have the same names in every language.
    return answer(text, GetMediaTypeName);
}

HRESULT DiscQv::get_BD(VARIANT_BOOL* bd) {
    return answer(bd, IsBD);
}
HRESULT DiscQv::get_BDRE(VARIANT_BOOL* bdRe) {
    return answer(bdRe, [](const Disc& disc) { return disc.medium == Medium::bdRe; });
}
HRESULT DiscQv::get_BDR(VARIANT_BOOL* bdR) {
    return answer(bdR, [](const Disc& disc) { return disc.medium == Medium::bdR; });
}
HRESULT DiscQv::get_BDROM(VARIANT_BOOL* bdRom) {
    return answer(bdRom, [](const Disc& disc) { return disc.medium == Medium::bdRom; });
}
HRESULT DiscQv::get_HD(VARIANT_BOOL* hd) {
    return answer(hd, [](const Disc& disc) { return disc.family() == Family::hdDvd; });
}
HRESULT DiscQv::get_HDR(VARIANT_BOOL* hdR) {
    return answer(hdR, [](const Disc& disc) { return disc.medium == Medium::hdDvdR; });
}
HRESULT DiscQv::get_HDROM(VARIANT_BOOL* hdRom) {
    return answer(hdRom, [](const Disc& disc) { return disc.medium == Medium::hdDvdRom; });
}
HRESULT DiscQv::get_Manufacturer(BSTR* name) {
    return answer(name, [](const Disc& disc) { return disc.manufacturer; });
}

}  // namespace tovan::engine
