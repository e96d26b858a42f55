/*
 * Runs short scripts in the engine and compares what they say, joined by blanks, with the expected
 * words. An error that ends a script comes last, with its number and line, as in "error 11 in 6".
 * Most tests hand expectAll a table of scripts and results. The last three use Script directly:
 * one changes the user's locale and sets it back, one interrupts endless scripts from a second
 * thread, and one runs 2000 damaged copies of a long script.
 */
#include <thread>

#include "platform/base/locale.h"
#include "platform/script/testing/test_script.h"
#include "platform/testing/mutation.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

// The usual 20,000 copies make a text that nests far deeper than the parser accepts.
std::string repeated(const std::string& text, int times = 20'000) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

// Say writes True as -1, while CStr gives the word. Power binds tighter than the minus sign, so -2
// ^ 2 is -4, and + binds tighter than &, so 1 & 2 + 3 is 15. Halves go to the even digit:
// CLng(2.5) is 2 and Round(2.125, 2) is 2.12. Int goes down to -2 where Fix goes towards 0 and
// gives -1.
TEST(Script, Reckons) {
    // "10" < "9" compares characters and is true, while "10" < 9 compares numbers and is false. In
    // the last row, 30 February 2024 is 1 March, and 25 hours more make it 1 o'clock on Saturday,
    // 2 March. A month after 31 January is cut to 29 February.
    expectAll({
        {R"(Say 1 + 2 * 3, (1 + 2) * 3, 7 \ 2, -7 Mod 4, 8 / 2, -2 ^ 2, 10 - 3 - 2, 2 * -3, &HFF)",
         "7 9 3 -3 4 -4 5 -6 255"},
        {R"(Say 1 / 2 + .25, 2147483647 + 1, 1e20, 1 / 3, 2 ^ -1, CLng(2.5), CLng("3.5"), Int(-1.5), Fix(-1.5), Round(2.125, 2))",
         "0.75 2147483648 1E+20 0.333333333333333 0.5 2 4 -2 -1 2.12"},
        {R"(Say "1" + "2", "1" + 2, 1 & 2 + 3, "a""b" & Empty & True)", R"(12 3 15 a"bTrue)"},
        {R"(Say CStr(Not 1 = 2 And "a" < "b"), 6 And 3, Not 0, CStr(True Xor True Or True))",
         "True 2 -1 False"},
        {R"(Say x = 0, x = "", "10" < "9", "10" < 9, "a" = 1, "a" = "A", IsEmpty(x))",
         "-1 -1 -1 0 0 0 -1"},
        {R"(s = "Disc one": Say Len(s), Left(s, 2), Right(s, 3), Mid(s, 6), Mid(s, 2, 2), Right(s, 99))",
         "8 Di one one is Disc one"},
        {R"(Say InStr("abab", "b"), InStr(3, "abab", "b"), InStr(1, "aB", "b", 1), InStr("a", "c"))",
         "2 4 2 0"},
        {R"(Say Replace("a.b.", ".", ".."), Trim("  a ") & UCase("b") & LCase("C") & Chr(34), CLng("12") + 1)",
         "a..b.. aBc\" 13"},
        {R"(Say InStrRev("abab", "b"), StrComp("a", "A", 1), Asc("a") & Space(1) & String(2, "-"), Hex(255) & Oct(8), Join(Split("a,b,c", ",", 2), "|"))",
         "4 0 97 -- FF10 a|b,c"},
        {R"(Say IsNull(Null + 1), Null & "a", IsNumeric("1.5"), TypeName(1.5), TypeName(Nothing), vbTab = Chr(9))",
         "-1 a -1 Double Nothing -1"},
        {R"(d = DateSerial(2024, 2, 30) + TimeSerial(25, 0, 0): Say Month(d), Day(d), Hour(d), Weekday(d), Day(DateAdd("m", 1, DateSerial(2024, 1, 31))), DateDiff("h", d, d + 1))",
         "3 2 1 7 29 24"},
    });
}

// Assigning an array copies it, so c(0) = 9 leaves a(0) at 1. An element passed to a procedure is
// the caller's own cell, so S a(1) changes it to 2. ReDim without Preserve starts again with Empty
// elements.
TEST(Script, KeepsArraysAndGoesThroughThem) {
    expectAll({
        {"Dim a(2), b(): a(0) = 1: a(2) = a(0) + 1: c = a: c(0) = 9\nReDim b(1, 1): b(1, 0) = 7\n"
         "Say a(0), a(2), c(0), UBound(a), UBound(b, 2), b(1, 0)",
         "1 2 9 2 1 7"},
        {"ReDim a(1): a(1) = 5: ReDim Preserve a(3): Say a(1), UBound(a): ReDim a(1): Say a(1) = "
         "Empty",
         "5 3 -1"},
        {"For Each x In Array(1, \"b\", 3)\nIf x = 3 Then Exit For\nSay x\nNext", "1 b"},
        {"Sub S(x): x = 2: End Sub\nDim a(1): S a(1): Say a(1): a(2) = 1", "2 error 9 in 2"},
        {"Dim a(1): a(0) = Array(4, 5): Say a(0)(1)", "5"},
    });
}

// Property Let doubles its value, so Count = 4 stores 8, and d("x") calls the default function,
// which gives "x", "b" and 8. The second script ends a chain of 100,000 objects that each hold the
// one before, which one nested call for each link would not survive.
TEST(Script, MakesObjectsOfItsOwnClasses) {
    expectAll({
        {R"(Class Disc
  Public Title, Tracks(2)
  Private mCount
  Private Sub Class_Initialize(): mCount = 1: End Sub
  Public Property Get Count: Count = mCount: End Property
  Public Property Let Count(ByVal n): mCount = n * 2: End Property
  Public Default Function Name(prefix): Name = prefix & Title & Me.Count: End Function
End Class
Set d = New Disc: d.Title = "a": Say d.Count: d.Count = 4: d.Tracks(1) = 7
With d
  .Title = "b"
  Say .Title, .Tracks(1), d("x")
End With
Set e = d: Set e.Tracks(2) = d: Say e Is d, d Is Nothing, TypeName(d) = "disc"
Set d = Nothing: d.Title = 1)",
         "1 b 7 xb8 -1 0 -1 error 91 in 15"},
        {"Class Link: Public Other: End Class\nSet last = Nothing\nFor i = 1 To 100000: Set n = "
         "New "
         "Link: Set n.Other = last: Set last = n: Next: Say i",
         "100001"},
    });
}

TEST(Script, TellsObjectsThatTheyEnd) {
    const std::string item =
        "Class Item\nPublic Name, Other\nPrivate Sub Class_Terminate: Say \"end\" & Name: End "
        "Sub\nEnd Class\nFunction Make(n): Set Make = New Item: Make.Name = n: End Function\n";
    // An object ends with its last reference: in the first script b still holds item 1 until it
    // gets item 3. In the third, item 2 refers to itself and is not told of its end, and neither
    // is item 4, which is still alive when the error stops the script. In the last, each end makes
    // and drops another object, 5000 times over, without error 28.
    expectAll({
        {item + "Set a = Make(1): Set b = a: Set a = Nothing: Say 2: Set b = Make(3): Say 4",
         "2 end1 4 end3"},
        {item + "Sub S: Dim a: Set a = Make(1): Set a.Other = Make(2): End Sub: S: Say 3",
         "end1 end2 3"},
        {item + "Say Make(1).Name: Set a = Make(2): Set a.Other = a: a = 0: Say 3: Set b = "
                "Make(4): x = 1 / 0",
         "1 end1 3 error 11 in 6"},
        {"Class C: Sub Class_Terminate: Set saved = Me: x = 1 / 0: End Sub: End Class\nDim "
         "saved\nSet a = New C\nOn Error Resume Next\na = 0: Say Err, TypeName(saved): saved = 0: "
         "Say Err",
         "11 c 11"},
        {"Class C: Public N: Sub Class_Terminate: If N < 5000 Then Set a = New C: a.N = N + 1: "
         "Set a = Nothing Else Say N\nEnd Sub: End Class: Set a = New C: a = 0",
         "5000"},
    });
}

// G can use the private members from inside and gives 1 + 2 = 3. The same names from outside are
// error 438, whether they are read, written or called.
TEST(Script, HidesWhatIsPrivateInAClass) {
    const std::string box =
        "Class Box: Private a: Public b: Private Function F: F = 1: End Function: Public Function "
        "G: a = 2: G = F + a: End Function: End Class\nSet x = New Box: Say x.G\n";
    expectAll({
        {box + "x.a = 1", "3 error 438 in 3"},
        {box + "Say x.a", "3 error 438 in 3"},
        {box + "x.F", "3 error 438 in 3"},
    });
}

// Err keeps the last error that was passed over until Err.Clear or On Error GoTo 0 sets it back to
// 0. After the latter, Err.Raise ends the script. An object without a default value cannot become
// the text of Err.Source, hence error 13.
TEST(Script, TellsOfTheErrorThatItHasPassedOver) {
    expectAll({
        {"On Error Resume Next\nSay Err, Err.Number\nx = 1 / 0\nIf Err Then Say Err.Number, "
         "Err.Description\nErr.Clear: Say Err\nErr.Raise 99, \"me\", \"why\"\nSay Err, "
         "Err.Description\nOn Error GoTo 0: Say Err: Err.Raise 7",
         "0 0 11 Division by zero 0 99 why 0 error 7 in 8"},
        {"Class C: Public A: End Class\nErr.Number = 5: Say Err: Set Err.Source = New C",
         "5 error 13 in 2"},
    });
}

// Dim counts for the whole script, even after the first use of its name. In an If on one line, all
// statements up to Else belong to the first branch and all after it to the second. A For loop
// leaves its variable one step past the end: 5, 3, 1 and then -1. Exit Do inside While leaves the
// Do loop around it.
TEST(Script, BranchesAndLoops) {
    expectAll({
        {"' first\r\nOPTION explicit\r\nConst A = -1, B = \"b\"\r\nx = A: Dim x\r\nhost.SAY x, "
         "_\r\n B Rem last",
         "-1 b"},
        {"For i = 1 To 3\nIf i = 1 Then\nSay \"a\"\nElseIf i = 2 Then\nSay \"b\"\nElse\nSay "
         "\"c\"\nEnd If\nNext",
         "a b c"},
        {"If 0 Then Say 1: Say 2 Else Say 3: Say 4\nIf 0 Then Say 5\nSay 6", "3 4 6"},
        {"For i = 5 To 1 Step -2\nSelect Case i\nCase 1, 5: Say \"end\"\nCase Else\nSay i\nEnd "
         "Select\nNext\nSay i",
         "end 3 end -1"},
        {"Do While i < 2: i = i + 1: Loop: Say i\nDo: i = i + 1: Loop Until True: Say i\nWhile i < "
         "9: i = i * 2: Wend: Say i",
         "2 3 12"},
        {"Do\nFor i = 1 To 9\nIf i = 2 Then Exit For\nNext\nWhile True: Exit Do: Wend\nLoop\nSay i",
         "2"},
    });
}

// S (z), y passes a copy of z because of the parentheses, so z stays 0 until Call S(z, y) changes
// it. An error in a procedure without its own On Error leaves the procedure, and the caller goes
// on after the call: "Say 1" is skipped and "Say 2" runs. The line reported is that of the error,
// not of the call.
TEST(Script, CallsProcedures) {
    expectAll({
        {"Say F(5)\nFunction F(n)\nF = 1\nIf n < 2 Then Exit Function\nF = n * F(n - 1)\nEnd "
         "Function",
         "120"},
        {"Sub S(a, ByVal b): a = 1: b = 1: End Sub\nx = 0: y = 0: z = 0\nS x, y: S (z), y: Say x, "
         "y, z\nCall S(z, y): Say z",
         "1 0 0 1"},
        {"Dim g, h: h = 1\nSub S()\nDim h: g = 2: h = 3\nEnd Sub\nS(): Say g, h", "2 1"},
        {"Sub S: Say 1 \\ 0: Say 1: End Sub\nOn Error Resume Next\nS\nSay 2\nOn Error GoTo 0\nS",
         "2 error 11 in 1"},
    });
}

// With an error of syntax nothing runs, so the first Say is missing from "error 1002 in 2". Errors
// found while running, such as 424, come after the words already said. A line that is continued
// with an underscore still counts as two.
TEST(Script, NamesTheLineOfAnErrorAndRunsNothingThatDoesNotParse) {
    expectAll({
        {"Say 1\nSet x = 2", "1 error 424 in 2"},
        {"Say 1\nSay \"open", "error 1002 in 2"},
        {"Say _\n1\nSay 1.5.1", "error 1002 in 3"},
        {"Do\nExit For\nLoop", "error 1002 in 2"},
        {"If 1 Then\nSay 1", "error 1002 in 2"},
        {"Dim a\nDim A", "error 1002 in 2"},
        {"Option Explicit\nSay 1\nx = 1", "1 error 500 in 3"},
        {"Const A = 1\nA = 2", "error 501 in 2"},
        {"MsgBox 1", "error 35 in 1"},
        {"Host.Other", "error 438 in 1"},
        {"If 0 Then\nElseIf \"a\" + 1 Then\nEnd If", "error 13 in 2"},
        {"Say CLng(2147483647 + 1)", "error 6 in 1"},
        {"Say 1e308 * 10", "error 6 in 1"},
        {"Say Mid(\"a\", 0)", "error 5 in 1"},
        {"Say Left(\"a\")", "error 450 in 1"},
    });
}

// Error 28 is for depth, 14 for the length of a text and 7 for memory. Doubling "a" works up to
// 2^24 characters, which is kLongestText, and the next step fails. Two texts of 9,000,000
// characters fit one by one, but not as the 18,000,000 that Say puts together.
TEST(Script, IsBounded) {
    // Nest hangs a new row 90 levels down at each call, so no single copy is too deep, yet over
    // 400 calls leave arrays more than 36,000 levels deep, which all = 0 must then end. Fill keeps
    // each array small and meets the memory limit by their number. After Erase, the memory is free
    // again and the script goes on.
    expectAll({
        {"Sub S: S: End Sub: S", "error 28 in 1"},
        {"s = \"a\": Do: s = s & s: Loop", "error 14 in 1"},
        {"ReDim a(2000000000)", "error 7 in 1"},
        {"s = Space(9000000): Say s, s", "error 14 in 1"},
        {"Dim a(600000): Say a, a", "error 14 in 1"},
        {"Class C: Public Default Property Get V: Set V = Me: End Property: End Class\nSet c = New "
         "C\n"
         "x = c",
         "error 28 in 3"},
        {"Do: a = Array(a): Loop", "error 28 in 1"},
        {"Dim x: Sub Nest(a): x = x + 1: a = row: Nest a" + repeated("(0)", 90) +
             ": End Sub\nrow = Array(0): For i = 1 To 95: row = Array(row): Next\nOn Error Resume "
             "Next: Nest all: Say Err, x > 400: all = 0: Say 3",
         "28 -1 3"},
        {"Function F: F = Eval(\"((F()))\"): End Function: F", "error 28 in 1"},
        {"Sub Fill(a, n): ReDim a(999): If n > 1 Then\nFor i = 0 To 999: Fill a(i), n - 1: "
         "Next\nEnd If: End Sub\nFill x, 4",
         "error 7 in 1"},
        {"ReDim a(999): For i = 0 To 999: a(i) = String(1000000, \"a\"): Next", "error 7 in 1"},
        {"Class C: Public Other, Name: End Class\nSet last = Nothing\nDo: Set n = New C: n.Name = "
         "Space(99999): Set n.Other = last: Set last = n: Loop",
         "error 7 in 3"},
        {"Do: i = i + 1: Execute \"v\" & i & \"=Space(99999)\": Loop", "error 7 in 1"},
        {"On Error Resume Next: ReDim a(999): For i = 0 To 999: a(i) = String(1000000, \"a\"): "
         "Next: Say Err.Description: Erase a: Err.Clear: s = String(9, \"a\"): Say s, Err",
         "Out of memory: a script may use 256 MB aaaaaaaaa 0"},
        {"x = " + repeated("("), "error 1002 in 1"},
        {"x = 1" + repeated("+1"), "error 1002 in 1"},
        {repeated("Do:"), "error 1002 in 1"},
    });
}

TEST(Script, ExplainsErrorsInTheUsersLanguage) {
    setUserLocale("de_DE");
    // Does not stop the test when it fails, so the locale is set back below in either case.
    EXPECT_EQ(Script().run("On Error Resume Next: x = 1 / 0: Say Err.Description: "
                           "Execute \"x = (1\": Say Err.Description"),
              "Division durch null Syntaxfehler: ')' fehlt");
    setUserLocale("");
}

// On Error Resume Next must not pass over an interrupt, so "Say 2" may not be heard. The endless
// parts also spend their time inside single calls, such as a pattern that backtracks or a search
// with 8,000,000 places of 8,000,000 equal characters each, so looking for the interrupt between
// statements would not be enough.
TEST(Script, CannotIgnoreAnInterrupt) {
    for (const std::string endless :
         {"Do: Loop", "Set r = New RegExp: r.Pattern = \"(a+)+b\": r.Test String(99, \"a\")",
          "Set r = New RegExp: r.IgnoreCase = True: r.Pattern = "
          "Replace(String(3000, \"a\"), \"a\", \"[a\\W]\"): r.Test \"a\"",
          "s = String(8000000, \"a\"): i = InStr(s & s, s & \"b\")",
          "s = \"x=1:\": Do While Len(s) < 2000000: s = s & s: Loop: Do: Execute s: Loop"}) {
        const Script script;
        const auto start = std::chrono::steady_clock::now();
        const std::jthread user([&] {
            // Waits for "Say 1", so the interrupt arrives when the script is already running. The
            // low 16 bits of the code are the 7 in the expected text.
            EXPECT_TRUE(waitUntil([&] { return script.host->hasSpoken.load(); }));
            script.engine->InterruptScriptThread({.scode = makeResult(0x800A0007)});
        });
        EXPECT_EQ(script.run("On Error Resume Next: Say 1: " + endless + ": Say 2"),
                  "1 error 7 in 1");
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << endless;
    }
}

TEST(Script, ThatIsMutatedRunsOrNamesALine) {
    const std::string whole = R"vbs(Const A = -1, B = "b"
Function Twice(x)
  If x > 2 Then Twice = x * 2 Else Twice = Mid("abc", x, 1) & B
End Function
Select Case Twice(3) \ 2 Mod 7
Case 1, 3: s = Replace(Left("a.b", 2), ".", Chr(65)) & InStr(1, "ab", B)
Case Else: s = Right(CStr(&HFF ^ 2), CLng("1"))
End Select
Dim rows(1): rows(1) = Split("x y")
For Each x In rows(1): s = s & x: Next
With Host: .Say s, Twice(1), Not A And 6: End With
Class Pair
  Private a, b
  Public Default Property Get Both(ByVal c): Both = a & c: End Property
  Public Property Let First(v): a = v: End Property
  Private Sub Class_Terminate: Say "end": End Sub
End Class
Set p = New Pair: p.First = Eval("1 + 2"): Execute "Say p(4)"
Set p = Nothing: [my r] = Array(#2/3/2024 1:05 PM#, , "5 May 2001")
Set r = New RegExp: r.Pattern = "(\w)-?[^a-c]{1,2}$": r.Global = True
For Each x In r.Execute("ab-12"): Say x, x.SubMatches(0), Year([my r](2)): Next
Say FormatNumber(1234.5, 1), MidB("abc", 3, 2), GetRef("Twice")(4)
)vbs";
    // Must hold first, since a script that stopped early would leave the rest of the text untried.
    ASSERT_EQ(Script().run(whole), "aA2xy ab 0 34 end b-12 b 2001 1,234.5 b 8");
    // Has the default seed, so each run makes the same texts and a failure can be repeated.
    std::mt19937 random;
    for (int round = 0; round < 2000; ++round) {
        const std::string text = mutated(whole, random);
        // A damaged text may run or fail, but an error has to name a line from 1 on.
        ASSERT_FALSE(Script().run(text).ends_with(" in 0")) << text;
    }
}

}  // namespace
}  // namespace tovan
