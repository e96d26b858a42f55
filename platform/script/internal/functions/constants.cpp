/*
 * Holds the named constants of the language and finds them by name. Numbers and texts stand in two
 * tables that need no work at start; the first lookup turns both into one hash table of values,
 * which later lookups share.
 */
#include <unordered_map>

#include "platform/script/internal/functions/built_ins.h"

namespace tovan::script {
namespace {

// Names must be in lower case, since the lookup compares them exactly. Colors have red in the
// lowest byte, so yellow, red with green, is 0x00FFFF. The kinds match what VarType gives, where
// vbarray is added to the kind of the elements.
constexpr std::pair<std::u16string_view, LONG> kNumbers[] = {
    // Comparison
    {u"vbbinarycompare", 0},
    {u"vbtextcompare", 1},
    // Answers to a question of a format
    {u"vbusedefault", -2},
    {u"vbtrue", -1},
    {u"vbfalse", 0},
    // Days and weeks
    {u"vbusesystemdayofweek", 0},
    {u"vbsunday", 1},
    {u"vbmonday", 2},
    {u"vbtuesday", 3},
    {u"vbwednesday", 4},
    {u"vbthursday", 5},
    {u"vbfriday", 6},
    {u"vbsaturday", 7},
    {u"vbusesystem", 0},
    {u"vbfirstjan1", 1},
    {u"vbfirstfourdays", 2},
    {u"vbfirstfullweek", 3},
    // Formats of dates
    {u"vbgeneraldate", 0},
    {u"vblongdate", 1},
    {u"vbshortdate", 2},
    {u"vblongtime", 3},
    {u"vbshorttime", 4},
    // Colors
    {u"vbblack", 0x000000},
    {u"vbred", 0x0000FF},
    {u"vbgreen", 0x00FF00},
    {u"vbyellow", 0x00FFFF},
    {u"vbblue", 0xFF0000},
    {u"vbmagenta", 0xFF00FF},
    {u"vbcyan", 0xFFFF00},
    {u"vbwhite", 0xFFFFFF},
    // Kinds of values
    {u"vbempty", 0},
    {u"vbnull", 1},
    {u"vbinteger", 2},
    {u"vblong", 3},
    {u"vbsingle", 4},
    {u"vbdouble", 5},
    {u"vbcurrency", 6},
    {u"vbdate", 7},
    {u"vbstring", 8},
    {u"vbobject", 9},
    {u"vberror", 10},
    {u"vbboolean", 11},
    {u"vbvariant", 12},
    {u"vbdataobject", 13},
    {u"vbdecimal", 14},
    {u"vbbyte", 17},
    {u"vbarray", 0x2000},
    // The edition of the language
    {u"scriptenginemajorversion", 5},
    {u"scriptengineminorversion", 8},
    {u"scriptenginebuildversion", 0},
    // Errors of a script's own begin here
    {u"vbobjecterror", INT32_MIN + 0x40000},
};

// vbnullchar gives its length because a view made from a plain literal ends at the first null
// character and would be empty.
constexpr std::pair<std::u16string_view, std::u16string_view> kTexts[] = {
    {u"scriptengine", u"VBScript"},
    {u"vbcr", u"\r"},
    {u"vbcrlf", u"\r\n"},
    {u"vbformfeed", u"\f"},
    {u"vblf", u"\n"},
    {u"vbnewline", u"\r\n"},
    {u"vbnullchar", std::u16string_view(u"\0", 1)},
    {u"vbnullstring", u""},
    {u"vbtab", u"\t"},
    {u"vbverticaltab", u"\v"},
};

}  // namespace

const Value* findConstant(std::u16string_view name) {
    // Built once and not changed afterwards, so the pointers handed out stay valid and callers can
    // share the values without copying.
    static const auto all = [] {
        std::unordered_map<std::u16string_view, Value> found;
        for (const auto& [each, number] : kNumbers) found[each] = number;
        for (const auto& [each, text] : kTexts) found[each] = Text(text);
        return found;
    }();
    const auto found = all.find(name);
    // Points at the value inside the table, so a caller must not free it.
    return found == all.end() ? nullptr : &found->second;
}

}  // namespace tovan::script
