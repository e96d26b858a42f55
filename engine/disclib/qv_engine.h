#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/disclib/drive.h"

namespace tovan::engine {

/// The recording library at work, and the drives that it has found.
class QvEngine {
  public:
    QvEngine() = default;
    QvEngine(const QvEngine&) = delete;
    QvEngine& operator=(const QvEngine&) = delete;
    ~QvEngine() { Stop(); }

    /// Both engines of a process share the library, which counts who has started it.
    HRESULT Start(std::u16string_view excludedLetters = {});
    HRESULT Stop();
    bool isStarted() const { return started_; }

    /// A drive stays the same object, also after it was unplugged.
    HRESULT ScanForDrives(std::u16string_view excludedLetters);
    const std::vector<std::shared_ptr<Drive>>& drives() const { return drives_; }

  private:
    std::vector<std::shared_ptr<Drive>> drives_;
    /// With those that are unplugged.
    std::vector<std::shared_ptr<Drive>> known_;
    bool started_ = false;
};

}  // namespace tovan::engine
