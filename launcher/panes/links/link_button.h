#pragma once

#include "launcher/controls/button.h"
#include "launcher/core/tasks/task_object.h"
#include "platform/formats/xml_document.h"

namespace tovan::launcher {

/// Base of the buttons that a pane makes from one template, one for each entry of a list: an icon
/// with a title beside it. All that is set here is set before the window is made.
class LinkButton : public TovanButton, public TaskObject {
  public:
    void SetTitle(std::u16string_view title) { title_ = title; }
    /// The button element that takes the place of the template's.
    void SetButtonName(std::u16string_view name) { buttonName_ = name; }
    /// Gives the skin a button element for the link with that number, and takes it.
    void defineLook(int index, std::initializer_list<XMLAttribute> look);
    /// Makes it from the template that the parent's element holds under the tag, and hands it to
    /// the parent. False when there is no such template.
    static bool place(const ref_ptr<LinkButton>& link, XMLWindow& parent, std::u16string_view tag,
                      int controlId, std::u16string id);
    /// The id of the link with that number in a list of quick links or applications.
    static std::u16string idOfLink(int index);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Lets the next layout make it wide enough for icon and title.
    void fitToTitle();
    bool isCutOff() const override;

  protected:
    /// A link shows its states by its title, so it needs no picture for them.
    ButtonState GetStateRendering() const override { return state(); }
    void DrawStateText(DC& dc, ButtonState key, bool shifted) override;
    void Relayout(const DC& dc) override;

    virtual SIZE iconSize() const = 0;
    /// What stands below the title.
    virtual std::u16string_view shownDescription() const { return {}; }
    bool hasButtonName() const { return !buttonName_.empty(); }

  private:
    Font titleFont() const;

    std::u16string title_;
    std::u16string buttonName_;
    ref_ptr<FontElement> titleFont_;
    RECT titleRect_;
};

}  // namespace tovan::launcher
