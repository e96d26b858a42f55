#include "engine/tasks/check_media.h"

#include "engine/testing/test_drive.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

using recorder::Medium;

class MediaCheck : public DriveTest {
  protected:
    /// Writes everything but HD DVDs, and holds a CD.
    Drive& add(bool changesDiscs) {
        const auto added = addDrive(
            {.writes = ~std::uint32_t{recorder::kWritesHdDvdR}, .changesDiscs = changesDiscs});
        insert(*added, {Medium::cdR});
        return *added;
    }

    recorder::Disc discFor(Drive& drive, const MediaRequirement& required,
                           const std::function<bool()>& ask) const {
        return CheckMedia(drive, required, ask, unstopped_);
    }

    const std::function<bool()> nobody_ = [] { return false; };
    const std::stop_token unstopped_;
};

TEST_F(MediaCheck, LetsADriveHelpItself) {
    Drive& drive = add(true);
    EXPECT_EQ(discFor(drive, {NMT_CD | NMT_BLANK}, nobody_).medium, Medium::cdR);
    EXPECT_EQ(discFor(drive, {NMT_DVD9 | NMT_BLANK}, nobody_).layers, 2);
    const auto large = discFor(drive, {NMT_DISC | NMT_BLANK, 5'000'000}, nobody_);
    EXPECT_GE(large.free, 5'000'000u);
    // Where none is large enough, the task gets the largest and tells what is too much.
    EXPECT_EQ(discFor(drive, {NMT_CD | NMT_BLANK, 83 * 60 * 75}, nobody_).medium, Medium::cdR);
    // What is to be erased or read has to be brought.
    EXPECT_THROW(discFor(drive, {NMT_CD | NMT_ERASABLE}, nobody_), HRESULT);
    EXPECT_THROW(discFor(drive, {NMT_HD | NMT_BLANK}, nobody_), HRESULT);
}

TEST_F(MediaCheck, AsksUntilTheDiscFits) {
    Drive& drive = add(false);
    const Medium brought[] = {Medium::cdR, Medium::hdDvdR, Medium::bdR};
    std::size_t asked = 0;
    const auto bring = [&] {
        insert(drive, {brought[asked]});
        return ++asked < 4;
    };
    drive.Eject(unstopped_);
    EXPECT_EQ(discFor(drive, {Build::NMT_BD | NMT_BLANK}, bring).medium, Medium::bdR);
    EXPECT_EQ(asked, 3u);
    // An open tray is closed, unless it was opened for somebody.
    drive.Eject(unstopped_);
    EXPECT_EQ(discFor(drive, {NMT_DISC | NMT_BLANK}, nobody_).medium, Medium::bdR);
    drive.Eject(unstopped_);
    constexpr NeedMediaType kNextBlank = NMT_DISC | NMT_BLANK | NMT_NOCLOSE;
    EXPECT_THROW(discFor(drive, {kNextBlank}, nobody_), HRESULT);
    EXPECT_EQ(discFor(drive, {kNextBlank}, [] { return true; }).medium, Medium::bdR);
    // Only the next task that comes asks, and none once somebody has closed it.
    constexpr NeedMediaType kBlank = NMT_DISC | NMT_BLANK;
    drive.Eject(unstopped_);
    drive.leaveOpen();
    EXPECT_THROW(discFor(drive, {kBlank}, nobody_), HRESULT);
    EXPECT_EQ(discFor(drive, {kBlank}, nobody_).medium, Medium::bdR);
    drive.Eject(unstopped_);
    drive.leaveOpen();
    drive.CloseTray(unstopped_);
    drive.Eject(unstopped_);
    EXPECT_EQ(discFor(drive, {kBlank}, nobody_).medium, Medium::bdR);
}

TEST_F(MediaCheck, GivesUpWhenNobodyIsThereButWaitsForAPerson) {
    Drive& drive = add(false);
    int asked = 0;
    EXPECT_THROW(discFor(drive, {NMT_DVD | NMT_BLANK}, [&] { return ++asked < 100; }), HRESULT);
    EXPECT_EQ(asked, 2);

    const auto person = [&] {
        MessageLoop::pump(1000);
        if (++asked == 10) insert(drive, {Medium::dvdPlusR});
        return true;
    };
    EXPECT_EQ(discFor(drive, {NMT_DVD | NMT_BLANK}, person).medium, Medium::dvdPlusR);
}

}  // namespace
}  // namespace tovan::engine
