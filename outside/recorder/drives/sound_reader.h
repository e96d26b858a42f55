#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace tovan::recorder {

/// Reads the sound of a CD without gaps, and again where the unit slipped.
class SoundReader {
  public:
    /// Throws a Failure when the unit does not give out sound.
    explicit SoundReader(const std::string& device);
    ~SoundReader();

    void read(std::uint32_t block, std::span<std::byte> into);

  private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace tovan::recorder
