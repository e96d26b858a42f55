#pragma once

#include <memory>

#include "platform/window/window_class.h"

namespace tovan {

/// A window class as it was registered; stays as long as there are windows of it.
struct RegisteredClass : WNDCLASSEX {
    WORD number = 0;
};

/// None when no class has the name.
std::shared_ptr<const RegisteredClass> findWindowClass(std::u16string_view className);

}  // namespace tovan
