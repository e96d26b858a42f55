/*
 * Writes and reads the registry entries by which codec classes and installed codecs are found. A
 * class key names the library of the class; a separate list holds a key for each installed codec,
 * named by its masked class id. installCodec writes both and uninstallCodec removes both, while
 * installedCodecs turns the key names back into class ids and adds the loading settings. Keys that
 * cannot be opened lead to false or empty results.
 */
#include "codec/registration.h"

#include <algorithm>
#include <cstring>

#include "platform/system/installed_files.h"
#include "platform/system/modules.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

constexpr std::u16string_view kClasses = u"ZEMBOCLSID";
constexpr std::u16string_view kLibrary = u"InProcServer";
constexpr std::u16string_view kSettings = u"Software\\Zembo\\AudioCodec3";
constexpr std::u16string_view kCodecs = u"Software\\Zembo\\AudioCodec3\\enum";
/// The list of codecs does not show its class ids openly.
constexpr std::uint8_t kMask = 0x5A;

// XOR undoes itself, so the same function masks and unmasks: a data1 of 1 becomes 0x5A5A5A5B and
// then 1 again.
GUID masked(GUID id) {
    constexpr std::uint32_t mask = kMask * 0x01010101u;
    id.data1 ^= mask;
    id.data2 ^= static_cast<std::uint16_t>(mask);
    id.data3 ^= static_cast<std::uint16_t>(mask);
    for (std::uint8_t& byte : id.data4) byte ^= kMask;
    return id;
}

/// 32 digits of the masked class id.
std::u16string codecKeyName(const GUID& classId) {
    std::u16string name = StringFromGUID2(masked(classId));
    std::erase_if(name, [](char16_t c) { return c == u'{' || c == u'-' || c == u'}'; });
    return name;
}

std::optional<GUID> codecNamed(std::u16string name) {
    if (name.size() != 32) return std::nullopt;
    // From right to left, so that a dash does not shift the places still to come. The other way
    // round they would have to be 8, 13, 18 and 23.
    for (const std::size_t dash : {20, 16, 12, 8}) name.insert(dash, 1, u'-');
    const auto id = parseGuid<char16_t>(u'{' + name + u'}');
    return id ? std::optional(masked(*id)) : std::nullopt;
}

/// As it was stored, whether it is meant to be expanded or not.
std::u16string plainText(const RegistryKey& key, std::u16string_view name) {
    const auto value = key.value(name);
    if (!value || (value->type != ValueType::text && value->type != ValueType::expandableText)) {
        return {};
    }
    // The size is in bytes, and an odd last one is dropped. Stored text may or may not end with a
    // null, so it is cut at the first one and kept whole if there is none.
    std::u16string text(value->data.size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), value->data.data(), text.size() * sizeof(char16_t));
    return text.substr(0, text.find(u'\0'));
}

CodecLoading loadingOf(const RegistryKey& key) {
    if (!key) return {};
    return {plainText(key, u"FilterPath"), key.number(u"ForceLocalLoading").value_or(0) != 0};
}

}  // namespace

std::u16string ownLibrary() {
    // The address of a constant defined here leads to the module that contains this code, which
    // may be another than the running program.
    return GetModuleFileName(moduleOf(&kMask));
}

bool registerCodecClass(const GUID& classId, std::u16string_view library) {
    if (library.empty()) return false;
    const auto classes = RegistryKey::create(Hive::classesRoot, kClasses);
    const auto key = classes ? classes.create(StringFromGUID2(classId)) : RegistryKey();
    return key && key.set(kLibrary, registeredPath(library));
}

void unregisterCodecClass(const GUID& classId) {
    if (const auto classes = RegistryKey::open(Hive::classesRoot, kClasses)) {
        classes.deleteTree(StringFromGUID2(classId));
    }
}

std::u16string codecClassLibrary(const GUID& classId) {
    const auto classes = RegistryKey::open(Hive::classesRoot, kClasses);
    const auto key = classes ? classes.open(StringFromGUID2(classId)) : RegistryKey();
    return key ? key.text(kLibrary).value_or(u"") : u"";
}

bool installCodec(const GUID& classId, std::u16string_view library) {
    const auto codecs = RegistryKey::create(Hive::localMachine, kCodecs);
    return codecs && codecs.create(codecKeyName(classId)) && registerCodecClass(classId, library);
}

void uninstallCodec(const GUID& classId) {
    if (const auto codecs = RegistryKey::open(Hive::localMachine, kCodecs)) {
        codecs.deleteTree(codecKeyName(classId));
    }
    // Runs even if the list cannot be opened, so the class registration does not depend on it.
    unregisterCodecClass(classId);
}

std::vector<InstalledCodec> installedCodecs() {
    const auto codecs = RegistryKey::open(Hive::localMachine, kCodecs);
    if (!codecs) return {};
    const CodecLoading usual = loadingOf(RegistryKey::open(Hive::localMachine, kSettings));
    std::vector<InstalledCodec> installed;
    for (const std::u16string& name : codecs.subkeys()) {
        const auto classId = codecNamed(name);
        if (!classId) continue;
        // A path of the codec's own brings its own flag, set or not.
        const CodecLoading own = loadingOf(codecs.open(name));
        // Only FilterPath decides: a codec without one takes both usual values, even if it has a
        // ForceLocalLoading of its own.
        installed.push_back({*classId, own.filterPath.empty() ? usual : own});
    }
    return installed;
}

}  // namespace tovan
