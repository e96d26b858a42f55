#pragma once

#include <atomic>
#include <cstddef>
#include <random>

#include "platform/script/internal/override.h"
#include "platform/script/internal/values/script_locale.h"

/// What belongs to one script, for the values and functions that know no interpreter.
namespace tovan::script {

struct Session {
    explicit Session(const std::atomic<bool>& isInterrupted) : interrupted(isInterrupted) {}

    const std::atomic<bool>& interrupted;
    /// What the script's texts, elements, variables, objects and syntax tree take up.
    std::size_t usedBytes = 0;
    /// How many statements and expressions are under way.
    int depth = 0;
    ScriptLocale locale;
    std::minstd_rand randomNumbers;
    double lastRandomNumber = 0;
};

/// Makes a session that of this thread's script, for as long as this lives.
class CurrentSession {
  public:
    explicit CurrentSession(Session& session);
    CurrentSession(const CurrentSession&) = delete;
    ~CurrentSession();

  private:
    Session* const outer_;
};

Session& session();

/// Throws an Interruption when the host wants the script to end. Whatever may take longer than a
/// moment calls it now and then.
void noticeInterrupt();

/// Whatever runs what may run its like goes deeper as long as this lives. Too deep is an error.
[[nodiscard]] Override<int> deeper();

}  // namespace tovan::script
