/*
 * Turns a readable configuration source into the scrambled file of a product, with uniform line
 * ends and, if given, another full name.
 */
#include <fstream>
#include <iostream>
#include <string>

#include "launcher/core/config/pconfig_file.h"
#include "platform/formats/scrambling.h"

/// write-pconfig <readable source> <product configuration file> [full name of the product]
int main(int count, char** arguments) {
    using namespace tovan;
    using launcher::PConfigFile;
    if (count < 3 || count > 4) return 2;
    std::ifstream source(arguments[1]);
    std::string text;
    for (std::string line; std::getline(source, line);) {
        if (count == 4 && line.starts_with("FullName="))
            line = std::string("FullName=") + arguments[3];
        // Cutting at the carriage return makes "A=1" the same from either kind of source, and
        // keeps it from being doubled.
        text += line.substr(0, line.find('\r')) + "\r\n";
    }
    // A file that never opened fails without reaching its end, so this catches it too.
    if (!source.eof() || text.size() > PConfigFile::kLargestSize) {
        std::cerr << arguments[1] << " cannot be read, or is too long.\n";
        return 1;
    }
    scramble(std::as_writable_bytes(std::span(text)), Scrambling::apply);
    return std::ofstream(arguments[2], std::ios::binary) << text << std::flush ? 0 : 1;
}
