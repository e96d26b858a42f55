/*
 * Builds the plug-in's registrations as objects at namespace scope, so they exist as soon as the
 * library is loaded. Window entries tie a window name to a task class, page entries tie a dialog
 * to a category and a priority, and the server table pairs class IDs with the functions that
 * create the objects. Plugin later looks up page entries by dialog ID.
 */
#include "platform/com/server.h"
#include "plugins/audio/audio_cd/audio_cd_task.h"
#include "plugins/audio/convert/convert_task.h"
#include "plugins/audio/jukebox/jukebox_cd_task.h"
#include "plugins/audio/options/audio_cd_page.h"
#include "plugins/audio/options/encoder_page.h"
#include "plugins/audio/options/normalize_page.h"
#include "plugins/audio/options/quick_find_page.h"
#include "plugins/audio/plugin.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/plugin_wnd_entry.h"

/// All that "Brantor.dll" offers: its tasks, its option pages and its classes.
namespace tovan::brantor {
namespace {

using plugin::PluginOptDlgEntry;
using plugin::PluginWndEntry;

const PluginWndEntry<AudioCDTask> audioCdWindow(kAudioCDWindow);
const PluginWndEntry<JukeboxCDTask> jukeboxWindow(kJukeboxWindow);
const PluginWndEntry<ConvertTask> convertWindow(kConvertWindow);

constexpr std::u16string_view kCategory = u"Audio";

// Not const, unlike the window entries: Plugin::chooseOptionPages() enables or disables the
// normalize and quick find entries at start.
PluginOptDlgEntry<AudioCDPage> audioCDPage(dialog::kAudioCDOptions, kCategory, 100);
PluginOptDlgEntry<NormalizePage> normalizePage(dialog::kNormalizeOptions, kCategory, 90);
PluginOptDlgEntry<QuickFindPage> quickFindPage(dialog::kQuickFindOptions, kCategory, 80);
// From that task the options open at this page.
PluginOptDlgEntry<EncoderPage> encoderPage(dialog::kEncoderOptions, kConvertWindow, 70);

}  // namespace
}  // namespace tovan::brantor

// The tasks that have a window entry above have their class here too, so both lists change
// together.
const tovan::Server tovan::thisServer{
    .name = u"Brantor",
    .appId = "{5814AE0D-5F5F-426A-A1C5-C8EF4DD86674}"_guid,
    .library = brantor::kBrantorLib,
    .classes =
        {
            {brantor::kPluginClass, u"Plugin", createObject<brantor::Plugin>},
            {brantor::kAudioCDTaskClass, u"AudioCDTask", createObject<brantor::AudioCDTask>},
            {brantor::kJukeboxCDTaskClass, u"JukeboxCDTask", createObject<brantor::JukeboxCDTask>},
            {brantor::kConvertTaskClass, u"ConvertTask", createObject<brantor::ConvertTask>},
        },
};
