#pragma once

#include "engine/disclib/recorder_job.h"

namespace tovan::engine {

/// How a task writes, as its client wants it.
class RecordSettingsQv : public Build::RecordDiscTaskQv {
  public:
    HRESULT put_SpeedCD(LONG speed) override;
    HRESULT get_SpeedCD(LONG* speed) override;
    HRESULT put_SpeedDVD(LONG speed) override;
    HRESULT get_SpeedDVD(LONG* speed) override;
    HRESULT put_Burnproof(VARIANT_BOOL enable) override;
    HRESULT put_CacheSize(LONG units) override;
    HRESULT put_SpeedBD(LONG speed) override;
    HRESULT get_SpeedBD(LONG* speed) override;
    HRESULT put_SpeedHD(LONG speed) override;
    HRESULT get_SpeedHD(LONG* speed) override;

    /// Quillet's clients say this to the data task.
    HRESULT put_EnableBDFastWrite(VARIANT_BOOL enable);

  protected:
    ~RecordSettingsQv() = default;

    /// Joined with what a task knows itself.
    WriteSettings writeSettings(RecordModeType mode) const;

  private:
    WriteSettings settings_;
};

}  // namespace tovan::engine
