#include "outside/recorder/images/text_packs.h"

#include <iconv.h>
#include <libburn/libburn.h>

#include <algorithm>
#include <cerrno>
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

/// What one set of letters has no way to say becomes a question mark.
std::string convert(std::string_view text, const char* from, const char* to, std::size_t unit) {
    const iconv_t converter = iconv_open(to, from);
    std::string result;
    char* next = const_cast<char*>(text.data());
    std::size_t left = text.size();
    while (left > 0) {
        char buffer[256];
        char* end = buffer;
        std::size_t room = sizeof buffer;
        const bool stuck = iconv(converter, &next, &left, &end, &room) == std::size_t(-1);
        result.append(buffer, end);
        if (!stuck || errno == E2BIG) continue;
        result += '?';
        const std::size_t skipped = std::min(unit, left);
        next += skipped;
        left -= skipped;
    }
    iconv_close(converter);
    return result;
}

std::string encodeWestern(std::u16string_view text) {
    return convert({reinterpret_cast<const char*>(text.data()), text.size() * 2}, "UTF-16LE",
                   "ISO-8859-1", 2);
}

// Every letter of a Japanese text takes two bytes, so western ones among them are the wide ones.
constexpr char16_t kWideForms = 0xFEE0;
constexpr char16_t kWideSpace = 0x3000;

std::string encodeJapanese(std::u16string_view text) {
    std::string result;
    for (const char16_t letter : text) {
        const char16_t wide = letter == u' '                   ? kWideSpace
                              : letter > u' ' && letter < 0x7F ? letter + kWideForms
                                                               : letter;
        const std::string bytes =
            convert({reinterpret_cast<const char*>(&wide), 2}, "UTF-16LE", "CP932", 2);
        result += bytes.size() == 2 ? bytes : "\x81\x48";
    }
    return result;
}

std::u16string decodeJapanese(const std::string& bytes) {
    std::u16string text = fromUtf8(convert(bytes, "CP932", "UTF-8", 1));
    for (char16_t& letter : text) {
        if (letter == kWideSpace) letter = u' ';
        if (letter > u' ' + kWideForms && letter < 0x7F + kWideForms) letter -= kWideForms;
    }
    return text;
}

struct TextKind {
    std::u16string CdText::*text;
    int pack;
};

constexpr TextKind kKinds[] = {
    {&CdText::title, 0x80},
    {&CdText::performer, 0x81},
    {&CdText::composer, 0x83},
};
constexpr int kFactsPack = 0x8F;

/// One of the two sets of texts: `member` leads to it, in a disc as in a track.
template <class Set>
void attach(burn_session* session, std::span<burn_track* const> tracks, const Disc& disc, bool wide,
            std::size_t longest, Set set) {
    const int block = wide;
    for (const TextKind& kind : kKinds) {
        const auto used = [&](const Track& track) { return !(set(track).*kind.text).empty(); };
        if ((set(disc).*kind.text).empty() && std::ranges::none_of(disc.tracks, used)) continue;
        const auto payload = [&](const CdText& text) {
            const std::u16string_view part =
                std::u16string_view(text.*kind.text).substr(0, longest);
            return wide ? encodeJapanese(part) + std::string(2, '\0') : encodeWestern(part) + '\0';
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

namespace {

/// Empty when the texts are too many for the lead-in.
std::string makePacks(const Disc& disc, std::size_t longest) {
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
    attach(session.get(), tracks, disc, false, longest, kWesternSet);
    attach(session.get(), tracks, disc, true, longest, kJapaneseSet);

    unsigned char* packs = nullptr;
    int count = 0;
    const int made = burn_cdtext_from_session(session.get(), &packs, &count, 0);
    const std::unique_ptr<unsigned char, decltype(&std::free)> owned(packs, std::free);
    if (made <= 0) return {};
    return {reinterpret_cast<char*>(packs), static_cast<std::size_t>(count) * kPackSize};
}

}  // namespace

std::string writeTextPacks(const Disc& disc) {
    if (!hasAny(disc, kWesternSet) && !hasAny(disc, kJapaneseSet)) return {};
    startBurnLibrary();
    // There is room for some 3,000 letters. Rather than none, players show the beginnings.
    for (const std::size_t longest : {160, 80, 40, 20, 10, 5}) {
        std::string packs = makePacks(disc, longest);
        if (!packs.empty()) return packs;
    }
    throw Failure(Result::invalid, takeUnitTrouble().text);
}

namespace {

/// 18 bytes: what it is, where it belongs, 12 bytes of text, a checksum.
struct Pack {
    std::string_view bytes;

    int at(std::size_t offset) const { return static_cast<unsigned char>(bytes[offset]); }
    int kind() const { return at(0); }
    int track() const { return at(1) & 0x7F; }
    int block() const { return at(3) >> 4 & 7; }
    bool wide() const { return at(3) & 0x80; }
    std::string_view text() const { return bytes.substr(4, 12); }
};

std::vector<Pack> packsOf(std::string_view bytes, int block, int kind) {
    std::vector<Pack> packs;
    for (; bytes.size() >= kPackSize; bytes.remove_prefix(kPackSize)) {
        const Pack pack{bytes.substr(0, kPackSize)};
        if (pack.block() == block && pack.kind() == kind) packs.push_back(pack);
    }
    return packs;
}

/// The texts of a kind lie one after the other, for the disc and then for each track.
std::vector<std::string> textsOf(const std::vector<Pack>& packs) {
    std::string all;
    for (const Pack& pack : packs) all += pack.text();
    const std::size_t width = packs.front().wide() ? 2 : 1;
    std::vector<std::string> texts(1);
    for (std::size_t i = 0; i + width <= all.size(); i += width) {
        const std::string letter = all.substr(i, width);
        if (letter == std::string(width, '\0'))
            texts.emplace_back();
        else
            texts.back() += letter;
    }
    return texts;
}

}  // namespace

void readTextPacks(const std::string& packs, Disc& disc) {
    for (int block = 0; block < 8; ++block) {
        const std::vector<Pack> facts = packsOf(packs, block, kFactsPack);
        const bool japanese = !facts.empty() && facts.front().at(4) == kJapanese;
        // Further western languages are left to players that let people choose.
        if (!japanese && block > 0) continue;
        for (const TextKind& kind : kKinds) {
            const std::vector<Pack> found = packsOf(packs, block, kind.pack);
            if (found.empty()) continue;
            auto track = static_cast<std::size_t>(found.front().track());
            std::string before;
            for (std::string text : textsOf(found)) {
                if (track > disc.tracks.size()) break;
                // A tab, or two, stands for the same text as before.
                if (text == "\t" || text == "\t\t") text = before;
                before = text;
                CdText& into = track == 0 ? (japanese ? disc.japanese : disc.text)
                               : japanese ? disc.tracks[track - 1].japanese
                                          : disc.tracks[track - 1].text;
                into.*kind.text = japanese ? decodeJapanese(text)
                                           : fromUtf8(convert(text, "ISO-8859-1", "UTF-8", 1));
                ++track;
            }
        }
    }
}

}  // namespace tovan::recorder
