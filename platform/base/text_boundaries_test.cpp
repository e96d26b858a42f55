/*
 * Checks that steps, cuts and words fall on the right places. A helper turns a walk with one of
 * the step functions into a list of places, so that forward and backward walks can be held against
 * each other. The cuts come as a table of text, room and expected beginning, the words as single
 * calls.
 */
#include "platform/base/text_boundaries.h"

#include <gmock/gmock.h>

namespace tovan {
namespace {

using testing::ElementsAre;

/// All places that the steps lead to, from one end of the text to the other.
std::vector<std::size_t> placesIn(std::u16string_view text,
                                  std::size_t (*step)(std::u16string_view, std::size_t),
                                  std::size_t from) {
    std::vector<std::size_t> places;
    // A step that stays where it is ends the walk, so a step function has to return the place it
    // was given at its end of the text. The start itself is not listed.
    for (std::size_t at = step(text, from); at != from; at = step(text, from = at)) {
        places.push_back(at);
    }
    return places;
}

TEST(TextBoundaries, KeepWhatIsOneCharacterToAPersonTogether) {
    // An accent of its own, a pair of surrogates, a family of three, a line end.
    constexpr std::u16string_view text = u"e\u0301\U0001F4BF\U0001F468\u200D\U0001F467\r\nx";
    // The accented e takes units 0 and 1, the pair 2 and 3, the joined emoji 4 to 8 with the
    // joiner in the middle, the line end 9 and 10, and x unit 11.
    EXPECT_THAT(placesIn(text, nextCharacter, 0), ElementsAre(2, 4, 9, 11, 12));
    EXPECT_THAT(placesIn(text, previousCharacter, text.size()), ElementsAre(11, 9, 4, 2, 0));
}

TEST(TextBoundaries, WhatIsTooLongIsCutBetweenCharacters) {
    // In UTF-8 the first text needs 31 bytes up to the i, and its last letter two more, which 32
    // do not hold. An accent of two bytes takes its e along when it does not fit.
    const struct {
        std::u16string_view text;
        std::size_t bytes;
        std::u16string_view beginning;
    } cases[] = {
        {u"Vereinsdisc 2023-2025 Gr\u00FCn-Wei\u00DF", 32, u"Vereinsdisc 2023-2025 Gr\u00FCn-Wei"},
        {u"Gr\u00FCn-Wei\u00DF", 11, u"Gr\u00FCn-Wei\u00DF"},
        {u"Cafe\u0301", 5, u"Caf"},
        {u"CD \U0001F4BF", 6, u"CD "},
        {u"CD \U0001F4BF", 7, u"CD \U0001F4BF"},
        {u"\u65E5\u672C", 5, u"\u65E5"},
        {u"", 3, u""},
    };
    for (const auto& [text, bytes, beginning] : cases)
        EXPECT_EQ(beginningInUtf8(text, bytes), beginning);
    EXPECT_EQ(beginningOf(u"Cafe\u0301s", 4), u"Caf");
    EXPECT_EQ(beginningOf(u"Cafe\u0301s", 5), u"Cafe\u0301");
}

TEST(TextBoundaries, LeadFromWordToWord) {
    constexpr std::u16string_view text = u"Open  road, don't";
    // The comma at 10 counts as a word of its own, while white space is passed over; the last step
    // goes to the end of the text.
    EXPECT_THAT(placesIn(text, nextWord, 0), ElementsAre(6, 10, 12, 17));
    EXPECT_THAT(placesIn(text, previousWord, text.size()), ElementsAre(12, 10, 6, 0));
    EXPECT_EQ(wordAt(text, 8), (TextRange{6, 10}));
    EXPECT_EQ(wordAt(text, 4), (TextRange{4, 6}));
    EXPECT_EQ(wordAt(text, text.size()), (TextRange{12, 17}));
    EXPECT_EQ(wordAt(u"", 0), TextRange());
}

}  // namespace
}  // namespace tovan
