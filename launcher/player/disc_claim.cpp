/*
 * Reserves a drive for the player through a task's path claim and listens to the engine for that
 * drive losing its disc. The claim and the event sink live in one object, so dropping it gives up
 * both. The drive's root is stored apart from them and outlasts a release, which lets the same
 * drive be claimed again later.
 */
#include "launcher/player/disc_claim.h"

#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "platform/base/text.h"
#include "platform/com/event_sink.h"

namespace tovan::launcher {

class DiscClaim::Hold {
  public:
    Hold(DiscClaim& owner, HubTaskUI::PathClaim claim) : owner_(owner), claim_(std::move(claim)) {
        events_.advise(GetSuite().GetEngine().get());
    }

  private:
    using Events = Ostrel::IEngineQvEvents;

    void OnNoMedia(Ostrel::IDriveQv* drive) {
        const BSTR path = valueOf(ComPtr(drive), &Ostrel::IDriveQv::get_Path);
        // The callback may lead to release(), which destroys this object, so nothing that touches
        // members may come after it.
        if (equalIgnoringCase(path, owner_.root_)) owner_.discGone_();
    }

    DiscClaim& owner_;
    const HubTaskUI::PathClaim claim_;
    EventSink<Events> events_{this, onEvent(Events::OnNoMedia, &Hold::OnNoMedia)};
};

DiscClaim::DiscClaim(std::function<void()> discGone) : discGone_(std::move(discGone)) {}

DiscClaim::~DiscClaim() = default;

bool DiscClaim::claim(HubTaskUI* task, std::u16string_view root) {
    // The former hold goes even when the new claim then fails.
    release();
    // The caller may pass root() itself, so the text is copied before root_ is replaced. After a
    // failed claim root_ keeps its old value.
    std::u16string wanted = toUpper(root);
    std::u16string holder;
    auto claim = task ? task->ClaimPath(wanted, holder) : std::nullopt;
    if (!claim) return false;
    hold_ = std::make_unique<Hold>(*this, std::move(*claim));
    root_ = std::move(wanted);
    return true;
}

void DiscClaim::release() {
    hold_.reset();
}

void DiscClaim::forget() {
    release();
    root_.clear();
}

TrackInfo DiscClaim::infoOf(int number) const {
    const auto disc = discIn(findDrive(*GetSuite().GetEngine(), root_));
    ComPtr<Ostrel::ITrackQv> track;
    if (!disc || FAILED(disc->get_Track(number, &track))) return {};
    return {.title = valueOf(track, &Ostrel::ITrackQv::get_title).str(),
            .album = valueOf(disc, &Ostrel::IDiscQv::get_title).str(),
            .artist = valueOf(track, &Ostrel::ITrackQv::get_artist).str()};
}

}  // namespace tovan::launcher
