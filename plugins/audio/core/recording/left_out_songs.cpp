/*
 * Keeps the account of what a recording does without and puts it to the user. The add methods
 * gather what a check finds, ask() and tell() show of it what is not yet known, and account()
 * gives it as text. beginAgain() empties that account but keeps the known paths and the damaged
 * songs, so that another look asks about new ones. After beginRecording(), add() marks a song's
 * copy as bad instead of leaving the song out.
 */
#include "plugins/audio/core/recording/left_out_songs.h"

#include "platform/base/path_text.h"
#include "platform/system/shown_path.h"
#include "plugins/framework/file_list_dialog.h"

namespace tovan::brantor {
namespace {

using plugin::FileListDialog;
using Place = plugin::AwaitedFiles::Place;

constexpr LONG kExplainFileCheck = 1;

}  // namespace

void LeftOutSongs::begin(const std::vector<std::u16string>& known) {
    known_ = known;
    damaged_ = {};
    awaited_.clear();
    beginAgain();
}

void LeftOutSongs::beginAgain() {
    account_ = {};
    awaited_.beginLook();
    isRecording_ = false;
    lost_ = {};
}

void LeftOutSongs::add(std::u16string_view path, FileErrorType reason) {
    const std::u16string song(path);
    const std::u16string why = plugin::fileErrorText(host_, reason);
    // The return comes before awaited_, so a song that vanishes during the recording is not waited
    // for. lost_ keeps the latest one.
    if (isRecording_) {
        account_.distrust(song, why);
        lost_ = {shownPath(path), why};
        return;
    }
    account_.leaveOut(song, why);
    if (stateAfter(reason) == SongState::gone) awaited_.add(song, Place::empty);
}

void LeftOutSongs::addLinkedFolder(std::u16string_view path) {
    account_.leaveOut(std::u16string(path),
                      host_.skinText(u"audioTask.message.addfile.linkedFolder.estr"));
}

void LeftOutSongs::addMissing(const MissingSong& song) {
    account_.leaveOut(song.name(), reasonText(host_, song));
    // Where a disk is named as silent, that disk is awaited in place of the song's path.
    if (song.state == SongState::gone)
        awaited_.add(song.silentDisk.empty() ? song.path : song.silentDisk, Place::empty);
}

bool LeftOutSongs::mayBeDamaged(const std::vector<std::u16string>& songs) {
    // The songs of the previous call count as answered. After {a}, a call with {a, b} asks about
    // b, and one with {a} returns true without a question.
    const auto accepted = std::exchange(damaged_, {});
    for (const std::u16string& song : songs) damaged_.emplace(song, std::u16string());
    std::vector<std::u16string> others = songs;
    std::erase_if(others, [&](const std::u16string& song) { return accepted.contains(song); });
    if (others.empty()) return true;
    const std::u16string question =
        host_.skinText(u"jukeboxCDTask.message.damagedSongs.estr", namesOf(others));
    return host_.messageBox(question, MB_OKCANCEL | MB_ICONWARNING,
                            {host_.hubText(hub_text::kVerbRecord)}) == IDOK;
}

plugin::FileAccount::Files LeftOutSongs::found() const {
    plugin::FileAccount::Files songs = account_.leftOut();
    // This works on a copy, so account() still names the known ones.
    for (const std::u16string& known : known_) {
        // Of a folder, the account names each song.
        std::erase_if(songs, [&, inside = joinPath(known, {})](const auto& song) {
            return song.first == known || song.first.starts_with(inside);
        });
    }
    return songs;
}

std::optional<bool> LeftOutSongs::ask() {
    const plugin::FileAccount::Files songs = found();
    if (songs.empty()) return true;
    const FileListDialog question{.flags = FDT_ShowReason, .explainCode = kExplainFileCheck};
    const auto goesOn = awaited_.ask([&] { return question.show(host_, songs) == RT_Yes; });
    if (goesOn != true) return goesOn;
    // Only a yes makes them known, and just those that were shown: songs was taken before the
    // question.
    for (const auto& [song, why] : songs) addKnown(song);
    return true;
}

void LeftOutSongs::tell(std::u16string_view title) const {
    const FileListDialog list{.title = std::u16string(title),
                              .flags = FDT_OkOnly | FDT_ShowReason,
                              .explainCode = kExplainFileCheck};
    list.show(host_, found());
}

std::u16string LeftOutSongs::account() const {
    return account_.text(host_, host_.skinText(u"audioTask.message.leftOut.rest.estr"));
}

std::u16string LeftOutSongs::damaged() const {
    if (damaged_.empty()) return {};
    return host_.skinText(u"jukeboxCDTask.message.damagedRecorded.estr") + u'\n' +
           plugin::listed(host_, damaged_);
}

}  // namespace tovan::brantor
