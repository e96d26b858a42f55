/*
 * Checks the three packet-writing entries against a simulated unit whose discs are images in a
 * temporary folder. The fixture starts the recording library, adds the unit and keeps its letter.
 * Each test then inserts a disc, formats it and adds files, and reads discs/Files.iso back with 7z
 * or xorriso, so that other programs judge what was written. The lists of lacking files and new
 * names belong to the fixture and are handed to each add.
 */
#include "outside/packet_writing/packet_writing.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <future>

#include "outside/packet_writing/recording_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::packet_writing {
namespace {

class PacketWriting : public testing::Test {
  protected:
    // The body runs after all members are initialised, so the library has started and the folder
    // exists before the unit is added. A unit that cannot be added throws NotDone.
    PacketWriting() {
        const SimulatedUnit simulated{.folder = fromHostPath((folder.host() / "discs").native())};
        check(qv(library::addSimulatedUnit, simulated, unit));
        letter = qv(library::letter, unit);
        drive = {letter, u':'};
    }

    void insert(Medium medium) const {
        qv(library::insertDisc, unit, SimulatedDisc{.medium = medium});
    }
    Added add(char16_t to, std::span<const std::u16string> paths) {
        return addEntry(
            to, paths, [](std::uint32_t, std::uint32_t) { return true; }, lacking, newNames);
    }
    // False both when the disc was never prepared and when it was but the flag is missing, so the
    // tests need not tell these apart.
    bool takesFiles() const {
        std::uint32_t first = 0;
        std::uint32_t second = 0;
        return status(letter, first, second) && (first & kTakesFiles);
    }

    const HMODULE module = LoadLibrary(u"gvxwapi.dll");
    GvxCommandEntry* const command = entry<GvxCommandEntry>(module, "GvxCommand");
    GvxStatusEntry* const status = entry<GvxStatusEntry>(module, "GvxStatus");
    GvxAddEntry* const addEntry = entry<GvxAddEntry>(module, "GvxAdd");
    const TemporaryFolder folder;
    // Declared after the folder and so destroyed before it: the library stops while the images of
    // its unit still exist.
    const RecordingLibrary started;
    Unit unit{};
    char16_t letter{};
    std::u16string drive;
    std::vector<std::u16string> lacking;
    std::vector<std::u16string> newNames;
};

TEST_F(PacketWriting, AddsFilesOneByOne) {
    const std::string song = folder.write("song.txt", "first");
    const std::string other = folder.write("other/song.txt", "second");
    // A write-once disc cannot be emptied, so formatting is refused. The rewritable one is
    // accepted, but takes nothing until it has been formatted.
    insert(Medium::dvdPlusR);
    EXPECT_FALSE(command(u"FORMAT " + drive));
    insert(Medium::dvdPlusRw);
    EXPECT_FALSE(takesFiles());
    EXPECT_EQ(add(letter, std::array{fromHostPath(song)}), Added::nothing);
    ASSERT_TRUE(command(u"FORMAT " + drive));
    EXPECT_TRUE(takesFiles());
    EXPECT_EQ(add(letter, std::array{fromHostPath(song)}), Added::all);
    // The file meets the song.txt already in the root and becomes "song (2).txt". The song.txt
    // inside the folder meets no other there and keeps its name.
    const std::array more{fromHostPath(other), fromHostPath((folder.host() / "other").native())};
    EXPECT_EQ(add(letter, more), Added::all);
    EXPECT_EQ(newNames, std::vector<std::u16string>{u"song (2).txt"});
    const std::string image = folder.host() / "discs/Files.iso";
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " song.txt"), "first");
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " 'song (2).txt'"), "second");
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " other/song.txt"), "second");

    // One link leads to a folder outside this one, the other nowhere. Both must arrive as links,
    // neither followed nor reported as lacking.
    folder.write("linked/a", "a");
    std::filesystem::create_directory_symlink("../other", folder.host() / "linked/out");
    std::filesystem::create_symlink("nowhere", folder.host() / "linked/broken");
    EXPECT_EQ(add(letter, std::array{folder.path(u"linked")}), Added::all);
    EXPECT_EQ(recorder::outputOf("xorriso -indev stdio:" + image +
                                 " -find /linked -type l 2>/dev/null | cat"),
              "'/linked/broken'\n'/linked/out'\n");
    recorder::outputOf("mkfifo " + (folder.host() / "linked/pipe").native());
    // The name "linked" is now taken, so the whole folder goes in as "linked (2)". Its FIFO is
    // left out silently, whereas a FIFO asked for by itself leaves nothing to write.
    EXPECT_EQ(add(letter, std::array{folder.path(u"linked")}), Added::all);
    EXPECT_TRUE(lacking.empty()) << "nobody misses a FIFO";
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " 'linked (2)/a'"), "a");
    EXPECT_EQ(add(letter, std::array{folder.path(u"linked\\pipe")}), Added::nothing);

    ASSERT_TRUE(command(u"MAKECOMPATIBLE " + drive));
    EXPECT_FALSE(takesFiles());
    // From here the ordinary recorder takes over: it continues the session, imports what is there
    // and records again, leaving the disc open. A failing step throws and so fails the test.
    const Opened catalog(library::closeCatalog, library::openCatalog);
    check(qv(library::continueSession, *catalog, unit, 0));
    check(qv(library::importSession, *catalog));
    run([&](Job job) {
        return qv(library::record, job, unit, *catalog, DataOptions(),
                  WriteOptions{.flags = kLeaveOpen});
    });
    EXPECT_FALSE(takesFiles()) << "as a data disc, it goes on as one";
    EXPECT_FALSE(command(u"FORMAT 1:"));
    EXPECT_FALSE(command(u"DESTROY " + drive));
}

TEST_F(PacketWriting, AFullDiscIsFinishedWithAllItsFiles) {
    qv(library::insertDisc, unit, SimulatedDisc{.medium = Medium::dvdPlusRw, .capacity = 1'000});
    ASSERT_TRUE(command(u"FORMAT " + drive));
    const std::array note{fromHostPath(folder.write("note.txt", "Dear all").native())};
    // Each round adds the same note under the next number, until the answer is something other
    // than all. The assertion after the loop makes sure that lack of room ended it, not a failure.
    Added last = Added::all;
    while (last == Added::all) last = add(letter, note);
    ASSERT_EQ(last, Added::tooMuch);
    const std::string image = folder.host() / "discs/Files.iso";
    const std::string files = recorder::outputOf("7z l -ba " + image);
    // At least two copies must have fitted, or the comparisons below would prove little.
    ASSERT_THAT(files, testing::HasSubstr("note (2).txt"));

    ASSERT_TRUE(command(u"MAKECOMPATIBLE " + drive));
    EXPECT_FALSE(takesFiles());
    EXPECT_EQ(add(letter, note), Added::nothing);
    // Finishing a full disc must neither drop nor add an entry, so the whole listing has to be the
    // same as before.
    EXPECT_EQ(recorder::outputOf("7z l -ba " + image), files);
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " 'note (2).txt'"), "Dear all");
    EXPECT_FALSE(command(u"MAKECOMPATIBLE " + drive)) << "there is nothing to finish";
}

// Adds the parent of the user data folder. The settings below it must be missing from the disc
// without being named as lacking, while a neighbouring file is copied.
TEST_F(PacketWriting, PassesOverTheSuitesOwnFilesBelowAFolder) {
    const std::filesystem::path settings = userDataFolder();
    const std::filesystem::path above = settings.parent_path();
    std::filesystem::create_directories(settings);
    std::ofstream(settings / "registry.db") << "settings";
    std::ofstream(above / "of another program") << "other";
    insert(Medium::dvdPlusRw);
    ASSERT_TRUE(command(u"FORMAT " + drive));
    EXPECT_EQ(add(letter, std::array{fromHostPath(above.native())}), Added::all);
    EXPECT_TRUE(lacking.empty());
    // The listing is compared as a whole, so any further file copied from the parent would fail
    // the test.
    EXPECT_EQ(
        recorder::outputOf("xorriso -indev stdio:" + (folder.host() / "discs/Files.iso").native() +
                           " -find / -type f 2>/dev/null | cat"),
        "'/" + above.filename().native() + "/of another program'\n");
}

TEST_F(PacketWriting, AFileThatChangesBeforeItIsCopiedIsNamedAndKeepsNoOtherOut) {
    namespace fs = std::filesystem;
    // The rounds share one disc, so the second expects the files of the first as well, and its
    // film gets a number.
    const struct {
        const char* how;
        std::function<void(const fs::path&)> change;
        const char* onDisc;
    } kChanges[] = {
        {"cut", [](const fs::path& file) { fs::resize_file(file, 1); }, "'/a film'\n'/before'\n"},
        {"moved away", [](const fs::path& file) { fs::rename(file, file.native() + " moved"); },
         "'/a film (2)'\n'/a film'\n'/before'\n"},
    };
    insert(Medium::dvdPlusRw);
    ASSERT_TRUE(command(u"FORMAT " + drive));
    const std::string before = folder.write("before", "before");
    ASSERT_EQ(add(letter, std::array{fromHostPath(before)}), Added::all);
    const fs::path film = folder.write("a film", "");
    // Growing an empty file gives the film its size without writing its content.
    fs::resize_file(film, 50'000'000);
    // Looks through the open descriptors of this process, which works because the library runs
    // within it. A descriptor may close between listing and reading; the error code then leaves an
    // empty path, which matches nothing.
    const auto isOpen = [&] {
        return std::ranges::any_of(fs::directory_iterator("/proc/self/fd"), [&](const auto& each) {
            std::error_code closed;
            return fs::read_symlink(each.path(), closed) == film;
        });
    };
    for (const auto& [how, change, onDisc] : kChanges) {
        SCOPED_TRACE(how);
        const fs::path letterFile = folder.write("letter", "Dear all");
        // The unit stalls early in the work, which holds the copying at the film while the letter,
        // second in the list, is changed.
        qv(library::setFaults, unit, SimulatedFaults{.stallsAfter = 5'000});
        const std::array files{fromHostPath(film.native()), fromHostPath(letterFile.native())};
        // It needs a thread of its own: a deferred call would never become ready, and the loop
        // below would wait forever.
        auto adding = std::async(std::launch::async, [&] { return add(letter, files); });
        // The wait ends once the film is open, or when the call has returned early, so a failure
        // cannot hang the test.
        constexpr std::chrono::milliseconds kMoment(1);
        while (adding.wait_for(kMoment) != std::future_status::ready && !isOpen()) continue;
        change(letterFile);
        // Lifts the stall, so that the copying can go on and reach the changed letter.
        qv(library::setFaults, unit, SimulatedFaults());
        EXPECT_EQ(adding.get(), Added::all);
        // Taking the list out empties it for the next round.
        EXPECT_EQ(std::exchange(lacking, {}), std::vector{fromHostPath(letterFile.native())});
        const std::string image = folder.host() / "discs/Files.iso";
        // Sorted by bytes, since the order must not depend on the locale: the space in "a film
        // (2)" comes before the quote that ends "a film".
        EXPECT_EQ(recorder::outputOf("xorriso -indev stdio:" + image +
                                     " -find / -type f 2>/dev/null | LC_ALL=C sort"),
                  onDisc);
    }
    EXPECT_TRUE(takesFiles());
}

}  // namespace
}  // namespace tovan::packet_writing
