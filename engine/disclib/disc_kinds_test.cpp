/*
 * Holds masks as clients ask for them against discs made up in memory, and checks what isMedia
 * says of each pair. No drive is needed, because isMedia looks at nothing but the disc and the
 * mask.
 */
#include "engine/disclib/disc_kinds.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

using recorder::Disc;
using recorder::DiscState;
using recorder::Medium;

// By default a blank disc with one layer. Tracks and file systems are left as Disc sets them.
Disc make(Medium medium, DiscState state = DiscState::blank, int layers = 1) {
    Disc disc;
    disc.medium = medium;
    disc.state = state;
    disc.layers = layers;
    return disc;
}

// Some pairs differ in one thing only: a DVD-R that is still appendable can be finalized, a closed
// one cannot.
TEST(Media, FitWhatClientsAskFor) {
    constexpr NeedMediaType blankBluRay = Build::NMT_BDR | Build::NMT_BDRE | NMT_BLANK;
    const struct {
        NeedMediaType need;
        Disc disc;
        bool fits;
    } cases[] = {
        {NMT_CD | NMT_BLANK, make(Medium::cdR), true},
        {NMT_CD | NMT_BLANK, make(Medium::cdR, DiscState::appendable), false},
        {NMT_CD | NMT_BLANK, make(Medium::dvdPlusR), false},
        {NMT_DISC | NMT_BLANK | NMT_NOCLOSE, make(Medium::bdR), true},
        {NMT_DVD9 | NMT_BLANK, make(Medium::dvdPlusR), false},
        {NMT_DVD9 | NMT_BLANK, make(Medium::dvdPlusR, DiscState::blank, 2), true},
        {NMT_DVD9 | NMT_DVDMinus, make(Medium::dvdPlusR, DiscState::blank, 2), false},
        // Both kinds of Blu-ray discs together mean either.
        {blankBluRay, make(Medium::bdR), true},
        {blankBluRay, make(Medium::bdRe), true},
        {Build::NMT_BDRE | NMT_BLANK, make(Medium::bdR), false},
        {NMT_HDR | NMT_BLANK, make(Medium::hdDvdR), true},
        {NMT_DISC | NMT_ERASABLE, make(Medium::dvdMinusRw, DiscState::closed), true},
        {NMT_DISC | NMT_FINALIZABLE, make(Medium::dvdMinusR, DiscState::appendable), true},
        {NMT_DISC | NMT_FINALIZABLE, make(Medium::dvdMinusR, DiscState::closed), false},
        {NMT_NONBLANK | NMT_APPEND | NMT_DISC, make(Medium::cdR, DiscState::appendable), true},
    };
    for (const auto& [need, disc, fits] : cases) {
        // The message gives the mask in hex and the medium as a number, to find the row that
        // failed.
        EXPECT_EQ(isMedia(&disc, need), fits)
            << std::hex << need << " " << std::dec << static_cast<int>(disc.medium);
    }
    // The rows hold discs by value, so the case without a disc stands apart.
    EXPECT_FALSE(isMedia(nullptr, NMT_DISC));
}

}  // namespace
}  // namespace tovan::engine
