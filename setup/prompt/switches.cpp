#include "setup/prompt/switches.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::tennow {
namespace {

std::u16string asItStands(std::string value) {
    return fromUtf8(value);
}

std::string withoutMarks(std::string value) {
    value.erase(value.find_last_not_of('"') + 1);
    return value.erase(0, value.find_first_not_of('"'));
}

std::u16string unquoted(std::string value) {
    return fromUtf8(withoutMarks(std::move(value)));
}

/// Of the host, or as the suite writes it.
std::u16string path(std::string value) {
    value = withoutMarks(std::move(value));
    const bool isOfHost = value.starts_with('/') || value.find('\\') == value.npos;
    return isOfHost ? fromHostPath(value) : fromUtf8(value);
}

constexpr struct {
    std::u16string_view name;
    std::u16string Switches::*value;
    std::u16string (*read)(std::string);
} kWithValue[] = {
    {u"-l", &Switches::language, asItStands},
    {u"-n", &Switches::productName, unquoted},
    {u"-v", &Switches::productVersion, asItStands},
    {u"-k", &Switches::uninstallKey, asItStands},
    {u"-s", &Switches::setupFile, path},
    {u"-e", &Switches::entry, asItStands},
    {u"-t", &Switches::section, unquoted},
    {u"-r", &Switches::moduleKey, unquoted},
};

}  // namespace

Switches readSwitches(std::span<const std::string> arguments) {
    Switches switches;
    for (const std::string& argument : arguments) {
        if (std::ranges::count(argument, '"') % 2 != 0) break;
        const std::u16string name = toLower(fromUtf8(argument.substr(0, 2)));
        switches.prompts |= name == u"-p";
        for (const auto& known : kWithValue) {
            if (name == known.name) switches.*known.value = known.read(argument.substr(2));
        }
    }
    return switches;
}

}  // namespace tovan::tennow
