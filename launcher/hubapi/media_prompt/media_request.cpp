#include "launcher/hubapi/media_prompt/media_request.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

/// What follows from the kind of blank disc that is needed.
struct BlankRule {
    /// The disc in the drive can be used after an erase.
    bool accepted = false;
    int request = text::kInsertOtherKind;
    /// For the requests that name the kind.
    std::u16string_view medium;
    /// The disc in the drive is of the kind asked for.
    bool sameKind = false;
};

/// The first row that fits holds.
BlankRule ruleFor(NeedMediaType needed, const InsertedDisc& disc) {
    using namespace text;
    const auto any = [&](NeedMediaType bits) { return (needed & bits) != 0; };
    const auto all = [&](NeedMediaType bits) { return (needed & bits) == bits; };
    const auto is = [&](MediaPhysicalType types) { return (disc.physicalType & types) != 0; };
    const auto writeOnce = [&](std::u16string_view name, MediaPhysicalType types) {
        return BlankRule{false, kInsertWriteOnce, name, is(types)};
    };
    const auto orErasable = [&](std::u16string_view name, MediaPhysicalType once,
                                MediaPhysicalType rewritable) {
        return BlankRule{disc.erasable && is(rewritable), kInsertBlankOrErasable, name,
                         is(once | rewritable)};
    };
    const bool erasable = disc.erasable;
    const bool noDisc = disc.physicalType == MPT_None;
    const int doubleLayer = any(NMT_DVDPlus)    ? kInsertDoubleLayerPlus
                            : any(NMT_DVDMinus) ? kInsertDoubleLayerMinus
                                                : kInsertDoubleLayer;
    const bool bdR = any(Ostrel::NMT_BDR);
    const bool bdRe = any(Ostrel::NMT_BDRE);
    const bool bluRay = bdR || bdRe || any(Ostrel::NMT_BD);

    const std::pair<bool, BlankRule> rules[] = {
        {any(NMT_DISC), {erasable, kInsertBlankDisc, {}, disc.valid}},
        {any(NMT_CD),
         {erasable && !disc.dvd && !disc.bluRay && !disc.hdDvdR, kInsertBlankCd, {}, disc.cd}},
        {any(NMT_DVD9), {erasable && disc.doubleLayer, doubleLayer, {}, disc.doubleLayer}},
        {all(NMT_DVD | NMT_RW), {erasable && disc.dvd, kInsertBlankOrErasable, u"DVD RW", false}},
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
        {any(NMT_DVD), {erasable && disc.dvd, kInsertBlankDvd, {}, disc.dvd}},
        {(bluRay && any(NMT_AO)) || (bdR && !bdRe), orErasable(u"BD-R", MPT_BDR, MPT_None)},
        {bdRe && !bdR, orErasable(u"BD-RE", MPT_None, MPT_BDRE)},
        {bluRay, orErasable(u"BD-R/RE", MPT_BDR, MPT_BDRE)},
        {any(NMT_HDR | NMT_HD), orErasable(u"HD DVD-R", MPT_HDR, MPT_None)},
    };
    for (const auto& [fits, rule] : rules) {
        if (fits) return rule;
    }
    return {};
}

std::u16string withDrive(int id, const MediaSituation& situation) {
    return FormatMessage(LoadResString(id), {situation.driveDescription});
}

/// Empty unless the drive has looked and found nothing.
std::u16string noDiscNote(const MediaSituation& situation) {
    const InsertedDisc& disc = situation.disc;
    const bool unread = disc.logicalType == MLT_NoMedia || disc.logicalType == MLT_Other;
    if (!situation.discExamined || disc.valid || !unread || disc.physicalType != MPT_None)
        return {};
    return LoadResString(text::kNoteNoDiscFound) + u'\n';
}

std::u16string blankRequest(const MediaSituation& situation) {
    const BlankRule rule = ruleFor(situation.needed, situation.disc);
    std::u16string message = situation.pluginText;
    if (message.empty()) {
        message = rule.medium.empty() ? withDrive(rule.request, situation)
                                      : FormatMessage(LoadResString(rule.request),
                                                      {rule.medium, situation.driveDescription});
        message += u'\n' + SupportedMediaText(situation.recordableMedia);
    }
    std::u16string note = noDiscNote(situation);
    const MediaLogicalType content = situation.disc.logicalType;
    if (note.empty() && rule.sameKind && content != MLT_NoMedia && content != MLT_Blank) {
        note = LoadResString(text::kNoteDiscNotBlank) + u' ';
    }
    return note.empty() ? message : message + u'\n' + note;
}

int openDiscRequest(const MediaSituation& situation) {
    if (situation.recordsBluRay) {
        return situation.recordsHdDvd ? text::kInsertOpenDiscOrBdOrHd : text::kInsertOpenDiscOrBd;
    }
    return situation.recordsHdDvd ? text::kInsertOpenDiscOrHd : text::kInsertOpenDisc;
}

}  // namespace

bool erasingWouldDo(const MediaSituation& situation) {
    return situation.needed & NMT_BLANK && ruleFor(situation.needed, situation.disc).accepted;
}

std::u16string mediaRequest(const MediaSituation& situation) {
    if (situation.needed & NMT_BLANK) return blankRequest(situation);
    if (situation.needed & NMT_FINALIZABLE) return LoadResString(openDiscRequest(situation));
    if (situation.needed & NMT_ERASABLE) return withDrive(text::kInsertErasable, situation);
    if (situation.needed & NMT_APPEND) return LoadResString(text::kInsertAppendable);
    if (!situation.disc.blank) return withDrive(text::kInsertSourceDisc, situation);

    const std::u16string message = withDrive(text::kInsertRecordedDisc, situation);
    const std::u16string note = noDiscNote(situation);
    return note.empty() ? message : message + u".\n" + note;
}

std::u16string SupportedMediaText(MediaPhysicalType media) {
    using namespace text;
    constexpr std::pair<MediaPhysicalType, int> kNames[] = {
        {MPT_CDR, kMediumCdR},           {MPT_CDRW, kMediumCdRw},
        {MPT_DVDMR, kMediumDvdMinusR},   {MPT_DVDMRW, kMediumDvdMinusRw},
        {MPT_DVDPR, kMediumDvdPlusR},    {MPT_DVDPRW, kMediumDvdPlusRw},
        {MPT_DVDR9, kMediumDvdMinusRDl}, {MPT_DVDPR9, kMediumDvdPlusRDl},
        {MPT_DVDRAM, kMediumDvdRam},     {MPT_BDR, kMediumBdR},
        {MPT_BDRE, kMediumBdRe},         {MPT_HDR, kMediumHdDvdR},
    };
    std::u16string list;
    for (const auto& [type, name] : kNames) {
        if (media & type) list += (list.empty() ? u"" : u", ") + LoadResString(name);
    }
    if (list.empty()) list = LoadResString(kMediumNone);
    return FormatMessage(LoadResString(kDriveRecords), {list});
}

}  // namespace tovan::launcher
