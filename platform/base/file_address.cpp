/*
 * Converts between paths and "file:" addresses byte by byte, so the encoding of a path does not
 * matter. Decoding comes after host and drive are split off, so a coded "/" never counts as their
 * end.
 */
#include "platform/base/file_address.h"

#include <strings.h>
#include <unistd.h>

#include <charconv>
#include <climits>

namespace tovan {
namespace {

std::string percentDecoded(std::string_view text) {
    std::string bytes;
    for (std::size_t at = 0; at < text.size(); ++at) {
        unsigned char byte = 0;
        const char* const digits = text.data() + at + 1;
        const bool coded = text[at] == '%' && at + 2 < text.size() &&
                           std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        // "%20" becomes a space; a "%" without two hexadecimal digits behind it stays.
        bytes += coded ? static_cast<char>(byte) : text[at];
        if (coded) at += 2;
    }
    return bytes;
}

bool namesThisMachine(const std::string& host) {
    // The extra zero ends the name even if gethostname() had to cut it off.
    char own[HOST_NAME_MAX + 1]{};
    return host.empty() || strcasecmp(host.c_str(), "localhost") == 0 ||
           (gethostname(own, HOST_NAME_MAX) == 0 && strcasecmp(host.c_str(), own) == 0);
}

}  // namespace

bool hasDriveLetter(std::string_view path) {
    return path.size() > 2 && path[1] == ':' && (path[2] == '\\' || path[2] == '/');
}

std::optional<std::string> pathOfAddress(std::string_view address) {
    // Without a colon, npos + 1 is 0 and nothing is removed.
    address.remove_prefix(address.find(':') + 1);
    if (address.starts_with("//")) {
        address.remove_prefix(2);
        if (!hasDriveLetter(address)) {
            const std::string host(address.substr(0, address.find('/')));
            if (host == address || !namesThisMachine(host)) return std::nullopt;
            address.remove_prefix(host.size());
        }
    }
    if (address.starts_with('/') && hasDriveLetter(address.substr(1))) address.remove_prefix(1);
    return percentDecoded(address);
}

std::string addressOfPath(std::string_view path) {
    constexpr std::string_view kPlain =
        "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz/-._~";
    std::string address = "file://";
    for (const char letter : path) {
        const auto byte = static_cast<unsigned char>(letter);
        if (kPlain.find(letter) != kPlain.npos) {
            address += letter;
        } else {
            // kPlain begins with the 16 hexadecimal digits in order: a space, 32, takes those at 2
            // and 0 and gives "%20".
            address += {'%', kPlain[byte / 16], kPlain[byte % 16]};
        }
    }
    return address;
}

}  // namespace tovan
