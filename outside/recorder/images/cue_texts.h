#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "outside/recorder/disc.h"

/// The texts of a cue sheet. It has no letters but western ones, so the CD-Text lies beside it; but
/// whoever corrects a text does so in the sheet.
namespace tovan::recorder {

/// Programs pass the bytes of texts on to discs, which have ISO 8859-1, and those of names to the
/// host. Where a name needs UTF-8, plain letters keep the sheet in one encoding.
enum class SheetLetters { latin1, ascii };

SheetLetters lettersBeside(const auto& fileName) {
    const auto isAscii = [](auto c) { return static_cast<unsigned>(c) < 0x80; };
    return std::ranges::all_of(fileName, isAscii) ? SheetLetters::latin1 : SheetLetters::ascii;
}

/// A remark that tells the letters. By now the image may have another name, and a sheet without any
/// accent may be one from which somebody has taken the last.
std::string lettersRemark(SheetLetters letters);

/// A text as the suite writes it between quotes. Empty for one that the disc's CD-Text, which may
/// have it in Japanese too, has no letters for.
std::string sheetSpelling(const std::u16string& western, const std::u16string& japanese,
                          SheetLetters letters);

/// Gives a disc, whose tracks are known, its texts. Each comes from the CD-Text as long as the
/// sheet says what the suite makes of that, and else from the sheet. `sheet` is how `bytes` read.
void readSheetTexts(std::u16string_view sheet, std::string_view bytes, const std::string& packs,
                    Disc& disc);

}  // namespace tovan::recorder
