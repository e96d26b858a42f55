/*
 * Takes the last session of a disc into a data project and keeps track of the disc or image that
 * the project adds to. LoadDisc gets the wanted disc ready through find, has the engine task read
 * it in readSession, and copies path, label and shown name into the members once that has worked.
 * bringDisc makes a loaded disc available again for a recording, and recorded notes the outcome.
 * isLoaded asks the engine task each time, while continued_ and volumeLabel_ outlive an unload.
 */
#include "plugins/archive/data_disc/disc_appender.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/data_disc/data_disc_format.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

using Drive = Quillet::IDriveQv;
using Disc = Quillet::IDiscQv;

ComPtr<Disc> knownDisc(const ComPtr<Drive>& drive) {
    ComPtr<Disc> disc;
    return SUCCEEDED(drive->get_Disc(DIT_Normal, &disc)) ? disc : nullptr;
}

}  // namespace

bool DiscAppender::isLoaded() const {
    return isSet(ComPtr(&recorder_.task()), &Quillet::DataDiscTaskQv::get_DiscLoaded);
}

// A real drive is matched by its path alone. A simulated one can meanwhile hold another image, so
// there the project's own has to be in it too.
bool DiscAppender::isLoadedIn(std::u16string_view drive) const {
    if (!isLoaded() || !equalIgnoringCase(drive, drivePath_)) return false;
    const ComPtr<Drive> holder = thePlugin().drive(drivePath_);
    return !plugin::isSimulated(holder.get()) || own_.isIn(holder.get());
}

// Which disc

ProjectDisc DiscAppender::discOfProject() const {
    // Until the saved disc is loaded, an answer built from the members would have isLoaded false,
    // and saving the project then would lose the pending load.
    if (toLoad_ && !isLoaded()) return *toLoad_;
    return {.image = imageOfProject(),
            .label = volumeLabel_,
            .continued = continued_,
            .isLoaded = isLoaded()};
}

void DiscAppender::setDiscOfProject(const ProjectDisc& disc) {
    own_.set(disc.image);
    volumeLabel_ = disc.label;
    continued_ = disc.continued;
    toLoad_ = disc.isLoaded ? std::optional(disc) : std::nullopt;
}

// Leaves own_ as it is, so the project stays on its image, and does not touch the engine's
// session; letGo adds the unloading.
void DiscAppender::beginNewDisc() {
    continued_.clear();
    volumeLabel_.clear();
    toLoad_.reset();
}

bool DiscAppender::recorded(const std::u16string& label) {
    const ComPtr<Drive> drive = host_.currentDrive();
    // An image file of the user's own choice is no disc of the project.
    if (!drive) return false;
    // Its user has chosen a new one.
    if (!isLoaded()) beginNewDisc();
    volumeLabel_ = label;
    // Has to be read before keep, which may move the project to the image now in the drive; the
    // comparison afterwards detects that.
    const std::u16string before = imageOfProject();
    own_.keep(drive.get());
    return imageOfProject() != before;
}

// Loading

DiscAppender::Load DiscAppender::LoadDisc(Which which) {
    const ComPtr<Drive> drive = host_.currentDrive();
    if (!drive) {
        recorder_.ReportError(task_error::noDrive, true);
        return Load::failed;
    }
    const std::u16string path = valueOf(drive, &Drive::get_Path).str();
    // The run can have ended while find waited or asked, so a true result alone is not enough to
    // go on.
    if (!find(which, drive) || !recorder_.isRunning()) {
        recorder_.EndRun();
        return Load::failed;
    }
    const HRESULT result = readSession(drive);
    // The task has put its own in, and has the drive: only its user can have changed that.
    const bool isAnother =
        which == Which::again && plugin::isSimulated(drive.get()) && !own_.isIn(drive.get());
    if (result == task_error::discGone && isAnother) return loadAnother();
    // alreadyLoaded is a failure code but no failure here: the loaded session stands, asLoaded_ is
    // refreshed for showDisc, and Load::unchanged is returned before path, names and toLoad_ are
    // touched.
    if (FAILED(result) && result != task_error::alreadyLoaded) {
        tellUnread(result);
        return Load::failed;
    }
    recorder_.EndRun();
    asLoaded_ = knownDisc(drive);
    if (FAILED(result)) return Load::unchanged;
    drivePath_ = path;
    // isAnother is worked out above because this can make the image in the drive the project's
    // own, after which the test would find no difference.
    own_.keep(drive.get());
    toLoad_.reset();
    volumeLabel_ = valueOf(asLoaded_, &Disc::get_VolumeLabel).str();
    // The image comes first, then the label, then a general word: without an image, a disc
    // labelled PHOTOS is called PHOTOS, and one without a label gets the text of kDiscWord. An
    // empty name would mean a new disc to awaitsDisc.
    continued_ = !imageOfProject().empty() ? shownName(imageOfProject())
                 : volumeLabel_.empty()    ? host_.ownText(text::kDiscWord)
                                           : volumeLabel_;
    return isAnother ? Load::another : Load::done;
}

// Which::inDrive keeps this from being reached a second time, since LoadDisc comes here with
// Which::again alone. The old session is unloaded first to make way for the new one.
DiscAppender::Load DiscAppender::loadAnother() {
    recorder_.EndRun();
    unload();
    return LoadDisc(Which::inDrive) == Load::done ? Load::another : Load::failed;
}

bool DiscAppender::find(Which which, const ComPtr<Drive>& drive) {
    switch (which) {
        case Which::ofProject:
            return findDiscOfProject(drive);
        case Which::saved:
            return findSavedDisc(drive);
        case Which::again:
            return bringDisc(drive);
        case Which::inDrive:
            break;
    }
    return recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get()));
}

// Unloading after discGone leaves continued_ set, so the project still has the name of its disc
// and awaits it.
void DiscAppender::tellUnread(HRESULT why) {
    const plugin::PluginHost texts = plugin::aboutDiscIn(host_, host_.currentDrive().get());
    if (why == task_error::doesNotFit) {
        recorder_.EndRun();
        return void(host_.messageBox(texts.ownText(text::kNoRoomToAppend), MB_ICONWARNING));
    }
    if (why != task_error::discGone) return recorder_.ReportError(why, true);
    recorder_.ReportError(plugin::Failure{texts.ownText(text::kNotTheLoadedDisc)});
    unload();
}

bool DiscAppender::findDiscOfProject(const ComPtr<Drive>& drive) {
    const bool isImage = plugin::isSimulated(drive.get());
    if (isImage && !imageOfProject().empty()) {
        // A failure that is not final ends the attempt and leaves the project on its image. A
        // final one is shown, and the code goes on to the choice of another image below.
        const auto whyNot = recorder_.putIn(own_, drive.get());
        if (!whyNot) return true;
        if (!whyNot->isFinal) return recorder_.ReportError(whyNot->failure), false;
        // It stays the project's until there is another.
        host_.messageBox(whyNot->failure.text);
    }
    return recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get())) &&
           (!isImage || plugin::promptForDisc(host_, *drive, {}, NMT_DISC | NMT_NONBLANK, {}));
}

bool DiscAppender::findSavedDisc(const ComPtr<Drive>& drive) {
    // Only its user knows whether that is the disc in a real drive.
    if (!plugin::isSimulated(drive.get()) || imageOfProject().empty()) {
        host_.messageBox(host_.ownText(data_text::kContinuesDisc, continued_), MB_ICONINFORMATION);
        return false;
    }
    const auto whyNot = recorder_.putIn(own_, drive.get());
    if (whyNot && !whyNot->failure.text.empty()) host_.messageBox(whyNot->failure.text);
    return !whyNot;
}

HRESULT DiscAppender::readSession(const ComPtr<Drive>& drive) {
    ApplyDiscSettings(host_, recorder_.task());
    const HRESULT chosen = recorder_.useDrive(drive);
    return FAILED(chosen) ? chosen : recorder_.task().LoadDisc();
}

// Between loading and recording

bool DiscAppender::bringDisc(const ComPtr<Drive>& drive) {
    if (!isLoaded() || !plugin::isSimulated(drive.get()))
        return recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get()));
    const auto whyNot = recorder_.putIn(own_, drive.get());
    if (!whyNot) return true;
    recorder_.ReportError(whyNot->failure);
    // After a failure that is not final the session stays loaded for a later attempt.
    if (whyNot->isFinal) unload();
    return false;
}

// own_.show runs for a loaded disc whatever the result. The disc is compared with asLoaded_ when
// the project's image is in the drive and otherUserOf names nobody; in other cases the answer is
// false.
bool DiscAppender::showDisc() const {
    if (!isLoaded()) return false;
    const ComPtr<Drive> drive = thePlugin().drive(drivePath_);
    own_.show(drive.get());
    // What is in a real drive by then may be another disc.
    return own_.isIn(drive.get()) && plugin::otherUserOf(host_, drive.get()).empty() &&
           !mayBeSameDisc(knownDisc(drive).get(), asLoaded_.get());
}

void DiscAppender::unload() const {
    if (isLoaded()) recorder_.task().UnloadDisc();
}

void DiscAppender::letGo() {
    beginNewDisc();
    unload();
}

void DiscAppender::eject() const {
    if (const ComPtr<Drive> drive = thePlugin().drive(drivePath_)) {
        drive->put_LockTray(false);
        drive->Eject(false);
    }
}

// Questions

DiscAppender::Reply DiscAppender::ask(std::u16string_view question,
                                      const plugin::Verbs& verbs) const {
    VARIANT_BOOL dontAsk = false;
    AskDlgResult answer = ADR_No;
    host_.nameButtons(verbs);
    host_.commonDlg().ShowAskDlg(host_.appName(), question, ADT_ShowDontAsk | ADT_YesNo, &dontAsk,
                                 &answer);
    return {answer == ADR_Yes, dontAsk};
}

bool DiscAppender::AskAppend() {
    // asking_ turns away a call that arrives while the question is still open, which could
    // otherwise put a second one on top.
    if (asking_ || isLoaded() || recorder_.isRunning()) return false;
    if (valueOf(host_.currentDisc(), &Disc::get_LogicalType) != MLT_DataAppendable) return false;
    if (host_.get(setting::kAppendDiscsDontAskAgain)) return host_.get(setting::kAppendDiscs);

    asking_ = true;
    const Reply reply = ask(host_.ownText(data_text::kAskAppend,
                                          plugin::placeOf(host_, host_.currentDrive().get()).name),
                            {host_.ownText(text::kVerbAppend), host_.ownText(text::kVerbNotNow)});
    asking_ = false;
    host_.set(setting::kAppendDiscsDontAskAgain, reply.dontAskAgain);
    // The answer is stored when the box is ticked: Yes then lets later calls return true without a
    // question, and No makes them return false. An unticked answer holds for this call.
    if (reply.dontAskAgain) host_.set(setting::kAppendDiscs, reply.yes);
    return reply.yes;
}

bool DiscAppender::HasVideoFolders() const {
    const auto project = recorder_.container();
    ComPtr<Quillet::IFileInfoQv> folder;
    return SUCCEEDED(project->GetFileInfo(u"\\VIDEO_TS", &folder)) ||
           SUCCEEDED(project->GetFileInfo(u"\\AUDIO_TS", &folder));
}

bool DiscAppender::CheckDvdAppend(const ComPtr<Drive>& drive) const {
    // What is in the drive may not be that disc any more, which the recording finds out.
    if (isLoaded()) return true;
    const ComPtr<Disc> disc = knownDisc(drive);
    const MediaPhysicalType kind = valueOf(disc, &Disc::get_PhysicalType);
    // The discs of a set are closed whatever the setting says.
    RecordModeType mode{};
    recorder_.task().get_RecordModeDVD(&mode);
    const bool staysOpen = (kind == MPT_DVDMR || kind == MPT_DVDPR) && mode & RMT_OpenDisc &&
                           isSet(disc, &Disc::get_Blank) && !HasVideoFolders();
    if (!staysOpen || !host_.get(setting::kShowDVDAppendWarning)) return true;

    const Reply reply = ask(host_.ownText(data_text::kDvdStaysOpen, host_.appName()) + u"\n\n" +
                                host_.ownText(data_text::kAskRecordOpenDvd),
                            host_.verbs(hub_text::kVerbRecord));
    // Ticking the box ends the warning even with No: this disc is refused, and later ones pass at
    // the test above.
    if (reply.dontAskAgain) host_.set(setting::kShowDVDAppendWarning, false);
    return reply.yes;
}

}  // namespace tovan::ferrow
