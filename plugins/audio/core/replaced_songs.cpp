#include "plugins/audio/core/replaced_songs.h"

#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/message_loop.h"

namespace tovan::brantor {
namespace {

/// Of the launcher.
constexpr int kNotNow = 41953;

}  // namespace

void ReplacedSongs::choose(const Songs& songs) {
    list_.choosePresentFiles(songs);
    changed_();
}

void ReplacedSongs::use(const Songs& songs) {
    choose(songs);
    // Else the next look finds them.
    if (!adding_.isRunning()) adding_.lookAtSongs([] {});
}

void ReplacedSongs::offer() {
    const Songs songs = list_.replacedSongs();
    if (songs.empty()) return;
    runOnOwnStack([this, songs] {
        askWhile([=, this] { return list_.replacedSongs() == songs; });
        if (ask(songs, MB_YESNO, host_.hubText(kNotNow)) == IDYES) use(songs);
    });
}

void ReplacedSongs::settle(std::function<void(const Songs& leftOut)> record) {
    adding_.lookAtSongs([this, record = std::move(record)] {
        if (!mayTakeOtherFolders()) return;
        const Songs songs = list_.replacedSongs();
        if (songs.empty()) return record({});
        askWhile([=, this] { return !adding_.isRunning() && list_.replacedSongs() == songs; });
        const bool hasOthers = list_.countReady() > 0;
        const int answer = hasOthers ? ask(songs, MB_YESNOCANCEL | MB_DEFBUTTON3,
                                           host_.skinText(u"audioTask.button.leaveOut.estr"))
                                     : ask(songs, MB_YESNO, host_.hubText(hub_text::kVerbCancel));
        if (answer == IDYES) {
            choose(songs);
            // Their lengths are still to be found out.
            settle(record);
        } else if (answer == IDNO && hasOthers) {
            record(songs);
        }
    });
}

bool ReplacedSongs::mayTakeOtherFolders() {
    const auto folders = list_.exchangedFolders();
    std::vector<std::u16string> lines;
    for (const auto& [now, added] : folders) {
        lines.push_back(host_.skinText(u"jukeboxCDTask.message.otherFolder.line.estr",
                                       shownPath(now), shownPath(added)));
    }
    if (lines.empty()) return true;
    const std::u16string question =
        host_.skinText(u"jukeboxCDTask.message.otherFolder.estr", joined(lines, u"\n"));
    askWhile([=, this] { return !adding_.isRunning() && list_.exchangedFolders() == folders; });
    if (host_.messageBox(question, MB_OKCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2,
                         {host_.hubText(hub_text::kVerbRecord)}) != IDOK)
        return false;
    list_.acceptFolders();
    changed_();
    return true;
}

void ReplacedSongs::askWhile(const std::function<bool()>& isTrue) const {
    const auto question = ComPtr(&host_.dialogs()).query<IHubPassingQuestion>();
    if (!question) return;
    question->AskWhile([=, this, project = host_.get(kProjectFile)] {
        return host_.get(kProjectFile) == project && isTrue();
    });
}

int ReplacedSongs::ask(const Songs& songs, LONG buttons, const std::u16string& second) const {
    return host_.messageBox(host_.skinText(u"audioTask.message.replaced.estr", namesOf(songs)),
                            buttons | MB_ICONQUESTION,
                            {host_.skinText(u"audioTask.contextMenu.usePresent.estr"), second});
}

}  // namespace tovan::brantor
