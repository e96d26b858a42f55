/*
 * Puts into words what the player leaves out, why a song fails, and which songs of a list were
 * skipped. Skipped names gather in a list that a timer empties into one message, so a row of
 * failures does not open a row of boxes.
 */
#include "launcher/player/player_messages.h"

#include <algorithm>
#include <ranges>

#include "launcher/core/tasks/late_dialog.h"
#include "launcher/foundation/texts.h"
#include "launcher/player/player_strings.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "outside/player/audio_player.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {

std::u16string describeLeftOut(const PlayableMusic& music) {
    std::u16string all;
    const auto tell = [&](int pattern, const std::u16string& path) {
        if (path.empty()) return;
        const bool isAddress = path.find(u"://") != path.npos;
        // Both sentences get the playlist's name as their second value, though only the one about
        // missing entries has a place for it.
        all += (all.empty() ? u"" : u"\n\n") +
               FormatMessage(LoadResString(pattern),
                             {isAddress ? path : shownName(path), shownName(music.namedIn)});
    };
    tell(text::kPlayerTypes, music.ofOtherType);
    tell(text::kEntriesMissing, music.missing);
    return all;
}

std::u16string playErrorText(HRESULT error, std::u16string_view song) {
    if (error == play_error::kNoSoundDevice) return LoadResString(text::kNoSoundDevice);
    const bool isProtected = std::ranges::count(play_error::kProtected, error) > 0;
    const int reason = error == play_error::kMissing ? text::kFileNotFound
                       : isProtected                 ? text::kCannotPlayProtected
                                                     : text::kCannotPlay;
    return FormatMessage(LoadResString(reason), {song});
}

void SkippedSongs::add(std::u16string name) {
    constexpr DWORD kToGather = 500;
    // Only the first name starts the timer; those that follow before the list is emptied join the
    // same message.
    if (names_.empty()) later_.later(kToGather, [this] { tell(); });
    names_.push_back(std::move(name));
}

void SkippedSongs::tell() {
    const auto show = [this](HWND owner) {
        // The open box may let more songs fail and be added. Only the names counted beforehand are
        // erased, so the newcomers at the end stay for the next round.
        const auto told = std::ssize(names_);
        ShowAppMessageBox(message(), MB_OK, owner);
        names_.erase(names_.begin(), names_.begin() + told);
    };
    // Those that fail while a message is open wait for the next.
    while (!names_.empty() && LateDialog{.text = message()}.ask(show)) {
    }
}

std::u16string SkippedSongs::message() const {
    constexpr int kMostNames = 10;
    std::u16string list;
    for (const std::u16string& name : names_ | std::views::take(kMostNames)) {
        list += (list.empty() ? u"" : u"\n") + name;
    }
    // Eleven names give ten lines and an ellipsis; ten give no ellipsis.
    if (std::ssize(names_) > kMostNames) list += u"\n…";
    return FormatMessage(LoadResString(text::kSongsSkipped), {list});
}

}  // namespace tovan::launcher
