#pragma once

#include <string>

#include "platform/formats/xml_document.h"

namespace tovan::launcher {

/// A named resource of a skin, read from the element of that name. Each is made at its first use
/// and shared by all who show it.
class SkinElement {
  public:
    const std::u16string& name() const { return name_; }

  protected:
    explicit SkinElement(const XMLNode& definition) : name_(definition.name()) {}

  private:
    std::u16string name_;
};

}  // namespace tovan::launcher
