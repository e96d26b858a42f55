/*
 * Records data discs on a simulated unit, which keeps its discs as image files in a folder, and
 * checks them with other programs such as 7z, xorriso and cmp. The fixture opens a unit, a job and
 * a catalog; add fills the catalog with files from the test's folder, and record starts the job
 * and waits for its end. A further session takes a new catalog, then continueSession, then
 * importSession, and files are added after that. To meddle with sources in the middle of a
 * recording, tests let the unit stall, change files, clear the faults and finish the job.
 */
#include <gmock/gmock.h>

#include <csignal>

#include "outside/recorder/testing/image_fixtures.h"
#include "outside/recorder/testing/loaded_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using testing::HasSubstr;

// The helpers work on the unit, job and catalog held here, and tests put another handle into
// catalog where they need one. image depends on the label Test in the options.
class DataDisc : public testing::Test {
  protected:
    DataDisc() {
        // The folder must be there before the unit that keeps its discs in it. The checks below
        // are EXPECT, since ASSERT returns a value from its function, which a constructor does not
        // allow.
        std::filesystem::create_directory(folder.host() / "discs");
        EXPECT_EQ(call(library::addSimulatedUnit)(
                      {.folder = fromHostPath((folder.host() / "discs").native())}, unit),
                  Result::done);
        EXPECT_EQ(call(library::openJob)(job), Result::done);
        newCatalog();
    }

    void newCatalog() { EXPECT_EQ(call(library::openCatalog)(catalog), Result::done); }

    /// Puts a file with this content on the disc, under the same name as in the test's folder.
    void add(const std::string& name, const std::string& content) {
        // A name may have folders in it: a/b is written to source/a/b and goes on the disc as
        // \a\b, with no addFolder for \a before.
        const std::string source = folder.write("source/" + name, content);
        std::u16string path = u"\\" + fromUtf8(name);
        std::ranges::replace(path, u'/', u'\\');
        EXPECT_EQ(call(library::addFile)(catalog, path, fromHostPath(source)), Result::done);
    }

    // Gives one Result for both stages: why the job did not start, or how it ended. By default the
    // disc stays open for further sessions.
    Result record(std::uint32_t flags = kLeaveOpen) {
        const Result started = call(library::record)(job, unit, catalog, options, {.flags = flags});
        return started == Result::done ? call.finish(job) : started;
    }

    /// Returns when so many blocks are written and the unit moves no further.
    void startAndStall(std::uint32_t blocks) {
        // The fault stays until setFaults gets an empty set, so a test that wants the job to
        // finish clears it first. Cancelling works without that.
        call(library::setFaults)(unit, {.stallsAfter = blocks});
        EXPECT_EQ(call(library::record)(job, unit, catalog, {.label = u"Test"}, {}), Result::done);
        waitForStall(blocks);
    }
    // The unit may stop up to one write short of the limit. With 5'000 this returns from 4'489
    // blocks on, with 0 as soon as the stage is writing. The job must get that far, as the loop
    // has no other end.
    void waitForStall(std::uint32_t blocks) {
        constexpr std::uint32_t kAtOnce = 512;
        JobState state;
        do {
            call(library::jobState)(job, JobRequest::status, state);
        } while (state.stage != Stage::writing || state.done + kAtOnce <= blocks);
    }

    std::string image() const { return folder.host() / "discs/Test.iso"; }

    TemporaryFolder folder;
    LoadedLibrary call;
    Unit unit{};
    Job job{};
    Catalog catalog{};
    DataOptions options{.label = u"Test"};
};

TEST_F(DataDisc, OtherProgramsFindEverything) {
    std::string longName;
    // 200 characters are more than the 64 of Joliet, and the twelve folders below go deeper than
    // the eight levels of plain ISO 9660.
    for (int i = 0; i < 40; ++i) longName += "5char";
    std::string deep;
    for (int i = 0; i < 12; ++i) deep += "folder " + std::to_string(i) + "/";
    const std::vector<std::string> names = {
        "plain.txt", "Кириллица/файл.txt", "日本語/ファイル.txt",
        longName,    deep + "deep.txt",    ".hidden",
        "empty"};
    for (const std::string& name : names) add(name, name == "empty" ? "" : "content of " + name);
    call(library::addFolder)(catalog, u"\\Empty folder", 0, 0);
    ASSERT_EQ(record(), Result::done);

    const std::string extracted = folder.host() / "extracted";
    outputOf("xorriso -osirrox on -indev stdio:" + image() + " -extract / " + extracted);
    for (const std::string& name : names)
        EXPECT_EQ(outputOf("cmp '" + extracted + "/" + name + "' '" +
                           (folder.host() / "source").native() + "/" + name + "'"),
                  "");
    EXPECT_TRUE(std::filesystem::is_directory(extracted + "/Empty folder"));
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr("日本語/ファイル.txt"));
    EXPECT_EQ(record(kVerify), Result::done);
}

TEST_F(DataDisc, ThatFailsItsVerificationSaysSoInItsName) {
    const std::string content(1 << 20, 'x');
    add("file", content);
    ASSERT_EQ(record(), Result::done);
    // Opened for reading and writing, as out alone would empty the image. The next job finds the
    // damage, because kVerify compares the disc that is there.
    std::fstream(image(), std::ios::in | std::ios::out).seekp(-100, std::ios::end) << "damage";
    EXPECT_EQ(record(kVerify), Result::different);
    std::u16string path;
    EXPECT_EQ(call(library::imagePath)(unit, path), Result::done);
    EXPECT_EQ(path, folder.path(u"discs\\Test (damaged).iso"));
    EXPECT_FALSE(std::filesystem::exists(image()));

    // So does every copy, also one that was staged on the hard disk.
    const std::u16string staged = folder.path(u"staged.tmp");
    // The name staged.tmp says nothing of damage, so the verdict must come with the content of the
    // file.
    ASSERT_EQ(call(library::saveImage)(job, unit, staged, ImageType::gi), Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    const auto inDiscs = [&](const char16_t* name) {
        return folder.path(u"discs\\" + std::u16string(name));
    };
    // Numbers go on in the folder of the discs, whatever the source is called: the copy of number
    // 2 is number 4, as 3 is taken by then.
    const std::pair<std::u16string, std::u16string> copies[] = {
        {path, inDiscs(u"Test (damaged 2).iso")},
        {staged, inDiscs(u"Test (damaged 3).iso")},
        {inDiscs(u"Test (damaged 2).iso"), inDiscs(u"Test (damaged 4).iso")}};
    for (const auto& [source, copy] : copies) {
        call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR});
        ASSERT_EQ(call(library::recordImage)(job, source, unit, {}), Result::done);
        ASSERT_EQ(call.finish(job), Result::done);
        EXPECT_EQ(call(library::imagePath)(unit, path), Result::done);
        EXPECT_EQ(path, copy);
    }

    // A name that somebody has chosen is no verdict.
    folder.write("Car (damaged).iso", TinyVolume{.name = "CAR.JPG;1"}.bytes());
    call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR});
    ASSERT_EQ(call(library::recordImage)(job, folder.path(u"Car (damaged).iso"), unit, {}),
              Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    EXPECT_EQ(call(library::imagePath)(unit, path), Result::done);
    EXPECT_EQ(path, inDiscs(u"TINY.iso"));
}

TEST_F(DataDisc, HoldsFilesBeyondFourGigabytes) {
    // 4'701'000'001 bytes pass the 4'294'967'295 that a 32-bit length can tell, and take 2'295'411
    // blocks, more than the first disc of the unit has.
    constexpr std::uint64_t kSize = 4'701'000'001;
    const std::filesystem::path big = folder.write("big", "begin");
    // The file grows without its middle being written, which costs hardly any time, and reads as
    // zeros there. The three letters appended next bring it to exactly kSize.
    std::filesystem::resize_file(big, kSize - 3);
    std::ofstream(big, std::ios::app) << "end";
    call(library::addFile)(catalog, u"\\big", fromHostPath(big.native()));
    EXPECT_EQ(record(), Result::doesNotFit);

    call(library::insertDisc)(unit, {.medium = Medium::bdR});
    ASSERT_EQ(record(), Result::done);
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr("4701000001"));
    // The parts of the file follow each other; the first line tells where they begin.
    const std::string places =
        outputOf("xorriso -indev stdio:" + image() + " -find /big -exec report_lba | grep '^File'");
    // The first block stands after the first comma. At 2'048 bytes a block, the last three bytes
    // of the file lie at begin + kSize - 3, provided that there is no gap between its parts.
    const std::uint64_t begin = std::stoull(places.substr(places.find(',') + 1)) * 2048;
    std::string end(3, ' ');
    std::ifstream(image(), std::ios::binary).seekg(begin + kSize - 3).read(end.data(), 3);
    EXPECT_EQ(end, "end") << places;
}

TEST_F(DataDisc, FurtherSessionsKeepWhatIsThere) {
    add("old.txt", "old");
    add("folder/changed.txt", "first");
    add("folder/gone.txt", "gone");
    add("kept.txt", "kept");
    add("kept/1/a.txt", "a");
    add("kept/b.txt", "b");
    ASSERT_EQ(record(), Result::done);

    newCatalog();
    ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
    ASSERT_EQ(call(library::importSession)(catalog), Result::done);
    call(library::remove)(catalog, u"\\folder\\gone.txt");
    call(library::remove)(catalog, u"\\folder\\changed.txt");
    call(library::rename)(catalog, u"\\old.txt", u"renamed.txt");
    add("folder/changed.txt", "second, and longer");
    add("new.txt", "new");
    // What was to replace a file and a folder goes after the last check.
    const std::string lost = folder.write("lost.txt", "newer");
    // Not recorded yet when its folder is replaced, so it goes with it: the expected list has the
    // old files of kept, but not this one.
    add("kept/new.txt", "replaced too");
    for (const char16_t* const kept : {u"\\kept.txt", u"\\kept"}) {
        ASSERT_EQ(call(library::replaceByKnownEntry)(catalog, kept, lost, 0, 5, 0), Result::done);
    }
    // Both replacements now lack their source, so the disc keeps kept.txt and the folder kept of
    // the first session, and the job still ends well.
    std::filesystem::remove(lost);
    ASSERT_EQ(record(kCloseDisc), Result::done);

    Disc disc;
    ASSERT_EQ(call(library::readDisc)(unit, disc), Result::done);
    EXPECT_EQ(disc.sessions(), 2);
    EXPECT_EQ(disc.state, DiscState::closed);
    EXPECT_EQ(record(), Result::notBlank);

    // A copy has one session, with the same files.
    const std::string copy = folder.host() / "copy.iso";
    ASSERT_EQ(call(library::saveData)(job, unit, fromHostPath(copy)), Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    for (const std::string& file : {image(), copy}) {
        const std::string extracted = folder.host() / "extracted";
        outputOf("7z x -o" + extracted + " " + file);
        EXPECT_EQ(outputOf("cd " + extracted + "; grep -r . | sort"),
                  "folder/changed.txt:second, and longer\nkept.txt:kept\nkept/1/a.txt:a\n"
                  "kept/b.txt:b\nnew.txt:new\nrenamed.txt:old\n");
        std::filesystem::remove_all(extracted);
    }
}

/// Discs of a set are equally full, and each would lose its files to those of another.
TEST_F(DataDisc, IsNotMistakenForAnother) {
    const auto recordWith = [&](const std::string& name) {
        newCatalog();
        add(name, "same size");
        call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR});
        ASSERT_EQ(record(), Result::done);
    };
    recordWith("one");
    // This catalog goes on with disc one and is kept while disc two is recorded. Both have the
    // same label and one file of the same size, so neither label nor sizes can tell them apart.
    newCatalog();
    ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
    ASSERT_EQ(call(library::importSession)(catalog), Result::done);
    const Catalog ofFirst = catalog;
    recordWith("two");
    catalog = ofFirst;
    call(library::remove)(catalog, u"\\one");
    add("new", "new");
    EXPECT_EQ(record(), Result::discGone);
    EXPECT_EQ(outputOf("7z x -so '" + (folder.host() / "discs/Test 2.iso").native() + "' two"),
              "same size");
}

TEST_F(DataDisc, IsNotTakenForABlankOne) {
    add("a", "kept");
    ASSERT_EQ(record(), Result::done);
    const std::string before = outputOf("md5sum " + image());
    const std::string other = folder.write("other.iso", TinyVolume{.blocks = 40}.bytes());
    // The job starts and finds out only then, so the refusal comes from finish. That the disc was
    // left open does not make it blank.
    ASSERT_EQ(call(library::recordImage)(job, fromHostPath(other), unit, {.flags = kLeaveOpen}),
              Result::done);
    EXPECT_EQ(call.finish(job), Result::notBlank);
    EXPECT_EQ(outputOf("md5sum " + image()), before);
}

TEST_F(DataDisc, BootsFromFloppyImagesOfAnySize) {
    add("boot.img", "mine");
    add("boot.cat", "too");
    // Size of the image and its size on the disc, filled up with zeros. 1'228'800 is the size of a
    // floppy and stays; 512 and 1'296'384 grow to 1'474'560; one byte more than that takes
    // 2'949'120.
    const std::pair<std::size_t, std::size_t> cases[] = {
        {1'228'800, 1'228'800}, {512, 1'474'560}, {1'296'384, 1'474'560}, {1'474'561, 2'949'120}};
    for (const auto& [size, filled] : cases) {
        SCOPED_TRACE(size);
        const std::string floppy = folder.write("floppy", std::string(size, 'b'));
        call(library::setBootImage)(catalog, BootMedia::floppy144, fromHostPath(floppy), 0, 0);
        std::filesystem::remove(image());
        ASSERT_EQ(record(), Result::done);
        EXPECT_TRUE(outputOf("7z x -so " + image() + " '[BOOT]'") ==
                    std::string(size, 'b') + std::string(filled - size, '\0'));
        EXPECT_EQ(outputOf("7z x -so " + image() + " boot.img"), "mine");
    }
}

TEST_F(DataDisc, MayHaveALongNameWhichIsCutBetweenItsLetters) {
    // Both results fit in 32 bytes of UTF-8. Ten letters of three bytes make 30, and an eleventh
    // would make 33. The second name has 31 characters in 33 bytes; a cut at 32 would split the ß,
    // so 31 bytes remain.
    const std::pair<std::u16string, std::u16string> names[] = {
        {std::u16string(100, u'あ'), std::u16string(10, u'あ')},
        {u"Vereinsdisc 2023-2025 Grün-Weiß", u"Vereinsdisc 2023-2025 Grün-Wei"},
    };
    add("a", "a");
    for (const auto& [name, recorded] : names) {
        options.label = name;
        call(library::insertDisc)(unit, {});
        ASSERT_EQ(record(), Result::done);
        Disc disc;
        ASSERT_EQ(call(library::readDisc)(unit, disc), Result::done);
        EXPECT_EQ(disc.files.label, recorded);
    }
}

TEST_F(DataDisc, StillBootsAfterFurtherSessions) {
    call(library::insertDisc)(unit, {.medium = Medium::dvdPlusRw});
    const std::string boot(1'474'560, 'b');
    call(library::setBootImage)(catalog, BootMedia::floppy144,
                                fromHostPath(folder.write("floppy", boot).native()), 0, 0);
    add("first", "1");
    ASSERT_EQ(record(), Result::done);
    // The boot image is set for the first session only. The later catalogs get it through
    // importSession, the third from a session that had itself only imported it.
    for (const char* name : {"second", "third"}) {
        newCatalog();
        ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
        ASSERT_EQ(call(library::importSession)(catalog), Result::done);
        add(name, "new");
        ASSERT_EQ(record(), Result::done);
        EXPECT_TRUE(outputOf("7z x -so " + image() + " '[BOOT]'") == boot) << name;
        EXPECT_EQ(outputOf("7z x -so " + image() + " " + name), "new");
    }
}

TEST_F(DataDisc, IsAnXaCdWhereThatIsAskedFor) {
    options.isXa = true;
    call(library::insertDisc)(unit, {.medium = Medium::cdR});
    add("first", "1");
    ASSERT_EQ(record(), Result::done);
    newCatalog();
    ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
    ASSERT_EQ(call(library::importSession)(catalog), Result::done);
    add("second", "2");
    ASSERT_EQ(record(), Result::done);
    EXPECT_EQ(record(kVerify), Result::done);

    const std::string sheet = folder.read("discs/Test.cue");
    EXPECT_EQ(sheet.find("MODE1"), sheet.npos);
    EXPECT_THAT(sheet, HasSubstr("TRACK 02 MODE2/2352"));
    // This checks the EDC of every block.
    call(library::insertDisc)(unit, {.medium = Medium::cdR});
    ASSERT_EQ(call(library::recordImage)(job, folder.path(u"discs\\Test.cue"), unit, {}),
              Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    const std::string copy = folder.host() / "copy.iso";
    ASSERT_EQ(call(library::saveData)(job, unit, fromHostPath(copy)), Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    EXPECT_EQ(outputOf("7z x -so " + copy + " first second"), "12");
}

TEST_F(DataDisc, NeedsExactlyWhatItTells) {
    add("a", std::string(5000, 'a'));
    std::uint32_t blocks = 0;
    Result result = Result::later;
    // blocksNeeded answers later while it still measures, and the next call goes on with the same
    // measurement as long as catalog and options are the same.
    while (result == Result::later)
        result = call(library::blocksNeeded)(catalog, {.label = u"Test"}, blocks);
    ASSERT_EQ(result, Result::done);
    call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR, .capacity = blocks - 1});
    EXPECT_EQ(record(), Result::doesNotFit);
    call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR, .capacity = blocks});
    EXPECT_EQ(record(), Result::done);
}

TEST_F(DataDisc, ItsListMayChangeWhileItIsLaidOutAndSearched) {
    for (int i = 0; i < 3000; ++i) add(std::to_string(i), "");
    Find find{};
    CatalogEntry entry;
    ASSERT_EQ(call(library::findFirst)(catalog, u"\\*", find, entry), Result::done);
    ASSERT_EQ(call(library::record)(job, unit, catalog, options, {}), Result::done);
    // It may have been laid out by now or not.
    int found = 1;
    // The count starts at 1 because findFirst gave the first entry, which stays in the catalog.
    // The search goes on by name, so removing the entry just given skips none of the 2'999 others.
    while (call(library::findNext)(find, entry) == Result::done) {
        EXPECT_EQ(entry.source, folder.path(u"source\\" + entry.name));
        EXPECT_EQ(call(library::remove)(catalog, u"\\" + entry.name), Result::done);
        ++found;
    }
    EXPECT_EQ(found, 3000);
    ASSERT_EQ(call.finish(job), Result::done);
}

TEST_F(DataDisc, IsOneOfASet) {
    // Many small files with long names are what takes the most room beside the files themselves.
    std::vector<std::string> all;
    for (int i = 0; i < 600; ++i) {
        // Folders 0 to 9 get 60 files each, names grow by up to 149 letters and sizes stay below
        // 30'000 bytes, so files and directories both matter for the plan.
        all.push_back("folder " + std::to_string(i / 60) + "/deep/" + std::to_string(i) +
                      std::string(static_cast<std::size_t>(i % 150), 'n'));
        add(all.back(), std::string(static_cast<std::size_t>(i * i % 30'000), 'x'));
    }
    // Takes 1'954 blocks, more than the 1'500 of a disc.
    add("far too large", std::string(4'000'000, 'x'));
    call(library::addFolder)(catalog, u"\\Empty folder", 0, 0);
    // xorriso prints each path in quotes, and sort compares the closing quote too. It comes after
    // a space, so without it a name that begins another one could be in the wrong place.
    std::ranges::sort(all, {}, [](const std::string& name) { return name + "'"; });

    constexpr std::uint32_t kBlocks = 1500;
    std::vector<Catalog> discs;
    std::vector<std::u16string> tooLarge;
    ASSERT_EQ(call(library::spread)(catalog, kBlocks, discs, tooLarge), Result::done);
    EXPECT_THAT(tooLarge, testing::ElementsAre(u"\\far too large"));
    EXPECT_GT(discs.size(), 3u);
    for (const Catalog disc : discs) {
        catalog = disc;
        call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR, .capacity = kBlocks});
        ASSERT_EQ(record(), Result::done);
    }
    std::string expected;
    for (const std::string& name : all) expected += "'/" + name + "'\n";
    EXPECT_EQ(
        outputOf("cd " + (folder.host() / "discs").native() +
                 "; for disc in *.iso; do xorriso -indev \"stdio:$disc\" -find / -type f; done"
                 " | LC_ALL=C sort"),
        expected);
}

TEST_F(DataDisc, HasOneCopyOfAFileThatGoesThereByManyNames) {
    constexpr std::uint32_t kMegabyte = 1 << 20, kBlocks = 4 * kMegabyte / 2048;
    // album/a and album/b are both filled with the letter a, the first of their names, yet count
    // as two items: a common source makes files one, not equal content.
    for (const char* name : {"album/a", "album/b", "other"})
        add(name, std::string(kMegabyte, *name));
    const auto addAgain = [&](std::u16string_view name, std::u16string_view file) {
        EXPECT_EQ(call(library::addFile)(catalog, name, folder.path(u"source").append(file)),
                  Result::done);
    };
    addAgain(u"\\a", u"\\album\\a");
    addAgain(u"\\album\\a (2)", u"\\album\\a");
    addAgain(u"\\album (2)\\a", u"\\album\\a");
    addAgain(u"\\album (2)\\b", u"\\album\\b");

    CatalogCounts counts;
    ASSERT_EQ(call(library::counts)(catalog, counts), Result::done);
    // Three names from the loop and four from addAgain make seven files, with three sources of 1
    // MiB each. Seven copies would not go on a disc of 2'048 blocks, which are 4 MiB.
    EXPECT_EQ(counts.files, 7u);
    EXPECT_EQ(counts.items, 3u);
    EXPECT_EQ(counts.bytes, 3 * kMegabyte);

    // What it does without takes no room, but stays in the catalog.
    const std::set<std::u16string> kMissing{u"\\other", u"\\album\\b", u"\\album (2)\\b"};
    const CatalogCounts all = counts;
    // Both names of album\b are left out, as one that stays would still need its bytes. Then
    // album\a is the one source left, with 1 MiB.
    ASSERT_EQ(call(library::doWithout)(catalog, kMissing), Result::done);
    ASSERT_EQ(call(library::counts)(catalog, counts), Result::done);
    EXPECT_EQ(counts.files, 7u);
    EXPECT_EQ(counts.bytes, kMegabyte);
    ASSERT_EQ(call(library::doWithout)(catalog, {}), Result::done);
    ASSERT_EQ(call(library::counts)(catalog, counts), Result::done);
    EXPECT_EQ(counts.blocks, all.blocks);
    std::vector<Catalog> discs;
    std::vector<std::u16string> tooLarge;
    ASSERT_EQ(call(library::spread)(catalog, kBlocks, discs, tooLarge), Result::done);
    EXPECT_EQ(discs.size(), 1u);
    call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR, .capacity = kBlocks});
    ASSERT_EQ(record(), Result::done);
    JobState state;
    call(library::jobState)(job, JobRequest::status, state);
    EXPECT_EQ(state.item, counts.items);
    EXPECT_LE(std::filesystem::file_size(image()), counts.blocks * 2048);

    // Each disc of a set has a copy of its own.
    for (const char* name : {"c", "d", "e"}) add(name, std::string(kMegabyte, *name));
    addAgain(u"\\f", u"\\album\\a");
    // spread appends, so the former handle has to go. Six sources now take 512 blocks each; four
    // of them would leave no room for folders on a disc of 2'048.
    discs.clear();
    ASSERT_EQ(call(library::spread)(catalog, kBlocks, discs, tooLarge), Result::done);
    EXPECT_EQ(discs.size(), 3u);
    for (const Catalog disc : discs) {
        catalog = disc;
        call(library::insertDisc)(unit, {.medium = Medium::dvdPlusR, .capacity = kBlocks});
        EXPECT_EQ(record(), Result::done);
    }
}

TEST_F(DataDisc, FilesThatAreMissingAreNamedAndWithoutAnyNothingIsWritten) {
    add("a", "a");
    std::filesystem::remove(folder.host() / "source/a");
    // The only file is gone, so there is nothing to record. With b beside it the same loss is
    // merely reported, through changedFiles.
    EXPECT_EQ(record(), Result::fileMissing);
    EXPECT_FALSE(std::filesystem::exists(image()));

    add("b", "b");
    EXPECT_EQ(record(), Result::done);
    std::vector<std::u16string> missing;
    call(library::changedFiles)(job, missing);
    EXPECT_THAT(missing, testing::ElementsAre(folder.path(u"source\\a")));
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr("1 files"));
}

TEST_F(DataDisc, AFolderMayGoBeforeItIsLaidOutButNoDisk) {
    std::string disk = "/dev/shm/test-XXXXXX";
    // mkdtemp writes the real name over the six X. /dev/shm is a file system of its own, so the
    // folder can play a disk that is plugged in, with a link as the place where it is mounted.
    ASSERT_NE(mkdtemp(disk.data()), nullptr);
    const std::filesystem::path mounted = folder.host() / "disk";
    const auto recordWithout = [&](const std::filesystem::path& gone) {
        newCatalog();
        add("kept", "kept");
        std::filesystem::create_directory_symlink(disk, mounted);
        const std::filesystem::path file = mounted / "folder/file";
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << "gone";
        EXPECT_EQ(call(library::addFile)(catalog, u"\\file", fromHostPath(file.native())),
                  Result::done);
        std::filesystem::remove_all(gone);
        return record();
    };
    // remove_all takes away the link and not what it leads to, so the whole disk seems gone. This
    // case comes first: the second one leaves the link in place, and creating it again would fail.
    EXPECT_EQ(recordWithout(mounted), Result::diskGone);
    EXPECT_EQ(recordWithout(mounted / "folder"), Result::done);
    std::vector<std::u16string> missing;
    call(library::changedFiles)(job, missing);
    EXPECT_THAT(missing, testing::ElementsAre(folder.path(u"disk\\folder\\file")));
    std::filesystem::remove_all(disk);
}

/// Hours may lie between the first file of a disc and the last.
TEST_F(DataDisc, FilesThatChangeMeanwhileAreNamedAndCostNoOther) {
    // Takes 24'415 blocks, so that a stall after 5'000 comes while this file is read and before
    // the small ones.
    add("being read", std::string(50'000'000, 'a'));
    for (const char* name : {"cut", "gone", "grown", "saved anew", "untouched"})
        add(name, "before");
    startAndStall(5'000);
    // Changes the first byte, which is read already, and leaves the size, so the size alone would
    // not show it.
    std::fstream(folder.host() / "source/being read",
                 std::ios::in | std::ios::out | std::ios::binary)
        .put('b');
    folder.write("source/cut", "bef");
    std::filesystem::remove(folder.host() / "source/gone");
    folder.write("source/grown", "before and after");
    // Six bytes like before, and not yet read: the new content is recorded whole, so the file is
    // not among the changed ones.
    folder.write("source/saved anew", "after!");
    call(library::setFaults)(unit, {});
    ASSERT_EQ(call.finish(job), Result::done);

    std::vector<std::u16string> changed;
    call(library::changedFiles)(job, changed);
    const auto source = [&](std::u16string_view name) {
        return folder.path(u"source\\").append(name);
    };
    EXPECT_THAT(changed, testing::UnorderedElementsAre(source(u"being read"), source(u"cut"),
                                                       source(u"gone"), source(u"grown")));
    const auto recorded = [&](const std::string& name) {
        return outputOf("7z x -so " + image() + " '" + name + "'");
    };
    EXPECT_EQ(recorded("untouched"), "before");
    EXPECT_EQ(recorded("saved anew"), "after!");
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr(" 2 files")) << "they pass for good ones";
    EXPECT_EQ(record(kVerify), Result::done);
}

class BrokenFiles : public DataDisc, public testing::WithParamInterface<bool> {
  protected:
    void goOn() {
        newCatalog();
        ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
        ASSERT_EQ(call(library::importSession)(catalog), Result::done);
    }
    // Reads the names from the disc by a fresh catalog and leaves that one in place, so a test may
    // add files and record the next session at once.
    std::vector<std::string> namesOnDisc() {
        goOn();
        std::vector<std::string> names;
        CatalogEntry entry;
        Find find{};
        Result found = call(library::findFirst)(catalog, u"\\*", find, entry);
        for (; found == Result::done; found = call(library::findNext)(find, entry))
            names.push_back(toUtf8(entry.name) + " " + std::to_string(entry.size));
        return names;
    }
};

TEST_P(BrokenFiles, LeaveTheDiscWithWhatItHadBefore) {
    options.isXa = GetParam();
    call(library::insertDisc)(unit, {.medium = options.isXa ? Medium::cdR : Medium::dvdPlusR});
    add("letter", "first");
    add("kept", "kept");
    ASSERT_EQ(record(), Result::done);
    goOn();
    const std::string newer = folder.write("newer", "second version");
    // 14 is the length of the new text. Its source goes below, so letter is to be listed with the
    // 5 bytes of the first session again.
    ASSERT_EQ(call(library::replaceByKnownEntry)(catalog, u"\\letter", newer, 0, 14, 0),
              Result::done);
    add("a film", std::string(50'000'000, 'a'));
    add("gone", "gone");
    add("new", "new");
    call(library::setFaults)(unit, {.stallsAfter = 5'000});
    ASSERT_EQ(call(library::record)(job, unit, catalog, options, {.flags = kLeaveOpen}),
              Result::done);
    waitForStall(5'000);
    std::filesystem::remove(newer);
    std::filesystem::remove(folder.host() / "source/gone");
    call(library::setFaults)(unit, {});
    ASSERT_EQ(call.finish(job), Result::done);
    EXPECT_EQ(record(kVerify), Result::done);
    EXPECT_THAT(namesOnDisc(),
                testing::UnorderedElementsAre("a film 50000000", "kept 4", "letter 5", "new 3"));
    // The CD is described by Test.cue, while image names an .iso, so the content is looked at for
    // the DVD alone.
    if (!options.isXa) {
        EXPECT_EQ(outputOf("7z x -so " + image() + " letter"), "first");
    }

    add("gone", "is back");
    ASSERT_EQ(record(), Result::done);
    EXPECT_THAT(namesOnDisc(), testing::Contains("gone 7"));
}

INSTANTIATE_TEST_SUITE_P(, BrokenFiles, testing::Bool(),
                         [](const auto& isXa) { return isXa.param ? "OnAnXaCd" : "OnADvd"; });

TEST_F(DataDisc, ADiskThatIsUnpluggedMeanwhileIsNoSuccess) {
    std::string disk = "/dev/shm/test-XXXXXX";
    ASSERT_NE(mkdtemp(disk.data()), nullptr);
    const std::string link = folder.host() / "disk";
    std::filesystem::create_directory_symlink(disk, link);
    add("a", std::string(50'000'000, 'a'));
    std::ofstream(link + "/b") << "b";
    call(library::addFile)(catalog, u"\\b", fromHostPath(link + "/b"));
    startAndStall(5'000);
    // Just the link goes, while the job is in the 24'415 blocks of a, so b cannot be reached when
    // its turn comes.
    std::filesystem::remove(link);
    call(library::setFaults)(unit, {});
    EXPECT_EQ(call.finish(job), Result::diskGone);
    std::filesystem::remove_all(disk);
}

TEST_F(DataDisc, GivesTimesBeyondItsRangeItsLastYear) {
    add("a", "a");
    // The time is changed after the file was added, so what counts is the time it has when it is
    // recorded.
    outputOf("touch -d 2300-06-01 " + (folder.host() / "source/a").native());
    if (outputOf("date +%Y -r " + (folder.host() / "source/a").native()) != "2300\n")
        GTEST_SKIP() << "this file system has no such times";
    ASSERT_EQ(record(), Result::done);
    // The year has one byte, counted from 1900, hence 1900 + 255. The day is left open.
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr("2155-12-"));
}

struct Trouble {
    const char* name;
    SimulatedFaults faults;
    Result result;
};

// googletest finds this by its name and signature, and shows a failing case by its name instead of
// its bytes.
void PrintTo(const Trouble& trouble, std::ostream* stream) {
    *stream << trouble.name;
}

class Troubles : public DataDisc, public testing::WithParamInterface<Trouble> {};

TEST_P(Troubles, LeaveNothingBehindAndTheNextRunWorks) {
    add("a", std::string(20'000'000, 'a'));
    call(library::setFaults)(unit, GetParam().faults);
    EXPECT_EQ(record(), GetParam().result);
    EXPECT_EQ(outputOf("ls " + (folder.host() / "discs").native()), "");

    call(library::setFaults)(unit, {});
    // Needed where the fault took the disc out: it must be in the unit again before the next run.
    call(library::moveDisc)(unit, static_cast<std::uint32_t>(MoveDisc::load) | kWaitForTray);
    EXPECT_EQ(record(), Result::done);
}

INSTANTIATE_TEST_SUITE_P(
    , Troubles,
    testing::Values(Trouble{"WriteError", {.writeErrorAfter = 5000}, Result::writeFailed},
                    Trouble{"DiscTakenOut", {.discGoneAfter = 5000}, Result::discGone},
                    Trouble{"HeldByAnother", {.heldByOther = true}, Result::busy}),
    [](const auto& trouble) { return trouble.param.name; });

TEST_F(DataDisc, CanBeCancelledAtAnyTime) {
    add("a", std::string(50'000'000, 'a'));
    // At the start, in the middle and near the end of 24'415 blocks. After each round the image is
    // gone, so the next one starts on an empty disc again.
    for (const std::uint32_t blocks : {0, 12'000, 24'400}) {
        startAndStall(blocks);
        JobState state;
        call(library::jobState)(job, JobRequest::cancel, state);
        EXPECT_EQ(call.finish(job), Result::cancelled);
        EXPECT_FALSE(std::filesystem::exists(image()));
    }
    call(library::setFaults)(unit, {});
    EXPECT_EQ(record(), Result::done);
}

/// A download may give its file the full size at once.
TEST_F(DataDisc, IsNoSuccessWhenItsImageWasStillBeingWritten) {
    constexpr std::uint32_t kStall = 2'000;
    const std::filesystem::path source =
        folder.write("source.iso", TinyVolume{.blocks = 5'000}.bytes());
    call(library::setFaults)(unit, {.stallsAfter = kStall});
    ASSERT_EQ(call(library::recordImage)(job, fromHostPath(source.native()), unit, {}),
              Result::done);
    waitForStall(kStall);
    // waitForStall returns with at least 1'489 blocks written, so block 1'000 was read before. The
    // copy has the old one, the source the new one, and the size is equal.
    std::fstream(source, std::ios::in | std::ios::out).seekp(1'000 * kDataBlock).put('x');
    call(library::setFaults)(unit, {});
    EXPECT_EQ(call.finish(job), Result::imageChanged);
    EXPECT_EQ(outputOf("ls " + (folder.host() / "discs").native()), "") << "it is a mixture";
}

/// The disc of a process that dies while it records is as it was.
TEST_F(DataDisc, SurvivesAKilledProcess) {
    add("a", std::string(20'000'000, 'a'));
    ASSERT_EQ(record(), Result::done);
    const std::string before = outputOf("md5sum " + image());
    newCatalog();
    ASSERT_EQ(call(library::continueSession)(catalog, unit, 0), Result::done);
    ASSERT_EQ(call(library::importSession)(catalog), Result::done);
    add("b", std::string(20'000'000, 'b'));

    // Runs in a child process that inherits unit, job and catalog. SIGKILL lets no destructor run,
    // so neither the job nor the test's folder is cleaned up by the child.
    EXPECT_EXIT(
        {
            startAndStall(5'000);
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(outputOf("md5sum " + image()), before);
    EXPECT_EQ(outputOf("ls " + (folder.host() / "discs").native()), "Test.iso\n");
    // The parent's catalog still continues the first session, which the child has not altered, so
    // the recording can simply be made again.
    EXPECT_EQ(record(), Result::done);
    EXPECT_THAT(outputOf("7z l " + image()), HasSubstr("2 files"));
}

/// An image under a name is the old one or the new one, never a part.
TEST_F(DataDisc, IsSavedWholeOrNotAtAll) {
    add("a", std::string(100'000'000, 'a'));
    ASSERT_EQ(record(), Result::done);
    const std::string saved = folder.write("images/saved.iso", "an older image");
    // The child waits until some of the image is written, or the job has ended, before it kills
    // itself, so that the save is under way over an existing file.
    EXPECT_EXIT(
        {
            call(library::saveImage)(job, unit, fromHostPath(saved), ImageType::iso);
            JobState state;
            Result result = Result::running;
            while (result == Result::running && state.done == 0)
                result = call(library::jobState)(job, JobRequest::status, state);
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(outputOf("ls " + (folder.host() / "images").native()), "saved.iso\n");
    // On a busy machine the job may be done before the process is killed.
    EXPECT_TRUE(folder.read("images/saved.iso") == "an older image" ||
                outputOf("cmp " + saved + " " + image()).empty());

    // What the killed process left must not hinder the next save.
    ASSERT_EQ(call(library::saveImage)(job, unit, fromHostPath(saved), ImageType::iso),
              Result::done);
    ASSERT_EQ(call.finish(job), Result::done);
    EXPECT_EQ(outputOf("cmp " + saved + " " + image()), "");
}

}  // namespace
}  // namespace tovan::recorder
