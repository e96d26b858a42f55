#include "outside/tags/tags.h"

#include <taglib/fileref.h>
#include <taglib/id3v1tag.h>
#include <taglib/id3v2tag.h>
#include <taglib/infotag.h>
#include <taglib/mpegfile.h>
#include <taglib/oggfile.h>
#include <taglib/oggpageheader.h>
#include <taglib/tfilestream.h>
#include <taglib/wavfile.h>
#include <taglib/xingheader.h>

#include <set>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

std::u16string textOf(const TagLib::String& value) {
    // Its wide characters are UTF-16 code units.
    const std::u16string text(value.begin(), value.end());
    return std::u16string(trim(text));
}

/// ID3v1 and RIFF INFO do not tell in which encoding their texts are.
template <class Handler>
class AnsiTexts : public Handler {
  public:
    TagLib::String parse(const TagLib::ByteVector& data) const override {
        // A field of fixed length may be filled up with zeros.
        const std::string bytes(data.data(), data.size());
        return {toUtf8(fromAnsi(bytes.c_str())), TagLib::String::UTF8};
    }
};

void readOldTextsAsTheyAre() {
    static const struct Handlers {
        Handlers() {
            TagLib::ID3v1::Tag::setStringHandler(&id3v1);
            TagLib::RIFF::Info::Tag::setStringHandler(&info);
        }
        AnsiTexts<TagLib::ID3v1::StringHandler> id3v1;
        AnsiTexts<TagLib::RIFF::Info::StringHandler> info;
    } kHandlers;
}

/// Those of ID3v2 may be in another encoding than they say.
void rereadTexts(FileTags& tags) {
    const std::u16string all = tags.title + u'\n' + tags.artist + u'\n' + tags.album;
    for (std::u16string* text : {&tags.title, &tags.artist, &tags.album, &tags.genre})
        *text = rereadLatin1(*text, all);
}

/// TagLib would make an English name of it.
std::optional<int> id3v1GenreOf(TagLib::File* file) {
    auto* const mpeg = dynamic_cast<TagLib::MPEG::File*>(file);
    if (!mpeg || !mpeg->hasID3v1Tag()) return std::nullopt;
    if (mpeg->hasID3v2Tag() && !mpeg->ID3v2Tag()->genre().isEmpty()) return std::nullopt;
    return static_cast<int>(mpeg->ID3v1Tag()->genreNumber());
}

/// Of a WAV file TagLib offers only the ID3v2 tag, while most have RIFF INFO alone.
const TagLib::Tag& tagOf(const TagLib::FileRef& file) {
    const auto* const wave = dynamic_cast<const TagLib::RIFF::WAV::File*>(file.file());
    return wave && wave->hasInfoTag() && file.tag()->isEmpty() ? *wave->InfoTag() : *file.tag();
}

/// Of files without a header that tells their length, TagLib takes the first frame for all.
bool changesBitRate(TagLib::MPEG::File& file) {
    constexpr int kPlaces = 4;
    constexpr int kFramesThere = 8;
    const long first = file.firstFrameOffset();
    std::set<int> rates;
    for (int place = 0; place < kPlaces; ++place) {
        long at = file.nextFrameOffset(first + (file.length() - first) / kPlaces * place);
        for (int i = 0; i < kFramesThere && at >= 0; ++i) {
            const TagLib::MPEG::Header frame(&file, at, /*checkLength=*/false);
            if (!frame.isValid()) break;
            rates.insert(frame.bitrate());
            at += frame.frameLength();
        }
    }
    return rates.size() > 1;
}

/// Files may be joined, as recorded broadcasts are. TagLib then takes the length of one of them for
/// that of all.
bool isWholeLengthKnown(TagLib::File* file) {
    if (auto* const ogg = dynamic_cast<TagLib::Ogg::File*>(file)) {
        const auto* const first = ogg->firstPageHeader();
        const auto* const last = ogg->lastPageHeader();
        return first && last && first->streamSerialNumber() == last->streamSerialNumber();
    }
    auto* const mpeg = dynamic_cast<TagLib::MPEG::File*>(file);
    if (!mpeg || !mpeg->audioProperties()) return true;
    const auto* const told = mpeg->audioProperties()->xingHeader();
    if (!told || !told->isValid()) return !changesBitRate(*mpeg);
    // Tags and the rest of a cluster are no more.
    constexpr long kMostBehindSound = 32 << 10;
    const long end = mpeg->firstFrameOffset() + long{told->totalSize()};
    return told->totalSize() == 0 || mpeg->length() <= end + kMostBehindSound;
}

}  // namespace

std::optional<FileTags> readFileTags(std::u16string_view path) {
    readOldTextsAsTheyAre();
    const std::string host = findHostPath(path);
    TagLib::FileStream stream(host.c_str(), /*openReadOnly=*/true);
    if (!stream.isOpen()) return std::nullopt;
    const TagLib::FileRef file(&stream, true, TagLib::AudioProperties::Fast);
    if (file.isNull() || !file.tag()) return std::nullopt;

    const TagLib::Tag& tag = tagOf(file);
    const std::optional<int> genreNumber = id3v1GenreOf(file.file());
    const TagLib::AudioProperties* const sound = file.audioProperties();
    FileTags tags{.title = textOf(tag.title()),
                  .artist = textOf(tag.artist()),
                  .album = textOf(tag.album()),
                  .genre = genreNumber ? u"" : textOf(tag.genre()),
                  .genreNumber = genreNumber,
                  .milliseconds =
                      sound && isWholeLengthKnown(file.file()) ? sound->lengthInMilliseconds() : 0};
    if (dynamic_cast<TagLib::MPEG::File*>(file.file())) rereadTexts(tags);
    return tags;
}

}  // namespace tovan
