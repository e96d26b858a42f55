#pragma once

#include <string_view>

/// Profiling markers. They are switched on by the user's values "DevProfileLogEnabled" or
/// "EQAProfileLogEnabled" below "software\tovan", which are read once.
namespace tovan::launcher {

class TovanProfileBase {
  protected:
    TovanProfileBase();
    ~TovanProfileBase() = default;
};

/// Closes the span of that label, if one is open. The launcher itself opens none.
class TovanProfileEnd : public TovanProfileBase {
  public:
    explicit TovanProfileEnd(std::u16string_view label);
};

}  // namespace tovan::launcher
