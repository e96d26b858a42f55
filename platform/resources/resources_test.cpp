/*
 * Tests the resource lookups against a real library that lies beside the test program, and the
 * messages of ResourceTexts::read() against short faulty texts. The fixture loads the library anew
 * for each test, and the numbers and texts expected below are those written in it. The last test
 * needs no library and parses its texts directly.
 */
#include "platform/resources/resources.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/resources/resource_text.h"
#include "platform/system/paths.h"
#include "platform/window/keys.h"
#include "platform/window/styles.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class Resources : public testing::Test {
  protected:
    /// Beside the program of the tests.
    static std::filesystem::path file() {
        return std::filesystem::path(toHostPath(GetModuleFileName()))
            .replace_filename("MainrENU.dll");
    }

    Resources() : module_(LoadLibrary(fromHostPath(file().native()))) {}
    ~Resources() { FreeLibrary(module_); }

    const HMODULE module_;
};

TEST_F(Resources, HaveStringsInSeveralModules) {
    EXPECT_EQ(LoadString(module_, 1089), u"About & more");
    EXPECT_EQ(LoadString(module_, 1225), u"First line\nSecond line");
    EXPECT_EQ(LoadString(module_, 1), u"");
    // The library is loaded but not yet added, so the search without a module does not find its
    // string.
    EXPECT_EQ(LoadString(1042), u"");

    // A copy under another name gives a second module with the same strings, so either can answer
    // for 1042.
    const auto other = std::filesystem::temp_directory_path() / "MainrXYZ.dll";
    std::filesystem::copy_file(file(), other);
    const HMODULE second = LoadLibrary(fromHostPath(other.native()));
    // The file may go now: the strings asked for below were read when the library was loaded.
    std::filesystem::remove(other);
    addStringModule(module_);
    addStringModule(second);
    FreeLibrary(module_);
    // The first module is still in the list but no longer loaded, so the search has to pass over
    // it and reach the second.
    EXPECT_EQ(LoadString(1042), u"%1 left");
    removeStringModule(second);
    // Now just the unloaded module is left in the list.
    EXPECT_EQ(LoadString(1042), u"");
    // The list is shared by the whole process, so what a test adds it must take out again.
    removeStringModule(module_);
    FreeLibrary(second);
}

TEST_F(Resources, HaveMenusWithTheirKeys) {
    const MenuTemplate* menu = findMenu(module_, 4);
    ASSERT_TRUE(menu);
    // The ASSERT forms end the test here, before a null pointer or a missing item would be used.
    ASSERT_EQ(menu->size(), 1u);
    EXPECT_EQ(menu->front().text, u"&File");
    const MenuTemplate& file = menu->front().items;
    ASSERT_EQ(file.size(), 3u);
    // The file names the keys in an attribute; the tab and "Ctrl+S" are appended by the reader.
    EXPECT_EQ(file[0].text, u"&Save\tCtrl+S");
    EXPECT_TRUE(file[0].grayed);
    EXPECT_EQ(file[1].kind, MenuItemTemplate::Kind::separator);
    EXPECT_EQ(file[2].kind, MenuItemTemplate::Kind::popup);
    EXPECT_EQ(file[2].id, 1011u);

    const AcceleratorTable* keys = findAccelerators(module_, 4);
    ASSERT_TRUE(keys);
    // ElementsAre checks number and order too, so the keys must come in the order of the text. The
    // code of the S key equals the letter.
    EXPECT_THAT(*keys, ElementsAre(Accelerator{.key = 'S', .ctrl = true, .command = 1005},
                                   Accelerator{.key = VK_F1, .shift = true, .command = 1020}));
    EXPECT_FALSE(findMenu(module_, 5));
}

TEST_F(Resources, HaveDialogsWithAnyControl) {
    const DialogTemplate* dialog = findDialog(module_, 1222);
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->title, u"Question");
    EXPECT_EQ(dialog->size, (SIZE{200, 70}));
    ASSERT_EQ(dialog->controls.size(), 3u);
    const ControlTemplate& list = dialog->controls[1];
    EXPECT_EQ(list.className, u"COMBOBOX");
    // Edges, not sizes: the list is 80 units wide (87 - 7) and 60 high (94 - 34).
    EXPECT_EQ(list.place, (RECT{7, 34, 87, 94}));
    EXPECT_THAT(list.entries, ElementsAre(u"Tracks", u"Discs"));
    // Only these bits are compared, as the kind of control brings others with it, such as
    // WS_VSCROLL.
    EXPECT_EQ(list.style & (CBS_SORT | CBS_DROPDOWNLIST | WS_GROUP),
              CBS_SORT | CBS_DROPDOWNLIST | WS_GROUP);
    const ControlTemplate& yes = dialog->controls[2];
    EXPECT_EQ(yes.className, u"TovanPushButton");
    EXPECT_EQ(yes.text, u"&Yes");
    // Here the whole style is compared, so a bit added by mistake would show.
    EXPECT_EQ(yes.style, WS_CHILD | WS_VISIBLE | WS_TABSTOP);
}

TEST_F(Resources, HavePictures) {
    EXPECT_THAT(findIcon(module_, 4), Not(IsEmpty()));
    EXPECT_THAT(findIcon(module_, 5), IsEmpty());
    EXPECT_THAT(findBitmap(module_, 4), IsEmpty());
}

TEST_F(Resources, OfADamagedLibraryAreRefused) {
    std::ifstream whole(file(), std::ios::binary);
    std::string content{std::istreambuf_iterator<char>(whole), {}};
    const auto damaged = std::filesystem::path(std::getenv("HOME")) / "damaged.dll";
    // The directory of a zip archive is at its end, so the first half alone cannot be opened. The
    // temporary stream closes at the end of this statement, which puts the content on disk before
    // the library is loaded.
    std::ofstream(damaged, std::ios::binary) << content.substr(0, content.size() / 2);
    EXPECT_FALSE(LoadLibrary(fromHostPath(damaged.native())));
    EXPECT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT);
}

// Each complaint is only a part of the message, enough to show that the place and the offending
// word are named.
TEST(ResourceTexts, TellTheirAuthorWhatIsWrong) {
    const struct {
        std::string_view text;
        const char* complaint;
    } cases[] = {
        {"<a>\n<string id='1'>", "line 2"},
        {"<a><string id='one'>1</string></a>", "string one: id=\"one\""},
        {"<a><string id='1'/><string id='1'/></a>", "string 1: it is there twice"},
        {"<a><menu id='4'><item id='1' keys='Ctrl+Foo'/></menu></a>", "\"Foo\""},
        {"<a><dialog id='9' width='1' height='1'><lable/></dialog></a>", "dialog 9: \"lable\""},
        {"<a><dialog id='9' width='1' height='1' titel='?'/></a>", "\"titel\""},
    };
    for (const auto& [text, complaint] : cases) {
        try {
            // A new ResourceTexts for each case keeps the numbers of one from counting as
            // duplicates in the next.
            ResourceTexts().read(std::as_bytes(std::span(text)));
            // Reached only when a faulty text was accepted.
            ADD_FAILURE() << text;
        } catch (const ResourceError& error) {
            EXPECT_THAT(error.what(), HasSubstr(complaint));
        }
    }
}

}  // namespace
}  // namespace tovan
