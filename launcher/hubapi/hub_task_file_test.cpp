/*
 * Builds job files of two formats in memory, lets HubTaskFile read them from a temporary folder,
 * and compares what its getters give. Small helpers make the pieces, bexoJob and ulvarJob join
 * them into a whole file, and the JobFiles fixture writes that file, loads it and asks for the
 * values. The fixture's getters start from a marker value, so a test can tell an empty answer from
 * one that was never written. The last two tests feed damaged and randomly changed files.
 */
#include "launcher/hubapi/hub_task_file.h"

#include <gmock/gmock.h>

#include "platform/testing/mutation.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

// The bytes of the number as they lie in memory, so 5 becomes 05 00 00 00 on a little-endian
// machine.
std::string word(DWORD value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}
// Filler for bytes whose content doesn't matter here. It isn't zero, so a reader that took a
// length from the wrong place would get a large one.
std::string gap(std::size_t size) {
    return std::string(size, '\x7F');
}
std::string bexo(const std::string& text) {
    return word(text.size()) + text;
}
// The length takes two bytes, the lower half of the little-endian word: "x" becomes 01 00 78. That
// is enough for 65,535 characters. The function calls itself until `times` is 0, so ulvar("x", 6)
// gives six such strings in a row.
std::string ulvar(const std::string& text, int times = 1) {
    return times == 0 ? "" : word(text.size()).substr(0, 2) + text + ulvar(text, times - 1);
}

std::string bexoJob(DWORD version, JobFileType kind, const std::vector<std::string>& paths,
                    const std::string& rest = "") {
    // Source and destination alternate in `paths`, so the number of items is half that of the
    // strings: four strings make 2.
    std::string job = word(0x01D9CB06) + word(version) + bexo("J") + word(kind) + word(0) +
                      word(paths.size() / 2);
    for (const std::string& path : paths) job += bexo(path);
    return job + rest + word(0x1E1A0B4F);
}

std::string ulvarJob(DWORD subtype, const std::string& list, LONG tracks) {
    std::string job = word(0x0455E2CB) + word(subtype) + gap(272) + ulvar("C:\\boot.img") +
                      gap(34) + ulvar("LABEL") + ulvar("x", 6) + ulvar("0123") + gap(18) +
                      ulvar("x") + gap(4) + ulvar(list) + word(tracks);
    // 99 tracks are written whatever `tracks` claims, so a test can claim more. The track at index
    // i carries i - 1, from which its pre-gap is read: -1 for the first, 2 for index 3.
    for (int i = 0; i < 99; ++i) {
        job += ulvar("C:\\" + std::to_string(i) + ".wav") + ulvar("x") + gap(4) + ulvar("ISRC") +
               word(i - 1) + gap(4) + ulvar("Song\r\nBand\r\nBach") + gap(8) + ulvar("x") +
               ulvar("");
    }
    return job + ulvar("Disc\r\nAll\r\n") + ulvar("x") + gap(4) + word(1) + gap(32) + ulvar("x") +
           ulvar("") + ulvar("x", 6) + word(0x0455E2CB);
}

// Details of the disc and of a single track, so the second item of a job has none. In a full text
// the title, performer and composer each have a line.
const std::string kDetails =
    word(1) + word(5) + bexo("note") + bexo("Disc\r\nA\r\nB") + bexo("Ban\r\nC\r\nD\r\nE") +
    bexo("0123") + bexo("LABEL") + bexo("C:\\boot.img") + word(2) + gap(260) + word(1) +
    bexo("Song\r\nBand\r\nBach") + bexo("Uta\r\nrest") + word(2) + bexo("ISRC");

class JobFiles : public testing::Test {
  protected:
    JobFileType load(const std::string& content) {
        folder.write("job", content);
        EXPECT_EQ(file->Load(folder.path(u"job")), S_OK);
        JobFileType type{};
        file->get_JobType(&type);
        return type;
    }
    /// Source and destination of each item.
    std::vector<std::u16string> paths() {
        LegacyTaskFile reader;
        reader.Load(folder.path(u"job"));
        std::vector<std::u16string> all;
        for (const auto& item : reader.job().items)
            all.push_back(item.source + u" > " + item.destination);
        return all;
    }
    LONG count() {
        // No job has -1 items, so a getter that writes nothing can't pass for an empty job.
        LONG items = -1;
        file->get_IndexItemCount(&items);
        return items;
    }
    std::u16string text(LONG index, IndexItemStringType item) {
        BSTR value = u"untouched";
        file->GetIndexItem(index, item, &value);
        return value.str();
    }
    std::u16string text(ItemStringType item) {
        BSTR value = u"untouched";
        file->GetItem(item, &value);
        return value.str();
    }
    LONG preGap(LONG index) {
        LONG value = 77;
        file->GetIndexItemLong(index, IILT_TrackPreGap, &value);
        return value;
    }

    TemporaryFolder folder;
    ComPtr<IHubTaskFile> file = makeObject<HubTaskFile>();
};

TEST_F(JobFiles, ABexoDataJobGetsPathsOnTheDisc) {
    // The second source is not valid UTF-8 and is read as Windows-1252, where E4 is ä and 80 is €.
    // Its destination is UTF-8, with C3 A4 for ä. So the encoding is found for each string, not
    // for the file.
    const std::vector<std::string> items = {"C:\\Data\\*.*", "Data", "C:\\K\xE4se\x80\\",
                                            "\\K\xC3\xA4se"};
    // The highest version that is read without details: 300,000,000 without them counts as damaged
    // further down.
    EXPECT_EQ(load(bexoJob(299'999'999, JFT_Bexo_Data, items)), JFT_Bexo_Data);
    // In a data job the *.* or final backslash moves from the source to the destination, which
    // also gets a leading backslash if it has none.
    EXPECT_THAT(paths(),
                ElementsAre(u"C:\\Data > \\Data\\*.*", u"C:\\K\u00E4se\u20AC > \\K\u00E4se\\"));
    EXPECT_EQ(text(0, IIST_MediaFilePath), u"\\Data\\");
    EXPECT_EQ(text(0, IIST_TrackTitle), u"");
    EXPECT_EQ(preGap(0), -1);
    // The two items have the indexes 0 and 1, so these are the nearest ones outside. They leave
    // the caller's value alone, whereas a missing pre-gap is written as -1.
    for (const LONG outside : {-1, 2}) {
        EXPECT_EQ(text(outside, IIST_SourceFilePath), u"untouched");
        EXPECT_EQ(preGap(outside), 77);
    }
}

TEST_F(JobFiles, ABexoAudioJobHasCdTextAndPrefersTheJapaneseOne) {
    EXPECT_EQ(load(bexoJob(400'000'000, JFT_Bexo_CDAudioHDD, {"C:\\a.wav", "a", "C:\\b\\", "b"},
                           kDetails)),
              JFT_Bexo_CDAudioHDD);
    // Unlike in a data job, the final backslash stays with the source.
    EXPECT_THAT(paths(), ElementsAre(u"C:\\a.wav > a", u"C:\\b\\ > b"));
    // The Japanese track text has just two lines, "Uta" and "rest". The first becomes the title,
    // but the second is not taken for a performer.
    for (const auto& [item, expected] : {std::pair{IIST_TrackTitle, u"Song"},
                                         {IIST_TrackPerformer, u"Band"},
                                         {IIST_TrackComposer, u"Bach"},
                                         {IIST_TrackTitleJPN, u"Uta"},
                                         {IIST_TrackPerformerJPN, u""},
                                         {IIST_TrackISRC, u"ISRC"}}) {
        EXPECT_EQ(text(0, item), expected) << item;
    }
    // The file has both disc texts, but the Japanese one wins, and the other title is written as
    // an empty string.
    for (const auto& [item, expected] : {std::pair{IST_DiscTitle, u""},
                                         {IST_DiscTitleJPN, u"Ban"},
                                         {IST_DiscComposerJPN, u"D"},
                                         {IST_DiscUPC, u"0123"},
                                         {IST_VolumeLabel, u"LABEL"},
                                         {IST_ImagePath, u"C:\\boot.img"}}) {
        EXPECT_EQ(text(item), expected) << item;
    }
    EXPECT_EQ(preGap(0), 2);
    EXPECT_EQ(preGap(1), -1);
}

TEST_F(JobFiles, UlvarJobs) {
    // Lines of the list may separate their fields by | or by a comma. After | the pattern or final
    // backslash moves to the destination; in the line with commas, source and destination stay as
    // they are. The last line needs no line break.
    EXPECT_EQ(
        load(ulvarJob(4, "Music|C:\\Music\\*.*|\r\nA\\,C:\\A\\,\r\nB|C:\\B\\|\r\nc|C:\\c|", 3)),
        JFT_Ulvar_Data);
    EXPECT_THAT(paths(), ElementsAre(u"C:\\Music > Music\\*.*", u"C:\\A\\ > A\\", u"C:\\B > B\\",
                                     u"C:\\c > c"));
    EXPECT_EQ(text(IST_VolumeLabel), u"LABEL");
    EXPECT_EQ(text(IST_DiscTitle), u"");
    LONG bootable = 0;
    file->GetItemLong(ILT_DiscBootable, &bootable);
    EXPECT_EQ(bootable, 1);

    // The file claims 200 tracks, but 99 is the limit.
    EXPECT_EQ(load(ulvarJob(5, "", 200)), JFT_Ulvar_Audio);
    EXPECT_EQ(count(), 99);
    EXPECT_EQ(text(0, IIST_SourceFilePath), u"C:\\0.wav");
    EXPECT_EQ(text(98, IIST_TrackComposer), u"Bach");
    EXPECT_EQ(text(IST_DiscPerformer), u"All");
    // The first track's -1 comes out as 0.
    EXPECT_EQ(preGap(0), 0);
    EXPECT_EQ(preGap(3), 2);

    // For these two subtypes the file may end right after the subtype.
    EXPECT_EQ(load(word(0x0455E2CB) + word(1)), JFT_Ulvar_Copy);
    EXPECT_EQ(load(word(0x0455E2CB) + word(7)), JFT_Ulvar_Unsupported);
}

TEST_F(JobFiles, ADamagedJobLeavesNothing) {
    const std::string good = bexoJob(1, JFT_Bexo_Data, {"a", "b"});
    const std::string audio = ulvarJob(5, "", 1);
    // In order: details missing, an empty destination, a path of 2048 bytes, a huge number at the
    // start of the details, a last byte cut off in either format, a header without its subtype,
    // and no known header.
    for (const std::string& damaged :
         {bexoJob(300'000'000, JFT_Bexo_Data, {"a", "b"}), bexoJob(1, JFT_Bexo_Data, {"a", ""}),
          bexoJob(1, JFT_Bexo_Data, {"a", gap(2048)}),
          bexoJob(300'000'000, JFT_Bexo_Data, {}, word(0xFFFFFFFF)),
          good.substr(0, good.size() - 1), audio.substr(0, audio.size() - 1), word(0x0455E2CB),
          std::string("no job")}) {
        // A good job goes first each time, so that items left over from it would show up in the
        // count.
        ASSERT_EQ(load(good), JFT_Bexo_Data);
        EXPECT_EQ(load(damaged), JFT_Unknown);
        EXPECT_EQ(count(), 0);
    }
}

TEST_F(JobFiles, MutatedOnesHaveTheItemsThatTheyCount) {
    // Without a seed of its own the generator gives the same numbers in each run, so a failing
    // round can be repeated.
    std::mt19937 random;
    for (const std::string& job :
         {bexoJob(1, JFT_Bexo_Data, {"C:\\Data\\*.*", "Data", "C:\\a\\", "\\a"}),
          bexoJob(400'000'000, JFT_Bexo_CDAudioHDD, {"C:\\a.wav", "a", "C:\\b\\", "b"}, kDetails),
          ulvarJob(4, "Music|C:\\Music\\*.*|\r\nA\\,C:\\A\\,\r\n", 0), ulvarJob(5, "", 3)}) {
        ASSERT_NE(load(job), JFT_Unknown);
        for (int round = 0; round < 500; ++round) {
            load(mutated(job, random));
            // A changed file may still be readable or may be refused. Either is fine, as long as
            // each item counted can be asked for; a refused one has none, and the loop does
            // nothing.
            for (LONG item = 0; item < count(); ++item) {
                ASSERT_NE(text(item, IIST_MediaFilePath), u"untouched") << round;
            }
        }
    }
}

}  // namespace
}  // namespace tovan::launcher
