#include "outside/packet_writing/packet_writing.h"

#include <gtest/gtest.h>

#include <array>

#include "outside/packet_writing/recording_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/system/paths.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::packet_writing {
namespace {

TEST(PacketWriting, AddsFilesOneByOne) {
    const HMODULE module = LoadLibrary(u"gvxwapi.dll");
    auto* const command = entry<GvxCommandEntry>(module, "GvxCommand");
    auto* const status = entry<GvxStatusEntry>(module, "GvxStatus");
    auto* const add = entry<GvxAddEntry>(module, "GvxAdd");
    ASSERT_TRUE(command && status && add);

    const TemporaryFolder folder;
    const std::string song = folder.write("song.txt", "first");
    const std::string other = folder.write("other/song.txt", "second");
    const RecordingLibrary started;
    Unit unit{};
    ASSERT_EQ(qv(library::addSimulatedUnit,
                 SimulatedUnit{.folder = fromHostPath((folder.host() / "discs").native())}, unit),
              Result::done);
    const char16_t letter = qv(library::letter, unit);
    const auto takesFiles = [&] {
        std::uint32_t first = 0;
        std::uint32_t second = 0;
        return status(letter, first, second) && (first & kTakesFiles);
    };
    const auto insert = [&](Medium medium) {
        qv(library::insertDisc, unit, SimulatedDisc{.medium = medium});
    };
    const std::u16string drive = {letter, u':'};

    insert(Medium::dvdPlusR);
    EXPECT_FALSE(command(u"FORMAT " + drive));
    insert(Medium::dvdPlusRw);
    EXPECT_FALSE(takesFiles());
    EXPECT_FALSE(add(letter, std::array{fromHostPath(song)}));
    ASSERT_TRUE(command(u"FORMAT " + drive));
    EXPECT_TRUE(takesFiles());
    EXPECT_TRUE(add(letter, std::array{fromHostPath(song)}));
    EXPECT_TRUE(add(
        letter, std::array{fromHostPath(other), fromHostPath((folder.host() / "other").native())}));
    const std::string image = folder.host() / "discs/Files.iso";
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " song.txt"), "first");
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " 'song (2).txt'"), "second");
    EXPECT_EQ(recorder::outputOf("7z x -so " + image + " other/song.txt"), "second");

    folder.write("linked/a", "a");
    std::filesystem::create_directory_symlink("../other", folder.host() / "linked/out");
    std::filesystem::create_symlink("nowhere", folder.host() / "linked/broken");
    EXPECT_TRUE(add(letter, std::array{folder.path(u"linked")}));
    EXPECT_EQ(recorder::outputOf("xorriso -indev stdio:" + image +
                                 " -find /linked -type l 2>/dev/null | cat"),
              "'/linked/broken'\n'/linked/out'\n");
    // No name can be reported, so what cannot be recorded fails all of it.
    recorder::outputOf("mkfifo " + (folder.host() / "linked/pipe").native());
    EXPECT_FALSE(add(letter, std::array{folder.path(u"linked")}));

    ASSERT_TRUE(command(u"MAKECOMPATIBLE " + drive));
    EXPECT_FALSE(takesFiles());
    EXPECT_FALSE(command(u"FORMAT 1:"));
    EXPECT_FALSE(command(u"DESTROY " + drive));
}

}  // namespace
}  // namespace tovan::packet_writing
