#include "plugins/archive/data_disc/disc_appender.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/data_disc/data_disc_format.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/texts.h"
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

bool DiscAppender::isLoadedIn(std::u16string_view drive) const {
    if (!isLoaded() || !equalIgnoringCase(drive, drivePath_)) return false;
    const ComPtr<Drive> holder = thePlugin().drive(drivePath_);
    return !plugin::isSimulated(holder.get()) || own_.isIn(holder.get());
}

// Which disc

std::u16string DiscAppender::continuedDisc() const {
    if (!isLoaded()) return awaited_;
    if (!imageOfProject().empty()) return shownName(imageOfProject());
    return volumeLabel_.empty() ? host_.ownText(text::kDiscWord) : volumeLabel_;
}

bool DiscAppender::recorded() {
    // The list goes back to what is here, so another disc would lack the rest.
    awaited_ = continuedDisc();
    const ComPtr<Drive> drive = host_.currentDrive();
    // An image file of the user's own choice is no disc of the project.
    if (!drive) return false;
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
    const bool isThere = which == Which::ofProject ? findDiscOfProject(drive)
                         : which == Which::saved
                             ? findSavedDisc(drive)
                             : recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get()));
    if (!isThere || !recorder_.isRunning()) {
        recorder_.EndRun();
        return Load::failed;
    }
    if (const HRESULT result = readSession(drive); FAILED(result)) {
        recorder_.ReportError(result, true);
        return Load::failed;
    }
    recorder_.EndRun();
    const ComPtr<Disc> disc = knownDisc(drive);
    drivePath_ = path;
    own_.keep(drive.get());
    awaited_.clear();
    volumeLabel_ = valueOf(disc, &Disc::get_VolumeLabel).str();
    return CheckLoadedSpace(disc) ? Load::done : Load::noRoom;
}

bool DiscAppender::findDiscOfProject(const ComPtr<Drive>& drive) {
    const bool isImage = plugin::isSimulated(drive.get());
    if (isImage && !imageOfProject().empty()) {
        const auto whyNot = recorder_.putIn(own_, drive.get());
        if (!whyNot) return true;
        if (!whyNot->isFinal) return recorder_.ReportError(whyNot->failure), false;
        // It stays the project's until there is another.
        host_.messageBox(whyNot->failure.text);
    }
    return recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get())) &&
           (!isImage || plugin::chooseDiscImage(host_, drive.get()));
}

bool DiscAppender::findSavedDisc(const ComPtr<Drive>& drive) {
    // Only its user knows whether that is the disc in a real drive.
    if (!plugin::isSimulated(drive.get()) || imageOfProject().empty()) {
        host_.messageBox(host_.ownText(data_text::kContinuesDisc, awaited_), MB_ICONINFORMATION);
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

bool DiscAppender::CheckLoadedSpace(const ComPtr<Disc>& disc) const {
    LONG needed = 0;
    recorder_.task().get_TaskKBSize(&needed);
    if (valueOf(disc, &Disc::get_FreeKB) >= needed) return true;
    host_.messageBox(host_.ownText(text::kNoRoomToAppend), MB_ICONWARNING);
    return false;
}

// Between loading and recording

bool DiscAppender::bringDisc(const ComPtr<Drive>& drive) {
    if (!isLoaded() || !plugin::isSimulated(drive.get()))
        return recorder_.takeTurnOrReport(plugin::placeOf(host_, drive.get()));
    const auto whyNot = recorder_.putIn(own_, drive.get());
    if (!whyNot) return true;
    recorder_.ReportError(whyNot->failure);
    if (whyNot->isFinal) {
        awaited_ = continuedDisc();
        unload();
    }
    return false;
}

void DiscAppender::showDisc() const {
    if (isLoaded()) own_.show(thePlugin().drive(drivePath_).get());
}

void DiscAppender::unload() const {
    if (isLoaded()) recorder_.task().UnloadDisc();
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
    if (asking_ || isLoaded() || recorder_.isRunning()) return false;
    if (valueOf(host_.currentDisc(), &Disc::get_LogicalType) != MLT_DataAppendable) return false;
    if (host_.get(setting::kAppendDiscsDontAskAgain)) return host_.get(setting::kAppendDiscs);

    asking_ = true;
    const Reply reply = ask(host_.ownText(data_text::kAskAppend,
                                          plugin::placeOf(host_, host_.currentDrive().get()).name),
                            {host_.ownText(text::kVerbAppend), host_.ownText(text::kVerbNotNow)});
    asking_ = false;
    host_.set(setting::kAppendDiscsDontAskAgain, reply.dontAskAgain);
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
    if (reply.dontAskAgain) host_.set(setting::kShowDVDAppendWarning, false);
    return reply.yes;
}

}  // namespace tovan::ferrow
