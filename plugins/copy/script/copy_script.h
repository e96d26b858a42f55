#pragma once

#include "plugins/framework/path_field.h"
#include "plugins/framework/task_host.h"

namespace tovan::caddeck {

/// The script that the user wants to have run before a copy.
class CopyScript {
  public:
    explicit CopyScript(const plugin::TaskHost& host)
        : host_(host), label_(host.control(u"exactcopy.script.text")) {}

    void choose();
    void clear();

    /// Does nothing without a script, and tells the user when it fails. Gives the source path as
    /// the script has left it.
    std::u16string RunCopyScript(std::u16string sourcePath) const;

  private:
    const plugin::TaskHost& host_;
    std::u16string path_;
    plugin::PathField label_;
};

}  // namespace tovan::caddeck
