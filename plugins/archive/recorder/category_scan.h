#pragma once

#include <vector>

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The categories that the engine scans for, and the questions before and after a scan.
class CategoryScan {
  public:
    /// `helpTopic` is what the task's help shows; it is another one while a question is open.
    CategoryScan(const plugin::TaskHost& host, ComPtr<Quillet::DataDiscTaskQv> task,
                 std::u16string& helpTopic)
        : host_(host), task_(std::move(task)), helpTopic_(helpTopic) {}

    HRESULT add(std::u16string_view name, const SAFEARRAY& extensions,
                const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths);
    HRESULT reset();
    bool isEmpty() const { return names_.empty(); }

    /// Whether the project has the folder of one of them.
    bool hasFolders() const { return missing().size() < names_.size(); }
    void removeFolders() const;
    HRESULT run(const std::u16string& source, LONG timeLo, LONG timeHi) const;

    bool checkResult(bool interactive) const;
    std::vector<std::u16string> found() const;

  private:
    std::vector<std::u16string> missing() const;

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv> task_;
    std::u16string& helpTopic_;
    std::vector<std::u16string> names_;
};

}  // namespace tovan::ferrow
