/*
 * Claims the drives and folders that a task works with, or waits until all of them are free.
 * takeTurn() tries claimAll() at once; if a place is taken, it announces the discs to be read,
 * shows a pane and repeats the claim on each check of the message loop, until it succeeds, the
 * user gives up or the program ends. The claim and the pane's text share `owner` and the order of
 * `places`, so the pane names whatever blocks at present. The other functions describe a drive as
 * a SharedPlace and ask the launcher who else uses it.
 */
#include "plugins/framework/turn.h"

#include <algorithm>
#include <set>

#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/drive_use.h"
#include "platform/window/message_loop.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"
#include "plugins/framework/waiting_pane.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kWaitingForTask = 41857;  ///< %1: its name
constexpr int kGoesOnByItself = 41858;  ///< %1: the drive that it uses
constexpr int kStartsAfter = 41859;     ///< %1: its name
constexpr int kStartsLater = 41971;

template <class Drive>
SharedPlace placeOf(const PluginHost& host, const ComPtr<Drive>& drive) {
    BSTR description;
    drive->GetDescription(host.language(), &description);
    return {valueOf(drive, &Drive::get_Path).str(), description.str(), drive.get()};
}

/// All of them or none. The name of who has one that is taken, which stands first from then on: as
/// long as that holds, nothing else is claimed in vain.
std::optional<std::u16string> claimAll(const TaskHost& host, std::vector<SharedPlace>& places) {
    for (auto place = places.begin(); place != places.end(); ++place) {
        const auto owner = claimPath(host, place->path);
        if (!owner) continue;
        // With A, B, C and B taken, the order becomes B, A, C, and all but B are given back. The
        // next pass asks for B first and stops there while it is still taken.
        std::rotate(places.begin(), place, place + 1);
        std::for_each(places.begin() + 1, places.end(),
                      [&](const SharedPlace& each) { host.ui().UnusePath(each.path); });
        return owner;
    }
    return std::nullopt;
}

/// Tells the launcher what a task is to read once it has its turn.
class AwaitedOriginals {
  public:
    AwaitedOriginals(const TaskHost& host, const std::vector<SharedPlace>& places)
        : use_(ComPtr(&host.ui()).query<IHubDriveUse>()) {
        if (!use_) return;
        for (const SharedPlace& place : places) {
            if (!place.original) continue;
            use_->AwaitDisc(place.path, place.original.get());
            drives_.push_back(place.path);
        }
    }
    AwaitedOriginals(const AwaitedOriginals&) = delete;
    ~AwaitedOriginals() {
        // Runs on every return of takeTurn() after the wait has begun. `use_` is set whenever
        // `drives_` has an entry, as the constructor stops early without it.
        for (const std::u16string& drive : drives_) use_->AwaitDisc(drive, nullptr);
    }

  private:
    const ComPtr<IHubDriveUse> use_;
    std::vector<std::u16string> drives_;
};

}  // namespace

SharedPlace placeOf(const PluginHost& host, IUnknown* drive) {
    const ComPtr<IUnknown> given(drive);
    // Ostrel's interface is tried before Quillet's; a drive that has neither gives a place without
    // path or name.
    if (const auto ours = given.query<Ostrel::DriveQv>()) return placeOf(host, ours);
    const auto other = given.query<Quillet::DriveQv>();
    return other ? placeOf(host, other) : SharedPlace();
}

SharedPlace placeOfOriginal(const PluginHost& host, IUnknown* drive) {
    SharedPlace place = placeOf(host, drive);
    // Looked up now, before any wait, so that AwaitedOriginals can announce it while another task
    // still has the drive.
    place.original = discIn(ComPtr(drive).query<Ostrel::IDriveQv>());
    return place;
}

std::u16string otherUserOf(const TaskHost& host, IUnknown* drive) {
    const auto use = ComPtr(&host.ui()).query<IHubDriveUse>();
    BSTR user;
    if (use && drive) use->GetOtherUser(placeOf(host, drive).path, &user);
    return user.str();
}

std::u16string startsAfterOther(const TaskHost& host, IUnknown* drive) {
    const std::u16string user = otherUserOf(host, drive);
    if (user.empty()) return {};
    return host.get(kIsStartRefused) ? host.hubText(kStartsLater)
                                     : host.hubText(kStartsAfter, user);
}

Turn takeTurn(const TaskHost& host, std::vector<SharedPlace> places) {
    // Comes before the first claim, so that a task given up earlier takes nothing.
    if (host.panes().isAborted()) return Turn::givenUp;
    auto owner = claimAll(host, places);
    if (!owner) return Turn::taken;
    host.noteWait();
    const AwaitedOriginals originals(host, places);
    std::set<std::u16string> awaited;
    const WaitingPane pane(
        host,
        [&]() -> ProgressText {
            const SharedPlace& place = places.front();
            // Nobody has chosen the simulated recorder, through which tasks read and make images.
            const PluginHost words = aboutDiscIn(host, place.drive.get());
            return {host.hubText(kWaitingForTask, owner.value_or(u"")),
                    words.hubText(kGoesOnByItself, place.name)};
        },
        [] {});
    const auto isOver = [&] {
        // Notes the place that blocked the previous pass, before claimAll() may put another in
        // front. If B blocks first and C later, both end up in `awaited`.
        awaited.insert(places.front().path);
        // Giving up is tested before the claim, so a wait that the user ends leaves nothing
        // claimed.
        return pane.isGivenUp() || !(owner = claimAll(host, places));
    };
    if (!MessageLoop::runUntil(isOver)) return Turn::programEnds;
    // A successful claim would have cleared `owner`; if it is still set, the user has ended the
    // wait.
    if (owner) return Turn::givenUp;
    for (const SharedPlace& place : places) {
        const auto drive = ComPtr(place.drive).query<IDiscRequestQv>();
        // Only for drives that were waited for. One that never blocked a pass was not left by the
        // task before.
        if (drive && awaited.contains(place.path)) drive->LeaveOpen();
    }
    return Turn::takenOver;
}

}  // namespace tovan::plugin
