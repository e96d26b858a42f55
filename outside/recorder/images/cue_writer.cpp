#include "outside/recorder/images/cue_sheet.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "platform/base/code_page.h"
#include "platform/base/transliterate.h"

namespace tovan::recorder {

namespace {

bool isAscii(std::string_view bytes) {
    return std::ranges::all_of(bytes, [](char c) { return c >= 0; });
}

/// Programs pass the bytes of texts on to discs, which have ISO 8859-1, and those of names to the
/// host. Where a name needs UTF-8, plain letters keep the sheet in one encoding.
enum class Letters { latin1, ascii };

std::string quoted(const std::u16string& text, Letters letters) {
    std::string result = letters == Letters::latin1
                             ? toEncoding(transliterateToLatin1(text), "ISO-8859-1")
                             : toEncoding(transliterateToAscii(text), "US-ASCII");
    std::ranges::replace_if(
        result, [](char c) { return c == '"' || c == '\n' || c == '\r'; }, '\'');
    return '"' + result + '"';
}

/// Which others there are depends on the encoding in which a sheet is read.
std::string asciiOf(const auto& text) {
    std::string letters;
    for (const auto each : text)
        if (each > 0 && each < 0x80) letters += static_cast<char>(each);
    return letters;
}

std::string time(std::uint32_t blocks) {
    const auto [minutes, seconds, frames] = CdTime::ofBlocks(blocks);
    char text[16];
    std::snprintf(text, sizeof text, "%02u:%02u:%02u", minutes, seconds, frames);
    return text;
}

std::string texts(const CdText& text, Letters letters, const std::string& indent) {
    std::string lines;
    const auto add = [&](const char* name, const std::u16string& value) {
        if (!value.empty()) lines += indent + name + " " + quoted(value, letters) + "\n";
    };
    add("TITLE", text.title);
    add("PERFORMER", text.performer);
    add("SONGWRITER", text.composer);
    return lines;
}

}  // namespace

std::string writeCueSheet(const Disc& disc, std::span<const TrackForm> forms,
                          const std::string& blocks, const std::string& packs) {
    const Letters letters = isAscii(blocks) ? Letters::latin1 : Letters::ascii;
    std::string sheet;
    if (!disc.upc.empty()) sheet += "CATALOG " + disc.upc + "\n";
    if (!packs.empty()) sheet += "CDTEXTFILE \"" + packs + "\"\n";
    sheet += texts(disc.text, letters, "");
    sheet += "FILE \"" + blocks + "\" BINARY\n";
    int number = 0;
    int session = 1;
    std::uint32_t end = 0;
    for (const Track& track : disc.tracks) {
        const TrackForm& form = forms[number];
        char line[40];
        if (track.session != session) {
            session = track.session;
            std::snprintf(line, sizeof line, "REM SESSION %02d\n", session);
            sheet += "REM LEAD-OUT " + time(end) + "\n" + line;
        }
        end = track.end();
        std::snprintf(line, sizeof line, "  TRACK %02d %s\n", ++number,
                      track.audio  ? "AUDIO"
                      : form.mode2 ? "MODE2/2352"
                                   : "MODE1/2352");
        sheet += line;
        if (track.copyPermitted || track.preEmphasis)
            sheet += std::string("    FLAGS") + (track.copyPermitted ? " DCP" : "") +
                     (track.preEmphasis ? " PRE" : "") + "\n";
        sheet += texts(track.text, letters, "    ");
        if (!track.isrc.empty()) sheet += "    ISRC " + track.isrc + "\n";
        if (track.pregap > 0) sheet += "    INDEX 00 " + time(track.start - track.pregap) + "\n";
        sheet += "    INDEX 01 " + time(track.start) + "\n";
        for (int index = 2; const std::uint32_t block : form.indexes) {
            std::snprintf(line, sizeof line, "    INDEX %02d ", index++);
            sheet += line + time(track.start + block) + "\n";
        }
    }
    // Tells a whole file from a truncated one.
    return sheet + "REM LEAD-OUT " + time(end) + "\n";
}

bool isSheetSpelling(std::u16string_view told, const std::u16string& text) {
    if (text.empty()) return told.find(u'?') != told.npos;
    return std::ranges::any_of(std::array{Letters::latin1, Letters::ascii}, [&](Letters letters) {
        return asciiOf(quoted(text, letters)) == '"' + asciiOf(told) + '"';
    });
}

}  // namespace tovan::recorder
