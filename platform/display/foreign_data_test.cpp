/*
 * Checks the conversion of what comes from outside: a dropped list of addresses into files and
 * other addresses, and Qt's key events into key numbers and text. Both tests work on objects made
 * here, without a display.
 */
#include <gmock/gmock.h>

#include <QMimeData>
#include <QSysInfo>

#include "platform/display/foreign_data.h"
#include "platform/display/keyboard.h"
#include "platform/system/path_list.h"
#include "platform/system/paths.h"
#include "platform/window/keys.h"

namespace tovan::display {
namespace {

using testing::ElementsAre;

// The line with # is skipped. A file address counts as local without a host or with this machine's
// name; one with another host, or without a path, goes to the others. The byte FF is no valid
// UTF-8 and has to survive.
TEST(ForeignData, NamesAnyFileOfTheMachine) {
    QMimeData data;
    data.setData("text/uri-list",
                 "#dropped\r\nfile:///music/%C3%9Cber%20uns.flac\r\nhttps://example.com/a\r\n"
                 "file://" +
                     QSysInfo::machineHostName().toUtf8() +
                     "/old/%FFname\r\nfile://broken\r\nfile://far.example/music/a\r\n");
    const ForeignData read = ForeignData::read(data);
    EXPECT_THAT(read.others, ElementsAre(u"https://example.com/a", u"file://broken",
                                         u"file://far.example/music/a"));
    EXPECT_THAT(fromHostPaths(read.hostPaths),
                ElementsAre(u"C:\\music\\Über uns.flac", fromHostPath("/old/\xFFname")));
}

struct Stroke {
    int key;
    Qt::KeyboardModifiers modifiers;
    // The native scan code, which tells the physical key whatever the layout makes of it.
    std::uint32_t place;
    const char16_t* text;
    // The key number expected, 0 if the key has none.
    int number;
    const char16_t* written;
};

TEST(Keyboard, HasTheSameKeysInEveryLanguage) {
    // For keys that have to be known by Qt's key code alone.
    constexpr std::uint32_t kElsewhere = 200;
    // Place 10 gives '1' for !, & and + alike, while + at place 35 gives VK_OEM_PLUS. Control
    // characters such as \x03 and \x7F are not passed on as text.
    const Stroke kStrokes[] = {
        {Qt::Key_Exclam, Qt::ShiftModifier, 10, u"!", '1', u"!"},
        {Qt::Key_Ampersand, Qt::NoModifier, 10, u"&", '1', u"&"},
        {0x0424, Qt::NoModifier, 38, u"ф", 'A', u"ф"},
        {Qt::Key_Comma, Qt::NoModifier, 58, u",", 0, u","},
        {Qt::Key_Plus, Qt::NoModifier, 35, u"+", VK_OEM_PLUS, u"+"},
        {Qt::Key_Plus, Qt::ShiftModifier, 10, u"+", '1', u"+"},
        {Qt::Key_C, Qt::ControlModifier, 54, u"\x03", 'C', u""},
        {Qt::Key_Delete, Qt::NoModifier, kElsewhere, u"\x7F", VK_DELETE, u""},
        {Qt::Key_4, Qt::KeypadModifier, kElsewhere, u"4", VK_NUMPAD0 + 4, u"4"},
        {Qt::Key_Left, Qt::KeypadModifier, kElsewhere, u"", VK_LEFT, u""},
        {0x1F600, Qt::NoModifier, kElsewhere, u"\U0001F600", 0, u"\U0001F600"},
        {Qt::Key_Dead_Acute, Qt::NoModifier, 48, u"", 0, u""},
    };
    for (const Stroke& stroke : kStrokes) {
        const QKeyEvent event(QEvent::KeyPress, stroke.key, stroke.modifiers, stroke.place, 0, 0,
                              QString::fromUtf16(stroke.text));
        const KeyEvent told = toKeyEvent(event, {});
        EXPECT_EQ(told.key, stroke.number) << stroke.key;
        EXPECT_EQ(told.text, stroke.written) << stroke.key;
    }
}

}  // namespace
}  // namespace tovan::display
