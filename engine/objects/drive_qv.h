#pragma once

#include <atomic>
#include <optional>
#include <span>

#include "engine/disclib/drive.h"
#include "engine/interfaces/await_disc.h"
#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/simulated_drive.h"
#include "platform/com/object.h"

namespace tovan::engine {

class EngineQv;

/// The user has agreed to lose what is on a disc: the one of that reading, and no other.
struct EraseConsent {
    std::uint64_t reading = 0;
    bool fully = false;
};

/// A drive as clients see it: the same object, however often it is unplugged.
class DriveQv : public ComObject<Build::DriveQv, ISimulatedDriveQv, IDiscRequestQv, IAwaitDiscQv> {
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
    HRESULT InsertImage(std::u16string_view path, UnusableFile* unusable) override {
        return insert(path, false, unusable);
    }
    HRESULT BorrowImage(std::u16string_view path, UnusableFile* unusable) override {
        return insert(path, true, unusable);
    }
    HRESULT ReturnImage() override;
    HRESULT ReadImage(std::u16string_view path, const std::stop_token& stop, ComPtr<IUnknown>* disc,
                      UnusableFile* unusable) override;
    HRESULT get_Inserting(VARIANT_BOOL* inserting) override;
    HRESULT StopInserting() override;
    HRESULT get_Objection(DiscObjection* objection) override;
    HRESULT get_LeastKB(LONG* kilobytes) override;
    HRESULT LetErase(IUnknown* disc, VARIANT_BOOL fully) override;
    HRESULT LeaveOpen() override;
    HRESULT AwaitDisc(const std::stop_token& stop) override;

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

    /// What a task says that asks for a disc, and what whoever is asked has agreed to.
    struct Request {
        /// Blocks without which no disc is of any use.
        std::uint32_t least = 0;
        /// Discs that the task has recorded itself.
        std::span<const recorder::Disc> own;
        bool isSwapped = false;
        /// It can erase the disc.
        bool erases = false;
        std::optional<EraseConsent> consent;
        /// Of the task's run.
        std::stop_token stop;
    };
    /// Shows a request as long as the task asks.
    class Asking {
      public:
        Asking(DriveQv& drive, Request& request)
            : drive_(&drive), before_(std::exchange(drive.request_, &request)) {}
        Asking(const Asking&) = delete;
        Asking& operator=(const Asking&) = delete;
        ~Asking() { drive_->request_ = before_; }

      private:
        const ComPtr<DriveQv> drive_;
        Request* const before_;
    };

  private:
    friend class RunningTask;

    /// Of an image.
    struct Insertion {
        std::stop_source stop;
        std::atomic<bool> isOver = false;
    };

    HRESULT insert(std::u16string_view image, bool isBorrowed, UnusableFile* unusable);
    std::vector<LONG> speeds(DisplayMediaSpeedsType type) const;
    /// Ends the waits of clients that cannot end them: whoever brings a disc to a task waits no
    /// longer than that.
    std::stop_token stopOfTask() const { return request_ ? request_->stop : std::stop_token(); }

    EngineQv* engine_;
    const std::shared_ptr<Drive> unit_;
    Drive::Use lock_;
    int tasks_ = 0;
    /// None while no task asks.
    Request* request_ = nullptr;
    /// The last one.
    std::shared_ptr<Insertion> insertion_;
};

}  // namespace tovan::engine
