/*
 * Writes the cue sheet of a disc: first the lines for the whole disc, then those of each track in
 * order, and the lead-out last. The name of the block file decides which letters all the texts may
 * have. `forms` needs an entry for each track, since it is read by the track's place without a
 * check.
 */
#include "outside/recorder/images/cue_sheet.h"

#include <cstdio>

#include "outside/recorder/images/cue_texts.h"

namespace tovan::recorder {

namespace {

std::string time(std::uint32_t blocks) {
    const auto [minutes, seconds, frames] = CdTime::ofBlocks(blocks);
    char text[16];
    std::snprintf(text, sizeof text, "%02u:%02u:%02u", minutes, seconds, frames);
    return text;
}

std::string texts(const auto& of, SheetLetters letters, const std::string& indent) {
    std::string lines;
    const auto add = [&](const char* name, std::u16string CdText::*text) {
        const std::string spelled = sheetSpelling(of.text.*text, of.japanese.*text, letters);
        // A line with an empty text could read back as somebody's choice to have none. A missing
        // line leaves the text to the CD-Text.
        if (!spelled.empty()) lines += indent + name + " \"" + spelled + "\"\n";
    };
    add("TITLE", &CdText::title);
    add("PERFORMER", &CdText::performer);
    add("SONGWRITER", &CdText::composer);
    return lines;
}

}  // namespace

std::string writeCueSheet(const Disc& disc, std::span<const TrackForm> forms,
                          const std::string& blocks, const std::string& packs) {
    const SheetLetters letters = lettersBeside(blocks);
    std::string sheet;
    if (!disc.upc.empty()) sheet += "CATALOG " + disc.upc + "\n";
    // The remark lets a reader compare the texts with the CD-Text in the letters used here, so it
    // comes only with such a file.
    if (!packs.empty()) sheet += "CDTEXTFILE \"" + packs + "\"\n" + lettersRemark(letters);
    sheet += texts(disc, letters, "");
    sheet += "FILE \"" + blocks + "\" BINARY\n";
    int number = 0;
    int session = 1;
    std::uint32_t end = 0;
    for (const Track& track : disc.tracks) {
        // Still the place from 0 here; the TRACK line below raises it to the number from 1.
        const TrackForm& form = forms[number];
        char line[40];
        if (track.session != session) {
            session = track.session;
            std::snprintf(line, sizeof line, "REM SESSION %02d\n", session);
            // `end` still belongs to the last track of the session before, so this has to come
            // before it is set anew.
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
        sheet += texts(track, letters, "    ");
        if (!track.isrc.empty()) sheet += "    ISRC " + track.isrc + "\n";
        // With a start of 300 and a pregap of 150, INDEX 00 lies at block 150 and INDEX 01 at 300.
        if (track.pregap > 0) sheet += "    INDEX 00 " + time(track.start - track.pregap) + "\n";
        sheet += "    INDEX 01 " + time(track.start) + "\n";
        // The form counts its indexes from the start of the track, and the first of them is number
        // 2.
        for (int index = 2; const std::uint32_t block : form.indexes) {
            std::snprintf(line, sizeof line, "    INDEX %02d ", index++);
            sheet += line + time(track.start + block) + "\n";
        }
    }
    // Tells a whole file from a truncated one.
    return sheet + "REM LEAD-OUT " + time(end) + "\n";
}

}  // namespace tovan::recorder
