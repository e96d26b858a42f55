#include <gmock/gmock.h>

#include "launcher/controls/lists/color_sets_combo_box.h"
#include "launcher/controls/lists/image_list_box.h"
#include "launcher/controls/lists/recent_combo_box.h"
#include "launcher/testing/control_scene.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/list_box.h"
#include "platform/controls/tree_view.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

ControlScene reflecting(const std::string& control) {
    return ControlScene("<workspace width='300' height='200'><" + control +
                        " id='it' width='150' height='120'/></workspace>");
}

std::vector<std::u16string> entriesOf(const ComboBox& box) {
    std::vector<std::u16string> entries;
    for (int i = 0; i < box.count(); ++i) entries.push_back(*box.text(i));
    return entries;
}

TEST(RecentComboBox, KeepsTheLatestEntriesFirst) {
    const RegistryKey stored = RegistryKey::create(Hive::currentUser, u"SOFTWARE\\RecentTest");
    ASSERT_TRUE(stored.set(u"1", u"Music") && stored.set(u"2", u"Mu") && stored.set(u"3", u"Old"));
    auto scene = reflecting("comboBoxMRU mruSize='2'");
    auto& recent = scene.get<CComboBoxMRU>();
    const ComboBox box(recent.hwnd());
    recent.setFixedEntries({u"Music folder"});
    recent.keepIn(Hive::currentUser, u"SOFTWARE\\RecentTest");
    EXPECT_THAT(entriesOf(box), ElementsAre(u"Music folder", u"Music", u"Mu"));

    box.select(1);
    SetFocus(box);
    scene.desktop.tap(VK_DOWN);
    EXPECT_THAT(entriesOf(box), ElementsAre(u"Music folder", u"Mu", u"Music"));
    EXPECT_EQ(box.selected(), 1);

    EXPECT_EQ(recent.AddEntry(u"M"), 1);
    EXPECT_EQ(box.text(box.selected()), u"Mu");
    EXPECT_EQ(stored.text(u"1"), u"M");
    // What a longer list has kept there stays, but nothing is shown twice.
    EXPECT_EQ(stored.text(u"3"), u"Old");
    ASSERT_TRUE(stored.set(u"2", u"M"));
    recent.keepIn(Hive::currentUser, u"SOFTWARE\\RecentTest");
    EXPECT_THAT(entriesOf(box), ElementsAre(u"Music folder", u"M", u"Old"));
    EXPECT_TRUE(RegistryKey::create(Hive::currentUser, u"SOFTWARE").deleteTree(u"RecentTest"));
}

TEST(ColorSetsComboBox, KeepsEachSetWithItsItem) {
    auto scene = reflecting("comboBoxColorSets");
    auto& sets = scene.get<CComboBoxColorSets>();
    const ComboBox box(sets.hwnd());
    sets.addColorSet(u"Sea", {{{kBlue}, {kBlue}, {kGreen}}});
    EXPECT_EQ(sets.addColorSet(u"Fire", {{{kRed}, {kRed}, {kRed}}}), 0);
    EXPECT_EQ(sets.GetColor(0, 0).value().color, kRed);
    box.deleteString(0);
    EXPECT_FALSE(sets.GetColor(1, 0));
    EXPECT_FALSE(sets.GetColor(0, 3));
    box.select(0);
    const RECT field = box.fieldRect();
    EXPECT_EQ(scene.colorAt(box, {field.right - 8, (field.top + field.bottom) / 2}), kGreen);
}

TEST(ColorSetsComboBox, LaysColoursOverAChequerBoard) {
    MemoryDC dc(Bitmap::create({5, 5}));
    DrawChequerSwatch(dc, {0, 0, 5, 5}, 2, {kRed, 50});
    EXPECT_EQ(dc.GetPixel({4, 4}), RGB(255, 127, 127));
    EXPECT_EQ(dc.GetPixel({2, 0}), RGB(223, 96, 96));
}

TEST(ImageListBox, FramesTheChosenPicture) {
    auto scene = reflecting("ListBoxCtrl style='0x10' itemHeight='40'");
    const Bitmap picture = Bitmap::create({10, 10});
    MemoryDC(picture).FillRect({0, 0, 10, 10}, kBlue);
    for (const auto caption : {u"One", u"Two"}) scene.get<TovanListBox>().addItem(picture, caption);
    const ListBox list(scene.frame[u"it"]);
    list.select(1);
    const RECT cell = list.itemRect(1);
    EXPECT_EQ(cell.height(), 40);
    EXPECT_EQ(scene.colorAt(list, {(cell.left + cell.right) / 2, cell.top + 8}), kBlue);
    EXPECT_EQ(scene.colorAt(list, cell.origin() + POINT{3, 20}), kRed);
    EXPECT_NE(scene.colorAt(list, cell.origin() + POINT{3, -20}), kRed);
}

TEST(Tree, TakesItsLookFromTheSkin) {
    auto scene = reflecting(
        "tree itemBkgn='red' bkgndColor='green' image_0='blueSquare' itemHeight='30' lines='1' "
        "hotFont='none'");
    const TreeView tree(scene.frame[u"it"]);
    const RECT row = tree.itemRect(tree.insertItem(TVI_ROOT, {u"Music"}));
    EXPECT_EQ(row.height(), 30);
    EXPECT_EQ(GetWindowStyle(tree) & (TVS_HASLINES | TVS_HASBUTTONS | TVS_TRACKSELECT),
              TVS_HASLINES | TVS_TRACKSELECT);
    EXPECT_EQ(scene.colorAt(tree, {75, 100}), kGreen);
    std::vector<COLORREF> across;
    for (LONG x = 0; x < 50; x += 4) across.push_back(scene.colorAt(tree, {x, row.top + 15}));
    EXPECT_THAT(across, testing::Contains(kBlue));
}

}  // namespace
}  // namespace tovan::launcher
