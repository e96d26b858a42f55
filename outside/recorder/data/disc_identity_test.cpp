/*
 * Checks which discs count as the same when part of them cannot be read. A fake reader fills its
 * blocks with one value and throws for reads that begin at chosen blocks; fingerprintOf sums up
 * what it gives, and isSameDisc compares the results.
 */
#include "outside/recorder/data/disc_identity.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace tovan::recorder {
namespace {

/// A rewritable disc with data from its first block on.
class DamagedDisc : public DiscReader {
  public:
    explicit DamagedDisc(int content, std::set<std::uint32_t> unreadable = {})
        : content_(content), unreadable_(std::move(unreadable)) {}

    Disc disc() override {
        Disc disc{.medium = Medium::cdRw, .state = DiscState::closed};
        disc.tracks = {Track{.length = 500}};
        disc.fingerprint = fingerprintOf(*this, disc);
        return disc;
    }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        // Only the first block of a read is looked up, so an unreadable one must be where a run of
        // 16 begins: 0, 16, 32 or 48.
        if (unreadable_.contains(block)) throw Failure::whileReading(Result::readFailed);
        std::ranges::fill(into, static_cast<std::byte>(content_));
    }

  private:
    const int content_;
    const std::set<std::uint32_t> unreadable_;
};

TEST(DiscIdentity, IsKeptByADiscThatReadsDifferentlyEachTime) {
    const Disc whole = DamagedDisc(1).disc();
    // Two of its four runs have sums; from block 32 on they count as 0.
    const Disc half = DamagedDisc(1, {32}).disc();
    const Disc lost = DamagedDisc(1, {0}).disc();
    EXPECT_TRUE(isSameDisc(whole, half));
    EXPECT_TRUE(isSameDisc(half, DamagedDisc(1, {16}).disc()));
    EXPECT_TRUE(isSameDisc(lost, lost));
    EXPECT_FALSE(isSameDisc(half, DamagedDisc(2, {32}).disc()));
    // Nothing speaks for it.
    EXPECT_FALSE(isSameDisc(lost, whole));
}

}  // namespace
}  // namespace tovan::recorder
