#pragma once

#include "platform/script/internal/values.h"

namespace tovan::script {

/// As the user writes dates; without a day or without a time when that part is 0.
std::u16string textOfDate(Date date);

}  // namespace tovan::script
