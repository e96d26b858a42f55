/*
 * Runs a command through the shell and gathers its output in a string.
 */
#pragma once

#include <cstdio>
#include <string>

namespace tovan::recorder {

/// What a program prints, errors included.
inline std::string outputOf(const std::string& command) {
    std::string output;
    FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
    char buffer[4096];
    // Appends by count, so null bytes in the output are kept.
    for (std::size_t count; (count = std::fread(buffer, 1, sizeof buffer, pipe)) > 0;)
        output.append(buffer, count);
    pclose(pipe);
    return output;
}

}  // namespace tovan::recorder
