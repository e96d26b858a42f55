#include "outside/recorder/images/text_packs.h"

#include <cdio/cdtext.h>
#include <iconv.h>
#include <libburn/libburn.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <span>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/drives/burn_library.h"
#include "platform/base/text.h"

namespace tovan::recorder {

using namespace burn;

namespace {

constexpr std::size_t kPackSize = 18;
constexpr int kWestern = 0x00;
constexpr int kJapanese = 0x80;
constexpr int kEnglishLanguage = 0x09;
constexpr int kJapaneseLanguage = 0x69;

/// What the letters of a set cannot say becomes a question mark.
std::string encode(const std::u16string& text, const char* letters) {
    const iconv_t converter = iconv_open(letters, "UTF-16LE");
    std::string result;
    char* from = reinterpret_cast<char*>(const_cast<char16_t*>(text.data()));
    std::size_t left = text.size() * 2;
    while (left > 0) {
        char buffer[256];
        char* to = buffer;
        std::size_t room = sizeof buffer;
        const bool stuck = iconv(converter, &from, &left, &to, &room) == std::size_t(-1);
        result.append(buffer, to);
        if (stuck && room > sizeof buffer / 2) {
            result += '?';
            from += 2;
            left -= 2;
        }
    }
    iconv_close(converter);
    return result;
}

struct TextKind {
    std::u16string CdText::*text;
    int pack;
    cdtext_field_t field;
};

constexpr TextKind kKinds[] = {
    {&CdText::title, 0x80, CDTEXT_FIELD_TITLE},
    {&CdText::performer, 0x81, CDTEXT_FIELD_PERFORMER},
    {&CdText::composer, 0x83, CDTEXT_FIELD_COMPOSER},
};

/// One of the two sets of texts: `member` leads to it, in a disc as in a track.
template <class Set>
void attach(burn_session* session, std::span<burn_track* const> tracks, const Disc& disc, int block,
            const char* letters, Set set) {
    const bool wide = block > 0;
    for (const TextKind& kind : kKinds) {
        const auto used = [&](const Track& track) { return !(set(track).*kind.text).empty(); };
        if ((set(disc).*kind.text).empty() && std::ranges::none_of(disc.tracks, used)) continue;
        const auto payload = [&](const CdText& text) {
            return encode(text.*kind.text, letters) + std::string(wide ? 2 : 1, '\0');
        };
        std::string text = payload(set(disc));
        auto* bytes = reinterpret_cast<unsigned char*>(text.data());
        burn_session_set_cdtext(session, block, kind.pack, nullptr, bytes,
                                static_cast<int>(text.size()), wide);
        for (std::size_t i = 0; i < tracks.size(); ++i) {
            text = payload(set(disc.tracks[i]));
            bytes = reinterpret_cast<unsigned char*>(text.data());
            burn_track_set_cdtext(tracks[i], block, kind.pack, nullptr, bytes,
                                  static_cast<int>(text.size()), wide);
        }
    }
}

constexpr auto kWesternSet = [](const auto& of) -> const CdText& { return of.text; };
constexpr auto kJapaneseSet = [](const auto& of) -> const CdText& { return of.japanese; };

bool hasAny(const Disc& disc, auto set) {
    return !set(disc).empty() || std::ranges::any_of(disc.tracks, [&](const Track& track) {
        return !set(track).empty();
    });
}

}  // namespace

std::string writeTextPacks(const Disc& disc) {
    const bool western = hasAny(disc, kWesternSet);
    const bool japanese = hasAny(disc, kJapaneseSet);
    if (!western && !japanese) return {};

    startBurnLibrary();
    const std::unique_ptr<burn_session, decltype(&burn_session_free)> session(burn_session_create(),
                                                                              burn_session_free);
    std::vector<burn_track*> tracks;
    for (std::size_t i = 0; i < disc.tracks.size(); ++i) {
        burn_track* const track = burn_track_create();
        burn_track_define_data(track, 0, 0, 0, BURN_AUDIO);
        burn_session_add_track(session.get(), track, BURN_POS_END);
        tracks.push_back(track);
        burn_track_free(track);
    }
    int letters[8] = {kWestern, kJapanese};
    int copyrights[8] = {};
    int languages[8] = {kEnglishLanguage, kJapaneseLanguage};
    burn_session_set_cdtext_par(session.get(), letters, copyrights, languages, 0);
    attach(session.get(), tracks, disc, 0, "ISO-8859-1", kWesternSet);
    if (japanese) attach(session.get(), tracks, disc, 1, "CP932", kJapaneseSet);

    unsigned char* packs = nullptr;
    int count = 0;
    if (burn_cdtext_from_session(session.get(), &packs, &count, 0) <= 0)
        throw Failure(Result::invalid, takeUnitTrouble().text);
    const std::unique_ptr<unsigned char, decltype(&std::free)> owned(packs, std::free);
    return {reinterpret_cast<char*>(packs), static_cast<std::size_t>(count) * kPackSize};
}

void readTextPacks(const std::string& packs, Disc& disc) {
    const std::unique_ptr<cdtext_t, decltype(&cdtext_destroy)> texts(cdtext_init(), cdtext_destroy);
    std::string bytes = packs;
    if (cdtext_data_init(texts.get(), reinterpret_cast<std::uint8_t*>(bytes.data()),
                         bytes.size()) != 0)
        return;
    const auto take = [&](cdtext_lang_t language, auto set) {
        if (!cdtext_select_language(texts.get(), language)) return;
        for (const TextKind& kind : kKinds) {
            for (std::size_t i = 0; i <= disc.tracks.size(); ++i) {
                const char* const text =
                    cdtext_get_const(texts.get(), kind.field, static_cast<track_t>(i));
                if (!text) continue;
                CdText& into = i == 0 ? set(disc) : set(disc.tracks[i - 1]);
                into.*kind.text = fromUtf8(text);
            }
        }
    };
    const cdtext_lang_t first = cdtext_get_language(texts.get());
    if (first != CDTEXT_LANGUAGE_JAPANESE) take(first, [](auto& of) -> CdText& { return of.text; });
    take(CDTEXT_LANGUAGE_JAPANESE, [](auto& of) -> CdText& { return of.japanese; });
}

}  // namespace tovan::recorder
