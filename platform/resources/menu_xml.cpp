/*
 * Reads menus and key tables out of resource texts. readMenu() and readItem() call each other for
 * nested pop-ups and pass the same AcceleratorTable down, so the keys named anywhere in a menu end
 * up in one flat table. readAccelerators() appends keys that are written apart from a menu, by way
 * of the same acceleratorFor(). Unknown names throw a ResourceError.
 */
#include <algorithm>
#include <map>

#include "platform/base/text.h"
#include "platform/resources/resource_text.h"
#include "platform/window/keys.h"

namespace tovan {
namespace {

using Kind = MenuItemTemplate::Kind;

const std::map<std::u16string, Kind, std::less<>> kKinds = {
    {u"item", Kind::command}, {u"separator", Kind::separator}, {u"popup", Kind::popup}};

// Letters, digits and function keys are not listed, as keyCalled() works them out.
const std::map<std::u16string, int, std::less<>> kKeys = {
    {u"Backspace", VK_BACK}, {u"Tab", VK_TAB},      {u"Enter", VK_RETURN},  {u"Esc", VK_ESCAPE},
    {u"Space", VK_SPACE},    {u"PageUp", VK_PRIOR}, {u"PageDown", VK_NEXT}, {u"End", VK_END},
    {u"Home", VK_HOME},      {u"Left", VK_LEFT},    {u"Up", VK_UP},         {u"Right", VK_RIGHT},
    {u"Down", VK_DOWN},      {u"Ins", VK_INSERT},   {u"Del", VK_DELETE}};

/// A menu shows the keys as they are written, so they have their German names too.
const std::map<std::u16string, bool Accelerator::*, std::less<>> kHeldKeys = {
    {u"Ctrl", &Accelerator::ctrl},
    {u"Shift", &Accelerator::shift},
    {u"Alt", &Accelerator::alt},
    {u"Strg", &Accelerator::ctrl},
    {u"Umschalt", &Accelerator::shift}};

// Tries the named keys, then a single capital letter or digit, then F1 to F24.
int keyCalled(std::u16string_view name) {
    if (const auto known = kKeys.find(name); known != kKeys.end()) return known->second;
    const char16_t first = name.empty() ? u'\0' : name.front();
    const bool letterOrDigit = (first >= u'A' && first <= u'Z') || (first >= u'0' && first <= u'9');
    // The virtual key codes of A to Z and 0 to 9 equal their character codes. This has to come
    // before the function keys, so that "F" alone is the letter.
    if (name.size() == 1 && letterOrDigit) return first;
    // Every failure becomes 0, which puts the key just below VK_F1 and so outside the range
    // checked next. "F1" gives VK_F1, while "Foo" and "F25" are refused.
    const int number = first == u'F' ? parseNumber(name.substr(1)).value_or(0) : 0;
    const int key = VK_F1 + number - 1;
    if (key < VK_F1 || key > VK_F24) failAt(name);
    return key;
}

/// Such as "Ctrl+Shift+S".
Accelerator acceleratorFor(UINT command, std::u16string_view keys) {
    Accelerator accelerator{.command = command};
    const auto names = split(keys, u"+");
    // Without this, back() and size() - 1 below would work on an empty list.
    if (names.empty()) failAt(keys);
    accelerator.key = keyCalled(names.back());
    // All names but the last are keys to hold: "Ctrl+Shift+S" sets ctrl and shift through the
    // member pointers of kHeldKeys, and S is the key.
    for (const std::u16string_view held : std::span(names).first(names.size() - 1)) {
        const auto known = kHeldKeys.find(held);
        if (known == kHeldKeys.end()) failAt(held);
        accelerator.*(known->second) = true;
    }
    return accelerator;
}

// A missing or empty attribute means no. Any word but "yes" is refused, even "no".
bool saysYes(const XMLNode& element, std::u16string_view name) {
    const std::u16string answer = attributeOf(element, name);
    if (answer != u"" && answer != u"yes") failAt(answer);
    return answer == u"yes";
}

MenuItemTemplate readItem(const XMLNode& element, AcceleratorTable& keys) {
    const auto kind = kKinds.find(element.name());
    if (kind == kKinds.end()) failAt(element.name());
    MenuItemTemplate item{.kind = kind->second};
    // A command must have an id, since numberOf() throws without a number. For separators and
    // pop-ups it is optional and stays 0.
    if (item.kind == Kind::command || element.attribute(u"id")) {
        item.id = static_cast<UINT>(numberOf(element, u"id"));
    }
    switch (item.kind) {
        case Kind::separator:
            allowOnly(element, {u"id"});
            break;
        case Kind::popup:
            allowOnly(element, {u"id", u"text"});
            item.text = attributeOf(element, u"text");
            // A pop-up has its items as content, so its text is an attribute; a command has its
            // text as content.
            item.items = readMenu(element, keys);
            break;
        case Kind::command:
            allowOnly(element, {u"id", u"keys", u"grayed", u"checked"});
            item.text = textOf(element);
            item.grayed = saysYes(element, u"grayed");
            item.checked = saysYes(element, u"checked");
            if (const auto pressed = element.attribute(u"keys")) {
                keys.push_back(acceleratorFor(item.id, *pressed));
                // The keys are shown just as they were written, so "Strg+S" appears in that form
                // although it sets the same flag as "Ctrl+S".
                item.text += u'\t' + *pressed;
            }
    }
    return item;
}

}  // namespace

MenuTemplate readMenu(const XMLNode& menu, AcceleratorTable& keys) {
    MenuTemplate items;
    for (const XMLNode& element : elementsIn(menu)) items.push_back(readItem(element, keys));
    return items;
}

// Adds to what the table already holds. An item without keys is refused, because keyCalled() knows
// no key with an empty name.
void readAccelerators(const XMLNode& table, AcceleratorTable& keys) {
    for (const XMLNode& element : elementsIn(table)) {
        if (element.name() != u"item") failAt(element.name());
        allowOnly(element, {u"id", u"keys"});
        keys.push_back(acceleratorFor(static_cast<UINT>(numberOf(element, u"id")),
                                      attributeOf(element, u"keys")));
    }
}

}  // namespace tovan
