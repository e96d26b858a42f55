#pragma once

#include "plugins/framework/task_host.h"

namespace tovan::caddeck {

/// The script that the user wants to have run before a copy.
class CopyScript {
  public:
    explicit CopyScript(const plugin::TaskHost& host) : host_(host) {}

    void choose();
    void clear();
    /// Fits its path to the control's width.
    void show() const;

    /// Does nothing without a script, and tells the user when it fails. Gives the source path as
    /// the script has left it.
    std::u16string RunCopyScript(std::u16string sourcePath) const;

  private:
    const plugin::TaskHost& host_;
    std::u16string path_;
};

}  // namespace tovan::caddeck
