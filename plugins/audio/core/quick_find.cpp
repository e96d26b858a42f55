/*
 * Passes a task's settings to the launcher's quick-find pane and keeps whether the user left it
 * expanded. The pane gets its settings before it is first shown. A save of the expanded state
 * counts only after a restore.
 */
#include "plugins/audio/core/quick_find.h"

#include <utility>

#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {
namespace {

constexpr plugin::PluginSetting<bool> kExpanded{u"QuickFindExpanded", false};
constexpr plugin::PluginSetting<bool> kEnableCDLookup{u"EnableCDLookup", true};
constexpr LONG kHideNone = -1;

}  // namespace

QuickFind::QuickFind(const plugin::TaskHost& host, bool showsFileSizes)
    : host_(host), pane_(host.taskService<IHubQuickFind>()) {
    if (!pane_) return;
    pane_->put_EnableAudioCDView(true);
    pane_->put_ShowFileSizes(showsFileSizes);
    ApplyQuickFindSettings();
    ShowQuickFind(true);
}

void QuickFind::ShowQuickFind(bool show) const {
    if (pane_) pane_->put_Visible(show);
}

void QuickFind::ApplyQuickFindSettings() const {
    if (!pane_) return;
    // While short files are not hidden the length is -1, not the stored one.
    pane_->put_HideAudioLength(
        host_.get(setting::kHideShortFiles) ? host_.get(setting::kHideFileLength) : kHideNone);
    pane_->put_ScanEntireSystem(host_.get(setting::kScanLocalDrives));
    pane_->put_ScanPath(host_.get(setting::selectedScanPath()));
    pane_->put_EnableCDLookup(host_.get(kEnableCDLookup));
}

void QuickFind::restoreExpanded() {
    if (pane_) pane_->put_Expanded(host_.get(kExpanded));
    // Allows one save; a second one before the next restore does nothing.
    isRestored_ = true;
}

void QuickFind::SaveQuickFindExpanded() {
    // The tasks share the setting, and only the one that the user has come from knows it.
    if (!std::exchange(isRestored_, false)) return;
    VARIANT_BOOL expanded;
    // A failed read leaves the stored value as it was.
    if (pane_ && SUCCEEDED(pane_->get_Expanded(&expanded))) host_.set(kExpanded, expanded);
}

void QuickFind::add(std::u16string_view path) const {
    if (pane_) pane_->AddFileToQF(path);
}

}  // namespace tovan::brantor
