#pragma once

#include <string>

/// An image whose disc has failed its verification says so in its name: "Photos (damaged).iso", and
/// the next one "Photos (damaged 2).iso". That is for people. What the name says is no verdict,
/// since anybody may call a picture of a car so.
namespace tovan::recorder {

/// Without the extension. A mark that the name has already gives way.
std::string damagedName(const std::string& stem, int number);

}  // namespace tovan::recorder
