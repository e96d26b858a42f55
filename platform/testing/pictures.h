#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "platform/drawing/bitmap.h"
#include "platform/system/paths.h"

namespace tovan {

/// Saves the picture in the folder that TEST_PICTURES names, if any, for whoever wants to look.
inline void keepPicture(const Bitmap& picture, const std::string& name) {
    const char* const folder = std::getenv("TEST_PICTURES");
    if (!folder) return;
    EXPECT_TRUE(picture.save(fromHostPath(std::string(folder) + "/" + name + ".png")));
}

}  // namespace tovan
