#include <gtest/gtest.h>

#include <thread>

#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/script/active_script.h"
#include "platform/testing/mutation.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

/// A site that is its own object, whose one member notes what it is given.
class Host final : public ComObject<IActiveScriptSite, IDispatch> {
  public:
    HRESULT GetItemInfo(std::u16string_view, DWORD, ComPtr<IUnknown>* item,
                        const TypeInfo**) override {
        *item = static_cast<IDispatch*>(this);
        return S_OK;
    }
    HRESULT OnScriptError(IActiveScriptError* error) override {
        EXCEPINFO info;
        DWORD line = 0;
        error->GetExceptionInfo(&info);
        error->GetSourcePosition(&line);
        said += "error " + std::to_string(info.scode & 0xFFFF) + " in " + std::to_string(line + 1);
        return S_OK;
    }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, const TypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(std::u16string_view name, DISPID*) override {
        return equalIgnoringCase(name, u"Say") ? S_OK : DISP_E_UNKNOWNNAME;
    }
    HRESULT Invoke(DISPID, WORD, std::span<const VARIANT> lastFirst, VARIANT*) override {
        for (auto each = lastFirst.rbegin(); each != lastFirst.rend(); ++each) {
            BSTR text;
            convert(*each, &text);
            said += toUtf8(text) + ' ';
        }
        hasSpoken = true;
        return S_OK;
    }

    std::string said;
    std::atomic<bool> hasSpoken = false;
};

struct Script {
    Script() { CheckError(CoCreateInstance(CLSID_VBScript, &engine)); }

    std::string run(const std::string& text) const {
        const auto parser = engine.query<IActiveScriptParse>();
        engine->SetScriptSite(host.get());
        parser->InitNew();
        engine->AddNamedItem(u"Host", SCRIPTITEM_ISVISIBLE);
        if (SUCCEEDED(parser->ParseScriptText(fromUtf8(text), u"Host")))
            engine->SetScriptState(SCRIPTSTATE_STARTED);
        engine->Close();
        return toUtf8(trim(fromUtf8(host->said)));
    }

    ComPtr<IActiveScript> engine;
    const ComPtr<Host> host = makeObject<Host>();
};

void expectAll(std::initializer_list<std::pair<std::string, std::string>> cases) {
    for (const auto& [text, said] : cases)
        EXPECT_EQ(Script().run(text), said) << text.substr(0, 200);
}

std::string repeated(const std::string& text) {
    std::string all;
    for (int i = 0; i < 20'000; ++i) all += text;
    return all;
}

TEST(Script, Reckons) {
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

TEST(Script, IsBounded) {
    expectAll({
        {"Sub S: S: End Sub: S", "error 28 in 1"},
        {"s = \"a\": Do: s = s & s: Loop", "error 14 in 1"},
        {"ReDim a(2000000000)", "error 7 in 1"},
        {"Class C: Public Default Property Get V: Set V = Me: End Property: End Class\nSet c = New "
         "C\n"
         "x = c",
         "error 28 in 3"},
        {"Do: a = Array(a): Loop", "error 28 in 1"},
        {"x = " + repeated("("), "error 1002 in 1"},
        {"x = 1" + repeated("+1"), "error 1002 in 1"},
        {repeated("Do:"), "error 1002 in 1"},
    });
}

TEST(Script, CannotIgnoreAnInterrupt) {
    const Script script;
    const std::jthread user([&] {
        EXPECT_TRUE(waitUntil([&] { return script.host->hasSpoken.load(); }));
        script.engine->InterruptScriptThread({.scode = makeResult(0x800A0007)});
    });
    EXPECT_EQ(script.run("On Error Resume Next: Say 1: Do: Loop: Say 2"), "1 error 7 in 1");
}

TEST(Script, ThatIsMutatedRunsOrNamesALine) {
    const std::string whole = R"(Const A = -1, B = "b"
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
)";
    ASSERT_EQ(Script().run(whole), "aA2xy ab 0");
    std::mt19937 random;
    for (int round = 0; round < 2000; ++round) {
        const std::string text = mutated(whole, random);
        ASSERT_FALSE(Script().run(text).ends_with(" in 0")) << text;
    }
}

}  // namespace
}  // namespace tovan
