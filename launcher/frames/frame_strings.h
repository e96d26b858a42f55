#pragma once

/// Texts of the language library that only the frames use.
namespace tovan::launcher::text {

inline constexpr int kDriveForbidden = 41300;
inline constexpr int kDriveForbiddenAdvice = 41301;
inline constexpr int kProjectTaskMissing = 41302;
inline constexpr int kButtonDontSave = 41303;

}  // namespace tovan::launcher::text
