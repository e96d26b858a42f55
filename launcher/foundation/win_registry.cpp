#include "launcher/foundation/win_registry.h"

#include <algorithm>
#include <array>

#include "launcher/foundation/errors.h"

namespace tovan::launcher {
namespace {

constexpr int kOtherTypeOfValue = 6655;
constexpr std::size_t kLongestText = 4096 / sizeof(char16_t);

/// Where machine settings go that the user may not write.
std::u16string userSideOf(std::u16string_view path) {
    return std::u16string(uR"(SOFTWARE\Classes\VirtualStore\MACHINE\)").append(path);
}

DWORD read(const RegistryKey& key, std::u16string_view name, std::span<std::byte> buffer) {
    if (!key) return GetLastError();
    const auto value = key.value(name);
    if (!value) return GetLastError();
    if (value->data.size() > buffer.size()) return ERROR_MORE_DATA;
    std::ranges::copy(value->data, buffer.begin());
    return ERROR_SUCCESS;
}

DWORD write(const RegistryKey& key, std::u16string_view name, ValueType type,
            std::span<const std::byte> data) {
    if (!key) return GetLastError();
    const auto stored = key.value(name);
    if (stored && stored->type != type) throw TovanUIErr{kOtherTypeOfValue};
    return key.set(name, type, data) ? ERROR_SUCCESS : GetLastError();
}

}  // namespace

WinRegistry::WinRegistry(Hive root, std::u16string_view path, bool create)
    : root_(root), path_(path) {
    if (create) Create();
}

bool WinRegistry::Create() const {
    if (RegistryKey::create(root_, path_)) return true;
    return root_ == Hive::localMachine && GetLastError() == ERROR_ACCESS_DENIED &&
           RegistryKey::create(Hive::currentUser, userSideOf(path_));
}

bool WinRegistry::Create(Hive root, std::u16string_view path) {
    root_ = root;
    path_ = path;
    return Create();
}

RegistryKey WinRegistry::userSide() const {
    if (root_ != Hive::localMachine) return {};
    return RegistryKey::open(Hive::currentUser, userSideOf(path_));
}

RegistryKey WinRegistry::keyOf(std::u16string_view name) const {
    const RegistryKey own = userSide();
    if (own && own.value(name)) return own;
    const RegistryKey shared = RegistryKey::open(root_, path_);
    return shared || !own ? shared : own;
}

DWORD WinRegistry::store(std::u16string_view name, ValueType type,
                         std::span<const std::byte> data) const {
    const DWORD result = write(keyOf(name), name, type, data);
    if (result != ERROR_ACCESS_DENIED || root_ != Hive::localMachine) return result;
    return write(RegistryKey::create(Hive::currentUser, userSideOf(path_)), name, type, data);
}

DWORD WinRegistry::Open() const {
    return keyOf({}) ? ERROR_SUCCESS : GetLastError();
}

DWORD WinRegistry::GetDWORD(std::u16string_view name, DWORD& number) const {
    return read(keyOf(name), name, std::as_writable_bytes(std::span(&number, 1)));
}

DWORD WinRegistry::GetString(std::u16string_view name, std::u16string& text) const {
    std::array<char16_t, kLongestText> buffer{};
    const DWORD result = read(keyOf(name), name, std::as_writable_bytes(std::span(buffer)));
    if (result == ERROR_SUCCESS) text.assign(buffer.begin(), std::ranges::find(buffer, u'\0'));
    return result;
}

DWORD WinRegistry::SetDWORD(std::u16string_view name, DWORD number) const {
    return store(name, ValueType::number, std::as_bytes(std::span(&number, 1)));
}

DWORD WinRegistry::SetString(std::u16string_view name, std::u16string_view text) const {
    return store(name, ValueType::text, std::as_bytes(std::span(text)));
}

bool WinRegistry::HoldsOtherThan(ValueType type, std::u16string_view name) const {
    const RegistryKey found = keyOf(name);
    const auto value = found ? found.value(name) : std::nullopt;
    return value && value->type != type;
}

void WinRegistry::DeleteOtherThan(ValueType type, std::u16string_view name) const {
    if (HoldsOtherThan(type, name)) DeleteValue(name);
}

void WinRegistry::DeleteValue(std::u16string_view name) const {
    if (const RegistryKey found = keyOf(name)) static_cast<void>(found.deleteValue(name));
}

}  // namespace tovan::launcher
