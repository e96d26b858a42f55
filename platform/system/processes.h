#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

/// Other programs, and how this one was started.
namespace tovan {

/// A program that was started here. Copies speak of the same one; it lives on without them.
class Process {
  public:
    Process() = default;
    explicit operator bool() const { return state_ != nullptr; }

    /// Waits for its end.
    void wait() const;
    /// False when it did not end in time.
    bool wait(std::chrono::milliseconds limit) const;
    /// What it answered; nothing as long as it runs, or when it was ended by force.
    std::optional<int> exitCode() const;

    friend bool operator==(const Process&, const Process&) = default;

  private:
    class State;
    friend Process CreateProcess(std::u16string_view, std::u16string_view, std::u16string_view);
    std::shared_ptr<State> state_;
};

/// Starts a program: a file and its arguments, or a command line that begins with the program.
/// Paths among them are the suite's and reach the program as the host's. It inherits nothing that
/// is open. None, with the reason in GetLastError(), when there is no such program.
Process CreateProcess(std::u16string_view program, std::u16string_view commandLine,
                      std::u16string_view folder = {});

/// The program that a command line begins with. Its path may hold blanks without quotation marks,
/// as long as it exists.
std::u16string programOf(std::u16string_view commandLine);

/// A command line from arguments as the host hands them over. Files among them get their paths of
/// the suite; "/Word" is a switch.
std::u16string commandLineOf(std::span<const std::string> hostArguments);

/// The arguments of a command line. Quotation marks hold blanks together and mean nothing else.
std::vector<std::u16string> splitCommandLine(std::u16string_view commandLine);

}  // namespace tovan
