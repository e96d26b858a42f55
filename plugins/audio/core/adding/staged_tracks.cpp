/*
 * Turns tracks of audio CDs into files through an extraction task of the engine and hands them on
 * as tracks for the list. stage() describes the wanted tracks and the disc, takes over what was
 * extracted before and queues the rest. extract() runs the engine on the queue, and finish()
 * passes on the result in the order in which the tracks were asked for. queued_ and wanted_ share
 * their items with the rows made from them, whereas reusable_ refers to them only weakly, so that
 * an item can be found again only while something still holds it.
 */
#include "plugins/audio/core/adding/staged_tracks.h"

#include <algorithm>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/free_names.h"
#include "platform/system/temporary_files.h"
#include "platform/window/background_question.h"
#include "plugins/audio/core/tracks/engine_cd_text.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/file_names.h"
#include "plugins/framework/own_image.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {
namespace {

constexpr std::u16string_view kPreparing = u"audioCDTask.preparing.audio.tracks.estr";

// Cuts a path to its first three characters in upper case, so that a plain == tells whether two
// tracks are on one drive: "d:\Track01.cda" and "D:\Track02.cda" both give "D:\".
std::u16string rootOf(std::u16string_view path) {
    return toUpper(path.substr(0, std::u16string_view(u"D:\\").size()));
}

// No value means that the disk gave no answer. That stays apart from a file that isn't found,
// which has the time 0.
std::optional<FILETIME> lastWriteOf(const std::u16string& file) {
    const auto found = askAwakeDisk([file] { return FindFiles(file); });
    if (!found) return std::nullopt;
    return found->empty() ? 0 : found->front().lastWrite;
}

// Collects what a disc can be recognised by later: the image chosen for the drive with its time,
// and the length of each track. Without an image the time stays unset.
DiscIdentity identify(const ComPtr<Ostrel::IDriveQv>& drive, const ComPtr<Ostrel::IDiscQv>& disc) {
    DiscIdentity identity{.image = plugin::chosenImage(drive.get())};
    if (!identity.image.empty()) identity.lastWrite = lastWriteOf(identity.image);
    // The engine counts tracks from 1 up to and including the count, so trackLengths[0] belongs to
    // track 1.
    for (LONG number = 1; number <= valueOf(disc, &Ostrel::IDiscQv::get_TrackCount); ++number) {
        ComPtr<Ostrel::ITrackQv> track;
        disc->get_Track(number, &track);
        identity.trackLengths.push_back(valueOf(track, &Ostrel::ITrackQv::get_Length));
    }
    return identity;
}

// Fills the item as far as the disc allows. Without a disc, or without that track on it, the item
// comes back early with what was known until then. The format isn't set here; stage() does that.
std::shared_ptr<AudioTrackItem> describe(const std::u16string& path,
                                         const ComPtr<Ostrel::IDiscQv>& disc,
                                         const DiscIdentity& identity) {
    auto item = std::make_shared<AudioTrackItem>();
    item->sourcePath = path;
    item->disc = identity;
    item->trackIndex = GetCDTrackNumber(path) - 1;
    // Stands in until the lookup has a title. An empty title from there doesn't replace it.
    item->lookupTitle = withExtension(fileName(path), u"");
    if (!disc) return item;
    item->albumTitle = valueOf(disc, &Ostrel::IDiscQv::get_title).str();
    item->discCDText = readCdTexts(*disc);
    ComPtr<Ostrel::ITrackQv> track;
    if (FAILED(disc->get_Track(item->trackIndex + 1, &track))) return item;
    item->trackCDText = readCdTexts(*track);
    // Many CDs name their performer only once.
    for (const auto block : {&CdTexts::western, &CdTexts::japanese}) {
        // A reference, so that the assignment below changes the item itself. Each block borrows
        // only from the same block of the disc.
        std::u16string& performer = (item->trackCDText.*block).performer;
        if (performer.empty()) performer = (item->discCDText.*block).performer;
    }
    BSTR title, artist, genre, year;
    track->GetLookupInfo(&title, &artist, &genre, &year);
    if (!title.empty()) item->lookupTitle = title.str();
    item->lookupArtist = artist.str();
    item->lookupGenre = genre.str();
    item->lookupYear = year.str();
    return item;
}

// Needs an item whose stagedPath is already known, as after collectExtracted(), because both the
// path and the extension of the name come from it.
Track trackOf(std::shared_ptr<const AudioTrackItem> item) {
    Track track{.path = item->stagedPath,
                .staged = item,
                .file = {.texts = textsOf(*item), .album = PickStagedTags(*item).album}};
    // A title may hold anything, so it names no file of the computer, only that on the disc.
    const std::u16string title = plugin::RemoveInvalidFileNameChars(PickStagedTags(*item).title);
    // A title that is blank once it is cleaned gives way to the name of the source. The extension
    // is that of the extracted file: the title "Intro" and a file ending in ".MP3" make
    // "Intro.mp3".
    track.name =
        fittingName((trim(title).empty() ? withExtension(fileName(item->sourcePath), u"") : title) +
                    toLower(extension(track.path)));
    return track;
}

}  // namespace

// Needs at least one track, whose drive is the one that stays. Both groups keep their order: of
// D1, E1, D2 the list keeps D1, D2 and the answer is E1.
std::vector<std::u16string> takeThoseOfOtherDrives(std::vector<std::u16string>& cdTracks) {
    const std::u16string first = rootOf(cdTracks.front());
    const auto others = std::ranges::stable_partition(
        cdTracks, [&](const std::u16string& each) { return rootOf(each) == first; });
    // Copied before the erase, because `others` is only a view into cdTracks.
    std::vector<std::u16string> taken(others.begin(), others.end());
    cdTracks.erase(others.begin(), others.end());
    return taken;
}

// task_ is declared before run_, which takes its pointer. script() is called while the object is
// still being built; that works because it only stores `this` in callbacks, which use the members
// later.
StagedTracks::StagedTracks(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine,
                           bool tellsFormat, Ready ready)
    : host_(host),
      engine_(std::move(engine)),
      tellsFormat_(tellsFormat),
      ready_(std::move(ready)),
      task_(plugin::createEngineObject<Ostrel::IExtractTrackTaskQv>(Ostrel::kExtractTrackTaskQv)),
      run_(host, task_.get(), script()),
      mediaEvents_(this, onEvent(Ostrel::IEngineQvEvents::OnNoMedia, &StagedTracks::OnNoMedia)),
      trackEvents_(this, onEvent(Ostrel::IExtractTrackTaskQvEvents::OnExtractTrackStart,
                                 &StagedTracks::OnExtractTrackStart)) {
    mediaEvents_.advise(engine_.get());
    trackEvents_.advise(task_.get());
}

plugin::RunScript StagedTracks::script() {
    return {.stopRule = PSFT_FillsProject,
            .progress =
                [this](const plugin::Progress&) {
                    return plugin::ProgressText{host_.skinText(kPreparing), describeCurrent()};
                },
            .failure = [this](HRESULT code, bool) { return failure(code); },
            .ended = [this](plugin::Outcome outcome) { finish(outcome); }};
}

/// Never with Retry, which records the disc.
plugin::Failure StagedTracks::failure(HRESULT code) {
    // More than a message: leaveOutUnreadable() also changes wanted_ and queued_, which decides
    // what finish() hands on afterwards.
    if (code == task_error::readFailed || code == task_error::badImage) return leaveOutUnreadable();
    if (code == task_error::outputFull || code == task_error::diskFullWhileReading)
        return {host_.skinText(u"audioTask.message.noRoomForTracks.estr")};
    if (code == task_error::driveBusy)
        return {plugin::aboutDiscIn(host_, drive_.get()).hubText(hub_text::kDriveUnavailable)};
    if (code == task_error::noPermission) return {host_.hubText(hub_text::kDriveForbidden)};
    return {whyUnreadable()};
}

std::u16string StagedTracks::whyUnreadable() const {
    return plugin::readFailure(host_, drive_.get(), task_.get(),
                               host_.hubText(hub_text::kTracksUnreadable));
}

std::u16string StagedTracks::describeCurrent() const {
    // current_ is the engine's index into queued_. The queue may already be empty when the
    // progress asks, so an index past its end gives no text.
    if (current_ >= std::ssize(queued_)) return {};
    const AudioTrackItem& item = *queued_[current_];
    const std::u16string title = PickStagedTags(item).title;
    return tellsFormat_ ? FormatConvertStatus(host_, title, item.format) : title;
}

StagedTracks::Item StagedTracks::findStaged(const AudioTrackItem& wanted) const {
    for (const auto& each : reusable_) {
        // Gives null once nobody holds the item. So a track whose extraction failed isn't found by
        // a later call, but extracted again, since finish() has let go of it.
        Item item = each.lock();
        if (item && equalIgnoringCase(item->sourcePath, wanted.sourcePath) &&
            item->format == wanted.format && item->disc.isSame(wanted.disc) &&
            item->trackCDText == wanted.trackCDText) {
            return item;
        }
    }
    return nullptr;
}

// Needs at least one track. With track 1 extracted before and 1, 2, 2 asked for, queued_ becomes
// {2} and wanted_ {1, 2, 2}.
void StagedTracks::stage(const std::vector<std::u16string>& cdTracks,
                         const EncoderSettings& format) {
    drive_ = findDrive(*engine_, VARIANT(rootOf(cdTracks.front())));
    const auto disc = discIn(drive_);
    // Read once for all the tracks, and kept for extract(), which may have to recognise the disc
    // after a wait.
    const DiscIdentity identity = identify(drive_, disc);
    for (const std::u16string& path : cdTracks) {
        const Item described = describe(path, disc, identity);
        // Has to be set before the search, which compares formats.
        described->format = format;
        Item item = findStaged(*described);
        if (!item) {
            item = queued_.emplace_back(described);
            // Entered before it is extracted, so that a second mention of the track in this same
            // call finds it and doesn't queue it twice.
            reusable_.push_back(item);
        }
        wanted_.push_back(std::move(item));
    }
    // When every track is at hand, the engine isn't started, and ready_ is called before stage()
    // returns.
    queued_.empty() ? finish(plugin::Outcome::completed) : extract(identity);
}

void StagedTracks::extract(const DiscIdentity& chosen) {
    // The task is kept from run to run. Tracks left from the last one would shift the indexes by
    // which collectExtracted() and current_ match the engine's tracks with queued_.
    task_->ClearTracks();
    current_ = 0;
    for (const Item& item : queued_) {
        if (const HRESULT result = queue(*item); FAILED(result)) return run_.fail(result);
    }
    if (!run_.begin(drive_)) return;
    // Also while it waits for the drive.
    host_.panes().setStopRule(PSFT_FillsProject);
    if (const auto whyNot = bring(chosen)) return run_.fail(*whyNot);
    // An ejected disc would raise OnNoMedia, which forgets the items that were just extracted.
    run_.discTask().put_EjectWhenDone(false);
    run_.start(SDTT_Write);
}

std::optional<plugin::Failure> StagedTracks::bring(const DiscIdentity& chosen) const {
    // When nobody else has the drive, there is nothing to wait for.
    if (plugin::otherUserOf(host_, drive_.get()).empty()) return std::nullopt;
    plugin::OwnImage image(host_);
    image.set(chosen.image);
    return plugin::bringDisc(
        host_, drive_.get(), image,
        [&] { return !chosen.isOther(identify(drive_, discIn(drive_))); },
        {host_.skinText(u"audioTask.message.discChanged.estr"), plugin::Failure::kMessageBox});
}

HRESULT StagedTracks::queue(const AudioTrackItem& item) {
    // Only this result counts. A tag that can't be set doesn't keep the track from being
    // extracted.
    const HRESULT result = task_->AddTrack({}, item.trackIndex, item.format.GetEngineEncoderType(),
                                           item.format.GetQualityFlags());
    const StagedTags tags = PickStagedTags(item);
    for (const auto& [type, text] : {std::pair(TTG_Title, tags.title),
                                     {TTG_Album, tags.album},
                                     {TTG_Artist, tags.artist},
                                     {TTG_Genre, tags.genre},
                                     {TTG_Year, tags.year}}) {
        if (!text.empty()) task_->SetTrackTag(item.trackIndex, type, text);
    }
    return result;
}

/// The others are added.
plugin::Failure StagedTracks::leaveOutUnreadable() {
    std::vector<std::u16string> titles;
    for (const Item& item : collectExtracted()) {
        titles.push_back(PickStagedTags(*item).title);
        // Takes out each occurrence, as a track asked for twice is in wanted_ twice.
        std::erase(wanted_, item);
    }
    // finish() takes an empty queue for a success, so the remaining tracks are handed on in spite
    // of the failure. Of 1, 2, 3 with 2 unreadable, 1 and 3 are added.
    queued_.clear();
    return {host_.skinText(u"audioTask.message.tracksNotAdded.estr", whyUnreadable(),
                           joined(titles, u"\n")),
            plugin::Failure::kMessageBox};
}

std::vector<StagedTracks::Item> StagedTracks::collectExtracted() const {
    std::vector<Item> missing;
    // Relies on queued_ having the order in which extract() gave the tracks to the task.
    for (LONG index = 0; const Item& item : queued_) {
        BSTR path;
        LONG position = 0;
        EncoderType encoder{};
        EncoderQuality quality{};
        LONG kilobytes = 0;
        VARIANT_BOOL isExtracted;
        task_->GetTrack(index++, &path, &position, &encoder, &quality, &kilobytes, &isExtracted);
        // Also for a track that isn't extracted; being const doesn't prevent it, since the items
        // are only pointed to.
        item->stagedPath = path.str();
        if (!isExtracted) missing.push_back(item);
    }
    return missing;
}

void StagedTracks::finish(plugin::Outcome outcome) {
    // Also what is not wanted any more: only an item that knows its file takes it along.
    collectExtracted();
    // The exchange has to stay on the left of ||, where it is always carried out. On the right, a
    // completed run would skip it and leave the queue full for the next stage().
    const bool isWhole =
        std::exchange(queued_, {}).empty() || outcome == plugin::Outcome::completed;
    std::vector<Track> tracks;
    for (const Item& item : std::exchange(wanted_, {})) {
        if (isWhole) tracks.push_back(trackOf(item));
    }
    // Called last, when both lists are empty again, and also without tracks after a Cancel or a
    // failure, so that the owner can go on.
    ready_(std::move(tracks));
}

void StagedTracks::OnNoMedia(Ostrel::IDriveQv* drive) {
    const BSTR path = valueOf(ComPtr(drive), &Ostrel::IDriveQv::get_Path);
    // Only the weak references go; rows that hold such an item keep it and its file. Expired
    // entries are cleared out on the same occasion.
    std::erase_if(reusable_, [&](const auto& each) {
        const Item item = each.lock();
        return !item || rootOf(item->sourcePath) == rootOf(path);
    });
}

}  // namespace tovan::brantor
