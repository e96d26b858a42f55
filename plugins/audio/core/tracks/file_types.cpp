/*
 * Translates between file extensions and type bits by way of one table. typeOf() searches it by
 * extension and extensionsOf() by bits; the texts for messages and for file filters are built from
 * the latter. A new type therefore needs a row in kTypes, and a place in kFilterOrder as well if
 * filters are to offer it.
 */
#include "plugins/audio/core/tracks/file_types.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/volumes.h"

namespace tovan::brantor {
namespace {

using namespace file_type;

struct Type {
    TypeMask bit;
    std::u16string_view extension;
};
/// In the order of lists in messages.
constexpr Type kTypes[] = {
    {kMp3, u"mp3"},   {kWma, u"wma"},   {kWav, u"wav"}, {kCda, u"cda"},  {kM4a, u"m4a"},
    {kWpl, u"wpl"},   {kAsx, u"asx"},   {kM3u, u"m3u"}, {kM3u, u"m3u8"}, {kAc3, u"ac3"},
    {kFlac, u"flac"}, {kMpga, u"mpga"}, {kMp4, u"mp4"}, {kOgg, u"ogg"},  {kAac, u"aac"},
};
// Each bit stands here once, even kM3u with its two extensions; a bit that is missing here never
// reaches a filter.
constexpr TypeMask kFilterOrder[] = {kMp3,  kWma, kWav, kMpga, kCda, kM4a, kAc3,
                                     kFlac, kOgg, kAac, kMp4,  kWpl, kAsx, kM3u};

}  // namespace

TypeMask typeOf(std::u16string_view path) {
    const std::u16string own = toLower(typeExtension(path));
    // Has to come before substr(1), which drops the dot and would throw on an empty string.
    if (own.empty()) return 0;
    const Type* const type = std::ranges::find(kTypes, own.substr(1), &Type::extension);
    return type == std::end(kTypes) ? 0 : type->bit;
}

std::vector<std::u16string_view> extensionsOf(TypeMask types) {
    std::vector<std::u16string_view> extensions;
    for (const Type& type : kTypes) {
        if (types & type.bit) extensions.push_back(type.extension);
    }
    return extensions;
}

std::u16string BuildTypeList(TypeMask types) {
    const auto extensions = extensionsOf(types);
    return joined({extensions.begin(), extensions.end()}, u", ");
}

std::u16string BuildFileFilter(TypeMask types) {
    std::vector<std::u16string> patterns;
    for (const TypeMask bit : kFilterOrder) {
        // A type that is not asked for leaves a mask of 0 and adds nothing; kM3u adds both *.m3u
        // and *.m3u8.
        for (const auto extension : extensionsOf(types & bit)) {
            patterns.push_back(u"*." + std::u16string(extension));
        }
    }
    return format(u"(%s)|%s|", joined(patterns, u"; "), joined(patterns, u";"));
}

bool IsSupportedAudioFile(std::u16string_view path, TypeMask accepted) {
    // kSound keeps playlists and .cda out even when `accepted` has their bits.
    return typeOf(path) & accepted & kSound;
}

bool IsCDTrackFile(std::u16string_view path) {
    return typeOf(path) == kCda && GetDriveType(path) == DRIVE_CDROM;
}

int GetCDTrackNumber(std::u16string_view path) {
    constexpr std::size_t kDigitsAt = std::u16string_view(u"Track").size();
    const std::u16string name = fileName(path);
    // "Track05.cda" gives "05" and so 5; two digits are enough, as a CD has at most 99 tracks.
    return name.size() > kDigitsAt ? wcstol(name.substr(kDigitsAt, 2)) : 0;
}

}  // namespace tovan::brantor
