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
        for (const char16_t* type : {u".mp3", u"*.ogg"}) list->AddFilter(type);
        for (const char* name : {"one.mp3", "two.OGG", "album/b.mp3", "album/cover.png", "run"}) {
            engine.folder.write(name, name);
        }
    }

    HRESULT add(std::u16string_view name, std::u16string_view source, LONG index) {
        return list->AddItem(name, source.empty() ? u"" : engine.folder.path(source), index);
    }

    TestEngine<Engine> engine;
    ComPtr<typename Engine::PlaylistTaskQv> list;
};
TYPED_TEST_SUITE(JukeboxDiscs, BothEngines);

TYPED_TEST(JukeboxDiscs, PlayTheirFilesInTheChosenOrder) {
    std::filesystem::create_symlink("nowhere", this->engine.folder.host() / "album/broken.mp3");
    EXPECT_EQ(this->add(u"one.mp3", u"one.mp3", 0), S_OK);
    EXPECT_EQ(this->add(u"album", u"album", 1), S_OK);
    EXPECT_EQ(this->add(u"two.OGG", u"two.OGG", 0), S_OK);
    EXPECT_EQ(this->add(u"made here", u"", 3), S_OK);
    EXPECT_EQ(this->add(u"one.mp3", u"one.mp3", 0), makeResult(0xE0002902));
    EXPECT_EQ(this->add(u"run", u"run", 0), makeResult(0xE0002901));
    EXPECT_EQ(this->add(u"x.mp3", u"missing.mp3", 0), E_INVALIDARG);
    EXPECT_EQ(this->add(u"x.mp3", u"one.mp3", 9), E_INVALIDARG);
    this->engine.folder.write("papers/notes.txt");
    EXPECT_EQ(this->add(u"papers", u"papers", 0), makeResult(0xE0002901));
    LONG items = 0;
    this->list->get_ItemCount(&items);
    EXPECT_EQ(items, 4);
    this->list->ReorderItem(0, 2);
    this->list->AddExtraFile(u"run", this->engine.folder.path(u"run"));
    this->list->put_PlaylistName(u"playlist.m3u");

    const auto task = this->list.template query<typename TypeParam::IDiscTaskQv>();
    task->put_Drive(this->engine.drive.get());
    TaskClient<TypeParam> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    const std::string disc =
        "7z x -so " + (this->engine.folder.host() / "discs/Jukebox.iso").native();
    EXPECT_EQ(outputOf(disc + " playlist.m3u"), "#EXTM3U\r\none.mp3\r\nalbum/b.mp3\r\ntwo.OGG\r\n");
    EXPECT_EQ(outputOf(disc + " run album/cover.png"), "album/cover.pngrun");

    this->list->ClearItems();
    this->list->ClearExtraFiles();
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002607));
}

}  // namespace
}  // namespace tovan::engine
