#include "launcher/foundation/win_registry.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "launcher/foundation/errors.h"
#include "platform/system/host_folders.h"
#include "platform/system/registry_file.h"
#include "platform/testing/other_process.h"

namespace tovan::launcher {
namespace {

class Preferences : public testing::Test {
  protected:
    ~Preferences() override {
        EXPECT_TRUE(RegistryKey::create(Hive::currentUser, u"SOFTWARE").deleteTree(u"Test"));
    }

    const WinRegistry key_{Hive::currentUser, u"SOFTWARE\\Test", true};
    std::u16string text_ = u"default";
    DWORD number_ = 7;
};

TEST_F(Preferences, KeepTheirDefaultsWhenNothingCanBeRead) {
    EXPECT_EQ(key_.GetString(u"Name", text_), ERROR_FILE_NOT_FOUND);
    ASSERT_EQ(key_.SetString(u"Name", std::u16string(2049, u'a')), ERROR_SUCCESS);
    EXPECT_EQ(key_.GetString(u"Name", text_), ERROR_MORE_DATA);
    EXPECT_EQ(key_.GetDWORD(u"Name", number_), ERROR_MORE_DATA);
    key_.DeleteValue(u"Name");
    EXPECT_EQ(key_.GetDWORD(u"Name", number_), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(text_, u"default");
    EXPECT_EQ(number_, 7u);

    const std::u16string longest(2048, u'a');
    ASSERT_EQ(key_.SetString(u"Name", longest), ERROR_SUCCESS);
    EXPECT_EQ(key_.GetString(u"Name", text_), ERROR_SUCCESS);
    EXPECT_EQ(text_, longest);
}

TEST_F(Preferences, NeedTheirKey) {
    const WinRegistry below(Hive::currentUser, u"SOFTWARE\\Test\\Below");
    EXPECT_EQ(below.Open(), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(below.SetDWORD(u"Speed", 16), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(below.GetDWORD(u"Speed", number_), ERROR_FILE_NOT_FOUND);
    ASSERT_TRUE(below.Create());
    EXPECT_EQ(below.SetDWORD(u"Speed", 16), ERROR_SUCCESS);
}

TEST_F(Preferences, OfAnotherTypeAreReadButNotReplaced) {
    ASSERT_EQ(key_.SetString(u"Name", u""), ERROR_SUCCESS);
    ASSERT_EQ(key_.SetDWORD(u"Speed", 16), ERROR_SUCCESS);
    EXPECT_THROW(static_cast<void>(key_.SetDWORD(u"Name", 8)), TovanUIErr);
    EXPECT_THROW(static_cast<void>(key_.SetString(u"Speed", u"8")), TovanUIErr);
    key_.GetString(u"Name", text_);
    key_.GetDWORD(u"Speed", number_);
    EXPECT_EQ(text_, u"");
    EXPECT_EQ(number_, 16u);

    const std::byte bytes[] = {std::byte{1}, std::byte{2}, {}, {}};
    ASSERT_TRUE(RegistryKey::open(Hive::currentUser, u"SOFTWARE\\Test")
                    .set(u"Raw", ValueType::binary, bytes));
    EXPECT_EQ(key_.GetDWORD(u"Raw", number_), ERROR_SUCCESS);
    EXPECT_EQ(number_, 0x0201u);
}

TEST(MachineSettings, GoToTheUsersSideWhenTheyCannotBeWritten) {
    namespace fs = std::filesystem;
    const WinRegistry shared(Hive::localMachine, u"SOFTWARE\\Shared", true);
    ASSERT_EQ(shared.SetDWORD(u"kept", 1), ERROR_SUCCESS);
    ASSERT_EQ(shared.SetDWORD(u"changed", 2), ERROR_SUCCESS);
    closeRegistryFiles();
    const fs::path machine = getenv("SUITE_MACHINE_FOLDER");
    fs::permissions(machine.parent_path(), fs::perms(0755));
    fs::permissions(machine, fs::perms(0755));
    fs::permissions(machine / "registry.db", fs::perms(0444));
    fs::remove_all(userDataFolder());
    fs::permissions(userDataFolder().parent_path(), fs::perms::all);
    EXPECT_TRUE(OtherProcess([&] {
                    constexpr uid_t kNobody = 65534;
                    if (getuid() == 0 && setuid(kNobody) != 0) return false;
                    const WinRegistry fresh(Hive::localMachine, u"SOFTWARE\\Fresh", true);
                    DWORD kept = 0, changed = 0;
                    std::u16string text;
                    return !shared.SetDWORD(u"changed", 3) && !fresh.SetString(u"new", u"text") &&
                           !shared.GetDWORD(u"kept", kept) && kept == 1 &&
                           !shared.GetDWORD(u"changed", changed) && changed == 3 &&
                           !fresh.GetString(u"new", text) && text == u"text";
                }).succeeded());
    fs::permissions(machine / "registry.db", fs::perms(0644));
    EXPECT_EQ(RegistryKey::open(Hive::localMachine, u"SOFTWARE\\Shared").number(u"changed"), 2u);
}

}  // namespace
}  // namespace tovan::launcher
