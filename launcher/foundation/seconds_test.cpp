#include "launcher/foundation/seconds.h"

#include <gmock/gmock.h>

#include "launcher/foundation/errors.h"

namespace tovan::launcher {
namespace {

using testing::DoubleNear;

TEST(Seconds, AreEqualWithinTheirTolerance) {
    EXPECT_EQ(Seconds(1), Seconds(1.000009));
    EXPECT_LE(Seconds(1.000009), Seconds(1));
    EXPECT_LT(Seconds(1), Seconds(1.00002));
    EXPECT_GE(Seconds(1.00002), Seconds(1));
    EXPECT_EQ(Seconds(1, 0.5), Seconds(2, 0.5));
    EXPECT_NE(Seconds(1, 0.5), Seconds(2, 0.25));
}

TEST(Seconds, AreWrittenInEveryMode) {
    struct Case {
        double seconds;
        int mode;
        std::u16string_view text;
    };
    const Case cases[] = {
        {60, TC_2997_DROP, u"00;00;59;28"},
        {600, TC_2997_DROP, u"00;10;00;00"},
        {60.06, TC_2997_DROP, u"00;01;00;02"},
        {-60.06, TC_2997_DROP, u"-00;01;00;02"},
        {60, TC_30_DROP, u"00:01:00:02"},
        {1, TC_2997_NONDROP, u"00:00:01:00"},
        {60, TC_2997_NONDROP, u"00:00:59:28"},
        {3600, TC_2997_NONDROP, u"00:59:56:12"},
        {60, TC_GLOBAL, u"00:00:59:28"},
        {60, TC_DEFAULT, u"00:00:59:28"},
        {1, TC_25, u"00:00:01:00"},
        {1.02, TC_25, u"00:00:01:00*"},
        {-3600, TC_25, u"-01:00:00:00"},
        {12, TC_SECONDS, u"11.9786*"},
        {0, TC_SECONDS, u"0.0"},
        {62.0286, TC_CD, u"   01:02:02"},
        {6006, TC_CD, u"   100:06:00"},
        {-1.001, TC_CD, u"  -00:01:00"},
        {2.002, TC_CD_VIDEO, u"   00:02:00"},
        {1.001, TC_SAMPLES, u"48000"},
        {10.01, TC_FEET16, u"15:00"},
        {10.01, TC_FEET40_30, u"07:20"},
        {1.001, TC_FEET40_23976, u"00:24"},
        {86486.4, TC_30, u"24:01:26:12"},
        {90000, TC_30, u"??:??:??:??"},
        {-1e300, TC_30, u"??:??:??:??"},
        {1, 17, u"??:??:??:??"},
        {1, -1, u"??:??:??:??"},
        {1, 27, u"??:??:??:??"},
    };
    for (const auto& [seconds, mode, text] : cases) {
        EXPECT_EQ(Seconds(seconds).ToTimecode(mode, true), text) << seconds << " in mode " << mode;
    }
    EXPECT_EQ(Seconds(1.02).ToTimecode(TC_25), u"00:00:01:00");
}

TEST(Seconds, AreRead) {
    struct Case {
        std::u16string_view text;
        int mode;
        double seconds;
    };
    const Case cases[] = {
        {u"00;01;00;02", TC_2997_DROP, 60.06},
        {u"00:00:01:00", TC_2997_NONDROP, 1.001},
        {u"00;00:01:00", TC_2997_NONDROP, 1.001},
        {u" 0: 0: 1: 0", TC_2997_NONDROP, 1.001},
        {u"1:00", TC_2997_NONDROP, 1.001},
        {u"00:00:01:12.40", TC_25, 1.52},
        {u"00:00:01:00*", TC_25, 1.02},
        {u"-00:00:01:00", TC_25, -1},
        {u"01:02:03", TC_CD, 62.0286},
        {u"1.5", TC_SECONDS, 1.5015},
        {u"48000", TC_SAMPLES, 1.001},
        {u"15:00", TC_FEET16, 10.01},
        {u"", TC_30, 0},
    };
    for (const auto& [text, mode, seconds] : cases) {
        bool ok = false;
        const Seconds read(text, mode, &ok);
        ASSERT_TRUE(ok) << mode;
        EXPECT_THAT(read.GetSeconds(), DoubleNear(seconds, 0.00005)) << mode;
        EXPECT_EQ(read.tolerance(), 5e-6);
    }
}

TEST(Seconds, RefuseWhatIsNoTime) {
    struct Case {
        std::u16string_view text;
        int mode;
        int code;
    };
    const Case cases[] = {
        {u"1", TC_GLOBAL, -4800},
        {u"1", 25, -4800},
        {u"00;01;00;01", TC_2997_DROP, -4801},
        {u"00:00:00:30", TC_2997_NONDROP, -4802},
        {u"00:00:00:25", TC_25, -4802},
        {u"00:00:75", TC_CD, -4802},
        {u"00:00:01.5:10", TC_30, -4804},
        {u"00:00:01:15*.2", TC_30, -4804},
        {u"1:2:3:4:5", TC_30, -4804},
        {u"1 2:00", TC_30, -4804},
        {u"99999999999999:00", TC_30, -4804},
        {u"00:60:00:00", TC_30, -4804},
        {u"01:00:00:00", TC_CD, -4804},
        {u"90000", TC_SECONDS, -4805},
        {u"inf", TC_SECONDS, -4805},
    };
    for (const auto& [text, mode, code] : cases) {
        bool ok = true;
        Seconds time(text, mode, &ok);
        EXPECT_FALSE(ok);
        EXPECT_EQ(time, Seconds(0));
        try {
            time.SetTimecode(text, mode);
            ADD_FAILURE() << code;
        } catch (const BR_X& error) {
            EXPECT_EQ(error.GetDomain(), ErrorDomain("DVer"));
            EXPECT_EQ(error.GetCode(), code);
            EXPECT_EQ(error.GetText(), u"TCString2Seconds:Error performing conversion");
        }
    }
}

/// What the user sees and types again stays the same time.
TEST(Seconds, ComeBackUnchangedFromTheirText) {
    for (const int mode : {TC_2997_DROP, TC_2997_NONDROP, TC_25}) {
        const double rate = mode == TC_25 ? 25 : 30 / 1.001;
        for (int frame = 0; frame < 40000; frame += 7) {
            const Seconds time(frame / rate);
            ASSERT_EQ(Seconds(time.ToTimecode(mode), mode), time) << mode << " " << frame;
        }
    }
}

}  // namespace
}  // namespace tovan::launcher
