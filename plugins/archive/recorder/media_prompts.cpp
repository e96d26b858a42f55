/*
 * Asks for the discs a recording needs and settles how the one in the drive will be closed. The
 * askFor methods read the present disc first, word the request by what is wrong with it, then
 * eject it or offer to erase it; they return whether the user goes on. check() looks at the
 * inserted disc and, for two-layer DVDs, may ask and then change the record mode of `task_`. It
 * also leaves `isBdRe_` and `leavesOpen_` behind, which describe the disc of the latest check.
 */
#include "plugins/archive/recorder/media_prompts.h"

#include "launcher/hubapi/interfaces/medium_texts.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/recorder/dialogs.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

constexpr MediaPhysicalType kTwoLayers = MPT_DVDR9 | MPT_DVDPR9;

/// What a disc must be.
struct Wanted {
    // Flags, of which one in common with the request is enough for a match.
    NeedMediaType needed;
    int advice;
    // Limits which of the drive's writable media InsertMediaText() lists.
    MediaPhysicalType media;
};
/// The first that is needed holds; of none, any disc will do.
constexpr Wanted kWanted[] = {
    {NMT_DISC, text::kInsertAny, plugin::kAnyMedium},
    {NMT_CD, text::kInsertCd, MPT_CDR | MPT_CDRW},
    {NMT_DVD9, text::kInsertDvd9, kTwoLayers},
    {NMT_DVD, text::kInsertDvd,
     MPT_DVDMR | MPT_DVDMRW | MPT_DVDPR | MPT_DVDPRW | MPT_DVDRAM | kTwoLayers},
    {Quillet::NMT_BDR | Quillet::NMT_BDRE, text::kInsertBd, MPT_BDR | MPT_BDRE},
    {NMT_HDR, text::kInsertHd, MPT_HDR},
};

// The order of the table decides. The NMT_DVD9 row stands before the NMT_DVD one, so a request
// with both flags asks for two layers. The fallback relies on the row for any disc staying first.
const Wanted& wantedFor(NeedMediaType needed) {
    for (const Wanted& wanted : kWanted) {
        if (needed & wanted.needed) return wanted;
    }
    return kWanted[0];
}

}  // namespace

// Takes all facts at one time, so callers can still use them after the disc was ejected. Without a
// drive, `found` stays empty.
DiscFacts DiscFacts::of(const ComPtr<Quillet::IDriveQv>& drive) {
    using Disc = Quillet::DiscQv;
    ComPtr<Quillet::IDiscQv> found;
    if (drive) drive->get_Disc(DIT_Normal, &found);
    const auto disc = found.query<Disc>();
    return {.kind = valueOf(disc, &Disc::get_PhysicalType),
            .isValid = isSet(disc, &Disc::get_Valid),
            .isBlank = isSet(disc, &Disc::get_Blank),
            .isErasable = isSet(disc, &Disc::get_Erasable),
            .isCompatible = isSet(disc, &Disc::get_RWCompatible),
            .isDvd = isSet(disc, &Disc::get_DVD),
            .isDvd9 = isSet(disc, &Disc::get_DVD9),
            .isBd = isSet(disc, &Disc::get_BD),
            .isHd = isSet(disc, &Disc::get_HD)};
}

// Tests the flags in the order of `kWanted`, and the first one set decides. For a used rewritable
// DVD, NMT_BLANK with NMT_DVD gives true, but NMT_BLANK with NMT_CD gives false.
bool DiscFacts::fitsWhenErased(NeedMediaType needed) const {
    // Erasing never yields a disc to add to, and makes a blank one no larger.
    if (!isErasable || isBlank || !(needed & NMT_BLANK)) return false;
    if (needed & NMT_DISC) return true;
    if (needed & NMT_CD) return !isDvd && !isBd;
    if (needed & NMT_DVD9) return isDvd9;
    if (needed & NMT_DVD) return isDvd;
    // Of the Blu-ray flags only the rewritable one counts here, as a BD-R can't be erased.
    return (needed & Quillet::NMT_BDRE) && kind == MPT_BDRE;
}

// Asking for a disc

bool MediaPrompts::askForFirst(const Drive& drive, NeedMediaType needed) const {
    // The launcher has the user choose an image for the simulated recorder.
    if (!(needed & NMT_BLANK) && plugin::isSimulated(drive.get())) {
        const std::u16string image = plugin::chosenImage(drive.get());
        // Without a chosen image there is nothing to object to, so the message is skipped and the
        // prompt follows directly.
        const bool goesOn =
            image.empty() ||
            host_.messageBox(host_.ownText(text::kImageTakesNoMore, shownName(image)),
                             MB_OKCANCEL | MB_ICONINFORMATION,
                             {host_.hubText(hub_text::kButtonChoose)}) == IDOK;
        return goesOn && plugin::promptForDisc(host_, *drive, {}, needed, {});
    }
    if (!(needed & NMT_BLANK))
        return AskForMedia(drive, host_.hubText(hub_text::kInsertAppendable), needed);
    return AskForMedia(drive, InsertMediaText(drive, needed), needed);
}

bool MediaPrompts::askForLarger(const Drive& drive, NeedMediaType needed) const {
    // Passes true where AskForMedia() passes `isBlank`, so the disc is judged as a blank one. The
    // text must be made before askForAnother() ejects the disc.
    const std::u16string unsuitable =
        plugin::objectionTo(host_, DiscFacts::of(drive).kind, true, needed);
    return askForAnother(drive, unsuitable + InsertMediaText(drive, needed));
}

bool MediaPrompts::askForNext(const Drive& drive, NeedMediaType needed,
                              std::u16string_view kind) const {
    return AskForMedia(drive, host_.ownText(text::kInsertNext, kind), needed);
}

std::u16string MediaPrompts::InsertMediaText(const Drive& drive, NeedMediaType needed) const {
    const Wanted& wanted = wantedFor(needed);
    return plugin::DescribeWritableMedia(host_, plugin::factsOf<Quillet>(drive, host_.language()),
                                         host_.ownText(text::kNoWritableMedia), wanted.media) +
           u'\n' + host_.ownText(wanted.advice);
}

// Goes from the gravest obstacle to the mildest: an incompatible disc, an objection to the drive
// or disc, a disc that erasing would make fit, and last an unsuitable disc or none. The first that
// applies words the request.
bool MediaPrompts::AskForMedia(const Drive& drive, std::u16string_view text,
                               NeedMediaType needed) const {
    const DiscFacts disc = DiscFacts::of(drive);
    if (disc.isValid && !disc.isCompatible) {
        const std::u16string name = plugin::factsOf<Quillet>(drive, host_.language()).description;
        drive->Eject(false);
        return host_.messageBox(host_.hubText(hub_text::kDiscIncompatible, name),
                                MB_OKCANCEL | MB_ICONINFORMATION) == IDOK;
    }
    // Zero means that there is no objection.
    const int objection = hub_text::textFor(objectionOf(drive.get()));
    if (objection) {
        return askForAnother(
            drive, host_.hubText(objection, host_.hubText(hub_text::mediumName(disc.kind)),
                                 host_.formatKB(leastKBFor(drive.get()))) +
                       u"\n\n" + std::u16string(text));
    }
    if (disc.fitsWhenErased(needed)) {
        // Whoever keeps it knows what is on it.
        return plugin::offerErase(host_, *drive) || askForAnother(drive, text);
    }
    // Without a valid disc there is nothing to find unsuitable, and the request stands alone.
    const std::u16string unsuitable =
        disc.isValid ? plugin::objectionTo(host_, disc.kind, disc.isBlank, needed) : u"";
    return askForAnother(drive, unsuitable + std::u16string(text));
}

bool MediaPrompts::askForAnother(const Drive& drive, std::u16string_view text) const {
    drive->Eject(false);
    return host_.messageBox(text, MB_OKCANCEL) == IDOK;
}

// The disc that is in

bool MediaPrompts::check(const Drive& drive) {
    const MediaPhysicalType kind = DiscFacts::of(drive).kind;
    // Reset on each check, so that an answer about an earlier disc does not carry over to this
    // one.
    leavesOpen_ = false;
    isBdRe_ = kind == MPT_BDRE;
    if (kind == MPT_HDROM) return refuse();
    // The questions below are about discs that would be left open. Once closeDvd() has cleared
    // this flag, a further check passes here without asking again.
    if (!(dvdMode() & RMT_OpenDisc)) return true;
    if (kind == MPT_DVDPR9) return askAboutPlusR9();
    return kind != MPT_DVDR9 || askAboutMinusR9(drive);
}

bool MediaPrompts::askAboutPlusR9() {
    const std::u16string choice = host_.product(u"DualLayer");
    // Only the product settings 2 and 3 allow these discs, with advice or with a warning; any
    // other value, or none, refuses them.
    if (choice != u"2" && choice != u"3") return refuse();
    DualLayerPromptDialog dialog(
        host_, choice == u"2" ? DualLayerPromptDialog::kAdvice : DualLayerPromptDialog::kWarning);
    if (host_.ask(dialog) != IDOK) return false;
    if (dialog.closesDisc()) closeDvd();
    // Set only after the dialog was agreed to, so a cancelled one leaves it false.
    leavesOpen_ = !dialog.closesDisc();
    return true;
}

// A drive that reports this recorder feature passes without a question, and the disc stays open.
// With any other, the choice is to close it or to cancel.
bool MediaPrompts::askAboutMinusR9(const Drive& drive) const {
    if (isSet(drive.query<Quillet::DriveQv>(), &Quillet::DriveQv::get_DVDMinus9Fmt4Recorder))
        return true;
    if (host_.messageBox(
            host_.ownText(text::kAskCloseDoubleLayer), MB_YESNO,
            {host_.ownText(text::kVerbCloseDisc), host_.hubText(hub_text::kVerbCancel)}) != IDYES)
        return false;
    closeDvd();
    return true;
}

bool MediaPrompts::refuse() const {
    host_.messageBox(host_.ownText(text::kDiscNotUsable), MB_ICONWARNING);
    return false;
}

RecordModeType MediaPrompts::dvdMode() const {
    // Starts without flags, so if the task does not fill it in, no disc counts as left open.
    RecordModeType mode{};
    task_.get_RecordModeDVD(&mode);
    return mode;
}

void MediaPrompts::closeDvd() const {
    // Swaps the one flag for the other and keeps the remaining flags of the mode.
    task_.put_RecordModeDVD((dvdMode() & ~RMT_OpenDisc) | RMT_CloseDisc);
}

}  // namespace tovan::ferrow
