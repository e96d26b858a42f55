#pragma once

#include "launcher/foundation/seconds.h"

namespace tovan::launcher {

// The result is known as exactly as the left operand.

constexpr Seconds operator+(const Seconds& a, const Seconds& b) {
    return Seconds(a.GetSeconds() + b.GetSeconds(), a.tolerance());
}
constexpr Seconds operator-(const Seconds& a, const Seconds& b) {
    return Seconds(a.GetSeconds() - b.GetSeconds(), a.tolerance());
}
constexpr Seconds operator*(const Seconds& a, const Seconds& b) {
    return Seconds(a.GetSeconds() * b.GetSeconds(), a.tolerance());
}
constexpr Seconds operator/(const Seconds& a, const Seconds& b) {
    return Seconds(a.GetSeconds() / b.GetSeconds(), a.tolerance());
}

}  // namespace tovan::launcher
