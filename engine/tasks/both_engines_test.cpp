/*
 * Two engines record in one process at once, and one is destroyed in mid-recording, which must
 * leave the other's image intact. Each fixture gives a task a disc with one large file; faults
 * stall a recording until they are cleared.
 */
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using recorder::outputOf;

/// Records one file with an engine.
template <class Engine>
class Recording {
  public:
    explicit Recording(char content) {
        CheckError(CoCreateInstance(Engine::kDataDiscTaskQv, &data_));
        task_ = data_.template query<typename Engine::IDiscTaskQv>();
        task_->put_Drive(engine.drive.get());
        data_->put_VolumeLabel(u"Test");
        client = std::make_unique<TaskClient<Engine>>(task_.get());
        engine.folder.write("file", std::string(20'000'000, content));
        ComPtr<typename Engine::IFileContainerQv> files;
        data_->get_FileContainer(&files);
        files->AddFile(engine.folder.path(u"file"), u"\\file");
    }

    HRESULT start() { return task_->Start(SDTT_Write); }
    std::string discs() const {
        return outputOf("ls " + (engine.folder.host() / "discs").native());
    }

    // Destroyed last to first: the task and the data disc are released before the client, and the
    // engine goes last.
    TestEngine<Engine> engine;
    std::unique_ptr<TaskClient<Engine>> client;

  private:
    ComPtr<typename Engine::DataDiscTaskQv> data_;
    ComPtr<typename Engine::IDiscTaskQv> task_;
};

TEST(BothEngines, RecordSideBySideAndOneMayGo) {
    Recording<Ostrel> one('1');
    // Keeps this recording unfinished for the whole life of the other one.
    one.engine.setFaults({.stallsAfter = 5000});
    ASSERT_EQ(one.start(), S_OK);
    {
        Recording<Quillet> other('2');
        ASSERT_EQ(other.start(), S_OK);
        other.client->waitForEnd();
        EXPECT_EQ(other.client->error, S_OK);
        // The image is named after the volume label.
        EXPECT_EQ(other.discs(), "Test.iso\n");
        // It leaves in the middle of a recording.
        other.engine.insert({Medium::dvdPlusR});
        other.engine.setFaults({.stallsAfter = 5000});
        ASSERT_EQ(other.start(), S_OK);
        MessageLoop::pump(1000);
    }
    EXPECT_EQ(one.discs(), "");
    one.engine.setFaults({});
    one.client->waitForEnd();
    EXPECT_EQ(one.client->error, S_OK);
    // For equal inputs cmp prints nothing, so empty output means that the file in the image
    // matches its source.
    EXPECT_EQ(outputOf("7z x -so " + (one.engine.folder.host() / "discs/Test.iso").native() +
                       " file | cmp - " + (one.engine.folder.host() / "file").native()),
              "");
}

}  // namespace
}  // namespace tovan::engine
