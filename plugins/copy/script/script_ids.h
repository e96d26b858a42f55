#pragma once

namespace tovan::caddeck {
namespace text {

inline constexpr int kScriptFaulty = 1300;  ///< %1: its name, %2: the line, %3: why
inline constexpr int kScriptNotRun = 1301;  ///< %1: its name

}  // namespace text

namespace dialog {

inline constexpr int IDD_SCRIPTPROGRESS = 156;

}  // namespace dialog
}  // namespace tovan::caddeck
