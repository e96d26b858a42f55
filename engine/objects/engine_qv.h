#pragma once

#include "engine/disclib/qv_engine.h"
#include "engine/objects/media_monitor.h"
#include "platform/com/event_source.h"
#include "platform/com/object.h"
#include "platform/system/power.h"
#include "platform/system/temporary_files.h"
#include "platform/window/message_window.h"

namespace tovan::engine {

class DriveQv;

/// The engine: drives and settings for its clients, and for tasks what they need to run. All of it
/// belongs to the user-interface thread.
class EngineQv : public ComObject<Build::EngineQv, EventSource<Build::IEngineQvEvents>> {
  public:
    EngineQv();
    ~EngineQv() override;

    /// The one that all of the process share.
    static ComPtr<EngineQv> ofProcess();

    HRESULT ScanForDrives() override;
    HRESULT get_AppName(BSTR* name) override;
    HRESULT put_AppName(std::u16string_view name) override;
    HRESULT get_DriveExclude(BSTR* letters) override;
    HRESULT put_DriveExclude(std::u16string_view letters) override;
    HRESULT get_DriveCount(LONG* count) override;
    HRESULT get_Drive(const VARIANT& index, ComPtr<Build::IDriveQv>* drive) override;
    HRESULT EnableWMP(VARIANT_BOOL enable, VARIANT_BOOL* hasRights, BSTR* version,
                      VARIANT_BOOL* enabled) override;
    HRESULT get_EnableMediaMonitor(VARIANT_BOOL* enabled) override;
    HRESULT put_EnableMediaMonitor(VARIANT_BOOL enabled) override;
    HRESULT get_RecorderCount(LONG* count) override;
    HRESULT get_TaskBusy(VARIANT_BOOL* busy) override;
    HRESULT put_TaskBusy(VARIANT_BOOL busy) override;
    HRESULT get_EnableCancelAutoPlay(VARIANT_BOOL* enabled) override;
    HRESULT put_EnableCancelAutoPlay(VARIANT_BOOL enabled) override;
    HRESULT put_OverburnCD(LONG blocks) override;
    HRESULT Start() override;
    HRESULT put_DriveDescription(DriveDescriptionType style) override;
    HRESULT get_WMPVersion(BSTR* version) override;
    HRESULT GetDefaultMediaSize(DefaultMediaSizeType type, LONG* total) override;
    HRESULT put_FakeTaskOperation(VARIANT_BOOL fake) override;
    HRESULT get_FakeTaskOperation(VARIANT_BOOL* fake) override;
    HRESULT Shutdown() override;

    // Only Ostrel's clients see these.
    HRESULT put_WorkingDirectory(std::u16string_view folder);
    HRESULT get_AudioCodecsInstalled(VARIANT_BOOL* installed);
    HRESULT get_DriverType(QvDriverType* type);
    HRESULT get_LookupAvailable(VARIANT_BOOL* available);

    // Accepted without effect. Discs with two layers need no permission, discs do not start by
    // themselves, and there is no list of titles to ask.
    HRESULT reserved6() override { return S_OK; }
    HRESULT reserved17() override { return S_OK; }
    HRESULT EnableDualLayer(VARIANT_BOOL) override { return S_OK; }
    HRESULT put_CancelAutoPlayID(const GUID&) override { return S_OK; }
    HRESULT put_DriverType(QvDriverType) { return S_OK; }
    HRESULT put_UserID(std::u16string_view) { return S_OK; }
    HRESULT EnableInternetLookup(VARIANT_BOOL) { return S_OK; }
    HRESULT EnableProxy(VARIANT_BOOL, std::u16string_view, std::u16string_view) { return S_OK; }

    // For the engine's other objects.
    const std::vector<ComPtr<DriveQv>>& drives() const { return drives_; }
    const std::u16string& appName() const { return appName_; }
    DriveDescriptionType descriptionStyle() const { return descriptionStyle_; }
    bool onlyPretends() const { return onlyPretends_; }
    /// Blocks that may be written beyond the end of a CD.
    std::uint32_t overburn() const { return overburn_; }
    /// For large files that are needed for a while. The machine's temporary folder is often memory,
    /// so it serves only where no client has named a working directory.
    std::u16string stagingFolder() const;
    /// None once the engine is shut down.
    MessageWindow* window() const { return window_.get(); }
    MediaMonitor& monitor() { return monitor_; }

    /// Counts those who keep the engine busy and the machine awake.
    void BeginDriveTask();
    void EndDriveTask();

    /// Lets its parts tell the clients something.
    template <class... Types>
    void tell(const Event<Build::IEngineQvEvents, Types...>& event,
              std::type_identity_t<Types>... arguments) {
        fire(event, arguments...);
    }

  private:
    void takeDrives();

    QvEngine library_;
    std::unique_ptr<MessageWindow> window_;
    std::vector<ComPtr<DriveQv>> drives_;
    /// With those that are unplugged, for which tasks and clients may wait.
    std::vector<ComPtr<DriveQv>> known_;
    MediaMonitor monitor_{*this};

    std::u16string appName_{Build::name};
    std::u16string excludedDrives_;
    std::optional<ProcessFolder> stagingFolder_;
    std::uint32_t overburn_ = 0;
    DriveDescriptionType descriptionStyle_ = DDT_Default;
    bool cancelsAutoPlay_ = false;
    bool onlyPretends_ = false;
    bool setBusy_ = false;
    int tasks_ = 0;
    std::optional<SleepInhibitor> awake_;
};

}  // namespace tovan::engine
