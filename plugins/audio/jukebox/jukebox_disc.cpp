#include "plugins/audio/jukebox/jukebox_disc.h"

#include <algorithm>
#include <functional>
#include <set>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/jukebox/jukebox_project.h"
#include "plugins/audio/plugin.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/audio/settings/music_folder.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/files.h"
#include "plugins/framework/simulated_recorder.h"
#include "plugins/framework/time_stamps.h"
#include "plugins/framework/waiting_pane.h"

namespace tovan::brantor {
namespace {

using Task = Ostrel::IPlaylistTaskQv;
using FileInfo = Ostrel::IFileInfoQv;

constexpr std::u16string_view kPlaylistName = u"playlist.m3u";
constexpr plugin::PluginSetting<LONG> kToldOfConversion{u"ConvertCDAPromptJukeBox"};

constexpr Column kColumns[] = {
    {Column::name, u"audioCDTask.listview.column.name.estr", 42},
    {Column::size, u"jukeboxCDTask.listview.column.size.estr", 12},
    {Column::path, u"audioCDTask.listview.column.path.estr", 46},
};
constexpr DiscKind kJukebox{.skinName = u"jukeboxCDTask",
                            .columns = kColumns,
                            .isAudioCD = false,
                            .budget = BBST_RecordByte,
                            .signature = AudioProjectFile::Signature::jukebox,
                            .projectName = u"Jukebox",
                            .musicFolderSetting = u"SaveJukeBoxAddMusicPath",
                            .helpTopic = u"jukebox_disc.chm::/kt_jukebox_intro.html",
                            .tutorial = u"Jukebox_disc.htm"};

/// Calls `add` with the name, and with "song (2).mp3" and so on for as long as that is taken.
template <class Add>
HRESULT addUnderFreeName(std::u16string& name, bool isFolder, Add add) {
    const std::u16string type = isFolder ? u"" : extension(name);
    const std::u16string stem = name.substr(0, name.size() - type.size());
    for (int number = 2;; ++number) {
        if (const HRESULT result = add(name); result != task_error::nameExists) return result;
        name = format(u"%s (%d)%s", stem, number, type);
    }
}

std::u16string nameOfExtraFile(const plugin::PluginHost& host, std::u16string_view id,
                               std::u16string_view usual) {
    const std::u16string name = host.skinText(id);
    return name.empty() ? std::u16string(usual) : name;
}

std::u16string placeOf(const Track& folder, const Track::Content& entry) {
    return format(u"\\%s\\%s", folder.name, entry.place);
}

FileStamp stampIn(const ComPtr<FileInfo>& file) {
    const auto joined = [&](auto high, auto low) {
        return std::uint64_t{static_cast<DWORD>(valueOf(file, high))} << 32 |
               static_cast<DWORD>(valueOf(file, low));
    };
    return {joined(&FileInfo::get_FileSizeHi, &FileInfo::get_FileSizeLo),
            joined(&FileInfo::get_WriteTimeHi, &FileInfo::get_WriteTimeLo)};
}

}  // namespace

JukeboxDisc::JukeboxDisc(const plugin::TaskHost& host)
    : host_(host),
      task_(plugin::createEngineObject<IPlaylistNamesQv>(Ostrel::kPlaylistTaskQv)),
      files_(valueOf(task_, &Task::get_FileContainer)),
      sources_(files_.query<IFileSourcesQv>()) {
    for (const auto extension : extensionsOf(file_type::kSound)) task_->AddFilter(extension);
    task_->put_PlaylistName(kPlaylistName);
    sources_->WaitBy(std::bind_front(plugin::awaitAnswer, host));
}

JukeboxDisc::~JukeboxDisc() {
    if (!autorunPath_.empty()) DeleteFile(autorunPath_);
}

const DiscKind& JukeboxDisc::kind() const {
    return kJukebox;
}

// Rows

AddRules JukeboxDisc::rules(std::size_t) const {
    return {.accepted = accepted(), .keepsFolders = true};
}

bool JukeboxDisc::insert(int row, Track& track, Problems& problems) {
    const FoundFile song = std::exchange(track.found, {});
    const HRESULT result =
        addUnderFreeName(track.name, track.isFolder, [&](const std::u16string& name) {
            return track.isFolder ? task_->AddItem(name, {}, row)
                                  : task_->AddFoundItem(name, song, row);
        });
    track.file.stamp = {song.size, song.lastWrite};
    if (FAILED(result)) problems.push_back({track.path.empty() ? track.name : track.path, result});
    return SUCCEEDED(result);
}

void JukeboxDisc::fill(const Track& folder, std::span<const Track::Content> contents,
                       Problems& problems) {
    for (const Track::Content& entry : contents) {
        const std::u16string place = placeOf(folder, entry);
        const HRESULT result = entry.isFolder ? AddJukeboxFolder(place, entry.stamp.lastWrite)
                                              : AddJukeboxFile(entry.found, place);
        if (FAILED(result)) problems.push_back({entry.source, result});
    }
}

std::vector<Track::Content> JukeboxDisc::filesIn(const Track& folder) const {
    std::vector<Track::Content> files = contentsOf(folder);
    std::erase_if(files, &Track::Content::isFolder);
    return files;
}

std::vector<Track::Content> JukeboxDisc::contentsOf(const Track& folder) const {
    std::vector<Track::Content> entries;
    // Another row may have its name on the disc.
    if (!folder.isMissing()) walk(folder, u'\\' + folder.name, entries);
    for (Track::Content& entry : entries) entry.place.erase(0, placeOf(folder, {}).size());
    sortByPath(entries, &Track::Content::place);
    return entries;
}

void JukeboxDisc::takeOut(const Track& folder, std::span<const Track::Content> files) {
    const std::u16string row = u'\\' + folder.name;
    const auto isEmpty = [&](const std::u16string& place) {
        ComPtr<FileInfo> file;
        LONG search = 0;
        const HRESULT found = files_->FindFirstFile(place, &file, &search);
        files_->FindClose(search);
        return found == task_error::emptyFolder;
    };
    std::set<std::u16string> around;
    for (const Track::Content& file : files) {
        const std::u16string place = placeOf(folder, file);
        files_->RemoveFile(place);
        around.insert(parentFolder(place));
    }
    // A folder that was renamed would else leave its old name behind.
    for (std::u16string place : around) {
        for (; place.size() > row.size() && isEmpty(place); place = parentFolder(place))
            files_->RemoveFile(place);
    }
}

void JukeboxDisc::update(int, const Track& track) {
    if (!track.isFolder) renew(u'\\' + track.name, track.file.stamp);
    for (const Track::Content& file : track.contents) renew(placeOf(track, file), file.stamp);
}

void JukeboxDisc::renew(const std::u16string& place, const FileStamp& now) const {
    sources_->NoteChange(place, now.bytes, now.lastWrite);
}

HRESULT JukeboxDisc::AddJukeboxFile(const FoundFile& file, std::u16string place) const {
    return addUnderFreeName(place, false, [&](const std::u16string& path) {
        return sources_->AddFoundFile(path, file);
    });
}

HRESULT JukeboxDisc::AddJukeboxFolder(std::u16string place, FILETIME lastWrite) const {
    const FILETIME time = lastWrite ? lastWrite : GetSystemTimeAsFileTime();
    return addUnderFreeName(place, true, [&](const std::u16string& path) {
        const auto taken = itemAt(path);
        if (!taken) {
            return files_->AddFolder(path, FILE_ATTRIBUTE_DIRECTORY, static_cast<LONG>(time),
                                     static_cast<LONG>(time >> 32));
        }
        // Folders whose names differ only in case become one.
        const bool isFolder = valueOf(taken, &FileInfo::get_Attributes) & FAT_Directory;
        return isFolder ? S_OK : task_error::nameExists;
    });
}

ComPtr<Ostrel::IFileInfoQv> JukeboxDisc::itemAt(const std::u16string& place) const {
    ComPtr<FileInfo> item;
    files_->GetFileInfo(place, &item);
    return item;
}

void JukeboxDisc::UpdateUsedSize() {
    UpdateJukeboxExtraFiles();
    const bool isEmpty = valueOf(task_, &Task::get_ItemCount) == 0;
    host_.set(TPLT_UsedKB, isEmpty ? 0 : valueOf(task_, &Task::get_TaskKBSize));
}

std::optional<EncoderSettings> JukeboxDisc::formatOfCdTracks() {
    const EncoderSettings settings = EncoderSettings::Load(host_);
    if (host_.stored(kToldOfConversion)) return settings;
    host_.set(kToldOfConversion, 1);
    const int answer = host_.messageBox(
        host_.skinText(u"jukeboxCDTask.requires.conversion.estr", settings.GetTypeName()),
        MB_OKCANCEL, {host_.skinText(u"jukeboxCDTask.button.convert.estr")});
    return answer == IDOK ? std::optional(settings) : std::nullopt;
}

// The player that starts from the disc, where the plug-in has one

void JukeboxDisc::UpdateJukeboxExtraFiles() {
    task_->ClearExtraFiles();
    extraFiles_ = 0;
    if (!autorunPath_.empty()) DeleteFile(std::exchange(autorunPath_, {}));
    const std::u16string launcher =
        nameOfExtraFile(host_, u"jukeboxCDTask.launcher.filename.estr", u"Launch.exe");
    const std::u16string path = joinPath(host_.folder(), launcher);
    if (valueOf(task_, &Task::get_ItemCount) == 0 || !plugin::FileExists(path) ||
        FAILED(task_->AddExtraFile(launcher, path))) {
        return;
    }
    extraFiles_ = WriteAutorunFile(launcher) ? 2 : 1;
}

bool JukeboxDisc::WriteAutorunFile(std::u16string_view launcher) {
    const std::u16string text =
        format(u"[autorun]\r\nopen=%s %s\r\nicon=%s, 0\r\n", launcher, kPlaylistName, launcher);
    autorunPath_ = joinPath(GetTempPath(), u"~VnPinf.dat");
    const std::u16string name =
        nameOfExtraFile(host_, u"jukeboxCDTask.inf.filename.estr", u"autorun.inf");
    return replaceFile(autorunPath_, std::as_bytes(std::span(text))) &&
           SUCCEEDED(task_->AddExtraFile(name, autorunPath_));
}

// Recording

void JukeboxDisc::prepare(Tracks) {
    constexpr FileSystemTypeQv kEverywhere = FST_ISO9660L2Relaxed | FST_Joliet;
    constexpr RecordModeType kClosed = RMT_DiscAtOnce | RMT_CloseDisc;
    UpdateJukeboxExtraFiles();
    task_->put_FileSystemBD(kEverywhere | FST_UDF250);
    task_->put_RecordModeBD(kClosed);
    task_->put_FileSystemHD(kEverywhere | FST_UDF250);
    task_->put_RecordModeHD(kClosed);
    task_->put_FileSystemDVD(kEverywhere | FST_UDF102);
    task_->put_RecordModeDVD(kClosed);
    task_->put_FileSystemCD(kEverywhere);
    task_->put_VolumeLabel(host_.skinText(u"jukeboxCDTask.disc.name.estr"));
}

std::vector<Track::Content> JukeboxDisc::gapsIn(const Track& folder) const {
    std::vector<Track::Content> gaps;
    std::ranges::copy_if(
        folder.contents, std::back_inserter(gaps),
        [&](const Track::Content& entry) { return !itemAt(placeOf(folder, entry)); });
    return gaps;
}

std::vector<Track::Content> JukeboxDisc::uncheckedFiles(Tracks tracks) const {
    std::vector<Track::Content> files = everything(tracks);
    std::set<std::u16string> known;
    std::erase_if(files, [&](const Track::Content& entry) {
        return entry.isFolder || !known.insert(entry.source).second;
    });
    return files;
}

bool JukeboxDisc::hasUsableFiles(Tracks tracks, const RefusedSongs& refused) const {
    return std::ranges::any_of(everything(tracks), [&](const Track::Content& entry) {
        return isSong(entry) && !refused.contains(entry.source);
    });
}

plugin::ProgressText JukeboxDisc::describe(const plugin::Progress& progress, Tracks) const {
    return {host_.hubText(hub_text::kRecording),
            host_.ownText(text::kAmountDone, host_.formatKB(progress.currentKB),
                          host_.formatKB(progress.totalKB), host_.formatNumber(progress.current),
                          host_.formatNumber(progress.total)) +
                (progress.isWriting() ? plugin::speedLines(host_, progress) : u"")};
}

std::u16string JukeboxDisc::tooLargeText(bool atStart) const {
    const LONG size =
        valueOf(task_, atStart ? &Task::get_TaskKBSizeFromTooFullError : &Task::get_TaskKBSize);
    const auto drive = valueOf(task_.query<Ostrel::IDiscTaskQv>(), &Ostrel::IDiscTaskQv::get_Drive);
    return plugin::aboutDiscIn(host_, drive.get())
        .hubText(atStart ? hub_text::kProjectTooLarge : hub_text::kDiscTooSmall,
                 host_.formatKB(size));
}

std::u16string JukeboxDisc::remark(Tracks) const {
    // More would take long to lay out.
    constexpr LONG kMostLines = 1000;
    std::vector<std::u16string> changes;
    while (std::ssize(changes) < kMostLines) {
        BSTR own, onDisc;
        task_->GetChangedName(static_cast<LONG>(changes.size()), &own, &onDisc);
        if (own.empty()) break;
        changes.push_back(
            host_.skinText(u"jukeboxCDTask.changedname.estr", own.str(), onDisc.str()));
    }
    if (changes.empty()) return {};
    return host_.skinText(u"jukeboxCDTask.changednames.estr") + u'\n' + joined(changes, u"\n");
}

void JukeboxDisc::label(IHubDiscLabeler& labeler, Tracks) const {
    LONG files = 0;
    LONG folders = 0;
    LONG kilobytes = 0;
    files_->GetCounts(&files, &folders, &kilobytes);
    labeler.SetString(LF_DiscTitle, host_.skinText(u"jukeboxCDTask.name.estr"));
    labeler.SetString(LF_Description, plugin::GetShortDateString());
    labeler.SetULong(LF_DiscSize, static_cast<DWORD>(kilobytes));
    labeler.SetString(LF_FolderCount, host_.hubText(hub_text::kFolderCount, folders));
    labeler.SetString(LF_FileCount, host_.hubText(hub_text::kFileCount, files - extraFiles_));
    labeler.LaunchData();
}

// Files

std::vector<Track> JukeboxDisc::withContents(Tracks tracks) const {
    std::vector<Track> rows(tracks.begin(), tracks.end());
    for (Track& row : rows) {
        if (row.isFolder) row.contents = contentsOf(row);
    }
    return rows;
}

std::vector<Track::Content> JukeboxDisc::everything(Tracks tracks) const {
    std::vector<Track::Content> found;
    for (const Track& row : withContents(tracks)) {
        found.push_back({row.name, row.path, row.isFolder, row.file.stamp, row.state});
        std::ranges::copy(row.contents, std::back_inserter(found));
    }
    return found;
}

void JukeboxDisc::walk(const Track& row, const std::u16string& folder,
                       std::vector<Track::Content>& found) const {
    ComPtr<FileInfo> file;
    LONG search = 0;
    if (FAILED(files_->FindFirstFile(folder, &file, &search))) return;
    do {
        Track::Content entry{valueOf(file, &FileInfo::get_MediaPath).str(),
                             valueOf(file, &FileInfo::get_SourcePath).str(),
                             (valueOf(file, &FileInfo::get_Attributes) & FAT_Directory) != 0,
                             stampIn(file)};
        entry.mark = row.markOf(entry.source);
        found.push_back(entry);
        if (entry.isFolder) walk(row, entry.place, found);
    } while (SUCCEEDED(files_->FindNextFile(search, &file)));
    files_->FindClose(search);
}

AudioProjectFile JukeboxDisc::toProject(Tracks tracks) const {
    return writeJukebox(withContents(tracks));
}

Compilation::ProjectRows JukeboxDisc::fromProject(const AudioProjectFile&) {
    return readJukebox;
}

std::vector<PlaylistEntry> JukeboxDisc::toPlaylist(Tracks tracks) const {
    std::vector<PlaylistEntry> entries;
    for (const Track& track : tracks) {
        std::vector<Track::Content> files = everything({&track, 1});
        std::ranges::copy(track.missing, std::back_inserter(files));
        for (const Track::Content& file : files) {
            const bool isElsewhere =
                file.state == SongState::merged || file.state == SongState::takenOut;
            if (isSong(file) && !isElsewhere) entries.push_back({file.source});
        }
    }
    return entries;
}

}  // namespace tovan::brantor
