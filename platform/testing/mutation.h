/*
 * Makes one to three random changes in turn, each to the result of the one before, and stops early
 * once nothing is left. All choices come from the given generator, so the same content and state
 * of the generator yield the same result.
 */
#pragma once

#include <algorithm>
#include <random>
#include <string>
#include <string_view>

namespace tovan {

/// The content of a file with a few of its bytes changed, repeated or missing, for fuzzing.
inline std::string mutated(std::string bytes, std::mt19937& random) {
    using namespace std::string_view_literals;
    // The suffix sv keeps the length; as plain C strings, those that begin with a zero byte would
    // be empty.
    constexpr std::string_view kExtremes[] = {
        "\xFF\xFF\xFF\xFF"sv, "\xFF\xFF\xFF\x7F"sv, "\0\0\0\x80"sv, "\0\0\0\0"sv, "-1"sv,
        "99999999999"sv};
    constexpr std::size_t kHeader = 256;
    constexpr std::size_t kLongestPiece = 40;
    enum Change { cutOff, leaveOut, repeat, extreme, otherByte, changes };

    const auto below = [&](std::size_t limit) { return random() % limit; };
    for (auto left = 1 + below(3); left > 0 && !bytes.empty(); --left) {
        // Two times in three anywhere, else within the first 256 bytes, so that the header of a
        // long file is hit often enough.
        const std::size_t at = below(below(3) ? bytes.size() : std::min(kHeader, bytes.size()));
        const std::size_t length = 1 + below(kLongestPiece);
        const std::string_view value = kExtremes[below(std::size(kExtremes))];
        switch (below(changes)) {
            case cutOff:
                bytes.resize(at);
                break;
            case leaveOut:
                bytes.erase(at, length);
                break;
            case repeat:
                bytes.insert(at, bytes.substr(below(bytes.size()), length));
                break;
            case extreme:
                // Near the end this lengthens the content: four bytes put over the last one add
                // three.
                bytes.replace(at, value.size(), value);
                break;
            case otherByte:
                bytes[at] = static_cast<char>(random());
                break;
        }
    }
    return bytes;
}

}  // namespace tovan
