/*
 * Checks the registry through its public calls against real files: exact bytes, order, deletion,
 * damage, replacement, and use by several processes or by a reader without the right to write. The
 * open files are shared by the whole program, so tests call closeRegistryFiles() to make the next
 * call open a file anew, and before they start another process or overwrite a file.
 */
#include "platform/system/registry.h"

#include <gmock/gmock.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>

#include "platform/base/last_error.h"
#include "platform/system/host_folders.h"
#include "platform/system/registry_file.h"
#include "platform/testing/other_process.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using namespace std::literals;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::byte> bytes(std::string_view text) {
    const auto data = std::as_bytes(std::span(text));
    return {data.begin(), data.end()};
}

std::string contentOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

TEST(Registry, KeepsBytesAndTypesAsTheyCame) {
    const auto key = RegistryKey::create(Hive::currentUser, u"Software\\Exact");
    // The first text ends in a NUL and the second does not; the third has no bytes and must still
    // be stored as an empty blob, since the data column refuses NULL. Type 77 has no name in
    // ValueType and has to survive too.
    const RegistryValue values[] = {
        {ValueType::text, bytes("a\0b\0\0\0"sv)},
        {ValueType::text, bytes("a\0b\0"sv)},
        {ValueType::text, {}},
        {ValueType::text, bytes("odd")},
        {ValueType::expandableText, bytes("%\0"sv)},
        {ValueType::binary, bytes(std::string(5000, 'x'))},
        {ValueType::number, bytes("1234")},
        {static_cast<ValueType>(77), bytes("?")},
    };
    for (const RegistryValue& value : values) {
        ASSERT_TRUE(key.set(u"value", value.type, value.data));
        const auto found = key.value(u"VALUE");
        ASSERT_TRUE(found);
        EXPECT_EQ(found->type, value.type);
        EXPECT_EQ(found->data, value.data);
    }
}

TEST(Registry, ReadsOnlyWhatHasTheRightType) {
    const auto key = RegistryKey::create(Hive::currentUser, u"Software\\Typed");
    EXPECT_TRUE(key.set(u"", u"standard"));
    EXPECT_TRUE(key.set(u"terminated", std::u16string_view(u"text\0", 5)));
    EXPECT_TRUE(key.set(u"number", 0x80000001));
    EXPECT_EQ(key.text(u""), u"standard");
    EXPECT_EQ(key.text(u"terminated"), u"text");
    EXPECT_EQ(key.number(u"number"), 0x80000001);
    for (const auto& missing : {key.text(u"number"), key.text(u"none")}) {
        EXPECT_FALSE(missing);
        EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    }
    EXPECT_FALSE(key.number(u"terminated"));
}

TEST(Registry, ListsEntriesInTheOrderInWhichTheyWereMade) {
    const auto key = RegistryKey::create(Hive::currentUser, u"Software\\Ordered");
    for (const char16_t* name : {u"02", u"Über", u"01"}) {
        EXPECT_TRUE(key.set(name, 1));
        key.create(name);
    }
    // Folds to the same name as Über, so the first entry keeps its place and spelling, and the key
    // "below" is made under the existing one.
    EXPECT_TRUE(key.set(u"ÜBER", 2));
    key.create(u"ÜBER\\below");
    EXPECT_THAT(key.valueNames(), ElementsAre(u"02", u"Über", u"01"));
    EXPECT_THAT(key.subkeys(), ElementsAre(u"02", u"Über", u"01"));
    EXPECT_TRUE(key.deleteValue(u"02"));
    EXPECT_FALSE(key.deleteValue(u"02"));
    EXPECT_THAT(key.valueNames(), ElementsAre(u"Über", u"01"));
}

TEST(Registry, DeletesAKeyWithAllBelowIt) {
    const auto classes = RegistryKey::create(Hive::classesRoot, u"CLSID");
    const auto server = classes.create(u"{1}\\InprocServer32");
    EXPECT_TRUE(server.set(u"", u"server.dll"));
    EXPECT_TRUE(RegistryKey::open(Hive::localMachine, u"software\\classes\\clsid\\{1}"));
    EXPECT_FALSE(classes.deleteTree(u""));
    EXPECT_TRUE(classes.deleteTree(u"{1}"));
    EXPECT_FALSE(classes.open(u"{1}"));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    // What is still open does not bring it back.
    EXPECT_FALSE(server.text(u""));
    // The object still holds the number of a deleted row, so the foreign key refuses both the
    // value and the subkey.
    EXPECT_FALSE(server.set(u"", u"again"));
    EXPECT_FALSE(server.create(u"below"));
    EXPECT_THAT(classes.subkeys(), IsEmpty());
}

class TwoProcesses : public testing::Test {
  protected:
    // An SQLite connection must not be carried over a fork; what is closed here each process opens
    // for itself.
    TwoProcesses() { closeRegistryFiles(); }
};

TEST_F(TwoProcesses, WriteAtOnceAndNothingFinishedIsLostWhenOneIsKilled) {
    constexpr DWORD kValues = 10'000;
    // A shared anonymous mapping is seen by both sides of a fork, so the count outlives the killed
    // process.
    auto* const written = new (mmap(nullptr, sizeof(std::atomic<DWORD>), PROT_READ | PROT_WRITE,
                                    MAP_SHARED | MAP_ANONYMOUS, -1, 0)) std::atomic<DWORD>(0);
    // One character for each number, 0x4E00 to 0x750F for 0 to 9999: distinct, and without upper
    // or lower case.
    const auto name = [](DWORD number) { return std::u16string(1, char16_t(0x4E00 + number)); };
    const auto write = [&](const char16_t* path, std::atomic<DWORD>* count) {
        const auto key = RegistryKey::create(Hive::currentUser, path);
        for (DWORD i = 0; i < kValues; ++i) {
            if (!key.set(name(i), i)) return false;
            // Counts after set() has succeeded, so the count may lag behind the file but never
            // runs ahead of it.
            if (count) *count = i + 1;
        }
        return true;
    };
    OtherProcess killed([&] { return write(u"Software\\Killed", written); });
    OtherProcess finished([&] { return write(u"Software\\Finished", nullptr); });
    ASSERT_TRUE(waitUntil([&] { return *written >= kValues / 2; }));
    killed.kill();
    ASSERT_TRUE(finished.succeeded());

    for (const auto& [path, count] : {std::pair(u"Software\\Killed", written->load()),
                                      std::pair(u"Software\\Finished", kValues)}) {
        const auto key = RegistryKey::open(Hive::currentUser, path);
        for (DWORD i = 0; i < count; ++i) {
            ASSERT_EQ(key.number(name(i)), i) << i;
        }
    }
}

TEST(Registry, SetsADamagedFileAsideAndBeginsAnew) {
    const fs::path file = userDataFolder() / "registry.db";
    RegistryKey::create(Hive::currentUser, u"Software");
    closeRegistryFiles();
    // With this true beginning the last case gets past a look at the header; its damage lies in
    // what follows.
    const std::string beginning = contentOf(file).substr(0, 4096);

    int number = 0;
    // The empty text makes an empty file, which SQLite accepts as a database without tables;
    // prepare() refuses it because the application id does not match.
    for (const std::string& damage : {""s, "not a database"s, std::string(100'000, 'x'),
                                      beginning + std::string(50'000, 'x')}) {
        std::ofstream(file, std::ios::binary) << damage;
        const auto key = RegistryKey::create(Hive::currentUser, u"Software");
        EXPECT_THAT(key.valueNames(), IsEmpty());
        EXPECT_TRUE(key.set(u"new", 1));
        closeRegistryFiles();
        EXPECT_EQ(key.number(u"new"), 1u);
        closeRegistryFiles();
        EXPECT_EQ(contentOf(file.native() + ".damaged-" + std::to_string(++number)), damage);
    }
}

TEST_F(TwoProcesses, ChangeOverTogetherWhenTheFileIsReplaced) {
    const auto key = RegistryKey::create(Hive::currentUser, u"Software\\Held");
    const fs::path file = userDataFolder() / "registry.db";
    // The open connection follows the moved file, so set() first writes there. use() then finds
    // that the name no longer leads to that file, begins a fresh one and runs the work again;
    // there the key's number is unknown and the insert fails.
    fs::rename(file, file.native() + ".moved");
    // The old key is gone with its file; nothing may be written where nobody will look.
    EXPECT_FALSE(key.set(u"name", 1));
    const auto again = RegistryKey::create(Hive::currentUser, u"Software\\Held");
    EXPECT_TRUE(again.set(u"name", 1));
    closeRegistryFiles();
    EXPECT_EQ(again.number(u"name"), 1u);
}

/// Settings of the machine, used by somebody who may only read them.
class SharedMachine : public TwoProcesses {
  protected:
    const fs::path folder_ = std::getenv("SUITE_MACHINE_FOLDER");

    void allow(fs::perms forFolder, fs::perms forFiles) const {
        // The owner needs full rights to the folder to list it and change its files, so its final
        // rights come last.
        fs::permissions(folder_, fs::perms::owner_all);
        for (const auto& file : fs::directory_iterator(folder_)) {
            fs::permissions(file, forFiles);
        }
        fs::permissions(folder_, forFolder);
    }

    bool asReader(const std::function<bool()>& work) const {
        closeRegistryFiles();
        fs::permissions(folder_.parent_path(), fs::perms(0755));
        allow(fs::perms(0555), fs::perms(0444));
        const bool success = OtherProcess([&] {
                                 // Rights mean nothing to the administrator.
                                 constexpr uid_t kNobody = 65534;
                                 // Whoever is not root keeps his identity, as the rights taken
                                 // away bind him already. If root cannot change over, the work
                                 // does not run and the result is false.
                                 return (getuid() != 0 || setuid(kNobody) == 0) && work();
                             }).succeeded();
        allow(fs::perms(0755), fs::perms(0644));
        return success;
    }
};

TEST_F(SharedMachine, IsReadWithoutTheRightToWrite) {
    const auto read = [] {
        // create() succeeds for the reader because the key is found before anything is written.
        const auto key = RegistryKey::create(Hive::localMachine, u"Software\\Shared");
        return key.number(u"value") == 5u && !key.set(u"value", 6) &&
               GetLastError() == ERROR_ACCESS_DENIED;
    };
    const auto key = RegistryKey::create(Hive::localMachine, u"Software\\Shared");
    EXPECT_TRUE(key.set(u"value", 5));
    EXPECT_TRUE(asReader(read));
    // As copied from a medium, without the files that come and go beside it.
    for (const char* ending : {"-wal", "-shm"}) {
        EXPECT_TRUE(fs::remove(folder_ / ("registry.db" + std::string(ending))));
    }
    // With neither file there nor the right to make them, the ordinary opening fails and
    // openExisting() falls back to openUnchanging().
    EXPECT_TRUE(asReader(read));
}

TEST_F(SharedMachine, ReadsAsEmptyWhenThereIsNone) {
    closeRegistryFiles();
    fs::remove(folder_ / "registry.db");
    // The reader cannot open the lock file for writing, so begin() gives him an empty database
    // that takes queries alone: open() finds nothing, and create() fails when it comes to insert.
    EXPECT_TRUE(asReader([] {
        return !RegistryKey::open(Hive::localMachine, u"Software") &&
               GetLastError() == ERROR_FILE_NOT_FOUND &&
               !RegistryKey::create(Hive::localMachine, u"Software") &&
               GetLastError() == ERROR_ACCESS_DENIED;
    }));
}

}  // namespace
}  // namespace tovan
