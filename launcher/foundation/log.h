#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "launcher/foundation/log_writer.h"
#include "platform/base/format.h"

namespace tovan::launcher {

/// The log of one run of the program. It lasts as long as this object; there is one at a time.
class TovanLog {
  public:
    /// Where the lines go, as the setting "LoggingMode" says it.
    enum Output : DWORD {
        console = 1,
        file = 2,
        /// A viewer (trace_channel.h). Only if neither of the others is chosen.
        trace = 4,
    };

    /// Silent until SetMode().
    TovanLog();
    TovanLog(const TovanLog&) = delete;
    TovanLog& operator=(const TovanLog&) = delete;
    ~TovanLog();

    // They count when the file is begun.
    void SetFolder(std::u16string_view folder) { folder_ = folder; }
    void SetFileName(std::u16string_view name) { fileName_ = name; }
    /// The file begins anew when it is first chosen, unless the program runs a second time and the
    /// first one writes into it.
    void SetMode(DWORD outputs);

  private:
    friend void logLine(std::u16string_view text);
    friend void printDebugText(std::u16string_view text);

    bool traces() const { return (mode_ & (console | file | trace)) == trace; }

    DWORD mode_ = 0;
    std::u16string folder_ = u".\\";
    std::u16string fileName_ = u"Tovan.log";
    std::optional<LogWriter> file_;
};

/// Adds a line with the time. Works on every thread; does nothing while there is no log.
void logLine(std::u16string_view text);
/// Writes the text to standard output as it is, while the log goes there too.
void printDebugText(std::u16string_view text);

/// Adds a line made of a format such as "%s has %d tracks".
template <class... Arguments>
void LogMessage(std::u16string_view format, const Arguments&... arguments) {
    logLine(formatText(format, {FormatArgument(arguments)...}));
}

/// What only programmers want to know.
template <class... Arguments>
void DebugPrintf(std::u16string_view format, const Arguments&... arguments) {
    printDebugText(formatText(format, {FormatArgument(arguments)...}));
}

}  // namespace tovan::launcher
