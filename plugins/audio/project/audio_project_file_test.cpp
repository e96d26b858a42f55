/*
 * Checks the project format by saving projects, loading them and comparing, and by damaging the
 * bytes in between. Most cases start from rows of a track list, which writeAudioCd or writeJukebox
 * turns into entries and readAudioCd or readJukebox turns back, so they cover those conversions as
 * well as Save and Load. The fixture gives each test a folder and one path in it, where `load`
 * overwrites what Save has left. Tests therefore take the saved bytes out of the file before they
 * try altered ones.
 */
#include "plugins/audio/project/audio_project_file.h"

#include <gmock/gmock.h>

#include "platform/testing/mutation.h"
#include "platform/testing/temporary_folder.h"
#include "plugins/audio/audio_cd/audio_cd_project.h"
#include "plugins/audio/jukebox/jukebox_project.h"

namespace tovan::brantor {
namespace {

using namespace std::string_literals;
using Entry = AudioProjectFile::Entry;
using Signature = AudioProjectFile::Signature;
using testing::ElementsAre;

/// Of a jukebox disc: a folder with a song, and a song.
const std::vector<Track> kRows{
    {.isFolder = true, .name = u"Live", .contents = {{u"a.mp3", u"C:\\m\\a.mp3"}}},
    {.path = u"C:\\m\\b.mp3", .name = u"b.mp3"}};

/// What the next session has to know of a row. A new field of a row has to be named here: it is
/// either kept, or can be found out again.
auto keptOf(const Track& row) {
    // The bindings have to name every member, so a new field in one of these types stops the build
    // here until someone decides whether it belongs in the result.
    const auto& [path, isFolder, state, found, staged, file, chosenPath, followed, foundAt,
                 markThere, markFound, silentDisk, isUnplugged, songThere, isMoved, texts, typed,
                 songOfTexts, isOfOlderProject, isrc, pregap, name, added, origin, contents, marks,
                 refused, missing, leftOut, joined, hasSongs] = row;
    const auto& [stamp, lastChange, length, tags, album, mark] = file;
    const auto& [addedPath, addedMark, isLost] = added;
    std::vector<std::tuple<std::u16string, std::u16string, bool, SongMark>> files;
    // Both lists go into one, without the state of their files. Whether a file is there or missing
    // may thus differ after loading, but not its place, source or mark.
    for (const auto* entries : {&contents, &missing}) {
        for (const auto& [place, source, isFolderInside, stampThen, stateThen, markThen, there,
                          foundFile] : *entries)
            files.emplace_back(place, source, isFolderInside, markThen);
    }
    // A row is compared by the mark it was added with, if it has one, and else by that of its
    // file. A mark may therefore come back in the other of the two fields.
    return std::tuple(path, isFolder, length, tags, album, addedMark ? addedMark : mark, chosenPath,
                      followed.path, isMoved, texts, typed, songOfTexts, isrc, pregap, name, isLost,
                      files, leftOut);
}

struct ProjectFile : testing::Test {
    // Goes through a real file, since Load takes a path. What was saved there before is gone
    // afterwards.
    std::optional<AudioProjectFile> load(const std::string& bytes,
                                         Signature signature = Signature::audioCd) const {
        folder.write("project", bytes);
        return AudioProjectFile::Load(path, signature);
    }

    // Has to be declared before `path`, which is initialized from it.
    const TemporaryFolder folder;
    const std::u16string path = folder.path(u"project");
};

TEST_F(ProjectFile, HasItsLayoutAndIsReadOnlyWhole) {
    ASSERT_TRUE(writeAudioCd({}, {}).Save(path));
    // Signature, version 2 and one entry, whose first text is empty and whose second has 14 bytes:
    // seven bars of two bytes each. Nothing follows, as an empty disc needs no optional section.
    // The suffix keeps the literal from ending at its first zero.
    EXPECT_EQ(folder.read("project"),
              "\xFA\xFA\xFA\xFA\2\0\0\0\1\0\0\0\0\0\0\0\x0E\0\0\0|\0|\0|\0|\0|\0|\0|\0"s);

    const Track song{.path = u"C:\\m\\a.wav", .texts = {{u"Song", u"Band"}}};
    ASSERT_TRUE(writeAudioCd({}, {&song, 1}).Save(path));
    EXPECT_FALSE(AudioProjectFile::Load(path, Signature::jukebox));
    const std::string bytes = folder.read("project");
    // 12 bytes of header, 4 + 4 + 14 for the disc, 4 + 20 for the path and 4 + 38 for the record
    // of the song.
    EXPECT_EQ(bytes.size(), 100u);
    EXPECT_THAT(load(bytes).value().entries,
                ElementsAre(Entry{u"", u"|||||||"}, Entry{song.path, u"Song|Band||||||150|"}));
    // Begins with an empty file and leaves out only the complete one, so every cut is tried,
    // within numbers as well as between records.
    for (std::size_t size = 0; size < bytes.size(); ++size) {
        EXPECT_FALSE(load(bytes.substr(0, size))) << size;
    }
}

TEST_F(ProjectFile, WhoseEndIsZerosIsRefused) {
    const std::vector<Track> songs(2, {.path = u"C:\\m\\a.wav", .texts = {{u"Song", u"Band"}}});
    for (const AudioProjectFile& project : {writeAudioCd({}, songs), writeJukebox(kRows)}) {
        ASSERT_TRUE(project.Save(path));
        const std::string whole = folder.read("project");
        EXPECT_TRUE(load(whole, project.signature));
        // The last byte is a zero anyway.
        for (std::size_t zeros = 2; zeros < whole.size() - 12; ++zeros) {
            const std::string kept = whole.substr(0, whole.size() - zeros);
            EXPECT_FALSE(load(kept + std::string(zeros, '\0'), project.signature)) << zeros;
        }
    }
}

TEST_F(ProjectFile, KeepsAllThatARowKnows) {
    // The numbers differ from each other, so fields that were swapped on the way would be noticed.
    const SongMark mark{5, 4, 3, 2, 1, 6};
    const SongMark ofLostSong{.bytes = 5, .sampleEnd = 4, .sample = 3, .isAway = true};
    const SongMark ofFolder{.sample = 7, .folder = 8};
    const Track song{.path = u"C:\\m\\a.wav",
                     .state = SongState::gone,
                     .file = {.length = 300,
                              .texts = {{u"By its tags", u"Band"}},
                              .album = u"Live",
                              .mark = ofLostSong},
                     .chosenPath = u"C:\\m\\1.wav",
                     .followed = {u"C:\\home\\a.wav"},
                     .isMoved = true,
                     .texts = {{u"Song", u"Band"}},
                     .typed = kTitleField,
                     .songOfTexts = 9,
                     .isrc = u"DEBC12612345",
                     .pregap = 300};
    // The first folder has something in each of its lists, among them a file left out with an
    // empty stamp, which has to survive as well. The second is one whose place was lost and which
    // has two marks.
    const Track folders[] = {
        {.path = u"C:\\m\\52",
         .isFolder = true,
         .file = {.mark = ofFolder},
         .chosenPath = u"C:\\m\\Week",
         .followed = {u"C:\\home\\52"},
         .foundAt = u"C:\\home\\52",
         .isMoved = true,
         .name = u"52",
         .contents = {{.place = u"CD", .isFolder = true},
                      {.place = u"CD\\a.mp3", .source = u"C:\\m\\52\\CD\\a.mp3", .mark = mark}},
         .missing = {{.place = u"b.mp3",
                      .source = u"C:\\m\\52\\b.mp3",
                      .state = SongState::takenOut,
                      .mark = mark},
                     {.place = u"c.mp3", .source = u"D:\\c.mp3", .state = SongState::gone}},
         .leftOut = {{u"C:\\m\\x.mp3", {5, 7}}, {u"C:\\m\\y.mp3", {}}}},
        {.path = u"C:\\m\\Live",
         .isFolder = true,
         .file = {.mark = mark},
         .name = u"Live",
         .added = {.mark = ofFolder, .isLost = true}}};
    // An ASSERT in here leaves only the lambda, so the jukebox rows are still tried if those of
    // the audio CD fail.
    const auto expectSame = [&](const AudioProjectFile& project, std::span<const Track> rows,
                                auto read) {
        ASSERT_TRUE(project.Save(path));
        const std::string whole = folder.read("project");
        const std::vector<Track> now = read(load(whole, project.signature).value());
        // Has to stop on a difference, as the loop below uses the same index for both lists.
        ASSERT_EQ(now.size(), rows.size());
        for (std::size_t row = 0; row < rows.size(); ++row)
            EXPECT_EQ(keptOf(now[row]), keptOf(rows[row])) << row;
        // The missing byte belongs to the last optional section, so these are read to their end
        // and not just recognized.
        EXPECT_FALSE(load(whole.substr(0, whole.size() - 1), project.signature));
        // Older versions read the entries, and nothing behind them.
        AudioProjectFile older{project.signature};
        // Entries with nothing but their two texts cause no optional section, so this file is the
        // header and the pairs alone.
        for (const Entry& each : project.entries) older.AddEntry(each.first, each.second);
        ASSERT_TRUE(older.Save(path));
        EXPECT_TRUE(whole.starts_with(folder.read("project")));
    };
    expectSame(writeAudioCd({}, {&song, 1}), {&song, 1},
               [](const AudioProjectFile& file) { return readAudioCd(file).tracks; });
    expectSame(writeJukebox(folders), folders, readJukebox);
}

TEST_F(ProjectFile, KnowsTheVeryFilesOfItsSongs) {
    // The section of marks holds three numbers, so a mark with four only comes back complete if
    // another section is read too.
    const Track song{.path = u"C:\\m\\a.wav", .file = {.mark = {5, 4, 3, 2}}};
    ASSERT_TRUE(writeAudioCd({}, {&song, 1}).Save(path));
    const std::string whole = folder.read("project");
    EXPECT_EQ(readAudioCd(load(whole).value()).tracks.at(0).file.mark, song.file.mark);
    EXPECT_FALSE(load(whole.substr(0, whole.size() - 1)));
}

TEST_F(ProjectFile, KnowsWhereItWasSaved) {
    const Track song{.path = u"C:\\m\\a.wav"};
    AudioProjectFile project = writeAudioCd({}, {&song, 1});
    // Three different texts show that each folder returns to its own field.
    project.places = {u"C:\\m", u"C:\\home\\ida", u"C:\\home\\ida\\Musik"};
    ASSERT_TRUE(project.Save(path));
    const std::string whole = folder.read("project");
    EXPECT_EQ(load(whole).value().places, project.places);
    EXPECT_FALSE(load(whole.substr(0, whole.size() - 1)));
}

TEST_F(ProjectFile, KnowsWhichTextsWereTyped) {
    // One song for each case: the first has a typed title, the second tells that nothing was
    // typed, and the third does not tell.
    std::vector<Track> songs(3, {.path = u"C:\\m\\a.wav", .texts = {{u"Song", u"Band"}}});
    ASSERT_TRUE(writeAudioCd({}, songs).Save(path));
    const std::string before = folder.read("project");
    songs[0].typed = kTitleField;
    songs[0].file.texts = {{u"By its tags", u"Band"}};
    songs[1].typed = 0;
    ASSERT_TRUE(writeAudioCd({}, songs).Save(path));
    const std::string whole = folder.read("project");
    // What was typed may only add bytes at the end and must leave the pairs of texts as they were.
    EXPECT_TRUE(whole.starts_with(before)) << "older versions read that";
    const std::vector<Track> read = readAudioCd(load(whole).value()).tracks;
    for (const int song : {0, 1, 2}) {
        EXPECT_EQ(read.at(song).typed, songs[song].typed);
        // Only the third has no value, and that alone makes it count as coming from an older
        // project. The 0 of the second must not.
        EXPECT_EQ(read.at(song).isOfOlderProject, song == 2);
    }
    EXPECT_EQ(read.at(0).file.texts, songs[0].file.texts);
    EXPECT_FALSE(load(whole.substr(0, whole.size() - 1)));
}

TEST_F(ProjectFile, TellsATitleInTheTagsFromTheNameOfTheFile) {
    // The title equals the name of a.wav without its extension. From the title alone, nobody could
    // tell whether it comes from the tags or from the file.
    const CdTexts named{{u"a", u"Band"}};
    const CdTexts nameless{{u"", u"Band"}};
    const struct {
        const char* name;
        TextFields typed;
        CdTexts tags;
        bool isOlder;
        CdTexts tagsThen;
    } cases[] = {{"tagged like its file", 0, named, false, named},
                 {"without a title", 0, nameless, false, nameless},
                 {"without a title, of an older project", 0, named, true, nameless},
                 {"and one that was typed", kTitleField, named, true, nameless}};
    for (const auto& [name, typed, tags, isOlder, tagsThen] : cases) {
        SCOPED_TRACE(name);
        const Track song{.path = u"C:\\m\\a.wav",
                         .file = {.texts = tags},
                         .texts = typed ? CdTexts{{u"Song", u"Band"}} : named,
                         .typed = typed};
        AudioProjectFile project = writeAudioCd({}, {&song, 1});
        // Imitates what older projects contain: the flag is missing, and so are the tags where
        // nothing was typed. The song is entry 1, behind that of the disc.
        if (isOlder) {
            project.entries[1].hasOnlyTags = false;
            if (!typed) project.entries[1].tags.clear();
        }
        ASSERT_TRUE(project.Save(path));
        const Track read =
            readAudioCd(AudioProjectFile::Load(path, Signature::audioCd).value()).tracks.at(0);
        EXPECT_EQ(read.texts, song.texts);
        EXPECT_EQ(read.typed, typed);
        // Without the flag, a title like the name of the file is not taken for one of the tags, so
        // the older cases expect it to be empty.
        EXPECT_EQ(read.file.texts, tagsThen);
    }
}

TEST(ProjectFields, HoldTheirOwnBars) {
    // Bars in the middle, doubled and at the end, an empty field, and a real broken bar, which has
    // no word joiner behind it and so must not turn into "|".
    const std::vector<std::u16string> fields{u"One|Two||", u"", u"Real ¦"};
    const std::u16string record = joinFields(fields);
    EXPECT_EQ(std::ranges::count(record, u'|'), 3) << "older versions count them";
    EXPECT_EQ(splitFields(record, 3), fields);
}

TEST_F(ProjectFile, KeepsItsRecordsInStep) {
    const std::string narrow = "\xFA\xFA\xFA\xFA\1\0\0\0"s;
    // In version 1 a character is one byte. The first text claims 0x1000 = 4096 bytes, which is
    // the limit, so it is dropped, yet its bytes are skipped and "ab" is still found. The first
    // text of a disc may be empty, so the project is accepted.
    EXPECT_THAT(load(narrow + "\1\0\0\0\0\x10\0\0"s + std::string(4096, 'x') + "\2\0\0\0ab"s)
                    .value()
                    .entries,
                ElementsAre(Entry{u"", u"ab"}));
    // A count of 4294967295 with nothing behind it has to end in a refusal, and quickly.
    EXPECT_FALSE(load(narrow + "\xFF\xFF\xFF\xFF"));
}

TEST_F(ProjectFile, CutsTheLongestTextsOfASongAndKeepsTheRest) {
    // Each note takes two UTF-16 units, and the "x" before them in the title puts every note at an
    // odd position. A cut at an even length would thus split one.
    std::u16string notes;
    while (notes.size() < 3000) notes += u"🎵";
    const std::vector<Track> songs{
        {.path = u"C:\\m\\a.wav",
         .texts = {{u"x" + notes, std::u16string(3000, u'y'), u"Ida Vale"}},
         .isrc = u"DEBC12612345",
         .pregap = 300},
        {.path = u"C:\\m\\" + std::u16string(3000, u'z'), .texts = {{u"Deep"}}},
        {.path = u"C:\\m\\b.wav", .texts = {{u"Next"}}}};
    ASSERT_TRUE(writeAudioCd({}, songs).Save(path));
    const std::vector<Track> read =
        readAudioCd(AudioProjectFile::Load(path, Signature::audioCd).value()).tracks;
    ASSERT_EQ(read.size(), 3u);
    const CdText& texts = read[0].texts.western;
    EXPECT_TRUE(songs[0].texts.western.title.starts_with(texts.title));
    // The common limit for this song is 1008, which falls inside a note, so the title ends at
    // 1007: the "x" and 503 whole notes.
    EXPECT_EQ(texts.title.size() % 2, 1u) << "no half a note";
    EXPECT_GT(texts.title.size(), 1000u);
    EXPECT_GT(texts.performer.size(), 1000u);
    EXPECT_EQ(texts.composer, u"Ida Vale");
    EXPECT_EQ(read[0].isrc, songs[0].isrc);
    EXPECT_EQ(read[0].pregap, 300);
    // The path of this song is cut in a record of its own, so its title and the song behind it are
    // still read in step.
    EXPECT_EQ(read[1].texts.western.title, u"Deep");
    EXPECT_EQ(read[2].path, songs[2].path);
}

TEST(AudioCdRecords, ThatNoDiscCouldHaveArePutRight) {
    // Made by hand, without Save or Load, since the subject is what readAudioCd does with odd
    // fields: a quote within the UPC and the ISRC, a negative pregap, and a record without any
    // bar.
    const AudioCdProject read = readAudioCd({Signature::audioCd,
                                             {{u"", u"||||||\"123456789012|"},
                                              {u"C:\\a.b.wav", u"||||||DE\"BC2612345|-5|"},
                                              {u"C:\\c.wav", u"Only a title"}}});
    EXPECT_EQ(read.album.upc, u"");
    ASSERT_EQ(read.tracks.size(), 2u);
    // An empty title is filled in from the name of the file, of which only the last extension is
    // removed.
    EXPECT_EQ(read.tracks[0].texts.western.title, u"a.b");
    EXPECT_EQ(read.tracks[0].isrc, u"");
    EXPECT_EQ(read.tracks[0].pregap, 0);
    EXPECT_EQ(read.tracks[1].texts.western.title, u"Only a title");
}

TEST_F(ProjectFile, ThatIsMutatedIsRefusedOrGivesTracks) {
    const std::vector<Track> songs(3, {.path = u"C:\\m\\a.wav", .texts = {{u"Song", u"Band"}}});
    // Has the default seed, so each run tries the same mutations and a round that fails can be
    // repeated.
    std::mt19937 random;
    for (const AudioProjectFile& project : {writeAudioCd({}, songs), writeJukebox(kRows)}) {
        ASSERT_TRUE(project.Save(path));
        const std::string whole = folder.read("project");
        int refused = 0;
        constexpr int kRounds = 2000;
        for (int round = 0; round < kRounds; ++round) {
            const auto file = load(mutated(whole, random), project.signature);
            refused += !file;
            if (!file) continue;
            const bool isJukebox = project.signature == Signature::jukebox;
            // The readers have to cope with whatever Load accepts. No more than three tracks may
            // come out, as the larger of the two projects has three songs.
            ASSERT_LE((isJukebox ? readJukebox(*file) : readAudioCd(*file).tracks).size(), 3u)
                << round;
        }
        // Both outcomes have to occur. If all or none were refused, the rounds would have tested
        // only one of the two paths.
        EXPECT_THAT(refused, testing::AllOf(testing::Gt(0), testing::Lt(kRounds)));
    }
}

}  // namespace
}  // namespace tovan::brantor
