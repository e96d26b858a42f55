/*
 * Tells in the mini drop area how long the tracks are in number and how much time is left or
 * overrun, subtracting the time used from the room on a CD. That room comes from a blank CD in the
 * drive of the current path, or else from the engine's default size. Nothing is cached: each
 * update asks the engine and the task anew.
 */
#include "plugins/audio/audio_cd/cd_room.h"

#include "engine/interfaces/engine_values.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using plugin::BlocksToSeconds;
using Events = Ostrel::IEngineQvEvents;
using Task = Ostrel::IAudioTaskQv;

}  // namespace

CdRoom::CdRoom(const plugin::TaskHost& host, ComPtr<Ostrel::IEngineQv> engine,
               ComPtr<Ostrel::IAudioTaskQv> task)
    : host_(host),
      engine_(std::move(engine)),
      task_(std::move(task)),
      mediaEvents_(this, onEvent(Events::OnNewMedia, &CdRoom::OnMediaChange),
                   onEvent(Events::OnNoMedia, &CdRoom::OnMediaChange)) {
    // Comes last, as the handler reads host_, engine_ and task_. The sink is also the last member,
    // so it is destroyed before them.
    mediaEvents_.advise(engine_.get());
}

LONG CdRoom::usedSeconds() const {
    return BlocksToSeconds(valueOf(task_, &Task::get_Used));
}

void CdRoom::UpdateMiniTaskText() const {
    VARIANT_BOOL isMini;
    host_.functions().get_MiniMode(&isMini);
    const LONG count = valueOf(task_, &Task::get_TrackCount);
    // Outside mini mode the plain text is set even when there are tracks.
    if (!isMini || count == 0) {
        return host_.set(TPST_MiniFileDropAreaText,
                         host_.skinText(u"audioCDMiniTask.tooltip.estr"));
    }
    const std::u16string tracks =
        host_.skinText(count == 1 ? u"audioCDMiniTask.hasfiles.tooltip.oneTrack.estr"
                                  : u"audioCDMiniTask.hasfiles.tooltip.tracks.estr",
                       count);
    host_.set(TPST_MiniFileDropAreaText, tracks + u" / " + text());
}

std::optional<LONG> CdRoom::secondsOnBlank() const {
    using Medium = Ostrel::IDiscQv;
    const auto medium = discIn(findDrive(*engine_, VARIANT(host_.get(TPST_CurrentPath))));
    if (!isSet(medium, &Medium::get_CD) || !isSet(medium, &Medium::get_Blank)) return std::nullopt;
    return BlocksToSeconds(valueOf(medium, &Medium::get_Free));
}

LONG CdRoom::secondsLeft() const {
    // With 4800 usual seconds and 5000 used, the result is -200, which text() shows as 200 over.
    LONG usual = 0;
    engine_->GetDefaultMediaSize(DMST_CD_Time, &usual);
    return secondsOnBlank().value_or(usual) - usedSeconds();
}

std::u16string CdRoom::text() const {
    const LONG left = secondsLeft();
    const std::u16string text =
        host_.skinText(left < 0 ? u"audioCDMiniTask.hasfiles.tooltip.over.estr"
                                : u"audioCDMiniTask.hasfiles.tooltip.free.estr",
                       host_.formatTime(std::abs(left)));
    // Without a blank CD the figure rests on the usual size, so the text calls it estimated.
    if (secondsOnBlank()) return text;
    return host_.skinText(u"audioCDMiniTask.hasfiles.tooltip.estimated.estr") + u' ' + text;
}

}  // namespace tovan::brantor
