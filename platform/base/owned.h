#pragma once

#include <memory>

namespace tovan {

template <auto Free>
struct Frees {
    void operator()(auto* object) const { Free(object); }
};

/// An object of a C library, with the function that lets go of it.
template <class Object, auto Free>
using Owned = std::unique_ptr<Object, Frees<Free>>;

}  // namespace tovan
