/*
 * Declares the link that carries one program's record from the configuration to its icon, title
 * and launch.
 */
#pragma once

#include "launcher/core/config/external_apps.h"
#include "launcher/panes/links/link_button.h"

namespace tovan::launcher {

/// A link that starts another program.
class TaskAppLaunchBtn : public LinkButton {
  public:
    // TaskApplications looks up the template by this tag, and the factory is registered under it
    // too.
    static constexpr std::u16string_view kTag = u"taskAppLaunchBtn";

    void SetApplication(const ExternalAppRecord& application);

  protected:
    const MessageMap& messages() const override;
    void DrawStateImage(DC& dc, const RECT& rect, ButtonState state) override;
    SIZE iconSize() const override { return application_.iconSize; }

  private:
    LRESULT OnCreate();
    Answer Launch(int id, int code);

    // Read again for each sizing, painting and launch.
    ExternalAppRecord application_;
};

}  // namespace tovan::launcher
