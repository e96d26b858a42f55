#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "platform/system/modules.h"

namespace tovan {

struct ResourceTexts;

/// The texts of a library of resources, whose format only platform/resources/ knows. Null for a
/// faulty one, with the fault on stderr.
std::shared_ptr<const ResourceTexts> readResourceTexts(const std::filesystem::path& file);

/// A loaded library: code or resources.
class ModuleData : public Numbered<ModuleData> {
  public:
    /// Says on stderr what is wrong with a file that is neither.
    explicit ModuleData(std::filesystem::path path);
    ~ModuleData();

    /// Whether loading went well.
    bool usable() const { return code_ || texts_; }
    /// An entry of its own, or null.
    void* entry(const char* name) const;
    bool contains(const void* address) const;
    /// Null for code.
    const ResourceTexts* texts() const { return texts_.get(); }

    const std::filesystem::path file;
    int uses = 1;

  private:
    void loadCode();

    void* code_ = nullptr;
    const void* base_ = nullptr;
    std::shared_ptr<const ResourceTexts> texts_;

    /// A cache: callers by number look an entry up for every call.
    mutable std::map<std::string, void*, std::less<>> entries_;
    mutable std::mutex caching_;
};

}  // namespace tovan
