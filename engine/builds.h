#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"

/// The engine is compiled twice from the same sources: once as Ostrel and once as Quillet. Here
/// stands what the two do differently. Sources never ask which one they are; they use what `Build`
/// says.
namespace tovan::engine {

struct OstrelBuild : Ostrel {
    static constexpr std::u16string_view name = u"Ostrel";
    static constexpr GUID appId = "{7C62772F-85B1-4A3C-8E26-1829E29A76D9}"_guid;

    /// Bits of a mask of media that say what to do about a disc.
    static constexpr NeedMediaType instructions = NMT_ONLYPROMPTERASE | NMT_FULLERASENEEDED;
    /// Whether pressed Blu-ray discs are told apart from those that cannot be read.
    static constexpr bool knowsBdRom = true;
    /// The kind of a disc that could not be read.
    static constexpr MediaLogicalType unreadable = MLT_Other;
    /// Whether clients hear of discs that are being read, and of titles that were found on them.
    static constexpr bool tellsOfReading = true;
    /// Whether a look at a drive waits for a disc that is starting up.
    static constexpr bool waitsForDiscs = false;
    /// Added to the hundredths of a CD's speed before they are cut off.
    static constexpr int cdSpeedRounding = 50;
    /// A DVD speed that is shown as it is.
    static constexpr int speedShownExactly = 330;
    /// Whether a BD-RE is verified when a client allows it.
    static constexpr bool verifiesBdRe = true;
    /// Whether a disc can be tried without changing it.
    static constexpr bool testsMedia = true;
    /// What a failed import of earlier sessions is reported as by the recorder, and by LoadDisc().
    static constexpr HRESULT importFailed = makeResult(0xE00003F9);
    static constexpr HRESULT loadFailed = importFailed;
    /// Blocks that are left free on each Blu-ray disc of a set, for what the file system needs.
    static constexpr DWORD blocksKeptOnBluRay = 0;
    /// Seconds that a full erase is thought to take.
    static constexpr int fullEraseOfDvdRam = 720;
    static constexpr int fullEraseOfDvdPlusRw = 1565;
    static constexpr int fullEraseOfBdRe = 5400;
    /// Whether a faster Blu-ray disc is thought to be erased sooner.
    static constexpr bool eraseFollowsBluRaySpeed = true;
    /// Whether progress follows the speed that was measured, once there is one.
    static constexpr bool trustsMeasuredSpeed = false;
};

struct QuilletBuild : Quillet {
    static constexpr std::u16string_view name = u"Quillet";
    static constexpr GUID appId = "{00343B0E-E59F-4355-B2B5-64A12615B858}"_guid;

    static constexpr NeedMediaType instructions{};
    static constexpr bool knowsBdRom = false;
    static constexpr MediaLogicalType unreadable = MLT_NoMedia;
    static constexpr bool tellsOfReading = false;
    static constexpr bool waitsForDiscs = true;
    static constexpr int cdSpeedRounding = 1;
    static constexpr int speedShownExactly = 0;
    static constexpr bool verifiesBdRe = false;
    static constexpr bool testsMedia = false;
    static constexpr HRESULT importFailed = makeResult(0xE0000067);
    static constexpr HRESULT loadFailed = makeResult(0xE0002612);
    static constexpr DWORD blocksKeptOnBluRay = 204'800;
    static constexpr int fullEraseOfDvdRam = 7560;
    static constexpr int fullEraseOfDvdPlusRw = 3756;
    static constexpr int fullEraseOfBdRe = 15000;
    static constexpr bool eraseFollowsBluRaySpeed = false;
    static constexpr bool trustsMeasuredSpeed = true;
};

/// The one that is being compiled.
using Build = ENGINE_BUILD;

}  // namespace tovan::engine
