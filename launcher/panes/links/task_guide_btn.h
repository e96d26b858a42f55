#pragma once

#include "launcher/panes/links/link_button.h"

namespace tovan::launcher {

/// A link to the task that it is attached to. One without a button name is only there to be read.
class TaskGuideBtn : public LinkButton {
  public:
    static constexpr std::u16string_view kTag = u"taskGuideBtn";

    void SetDescription(std::u16string_view description) { description_ = description; }
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;
    SIZE iconSize() const override;
    std::u16string_view shownDescription() const override;

  private:
    LRESULT OnCreate();
    Answer OnSetFocus();
    Answer OnClick(int id, int code);

    std::u16string description_;
    bool hideDescription_ = false;
};

}  // namespace tovan::launcher
