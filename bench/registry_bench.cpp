/*
 * Measures opening a registry key and reading 100 numbers from it, which are stored before the
 * first lap and deleted after the last.
 */
#include "bench/comparison.h"
#include "platform/base/format.h"
#include "platform/system/registry.h"
#include "platform/system/registry_file.h"

namespace tovan::bench {
namespace {

void readHundredValues(Laps& laps) {
    constexpr std::u16string_view path = u"SOFTWARE\\Benchmark";
    {
        const RegistryKey key = RegistryKey::create(Hive::currentUser, path);
        for (int i = 0; i < 100; ++i)
            require(key.set(format(u"Value %d", i), static_cast<DWORD>(i)),
                    "a value is not stored");
    }
    while (laps.next()) {
        // Closes what earlier laps have opened, so that each lap starts from the files and not
        // from what is in memory.
        closeRegistryFiles();
        const RegistryKey key = RegistryKey::open(Hive::currentUser, path);
        for (int i = 0; i < 100; ++i) {
            // Comparing each value with its number shows that the lap has really read it.
            require(key.number(format(u"Value %d", i)) == static_cast<DWORD>(i), "a value is lost");
        }
    }
    RegistryKey::open(Hive::currentUser, u"SOFTWARE").deleteTree(u"Benchmark");
}

const Row registry{"open the registry and read 100 values",
                   Limit{readHundredValues, std::chrono::milliseconds(5)}};

}  // namespace
}  // namespace tovan::bench
