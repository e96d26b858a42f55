#include "launcher/foundation/settings.h"

#include "launcher/foundation/errors.h"

namespace tovan::launcher {
namespace {

constexpr int kOtherKindOfValue = 6655;

void expectKind(const RegistryKey& key, std::u16string_view name, ValueType type) {
    const auto stored = key.value(name);
    if (stored && stored->type != type) throw TovanUIErr{kOtherKindOfValue};
}

}  // namespace

bool storeSetting(const RegistryKey& key, std::u16string_view name, std::u16string_view text) {
    expectKind(key, name, ValueType::text);
    return key.set(name, text);
}

bool storeSetting(const RegistryKey& key, std::u16string_view name, DWORD number) {
    expectKind(key, name, ValueType::number);
    return key.set(name, number);
}

}  // namespace tovan::launcher
