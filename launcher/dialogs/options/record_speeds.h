#pragma once

#include <map>
#include <span>
#include <string>

#include "engine/interfaces/engine_types.h"

/// The write speeds that its user has chosen. Those of CDs are whole multiples, all others
/// hundredths; 0 is the fastest that there is.
namespace tovan::launcher {

class Config;

/// "48x", "2.4x".
std::u16string speedText(DisplayMediaSpeedsType kind, LONG speed);
/// The one of `offered`, fastest first, that a wish comes to; 0 when there is no wish.
LONG offeredSpeed(std::span<const LONG> offered, LONG wished);

/// The user's speeds for each drive and kind of disc, while they are being edited.
class RecordSpeeds {
  public:
    explicit RecordSpeeds(Config& config) : config_(config) {}

    /// The stored one, until it is set.
    LONG get(const std::u16string& drive, DisplayMediaSpeedsType kind);
    void set(const std::u16string& drive, DisplayMediaSpeedsType kind, LONG speed);
    // Of all that were asked for or set.
    void resetToFastest();
    void store() const;

  private:
    Config& config_;
    std::map<std::pair<std::u16string, DisplayMediaSpeedsType>, LONG> speeds_;
};

}  // namespace tovan::launcher
