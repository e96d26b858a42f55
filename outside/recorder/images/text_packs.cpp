/*
 * Turns the titles, performers and composers of a disc into CD-Text packs and back. For writing,
 * each set of letters in use becomes a block: writeBlock encodes the texts, PackWriter cuts them
 * into packs, and packs of facts about all blocks close each one. Before that, longestText
 * searches for the greatest length at which the blocks keep within their number of packs, and
 * longer texts are cut there. Reading picks packs by block and kind, joins their text and splits
 * it at the zeros. fillBothBlocks copies texts between the two sets, and changedTexts tells which
 * ones writing alters or loses.
 */
#include "outside/recorder/images/text_packs.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <span>
#include <utility>
#include <vector>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"
#include "platform/base/transliterate.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kPackSize = 18;
constexpr std::size_t kTextSize = 12;
constexpr int kWestern = 0x00;
constexpr int kJapanese = 0x80;
constexpr int kEnglishLanguage = 0x09;
constexpr int kJapaneseLanguage = 0x69;

/// Rather than question marks in the place of all letters, players show nothing.
std::string encodeWestern(std::u16string_view text) {
    const std::u16string spelled = transliterateToLatin1(text);
    return hasOtherAlphabet(spelled) ? "" : toEncoding(spelled, "ISO-8859-1");
}

// Judges the text as it is after transliteration, so "Łódź" passes as "Lódz". An empty text passes
// too; changedTexts rules that out first.
bool isWestern(std::u16string_view text) {
    return std::ranges::all_of(transliterateToLatin1(text),
                               [](char16_t letter) { return letter <= u'ÿ'; });
}

// ASCII passes because encodeJapanese widens it. Anything else must take two bytes in CP932, which
// half-width katakana, at one byte, do not.
bool isJapanese(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t letter) {
        return letter <= u'~' || toEncoding({&letter, 1}, "CP932").size() == 2;
    });
}

// Every letter of a Japanese text takes two bytes, so western ones among them are the wide ones.
constexpr char16_t kWideForms = 0xFEE0;
// The wide space lies apart from the other wide forms, which run from U+FF01 to U+FF5E, so the
// fixed distance does not lead to it.
constexpr char16_t kWideSpace = 0x3000;

// Gives exactly two bytes for each UTF-16 unit, on which PackWriter relies to count letters and
// textsOf to find the ends. "A", U+0041, becomes U+FF21 before it is encoded; what does not come
// out as two bytes is replaced by a fixed pair.
std::string encodeJapanese(std::u16string_view text) {
    std::string result;
    for (const char16_t letter : text) {
        const char16_t wide = letter == u' '                   ? kWideSpace
                              : letter > u' ' && letter < 0x7F ? letter + kWideForms
                                                               : letter;
        const std::string bytes = toEncoding({&wide, 1}, "CP932");
        result += bytes.size() == 2 ? bytes : "\x81\x48";
    }
    return result;
}

// Undoes the widening. It cannot tell letters that were wide from the start, so these come back
// narrow as well.
std::u16string decodeJapanese(const std::string& bytes) {
    std::u16string text = fromEncoding(bytes, "CP932");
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

// Writing, reading and forEachText all go by this table. The low four bits of a pack's kind also
// choose its counter in factsAbout.
constexpr TextKind kKinds[] = {
    {&CdText::title, 0x80},
    {&CdText::performer, 0x81},
    {&CdText::composer, 0x83},
};
constexpr int kFactsPack = 0x8F;
// Three packs hold 36 bytes, just enough for the languages of eight blocks, which begin at byte
// 28.
constexpr int kFactPacks = 3;
constexpr int kMostPacks = 255;

/// Puts the texts of one language into packs: 4 bytes that say what it is and where it belongs, 12
/// bytes of text, and a checksum. Texts are always written out: the sign for "the same as before"
/// is misread by many programs where letters take two bytes.
class PackWriter {
  public:
    PackWriter(int block, bool wide) : block_(block), wide_(wide) {}

    int count() const { return static_cast<int>(packs_.size() / kPackSize); }
    bool wide() const { return wide_; }
    const std::string& packs() const { return packs_; }

    /// Texts of a kind, that of the disc before those of the tracks, each with its end.
    void add(int kind, std::span<const std::string> texts) {
        // Packs take no notice of where texts end: `pending` runs on from one to the next, and
        // `place` tells where its first byte came from. "Hello" and "Wonderful" with their zeros
        // make 16 bytes: the first pack holds "Hello", a zero and "Wonder", at track 0, letter 0;
        // the second holds "ful" and zeros, at track 1, letter 6. Wide texts have an even length,
        // so no letter is split between packs.
        std::string pending;
        Place place;
        for (std::size_t track = 0; track < texts.size(); ++track) {
            for (std::size_t i = 0; i < texts[track].size(); ++i) {
                if (pending.empty()) place = {track, i / (wide_ ? 2 : 1)};
                pending += texts[track][i];
                if (pending.size() == kTextSize) addPack(kind, place, std::exchange(pending, {}));
            }
        }
        if (!pending.empty()) addPack(kind, place, std::move(pending));
    }

    void addFacts(std::string_view facts) {
        // For these packs the track byte holds their own number, 0 to 2.
        for (std::size_t i = 0; i * kTextSize < facts.size(); ++i) {
            addPack(kFactsPack, {i, 0}, std::string(facts.substr(i * kTextSize, kTextSize)));
        }
    }

  private:
    struct Place {
        std::size_t track = 0;
        /// Letters of the text that stand in packs before.
        std::size_t letters = 0;
    };

    void addPack(int kind, Place place, std::string text) {
        text.resize(kTextSize);
        // Only four bits are left for this, so a pack that begins at letter 20 says 15.
        const auto letters = static_cast<int>(std::min<std::size_t>(place.letters, 15));
        // count() is taken before the pack is appended, so numbers begin at 0 in each block. The
        // fourth byte shares its bits: wide, block 1 and letter 6 give 0x80 | 0x10 | 6 = 0x96.
        std::string pack{static_cast<char>(kind), static_cast<char>(place.track),
                         static_cast<char>(count()),
                         static_cast<char>((wide_ ? 0x80 : 0) | block_ << 4 | letters)};
        pack += text;
        const unsigned sum = checksum(pack);
        packs_ += pack;
        packs_ += {static_cast<char>(sum >> 8), static_cast<char>(sum)};
    }

    // A CRC-16 with polynomial 0x1021, highest bit first, inverted at the end. Bits above the 16th
    // pile up in `sum` but never come back down, and addPack stores only the low two bytes.
    static unsigned checksum(std::string_view bytes) {
        unsigned sum = 0;
        for (const char byte : bytes) {
            sum ^= static_cast<unsigned char>(byte) << 8;
            for (int bit = 0; bit < 8; ++bit) sum = sum & 0x8000 ? sum << 1 ^ 0x1021 : sum << 1;
        }
        return ~sum;
    }

    int block_;
    bool wide_;
    std::string packs_;
};

/// Each text of the disc and its tracks, in both blocks.
void forEachText(auto& disc, auto visit) {
    // Generic, so that it takes the disc and its tracks alike, and passes on whether they are
    // const: fillBothBlocks writes through it. The disc comes first, then the tracks in order.
    const auto visitAll = [&](auto& of) {
        for (const TextKind& kind : kKinds) visit(of.text.*kind.text, of.japanese.*kind.text);
    };
    visitAll(disc);
    std::ranges::for_each(disc.tracks, visitAll);
}

constexpr auto kWesternSet = [](const auto& of) -> const CdText& { return of.text; };
constexpr auto kJapaneseSet = [](const auto& of) -> const CdText& { return of.japanese; };

bool hasAny(const Disc& disc, auto set) {
    return !set(disc).empty() || std::ranges::any_of(disc.tracks, [&](const Track& track) {
        return !set(track).empty();
    });
}

template <class Set>
PackWriter writeBlock(const Disc& disc, std::size_t longest, int number, bool wide, Set set) {
    PackWriter block(number, wide);
    // A kind is written for the disc and all tracks or not at all. Readers find a track by
    // counting ends, so even an empty text must leave its zero, or two in a wide block.
    for (const TextKind& kind : kKinds) {
        bool isUsed = false;
        std::vector<std::string> texts;
        const auto add = [&](const auto& of) {
            const auto text = beginningOf(set(of).*kind.text, longest);
            isUsed = isUsed || !text.empty();
            texts.push_back(wide ? encodeJapanese(text) + std::string(2, '\0')
                                 : encodeWestern(text) + '\0');
        };
        add(disc);
        std::ranges::for_each(disc.tracks, add);
        if (isUsed) block.add(kind.pack, texts);
    }
    return block;
}

/// What players must know before they read a block, also about the other ones.
std::string factsAbout(const PackWriter& block, std::span<const PackWriter> all,
                       std::size_t tracks) {
    std::string facts(kFactPacks * kTextSize, '\0');
    facts[0] = static_cast<char>(block.wide() ? kJapanese : kWestern);
    facts[1] = 1;
    facts[2] = static_cast<char>(tracks);
    constexpr std::size_t kCounts = 4;
    constexpr std::size_t kLastPacks = 20;
    constexpr std::size_t kLanguages = 28;
    for (std::size_t at = 0; at < block.packs().size(); at += kPackSize) {
        // Title packs, 0x80, are counted in byte 4, performers in 5 and composers in 7.
        ++facts[kCounts + (static_cast<unsigned char>(block.packs()[at]) & 0x0F)];
    }
    // Set by hand, because the block does not contain its packs of facts yet.
    facts[kCounts + (kFactsPack & 0x0F)] = kFactPacks;
    for (std::size_t i = 0; i < all.size(); ++i) {
        // The number of the block's last pack. With 10 packs of text there will be 13, numbered 0
        // to 12.
        facts[kLastPacks + i] = static_cast<char>(all[i].count() + kFactPacks - 1);
        facts[kLanguages + i] =
            static_cast<char>(all[i].wide() ? kJapaneseLanguage : kEnglishLanguage);
    }
    return facts;
}

/// None when the texts are too many for the lead-in.
std::optional<std::string> makePacks(const Disc& disc, std::size_t longest) {
    std::vector<PackWriter> blocks;
    if (hasAny(disc, kWesternSet)) {
        blocks.push_back(writeBlock(disc, longest, 0, false, kWesternSet));
    }
    if (hasAny(disc, kJapaneseSet)) {
        // Blocks are numbered without a gap: the Japanese one is 1 behind a western one, but 0
        // when it stands alone.
        const auto number = static_cast<int>(blocks.size());
        blocks.push_back(writeBlock(disc, longest, number, true, kJapaneseSet));
    }
    std::string packs;
    // A copy on purpose: addFacts must not lengthen the packs in `blocks`, because factsAbout adds
    // kFactPacks to each count there, also for the blocks that come later.
    for (PackWriter block : blocks) {
        if (block.count() + kFactPacks > kMostPacks) return std::nullopt;
        block.addFacts(factsAbout(block, blocks, disc.tracks.size()));
        packs += block.packs();
    }
    return packs;
}

/// How many letters of each text there is room for.
std::size_t longestText(const Disc& disc) {
    constexpr std::size_t kLongestText = 160;
    // There is room for some 3,000 letters. Rather than none, players show the beginnings.
    const auto lengths = std::views::iota(std::size_t{1}, kLongestText + 1);
    // A binary search, which works because longer beginnings never need fewer packs. Lengths start
    // at 1, so the index of the first that fails is the last that fits: if 22 is too long, the
    // index is 21. When all fit, it is 160.
    const auto tooLong = std::ranges::partition_point(
        lengths, [&](std::size_t longest) { return makePacks(disc, longest).has_value(); });
    return static_cast<std::size_t>(tooLong - lengths.begin());
}

}  // namespace

std::string writeTextPacks(const Disc& disc) {
    return makePacks(disc, longestText(disc)).value();
}

ChangedTexts changedTexts(const Disc& disc) {
    const std::size_t longest = longestText(disc);
    ChangedTexts changed;
    // Keeps the first text of each sort as an example, in the order of forEachText.
    const auto note = [](std::u16string& first, const std::u16string& text) {
        if (first.empty()) first = text;
    };
    forEachText(disc, [&](const std::u16string& western, const std::u16string& japanese) {
        const std::u16string& text = western.empty() ? japanese : western;
        const bool isWritable =
            (!western.empty() && isWestern(western)) || (!japanese.empty() && isJapanese(japanese));
        // A text that neither block can show in full is reported as that alone. Empty pairs come
        // here too, but noting an empty text changes nothing.
        if (!isWritable) return note(changed.unwritable, text);
        if (text.size() > longest) note(changed.shortened, text);
        if (japanese.empty() && isRespelledInLatin1(western)) note(changed.respelled, western);
    });
    changed.spelling = transliterateToLatin1(changed.respelled);
    return changed;
}

void fillBothBlocks(Disc& disc) {
    bool isJapaneseNeeded = false;
    // Whether a Japanese block is needed may turn out only at the last text, so this pass looks at
    // all of them before the next one fills anything in.
    forEachText(disc, [&](std::u16string& western, const std::u16string& japanese) {
        if (western.empty()) western = japanese;
        isJapaneseNeeded |=
            !japanese.empty() ||
            (hasOtherAlphabet(transliterateToLatin1(western)) && isJapanese(western));
    });
    if (!isJapaneseNeeded) return;
    // Texts with letters that CP932 lacks are left out here, and stay in the western set only.
    forEachText(disc, [](const std::u16string& western, std::u16string& japanese) {
        if (japanese.empty() && isJapanese(western)) japanese = western;
    });
}

namespace {

/// 18 bytes: what it is, where it belongs, 12 bytes of text, a checksum.
struct Pack {
    // A view into the string given to readTextPacks, which must outlive the pack.
    std::string_view bytes;

    // Through unsigned char, or bytes from 0x80 up would turn negative and match no kind.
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
    // There must be at least one pack, as the first decides on the width. Zeros that pad the last
    // pack yield further empty texts, which the caller drops by its count of tracks.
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

// The disc must have its tracks already: their number decides which texts are taken, and none are
// added.
void readTextPacks(const std::string& packs, Disc& disc) {
    for (int block = 0; block < 8; ++block) {
        const std::vector<Pack> facts = packsOf(packs, block, kFactsPack);
        // Byte 4 is the first behind the header, where factsAbout puts the set of letters. Without
        // facts, block 0 counts as western.
        const bool japanese = !facts.empty() && facts.front().at(4) == kJapanese;
        // Further western languages are left to players that let people choose.
        if (!japanese && block > 0) continue;
        for (const TextKind& kind : kKinds) {
            const std::vector<Pack> found = packsOf(packs, block, kind.pack);
            if (found.empty()) continue;
            // The first pack need not belong to the disc; texts are counted on from the track that
            // it names.
            auto track = static_cast<std::size_t>(found.front().track());
            std::string before;
            for (std::string text : textsOf(found)) {
                if (track > disc.tracks.size()) break;
                // A tab, or two, stands for the same text as before.
                if (text == "\t" || text == "\t\t") text = before;
                // Stored after a tab has been replaced, so that several tabs in a row all repeat
                // the same text.
                before = text;
                CdText& into = track == 0 ? (japanese ? disc.japanese : disc.text)
                               : japanese ? disc.tracks[track - 1].japanese
                                          : disc.tracks[track - 1].text;
                into.*kind.text =
                    japanese ? decodeJapanese(text) : fromEncoding(text, "ISO-8859-1");
                ++track;
            }
        }
    }
}

}  // namespace tovan::recorder
