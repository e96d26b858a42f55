/*
 * Sends a folder full of awkward names, links, special files and closed folders through the data
 * disc task or the jukebox, and accounts for what became of each entry. The fixture builds the
 * tree, travel() takes it along one road and answers where the copy lies, and account() compares
 * both sides. Meanwhile the file error events fill `reported`, so travel() must have ended before
 * account() looks at it. A recorded image is unpacked into a folder first, which lets the same
 * comparison serve discs and folders.
 */
#include <fcntl.h>
#include <sys/stat.h>

#include <set>

#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/privileges.h"

/// On every road, each name of a tree ends in exactly one of two places: on the target, as it was,
/// or in a file error.

namespace tovan::engine {
namespace {

namespace fs = std::filesystem;
using recorder::outputOf;

// Reads bytes without any conversion; a file that cannot be opened gives an empty string.
std::string contentOf(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

enum class From { scan, categories, addFiles, jukebox };
enum class To { disc, folder };

struct Road {
    const char* name;
    From from;
    To to;

    // Lets a failing test print the road by its name.
    friend std::ostream& operator<<(std::ostream& out, const Road& road) {
        return out << road.name;
    }
};
constexpr Road kRoads[] = {
    {"ScanToDisc", From::scan, To::disc},
    {"ScanToFolder", From::scan, To::folder},
    {"CategoriesToDisc", From::categories, To::disc},
    {"CategoriesToFolder", From::categories, To::folder},
    {"AddFilesToDisc", From::addFiles, To::disc},
    {"AddFilesToFolder", From::addFiles, To::folder},
    {"Jukebox", From::jukebox, To::disc},
};

class EveryName : public testing::TestWithParam<Road> {
  protected:
    // The tree comes first, then the privileges go: for a privileged user mode 0 forbids nothing,
    // and the expected file errors would not occur.
    EveryName() {
        makeAwkwardTree();
        dropPrivileges();
        CheckError(CoCreateInstance(Ostrel::kDataDiscTaskQv, &data_));
        CheckError(CoCreateInstance(Ostrel::kPlaylistTaskQv, &jukebox_));
        dataEvents_.advise(data_.get());
        jukeboxEvents_.advise(jukebox_.get());
    }
    // Opens the closed folders again, so that they can be emptied. This body runs before the
    // members are destroyed, so the engine's folder is still there.
    ~EveryName() override { outputOf("chmod -R u+rwx " + engine_.folder.host().native()); }

    /// Answers where the tree's content is now.
    fs::path travel(From from, To to) {
        const SAFEARRAY sources(std::vector<BSTR>{fromHostPath(source.native())});
        data_->AddScanCategory(u"tree", SAFEARRAY(std::vector<BSTR>{u".*"}), {}, {});
        ComPtr<Ostrel::IFileContainerQv> files;
        data_->get_FileContainer(&files);
        switch (from) {
            case From::scan:
                EXPECT_EQ(data_->Scan(SFT_CopyStructureFromSource, sources, 0, 0), S_OK);
                // This road puts the content of the source straight into the root of the target;
                // the others put it into a folder named after the category, the source or the
                // jukebox item.
                return deliver(to);
            case From::categories:
                EXPECT_EQ(data_->Scan(SFT_FoldersByCategory, sources, 0, 0), S_OK);
                return deliver(to) / "tree";
            case From::addFiles:
                EXPECT_EQ(files->AddFiles(u"\\", sources), S_OK);
                return deliver(to) / source.filename();
            case From::jukebox:
                jukebox_->AddFilter(u".h");
                EXPECT_EQ(jukebox_->AddItem(u"tree", fromHostPath(source.native()), 0), S_OK);
                return record(jukebox_.query<Ostrel::IDiscTaskQv>()) / "tree";
        }
        return {};
    }

    // Goes through one folder of the source and calls itself for each subfolder that has arrived.
    void account(const fs::path& folder, const fs::path& copy) {
        std::error_code ignored;
        std::ptrdiff_t arrived = 0;
        for (const fs::path& path : fs::directory_iterator(folder)) {
            const fs::path target = copy / path.filename();
            // Does not follow links, so a dangling link that was copied as a link counts as being
            // there.
            const bool isThere = exists(symlink_status(target, ignored));
            // Pipes and sockets may be missing without a file error.
            const bool isNoFile = is_other(symlink_status(path, ignored));
            EXPECT_EQ(reported.count(path), isThere || isNoFile ? 0u : 1u) << path;
            // What lies in a folder that did not arrive is not asked for: the error for "closed"
            // also stands for "closed/x".
            if (!isThere) continue;
            ++arrived;
            // is_regular_file() follows links, so a link to a file must arrive as a file with the
            // same content. "kernel" is excepted and is compared as a link below.
            if (is_regular_file(path, ignored) && path.filename() != "kernel") {
                EXPECT_TRUE(!is_symlink(target) && contentOf(target) == contentOf(path)) << path;
                if (!is_symlink(path)) expectSameTime(path, target);
            } else if (is_symlink(path)) {
                EXPECT_EQ(read_symlink(target, ignored), read_symlink(path));
            } else {
                expectSameTime(path, target);
                // Modes are compared only where the task itself has written the folder.
                if (GetParam().to == To::folder) {
                    EXPECT_EQ(status(target).permissions(), status(path).permissions()) << path;
                }
                account(path, target);
            }
        }
        // Finds names that the target has beyond those of the source.
        EXPECT_EQ(std::distance(fs::directory_iterator(copy), {}), arrived) << copy;
    }

  private:
    TestEngine<Ostrel> engine_;

  protected:
    // Initialized from engine_, which must therefore be declared above it; hence the alternating
    // access sections.
    const fs::path source = engine_.folder.host() / "source";
    // A multiset, so that a name reported twice is counted twice and fails.
    std::multiset<fs::path> reported;

  private:
    void makeAwkwardTree() {
        // Among them are pairs that differ only in case, a line break, a byte that is not valid
        // UTF-8, and a name of 253 + 1 = 254 bytes, one short of the 255 that Linux file systems
        // commonly allow.
        const std::string names[] = {"Makefile",
                                     "makefile",
                                     "Pod/a.h",
                                     "pod/a.h",
                                     "tab\there",
                                     "new\nline/below",
                                     "mnt-data.mount\\x2dfoo",
                                     "\xFF",
                                     "a:b*c?",
                                     "dot.",
                                     std::string(253, 'l') + '\\',
                                     "zz after",
                                     "private/x",
                                     "closed/x",
                                     "listed/x",
                                     "listed/deeper/y",
                                     "secret",
                                     "1970"};
        for (const std::string& name : names) engine_.folder.write("source/" + name, "of " + name);
        // Lies beside the source, where only the link "up" leads.
        engine_.folder.write("neighbour", "not chosen");
        fs::create_directory(source / "empty");
        // Followed as folders, "up" and the two links named "other" would lead round in circles;
        // "loop" leads only to itself.
        const std::pair<const char*, const char*> links[] = {
            {"to file", "Makefile"}, {"to folder", "Pod"},      {"up", ".."},
            {"dangling", "nowhere"}, {"loop", "loop"},          {"Pod/other", "../pod"},
            {"pod/other", "../Pod"}, {"to closed", "closed/x"}, {"kernel", "/proc/version"}};
        for (const auto& [name, text] : links) fs::create_symlink(text, source / name);
        // Each is named after the number of its kind: 4096 for the pipe and 49152 for the socket.
        for (const mode_t kind : {S_IFIFO, S_IFSOCK})
            mknod((source / std::to_string(kind)).c_str(), kind | 0600, 0);
        // Access and modification time are both zero, the beginning of 1970. They are set after
        // "private/x" is written, because a new entry changes the time of its folder.
        const timespec longAgo[] = {{}, {}};
        for (const char* name : {"1970", "private"}) {
            utimensat(AT_FDCWD, (source / name).c_str(), longAgo, 0);
        }
        // Set last, since "closed" and "pod" could not be filled afterwards. "listed" can be read
        // but not entered: its names are known, but nothing behind them can be reached.
        const std::pair<const char*, mode_t> modes[] = {
            {"private", 0700}, {"closed", 0}, {"listed", 0444}, {"secret", 0}, {"pod", 0555}};
        for (const auto& [name, mode] : modes) chmod((source / name).c_str(), mode);
    }

    static void expectSameTime(const fs::path& path, const fs::path& target) {
        // Leaves room for times kept in whole seconds: 10.9 s stored as 10 s differs by 0.9 s and
        // passes.
        EXPECT_LT(abs(last_write_time(path) - last_write_time(target)), std::chrono::seconds(1))
            << path;
    }

    fs::path deliver(To to) {
        if (to == To::disc) return record(data_.query<Ostrel::IDiscTaskQv>());
        EXPECT_EQ(data_->SaveToPath(fromHostPath(target_.native())), S_OK);
        // The end of saving is told by an event, so the message loop has to run until saveEnd()
        // has set isSaved_.
        MessageLoop::runUntil([&] { return isSaved_.has_value(); });
        EXPECT_EQ(isSaved_, true);
        return target_;
    }

    fs::path record(const ComPtr<Ostrel::IDiscTaskQv>& task) {
        task->put_Drive(engine_.drive.get());
        TaskClient<Ostrel> client(task.get());
        const HRESULT started = task->Start(SDTT_Write);
        EXPECT_EQ(started, S_OK);
        // A run that did not start tells no end, and waiting for it would not return.
        if (SUCCEEDED(started)) client.waitForEnd();
        EXPECT_EQ(client.error, S_OK);
        // xorriso writes to the disk only with -osirrox on.
        outputOf("LC_ALL=C.UTF-8 xorriso -osirrox on -indev stdio:" +
                 (engine_.folder.host() / "discs/Disc.iso").native() + " -extract / " +
                 target_.native());
        return target_;
    }

    void fileError(FileErrorType, Ostrel::IFileInfoQv* file, VARIANT_BOOL*) {
        BSTR path;
        file->get_SourcePath(&path);
        reported.insert(toHostPath(path));
    }
    // Leaves out the file and lets saving go on. It notes nothing in `reported`, so a missing name
    // still needs its own OnFileError.
    void saveError(LONG, std::u16string_view, LONG* answer) {
        constexpr LONG kLeaveOut = 5;
        *answer = kLeaveOut;
    }
    void saveEnd(VARIANT_BOOL success) { isSaved_ = success; }

    using DataEvents = Ostrel::IDataDiscTaskQvEvents;
    using JukeboxEvents = Ostrel::IPlaylistTaskQvEvents;

    const fs::path target_ = engine_.folder.host() / "target";
    ComPtr<Ostrel::DataDiscTaskQv> data_;
    ComPtr<Ostrel::PlaylistTaskQv> jukebox_;
    std::optional<bool> isSaved_;
    // The sinks come after the members that their handlers use, and so are destroyed before them.
    EventSink<DataEvents> dataEvents_{this, onEvent(DataEvents::OnFileError, &EveryName::fileError),
                                      onEvent(DataEvents::OnSaveToPathError, &EveryName::saveError),
                                      onEvent(DataEvents::OnSaveToPathEnd, &EveryName::saveEnd)};
    EventSink<JukeboxEvents> jukeboxEvents_{
        this, onEvent(JukeboxEvents::OnFileError, &EveryName::fileError)};
};

TEST_P(EveryName, IsOnTheTargetOrInAFileError) {
    const auto [road, from, to] = GetParam();
    account(source, travel(from, to));

    std::multiset<fs::path> expected;
    // "listed/deeper" stands for its content too, as it cannot be entered. "to closed" is there
    // because its target lies in a closed folder.
    for (const char* name : {"closed", "listed/deeper", "listed/x", "secret", "to closed"}) {
        expected.insert(source / name);
    }
    for (const char* link :
         {"to folder", "up", "dangling", "loop", "Pod/other", "pod/other", "kernel"}) {
        // The jukebox reports these links, whereas the other roads copy them as links. "to file"
        // is not among them, as it leads to a readable file of the tree.
        if (from == From::jukebox) expected.insert(source / link);
    }
    // account() looks only at names it meets in the source; this also finds reports of any other
    // path.
    EXPECT_EQ(reported, expected);
}

INSTANTIATE_TEST_SUITE_P(Roads, EveryName, testing::ValuesIn(kRoads));

}  // namespace
}  // namespace tovan::engine
