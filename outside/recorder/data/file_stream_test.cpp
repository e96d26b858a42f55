#include "outside/recorder/data/file_stream.h"

#include <gmock/gmock.h>

namespace tovan::recorder {
namespace {

TEST(SourceFiles, NameWhatHasChangedBeforeAnybodyListened) {
    SourceFiles files;
    files.noteChange("/early");
    Progress progress;
    files.setProgress(&progress);
    files.noteChange("/late");
    EXPECT_THAT(progress.changedFiles(), testing::ElementsAre("/early", "/late"));
}

}  // namespace
}  // namespace tovan::recorder
