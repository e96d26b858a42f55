#include "platform/shell/earlier_copies.h"

#include <gmock/gmock.h>

#include "platform/shell/copy_tree.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// Somebody who copies "from" to "to" again and again, and keeps what they are asked about.
class EarlierCopiesTest : public testing::Test {
  protected:
    EarlierCopiesTest() { fs::create_directory(folder.host() / "to"); }

    /// A file whose time says that it was written so many hours ago.
    void write(const std::string& name, const std::string& content, int hoursAgo) const {
        const fs::path file = folder.write(name, content);
        last_write_time(file, start - std::chrono::hours(hoursAgo));
    }
    /// What was asked about.
    std::vector<std::string> copy(const std::string& source = "from") {
        std::vector<CopyPlace> places;
        for (const fs::path& file : fs::directory_iterator(folder.host() / source)) {
            places.push_back(
                {.source = fromHostPath(file.native()),
                 .target = folder.path(u"to\\") +
                           fromHostPath(file.native())
                               .substr(fromHostPath(file.parent_path().native()).size() + 1)});
        }
        std::vector<std::string> asked;
        EarlierCopies earlier(folder.host() / "to");
        planCopy(places, &earlier);
        copyTo(places,
               {.existing =
                    [&](const std::u16string& path) {
                        asked.push_back(fs::path(toHostPath(path)).filename());
                        return CopyDecisions::Existing::skip;
                    },
                .failed = [](const auto&, DWORD) { return CopyDecisions::Failure::skip; }},
               &earlier);
        return asked;
    }

    const TemporaryFolder folder;
    const fs::file_time_type start = fs::file_time_type::clock::now();
};

TEST_F(EarlierCopiesTest, GiveWayToNewerOnesAndNothingElseDoes) {
    write("from/plan", "first", 9);
    write("from/edited", "first", 9);
    write("from/put there", "new", 5);
    write("to/put there", "somebody's", 8);
    EXPECT_THAT(copy(), ElementsAre("put there"));

    write("from/plan", "second", 4);
    write("from/edited", "second", 4);
    write("to/edited", "by hand", 6);
    EXPECT_THAT(copy(), testing::UnorderedElementsAre("edited", "put there"));
    EXPECT_EQ(folder.read("to/plan"), "second");
    EXPECT_EQ(folder.read("to/edited"), "by hand");

    // The newer one may be all that is left of somebody's work.
    write("from/plan", "restored", 7);
    EXPECT_THAT(copy(), testing::Contains("plan"));
    EXPECT_EQ(folder.read("to/plan"), "second");
}

TEST_F(EarlierCopiesTest, OfAnotherSourceStay) {
    write("from/plan", "of work", 9);
    write("other/plan", "private", 5);
    EXPECT_THAT(copy(), IsEmpty());
    EXPECT_THAT(copy("other"), ElementsAre("plan"));
    EXPECT_EQ(folder.read("to/plan"), "of work");
}

TEST_F(EarlierCopiesTest, AreKnownWithoutARecordByTheirNeighbours) {
    for (const char* const name : {"from/a", "from/b", "from/c"}) write(name, "first", 9);
    EXPECT_THAT(copy(), IsEmpty());
    fs::remove(folder.host() / "to" / EarlierCopies::kRecordName);
    write("from/c", "second", 5);
    EXPECT_THAT(copy(), IsEmpty());
    EXPECT_EQ(folder.read("to/c"), "second");
}

TEST_F(EarlierCopiesTest, AreNotMadeAgainWhenOnlyTheClocksHaveChanged) {
    write("from/same", "content", 9);
    write("from/changed", "content", 9);
    EXPECT_THAT(copy(), IsEmpty());
    const fs::path same = folder.host() / "to/same";
    fs::create_hard_link(same, folder.host() / "witness");
    for (const char* const record : {"there", "gone"}) {
        if (record == std::string("gone")) fs::remove(folder.host() / "to/.backup-record");
        last_write_time(same, start - 8h);
        EXPECT_THAT(copy(), IsEmpty());
        EXPECT_EQ(hard_link_count(same), 2u) << "with its record " << record;
    }
    fs::remove(folder.host() / "to/.backup-record");
    write("to/changed", "CONTENT", 8);
    EXPECT_THAT(copy(), ElementsAre("changed"));
}

TEST_F(EarlierCopiesTest, KeepTheirRecordShort) {
    write("from/log", "", 9);
    const fs::path record = folder.host() / "to" / EarlierCopies::kRecordName;
    EXPECT_THAT(copy(), IsEmpty());
    const auto least = file_size(record);
    struct stat original {};
    for (int round = 0; round < 5000; ++round) {
        EarlierCopies earlier(folder.host() / "to");
        original.st_size = round;
        earlier.note("log", original, folder.host() / "to/log", {});
        ASSERT_LT(file_size(record), least + 100'000);
    }
    // As when the disk was full.
    std::ofstream(record, std::ios::app) << "half";
    write("from/log", "longer", 8);
    EXPECT_THAT(copy(), IsEmpty());
    write("from/log", "longest", 7);
    EXPECT_THAT(copy(), IsEmpty());
}

}  // namespace
}  // namespace tovan
