#pragma once

#include <string>

/// What both modes say about a task's run.
namespace tovan::launcher {

class HubProgressPane;

/// Whether the user may stop it: the same for the buttons and for Escape.
bool mayCancel(const HubProgressPane& run);
/// The step, or without one "Working", followed by dots; "Stopping..." once it is cancelled.
std::u16string activityText(const HubProgressPane& run);
/// What there is to say of the run beside its step.
std::u16string remark(const HubProgressPane& run);
/// Empty while nobody knows.
std::u16string timeLeftText(int seconds);

}  // namespace tovan::launcher
