/*
 * Decides from what is needed and what lies in the drive whether an erase would help, and words
 * the request for another disc. erasingWouldDo and mediaRequest both go through ruleFor, so the
 * offer and the text judge a disc by the same rule. mediaRequest then joins an objection to the
 * present disc, or a note that there is none, with the request and, for blank discs, the media
 * that the drive records. Nothing here asks the drive or keeps state: the caller fills in
 * MediaSituation first.
 */
#include "launcher/hubapi/media_prompt/media_request.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

// All bits are set, so masking the drive's media with it leaves them as they are.
constexpr auto kAnyMedium = static_cast<MediaPhysicalType>(~0u);
constexpr MediaPhysicalType kCds = MPT_CDR | MPT_CDRW;
constexpr MediaPhysicalType kRewritableDvds = MPT_DVDMRW | MPT_DVDPRW | MPT_DVDRAM;
constexpr MediaPhysicalType kTwoLayers = MPT_DVDR9 | MPT_DVDPR9;
// The double-layer types are missing on purpose: mediaOf adds them unless a single layer is
// required.
constexpr MediaPhysicalType kDvds = MPT_DVDMR | MPT_DVDPR | kRewritableDvds;

/// What follows from the kind of blank disc that is needed.
struct BlankRule {
    /// The disc in the drive can be used after an erase.
    bool accepted = false;
    int request = text::kInsertOtherKind;
    /// For the requests that name the kind.
    std::u16string_view medium;
    /// The disc in the drive is of the kind asked for.
    bool sameKind = false;
    /// All media of that kind. With one that is written once goes that with two layers.
    MediaPhysicalType kind = kAnyMedium;
};

/// The first row that fits holds.
BlankRule ruleFor(NeedMediaType needed, const InsertedDisc& disc) {
    using namespace text;
    const auto any = [&](NeedMediaType bits) { return (needed & bits) != 0; };
    const auto all = [&](NeedMediaType bits) { return (needed & bits) == bits; };
    const auto is = [&](MediaPhysicalType types) { return (disc.physicalType & types) != 0; };
    // Never accepts the disc in the drive: an erase cannot make a write-once disc out of a
    // rewritable one.
    const auto writeOnce = [&](std::u16string_view name, MediaPhysicalType types) {
        return BlankRule{false, kInsertWriteOnce, name, is(types), types};
    };
    // MPT_None for either half leaves it out, as it matches no disc. For NMT_DVDMinus a DVD-RW in
    // the drive is accepted for an erase, while a DVD-R is merely of the same kind.
    const auto orErasable = [&](std::u16string_view name, MediaPhysicalType once,
                                MediaPhysicalType rewritable) {
        return BlankRule{disc.erasable && is(rewritable), kInsertBlankOrErasable, name,
                         is(once | rewritable), once | rewritable};
    };
    const bool erasable = disc.erasable;
    // With the drive empty, a need for NMT_DVDR or NMT_DVDPR can name the disc; otherwise the
    // request only asks for another kind.
    const bool noDisc = disc.physicalType == MPT_None;
    // Plus wins where both are set, here and in twoLayers, so the request and the media list
    // agree.
    const int doubleLayer = any(NMT_DVDPlus)    ? kInsertDoubleLayerPlus
                            : any(NMT_DVDMinus) ? kInsertDoubleLayerMinus
                                                : kInsertDoubleLayer;
    const MediaPhysicalType twoLayers = any(NMT_DVDPlus)    ? MPT_DVDPR9
                                        : any(NMT_DVDMinus) ? MPT_DVDR9
                                                            : kTwoLayers;
    const bool bdR = any(Ostrel::NMT_BDR);
    const bool bdRe = any(Ostrel::NMT_BDRE);
    const bool bluRay = bdR || bdRe || any(Ostrel::NMT_BD);

    // Narrow needs stand before the wider ones that they include: NMT_DVDPlus with NMT_DVDAO, then
    // with NMT_RW, then alone. A row moved below a wider one would never be reached. NMT_DISC
    // comes first, so with NMT_DISC | NMT_CD a recorded DVD+R counts as the right kind.
    const std::pair<bool, BlankRule> rules[] = {
        {any(NMT_DISC), {erasable, kInsertBlankDisc, {}, disc.valid}},
        {any(NMT_CD),
         {erasable && !disc.dvd && !disc.bluRay && !disc.hdDvdR,
          kInsertBlankCd,
          {},
          disc.cd,
          kCds}},
        {any(NMT_DVD9),
         {erasable && disc.doubleLayer, doubleLayer, {}, disc.doubleLayer, twoLayers}},
        {all(NMT_DVD | NMT_RW),
         {erasable && disc.dvd, kInsertBlankOrErasable, u"DVD RW", false, kRewritableDvds}},
        {all(NMT_DVDPlus | NMT_DVDAO), writeOnce(u"DVD+R", MPT_DVDPR)},
        {all(NMT_DVDPlus | NMT_RW), orErasable(u"DVD+RW", MPT_None, MPT_DVDPRW)},
        {any(NMT_DVDPlus), orErasable(u"DVD+R/RW", MPT_DVDPR, MPT_DVDPRW)},
        {all(NMT_DVDMinus | NMT_DVDAO), writeOnce(u"DVD-R", MPT_DVDMR)},
        {all(NMT_DVDMinus | NMT_RW), orErasable(u"DVD-RW", MPT_None, MPT_DVDMRW)},
        {any(NMT_DVDMinus), orErasable(u"DVD-R/RW", MPT_DVDMR, MPT_DVDMRW)},
        {any(NMT_DVDAO) || all(NMT_DVDR | NMT_DVDPR), writeOnce(u"DVD R", MPT_DVDMR | MPT_DVDPR)},
        {any(NMT_DVDR) && noDisc, writeOnce(u"DVD-R", MPT_DVDMR)},
        {any(NMT_DVDR), {.sameKind = is(MPT_DVDMR)}},
        {any(NMT_DVDPR) && noDisc, orErasable(u"DVD+R", MPT_DVDPR, MPT_None)},
        {any(NMT_DVDPR), {.sameKind = is(MPT_DVDPR)}},
        {any(NMT_DVD), {erasable && disc.dvd, kInsertBlankDvd, {}, disc.dvd, kDvds}},
        {(bluRay && any(NMT_AO)) || (bdR && !bdRe), orErasable(u"BD-R", MPT_BDR, MPT_None)},
        {bdRe && !bdR, orErasable(u"BD-RE", MPT_None, MPT_BDRE)},
        {bluRay, orErasable(u"BD-R/RE", MPT_BDR, MPT_BDRE)},
        {any(NMT_HDR | NMT_HD), orErasable(u"HD DVD-R", MPT_HDR, MPT_None)},
    };
    for (const auto& [fits, rule] : rules) {
        if (fits) return rule;
    }
    // No row fits, for example for NMT_AUDIO: no erase, no named kind, and the disc in the drive
    // counts as another kind.
    return {};
}

std::u16string withDrive(int id, const MediaSituation& situation) {
    return FormatMessage(LoadResString(id), {situation.driveDescription});
}

/// Why the disc in the drive will not do. Empty without one.
std::u16string objection(const MediaSituation& situation, bool isOfKind) {
    const InsertedDisc& disc = situation.disc;
    if (!disc.valid) return {};
    // Size is blamed only on a disc of the right kind. For one of another kind, a larger disc of
    // the same sort would not help either.
    const int reason = disc.tooSmall && isOfKind
                           ? text::kDiscTooSmallToErase
                           : hub_text::objectionTo(disc.blank, isOfKind, situation.needed);
    return FormatMessage(LoadResString(reason),
                         {LoadResString(hub_text::mediumName(disc.physicalType)),
                          FormatByteSize(situation.neededKB)});
}

// A disc may be there without being valid. It then shows by its physical or logical type, and the
// drive is not called empty; nor is one that has not answered yet.
bool findsNoDisc(const MediaSituation& situation) {
    const InsertedDisc& disc = situation.disc;
    return situation.discExamined && !disc.valid && disc.physicalType == MPT_None &&
           (disc.logicalType == MLT_NoMedia || disc.logicalType == MLT_Other);
}

int openDiscRequest(const MediaSituation& situation) {
    if (situation.recordsBluRay) {
        return situation.recordsHdDvd ? text::kInsertOpenDiscOrBdOrHd : text::kInsertOpenDiscOrBd;
    }
    return situation.recordsHdDvd ? text::kInsertOpenDiscOrHd : text::kInsertOpenDisc;
}

// The media to list for a kind. DVD-R and DVD+R each bring in their double-layer type: DVD+R with
// DVD+RW gains MPT_DVDPR9. kAnyMedium already has both, so only NMT_SINGLELAYER changes it.
MediaPhysicalType mediaOf(MediaPhysicalType kind, NeedMediaType needed) {
    if (needed & NMT_SINGLELAYER) return kind & ~kTwoLayers;
    if (kind & MPT_DVDPR) kind |= MPT_DVDPR9;
    return kind & MPT_DVDMR ? kind | MPT_DVDR9 : kind;
}

std::u16string blankRequest(const MediaSituation& situation, const BlankRule& rule) {
    // Replaces the media list too, not just the request.
    if (!situation.pluginText.empty()) return situation.pluginText;
    const std::u16string request =
        rule.medium.empty()
            ? withDrive(rule.request, situation)
            : FormatMessage(LoadResString(rule.request), {rule.medium, situation.driveDescription});
    // One that records none of the kind tells by the others why it will not do.
    const MediaPhysicalType suitable =
        situation.recordableMedia & mediaOf(rule.kind, situation.needed);
    return request + u'\n' +
           SupportedMediaText(suitable != MPT_None ? suitable : situation.recordableMedia);
}

// The needs are tested in order of rank, so NMT_BLANK with NMT_APPEND asks for a blank disc. The
// last branch stands for NMT_APPEND, as mediaRequest lets nothing else come this far.
std::u16string request(const MediaSituation& situation, const BlankRule& rule) {
    if (situation.needed & NMT_BLANK) return blankRequest(situation, rule);
    if (situation.needed & NMT_FINALIZABLE) return LoadResString(openDiscRequest(situation));
    return situation.needed & NMT_ERASABLE ? withDrive(text::kInsertErasable, situation)
                                           : LoadResString(text::kInsertAppendable);
}

}  // namespace

bool erasingWouldDo(const MediaSituation& situation) {
    // A disc that is too small would be so after the erase as well.
    return situation.needed & NMT_BLANK && !situation.disc.tooSmall &&
           ruleFor(situation.needed, situation.disc).accepted;
}

std::u16string mediaRequest(const MediaSituation& situation) {
    constexpr auto kToRecordOn = NMT_BLANK | NMT_FINALIZABLE | NMT_ERASABLE | NMT_APPEND;
    // With none of these flags the disc is to be read, so a blank one is answered with a request
    // for a recorded one.
    if (!(situation.needed & kToRecordOn)) {
        return withDrive(situation.disc.blank ? text::kInsertRecordedDisc : text::kInsertSourceDisc,
                         situation);
    }
    // Kinds are told apart only for blank discs. For the other needs the disc passes as the right
    // kind, so that the objection speaks of something else.
    const BlankRule rule = situation.needed & NMT_BLANK ? ruleFor(situation.needed, situation.disc)
                                                        : BlankRule{.sameKind = true};
    const std::u16string wanted = request(situation, rule);
    // An empty drive is nobody's mistake: it may have put out the last disc by itself.
    if (findsNoDisc(situation)) return wanted + u"\n\n" + LoadResString(text::kNoteNoDiscFound);
    const std::u16string wrong = objection(situation, rule.sameKind);
    return wrong.empty() ? wanted : wrong + u"\n\n" + wanted;
}

std::u16string SupportedMediaText(MediaPhysicalType media) {
    std::u16string list;
    // The order of kMediumNames is the order in the text, whatever the bits.
    for (const auto& [type, name] : hub_text::kMediumNames) {
        if (media & type) list += (list.empty() ? u"" : u", ") + LoadResString(name);
    }
    if (list.empty()) list = LoadResString(text::kMediumNone);
    return FormatMessage(LoadResString(text::kDriveRecords), {list});
}

}  // namespace tovan::launcher
