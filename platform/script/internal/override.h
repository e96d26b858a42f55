#pragma once

#include <utility>

namespace tovan::script {

/// Gives a variable another value for as long as it lives.
template <class Type>
class Override {
  public:
    Override(Type& variable, Type value)
        : variable_(variable), old_(std::exchange(variable, value)) {}
    Override(const Override&) = delete;
    ~Override() { variable_ = old_; }

  private:
    Type& variable_;
    const Type old_;
};

}  // namespace tovan::script
