/*
 * Declares the object through which clients see a disc: a fixed copy of what was read, the drive
 * it came from and the number of that reading. Nothing in it changes after construction, so a
 * newly inserted disc needs a new object. Most getters go through answer(), which also covers the
 * case that there is no disc, and some ask the drive as it is now.
 */
#pragma once

#include <functional>
#include <optional>

#include "engine/interfaces/disc_reading.h"
#include "engine/objects/drive_qv.h"
#include "outside/recorder/disc.h"

namespace tovan::engine {

/// A disc as it was when it was read, or the lack of one.
class DiscQv : public ComObject<Build::DiscQv, IDiscReadingQv> {
  public:
    /// Instead of its reading, for the disc of an image that is only looked at.
    static constexpr std::uint64_t kInNoDrive = 0;

    // An empty optional makes the object that stands for a missing disc. The drive must not be
    // null, as getters use it without a test.
    DiscQv(ComPtr<DriveQv> drive, std::optional<recorder::Disc> disc, std::uint64_t reading)
        : drive_(std::move(drive)), disc_(std::move(disc)), reading_(reading) {}

    HRESULT get_Used(LONG* blocks) override;
    HRESULT get_Free(LONG* blocks) override;
    HRESULT get_UsedKB(LONG* kilobytes) override;
    HRESULT get_FreeKB(LONG* kilobytes) override;
    HRESULT get_UsedSeconds(LONG* seconds) override;
    HRESULT get_FreeSeconds(LONG* seconds) override;
    HRESULT get_TrackCount(LONG* count) override;
    HRESULT get_Track(LONG number, ComPtr<Build::ITrackQv>* track) override;
    HRESULT get_Valid(VARIANT_BOOL* valid) override;
    HRESULT get_Blank(VARIANT_BOOL* blank) override;
    HRESULT get_Erasable(VARIANT_BOOL* erasable) override;
    HRESULT get_Audio(VARIANT_BOOL* audio) override;
    HRESULT get_CD(VARIANT_BOOL* cd) override;
    HRESULT get_DVD(VARIANT_BOOL* dvd) override;
    HRESULT get_ISO(VARIANT_BOOL* iso) override;
    HRESULT get_UDF(VARIANT_BOOL* udf) override;
    HRESULT get_LogicalType(MediaLogicalType* type) override;
    HRESULT get_PhysicalType(MediaPhysicalType* type) override;
    HRESULT get_VolumeLabel(BSTR* label) override;
    HRESULT GetCDText(BSTR* title, BSTR* performer, BSTR* composer) override;
    HRESULT GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) override;
    HRESULT get_MediumSpeed(LONG* speed) override;
    HRESULT IsMedia(NeedMediaType media, VARIANT_BOOL* is) override;
    HRESULT get_WMPTitle(BSTR* title) override;
    // This and the next take no arguments and always fail, so a caller cannot mistake them for
    // members that answered.
    HRESULT unused25() override { return E_NOTIMPL; }
    HRESULT unused26() override { return E_NOTIMPL; }
    HRESULT get_DVD9(VARIANT_BOOL* dvd9) override;
    HRESULT get_WriteSpeeds(SAFEARRAY* speeds) override;
    HRESULT get_RWCompatible(VARIANT_BOOL* compatible) override;
    HRESULT GetDescription(std::u16string_view language, BSTR* text) override;
    HRESULT get_BDRE(VARIANT_BOOL* bdRe) override;
    HRESULT get_BD(VARIANT_BOOL* bd) override;
    HRESULT get_HD(VARIANT_BOOL* hd) override;
    HRESULT get_HDR(VARIANT_BOOL* hdR) override;
    HRESULT get_HDROM(VARIANT_BOOL* hdRom) override;

    // Gives 0 without a disc, whatever number the object was made with, and kInNoDrive is 0 too.
    // DriveQv::LetErase relies on this to refuse both.
    HRESULT get_Reading(std::uint64_t* reading) override;
    HRESULT get_Fingerprint(std::uint64_t* fingerprint) override;
    HRESULT get_Incomplete(VARIANT_BOOL* incomplete) override;
    HRESULT get_FromFinerSound(VARIANT_BOOL* finer) override;
    HRESULT get_MediumUnknown(VARIANT_BOOL* unknown) override;
    HRESULT get_Damaged(VARIANT_BOOL* damaged) override;

    // Only Ostrel's clients see these.
    HRESULT get_title(BSTR* title);
    HRESULT get_artist(BSTR* artist);
    HRESULT get_BDR(VARIANT_BOOL* bdR);
    HRESULT get_BDROM(VARIANT_BOOL* bdRom);
    HRESULT get_Manufacturer(BSTR* name);

  private:
    /// Answers with what the disc tells, or with nothing at all without a disc.
    template <class To, class Tell>
    HRESULT answer(To* to, Tell tell) const {
        *to = disc_ ? To(std::invoke(tell, *disc_)) : To();
        // Success even without a disc: the caller then has a default value, so 0 blocks free may
        // mean a full disc or none. get_Valid tells which.
        return S_OK;
    }

    // Keeps the drive's object alive for as long as a client holds the disc.
    const ComPtr<DriveQv> drive_;
    // May be empty, so a getter that does not use answer() has to test it before looking inside.
    const std::optional<recorder::Disc> disc_;
    const std::uint64_t reading_;
};

}  // namespace tovan::engine
