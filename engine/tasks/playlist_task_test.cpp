/*
 * Fills a playlist task from a folder of small files, records it and reads the resulting image
 * back with 7z and xorriso. The fixture makes the list and the files, add() puts items into the
 * list, and record() runs the task to its end and hands over the path of the image. The files
 * mostly hold their own path, so the output of the tools shows which file landed under which name,
 * and in which order. Order, extra files and the name of the playlist must be set before record().
 */
#include <fstream>

#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"

namespace tovan::engine {
namespace {

using recorder::outputOf;

template <class Engine>
class JukeboxDiscs : public testing::Test {
  protected:
    JukeboxDiscs() {
        CheckError(CoCreateInstance(Engine::kPlaylistTaskQv, &list));
        list->put_VolumeLabel(u"Jukebox");
        // One filter has a star and the other has none, and two.OGG is accepted below: neither the
        // form nor the case may matter.
        for (const char16_t* type : {u".mp3", u"*.ogg"}) list->AddFilter(type);
        for (const char* name : {"one.mp3", "two.OGG", "album/b.mp3", "album/cover.png", "run"}) {
            engine.folder.write(name, name);
        }
    }

    HRESULT add(std::u16string_view name, std::u16string_view source, LONG index) {
        // An empty source stays empty; turned into a path, it would name the folder itself.
        return list->AddItem(name, source.empty() ? u"" : engine.folder.path(source), index);
    }
    /// Answers the image of the disc.
    std::string record() {
        const auto task = list.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        // Made before Start(), so that it is there for whatever the task reports.
        TaskClient<Engine> client(task.get());
        EXPECT_EQ(task->Start(SDTT_Write), S_OK);
        client.waitForEnd();
        return (engine.folder.host() / "discs/Jukebox.iso").native();
    }

    TestEngine<Engine> engine;
    ComPtr<typename Engine::PlaylistTaskQv> list;
};
TYPED_TEST_SUITE(JukeboxDiscs, BothEngines);

TYPED_TEST(JukeboxDiscs, PlayTheirFilesInTheChosenOrder) {
    // Its name matches a filter, but the playlist below must not list a link that leads nowhere.
    std::filesystem::create_symlink("nowhere", this->engine.folder.host() / "album/broken.mp3");
    EXPECT_EQ(this->add(u"one.mp3", u"one.mp3", 0), S_OK);
    EXPECT_EQ(this->add(u"album", u"album", 1), S_OK);
    // Goes in before the others: the list is now two.OGG, one.mp3, album.
    EXPECT_EQ(this->add(u"two.OGG", u"two.OGG", 0), S_OK);
    EXPECT_EQ(this->add(u"made here", u"", 3), S_OK);
    // From here on come the refusals: a name that is taken, a file that no filter matches, a
    // missing source and an index beyond the end.
    EXPECT_EQ(this->add(u"one.mp3", u"one.mp3", 0), makeResult(0xE0002902));
    EXPECT_EQ(this->add(u"run", u"run", 0), makeResult(0xE0002901));
    EXPECT_EQ(this->add(u"x.mp3", u"missing.mp3", 0), E_INVALIDARG);
    EXPECT_EQ(this->add(u"x.mp3", u"one.mp3", 9), E_INVALIDARG);
    this->engine.folder.write("papers/notes.txt");
    // A folder without a single matching file is refused like such a file.
    EXPECT_EQ(this->add(u"papers", u"papers", 0), makeResult(0xE0002901));
    LONG items = 0;
    this->list->get_ItemCount(&items);
    EXPECT_EQ(items, 4);
    // Turns two.OGG, one.mp3, album, made here into one.mp3, album, two.OGG, made here.
    this->list->ReorderItem(0, 2);
    this->list->AddExtraFile(u"run", this->engine.folder.path(u"run"));
    this->list->put_PlaylistName(u"playlist.m3u");

    const std::string disc = "7z x -so " + this->record();
    EXPECT_EQ(outputOf(disc + " playlist.m3u"), "#EXTM3U\r\none.mp3\r\nalbum/b.mp3\r\ntwo.OGG\r\n");
    // The cover came along with its folder, though no filter matches it and the playlist leaves it
    // out. 7z prints in its own order, not in that of the arguments.
    EXPECT_EQ(outputOf(disc + " run album/cover.png"), "album/cover.pngrun");

    this->list->ClearItems();
    this->list->ClearExtraFiles();
    const auto task = this->list.template query<typename TypeParam::IDiscTaskQv>();
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002607));
}

TYPED_TEST(JukeboxDiscs, NameTheirSongsAlikeForEverySystem) {
    const std::string longName(120, 'l');
    // The first two become equal once forbidden characters turn into underscores, and the long
    // ones once they are cut. The last folder has its blank as 103rd character, where a cut may
    // leave it at the end.
    const std::string songs[] = {
        "A; B?.mp3",        "A_ B_.mp3", "Live: 1./two\nlines.mp3",           longName + "1.mp3",
        longName + "2.mp3", "\xFF.mp3",  std::string(102, 'f') + " cut/c.mp3"};
    std::string inOrder;
    for (LONG index = 0; const std::string& song : songs) {
        this->engine.folder.write(song, song + '|');
        // Only the first part of the path is added, so a song in a folder comes with that folder.
        // Without a slash, find() gives npos and substr() keeps the whole name.
        const std::u16string item = fromHostName(song.substr(0, song.find('/')));
        EXPECT_EQ(this->add(item, item, index++), S_OK);
        inOrder += song + '|';
    }
    this->list->put_PlaylistName(u"playlist.m3u");
    const std::string image = this->record();

    const std::filesystem::path copy = this->engine.folder.host() / "copy";
    outputOf("LC_ALL=C.UTF-8 xorriso -osirrox on -indev stdio:" + image + " -extract / " +
             copy.native());
    std::ifstream playlist(copy / "playlist.m3u");
    std::string withRockRidge;
    std::string withJoliet;
    std::string line;
    // Skips the #EXTM3U line, which names no song.
    std::getline(playlist, line);
    while (std::getline(playlist, line)) {
        // Lines end in CR LF and getline() takes only the LF; a CR left behind would spoil the
        // path.
        line.pop_back();
        // Some systems open no folder with a blank at its end.
        EXPECT_THAT(line, testing::Not(testing::HasSubstr(" /")));
        withRockRidge += outputOf("cat '" + (copy / line).native() + "'");
        withJoliet += outputOf("LC_ALL=C.UTF-8 7z x -so " + image + " '" + line + "'");
    }
    EXPECT_EQ(withRockRidge, inOrder);
    EXPECT_EQ(withJoliet, inOrder);
}

TYPED_TEST(JukeboxDiscs, HoldNoTwoSongsThatSomeSystemTakesForOne) {
    for (const char* song : {"PLAYLIST.M3U/Same.mp3", "PLAYLIST.M3U/same.mp3"}) {
        this->engine.folder.write(song, song);
    }
    // hello.mp3 differs from the first in case alone and must become (3), as a later item already
    // owns (2). The two accented names are one letter, composed and decomposed, in different case.
    // The folder clashes with the playlist itself.
    const std::u16string_view items[] = {u"Hello.mp3",  u"hello.mp3",   u"HELLO (2).mp3",
                                         u"\u00C9.mp3", u"e\u0301.mp3", u"PLAYLIST.M3U"};
    for (LONG index = 0; const std::u16string_view item : items) {
        const bool isSong = item != u"PLAYLIST.M3U";
        EXPECT_EQ(this->add(item, isSong ? u"one.mp3" : item, index++), S_OK);
    }
    this->list->put_PlaylistName(u"playlist.m3u");
    EXPECT_EQ(outputOf("7z x -so " + this->record() + " playlist.m3u"),
              "#EXTM3U\r\nHello.mp3\r\nhello (3).mp3\r\nHELLO (2).mp3\r\n\u00C9.mp3\r\n"
              "e\u0301 (2).mp3\r\nPLAYLIST (2).M3U/Same.mp3\r\nPLAYLIST (2).M3U/same (2).mp3\r\n");
}

}  // namespace
}  // namespace tovan::engine
