#include "launcher/core/tasks/outcome_text.h"

#include <gtest/gtest.h>

namespace tovan::launcher {
namespace {

TEST(OutcomeText, BeginsWithTheFirstSentence) {
    const struct {
        std::u16string_view text;
        OutcomeText shown;
    } cases[] = {
        {u"Your disc is ready.", {u"Your disc is ready", u""}},
        {u"Your disc is ready. It was verified.\nSaved as: ~/Mix.cue",
         {u"Your disc is ready", u"It was verified.\nSaved as: ~/Mix.cue"}},
        {u"3 files are missing\r\n\r\na.txt\r\nb.txt", {u"3 files are missing", u"a.txt\r\nb.txt"}},
        {u"“Mr. A? No.mp3” was left out. All else is there.",
         {u"“Mr. A? No.mp3” was left out", u"All else is there."}},
        {u"„Dr. B.mp3“ wurde ausgelassen. „C. D“ nicht.",
         {u"„Dr. B.mp3“ wurde ausgelassen", u"„C. D“ nicht."}},
        {u"Saved in ~/Vol. 2 at 1.5 x. Älteres bleibt.",
         {u"Saved in ~/Vol. 2 at 1.5 x", u"Älteres bleibt."}},
        {u"", {}},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(outcomeText(text), shown);
}

}  // namespace
}  // namespace tovan::launcher
