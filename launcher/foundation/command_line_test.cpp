#include "launcher/foundation/command_line.h"

#include <gmock/gmock.h>

#include "platform/system/volumes.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(CCmdParser, PartsFilesAndSwitches) {
    const TemporaryFolder folder;
    folder.write("My Disc/a.zembo");
    const std::u16string file = folder.path(u"My Disc\\a.zembo");
    const std::u16string disc{attachVolume({.type = DRIVE_CDROM}), u':'};

    CCmdParser line;
    line.Parse(u'"' + file + u"\" /Sched VoRidIdez  12 /Min /Sched 13 " + disc + u" C:\\none /");
    EXPECT_THAT(line.FindSwitch(u"FileList"), ElementsAre(file, disc));
    EXPECT_THAT(line.FindSwitch(u"Sched"),
                ElementsAre(u"VoRidIdez", u"12", u"13", disc, u"C:\\none"));
    EXPECT_TRUE(line.HasSwitch(u"Min"));
    EXPECT_THAT(line.FindSwitch(u"Min"), IsEmpty());
    EXPECT_THAT(line.FindSwitch(u"min"), IsEmpty());
    EXPECT_FALSE(line.HasSwitch(u"min"));
    detachVolume(disc.front());

    CCmdParser empty;
    empty.Parse(u"");
    EXPECT_FALSE(empty.HasSwitch(u"FileList"));
}

}  // namespace
}  // namespace tovan::launcher
