/*
 * Gives a task its host by way of the older interfaces that the plugin's app adapter hands out.
 * The constructor fetches the task's interface and its dialogs, and the other methods work from
 * there: the current path leads to a drive, and the drive to its disc. Reading the disc can take
 * long, so it runs apart while a waiting pane lets the user give up.
 */
#include "plugins/archive/host_api/older_host.h"

#include "engine/interfaces/engine_values.h"
#include "platform/base/path_text.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/plugin.h"
#include "plugins/framework/waiting_pane.h"

namespace tovan::ferrow {

OlderHost::OlderHost(std::u16string_view windowName)
    : TaskHost(thePlugin().host(), windowName), app_(thePlugin().GetHubAppAdapter()) {
    ComPtr<IUnknown> object;
    CheckError(app_->QueryTaskObject(windowName, idOf<vn::IHubTaskUI>, &object));
    ui_ = object.query<vn::IHubTaskUI4>();
    CheckError(app_->QueryTaskObject(windowName, idOf<vn::IHubCommonDlg>, &object));
    dialogs_ = object.query<vn::IHubCommonDlg>();
}

std::u16string OlderHost::currentPath() const {
    return valueOf(ui_, &vn::IHubTaskUI::GetCurrentPath).str();
}

ComPtr<Quillet::IDriveQv> OlderHost::currentDrive() const {
    const std::u16string path = currentPath();
    // No path, or one that ends in a name, is not a drive, so no scan is started for it.
    if (path.empty() || !fileName(path).empty()) return nullptr;
    if (auto known = thePlugin().drive(path)) return known;
    // The engine knows only the drives of its last scan.
    if (const auto& engine = thePlugin().GetEngine()) engine->ScanForDrives();
    return thePlugin().drive(path);
}

ComPtr<Quillet::IDiscQv> OlderHost::currentDisc() const {
    using Disc = ComPtr<Quillet::IDiscQv>;
    const auto drive = currentDrive();
    if (!drive) return nullptr;
    // The engine waits for a drive that starts up, and has no cancel for that.
    const auto found = std::make_shared<std::optional<Disc>>();
    // Takes the drive and the result by value: after the user gives up, this work may still be
    // running when currentDisc has returned, and it must not write to a variable that is gone.
    runOnOwnStack([drive, found] {
        Disc disc;
        drive->get_Disc(DIT_Normal, &disc);
        *found = disc;
    });
    // The optional tells "not finished" from "finished without a disc". A quick answer, even a
    // null one, returns here without showing the pane.
    if (*found) return **found;
    const plugin::WaitingPane waiting(
        *this, [this] { return plugin::ProgressText{hubText(hub_text::kPleaseWait)}; }, [] {});
    MessageLoop::runUntil([&] { return *found || waiting.isGivenUp(); });
    // Still empty if the user gave up, which gives the caller null just as a drive without a disc
    // does.
    return found->value_or(nullptr);
}

ComPtr<IHubBrowseForPath> OlderHost::browser(const GUID& id) const {
    ComPtr<IUnknown> object;
    CheckError(app_->QueryPluginObject(id, &object));
    return object.query<IHubBrowseForPath>();
}

}  // namespace tovan::ferrow
