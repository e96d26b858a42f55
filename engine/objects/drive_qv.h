#pragma once

#include <atomic>

#include "engine/disclib/drive.h"
#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/simulated_drive.h"
#include "platform/com/object.h"

namespace tovan::engine {

class EngineQv;

/// A drive as clients see it: the same object for as long as it is plugged in.
class DriveQv : public ComObject<Build::DriveQv, ISimulatedDriveQv, IDiscRequestQv> {
  public:
    DriveQv(EngineQv& engine, std::shared_ptr<Drive> unit)
        : engine_(&engine), unit_(std::move(unit)) {}

    HRESULT Eject(VARIANT_BOOL wait) override;
    HRESULT Close(VARIANT_BOOL wait) override;
    HRESULT get_Path(BSTR* path) override;
    HRESULT get_Index(LONG* index) override;
    HRESULT get_Disc(DiscInfoType level, ComPtr<Build::IDiscQv>* disc) override;
    HRESULT get_Description(BSTR* text) override;
    HRESULT get_FullDescription(BSTR* text) override;
    HRESULT get_StringID(BSTR* id) override;
    HRESULT get_Recorder(VARIANT_BOOL* records) override;
    HRESULT get_CDRecorder(VARIANT_BOOL* records) override;
    HRESULT get_DVDRecorder(VARIANT_BOOL* records) override;
    HRESULT get_DVD9Recorder(VARIANT_BOOL* records) override;
    HRESULT get_SupportedMedia(MediaPhysicalType* media) override;
    HRESULT get_MediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) override;
    HRESULT get_TrayState(TrayStateType* state) override;
    HRESULT get_Lock(VARIANT_BOOL* locked) override;
    HRESULT put_Lock(VARIANT_BOOL locked) override;
    HRESULT get_LockTray(VARIANT_BOOL* locked) override;
    HRESULT put_LockTray(VARIANT_BOOL locked) override;
    HRESULT unused18() override { return E_NOTIMPL; }
    HRESULT IsAvailable(BSTR* busyApp, VARIANT_BOOL* available) override;
    HRESULT get_DisplayMediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) override;
    HRESULT get_DVDMinus9Recorder(VARIANT_BOOL* records) override;
    HRESULT get_DVDPlus9Recorder(VARIANT_BOOL* records) override;
    HRESULT GetDescription(std::u16string_view language, BSTR* text) override;
    HRESULT get_BDRecorder(VARIANT_BOOL* records) override;
    HRESULT get_HDRecorder(VARIANT_BOOL* records) override;

    HRESULT get_Simulated(VARIANT_BOOL* simulated) override;
    HRESULT get_ImagePath(BSTR* path) override;
    HRESULT InsertImage(std::u16string_view path) override;
    HRESULT get_Inserting(VARIANT_BOOL* inserting) override;
    HRESULT StopInserting() override;
    HRESULT get_TooSmall(VARIANT_BOOL* tooSmall) override;
    HRESULT FindMissingPart(std::u16string_view image, BSTR* name) override;

    // Only one engine's clients see these.
    HRESULT get_DVDMinus9Fmt4Recorder(VARIANT_BOOL* records);
    HRESULT get_CanMediaTest(VARIANT_BOOL* can);

    // For the engine's other objects.
    Drive& unit() const { return *unit_; }
    const std::shared_ptr<Drive>& sharedUnit() const { return unit_; }
    /// None once the engine has let go of the drive.
    EngineQv* engine() const { return engine_; }
    void leaveEngine();
    /// Whether a task uses the drive.
    bool isInTask() const { return tasks_ > 0; }

    /// As long as a task asks for a disc that takes so many blocks.
    class Request {
      public:
        Request(DriveQv& drive, std::uint32_t blocks)
            : drive_(&drive), before_(std::exchange(drive.requestedBlocks_, blocks)) {}
        Request(const Request&) = delete;
        Request& operator=(const Request&) = delete;
        ~Request() { drive_->requestedBlocks_ = before_; }

      private:
        const ComPtr<DriveQv> drive_;
        const std::uint32_t before_;
    };

  private:
    friend class RunningTask;

    /// Of an image.
    struct Insertion {
        std::atomic<bool> isWanted = true;
        std::atomic<bool> isOver = false;
    };

    std::vector<LONG> speeds(DisplayMediaSpeedsType type) const;

    EngineQv* engine_;
    const std::shared_ptr<Drive> unit_;
    Drive::Use lock_;
    int tasks_ = 0;
    std::uint32_t requestedBlocks_ = 0;
    /// The last one.
    std::shared_ptr<Insertion> insertion_;
};

}  // namespace tovan::engine
