#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Why something could not be done; ends a job and becomes the answer of the library's entry.
class Failure : public std::runtime_error {
  public:
    /// Without words of its own it has those for the result.
    explicit Failure(Result result, const std::string& what = {}, Sense sense = {})
        : std::runtime_error(what.empty() ? describe(result) : what),
          result(result),
          sense(sense) {}

    /// The same, from the side that was read.
    static Failure whileReading(Result result, const std::string& what = {}, Sense sense = {}) {
        Failure failure(result, what, sense);
        failure.reading = true;
        return failure;
    }

    Result result;
    Sense sense;
    bool reading = false;
    /// The track whose file was read, from 1; 0 when another thing failed.
    std::uint32_t track = 0;
    /// The file of an image that cannot be used, or the folder that takes no file; empty when
    /// another thing failed.
    std::filesystem::path file;
    /// Of a file that was read: as its Origin has it.
    std::uint64_t disk = 0;
};

}  // namespace tovan::recorder
