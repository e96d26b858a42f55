/*
 * Turns a dialog element of a resource text into a DialogTemplate, one ControlTemplate for each
 * child element. The name of a child picks a window class and basic styles from kControls, and its
 * attributes add to these. Anything unknown, be it an element, an attribute or a style word, ends
 * the reading with a ResourceError, so a misspelling cannot pass unnoticed.
 */
#include <algorithm>
#include <map>

#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/resources/resource_text.h"
#include "platform/window/styles.h"

namespace tovan {
namespace {

// What an element name stands for before its attributes are looked at.
struct ControlKind {
    const char16_t* className;
    DWORD style;
};

// The styles here are a minimum, since the style attribute can add bits but not take them away.
// The last entry has no class, so a "control" element must name one itself.
const std::map<std::u16string, ControlKind, std::less<>> kControls = {
    {u"label", {u"STATIC", SS_LEFT}},
    {u"icon", {u"STATIC", SS_ICON}},
    {u"button", {u"BUTTON", BS_PUSHBUTTON | WS_TABSTOP}},
    {u"defaultButton", {u"BUTTON", BS_DEFPUSHBUTTON | WS_TABSTOP}},
    {u"checkBox", {u"BUTTON", BS_AUTOCHECKBOX | WS_TABSTOP}},
    {u"radioButton", {u"BUTTON", BS_AUTORADIOBUTTON}},
    {u"groupBox", {u"BUTTON", BS_GROUPBOX}},
    {u"edit", {u"EDIT", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP}},
    {u"comboBox", {u"COMBOBOX", CBS_DROPDOWNLIST | CBS_HASSTRINGS | WS_VSCROLL | WS_TABSTOP}},
    {u"listBox", {u"LISTBOX", LBS_NOTIFY | LBS_HASSTRINGS | WS_BORDER | WS_VSCROLL | WS_TABSTOP}},
    {u"listView", {u"SysListView32", LVS_REPORT | LVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP}},
    {u"treeView", {u"SysTreeView32", TVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP}},
    {u"progressBar", {u"msctls_progress32", 0}},
    {u"control", {u"", 0}},
};

// Only these names can be written in a style attribute; any other style has to be given as a
// number. The comparison by std::less<> lets a string_view be looked up without making a string of
// it.
const std::map<std::u16string, DWORD, std::less<>> kStyles = {
    {u"WS_TABSTOP", WS_TABSTOP},
    {u"WS_GROUP", WS_GROUP},
    {u"WS_BORDER", WS_BORDER},
    {u"WS_DISABLED", WS_DISABLED},
    {u"WS_VSCROLL", WS_VSCROLL},
    {u"BS_MULTILINE", BS_MULTILINE},
    {u"BS_NOTIFY", BS_NOTIFY},
    {u"BS_OWNERDRAW", BS_OWNERDRAW},
    {u"SS_CENTER", SS_CENTER},
    {u"SS_RIGHT", SS_RIGHT},
    {u"SS_CENTERIMAGE", SS_CENTERIMAGE},
    {u"SS_NOPREFIX", SS_NOPREFIX},
    {u"SS_NOTIFY", SS_NOTIFY},
    {u"ES_CENTER", ES_CENTER},
    {u"ES_RIGHT", ES_RIGHT},
    {u"ES_MULTILINE", ES_MULTILINE},
    {u"ES_AUTOVSCROLL", ES_AUTOVSCROLL},
    {u"ES_READONLY", ES_READONLY},
    {u"ES_WANTRETURN", ES_WANTRETURN},
    {u"ES_NUMBER", ES_NUMBER},
    {u"CBS_SORT", CBS_SORT},
    {u"CBS_OWNERDRAWFIXED", CBS_OWNERDRAWFIXED},
    {u"LBS_OWNERDRAWFIXED", LBS_OWNERDRAWFIXED},
    {u"LVS_SINGLESEL", LVS_SINGLESEL},
    {u"LVS_EDITLABELS", LVS_EDITLABELS},
    {u"LVS_NOCOLUMNHEADER", LVS_NOCOLUMNHEADER},
    {u"TVS_HASBUTTONS", TVS_HASBUTTONS},
    {u"TVS_HASLINES", TVS_HASLINES},
    {u"TVS_LINESATROOT", TVS_LINESATROOT},
    {u"TVS_FULLROWSELECT", TVS_FULLROWSELECT},
    {u"TBS_NOTICKS", TBS_NOTICKS},
    {u"UDS_SETBUDDYINT", UDS_SETBUDDYINT},
    {u"UDS_ARROWKEYS", UDS_ARROWKEYS},
};

/// Names and numbers of styles, parted by blanks.
DWORD styleOf(const XMLNode& element) {
    // The views made by split() point into this string, so it must outlive the loop.
    const std::u16string text = attributeOf(element, u"style");
    DWORD style = 0;
    for (const std::u16string_view word : split(text, u" ")) {
        // Names are tried before numbers and all bits are joined by "or", so order and repetition
        // do not matter: "CBS_SORT WS_GROUP" gives CBS_SORT | WS_GROUP.
        if (const auto known = kStyles.find(word); known != kStyles.end()) {
            style |= known->second;
        } else if (const auto number = parseNumber(word, 0)) {
            style |= static_cast<DWORD>(*number);
        } else {
            failAt(word);
        }
    }
    return style;
}

SIZE sizeOf(const XMLNode& element) {
    return {numberOf(element, u"width"), numberOf(element, u"height")};
}

// The element name is checked first, so a misspelt control is reported by its name and not by one
// of its attributes.
ControlTemplate readControl(const XMLNode& element) {
    const auto kind = kControls.find(element.name());
    if (kind == kControls.end()) failAt(element.name());
    allowOnly(element, {u"id", u"class", u"x", u"y", u"width", u"height", u"style"});
    ControlTemplate control{
        .className = element.attribute(u"class").value_or(kind->second.className),
        .text = textOf(element),
        .style = WS_CHILD | WS_VISIBLE | kind->second.style | styleOf(element),
        .place = RECT::at({numberOf(element, u"x"), numberOf(element, u"y")}, sizeOf(element)),
    };
    // Reached by a "control" without a class attribute, and by any kind whose class attribute is
    // empty.
    if (control.className.empty()) throw ResourceError(u"a control needs a class");
    // The id is optional and stays 0 when left out, but one that is there must be a number.
    if (element.attribute(u"id")) control.id = static_cast<UINT>(numberOf(element, u"id"));
    // Entries are read for every kind of control, not just for lists.
    for (const XMLNode& entry : elementsIn(element)) {
        if (entry.name() != u"entry") failAt(entry.name());
        control.entries.push_back(textOf(entry));
    }
    return control;
}

}  // namespace

// The id is allowed here but not read, because ResourceTexts::read() has already used it as the
// key of the dialog. The controls keep the order of the text, which is also their Tab order.
DialogTemplate readDialog(const XMLNode& element) {
    allowOnly(element, {u"id", u"title", u"width", u"height"});
    DialogTemplate dialog{.title = attributeOf(element, u"title"),
                          .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                          .size = sizeOf(element)};
    for (const XMLNode& control : elementsIn(element))
        dialog.controls.push_back(readControl(control));
    return dialog;
}

}  // namespace tovan
