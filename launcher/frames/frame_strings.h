#pragma once

/// Texts of the language library that only the frames use.
namespace tovan::launcher::text {

inline constexpr int kProjectTaskMissing = 41302;  ///< %1: the file, %2: the product
inline constexpr int kButtonDontSave = 41303;
inline constexpr int kAskDiscard = 41304;
inline constexpr int kButtonDiscard = 41305;
inline constexpr int kButtonOverwrite = 41306;
inline constexpr int kButtonOtherName = 41307;
inline constexpr int kProjectUnreadable = 41308;  ///< %1: the file, %2: the reason
inline constexpr int kNewImage = 41310;           ///< %1: "CD"
inline constexpr int kNeedsBlankCd = 41311;
inline constexpr int kOnThisComputer = 41312;
inline constexpr int kNewImageOfAnyKind = 41313;
inline constexpr int kAsLargeAsNeeded = 41314;
inline constexpr int kDiscEjected = 41320;
inline constexpr int kButtonEnterNames = 41321;
inline constexpr int kButtonOtherFolder = 41322;

}  // namespace tovan::launcher::text
