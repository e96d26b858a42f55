#include "launcher/foundation/timecode.h"

#include <gmock/gmock.h>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/seconds.h"

namespace tovan::launcher {
namespace {

TEST(Timecodes, AreWrittenInTheStyleAskedFor) {
    constexpr TimecodeStyle kFine{.withSubframes = true};
    const struct {
        double seconds;
        int mode;
        TimecodeStyle style;
        std::u16string_view text;
    } cases[] = {
        {1.5, TC_25, kFine, u"00:00:01:12.40"},
        {1.5, TC_25, {}, u"00:00:01:13"},
        {1.5, TC_SECONDS, kFine, u"1.500000"},
        {-1.5, TC_FEET16_25, kFine, u"-02:05.40"},
        {0.63999, TC_FEET16_25, kFine, u"01:00.00"},
        {60, TC_30_DROP, {}, u"00;01;00;02"},
        {3723, TC_CD, {}, u"   62:03:00"},
        {3723, TC_CD, {.forceHours = true}, u"01:02:03:00"},
        {2, TC_SAMPLES, {.sampleRate = 44100}, u"88200"},
        {-100000, TC_25, {}, u"-27:46:40:00"},
    };
    for (const auto& [seconds, mode, style, text] : cases) {
        EXPECT_EQ(Seconds2TCString(seconds, mode, style), text) << seconds << " in mode " << mode;
    }
}

TEST(Timecodes, AreReadWithoutRounding) {
    EXPECT_DOUBLE_EQ(TCString2Seconds(u"1:12.40", TC_25), 1.5);
    EXPECT_DOUBLE_EQ(TCString2Seconds(u"-1:12*", TC_25), -1.5);
    EXPECT_DOUBLE_EQ(TCString2Seconds(u"88200", TC_SAMPLES, 44100), 2);
    EXPECT_THAT([] { TCString2Seconds(u"1", TC_SAMPLES, 0); },
                testing::Throws<BR_X>(
                    testing::AllOf(testing::Property(&BR_X::GetDomain, ErrorDomain("TVer")),
                                   testing::Property(&BR_X::GetCode, -4807))));

    const TCStringParser unchecked(u"-99;00;40", TC_30, false);
    EXPECT_TRUE(unchecked.isNegative);
    EXPECT_EQ(unchecked.minutes, 99);
    EXPECT_EQ(unchecked.frames, 40);
    EXPECT_THROW(TCStringParser(u"00;00:01", TC_30, false), BR_X);
    EXPECT_THROW(TCStringParser(u"1", TC_FEET16, false), BR_X);
}

}  // namespace
}  // namespace tovan::launcher
