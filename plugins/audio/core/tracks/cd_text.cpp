/*
 * Sorts CD-Text between a single-byte and a double-byte block and settles what a disc gets. A text
 * counts as western only if singleBytePartOf() leaves it unchanged, and the same filter limits
 * what toRecord() borrows for the western block. firstLeftOut() runs toRecord() itself, so it
 * follows any change made there.
 */
#include "plugins/audio/core/tracks/cd_text.h"

#include "plugins/audio/settings/settings.h"
#include "plugins/framework/far_east_text.h"

namespace tovan::brantor {
namespace {

CdText singleBytePartOf(CdText text) {
    for (std::u16string* field : {&text.title, &text.performer, &text.composer}) {
        // One lead byte empties the whole field; it is not cut short.
        if (plugin::HasDBCSLeadByte(*field)) field->clear();
    }
    return text;
}

constexpr std::u16string CdText::*kFields[] = {&CdText::title, &CdText::performer,
                                               &CdText::composer};

}  // namespace

bool IsDoubleByteCDText(const plugin::PluginHost& host) {
    return plugin::IsUserLanguageInDoubleByteCDText() && host.get(setting::useDbcs());
}

CdText CdTexts::*blockForUser(const CdTexts& texts) {
    const bool prefersDoubleByte = plugin::IsFarEastUserLanguage() || texts.western.title.empty();
    // With both titles empty this still ends at the western block.
    return prefersDoubleByte && !texts.japanese.title.empty() ? &CdTexts::japanese
                                                              : &CdTexts::western;
}

CdTexts inFittingBlock(const CdText& text) {
    return singleBytePartOf(text) == text ? CdTexts{.western = text} : CdTexts{.japanese = text};
}

CdTexts toRecord(const CdTexts& texts, bool doubleByte, const CdText& defaults) {
    if (doubleByte) return {.japanese = texts.shown(true).orElse(defaults)};
    return {.western = texts.western.orElse(singleBytePartOf(texts.japanese))
                           .orElse(singleBytePartOf(defaults))};
}

std::u16string firstLeftOut(const CdTexts& texts, bool doubleByte) {
    const CdText wanted = texts.shown(doubleByte);
    // Without defaults: one that filled an empty field would differ from it and end the search
    // with an empty text.
    const CdText recorded = toRecord(texts, doubleByte, {}).shown(doubleByte);
    for (const auto field : kFields) {
        if (recorded.*field != wanted.*field) return wanted.*field;
    }
    return {};
}

}  // namespace tovan::brantor
