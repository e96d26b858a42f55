#include "plugins/archive/categories.h"

#include <unistd.h>

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/archive/settings.h"

namespace tovan::ferrow {
namespace {

/// The most usual extensions stand first, where the form has room to show them.
constexpr Category kCategories[] = {
    {kAllFiles, 118, 118, u".*"},
    {kEmail, 29, 47,
     u".eml,.mbox,.pst,.msg,.ost,.emlx,.vcf,.ics,.att,.mbx,.mim,.mime,.mlm,.wcm,.dbx,.pfc"},
    {kFinancial, 30, 48,
     u".gnucash,.kmy,.xhb,.ofx,.qfx,.qif,.qdf,.qdb,.qmd,.mn4,.mny,.tax,.txf,.qbw,.qbb,.sta,.mt940,"
     u".camt,.xml"},
    {kMusic, 31, 49,
     u".mp3,.flac,.ogg,.opus,.m4a,.wav,.wma,.aac,.oga,.m4b,.m4p,.aif,.aiff,.ape,.wv,.mka,.ac3,"
     u".m3u,.m3u8,.pls,.xspf,.cue,.wpl,.asx"},
    {kPhotos, 32, 50,
     u".jpg,.jpeg,.png,.heic,.webp,.gif,.tif,.tiff,.bmp,.heif,.avif,.jxl,.dng,.cr2,.cr3,.nef,"
     u".arw,.orf,.raf,.rw2,.pef,.srw,.xmp,.xcf,.psd,.svg"},
    {kProductivity, 33, 51,
     u".pdf,.odt,.docx,.txt,.ods,.xlsx,.odp,.pptx,.doc,.xls,.ppt,.rtf,.md,.csv,.epub,.odg,"
     u".odf,.odb,.ott,.ots,.otp,.tex,.docm,.dotx,.pptm,.pps,.ppsx,.xlsb,.xlsm,.xmlx,.pages,"
     u".numbers,.mpp,.msg,.oft,.wks,.wp,.wp6,.wpd,.wps"},
    {kVideo, 34, 52,
     u".mp4,.mkv,.webm,.mov,.avi,.m4v,.mts,.m2ts,.3gp,.ogv,.flv,.vob,.mpg,.mpeg,.wmv,.asf,.dv,"
     u".m1p,.m1v,.m2p,.m2v,.mp2,.mpv,.qt,.vbs,.xtl"},
    {kRecordedTv, 35, 86, u".dvr-ms,.wtv"},
    {kCustom, 120, 121, {}},
};

}  // namespace

std::span<const Category> categories() {
    return kCategories;
}

const Category& categoryOf(FileTypes bit) {
    const auto* const found = std::ranges::find(kCategories, bit, &Category::bit);
    if (found == std::end(kCategories)) throw _com_error(E_INVALIDARG);
    return *found;
}

std::u16string CleanLabel(std::u16string_view label) {
    std::u16string clean(label);
    std::erase(clean, u'&');
    if (const auto tail = clean.find(u'('); tail != clean.npos) {
        clean.erase(tail);
        clean.erase(clean.find_last_not_of(u' ') + 1);
    }
    return clean;
}

std::u16string GetCategoryName(const plugin::PluginHost& host, const Category& category) {
    return CleanLabel(host.ownText(category.name));
}

std::u16string describeCategory(const plugin::PluginHost& host, const Category& category) {
    return describeKind(host, FileKind::of(host, category));
}

void AddCategoryExtensions(const plugin::PluginHost& host, const Category& category,
                           std::vector<std::u16string>& extensions) {
    const std::u16string list = category.bit == kCustom ? host.get(setting::kCustomExtensions)
                                                        : std::u16string(category.extensions);
    for (const std::u16string_view extension : split(list, u","))
        extensions.emplace_back(extension);
}

FileKind FileKind::of(const plugin::PluginHost& host, const Category& category) {
    FileKind kind{.bit = category.bit, .name = GetCategoryName(host, category)};
    AddCategoryExtensions(host, category, kind.extensions);
    return kind;
}

std::u16string describeKind(const plugin::PluginHost& host, const FileKind& kind) {
    return host.ownText(categoryOf(kind.bit).description, joined(kind.extensions, u", "));
}

FileKinds kindsOf(const plugin::PluginHost& host, FileTypes types) {
    FileKinds kinds;
    for (const Category& category : kCategories) {
        if (types & category.bit) kinds.push_back(FileKind::of(host, category));
    }
    return kinds;
}

// "2>Email>.eml,.mbox|512>Your own kinds>.abc|": names of files have none of these marks.

std::u16string toText(const FileKinds& kinds) {
    std::u16string text;
    for (const auto& [bit, name, extensions] : kinds)
        text += format(u"%u>%s>%s|", DWORD{bit}, name, joined(extensions, u","));
    return text;
}

FileKinds kindsFromText(std::u16string_view text) {
    FileKinds kinds;
    for (const std::u16string_view entry : split(text, u"|")) {
        const auto parts = split(entry, u">");
        if (parts.size() < 2) continue;
        FileKind kind{.bit = static_cast<FileTypes>(wcstol(parts[0])),
                      .name = std::u16string(parts[1])};
        const bool isKnown = std::ranges::count(kCategories, kind.bit, &Category::bit);
        const auto extensions = split(parts.size() > 2 ? parts[2] : u"", u",");
        kind.extensions.assign(extensions.begin(), extensions.end());
        if (isKnown) kinds.push_back(std::move(kind));
    }
    return kinds;
}

void AddSystemExcludes(std::u16string_view source, std::vector<std::u16string>& folders) {
    const std::string searched = toHostPath(source);
    // The freedesktop.org Trash specification gives every other disk a trash of its own.
    const std::filesystem::path disk = mountPointAbove(searched);
    const std::string user = std::to_string(getuid());
    const std::filesystem::path data = movableFolder("XDG_DATA_HOME", ".local/share");
    std::vector<std::filesystem::path> found{movableFolder("XDG_CACHE_HOME", ".cache"),
                                             data / "Trash", disk / (".Trash-" + user),
                                             disk / ".Trash" / user};
    for (const std::filesystem::path& folder : found) {
        if (!isWithin(searched, folder.native())) folders.push_back(fromHostPath(folder.native()));
    }
}

ScanCategory::ScanCategory(const FileKind& kind, std::u16string_view source,
                           const std::vector<std::u16string>& passedOver)
    : name(kind.name), extensions(kind.extensions), includePaths(std::vector<std::u16string>()) {
    std::vector<std::u16string> excluded = passedOver;
    AddSystemExcludes(source, excluded);
    excludePaths = SAFEARRAY(excluded);
}

}  // namespace tovan::ferrow
