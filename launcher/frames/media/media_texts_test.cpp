/*
 * Checks by tables of cases how the size of a project and the facts of a disc become a text and a
 * percentage for the gauge. The disc constants stand for what a drive tells of its disc.
 * capacityFor() gives both results, newDiscFor() the disc that a simulated drive will take, and
 * GetMediaTypeText() the name of a disc. Sizes are in kilobytes, and lengths of sound become
 * kilobytes by kKilobytesPerSecond.
 */
#include "launcher/frames/media/media_texts.h"

#include <gtest/gtest.h>

#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// In kilobytes, and 64 bits wide for the sake of percentages: 45 GB are 47,185,920 KB, and a
// hundred times that is 4,718,592,000, more than 32 bits hold.
constexpr std::int64_t kMB = 1024;
constexpr std::int64_t kGB = 1024 * kMB;
// The first size is that of a CD, the second of a DVD, the fourth of a BD. They count where a
// disc's own free room does not.
const UsualSizes kUsual{700 * kMB, 4 * kGB, 8 * kGB, 24 * kGB, 14 * kGB};

const DiscFacts kBlankCd{
    .type = MLT_Blank, .physicalType = MPT_CDR, .valid = true, .freeKB = 700 * kMB};
/// Of 74 minutes.
const DiscFacts kShortCd{.type = MLT_Blank,
                         .physicalType = MPT_CDR,
                         .valid = true,
                         .freeKB = 4440 * kKilobytesPerSecond};
const DiscFacts kBlankBd{
    .type = MLT_Blank, .family = DiscFamily::bdR, .valid = true, .freeKB = 50 * kGB};
// New data is measured against the free 400 MB, so 100 MB give 25 percent. With BBST_UsedOverTotal
// the whole 700 MB count, and 50 MB beside the 300 MB give 50.
const DiscFacts kOpenCd{.type = MLT_DataAppendable,
                        .valid = true,
                        .volumeLabel = u"Photos",
                        .usedKB = 300 * kMB,
                        .freeKB = 400 * kMB};
// Full, so the gauge shows 100 with nothing to add. One more kilobyte has no free room to be
// divided by, and gives 1000.
const DiscFacts kFullPacketDisc{
    .type = MLT_ZelWritable, .valid = true, .volumeLabel = u"Files", .usedKB = 4 * kGB};
const DiscFacts kClosedCd{
    .type = MLT_Data, .valid = true, .volumeLabel = u"Photos", .usedKB = 300 * kMB};
// 2890 seconds are the 48:10 of the expected text. A recording is measured against the usual CD
// instead.
const DiscFacts kAudioCd{
    .type = MLT_Audio, .valid = true, .title = u"Live", .usedKB = 500 * kMB, .usedSeconds = 2890};
// It has no free room but can be erased, so the usual 4 GB count: 1 GB gives 25 percent and leaves
// 3.0 GB.
const DiscFacts kFullDvdRw{
    .type = MLT_Data, .family = DiscFamily::dvd, .valid = true, .erasable = true, .usedKB = kGB};
// The free 2 GB would not take a project of 4 GB. Once erased the disc has 24 GB, of which 4 GB
// are 16.67 percent, cut down to 16.
const DiscFacts kUsedBdRe{.type = MLT_DataAppendable,
                          .family = DiscFamily::bdRe,
                          .valid = true,
                          .erasable = true,
                          .volumeLabel = u"Music",
                          .usedKB = 22 * kGB,
                          .freeKB = 2 * kGB};
// Its own sizes add up to 1 GB, so the 24 GB that it is judged by can come only from kUsual.
const DiscFacts kFullBdRe{
    .type = MLT_Data, .family = DiscFamily::bdRe, .valid = true, .erasable = true, .usedKB = kGB};
/// Songs in a session that was never closed.
const DiscFacts kUnfinishedCdRw{
    .type = MLT_Other, .physicalType = MPT_CDRW, .valid = true, .erasable = true};
const DiscFacts kUnfinishedCdR{.type = MLT_Other, .physicalType = MPT_CDR, .valid = true};
/// Lists more than has been recorded.
const DiscFacts kBrokenCdR{.type = MLT_Data,
                           .physicalType = MPT_CDR,
                           .valid = true,
                           .incomplete = true,
                           .volumeLabel = u"Photos",
                           .usedKB = 300 * kMB};

// Percentages are cut down to whole numbers, but a project that is too large does not show as 100:
// two kilobytes beyond 74 minutes give 101 and "0:01 too much". What is too large is measured
// against the free room even with BBST_UsedOverTotal, so 500 MB for 400 MB give 125.
TEST(MediaTexts, TellHowAProjectFitsADisc) {
    const SuiteTexts texts;
    const struct {
        ProjectSize project;
        DiscFacts disc;
        // In UTF-8, with a no-break space between a number and its unit. An ordinary space there
        // fails the comparison.
        std::string text;
        int percent;
    } cases[] = {
        {{BBST_Default, 175 * kMB}, kBlankCd, "175\u00A0MB used, 525\u00A0MB free", 25},
        {{BBST_Default, 750 * kMB}, kBlankCd, "50\u00A0MB too much", 107},
        // A hundred times as much is beyond 32 bits.
        {{BBST_Default, 45 * kGB}, kBlankBd, "45.0\u00A0GB used, 5.0\u00A0GB free", 90},
        // Such a task adds nothing.
        {{BBST_Default}, kOpenCd, "Photos\n300\u00A0MB used", 0},
        {{BBST_Default}, kUsedBdRe, "Music\n22.0\u00A0GB used\nCan be erased and used again", 0},
        {{BBST_DataTask | BBST_UsedOverTotal, 50 * kMB},
         kOpenCd,
         "Photos:\nMore can be added\n50\u00A0MB used, 350\u00A0MB free",
         50},
        {{BBST_DataTask | BBST_UsedOverTotal, 500 * kMB},
         kOpenCd,
         "Photos\n100\u00A0MB too much",
         125},
        // With nothing to add, the ring shows what is there.
        {{BBST_DataTask}, kOpenCd, "Photos:\nMore can be added\n400\u00A0MB free", 42},
        {{BBST_DataTask}, kFullPacketDisc, "Files\n0\u00A0KB free", 100},
        {{BBST_DataTask | BBST_UsedOverTotal}, kFullPacketDisc, "Files\n0\u00A0KB free", 100},
        {{BBST_DataTask, 1}, kFullPacketDisc, "Files\n1\u00A0KB too much", 1000},
        {{BBST_Default, kMB}, kClosedCd, "Photos\n300\u00A0MB used", 0},
        {{BBST_Default, kMB}, kAudioCd, "Live\n48:10 used", 0},
        {{BBST_Default, kMB}, {}, "", 0},

        {{BBST_RecordTime, 1110 * kKilobytesPerSecond}, kShortCd, "18:30 used, 55:30 free", 25},
        {{BBST_RecordTime, 4500 * kKilobytesPerSecond}, kShortCd, "1:00 too much", 101},
        // However little is missing.
        {{BBST_RecordTime, 4440 * kKilobytesPerSecond}, kShortCd, "1:14:00 used, 0:00 free", 100},
        {{BBST_RecordTime, 4440 * kKilobytesPerSecond + 2}, kShortCd, "0:01 too much", 101},
        {{BBST_RecordTime, 2400 * kKilobytesPerSecond},
         kAudioCd,
         "40:00 used, 39:38 free\nRecording needs a blank CD",
         50},
        {{BBST_RecordTime, 2400 * kKilobytesPerSecond}, {}, "Insert a disc", 0},

        {{BBST_AlwaysEstimate, kGB},
         kFullDvdRw,
         "Can be erased and used again\n1.0\u00A0GB used, 3.0\u00A0GB free",
         25},
        // It will be erased, and takes what goes onto a CD as well.
        {{BBST_RecordByte | BBST_CD, 4 * kGB},
         kUsedBdRe,
         "Music\nCan be erased and used again\n4.0\u00A0GB used, 20.0\u00A0GB free",
         16},
        {{BBST_RecordByte, 4 * kGB},
         kFullBdRe,
         "Can be erased and used again\n4.0\u00A0GB used, 20.0\u00A0GB free",
         16},
        {{BBST_AlwaysEstimate, 175 * kMB}, kBlankCd, "175\u00A0MB used, 525\u00A0MB free", 25},
        {{BBST_RecordByte, kGB}, {}, "Insert a disc", 0},
        {{BBST_DataTask, 100 * kMB},
         kOpenCd,
         "Photos:\nMore can be added\n100\u00A0MB used, 300\u00A0MB free",
         25},
        // These tasks want a blank disc.
        {{BBST_DataNoAppend, 100 * kMB}, kOpenCd, "Photos\nNot blank, 300\u00A0MB used", 25},
        {{BBST_RecordByte, 100 * kMB}, kOpenCd, "Photos\nNot blank, 300\u00A0MB used", 25},
        {{BBST_RecordByte, 500 * kMB},
         kOpenCd,
         "Photos\nNot blank, 300\u00A0MB used\n100\u00A0MB too much",
         125},
        {{BBST_DataTask, kMB}, kClosedCd, "Photos\nNothing can be added", 0},
        {{BBST_DataNoAppend, kGB},
         kFullDvdRw,
         "Can be erased and used again\n1.0\u00A0GB used, 3.0\u00A0GB free",
         25},

        // Free room would make it look empty.
        {{BBST_DataTask},
         kUnfinishedCdRw,
         "Not finalized, may hold recordings\nCan be erased and used again",
         0},
        {{BBST_RecordTime, 2400 * kKilobytesPerSecond},
         kUnfinishedCdRw,
         "Not finalized, may hold recordings\nCan be erased and used again",
         50},
        {{BBST_DataTask, 750 * kMB},
         kUnfinishedCdRw,
         "Not finalized, may hold recordings\nCan be erased and used again\n50\u00A0MB too much",
         107},
        {{BBST_DataTask}, kUnfinishedCdR, "Not finalized, may hold recordings", 0},
        {{BBST_Default}, kBrokenCdR, "Photos\nNot finalized, may hold recordings", 0},
        {{BBST_RecordByte}, kBrokenCdR, "Photos\nNot finalized, may hold recordings", 0},

        {{BBST_Spanning, 0, {1200, 180, 90, 30, 50}},
         {},
         "Discs needed\nCDs: 1,200\nBlu-ray discs: 30",
         0},
    };
    for (const auto& each : cases) {
        // The drive is marked for CDs and BDs, so the spanning case lists 1,200 and 30 and leaves
        // out the other three counts.
        const Capacity found =
            capacityFor(each.project, {each.disc, {.cd = true, .bd = true}}, kUsual);
        EXPECT_EQ(toUtf8(found.text), each.text);
        EXPECT_EQ(found.percent, each.percent) << each.text;
    }
}

// The kind of image follows from the project: 1 GB is too much for a CD and gets a DVD image, 36
// GB get a BD image. BBST_DVD asks for the larger kind even for 7 MB. Only a disc that
// BBST_DataTask continues is kept, and then there is no new one.
TEST(MediaTexts, TheSimulatedRecorderIsJudgedByTheDiscThatItWillTake) {
    const SuiteTexts texts;
    const struct {
        ProjectSize project;
        DiscFacts disc;
        std::u16string newDisc;
        // DVD and BD images are not measured by kUsual: 1 GB gives 22 percent, where 4 GB of room
        // would give 25. A tiny share still shows as 1, and 5000 MB for 400 MB, which would be
        // 1250 percent, stop at 1000.
        int percent;
    } cases[] = {
        // Sound goes onto no other disc, however much there is.
        {{BBST_RecordTime, 784 * kMB}, {}, u"New CD image", 112},
        {{BBST_RecordTime, 175 * kMB}, kBlankBd, u"New CD image", 25},
        {{BBST_RecordTime, 175 * kMB}, kBlankCd, u"New CD image", 25},
        {{BBST_RecordByte, kGB}, kBlankCd, u"New DVD image", 22},
        {{BBST_RecordByte | BBST_DVD, 7 * kMB}, {}, u"New DVD image", 1},
        {{BBST_RecordByte, 36 * kGB}, kBlankCd, u"New BD image", 77},
        {{BBST_RecordByte | BBST_CD, 175 * kMB}, kBlankBd, u"New CD image", 25},
        {{BBST_RecordByte | BBST_DVD, 100 * kMB}, {}, u"New DVD image", 2},
        {{BBST_DataTask, 100 * kMB}, kOpenCd, u"", 25},
        // The disc that is being continued, however much there is for it.
        {{BBST_DataTask | BBST_UsedOverTotal, 5000 * kMB}, kOpenCd, u"", 1000},
        {{BBST_DataNoAppend, 350 * kMB}, kOpenCd, u"New CD image", 50},
        {{BBST_DataNoAppend}, kBlankCd, u"New disc image", 0},
        // An image that is being read is not what will be made.
        {{BBST_Default}, kAudioCd, u"New disc image", 0},
        {{BBST_Default}, {}, u"New disc image", 0},
        {{BBST_RecordByte}, kBlankCd, u"New disc image", 0},
        {{BBST_RecordTime}, {}, u"New CD image", 0},
    };
    for (const auto& each : cases) {
        const DriveFacts drive{.disc = each.disc, .simulated = true};
        // Without a new disc, the description of a default DiscFacts is compared.
        EXPECT_EQ(newDiscFor(each.project, drive, kUsual).value_or(DiscFacts()).description,
                  each.newDisc);
        EXPECT_EQ(capacityFor(each.project, drive, kUsual).percent, each.percent);
    }
}

TEST(MediaTexts, AnEngineThatKnowsNoSizesGivesAnEmptyGauge) {
    const SuiteTexts texts;
    for (const LONG style : {BBST_AlwaysEstimate, BBST_RecordTime}) {
        // All usual sizes are zero here, and the disc tells of no free room either, so there is
        // nothing to divide by.
        EXPECT_EQ(capacityFor({style}, {kFullDvdRw}, {}).percent, 0);
    }
}

// The type alone does not settle the name: MLT_Data is a "Data disc" when its family is unknown,
// but an "Incomplete disc" when that flag is set.
TEST(MediaTexts, NameTheKindOfDisc) {
    const SuiteTexts texts;
    const std::pair<DiscFacts, std::string> cases[] = {
        {{}, "No disc"},
        {{.type = MLT_Blank, .description = u"Blank CD-R"}, "Blank CD-R "},
        {{.type = MLT_Backup, .family = DiscFamily::bdRe}, "Data BD-RE"},
        {{.type = MLT_Data, .family = DiscFamily::otherBd}, ""},
        {{.type = MLT_Data, .familyUnknown = true}, "Data disc"},
        {{.type = MLT_CDExtra}, "Audio CD"},
        {{.type = MLT_DVDVideo}, "Video DVD"},
        {{.type = MLT_Other}, "Unknown or unreadable disc"},
        {kBrokenCdR, "Incomplete disc"},
    };
    for (const auto& [disc, name] : cases) EXPECT_EQ(toUtf8(GetMediaTypeText(disc)), name);
}

}  // namespace
}  // namespace tovan::launcher
