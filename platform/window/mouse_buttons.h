#pragma once

/// The buttons of the mouse, for GetKeyState(): they are among the numbers of the keys.
namespace tovan {

inline constexpr int VK_LBUTTON = 0x01;
inline constexpr int VK_RBUTTON = 0x02;
inline constexpr int VK_MBUTTON = 0x04;

}  // namespace tovan
