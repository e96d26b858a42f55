#pragma once

#include <filesystem>

#include "platform/system/modules.h"

namespace tovan {

/// A loaded library.
class ModuleData : public Numbered<ModuleData> {
  public:
    explicit ModuleData(std::filesystem::path path);
    ~ModuleData();

    /// Whether loading went well.
    bool usable() const { return code_ != nullptr; }
    /// An entry of its own, or null.
    void* entry(const char* name) const;
    bool contains(const void* address) const;

    const std::filesystem::path file;
    int uses = 1;

  private:
    void* code_ = nullptr;
    const void* base_ = nullptr;
};

}  // namespace tovan
