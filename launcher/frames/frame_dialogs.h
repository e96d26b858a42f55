#pragma once

#include <optional>
#include <string>

#include "platform/window/window_object.h"

namespace tovan {
struct Ostrel;
template <class>
struct MatchedDiscs;
template <class>
struct SubmittedDisc;
}  // namespace tovan

/// The dialogs that frames and views open.
namespace tovan::launcher {

// Nothing when the user cancels.
std::optional<std::u16string> chooseProjectToOpen(HWND owner, std::u16string_view filter);
/// The title is the usual one unless given. Whose disk `isAway` needs a place on another.
std::optional<std::u16string> chooseProjectName(HWND owner, std::u16string_view proposed,
                                                std::u16string_view title, bool isAway);

/// Of the buttons that open the options.
std::u16string optionsToolTip();
/// True when they were saved.
bool editOptions(HWND owner);
void showAbout(std::u16string_view text);

// After a look-up of an audio CD
void chooseMatchedDisc(MatchedDiscs<Ostrel>& matches);
void offerDiscSubmission(SubmittedDisc<Ostrel>& disc);

}  // namespace tovan::launcher
