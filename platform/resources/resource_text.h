#pragma once

#include <cstddef>
#include <initializer_list>
#include <map>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/formats/xml_document.h"
#include "platform/resources/resources.h"

/// Reads the texts that resource libraries are written in; docs/languages.md describes them.
namespace tovan {

/// Tells the author of a text what is wrong in it.
class ResourceError : public std::runtime_error {
  public:
    explicit ResourceError(std::u16string_view what);
};

/// All of a library but its pictures.
struct ResourceTexts {
    std::map<UINT, std::u16string> strings;
    std::map<UINT, MenuTemplate> menus;
    std::map<UINT, AcceleratorTable> accelerators;
    std::map<UINT, DialogTemplate> dialogs;

    /// Adds what one file says.
    void read(std::span<const std::byte> xml);
};

/// The keys that its items name are added to the table.
MenuTemplate readMenu(const XMLNode& menu, AcceleratorTable& keys);
void readAccelerators(const XMLNode& table, AcceleratorTable& keys);
DialogTemplate readDialog(const XMLNode& dialog);

// What an element says about itself.
std::u16string textOf(const XMLNode& element);
std::u16string attributeOf(const XMLNode& element, std::u16string_view name);
int numberOf(const XMLNode& element, std::u16string_view name);
std::vector<XMLNode> elementsIn(const XMLNode& element);
/// Refuses any other attribute, which may be a known one misspelt.
void allowOnly(const XMLNode& element, std::initializer_list<std::u16string_view> attributes);

[[noreturn]] void failAt(std::u16string_view word);

}  // namespace tovan
