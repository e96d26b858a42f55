/*
 * Checks the bytes of a dragged time, and the choice between time and text when a data object
 * offers one, both or damaged ones. The blocks pass through the platform's data object, as in a
 * real drag.
 */
#include "launcher/skin/drag_data.h"

#include <gmock/gmock.h>

#include "launcher/foundation/errors.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAreArray;

TEST(DraggedTimes, HaveAFormThatOtherProgramsKnow) {
    // Little-endian: eight unused bytes, 83.5 as the double 0x4054E00000000000, the default
    // tolerance of 0.000005, then the mode. The bytes not listed are zero.
    const unsigned char expected[32] = {0,    0,    0,    0,    0,    0,    0,    0,    0,
                                        0,    0,    0,    0,    0xE0, 0x54, 0x40, 0xF1, 0x68,
                                        0xE3, 0x88, 0xB5, 0xF8, 0xD4, 0x3E, 2};
    EXPECT_THAT(CreateTimecodeHGlobal(Seconds(83.5), TC_30).bytes(),
                ElementsAreArray(std::as_bytes(std::span(expected))));
}

TEST(DraggedTimes, AreReadFromTimesAndTexts) {
    const auto data = makeObject<CDataObjectImpl>();
    EXPECT_FALSE(DataObjectHasTimecode(*data, false));
    data->SetData(GetTextFormatEtc(), {TYMED_HGLOBAL, CreateTextHGlobal(u"00:01:23:00")}, true);
    EXPECT_TRUE(DataObjectHasTimecode(*data, false));
    EXPECT_FALSE(DataObjectHasTimecode(*data, true));
    EXPECT_EQ(ReadTimecodeFromDataObject(*data, TC_25, true), std::nullopt);
    EXPECT_EQ(ReadTimecodeFromDataObject(*data, TC_25, false), Seconds(83));

    // Both formats are present from here on; the tolerance of 0.5 shows that the time block was
    // preferred.
    const auto time = CreateTimecodeHGlobal(Seconds(5, 0.5), TC_30);
    data->SetData(GetTimecodeFormatEtc(), {TYMED_HGLOBAL, time}, true);
    EXPECT_EQ(ReadTimecodeFromDataObject(*data, TC_25, true)->tolerance(), 0.5);
    EXPECT_EQ(ReadTimecodeHGlobal(time)->mode, TC_30);
}

TEST(DraggedTimes, ThatAreDamagedAreNone) {
    const auto data = makeObject<CDataObjectImpl>();
    data->SetData(GetTimecodeFormatEtc(), {TYMED_HGLOBAL, GlobalMemory::allocate(31)}, true);
    EXPECT_EQ(ReadTimecodeFromDataObject(*data, TC_30, false), std::nullopt);
    const auto endless = GlobalMemory::allocate(2);
    std::ranges::fill(endless.bytes(), std::byte('?'));
    data->SetData(GetTextFormatEtc(), {TYMED_HGLOBAL, endless}, true);
    EXPECT_THROW(ReadTimecodeFromDataObject(*data, TC_30, false), BR_X);
}

}  // namespace
}  // namespace tovan::launcher
