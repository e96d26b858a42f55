/*
 * Sorts CD-Text into a single-byte block, `western`, and a double-byte block, `japanese`, and
 * fills just one of them for a recording.
 */
#include "plugins/audio/core/cd_text.h"

#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {
namespace {

CdText singleBytePartOf(CdText text) {
    for (std::u16string* field : {&text.title, &text.performer, &text.composer}) {
        if (plugin::HasDBCSLeadByte(*field)) field->clear();
    }
    return text;
}

}  // namespace

bool prefersDoubleByteCDText(const plugin::PluginHost& host) {
    return plugin::IsFarEastUserLanguage() && host.get(setting::useDbcs());
}

CdTexts inFittingBlock(const CdText& text) {
    // A double-byte character in the title alone sends all three fields to `japanese`: clearing
    // the title makes the copy differ from `text`.
    return singleBytePartOf(text) == text ? CdTexts{.western = text} : CdTexts{.japanese = text};
}

CdTexts toRecord(const CdTexts& texts, bool doubleByte, const CdText& defaults) {
    if (doubleByte) return {.japanese = texts.shown(true).orElse(defaults)};
    return {.western = texts.western.orElse(singleBytePartOf(texts.japanese))
                           .orElse(singleBytePartOf(defaults))};
}

}  // namespace tovan::brantor
