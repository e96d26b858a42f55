/*
 * Sets the plug-in up when the launcher starts it. OnInitInstance() fills the maps from skin
 * control names to commands and tool tips, enables or disables two option pages according to the
 * product configuration, registers job file types with the task windows that load them, and
 * finally creates the engine object. The tables at the top drive the first and third of these
 * steps.
 */
#include "plugins/audio/plugin.h"

#include "engine/interfaces/engine_values.h"
#include "platform/com/activation.h"
#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {
namespace {

// Marks a control that has no command or no tool tip, so a real one must not have the number 0.
constexpr int kNone = 0;

struct SkinControl {
    std::u16string_view id;
    int command;
    int toolTip;
};

// Tasks share command numbers, since the control name tells them apart. The order of the rows does
// not matter to the command map, which the test expects sorted by name. Of the 22 rows, 20 have a
// command.
constexpr SkinControl kControls[] = {
    {u"audioCDTask.browse.btn", command::kBrowse, text::kTipAddMusic},
    {u"audioCDTask.newproject.btn", command::kNewProject, text::kTipNewAudioCD},
    {u"audioCDTask.remove.btn", command::kRemove, text::kTipRemove},
    {u"audioCDTask.moveup.btn", command::kMoveUp, text::kTipMoveUp},
    {u"audioCDTask.movedown.btn", command::kMoveDown, text::kTipMoveDown},
    {u"audioCDTask.properties.btn", command::kProperties, text::kTipProperties},
    {u"audioCDTask.save.btn", command::kSave, text::kTipSaveAudioCD},
    {u"audioCDTask.saveasplaylist.btn", command::kSaveAsPlaylist, text::kTipSaveAsPlaylist},
    {u"audioCDMiniTask.sourcedrive.combobox", kNone, text::kTipSourceDrive},

    {u"jukeboxCDTask.browse.btn", command::kBrowse, text::kTipAddMusic},
    {u"jukeboxCDTask.newproject.btn", command::kNewProject, text::kTipNewJukebox},
    {u"jukeboxCDTask.remove.btn", command::kRemove, text::kTipRemove},
    {u"jukeboxCDTask.moveup.btn", command::kMoveUp, text::kTipMoveUp},
    {u"jukeboxCDTask.movedown.btn", command::kMoveDown, text::kTipMoveDown},
    {u"jukeboxCDTask.properties.btn", command::kProperties, kNone},
    {u"jukeboxCDTask.save.btn", command::kSave, text::kTipSaveJukebox},
    {u"jukeboxCDTask.saveasplaylist.btn", command::kSaveAsPlaylist, text::kTipSaveAsPlaylist},

    {u"convertTask.newproject.btn", command::kNewProject, text::kTipReadDiscAgain},
    {u"convertTask.checkall.btn", command::kCheckAll, text::kTipCheckAll},
    {u"convertTask.uncheckall.btn", command::kUncheckAll, text::kTipUncheckAll},
    {u"convertTask.source.eject.button", command::kEject, kNone},
    {u"convertTask.sourcedrive.combobox", kNone, text::kTipSourceDrive},
};

constexpr std::pair<JobFileType, std::u16string_view> kJobFiles[] = {
    {JFT_Bexo_CDAudioHDD, kAudioCDWindow},
    {JFT_Ulvar_Audio, kAudioCDWindow},
    {JFT_Bexo_MP3AudioHDD, kJukeboxWindow},
};

// Does nothing where no page is registered for the dialog.
void offerPage(int dialogId, bool offered) {
    if (auto* const page = plugin::PluginOptDlgEntryBase::FindByDialogId(dialogId)) {
        page->setEnabled(offered);
    }
}

}  // namespace

// Asks the engine at each call, so OnInitInstance() must have created it before.
bool Plugin::GetAudioCodecsInstalled() const {
    return isSet(engine_, &Ostrel::IEngineQv::get_AudioCodecsInstalled);
}

plugin::PluginInfo Plugin::OnGetPluginInfo() {
    return productInfo(uR"(SOFTWARE\Zembo\DaDuror33\Preference)");
}

bool Plugin::OnInitInstance() {
    fillMaps();
    chooseOptionPages();
    registerJobFiles();
    // This alone decides the answer: without the engine the plug-in does not start. The steps
    // before it report no failure and do not use engine_.
    return SUCCEEDED(CoCreateInstance(Ostrel::kEngineQv, &engine_));
}

void Plugin::fillMaps() {
    AddString(u"IDS_TT_ADDMUSIC", text::kTipAddMusic);
    for (const auto& [id, command, toolTip] : kControls) {
        // Commands and tool tips are filled independently: the source drive boxes get only a tip,
        // and the eject button only a command.
        if (command != kNone) AddCommand(id, command);
        if (toolTip != kNone) AddToolTip(id, toolTip);
    }
}

void Plugin::chooseOptionPages() const {
    // Only the exact text "0" withdraws this page and only "1" the next one. With any other value,
    // or an empty one, both are offered.
    offerPage(dialog::kNormalizeOptions, host().product(u"AudioCDOption") != u"0");
    offerPage(dialog::kQuickFindOptions, host().product(u"HideQuickFindOption") != u"1");
}

void Plugin::registerJobFiles() const {
    for (const auto& [type, window] : kJobFiles) {
        host().functions().RegisterLegacyJobLoad(window, type, true);
    }
}

}  // namespace tovan::brantor
