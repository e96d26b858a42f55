/*
 * Gives tests of the disc plug-in originals made by outside programs, a simulated recorder to put
 * them in, and helpers that work the pages as a user would. A test inserts an image, lets run()
 * copy it, and then has expectSame() read both the copy and the original back through the same
 * simulated drive. expectAllFree() checks afterwards that neither drives nor staged images are
 * still held. Reading an image changes which disc is in the simulated drive, so the order of these
 * calls matters.
 */
#pragma once

#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/places.h"
#include "outside/recorder/qv_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/controls/combo_box.h"
#include "platform/system/folders.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "plugins/copy/caddeck_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::caddeck {

using recorder::Medium;
using recorder::Unit;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

inline const plugin::PluginScene::Plugin kCaddeck{u"Copy\\Caddeck.dll", u"Caddeck.Plugin"};

/// Somebody with four originals that other programs have made: "data.iso", "audio.cue",
/// "mixed.cue" and the CD-Extra "extra.cue".
class DiscScene : public plugin::PluginScene {
  protected:
    explicit DiscScene(const Options& options) : PluginScene(options) {
        files.write("data/letter.txt", "Dear all");
        // Large enough that data.iso passes the size check in expectSame().
        files.write("data/numbers", noise(3'000'000));
        recorder::outputOf("xorriso -as mkisofs -J -V PAPERS -o " + host("data.iso") + ' ' +
                           host("data"));
        // 700 blocks of audio are 1,646,400 bytes. At 75 blocks a second, the second track of
        // audio.cue begins at block 5 * 75 = 375 and has the remaining 325.
        files.write("audio.bin", noise(700 * 2352));
        files.write("audio.cue",
                    "TITLE \"Second summer\"\nFILE \"audio.bin\" BINARY\n"
                    "  TRACK 01 AUDIO\n    TITLE \"Open road\"\n    PERFORMER \"Ida Vale\"\n"
                    "    INDEX 01 00:00:00\n  TRACK 02 AUDIO\n    PERFORMER \"Ida Vale\"\n"
                    "    INDEX 01 00:05:00\n");
        files.write("mixed.cue",
                    "FILE \"data.iso\" BINARY\n  TRACK 01 MODE1/2048\n    INDEX 01 00:00:00\n"
                    "FILE \"audio.bin\" BINARY\n  TRACK 02 AUDIO\n    INDEX 01 00:00:00\n");
        // The first session has 700 blocks, and 11,400 more lie between it and the second, so
        // addresses in this image count from 12,100.
        recorder::outputOf("xorriso -as mkisofs -C 0,12100 -o " + host("extra.iso") + ' ' +
                           host("data/letter.txt"));
        files.write("extra.cue",
                    "FILE \"audio.bin\" BINARY\n  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n"
                    "REM SESSION 02\nFILE \"extra.iso\" BINARY\n  TRACK 02 MODE1/2048\n"
                    "    INDEX 01 00:00:00\n");
    }

    /// "udf.cue", a disc that no image can hold. The mark of UDF stands behind the descriptors of
    /// ISO 9660.
    void writeSessionsOfUdf() const {
        std::string udf = files.read("data.iso");
        // The identifier of a descriptor begins at its second byte, hence the 1. Five characters
        // replace five, so that nothing behind them moves.
        udf.replace(19 * recorder::kDataBlock + 1, 5, "NSR02");
        files.write("udf.iso", udf);
        files.write("udf.cue",
                    "FILE \"data.iso\" BINARY\n  TRACK 01 MODE1/2048\n    INDEX 01 00:00:00\n"
                    "REM SESSION 02\nFILE \"udf.iso\" BINARY\n  TRACK 02 MODE1/2048\n"
                    "    INDEX 01 00:00:00\n");
    }

    std::string host(const std::string& name) const { return (files.host() / name).native(); }
    std::u16string path(const std::string& name) const { return fromHostPath(host(name)); }

    void insert(Unit unit, const recorder::SimulatedDisc& disc) {
        // A failure here ends only this helper; the test itself goes on.
        ASSERT_EQ(qv(library::insertDisc, unit, disc), recorder::Result::done);
    }
    void insert(Unit unit, const std::string& image) { insert(unit, {.image = path(image)}); }
    /// As the user does it, with the button of a page.
    void chooseFile(std::u16string_view button, const std::string& name) {
        willChoose(path(name));
        click(button);
        finish();
        boxes.take();
    }
    static void setFaults(Unit unit, const recorder::SimulatedFaults& faults) {
        qv(library::setFaults, unit, faults);
    }
    static std::u16string pathOf(Unit unit) {
        return qv(library::letter, unit) + std::u16string(u":\\");
    }
    static std::u16string imageIn(Unit unit) {
        std::u16string image;
        qv(library::imagePath, unit, image);
        return image;
    }
    /// A drive that asks for its discs.
    Unit addDrive(std::uint32_t writes = 0xFFFFFFFF) {
        const std::u16string name = u"Recorder " + std::u16string(1, u'0' + ++drives_);
        const Unit unit =
            launcher.add({.model = name, .folder = files.path(name), .writes = writes});
        settle();
        return unit;
    }
    /// As the user does it, with the keyboard.
    void choose(std::u16string_view box, int row) {
        SetFocus(control(box));
        // Home makes the count start at the first row, whatever was chosen before: row 2 takes two
        // steps down.
        launcher.desktop.tap(VK_HOME);
        for (int step = 0; step < row; ++step) launcher.desktop.tap(VK_DOWN);
    }

    DialogType run() {
        go();
        return finish();
    }
    std::string status() const { return text(u"actionStatus.stxt"); }

    /// The tracks and all blocks of an image, as the simulated recorder reads them.
    std::pair<std::vector<recorder::Track>, std::string> blocksOf(std::u16string_view image) {
        // This replaces the disc in the simulated drive, and callers that still need the old one
        // have to put it back.
        insert(simulated, {.image = std::u16string(image)});
        recorder::Disc disc;
        EXPECT_EQ(qv(library::readDisc, simulated, disc), recorder::Result::done);
        recorder::Job job{};
        qv(library::openJob, job);
        // An ISO image cannot hold audio tracks, so a disc with any is saved as a cue sheet, with
        // its blocks in read.bin.
        const auto type = disc.hasAudio() ? recorder::ImageType::cue : recorder::ImageType::iso;
        EXPECT_EQ(qv(library::saveImage, job, simulated,
                     path(disc.hasAudio() ? "read.cue" : "read.iso"), type),
                  recorder::Result::done);
        recorder::JobState state;
        auto result = recorder::Result::running;
        const auto isOver = [&] {
            result = qv(library::jobState, job, recorder::JobRequest::status, state);
            return result != recorder::Result::running;
        };
        // isOver keeps the last answer in result, so that the check below can tell a finished job
        // from one that failed or ran out of time.
        EXPECT_TRUE(waitUntil(isOver, std::chrono::minutes(5)));
        EXPECT_EQ(result, recorder::Result::done);
        qv(library::closeJob, job);
        return {disc.tracks, files.read(disc.hasAudio() ? "read.bin" : "read.iso")};
    }
    void expectSame(std::u16string_view image, const std::string& original) {
        ASSERT_FALSE(image.empty());
        // Were the original itself in the drive, the comparison would hold without any copy.
        ASSERT_NE(image, path(original));
        const std::u16string wasIn = imageIn(simulated);
        const auto copy = blocksOf(image);
        // Two images that were read as nearly nothing would be equal too.
        EXPECT_GT(copy.second.size(), 1'000'000u);
        // Compared outside the macro, which would otherwise print megabytes when they differ.
        EXPECT_TRUE(copy == blocksOf(path(original))) << original;
        insert(simulated, {.image = wasIn});
    }

    /// The images of copies.
    static auto stagedImages() {
        const std::filesystem::recursive_directory_iterator all(
            toHostPath(launcher::GetAppDataFolder() + u"\\Staging"));
        return std::count_if(begin(all), end(all),
                             [](const auto& each) { return each.is_regular_file(); });
    }
    /// Claims a drive for a task of the launcher's own, or frees it again.
    bool claimElsewhere(Unit unit) {
        BSTR owner;
        VARIANT_BOOL granted = false;
        elsewhere().UsePath(pathOf(unit), &owner, &granted);
        return granted;
    }
    launcher::HubTaskUI& elsewhere() {
        return *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    }
    void expectAllFree(std::initializer_list<Unit> units) {
        EXPECT_EQ(pane(), DLG_None);
        EXPECT_EQ(stagedImages(), 0);
        for (const Unit unit : units) EXPECT_TRUE(claimElsewhere(unit));
        // The claims were made only to see whether they are granted; the drives must be free again
        // for the next copy.
        elsewhere().UnusePaths();
    }

    const TemporaryFolder& files = launcher.folder;
    const Unit simulated = launcher.unit();

  private:
    static std::string noise(std::size_t size) {
        std::string bytes(size, '\0');
        // Each call starts from the same state, so tests repeat exactly and a shorter result is
        // the beginning of a longer one. The top byte is taken because the low bits of such a
        // sequence repeat soon: the lowest just alternates.
        std::uint32_t state = 1;
        for (char& byte : bytes) byte = static_cast<char>((state = state * 1664525 + 1) >> 24);
        return bytes;
    }

    char16_t drives_ = 0;
};

}  // namespace tovan::caddeck
