/*
 * Answers questions about the user, the environment and the network from what the host knows. Text
 * comes back as UTF-16, and a value that looks like a single host path is rewritten in the suite's
 * form. For the network, a setting in the registry goes before the look at the interfaces.
 */
#include "platform/system/environment.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>

#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

constexpr char16_t kMark = u'%';

/// An address that reaches further than the next cable.
bool isRouted(const ifaddrs& network) {
    constexpr unsigned kRunning = IFF_UP | IFF_RUNNING;
    const sockaddr* const address = network.ifa_addr;
    // An interface may have no address at all, so the pointer is tested before its family is read.
    // Both flags have to be set: one that is up without a running link does not count.
    if (!address || (network.ifa_flags & kRunning) != kRunning ||
        network.ifa_flags & IFF_LOOPBACK) {
        return false;
    }
    if (address->sa_family == AF_INET) return true;
    // IPv6 gives an interface a link-local address even when no router is there, so such an
    // address proves nothing.
    return address->sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
}

bool hasNetwork() {
    ifaddrs* found = nullptr;
    if (getifaddrs(&found) != 0) return false;
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> networks(found, freeifaddrs);
    // A second pointer walks the list, because freeifaddrs() needs its head.
    const ifaddrs* network = found;
    while (network && !isRouted(*network)) network = network->ifa_next;
    return network != nullptr;
}

}  // namespace

std::u16string GetUserName() {
    // The effective user counts, and USER is asked when the user database has no entry.
    const passwd* const user = getpwuid(geteuid());
    if (user) return fromUtf8(user->pw_name);
    const char* const name = std::getenv("USER");
    return fromUtf8(name ? name : "");
}

std::u16string ExpandEnvironmentStrings(std::u16string_view text) {
    std::u16string result;
    while (true) {
        const std::size_t start = text.find(kMark);
        // Without a first mark there is no second either, and the rest of the text is appended
        // unchanged.
        const std::size_t end = start == text.npos ? start : text.find(kMark, start + 1);
        if (end == text.npos) return result.append(text);
        const std::string name = toUtf8(text.substr(start + 1, end - start - 1));
        const char* const value = std::getenv(name.c_str());
        if (!value) {
            // The second mark may begin a name that is set.
            result.append(text.substr(0, end));
            // The second mark stays in `text`. In "100% %A%" the first pair encloses a space, so
            // "100% " is copied and "%A%" is tried next.
            text.remove_prefix(end);
            continue;
        }
        const std::string_view found = value;
        // A colon marks a list such as "/bin:/usr/bin", which is no single path and stays as it
        // is. Values go straight to the result, so marks within them are not expanded again.
        const bool isPath = found.starts_with('/') && found.find(':') == found.npos;
        result.append(text.substr(0, start)).append(isPath ? fromHostPath(found) : fromUtf8(found));
        text.remove_prefix(end + 1);
    }
}

bool InternetGetConnectedState() {
    const RegistryKey settings = RegistryKey::open(Hive::currentUser, u"SOFTWARE\\Tovan\\Network");
    const auto online = settings ? settings.number(u"Online") : std::nullopt;
    return online ? *online != 0 : hasNetwork();
}

}  // namespace tovan
