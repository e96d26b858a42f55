/*
 * Reads the XML of a resource library into the maps of ResourceTexts. read() goes through the
 * children of the root element, whatever the root is called, and hands each to the reader that
 * kReaders has for its name. The helpers below it take elements apart for the menu and dialog
 * readers too, and report mistakes by throwing ResourceError, to which read() adds the element in
 * question.
 */
#include "platform/resources/resource_text.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

// Makes an empty entry and returns it to be filled, or throws when the number is taken. The maps
// last through several calls of read(), so this also finds duplicates between files.
template <class Thing>
Thing& added(std::map<UINT, Thing>& things, UINT id) {
    const auto [place, isNew] = things.try_emplace(id);
    if (!isNew) throw ResourceError(u"it is there twice");
    return place->second;
}

using Reader = void (*)(ResourceTexts&, UINT id, const XMLNode&);

const std::map<std::u16string, Reader, std::less<>> kReaders = {
    {u"string",
     [](ResourceTexts& texts, UINT id, const XMLNode& element) {
         allowOnly(element, {u"id"});
         added(texts.strings, id) = textOf(element);
     }},
    {u"menu",
     [](ResourceTexts& texts, UINT id, const XMLNode& element) {
         allowOnly(element, {u"id"});
         // An assignment evaluates its right side first, so mistakes inside the menu are reported
         // before a number used twice. The key table is made by [] and not by added(), because a
         // menu and an "accelerators" element with the same id share it.
         added(texts.menus, id) = readMenu(element, texts.accelerators[id]);
     }},
    {u"accelerators",
     [](ResourceTexts& texts, UINT id, const XMLNode& element) {
         allowOnly(element, {u"id"});
         readAccelerators(element, texts.accelerators[id]);
     }},
    {u"dialog", [](ResourceTexts& texts, UINT id,
                   const XMLNode& element) { added(texts.dialogs, id) = readDialog(element); }},
};

}  // namespace

// std::runtime_error holds bytes, hence UTF-8; read() converts back when it extends a message.
ResourceError::ResourceError(std::u16string_view what) : std::runtime_error(toUtf8(what)) {}

void ResourceTexts::read(std::span<const std::byte> xml) {
    XMLDocument document;
    if (!document.load(xml)) {
        const XMLParseError& error = document.parseError();
        throw ResourceError(format(u"line %d: %s", error.line, error.reason));
    }
    for (const XMLNode& element : elementsIn(document.documentElement())) {
        try {
            const auto reader = kReaders.find(element.name());
            if (reader == kReaders.end()) throw ResourceError(u"nothing has this name");
            reader->second(*this, static_cast<UINT>(numberOf(element, u"id")), element);
        } catch (const ResourceError& error) {
            // The id is quoted as text because it may itself be the mistake, as in: string one:
            // id="one" should be a number. What was read before the error stays in the maps.
            throw ResourceError(format(u"%s %s: %s", element.name(), attributeOf(element, u"id"),
                                       fromUtf8(error.what())));
        }
    }
}

// Joins the text directly inside the element; text within child elements is left out.
std::u16string textOf(const XMLNode& element) {
    std::u16string text;
    for (const XMLNode& child : element.children()) {
        if (child.type() == XMLNodeType::text) text += child.value();
    }
    return text;
}

// Gives the same answer for a missing attribute as for an empty one. Callers that must tell them
// apart ask element.attribute().
std::u16string attributeOf(const XMLNode& element, std::u16string_view name) {
    return element.attribute(name).value_or(u"");
}

int numberOf(const XMLNode& element, std::u16string_view name) {
    const std::u16string text = attributeOf(element, name);
    const auto number = parseNumber(text);
    if (!number) throw ResourceError(format(u"%s=\"%s\" should be a number", name, text));
    return *number;
}

// Leaves out whatever lies between elements, such as line breaks and comments.
std::vector<XMLNode> elementsIn(const XMLNode& element) {
    std::vector<XMLNode> elements = element.children();
    std::erase_if(elements,
                  [](const XMLNode& node) { return node.type() != XMLNodeType::element; });
    return elements;
}

void allowOnly(const XMLNode& element, std::initializer_list<std::u16string_view> attributes) {
    for (const XMLAttribute& attribute : element.attributes()) {
        const bool known = std::ranges::find(attributes, attribute.name) != attributes.end();
        if (!known) failAt(attribute.name);
    }
}

void failAt(std::u16string_view word) {
    throw ResourceError(format(u"\"%s\" means nothing here", word));
}

}  // namespace tovan
