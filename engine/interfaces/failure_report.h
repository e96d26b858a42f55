#pragma once

#include <cstdint>
#include <string>

#include "outside/recorder/result.h"
#include "platform/com/com_ptr.h"

namespace tovan {

/// What a run of the engine has failed for, as its log has it.
struct FailureReport {
    enum class Step {
        /// Before there was one, or between two.
        none,
        preparing,
        erasing,
        reading,
        writing,
        closing,
        verifying,
    };

    HRESULT code = S_OK;
    Step step = Step::none;
    /// How far the step was; zeros where that is not known in blocks.
    std::uint32_t block = 0;
    std::uint32_t blocks = 0;
    // What has failed, if anything of that kind has: a file that could not be read, the folder for
    // a new one, or a drive.
    std::u16string file;
    std::u16string folder;
    std::u16string drive;
    recorder::Result why = recorder::Result::done;
    /// What else there is to say of that, in English.
    std::u16string technical;
    // What the drive said; zeros when it was not the drive.
    std::uint8_t command = 0;
    std::uint8_t sense = 0;
    std::uint8_t asc = 0;
    std::uint8_t ascq = 0;
};

/// The errors that tasks of either engine tell have that. The task itself has it of the last run,
/// also of one that could not be begun.
struct IFailureReportQv : IUnknown {
    virtual HRESULT GetReport(FailureReport* report) = 0;
};
template <>
inline constexpr GUID idOf<IFailureReportQv> = "{C2D94A7E-5B13-4F60-9E8B-71A6F03D25C8}"_guid;

}  // namespace tovan
