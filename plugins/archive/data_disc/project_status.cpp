/*
 * Turns a snapshot of the project into what the task's window and the launcher display: which
 * buttons work, how the gauge looks and how much is in the project. The flags come from the
 * caller's ProjectState, while counts and sizes are read afresh from the recorder. Nothing is kept
 * between calls, so a change shows only after another call.
 */
#include "plugins/archive/data_disc/project_status.h"

#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/recorder/disc_settings.h"

namespace tovan::ferrow {

void ProjectStatus::show(const ProjectState& state) const {
    updateButtons(state);
    UpdateBitbudgetStyle(state);
    UpdateSummary();
}

void ProjectStatus::updateButtons(const ProjectState& state) const {
    const bool isPlain = !state.discLoaded && !state.bootable && !state.toImage;
    EnableWindow(host_.control(u"dataTask.loadDisc.button"), isPlain);
    EnableWindow(host_.control(u"dataTask.makeBootable.button"), isPlain && state.atRoot);
}

void ProjectStatus::UpdateBitbudgetStyle(const ProjectState& state) const {
    LONG style = state.spans() ? BBST_Spanning : BBST_DataNoAppend;
    if (state.imageMode && !state.bootable) style |= vn::kBudgetWithBrowse;
    // Replaces the style instead of adding to it: with a disc loaded in image mode, the browse
    // flag set just above is dropped again.
    if (state.discLoaded) style = BBST_DataTask | BBST_UsedOverTotal;
    // A loaded disc or a bootable project never gets here, as spans() is false for both.
    if (state.spans()) UpdateSpanCounts();
    host_.taskUI().SetBitbudgetStyle(style);
}

void ProjectStatus::UpdateSpanCounts() const {
    using enum vn::SpanMedia;
    static constexpr std::pair<vn::SpanMedia, LONG> kKilobytes[] = {
        {cd, kKilobytesOfCD},    {dvd, kKilobytesOfDVD}, {dvd9, kKilobytesOfDVD9},
        {hdDvd, kKilobytesOfHD}, {bd, kKilobytesOfBD},
    };
    for (const auto& [media, size] : kKilobytes) {
        LONG count = 0;
        recorder_.task().EstimateDiscCount(size, &count);
        host_.taskUI().SetSpanCount(media, count);
    }
}

void ProjectStatus::UpdateSummary() const {
    // The size depends on the kind of disc. A run keeps the drive that it has.
    if (const auto drive = recorder_.isRunning() ? nullptr : host_.currentDrive()) {
        // Has to come before get_TaskKBSize() below, which would otherwise answer for the previous
        // drive.
        recorder_.discTask().put_Drive(drive.get());
    }
    LONG files = 0;
    LONG folders = 0;
    LONG kilobytes = 0;
    recorder_.container()->GetCounts(&files, &folders, &kilobytes);
    const bool isEmpty = files == 0 && folders == 0;
    // An empty project keeps the kilobytes that GetCounts() gave.
    if (!isEmpty) recorder_.task().get_TaskKBSize(&kilobytes);

    const std::u16string count = host_.hubText(hub_text::kFileCount, host_.formatNumber(files));
    vn::IHubTaskUI& ui = host_.taskUI();
    // The small window adds how they fit.
    ui.SetMiniDropText(isEmpty ? host_.ownText(data_text::kDragFilesHere) : count);
    ui.SetActionStatus(
        isEmpty ? host_.ownText(data_text::kNothingYet)
                : format(u"%s, %s, %s",
                         host_.hubText(hub_text::kFolderCount, host_.formatNumber(folders)), count,
                         host_.formatKB(kilobytes)));
    ui.SetUsedKB(kilobytes);
}

}  // namespace tovan::ferrow
