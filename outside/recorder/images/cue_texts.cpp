#include "outside/recorder/images/cue_texts.h"

#include <map>
#include <optional>
#include <utility>

#include "outside/recorder/images/cue_line.h"
#include "outside/recorder/images/text_packs.h"
#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/base/transliterate.h"

namespace tovan::recorder {

namespace {

constexpr const char* kLatin1 = "ISO-8859-1";
constexpr const char* kAscii = "US-ASCII";
constexpr std::u16string_view kLetters = u"LETTERS";

constexpr std::u16string CdText::*kSheetTexts[] = {&CdText::title, &CdText::performer,
                                                   &CdText::composer};
/// With their places there.
constexpr std::pair<std::u16string_view, std::size_t> kSheetLines[] = {
    {u"TITLE", 0}, {u"PERFORMER", 1}, {u"SONGWRITER", 2}, {u"COMPOSER", 2}};

struct ToldTexts {
    /// By the track, or 0 for the disc, and the place in kSheetTexts. An empty text is a choice, a
    /// missing one is not.
    std::map<std::pair<std::size_t, std::size_t>, std::u16string> texts;
    /// As its remark tells them. Sheets of earlier versions have none.
    std::optional<SheetLetters> letters;
    SheetLetters lettersBesideFile = SheetLetters::latin1;
};

ToldTexts textsOf(std::u16string_view sheet) {
    ToldTexts told;
    std::size_t track = 0;
    for (std::u16string_view line : split(sheet, u"\r\n")) {
        const std::u16string name = toUpper(nextWord(line));
        if (name == u"TRACK") ++track;
        if (name == u"FILE") told.lettersBesideFile = lettersBeside(line);
        if (name == u"REM" && nextWord(line) == kLetters)
            told.letters =
                rest(line) == fromUtf8(kAscii) ? SheetLetters::ascii : SheetLetters::latin1;
        for (const auto& [command, text] : kSheetLines)
            if (command == name) told.texts[{track, text}] = rest(line);
    }
    return told;
}

/// The same texts as the suite writes them, in Latin-1: a guess at a sheet's encoding may go wrong.
/// Those in UTF-8 are not its own.
ToldTexts textsInLatin1(std::string_view sheet) {
    ToldTexts told = textsOf(fromEncoding(sheet, kLatin1));
    std::erase_if(told.texts, [](const auto& each) {
        const std::string bytes = toEncoding(each.second, kLatin1);
        std::string_view others = bytes;
        decodeText(others, "UTF-8");
        return others.empty();
    });
    return told;
}

SheetLetters lettersOf(const ToldTexts& told) {
    if (told.letters) return *told.letters;
    // The name of the image has decided that, which may have another by now.
    const auto isPlain = [](const auto& each) {
        return lettersBeside(each.second) == SheetLetters::latin1;
    };
    return std::ranges::all_of(told.texts, isPlain) ? SheetLetters::ascii : told.lettersBesideFile;
}

bool lacksWesternLetters(std::u16string_view text) {
    return hasOtherAlphabet(transliterateToLatin1(text));
}

std::string spelled(std::u16string_view text, SheetLetters letters) {
    std::string result = letters == SheetLetters::latin1
                             ? toEncoding(transliterateToLatin1(text), kLatin1)
                             : toEncoding(transliterateToAscii(text), kAscii);
    std::ranges::replace_if(
        result, [](char c) { return c == '"' || c == '\n' || c == '\r'; }, '\'');
    return result;
}

/// Whether the suite has written this for a text that the CD-Text has so.
bool isAsWritten(std::u16string_view told, const std::u16string& western,
                 const std::u16string& japanese, SheetLetters letters) {
    const std::u16string& text = western.empty() ? japanese : western;
    // Earlier versions had question marks for the words that no CD-Text can hold.
    if (text.empty() && (told.starts_with(u"??") || told.find(u" ??") != told.npos)) return true;
    const std::u16string written = fromEncoding(spelled(text, letters), kLatin1);
    if (!lacksWesternLetters(text)) return told == written;
    // Question marks stand for its letters, and whoever types the text replaces them. Behind them
    // it may go on, since the CD-Text has less room.
    return told.starts_with(written.substr(0, written.rfind(u'?') + 1));
}

/// A translation stays, but not the same text in Japanese letters.
void correct(std::u16string& western, std::u16string& japanese, const std::u16string& told) {
    const bool isTranslated = !western.empty() && transliterateToLatin1(japanese) != western;
    if (!isTranslated || told.empty() || lacksWesternLetters(told)) japanese.clear();
    western = told;
}

}  // namespace

std::string lettersRemark(SheetLetters letters) {
    return "REM " + toUtf8(kLetters) + " " + (letters == SheetLetters::latin1 ? kLatin1 : kAscii) +
           "\n";
}

std::string sheetSpelling(const std::u16string& western, const std::u16string& japanese,
                          SheetLetters letters) {
    return japanese.empty() && lacksWesternLetters(western) ? "" : spelled(western, letters);
}

void readSheetTexts(std::u16string_view sheet, std::string_view bytes, const std::string& packs,
                    Disc& disc) {
    readTextPacks(packs, disc);
    const ToldTexts told = textsOf(sheet);
    const ToldTexts inLatin1 = textsInLatin1(bytes);
    const SheetLetters letters = lettersOf(inLatin1);
    bool isCorrected = false;
    for (const auto& [place, text] : told.texts) {
        const auto& [track, kind] = place;
        const auto member = kSheetTexts[kind];
        std::u16string& western = (track ? disc.tracks.at(track - 1).text : disc.text).*member;
        std::u16string& japanese =
            (track ? disc.tracks.at(track - 1).japanese : disc.japanese).*member;
        const auto own = inLatin1.texts.find(place);
        if (isAsWritten(own == inLatin1.texts.end() ? text : own->second, western, japanese,
                        letters))
            continue;
        correct(western, japanese, text);
        isCorrected = true;
    }
    if (isCorrected) fillBothBlocks(disc);
}

}  // namespace tovan::recorder
