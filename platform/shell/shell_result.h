#pragma once

namespace tovan {

/// Of what ShellExecute() answers: the small numbers are its errors.
constexpr bool shellSucceeded(int result) {
    constexpr int kLastError = 32;
    return result > kLastError;
}

}  // namespace tovan
