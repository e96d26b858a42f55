/*
 * Prepares the copy plug-in for the launcher. Three constant tables link the names used by the
 * skin to strings, commands and tool tips, and fillMaps hands them to the framework's maps.
 * OnInitInstance also creates the engine object, which other code reaches through GetEngine, and
 * InitInstance registers the image file types after the base class has done its part. Both
 * registrations, of file types and of old job files, lead to the burn window.
 */
#include "plugins/copy/plugin.h"

#include "platform/com/activation.h"
#include "plugins/copy/common/image_recording.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/copy/settings.h"

namespace tovan::caddeck {
namespace {

using Entry = std::pair<std::u16string_view, int>;

// Name on the left, string number on the right. Similar names can differ in target:
// IDS_TASKEXACTCOPY gives kExactCopy, while IDS_EXACTCOPY gives kExactCopyMini.
constexpr Entry kStrings[] = {
    {u"IDS_COPY", text::kCopy},
    {u"IDS_MENU_EXACTCOPY", text::kExactCopyMenu},
    {u"IDS_TASKEXACTCOPY", text::kExactCopy},
    {u"IDS_TASKEXACTCOPY_LONG", text::kExactCopyLong},
    {u"IDS_TASKEXACTCOPY_DESC", text::kExactCopyDescription},
    {u"IDS_COPY_STEP1", text::kCopyStep1},
    {u"IDS_COPY_STEP2", text::kCopyStep2},
    {u"IDS_COPY_STEP2A", text::kCopyStep2OneDrive},
    {u"IDS_COPY_STEP3", text::kCopyStep3},
    {u"IDS_BTN_SCRIPTS", text::kScripts},
    {u"IDS_MENU_BURNIMAGE", text::kBurnImageMenu},
    {u"IDS_TASKBURNIMAGE", text::kBurnImage},
    {u"IDS_TASKBURNIMAGE_LONG", text::kBurnImageLong},
    {u"IDS_TASKBURNIMAGE_DESC", text::kBurnImageDescription},
    {u"IDS_BURNIMAGE_STEP1", text::kBurnImageStep1},
    {u"IDS_BURNIMAGE_STEP2", text::kBurnImageStep2},
    {u"IDS_BURNIMAGE_STEP3", text::kBurnImageStep3},
    {u"IDS_MENU_SAVEIMAGE", text::kSaveImageMenu},
    {u"IDS_TASKSAVEIMAGE", text::kSaveImage},
    {u"IDS_TASKSAVEIMAGE_LONG", text::kSaveImageLong},
    {u"IDS_TASKSAVEIMAGE_DESC", text::kSaveImageDescription},
    {u"IDS_SAVEIMAGE_STEP1", text::kSaveImageStep1},
    {u"IDS_SAVEIMAGE_STEP2", text::kSaveImageStep2},
    {u"IDS_SAVEIMAGE_STEP3", text::kSaveImageStep3},
    {u"IDS_TT_EJECT_TRAY", text::kOpenTray},
    {u"IDS_TT_CLOSE_TRAY", text::kCloseTray},
    {u"IDS_SOURCE", text::kSource},
    {u"IDS_DEST", text::kDestination},
    {u"IDS_SOURCE_DEST", text::kSourceAndDestination},
    {u"IDS_EXACTCOPY", text::kExactCopyMini},
    {u"IDS_MINI_CHOOSEIMAGE", text::kTipChooseImage},
};

// Controls on different pages share a command, so its meaning depends on the page that receives
// it. The eject button of the burn page posts kDestinationTray, since the disc there is written,
// and that of the save page posts kSourceTray, since the disc there is read.
constexpr Entry kCommands[] = {
    {u"exactcopy.source.eject.button", command::kSourceTray},
    {u"exactcopy.dest.eject.button", command::kDestinationTray},
    {u"exactcopy.newProject.button", command::kNewProject},
    {u"exactcopy.script.button", command::kChooseScript},
    {u"exactcopy.source.drive.combobox", command::kSourceDrive},
    {u"burnimagejob.browse.button", command::kBrowse},
    {u"burnimagejob.eject.button", command::kDestinationTray},
    {u"saveimagejob.browse.btn", command::kBrowse},
    {u"saveimagejob.eject.btn", command::kSourceTray},
};

// Keyed by control, like kCommands, but independent of it: a control may have a tip and no
// command, as burnimagejob.images.combobox does. kTipDrive serves six drive lists.
constexpr Entry kToolTips[] = {
    {u"exactcopy.source.drive.combobox", text::kTipDrive},
    {u"exactcopy.dest.drive.combobox", text::kTipDrive},
    {u"exactcopy.newProject.button", text::kTipStartOver},
    {u"exactcopymini.source.drive.combobox", text::kTipDrive},
    {u"exactcopymini.dest.drive.combobox", text::kTipDrive},
    {u"burnimagejob.browse.button", text::kTipChooseImage},
    {u"burnimagejob.images.combobox", text::kChooseImageHint},
    {u"burnimagejob.drive.combobox", text::kTipDrive},
    {u"saveimagejob.browse.btn", text::kTipSaveAs},
    {u"saveimagejob.path.edit", text::kTipImagePath},
    {u"saveimagejob.drive.combobox", text::kTipDrive},
};

}  // namespace

plugin::PluginInfo Plugin::OnGetPluginInfo() {
    return productInfo(uR"(SOFTWARE\Zembo\VuZize33\Preference)");
}

HRESULT Plugin::InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) {
    IPluginAppImpl::InitInstance(language, initOk);
    return resultOf([&] {
        // The two lists differ only in CUE, which is registered when the host takes extended
        // images. The types form one string with bars between them.
        const auto types = takesExtendedImages(host()) ? u"BIN|C2D|CUE|ISO|GI" : u"BIN|C2D|ISO|GI";
        host().functions().RegisterFileAssociations(kBurnImageWindow, types, true);
    });
}

// The maps are filled before the engine is created. If that creation fails, the method returns
// false and leaves out the job files and the verify setting.
bool Plugin::OnInitInstance() {
    fillMaps();
    if (FAILED(CoCreateInstance(Ostrel::kEngineQv, &engine_))) return false;
    for (const JobFileType type : {JFT_Ulvar_Image, JFT_Bexo_Image}) {
        host().functions().RegisterLegacyJobLoad(kBurnImageWindow, type, true);
    }
    // Writes the fallback out when nothing is stored yet, so the setting exists even if the option
    // page is never opened. A stored choice is left alone.
    const auto verify = setting::verifyData(host());
    if (!host().stored(verify)) host().set(verify, verify.fallback);
    return true;
}

// In these loops the names text and command mean the loop variables and hide the namespaces of the
// same names.
void Plugin::fillMaps() {
    for (const auto& [id, text] : kStrings) AddString(id, text);
    for (const auto& [id, command] : kCommands) AddCommand(id, command);
    for (const auto& [id, text] : kToolTips) AddToolTip(id, text);
}

}  // namespace tovan::caddeck
