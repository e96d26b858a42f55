/*
 * Runs small VBScript programs and compares what they say with what is expected. Each row pairs a
 * script with its output: the values given to Say, joined by spaces, then "error", the number and
 * the line, counted from 1, if the script fails. Say writes True as -1 and False as 0, which is
 * why so many rows hold these two. The fixture sets the locale before each test, since dates,
 * numbers and month names in the output depend on it.
 */
#include "platform/base/locale.h"
#include "platform/script/testing/test_script.h"

namespace tovan {
namespace {

class Functions : public testing::Test {
  protected:
    // The expected texts are in American style, such as "2/28/2024" and "1,234.57", so a test run
    // under another locale would fail.
    Functions() { setUserLocale("en_US"); }
    ~Functions() override { setUserLocale(""); }
};

// In Eval an = compares, so Eval("x = 2") gives -1 and leaves x alone. Within a Sub, Execute makes
// names local to the call and ExecuteGlobal makes them global: after S, b and F remain while a is
// empty and Own is unknown. An error in executed text counts at the line of the Execute, here 3,
// but one in a Sub that such text defined counts at the line within that text, here 1. A text that
// does not parse runs no part of itself, so "Say 1" stays silent.
TEST_F(Functions, RunCodeInTexts) {
    expectAll({
        {"x = 1\nExecute \"x = x + 1: Dim y: y = 5\"\nSay x, y, Eval(\"x = 2\"), Eval(\"x + y * "
         "2\")",
         "2 5 -1 12"},
        {"Sub S: Execute \"a = 1: Function Own: Own = 7: End Function\": ExecuteGlobal \"b = 2: "
         "Function F(x): F = x * 2: End Function\": Say a, Own: End Sub\nS\nSay b, F(4), "
         "IsEmpty(a)\n"
         "Own",
         "1 7 2 8 -1 error 35 in 4"},
        {"Set f = GetRef(\"Twice\"): Say f(4), f(5) + 1\nFunction Twice(x): Twice = x * 2: End "
         "Function\nSet g = GetRef(\"gone\")",
         "8 11 error 35 in 3"},
        {"Say 1\n\nExecute \"Say 2\" & vbLf & \"x = 1 / 0\"", "1 2 error 11 in 3"},
        {"ExecuteGlobal \"Sub S: x = 1 / 0: End Sub\"\nSay 1\nS", "1 error 11 in 1"},
        {"On Error Resume Next\nExecute \"Say 1: If\"\nSay Err", "1002"},
        {"Execute \"Function F: ExecuteGlobal \"\"Function F: F = 2: End Function\"\": F = 1: End "
         "Function\": Say F, F",
         "1 2"},
    });
}

// "$9" stays as it is because the pattern has only three groups, and "$$" gives one "$". In the
// row with "é33", && in a class is just two characters, and é is no word character, so it stays
// unmarked. In the row with "Ö", six characters follow "Ab" and give six x, so a character of two
// UTF-16 units is one match. An empty pattern matches at each place, the end included: "ab"
// becomes "-a-b-".
TEST_F(Functions, SearchWithRegularExpressions) {
    const std::string begin = "Set r = New RegExp: r.Global = True: ";
    expectAll({
        {begin + R"(r.Pattern = "(\w+)@(\w+)(\.com)?": Set all = r.Execute("to ab@cd, x@y.com")
Say all.Count, all(0), all(1).FirstIndex, all(1).Length, all(1).SubMatches(0), all.Item(0).SubMatches(2) = ""
For Each m In all: Say m.Value: Next
Say r.Replace("ab@cd", "$2-$1$$$9"), r.Test("@"))",
         "2 ab@cd 10 7 x -1 ab@cd x@y.com cd-ab$$9 0"},
        {begin + R"(r.Pattern = "^b.$": Say r.Test("a" & vbLf & "bc" & vbLf): r.Multiline = True
Say r.Replace("bc" & vbLf & "bd", "x") = "x" & vbLf & "x": r.Global = False: r.IgnoreCase = True
Say r.Replace("BC" & vbLf & "bd", "x") = "x" & vbLf & "bd")",
         "0 -1 -1"},
        {begin +
             R"(r.Pattern = "\bd\b|[^\W\d_&&]+|\x41{2}?|[\]\-a-c]|(.)\1": Say r.Replace("d AA é33 ]", "<$&>"))",
         "<d> <AA> é<33> <]>"},
        {begin + "r.IgnoreCase = True: r.Pattern = \"[^ab]|[ä-ö]|[\\W😀]\": "
                 "Say r.Replace(\"AbcK Ö😀é\", \"x\")",
         "Abxxxxxx"},
        {begin + "Say r.Test(\"a\"), r.Replace(\"ab\", \"-\")", "-1 -a-b-"},
        {begin + "r.Pattern = \"a**\": r.Test \"a\"", "error 5018 in 1"},
        {begin + "r.Pattern = \"[b-a]\": r.Test \"a\"", "error 5021 in 1"},
        {begin + "r.Pattern = \"[a\": r.Test \"a\"", "error 5019 in 1"},
        {begin + "r.Pattern = \"(a\": r.Test \"a\"", "error 5020 in 1"},
        {begin + "r.Pattern = \"(?<=a)b\": r.Test \"a\"", "error 5018 in 1"},
    });
}

// The locale decides the order of day and month: "2/3/2024" is 2 March after SetLocale "de-de".
// "13/2/2024" is read day first even in American style, as there is no month 13. With vbMonday and
// vbFirstFourDays, 12/31/2024 is already in week 1 of the next year, and 1/1/2021 is still in week
// 53 of the last.
TEST_F(Functions, ReadDates) {
    expectAll({
        {"Sub D(text): Say Year(text) & \"-\" & Month(text) & \"-\" & Day(text): End Sub\n"
         "D \"2/28/2024\": D \"2024-02-28\": D \"28.2.24\": D \"28 Feb 2024\": D \"February 28, "
         "1999\": D \"13/2/2024\": D #2/3/2024#: D \"Feb 2024\"\nSetLocale \"de-de\": D "
         "\"2/3/2024\": D \"3. März 2024\"",
         "2024-2-28 2024-2-28 2024-2-28 2024-2-28 1999-2-28 2024-2-13 2024-2-3 2024-2-1 2024-3-2 "
         "2024-3-3"},
        {"t = CDate(\"2/28/2024 2:05 PM\"): Say Hour(t), Minute(t), TimeValue(t), DateValue(t), "
         "Hour(\"14:30:05\"), Second(\"14:30:05\"), Hour(\"12 am\")",
         "14 5 2:05:00 PM 2/28/2024 14 5 0"},
        {"For Each t In Array(\"2/30/2024\", \"13/13/2024\", \"25:00\", \"\", \"disc\", \"1/2/\", "
         "\"Feb\", \"2:05 PM\", #1/1/2024#, 5)\nSay CStr(IsDate(t))\nNext\nx = CDate(\"disc\")",
         "False False False False False False False True True False error 13 in 4"},
        {"Say DatePart(\"ww\", #12/31/2024#), DatePart(\"ww\", #12/31/2024#, vbMonday, "
         "vbFirstFourDays), DatePart(\"ww\", #1/1/2021#, vbMonday, vbFirstFourDays), "
         "DatePart(\"q\", #5/1/2024#), DatePart(\"y\", #3/1/2024#), Weekday(#1/1/2024#, vbMonday), "
         "DateDiff(\"ww\", #1/6/2024#, #1/7/2024#), DateDiff(\"ww\", #1/6/2024#, #1/7/2024#, "
         "vbMonday)",
         "53 1 53 2 61 1 1 0"},
    });
}

// SetLocale returns the locale that was in force before, so the third row says 1033 first, and
// SetLocale(0) goes back to the user's own. The locale also sets the first day of the week:
// WeekdayName(1) is Sunday here but Montag under 1031. FormatNumber(2.5, 0) gives 3, so halves are
// rounded away from zero.
TEST_F(Functions, WriteAsPeopleOfACountryDo) {
    expectAll({
        {"Say GetLocale, FormatNumber(1234.567), FormatNumber(-.5, 1, vbFalse, vbTrue), "
         "FormatNumber(1234, 0, , , vbFalse), FormatCurrency(-1234.5), FormatPercent(.125, 1), "
         "FormatNumber(2.5, 0)",
         "1033 1,234.57 (.5) 1234 ($1,234.50) 12.5% 3"},
        {"d = #2/28/2024 14:05:09#\nSay d, FormatDateTime(d, vbLongDate), FormatDateTime(d, "
         "vbShortDate), FormatDateTime(d, vbLongTime), FormatDateTime(d, vbShortTime), "
         "MonthName(3), MonthName(3, True), WeekdayName(1), WeekdayName(1, True, vbMonday)",
         "2/28/2024 2:05:09 PM Wednesday, February 28, 2024 2/28/2024 2:05:09 PM 14:05 March Mar "
         "Sunday Mon"},
        {"Say SetLocale(1031), GetLocale, FormatNumber(1234.567), CStr(#2/28/2024#), MonthName(3), "
         "WeekdayName(1), SetLocale(0), GetLocale: SetLocale \"nowhere\"",
         "1033 1031 1.234,57 28.02.2024 März Montag 1031 1033 error 447 in 1"},
    });
}

// "ab" is the four bytes 97, 0, 98, 0, so "b" begins at byte 3. A single byte is half a character:
// Len gives 0 for it and LenB gives 1.
TEST_F(Functions, TakeTextsByByte) {
    expectAll({
        {"s = \"ab\": Say LenB(s), AscB(s), LeftB(s, 2), MidB(s, 3), RightB(s, 2), InStrB(s, "
         "\"b\"), "
         "Len(ChrB(65)), LenB(ChrB(65)), ChrB(65) & ChrB(0), AscB(MidB(s, 3, 1)), ChrB(1) = "
         "ChrB(2)",
         "4 97 a b b 3 0 1 A 98 0"},
    });
}

// RGB takes 300 as 255: 1 + 2 * 256 + 255 * 65536 = 16712193. &HFFFF is read as a 16-bit number,
// hence -1, while a closing & makes it 65535.
TEST_F(Functions, AreThereForTheRest) {
    expectAll({
        {"Say Escape(\"a b\xE2\x82\xAC\"), Unescape(\"a%20b%u20AC%-1\"), RGB(1, 2, 300), "
         "CCur(1.23456), &HFFFF, &HFFFF&, Rnd(-1) = Rnd(-1), Rnd(0) = Rnd(0), vbRed",
         "a%20b%u20AC a b\xE2\x82\xAC%-1 16712193 1.2346 -1 65535 -1 -1 255"},
        {"On Error Resume Next\nErr.Raise 11, , \"why\": Say Err.Description: Err.Raise 11\nSay "
         "Err.Description, Err.Source\n[my if] = 4: [if] = 2: Say [my if] + [if]: Stop",
         "why Division by zero VBScript 6"},
        {"Say Split(\"a,b,c\", \",\", , 1)(2), InStrRev(\"abab\", \"B\", , 1)", "c 4"},
    });
}

}  // namespace
}  // namespace tovan
