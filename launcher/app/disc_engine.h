#pragma once

#include "launcher/core/suite.h"

namespace tovan::launcher {

/// The launcher's disc engine: set up by the preferences, started, and shut down with this object.
class DiscEngine {
  public:
    /// Throws a StartFailure.
    explicit DiscEngine(Config& config);
    DiscEngine(const DiscEngine&) = delete;
    DiscEngine& operator=(const DiscEngine&) = delete;
    ~DiscEngine();

    ComPtr<IEngineQv> get() const;
    void applyInternetSettings(const Config& config);

  private:
    void prepare(Config& config);
    void finish(const Config& config);
    [[noreturn]] void fail(HRESULT result, const Config& config);

    ComPtr<IEngineQv> engine_;
    bool usesProxy_ = false;
};

}  // namespace tovan::launcher
