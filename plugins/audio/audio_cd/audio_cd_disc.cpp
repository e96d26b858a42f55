#include "plugins/audio/audio_cd/audio_cd_disc.h"

#include <set>

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/engine_cd_text.h"
#include "plugins/audio/dialogs/cd_properties_dlg.h"
#include "plugins/audio/plugin.h"
#include "plugins/audio/settings/music_folder.h"
#include "plugins/audio/settings/settings.h"
#include "plugins/framework/disc_time.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {
namespace {

using plugin::BlocksToSeconds;
using Task = Ostrel::IAudioTaskQv;

// Tracks of an audio CD have numbers of two digits, so no disc can hold more.
constexpr std::size_t kMostTracks = 99;

constexpr Column kColumns[] = {
    {Column::title, u"audioCDTask.listview.column.name.estr", 26},
    {Column::length, u"audioCDTask.listview.column.length.estr", 9},
    {Column::performer, u"audioCDTask.listview.column.performer.estr", 17},
    {Column::composer, u"audioCDTask.listview.column.composer.estr", 13},
    {Column::pregap, u"audioCDTask.listview.column.pregap.estr", 11},
    {Column::isrc, u"audioCDTask.listview.column.isrc.estr", 15},
    {Column::path, u"audioCDTask.listview.column.path.estr", 16},
};
constexpr DiscKind kAudioCd{.skinName = u"audioCDTask",
                            .columns = kColumns,
                            .isAudioCD = true,
                            .budget = BBST_RecordTime,
                            .signature = AudioProjectFile::Signature::audioCd,
                            .projectName = u"Audio",
                            .musicFolderSetting = u"SaveAudioCDAddMusicPath",
                            .helpTopic = u"Audio.chm::/kt_audio_make_cd.html",
                            .tutorial = u"CD_from_files.htm"};

// Asks with the first extension of the type, so each type passed in must have at least one. The
// answer is read only after a success, since it is not initialised before.
bool CanBurnFileType(ITrackOrderQv& task, TypeMask type) {
    VARIANT_BOOL can;
    return SUCCEEDED(task.CanBurn(toUpper(extensionsOf(type).front()), &can)) && can;
}

bool CanBurnM4A(ITrackOrderQv& task) {
    return CanBurnFileType(task, file_type::kM4a) ||
           isSet(ComPtr(&task), &Task::IsProperVersionOfQuickTimeInstalled);
}

// The kinds of files that may be added. CD tracks and playlists are accepted without asking the
// engine.
TypeMask GetAudioCDTypeMask(ITrackOrderQv& task) {
    using namespace file_type;
    TypeMask mask = kCda | kPlaylists;
    // Each type is one bit, so the shift visits 1, 2, 4 and so on; bits outside kSound are passed
    // over without a question to the engine.
    for (TypeMask type = 1; type < kAll; type <<= 1) {
        if (type & kSound && CanBurnFileType(task, type)) mask |= type;
    }
    if (CanBurnM4A(task)) mask |= kMpeg4;
    return Plugin::instance().GetAudioCodecsInstalled() ? mask | kMpga : mask;
}

/// The album, the artist and the composer, each as far as all tracks agree on it.
CdText commonTexts(Compilation::Tracks tracks, bool doubleByte) {
    // The first track sets the texts and later ones can only clear them. Albums "A", "B", "A" give
    // an empty title: the second clears it, and the third differs from the empty text and cannot
    // bring it back. One track without a performer clears the performer too.
    std::optional<CdText> common;
    for (const Track& track : tracks) {
        CdText own = track.texts.shown(doubleByte);
        own.title = track.file.album;
        if (!common) common = own;
        for (const auto field : {&CdText::title, &CdText::performer, &CdText::composer}) {
            if (own.*field != (*common).*field) ((*common).*field).clear();
        }
    }
    return common.value_or(CdText());
}

// Tracks without a performer do not count: "A", "" and "A" are one artist.
bool haveSeveralArtists(Compilation::Tracks tracks, bool doubleByte) {
    std::set<std::u16string> artists;
    for (const Track& track : tracks) artists.insert(track.texts.shown(doubleByte).performer);
    artists.erase(u"");
    return artists.size() > 1;
}

// The edit carries all three texts, but only the bits in typed tell which of them the user has
// changed.
TrackEdit editBetween(const TrackProperties& before, const TrackProperties& now) {
    const CdText old{before.name, before.performer, before.composer};
    TrackEdit edit{.texts = {now.name, now.performer, now.composer}};
    for (const auto& [field, bit] : kTextFields) {
        // Only texts from fields have lost the white space around them.
        if (trim(edit.texts.*field) != trim(old.*field)) edit.typed |= bit;
    }
    if (now.isrc != before.isrc) edit.isrc = now.isrc;
    // Compared in the dialog's seconds and converted only after a change, so a pregap left alone
    // keeps its exact number of blocks.
    if (now.pregap != before.pregap) edit.pregap = plugin::SecondsToBlocks(now.pregap);
    return edit;
}

}  // namespace

// The mask is asked of the task, so task_ has to be declared before accepted_ in the class:
// members are initialised in that order.
AudioCdDisc::AudioCdDisc(const plugin::TaskHost& host)
    : host_(host),
      task_(plugin::createEngineObject<ITrackOrderQv>(Ostrel::kAudioTaskQv)),
      accepted_(GetAudioCDTypeMask(*task_)) {}

const DiscKind& AudioCdDisc::kind() const {
    return kAudioCd;
}

// Rows

AddRules AudioCdDisc::rules(std::size_t rows) const {
    // The subtraction is unsigned, so rows must not exceed kMostTracks.
    return {.accepted = accepted_, .room = kMostTracks - rows};
}

// A refusal by InsertTrack goes into the list of problems with its path, and false tells the
// caller that the engine has no such row.
bool AudioCdDisc::insert(int row, Track& track, Problems& problems) {
    const HRESULT result = task_->InsertTrack(row, trackFor(track).get());
    if (FAILED(result)) problems.push_back({track.path, result});
    return SUCCEEDED(result);
}

// Replaces the engine's track by a newly made one, so the given row must carry everything that is
// to be kept: texts, pregap and ISRC.
void AudioCdDisc::update(int row, const Track& track) {
    CheckError(task_->SetTrack(row, trackFor(track).get()));
}

ComPtr<Ostrel::ITrackQv> AudioCdDisc::trackFor(const Track& row) const {
    ComPtr<Ostrel::ITrackQv> track;
    CheckError(task_->MakeTrack(row.path, row.file.length, &track));
    writeCdTexts(*track, row.texts);
    track->put_Pregap(row.pregap);
    track->put_ISRC(row.isrc);
    return track;
}

void AudioCdDisc::clear() {
    CheckError(task_->ClearTracks());
    album_ = {};
}

void AudioCdDisc::editProperties(const Rows& rows,
                                 const std::function<void(const Edits&)>& change) {
    const bool doubleByte = IsDoubleByteCDText(host_);
    const CdText album = album_.texts.shown(doubleByte);
    CDProperties before{{album.title, album.performer, album.composer, album_.upc}};
    for (const auto& [row, track] : rows) {
        const CdText text = track.texts.shown(doubleByte);
        // The first row shows the fixed pregap instead of its own; as the comparison uses the same
        // value, this alone is no edit.
        before.tracks.push_back(
            {row, text.title, text.performer, text.composer, track.isrc,
             row == 0 ? TrackProperties::kFirstPregap : BlocksToSeconds(track.pregap)});
    }
    CDPropertiesDlg dialog(host_, before, doubleByte, [&](const CDProperties& now) {
        const Edited edited = editedBy(before, now);
        // A change of the album alone still calls change(), with no edits of tracks. The album is
        // stored first, so whatever change() reads from this object is already current.
        if (edited.album == album_ && edited.tracks.empty()) return;
        album_ = edited.album;
        change(edited.tracks);
    });
    // Refers to the local dialog and to before, so it must be taken away again before they go out
    // of scope.
    typed_ = [&] { return editedBy(before, dialog.edited()); };
    host_.ask(dialog);
    typed_ = nullptr;
}

AudioCdDisc::Edited AudioCdDisc::editedBy(const CDProperties& before,
                                          const CDProperties& now) const {
    Edited edited{.album = album_};
    // A change to any of the four fields builds the album's texts anew, in the block that is in
    // use now; the other block is then empty.
    if (const auto& [title, performer, composer, upc] = now.album; now.album != before.album) {
        const CdText texts{title, performer, composer};
        edited.album = {
            IsDoubleByteCDText(host_) ? CdTexts{.japanese = texts} : CdTexts{.western = texts},
            upc};
    }
    // Both lists must have the same tracks in the same order. The edits are keyed by the row in
    // the compilation, which can differ from the index here.
    for (std::size_t track = 0; track < now.tracks.size(); ++track) {
        const TrackEdit edit = editBetween(before.tracks[track], now.tracks[track]);
        if (edit.typed || edit.isrc || edit.pregap) edited.tracks[now.tracks[track].row] = edit;
    }
    return edited;
}

std::optional<EncoderSettings> AudioCdDisc::formatOfCdTracks() {
    return EncoderSettings{.kind = EncoderKind::wav, .quality = 0};
}

void AudioCdDisc::UpdateUsedSize() {
    constexpr LONG kKilobytesPerBlock = 2;
    const LONG blocks = valueOf(task_, &Task::get_Used);
    // An audio CD plays 75 blocks a second: 450 blocks are 6 seconds here and 900 kilobytes below,
    // and one block more makes 902.
    host_.set(TPLT_UsedTime, BlocksToSeconds(blocks));
    // By the seconds alone nobody could tell whether the last one fits.
    host_.set(TPLT_UsedKB, kKilobytesPerBlock * blocks);
}

void AudioCdDisc::UpdateMiniTaskText(int rows, int ready) const {
    // The order of the tests matters: with 3 rows of which 2 are ready, the text for some tracks
    // wins over the one for several.
    host_.set(TPST_MiniFileDropAreaText,
              host_.skinText(rows == 0      ? u"audioCDMiniTask.tooltip.estr"
                             : ready < rows ? u"audioCDMiniTask.hasfiles.tooltip.someTracks.estr"
                             : rows == 1    ? u"audioCDMiniTask.hasfiles.tooltip.oneTrack.estr"
                                            : u"audioCDMiniTask.hasfiles.tooltip.tracks.estr",
                             ready, rows));
}

// Recording

void AudioCdDisc::prepare(Tracks tracks) {
    // The switches are set even when they are off, because the task outlives a recording and would
    // keep the earlier values.
    const bool doubleByte = IsDoubleByteCDText(host_);
    task_->put_EnableWriteCDText(true);
    ApplyDiscCDText(tracks, doubleByte);
    PrepareTrackCDText(tracks, doubleByte);
    const bool normalizes = host_.get(setting::kNormalizeTracks);
    task_->put_EnableNormalize(normalizes);
    if (normalizes) task_->put_NormalizeLevel(host_.get(setting::kNormalizeLevel));
    task_->put_EnablePreEmphasis(host_.get(setting::kPreEmphasis));
    task_->put_ExtendedAudioCheck(false);
}

CdText AudioCdDisc::textsForAll(bool doubleByte) const {
    CdText texts = album_.texts.shown(doubleByte);
    // A track without a title must not get the album's; performer and composer may stand in for
    // those of a track.
    texts.title.clear();
    return texts;
}

CdText AudioCdDisc::standIns(std::u16string_view title, std::u16string_view artist,
                             bool doubleByte) const {
    const auto text = [&](std::u16string_view name) {
        // For "unknownAlbum" this reads audioTask.unknownAlbum.estr with double-byte texts, and
        // audioTask.unknownAlbum.english.estr otherwise.
        return host_.skinText(format(u"audioTask.%s%s.estr", name, doubleByte ? u"" : u".english"));
    };
    // Few files name a composer, so none is missed.
    return {text(title), text(artist)};
}

void AudioCdDisc::ApplyDiscCDText(Tracks tracks, bool doubleByte) const {
    const CdTexts known = toRecord(album_.texts, doubleByte, commonTexts(tracks, doubleByte));
    const std::u16string_view artist =
        haveSeveralArtists(tracks, doubleByte) ? u"variousArtists" : u"unknownArtist";
    task_->put_UPC(album_.upc);
    writeCdTexts(*task_,
                 toRecord(known, doubleByte, standIns(u"unknownAlbum", artist, doubleByte)));
}

/// Only the engine gets the defaults; the project stays as the user has made it.
void AudioCdDisc::PrepareTrackCDText(Tracks tracks, bool doubleByte) {
    CdText unknown = standIns(u"unknown", u"unknownArtist", doubleByte);
    // Only the engine knows the numbers, when it has left out what cannot be played.
    const CdText numbered{host_.hubText(hub_text::kTrackNumber, u"%1")};
    // The numbered title takes precedence over the unknown one. Its %1 stays in the text for the
    // engine to fill in.
    const CdTexts standIn = toRecord(toRecord({}, doubleByte, numbered), doubleByte, unknown);
    CheckError(task_->SetStandInTitles(standIn.western.title, standIn.japanese.title));
    unknown.title.clear();
    // Each track is a copy, so that filling its gaps does not touch the compilation. Rows that
    // cannot be played are counted too, to keep the engine's positions.
    for (int row = 0; Track track : tracks) {
        const CdTexts known = toRecord(track.texts, doubleByte, textsForAll(doubleByte));
        track.texts = toRecord(known, doubleByte, unknown);
        update(row++, track);
    }
}

// A failed question counts as not valid.
bool AudioCdDisc::isValid(int row) const {
    VARIANT_BOOL valid;
    return SUCCEEDED(task_->IsTrackValid(row, &valid)) && valid;
}

bool AudioCdDisc::hasUsableFiles(Tracks, const RefusedSongs&) const {
    return valueOf(task_, &Task::get_ValidTrackCount) > 0;
}

plugin::ProgressText AudioCdDisc::describe(const plugin::Progress& progress, Tracks tracks) const {
    const LONG total = valueOf(task_, &Task::get_ValidTrackCount);
    // The engine counts files from 1 and includes the invalid ones, while the user sees numbers
    // among the valid ones. With four rows of which the second is invalid, file 4 is row 3 and is
    // shown as track 3 of 3.
    const int row = progress.currentFile - 1;
    const bool isRow = row >= 0 && row < std::ssize(tracks);
    int number = 1;
    for (int earlier = 0; isRow && earlier < row; ++earlier) number += isValid(earlier);
    const std::u16string name =
        isRow ? tracks[row].texts.shown(IsDoubleByteCDText(host_)).title : u"";
    const std::u16string track =
        name.empty() ? host_.hubText(hub_text::kRecordingTrack, number, total)
                     : host_.hubText(hub_text::kRecordingNamedTrack, name, number, total);
    return {host_.hubText(hub_text::kRecording), track + plugin::speedLines(host_, progress)};
}

std::u16string AudioCdDisc::tooLargeText(bool) const {
    const LONG blocks = valueOf(task_, &Task::get_TaskSectorSizeFromTooFullError);
    const auto drive = valueOf(task_.query<Ostrel::IDiscTaskQv>(), &Ostrel::IDiscTaskQv::get_Drive);
    return plugin::aboutDiscIn(host_, drive.get())
        .skinText(u"audioCDTask.message.mediaTooSmall.estr",
                  host_.formatTime(BlocksToSeconds(blocks)));
}

std::u16string AudioCdDisc::remark(Tracks tracks) const {
    const bool doubleByte = IsDoubleByteCDText(host_);
    std::vector<CdTexts> all{album_.texts};
    // Without a title of its own the album was recorded with the common one, so that text has to
    // be checked as well.
    if (album_.texts.shown(doubleByte).title.empty())
        all.push_back(inFittingBlock({commonTexts(tracks, doubleByte).title}));
    for (int row = 0; row < std::ssize(tracks); ++row) {
        if (isValid(row)) all.push_back(tracks[row].texts);
    }
    // The engine has got something else in their place.
    std::u16string leftOut;
    // The first text found is the one named; the rest are not searched.
    for (const CdTexts& texts : all) {
        if (leftOut.empty()) leftOut = firstLeftOut(texts, doubleByte);
    }
    return joined({changedTracksNote(tracks), plugin::changedTextsNote(host_, *task_, leftOut)},
                  u"\n");
}

std::u16string AudioCdDisc::changedTracksNote(Tracks tracks) const {
    constexpr std::pair<TrackChange, std::u16string_view> kNotes[] = {
        {TC_TooQuiet, u"audioCDTask.quiet.estr"},
        {TC_TurnedDown, u"audioCDTask.turnedDown.estr"},
        {TC_FilledUp, u"audioCDTask.filledUp.estr"},
        {TC_Torn, u"audioCDTask.torn.estr"}};
    std::vector<std::u16string> notes;
    for (const auto& [change, text] : kNotes) {
        std::vector<std::u16string> names;
        for (int row = 0; row < std::ssize(tracks); ++row) {
            LONG changes = 0;
            // The changes are bits, so one track can appear in several notes.
            if (!isValid(row) || FAILED(task_->GetTrackChanges(row, &changes))) continue;
            if (!(changes & change)) continue;
            const std::u16string title = tracks[row].texts.shown(IsDoubleByteCDText(host_)).title;
            names.push_back(title.empty() ? shownName(tracks[row].path) : title);
        }
        notes.push_back(names.empty() ? u"" : host_.skinText(text, joined(names, u", ")));
    }
    return joined(notes, u"\n");
}

void AudioCdDisc::label(IHubDiscLabeler& labeler, Tracks tracks) const {
    const bool doubleByte = IsDoubleByteCDText(host_);
    LONG total = 0;
    for (int row = 0; const Track& track : tracks) {
        // The row advances for skipped tracks too; otherwise the following ones would be tested
        // against the wrong row.
        if (!isValid(row++)) continue;
        const CdText text = textsOf(track, doubleByte);
        labeler.AddAudioTrackInfo(text.title, text.performer, BlocksToSeconds(track.file.length));
        // Summed in blocks and converted once, so that the rounding of single tracks does not add
        // up.
        total += track.file.length;
    }
    const std::u16string title =
        album_.texts.shown(doubleByte).orElse(commonTexts(tracks, doubleByte)).title;
    const bool hasTitle = !title.empty() && title != host_.skinText(u"audioTask.unknownAlbum.estr");
    labeler.SetString(LF_DiscTitle, hasTitle ? title : host_.hubText(hub_text::kDefaultDiscTitle));
    labeler.SetULong(LF_DiscDuration, static_cast<DWORD>(BlocksToSeconds(total)));
    labeler.LaunchAudio();
}

// Files

AudioProjectFile AudioCdDisc::toProject(Tracks tracks) const {
    // Only the album is taken from the open dialog; the tracks are written as given.
    return writeAudioCd(typed_ ? typed_().album : album_, tracks);
}

Compilation::ProjectRows AudioCdDisc::fromProject(const AudioProjectFile& project) {
    // The album is replaced at once, the tracks are read only when the returned function is
    // called. It captures nothing and so depends neither on this object nor on the project passed
    // here.
    album_ = readAudioCd(project).album;
    return [](const AudioProjectFile& present) { return readAudioCd(present).tracks; };
}

std::vector<PlaylistEntry> AudioCdDisc::toPlaylist(Tracks tracks) const {
    const bool doubleByte = IsDoubleByteCDText(host_);
    std::vector<PlaylistEntry> entries;
    for (const Track& track : tracks) {
        const CdText text = textsOf(track, doubleByte);
        // In playlists -1 stands for an unknown length. A missing file whose length is still known
        // keeps it.
        const int seconds =
            track.isMissing() && track.file.length == 0 ? -1 : BlocksToSeconds(track.file.length);
        entries.push_back({track.path, text.title, text.performer, seconds});
    }
    return entries;
}

}  // namespace tovan::brantor
