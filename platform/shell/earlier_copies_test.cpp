/*
 * Checks how repeated copying into one folder tells its own earlier copies, which it may replace
 * silently, from files that somebody else put or edited there. The first test feeds sizes and
 * times straight to standingOf(). The others write files with set ages, run a real planCopy() and
 * copyTo() through the fixture, and compare the names that it asked about. Each run makes a new
 * EarlierCopies, so what it knows of former runs has to come from the disk, and several tests
 * delete or damage the record there between runs.
 */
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

using Standing = EarlierCopies::Standing;

TEST(EarlierCopy, BelongsToWhoeverHasWrittenItLast) {
    struct File {
        off_t size;
        std::time_t time;
        // Lets a case be passed wherever a struct stat is wanted. Size and whole seconds are set
        // and the rest stays zero, so a verdict here can rest on nothing else.
        operator struct stat() const {
            struct stat status {};
            status.st_size = size;
            status.st_mtim.tv_sec = time;
            return status;
        }
    };
    // Whole seconds, so that offsets are easy to read: kSecond is one day after kFirst and 20
    // bytes longer, while kEdited has the size of kSecond and differs from it by its time alone.
    constexpr std::time_t kNoon = 1'000'000'000, kHour = 3600, kDay = 24 * kHour;
    constexpr File kFirst{100, kNoon}, kSecond{120, kNoon + kDay}, kEdited{120, kNoon + 2 * kDay};
    const struct {
        const char* what;
        File source, copy;
        std::vector<File> left;
        Standing standing;
        // Zero, the default, asks for exact times. With 2s a difference of one second still counts
        // as equal, and so does one of exactly an hour, as in the two cases about winter and
        // summer time.
        std::chrono::nanoseconds granularity{};
    } kCases[] = {
        {"nothing has changed", kFirst, kFirst, {kFirst}, Standing::current},
        {"nor without a record", kFirst, kFirst, {}, Standing::current},
        {"a newer source", kSecond, kFirst, {kFirst}, Standing::own},
        {"an older one", kFirst, kSecond, {kFirst, kSecond}, Standing::own},
        {"an older one of the same size", {120, kNoon}, kSecond, {kSecond}, Standing::own},
        {"the second copy was interrupted", kEdited, kFirst, {kFirst, kSecond}, Standing::own},
        {"edited in the backup", kFirst, kEdited, {kFirst}, Standing::foreign},
        {"and then in the source as well", kSecond, kEdited, {kFirst}, Standing::foreign},
        {"edited, with its old size", kFirst, {100, kNoon + kDay}, {kFirst}, Standing::foreign},
        {"edited, with its old time", kSecond, {99, kNoon}, {kFirst}, Standing::foreign},
        {"without a record, older", kSecond, kFirst, {}, Standing::foreign},
        {"without a record, newer", kFirst, kSecond, {}, Standing::foreign},
        {"FAT, rounded", {100, kNoon + 1}, kFirst, {{100, kNoon + 1}}, Standing::current, 2s},
        {"FAT, an older source", kFirst, kSecond, {{120, kNoon + kDay + 1}}, Standing::own, 2s},
        {"winter time", kFirst, {100, kNoon + kHour}, {kFirst}, Standing::current, 2s},
        {"summer time", kFirst, {100, kNoon - kHour}, {kFirst}, Standing::current, 2s},
        {"and a newer source", kSecond, {100, kNoon + kHour}, {kFirst}, Standing::own, 2s},
        {"and an older one", kFirst, {120, kNoon + kDay - kHour}, {kSecond}, Standing::own, 2s},
    };
    for (const auto& each : kCases) {
        const auto mark = [](const File& file) { return EarlierCopies::markOf(file); };
        std::optional<EarlierCopies::Left> left;
        // A record holds two marks, and a copy that matches either is still its own. With one
        // entry in the list, front and back are the same mark; with two, the copy may be from
        // before or after an interrupted run. An empty list means no record, which standingOf()
        // gets as a null pointer.
        if (!each.left.empty()) left = {mark(each.left.front()), mark(each.left.back())};
        EXPECT_EQ(EarlierCopies::standingOf(each.source, each.copy, left ? &*left : nullptr,
                                            each.granularity),
                  each.standing)
            << each.what;
    }
}

/// Somebody who copies "from" to "to" again and again, and keeps what they are asked about.
class EarlierCopiesTest : public testing::Test {
  protected:
    // The target folder has to be there before a test puts its own files into it or a run opens
    // its record.
    EarlierCopiesTest() { fs::create_directory(folder.host() / "to"); }

    /// A file whose time says that it was written so many hours ago.
    void write(const std::string& name, const std::string& content, int hoursAgo) const {
        // The time is set after the content, as writing would otherwise leave the present time. It
        // counts from one fixed start, so writing "first" at 9 hours twice gives the same size and
        // time both times.
        const fs::path file = folder.write(name, content);
        last_write_time(file, start - std::chrono::hours(hoursAgo));
    }
    /// What was asked about.
    std::vector<std::string> copy(const std::string& source = "from") {
        std::vector<CopyPlace> places;
        for (const fs::path& file : fs::directory_iterator(folder.host() / source)) {
            // Cuts the parent folder and one separator off the path: "from/plan" becomes "plan",
            // and the target "to\plan".
            places.push_back(
                {.source = fromHostPath(file.native()),
                 .target = folder.path(u"to\\") +
                           fromHostPath(file.native())
                               .substr(fromHostPath(file.parent_path().native()).size() + 1)});
        }
        std::vector<std::string> asked;
        // The same object serves the planning and the copying of one run, and goes at the end of
        // it.
        EarlierCopies earlier(folder.host() / "to");
        planCopy(places, &earlier);
        copyTo(places,
               {.existing =
                    [&](const std::u16string& path) {
                        // Every question is answered with skip, so a file that is asked about
                        // keeps its content and is asked about again in the next run.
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

// In the second run "plan" is replaced unasked, since its copy is as the first run left it.
// "edited" has been given another size and time, and "put there" was never copied, so both are
// asked about and stay.
TEST_F(EarlierCopiesTest, GiveWayToWhateverTheSourceIsAndNothingElseDoes) {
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

    // Somebody goes back to what the plan was.
    write("from/plan", "first", 9);
    // The source is now five hours older than its copy. It is copied all the same, because the
    // copy is still the one that was made, and age does not matter then.
    EXPECT_THAT(copy(), testing::UnorderedElementsAre("edited", "put there"));
    EXPECT_EQ(folder.read("to/plan"), "first");
}

TEST_F(EarlierCopiesTest, OnlyTakeTheTimeOfWhatHasTheSameContent) {
    write("from/photo", "same", 5);
    write("from/by hand", "same", 5);
    write("to/by hand", "same", 2);
    EXPECT_THAT(copy(), IsEmpty());
    const fs::path copies[] = {folder.host() / "to/photo", folder.host() / "to/by hand"};
    for (const fs::path& each : copies) {
        EXPECT_EQ(last_write_time(each), start - 5h);
        // A second name for the same file. A copy that is written anew is another file under the
        // old name, which would bring the link count back to 1.
        fs::create_hard_link(each, each.native() + " witness");
    }
    // One time goes back and the other forward, so neither direction may cause a new copy.
    write("from/photo", "same", 90);
    write("from/by hand", "same", 1);
    EXPECT_THAT(copy(), IsEmpty());
    for (const fs::path& each : copies) EXPECT_EQ(hard_link_count(each), 2u) << "written anew";
    EXPECT_EQ(last_write_time(copies[0]), start - 90h);
    EXPECT_EQ(last_write_time(copies[1]), start - 1h);
}

TEST_F(EarlierCopiesTest, WithoutTheirRecordStayIfSomebodyMayHaveEditedThem) {
    // "a" and "b" never change, so they still match their copies when the record is gone.
    for (const char* const name : {"a", "b", "older", "newer"})
        write(std::string("from/") + name, "first", 9);
    EXPECT_THAT(copy(), IsEmpty());
    fs::remove(folder.host() / "to" / EarlierCopies::kRecordName);
    write("from/older", "second", 5);
    // This copy is newer than its source, 3 hours against 9, so it may hold somebody's work. The
    // copy of "older" is older than its source and gives way.
    write("to/newer", "by hand", 3);
    EXPECT_THAT(copy(), ElementsAre("newer"));
    EXPECT_EQ(folder.read("to/older"), "second");
    EXPECT_EQ(folder.read("to/newer"), "by hand");
}

TEST_F(EarlierCopiesTest, OfAnotherSourceStay) {
    write("from/plan", "of work", 9);
    write("other/plan", "private", 5);
    EXPECT_THAT(copy(), IsEmpty());
    // The source is newer than the copy here, which would be enough to replace it if the record
    // did not tell the two source folders apart.
    EXPECT_THAT(copy("other"), ElementsAre("plan"));
    EXPECT_EQ(folder.read("to/plan"), "of work");
    // Skipping "plan" for the other folder must not have cost this one its claim, even though its
    // source is now older than the copy.
    write("from/plan", "of work, earlier", 20);
    EXPECT_THAT(copy(), IsEmpty());
    EXPECT_THAT(copy("other"), ElementsAre("plan"));

    // Until one of them changes, a copy may belong to both.
    write("from/photo", "same", 9);
    write("other/photo", "same", 9);
    EXPECT_THAT(copy(), IsEmpty());
    EXPECT_THAT(copy("other"), ElementsAre("plan"));
    // Replacing the copy for "from" ends the claim of "other", whose next run finds a file that it
    // did not leave.
    write("from/photo", "edited", 5);
    EXPECT_THAT(copy(), IsEmpty());
    EXPECT_THAT(copy("other"), testing::UnorderedElementsAre("plan", "photo"));
    EXPECT_EQ(folder.read("to/photo"), "edited");
}

TEST_F(EarlierCopiesTest, AreKnownWithoutARecordByTheirNeighbours) {
    for (const char* const name : {"from/a", "from/b", "from/c"}) write(name, "first", 9);
    EXPECT_THAT(copy(), IsEmpty());
    fs::remove(folder.host() / "to" / EarlierCopies::kRecordName);
    // Without a record the table above calls a newer source foreign. Here "a" and "b" still agree
    // with their copies, and that lets "c" be replaced unasked.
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
        // Moves the copy from 9 to 8 hours ago, exactly one hour off. It is set again in each
        // round, in case the run before has corrected it.
        last_write_time(same, start - 8h);
        EXPECT_THAT(copy(), IsEmpty());
        EXPECT_EQ(hard_link_count(same), 2u) << "with its record " << record;
    }
    fs::remove(folder.host() / "to/.backup-record");
    // Has the same length and is one hour off as well, so size and time look like a change of the
    // clocks. The content has to decide, and it differs.
    write("to/changed", "CONTENT", 8);
    EXPECT_THAT(copy(), ElementsAre("changed"));
}

TEST_F(EarlierCopiesTest, KeepTheirRecordShort) {
    write("from/log", "", 9);
    const fs::path record = folder.host() / "to" / EarlierCopies::kRecordName;
    EXPECT_THAT(copy(), IsEmpty());
    const auto least = file_size(record);
    struct stat original {};
    // Notes the same name 5000 times, opening the record anew each time. If it merely grew,
    // entries of more than 20 bytes on average would break the limit of 100,000, so outdated ones
    // have to go.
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
    // The first run after the damage has to cope with the half entry; this one also needs what
    // that run wrote behind it.
    write("from/log", "longest", 7);
    EXPECT_THAT(copy(), IsEmpty());
}

}  // namespace
}  // namespace tovan
