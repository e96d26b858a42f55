#pragma once

#include <span>
#include <vector>

#include "plugins/framework/plugin_host.h"

/// The kinds of files that scans look for.
namespace tovan {
namespace ferrow {

/// Stored selections hold these bits.
enum FileTypes : DWORD {
    kAllFiles = 0x1,
    kEmail = 0x2,
    kFinancial = 0x4,
    kMusic = 0x8,
    kPhotos = 0x10,
    kProductivity = 0x20,
    kVideo = 0x40,
    kRecordedTv = 0x80,
    /// No kind of file: only what has changed since a date.
    kChangedSince = 0x100,
    kCustom = 0x200,
};

}  // namespace ferrow

template <>
inline constexpr bool isFlags<ferrow::FileTypes> = true;

namespace ferrow {

struct Category {
    FileTypes bit;
    /// Strings of the language library; %1 of the description lists the extensions.
    int name;
    int description;
    /// Parted by commas.
    std::u16string_view extensions;
};

/// In the order of their bits.
std::span<const Category> categories();
/// Throws for what is none.
const Category& categoryOf(FileTypes bit);

/// Without "&", and without what follows in parentheses.
std::u16string CleanLabel(std::u16string_view label);
/// Also the name of its folder on the disc.
std::u16string GetCategoryName(const plugin::PluginHost& host, const Category& category);
std::u16string describeCategory(const plugin::PluginHost& host, const Category& category);

void AddCategoryExtensions(const plugin::PluginHost& host, const Category& category,
                           std::vector<std::u16string>& extensions);

/// A category as a backup takes it, whole in itself: neither the options nor the language change it
/// later.
struct FileKind {
    static FileKind of(const plugin::PluginHost& host, const Category& category);

    FileTypes bit{};
    /// Of its folder in the backup.
    std::u16string name;
    std::vector<std::u16string> extensions;

    friend bool operator==(const FileKind&, const FileKind&) = default;
};
/// Names all its extensions.
std::u16string describeKind(const plugin::PluginHost& host, const FileKind& kind);
using FileKinds = std::vector<FileKind>;
FileKinds kindsOf(const plugin::PluginHost& host, FileTypes types);
/// For who stores them. What cannot be read is left out.
std::u16string toText(const FileKinds& kinds);
FileKinds kindsFromText(std::u16string_view text);

/// What nobody misses in a backup: the user's cache and trash, unless the `source` that is asked
/// for lies in them. The scan itself passes over the suite's own files.
void AddSystemExcludes(std::u16string_view source, std::vector<std::u16string>& folders);

/// What the engine is told of a kind.
struct ScanCategory {
    /// Besides all that, it passes over the files in `passedOver`.
    ScanCategory(const FileKind& kind, std::u16string_view source,
                 const std::vector<std::u16string>& passedOver = {});

    std::u16string name;
    SAFEARRAY extensions;
    SAFEARRAY includePaths;
    SAFEARRAY excludePaths;
};

}  // namespace ferrow
}  // namespace tovan
