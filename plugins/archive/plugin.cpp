/*
 * Runs the archive plug-in between the launcher's calls to start and to exit. Starting fills the
 * skin's maps of strings, commands and tips, then brings up the plug-in's own engine, whose
 * success decides the result of OnInitInstance. The look at due backups is posted to later_ in
 * between, so it runs from the message loop and not during start-up. Drive queries go through
 * engine_ and find nothing while there is none.
 */
#include "plugins/archive/plugin.h"

#include "engine/interfaces/engine_values.h"
#include "platform/com/activation.h"
#include "platform/system/registry.h"
#include "plugins/archive/backup/schedules/schedules.h"
#include "plugins/archive/categories.h"
#include "plugins/archive/host_api/hub_app_trans.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/skin_maps.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {
namespace {

constexpr int kLongName = 7;
constexpr int kOtherLongName = 1160;

bool IsNameChangeSet() {
    const auto key = RegistryKey::open(
        Hive::localMachine,
        uR"(SOFTWARE\Tovan\Gorrin\Preference\Plugins\{CED21DEE-D595-41AE-AEDB-DB0E05075236})");
    return key && key.number(u"FerrowNameChange") == 1u;
}

}  // namespace

HRESULT Plugin::SetHubApp(IHubApp* hubApp) {
    return resultOf([&] {
        CheckError(IPluginAppImpl::SetHubApp(hubApp));
        hostApp_ = hubApp;
        // This line is reached only once the base class has accepted the launcher object. A null
        // one clears the adapter too, so the two members change together.
        adapter_ = hubApp ? makeObject<vn::HubAppTrans>(hubApp, &host().functions()) : nullptr;
    });
}

ComPtr<Quillet::IDriveQv> Plugin::drive(const VARIANT& which) const {
    ComPtr<Quillet::IDriveQv> found;
    // A missing engine and a failed query give the same answer, a null pointer.
    return engine_ && SUCCEEDED(engine_->get_Drive(which, &found)) ? found : nullptr;
}

std::u16string Plugin::firstDrivePath() const {
    return valueOf(drive(LONG{0}), &Quillet::IDriveQv::get_Path).str();
}

plugin::PluginInfo Plugin::OnGetPluginInfo() {
    return productInfo(uR"(SOFTWARE\Zembo\KtFerrow33\Preference)");
}

HRESULT Plugin::InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) {
    IPluginAppImpl::InitInstance(language, initOk);
    return resultOf([&] {
        for (const JobFileType type : {JFT_Bexo_Data, JFT_Ulvar_Data})
            host().functions().RegisterLegacyJobLoad(kDataWindow, type, true);
    });
}

bool Plugin::OnInitInstance() {
    BuildXMLMaps();
    // The list of tasks is made only after the plug-ins.
    later_.emplace().post([this] {
        const plugin::TaskHost backup(host(), kArchiveWindow);
        Schedules(backup).keepTerms();
        pointToDueBackups(backup);
    });
    return startEngine();
}

/// The task asks about them once it is opened.
void Plugin::pointToDueBackups(const plugin::TaskHost& backup) const {
    const auto asks = [schedules = Schedules(backup)](LONG id) {
        const auto schedule = schedules.find(id);
        // A due id may have no schedule any more; it then counts as one that does not ask.
        return schedule && schedule->asksFirst();
    };
    if (std::ranges::any_of(BackupAgenda::idsIn(host().get(setting::kDueSchedules)), asks))
        backup.set(TPBT_FlashTask, true);
}

bool Plugin::startEngine() {
    // The order matters: each step needs the one before it, and the first failure skips the rest.
    if (FAILED(CoCreateInstance(Quillet::kEngineQv, &engine_)) || FAILED(engine_->Start()) ||
        FAILED(engine_->ScanForDrives())) {
        return false;
    }
    engine_->put_AppName(host().appName());
    return true;
}

void Plugin::OnExitInstance() {
    // The posted work holds `this`, so its window goes before the engine does.
    later_.reset();
    // Shutdown belongs to a later interface of the engine; an engine without it is just released.
    if (const auto engine = engine_.query<Quillet::IEngineQv3>()) engine->Shutdown();
    engine_ = nullptr;
}

bool Plugin::OnQueryLoadTask(std::u16string_view nodeName) {
    return nodeName != kDataWindow && nodeName != kZelWindow;
}

void Plugin::BuildXMLMaps() {
    for (const auto& [id, text] : kSkinStrings) AddString(id, text);
    AddString(u"IDS_ARCHIVETASK_LONG", IsNameChangeSet() ? kOtherLongName : kLongName);
    for (const auto& [id, command] : kSkinCommands) AddCommand(id, command);
    for (const auto& [id, text] : kSkinToolTips) {
        // A tip whose text number is also the description of a category shows that category's
        // description instead of the plain text.
        const auto category = std::ranges::find(categories(), text, &Category::description);
        AddToolTip(id, category == categories().end() ? host().ownText(text)
                                                      : describeCategory(host(), *category));
    }
    AddToolTip(u"zelMini.destdrive.combobox", host().hubText(hub_text::kTipDrive));
}

}  // namespace tovan::ferrow
