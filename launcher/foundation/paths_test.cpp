/*
 * Checks the path functions with literal texts, mostly as tables of a path and its expected result
 * that expectAll() runs through one function. Only the track numbers need more than text: they
 * depend on the drive type, so that test attaches a CD volume and detaches it again. Several cases
 * pin down odd results that callers may count on, such as paths that come back whole.
 */
#include "launcher/foundation/paths.h"

#include <gmock/gmock.h>

#include "platform/base/com_error.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {
namespace {

struct Case {
    std::u16string_view path;
    std::u16string_view result;
};

// It takes a plain function pointer, so a lambda given to it must capture nothing, and a function
// with further parameters needs one around it.
void expectAll(std::u16string (*function)(std::u16string_view), std::initializer_list<Case> cases) {
    for (const auto& [path, result] : cases) {
        EXPECT_EQ(function(path), result) << "case " << &path - &cases.begin()->path;
    }
}

TEST(Paths, AreJoined) {
    EXPECT_EQ(CombinePath(u"C:\\a", u"b"), u"C:\\a\\b");
    // Both sides bring a backslash here, and just one may remain.
    EXPECT_EQ(CombinePath(u"C:\\a\\", u"\\b"), u"C:\\a\\b");
    EXPECT_EQ(CombinePath(u"", u"b"), u"b");
}

TEST(Paths, AreTakenApart) {
    expectAll(GetParentFolder, {{u"C:\\a\\b.txt", u"C:\\a\\"},
                                {u"C:\\a\\b\\", u"C:\\a\\"},
                                {u"C:\\", u"C:"},
                                {u"\\", u""},
                                {u"name", u"name"}});
    expectAll(GetPathRoot, {{u"C:\\x", u"C:\\"},
                            {u"\\\\srv\\share\\x", u"\\\\srv\\share"},
                            {u"\\\\srv\\share", u"\\\\srv\\share"},
                            {u"\\\\srv", u""},
                            {u"name", u""}});
    expectAll(
        GetFileNameFromPath,
        {{u"C:/a/b.mp3", u"b.mp3"}, {u"C:\\a\\", u"C:\\a\\"}, {u"\\a", u"\\a"}, {u"a", u"a"}});
    expectAll(
        GetFileExtension,
        {{u"C:\\v1.0\\readme", u""}, {u"C:\\a.b.c", u"c"}, {u"C:\\.profile", u""}, {u"", u""}});
    EXPECT_EQ(ChangeFileExtension(u"C:\\a.qvj", u"zembo"), u"C:\\a.zembo");
    // The last dot is the one in the folder's name, so everything from ".0" on is replaced.
    EXPECT_EQ(ChangeFileExtension(u"C:\\v1.0\\readme", u"txt"), u"C:\\v1.txt");
    EXPECT_EQ(ChangeFileExtension(u"readme", u"txt"), u"readme.txt");
    // Forbidden characters go without a replacement while blanks stay, hence the blank at the end
    // of the result.
    EXPECT_EQ(MakeValidFileName(u"AC/DC: \"Who\\Made|Who?\" <*>"), u"ACDC WhoMadeWho ");
}

TEST(Paths, OfMusicAreRecognised) {
    EXPECT_TRUE(IsPlaylistFile(u"C:\\a.m3U"));
    EXPECT_FALSE(IsPlaylistFile(u"C:\\m3u"));
    expectAll(StripFilePrefix, {{u"id 7 file::C:\\x.mp3", u"C:\\x.mp3"}, {u"C:\\x", u"C:\\x"}});

    const char16_t letter = attachVolume({.type = DRIVE_CDROM});
    const std::u16string disc = std::u16string(1, letter) + u":\\";
    EXPECT_EQ(GetCdTrackNumber(disc + u"Track12.CDA"), 12);
    // The name has nothing behind its fifth character, so the number is read from an empty text:
    // 0, not -1, as this still is a .cda file on a disc.
    EXPECT_EQ(GetCdTrackNumber(disc + u"a.cda"), 0);
    EXPECT_EQ(GetCdTrackNumber(disc + u"Track12.wav"), -1);
    detachVolume(letter);
    // The name is that of a track, but the drive is no CD drive, and that alone turns the answer
    // into -1.
    EXPECT_EQ(GetCdTrackNumber(u"C:\\Track12.cda"), -1);
    EXPECT_EQ(GetCdTrackNumber(u"WMPCD://0/5"), 5);
}

TEST(Paths, AreFoundInTextAndShortened) {
    EXPECT_EQ(ExtractPathFromText(u"Copying C:\\my a\\the song.mp3 to disc"),
              u"C:\\my a\\the song.mp3");
    EXPECT_EQ(ExtractPathFromText(u"In C:\\my a\\b now"), u"C:\\my a\\b");
    EXPECT_EQ(ExtractPathFromText(u"D:\\a.b"), u"D:\\a.b");
    EXPECT_EQ(ExtractPathFromText(u"no path"), u"");

    // The result of the first case is the input of the second, as when a caller shortens step by
    // step; the last three have no folder left to hide.
    expectAll(AbbreviatePathOnce, {{u"C:\\a\\b\\c\\f.txt", u"C:\\a\\b\\...\\f.txt"},
                                   {u"C:\\a\\b\\...\\f.txt", u"C:\\a\\...\\f.txt"},
                                   {u"C:\\...\\f.txt", u"C:\\...\\f.txt"},
                                   {u"C:\\f.txt", u"C:\\f.txt"},
                                   {u"f.txt", u"f.txt"}});
}

TEST(Paths, LoseTheirStepsUpwards) {
    // The third case climbs higher than there are folders and stops at the drive. In the last,
    // "etc." merely ends in a dot and must go as a folder, not be taken for ".".
    expectAll([](std::u16string_view name) { return CombinePathA(u"C:\\a\\b", name); },
              {{u"..\\c", u"C:\\a\\c"},
               {u".\\..\\c", u"C:\\a\\c"},
               {u"..\\..\\..\\x", u"C:\\x"},
               {u"etc.\\..\\c", u"C:\\a\\b\\c"}});
    EXPECT_EQ(CombinePathA(u"..", u"..\\x"), u"..\\..\\x");
    EXPECT_EQ(CombinePathA(u"\\", u"..\\x"), u"\\..\\x");
}

TEST(Paths, AreCutOutOfLongerTexts) {
    EXPECT_EQ(GetFileNamePart(u"C:\\dir\\name.txt", 3), u"nam");
    // The length limits only a name that follows a backslash.
    EXPECT_EQ(GetFileNamePart(u"name.txt", 3), u"name.txt");
    expectAll(StripCommandArguments, {{u"C:\\my a\\b.exe /x y", u"C:\\my a\\b.exe"},
                                      {u"C:\\my a\\b.exe", u"C:\\my a\\b.exe"}});
    EXPECT_THROW(StripCommandArguments(u"b /x"), _com_error);

    std::vector<std::u16string> tokens;
    // The token is stored before the position is tested, so the empty text of the final call is in
    // the list too.
    for (int position = 0; position != -1;) {
        tokens.push_back(GetNextToken(u";;wav; mp3", u"; ", position));
    }
    EXPECT_THAT(tokens, testing::ElementsAre(u"wav", u"mp3", u""));
}

}  // namespace
}  // namespace tovan::launcher
