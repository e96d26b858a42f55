#pragma once

#include <span>
#include <string>
#include <vector>

namespace tovan::tennow {

struct Switches {
    bool prompts = false;
    std::u16string language = u"XXX";
    std::u16string productName = u"Unknown product";
    std::u16string productVersion = u"0.00";
    std::u16string uninstallKey;
    std::u16string setupFile = u"..\\..\\BIN\\SETUP.DCF";
    std::u16string entry = u"ModuleRating";
    std::u16string section = u"Property";
    std::u16string moduleKey = u"SOFTWARE\\Tovan\\DataPlugin";
};

/// From the arguments as the host hands them over. Unknown ones are ignored; one with a quotation
/// mark that is never closed ends the reading.
Switches readSwitches(std::span<const std::string> arguments);

}  // namespace tovan::tennow
