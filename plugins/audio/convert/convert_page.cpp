#include "plugins/audio/convert/convert_page.h"

#include "engine/interfaces/engine_values.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/plugin.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {

ConvertPage::ConvertPage(const plugin::TaskHost& host)
    : host_(host),
      source_(host),
      list_(host),
      output_(host),
      conversion_(host, [this](plugin::Outcome outcome) { OnEnd(outcome); }),
      events_(this, onEvent(Events::OnNewMedia, &ConvertPage::OnNewMedia),
              onEvent(Events::OnNoMedia, &ConvertPage::OnDiscChanged),
              onEvent(Events::OnCDInfoRetrieved, &ConvertPage::OnDiscChanged),
              onEvent(Events::OnRescannedForDrives, &ConvertPage::OnSourceSelChange)) {
    host.applyProductSettings();
    host.set(TPLT_DestSelStyle, DSST_Browse);
    CheckError(events_.advise(Plugin::instance().engine().get()));
    NewProject();
}

// Which disc

void ConvertPage::setSeen(bool isSeen) {
    image_.setSeen(isSeen);
    if (isSeen) refresh();
}

void ConvertPage::NewProject() {
    if (conversion_.isRunning()) return;
    source_.selectDefault();
    disc_.reset();
    FillTrackList();
}

void ConvertPage::OnSourceSelChange() {
    if (source_.GetSourceDrive() != drive_) FillTrackList();
}

void ConvertPage::chooseDisc() {
    const auto drive = source_.GetSourceDrive();
    if (!plugin::isSimulated(drive.get())) return source_.tray().press();
    if (!image_.choose()) return;
    // All tracks are checked, also those of the image that was listed.
    disc_.reset();
    FillTrackList();
}

void ConvertPage::refresh() {
    if (!conversion_.isRunning() && !host_.get(TPBT_Running)) FillTrackList();
}

void ConvertPage::OnNewMedia(Drive* drive) {
    // A blank disc for another task is no reason to give up the tracks that are checked here, and
    // neither is an image that one reads.
    const bool isOfInterest =
        drive == drive_.get() ||
        (!plugin::isSimulated(drive) && readSourceDisc(host_, discIn(drive)).has_value());
    if (!conversion_.isRunning() && isOfInterest && source_.select(drive)) FillTrackList();
}

void ConvertPage::OnDiscChanged(Drive* drive) {
    if (drive == drive_.get()) FillTrackList();
}

std::optional<SourceDisc> ConvertPage::discFor(const ComPtr<Drive>& drive) const {
    const bool isSimulated = plugin::isSimulated(drive.get());
    if (isSimulated && image_.disc()) return readSourceDisc(host_, image_.disc());
    if (!isSimulated && plugin::otherUserOf(host_, drive.get()).empty())
        return readSourceDisc(host_, discIn(drive));
    // Which disc another task has in there, it alone knows, and the disk of an image may be away.
    // What was listed may come back.
    return drive == drive_ ? disc_ : std::nullopt;
}

void ConvertPage::FillTrackList() {
    const auto drive = source_.GetSourceDrive();
    image_.follow(drive);
    auto disc = discFor(drive);
    // The engine tells of the same disc again after a run. Its tracks stay checked as they are.
    const bool isListed = disc && disc == disc_ && drive == drive_;
    drive_ = drive;
    disc_ = std::move(disc);
    source_.tray().label();
    source_.showImage(image());
    if (!isListed) list_.show(disc_ ? std::span(disc_->tracks) : std::span<SourceTrack>());

    const HWND hint = host_.control(u"convertTask.tooltip.stxt");
    SetWindowText(hint, this->hint());
    ShowWindow(hint, disc_ ? Show::hide : Show::noActivate);
    SetWindowText(host_.control(u"convertTask.album.value"),
                  disc_ ? format(u"%s (%s)", disc_->album, host_.formatTime(disc_->seconds)) : u"");
    for (const auto* id :
         {u"convertTask.album.stxt", u"convertTask.checkall.btn", u"convertTask.uncheckall.btn"}) {
        ShowWindow(host_.control(id), disc_ ? Show::noActivate : Show::hide);
    }
    showPlan();
}

std::u16string ConvertPage::image() const {
    return plugin::isSimulated(drive_.get()) ? image_.path() : u"";
}

std::u16string ConvertPage::hint() const {
    const std::u16string choose =
        plugin::aboutDiscIn(host_, drive_.get()).skinText(u"convertText.tooltip.estr");
    if (image().empty()) return choose;
    if (!image_.isKnown()) return plugin::waitingFor(host_, image()).status;
    if (!image_.disc()) return image_.trouble();
    return host_.skinText(u"convertTask.simulated.nomusic.estr", shownName(image())) + u'\n' +
           choose;
}

// What will happen

void ConvertPage::browse() {
    output_.BrowseForOutputFolder();
    showPlan();
}

void ConvertPage::showPlan() const {
    output_.ShowDestination(disc_);
    showStatus();
}

void ConvertPage::showStatus() const {
    host_.set(TPST_ActionStatus, conversion_.isRunning() ? u"" : status());
}

std::u16string ConvertPage::status() const {
    if (const bool readsImage = !image().empty(); !disc_ || (readsImage && !image_.disc())) {
        if (readsImage)
            return image_.isKnown() ? host_.skinText(u"convertTask.status.otherimage.estr")
                                    : host_.hubText(hub_text::kPleaseWait);
        return plugin::aboutDiscIn(host_, drive_.get()).skinText(u"convertTask.status.nodisc.estr");
    }
    const std::size_t count = list_.checkedTracks().size();
    if (count == 0) return host_.skinText(u"convertTask.status.notracks.estr");
    // A run also says that it waits, but not what its files will lack.
    const std::u16string wait =
        disc_->isFromFinerSound ? u"" : plugin::startsAfterOther(host_, drive_.get());
    if (!wait.empty()) return wait;
    const EncoderSettings encoder = EncoderSettings::Load(host_);
    return host_.skinText(
        count == 1 ? u"convertTask.status.onetrack.estr" : u"convertTask.status.tracks.estr", count,
        encoder.GetTypeName(), encoder.qualityText(host_, disc_->isFromFinerSound));
}

// The run

bool ConvertPage::listImage() {
    // Nobody can insert a disc into the image recorder by hand.
    if (image().empty()) return chooseDisc(), false;
    const bool isThere = image_.require();
    FillTrackList();
    return isThere;
}

HRESULT ConvertPage::StartConvert() {
    host_.panes().hide();
    const auto atWork = host_.panes().keepUp();
    if (!disc_ && plugin::isSimulated(drive_.get()) && !listImage()) return S_FALSE;
    // What a press would do is no matter once it was made.
    host_.set(TPST_ActionStatus, u"");
    const bool readsImage = !image().empty();
    // A copy: the disc may be changed while the user is being asked something.
    const DiscToConvert original{.drive = drive_,
                                 .image = readsImage ? image_.own() : plugin::OwnImage(host_),
                                 .disc = disc_,
                                 .readAgain = [this, readsImage, drive = drive_] {
                                     if (readsImage) image_.read();
                                     return discFor(drive);
                                 }};
    const HRESULT result = conversion_.start(original, list_.checkedTracks(), output_.base(),
                                             output_.GetAlbumFolder(original.disc));
    // It may hold another disc by now.
    if (result == S_FALSE) FillTrackList();
    showStatus();
    return result;
}

void ConvertPage::OnEnd(plugin::Outcome outcome) {
    if (outcome == plugin::Outcome::completed) output_.SaveLastUsedPath();
    showStatus();
}

}  // namespace tovan::brantor
