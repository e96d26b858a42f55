/*
 * Decides what to tell the user when a task needs a disc that is not in the drive. The facts about
 * the drive and its disc are gathered into a MediaSituation, first without the disc and then with
 * it, and from these one of three ways is taken: choosing an image, offering to erase the disc, or
 * ejecting it and asking for another. PMR_Retry tells the caller to look again, PMR_Cancel to give
 * up. Two further functions use the same facts to answer whether erasing would help and what the
 * prompt would say, without prompting.
 */
#include "launcher/hubapi/media_prompt/media_prompt.h"

#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/config/config.h"
#include "launcher/core/services.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/hubapi/media_prompt/erase_offer.h"
#include "launcher/hubapi/media_prompt/media_request.h"
#include "launcher/hubapi/media_prompt/simulated_tray.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

using Drive = ComPtr<Ostrel::IDriveQv>;

// Newer kinds of disc are asked for through later interfaces, each queried separately from the
// basic one.
InsertedDisc examine(const ComPtr<Ostrel::IDiscQv>& disc) {
    using Disc = Ostrel::IDiscQv;
    InsertedDisc found{
        .valid = isSet(disc, &Disc::get_Valid),
        .rwCompatible = isSet(disc, &Disc::get_RWCompatible),
        .blank = isSet(disc, &Disc::get_Blank),
        .erasable = isSet(disc, &Disc::get_Erasable),
        .cd = isSet(disc, &Disc::get_CD),
        .dvd = isSet(disc, &Disc::get_DVD),
        .doubleLayer = isSet(disc, &Disc::get_DVD9),
        .bluRay = isSet(disc.query<Ostrel::IDiscQv2>(), &Ostrel::IDiscQv2::get_BD),
        .hdDvdR = isSet(disc.query<Ostrel::IDiscQv6>(), &Ostrel::IDiscQv6::get_HDR),
    };
    // The physical type is read only if the logical one could be; otherwise it keeps its initial
    // value.
    if (SUCCEEDED(disc->get_LogicalType(&found.logicalType)))
        disc->get_PhysicalType(&found.physicalType);
    return found;
}

/// Without the disc.
MediaSituation describe(const Drive& drive, NeedMediaType needed, std::u16string_view pluginText) {
    BSTR description;
    drive->GetDescription(currentConfig()->GetBuildLang(), &description);
    MediaSituation situation{
        .needed = needed,
        .pluginText = std::u16string(pluginText),
        .driveDescription = description.str(),
        .recordsBluRay =
            isSet(drive.query<Ostrel::IDriveQv2>(), &Ostrel::IDriveQv2::get_BDRecorder),
        .recordsHdDvd = isSet(drive.query<Ostrel::IDriveQv4>(), &Ostrel::IDriveQv4::get_HDRecorder),
    };
    drive->get_SupportedMedia(&situation.recordableMedia);
    return situation;
}

// Works on its own copy, so the caller's situation without the disc stays usable. With no disc in
// the drive it comes back unchanged.
MediaSituation withDisc(MediaSituation situation, const Drive& drive) {
    if (const auto disc = discIn(drive)) {
        // A tray that the program has opened itself is no news.
        situation.discExamined = valueOf(drive, &Ostrel::IDriveQv::get_TrayState) != TST_Open;
        situation.disc = examine(disc);
        situation.disc.tooSmall = objectionOf(drive.get()) == DiscObjection::tooSmall;
        situation.neededKB = leastKBFor(drive.get());
    }
    return situation;
}

// A disc that is not valid is not called incompatible, and that includes the untouched default for
// an empty drive.
bool isIncompatible(const InsertedDisc& disc) {
    return disc.valid && !disc.rwCompatible;
}

PromptMediaResult askForAnother(const Drive& drive, std::u16string_view message) {
    // Ejects before the message appears, so the tray can be filled while the message is still
    // open.
    drive->Eject(false);
    return ShowAppMessageBox(message, MB_OKCANCEL | MB_ICONINFORMATION) == IDOK ? PMR_Retry
                                                                                : PMR_Cancel;
}

bool offerErase(const Drive& drive, const MediaSituation& situation) {
    // The qualified name picks the function from the header over this one. A full erase needs both
    // the task's flag and a DVD+MRW in the drive; the flag alone gives a quick one. The comparison
    // with 0 is needed because braces do not allow a flag value to narrow to bool.
    return launcher::offerErase(
        drive.get(), {.fully = situation.needed & Ostrel::NMT_FULLERASENEEDED &&
                               situation.disc.physicalType == MPT_DVDMRW,
                      .onlyAsks = (situation.needed & Ostrel::NMT_ONLYPROMPTERASE) != 0});
}

}  // namespace

PromptMediaResult promptForMedia(IUnknown* object, NeedMediaType needed,
                                 std::u16string_view pluginText, const GUID& task) {
    const ComPtr<IUnknown> asked(object);
    // A task that needs a blank disc cannot be served by an image. Otherwise the image prompt goes
    // first, and if it gives a result no drive is looked at.
    if (!(needed & NMT_BLANK)) {
        if (const auto result = promptForDiscImage(asked, task)) return *result;
    }
    const Drive drive = asked.query<Ostrel::IDriveQv>();
    if (!drive) throw E_INVALIDARG;

    showDiscIn(valueOf(drive, &Ostrel::IDriveQv::get_Path).str());
    // Kept apart for the last step: once the user declines to erase, the request must read as if
    // the drive were empty.
    const MediaSituation withoutDisc = describe(drive, needed, pluginText);
    const MediaSituation situation = withDisc(withoutDisc, drive);
    // Tested before erasing is considered, since a disc the drive cannot work with is not worth
    // offering.
    if (isIncompatible(situation.disc)) {
        return askForAnother(drive, FormatMessage(LoadResString(text::kDiscIncompatible),
                                                  {situation.driveDescription}));
    }
    if (!erasingWouldDo(situation)) return askForAnother(drive, mediaRequest(situation));
    // A yes gives PMR_Retry even if the erasing was left to the task. A no, an obstacle or a
    // failed erase leads to the request for another disc.
    return offerErase(drive, situation) ? PMR_Retry
                                        : askForAnother(drive, mediaRequest(withoutDisc));
}

// Applies the same two tests as promptForMedia, so true means that the prompt, once past the
// image, would offer to erase. Throws E_INVALIDARG for what is no drive.
bool erasingWouldDo(IUnknown* object, NeedMediaType needed) {
    const Drive drive = ComPtr(object).query<Ostrel::IDriveQv>();
    if (!drive) throw E_INVALIDARG;
    const MediaSituation situation = withDisc(describe(drive, needed, {}), drive);
    return !isIncompatible(situation.disc) && erasingWouldDo(situation);
}

// Leaves the disc out, so the text tells what is needed and not what is wrong with the one
// inserted. What is no drive gives an empty text here instead of an exception.
std::u16string textOfPrompt(IUnknown* object, NeedMediaType needed) {
    const Drive drive = ComPtr(object).query<Ostrel::IDriveQv>();
    if (!drive) return {};
    // Only a simulated drive is served by an image, and only if the disc need not be blank.
    const bool asksForImage = !(needed & NMT_BLANK) && isSet(drive.query<ISimulatedDriveQv>(),
                                                             &ISimulatedDriveQv::get_Simulated);
    return asksForImage ? LoadResString(hub_text::kChooseDiscImage)
                        : mediaRequest(describe(drive, needed, {}));
}

}  // namespace tovan::launcher
