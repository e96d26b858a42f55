#pragma once

#include <optional>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/tool_tip.h"
#include "platform/window/message_loop.h"

namespace tovan {

class ToolTipControl final : public Control {
  public:
    explicit ToolTipControl(HWND window);

  private:
    /// What a tool is known by, even when it is gone: its window, and the number of a part.
    struct Name {
        HWND window;
        WPARAM part;
        bool operator==(const Name&) const = default;
    };
    struct Tool {
        Name name;
        /// As the owner has given them.
        UINT flags;
        HWND owner;
        WPARAM id;
        RECT rect;
        std::u16string text;
        bool onDemand;

        bool isAt(HWND window, POINT point) const;
        /// The mouse passes through disabled windows and labels to their parent.
        bool isPassedAt(HWND parent, POINT point) const;
    };

    static Name nameOf(const TOOLINFO& info);

    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    Answer created();
    Answer hitTest() { return HTTRANSPARENT; }

    // Tools
    std::vector<Tool>::iterator find(const Name& name);
    bool addTool(const TOOLINFO& info);
    void deleteTool(const TOOLINFO& info);
    void updateText(const TOOLINFO& info);
    void setMaxWidth(int width) { maxWidth_ = width; }

    // The mouse
    void relay(const MSG& message) { see(message, true); }
    void see(const MSG& message, bool relayed);
    void moveTo(const std::optional<Name>& tool);
    /// The mouse has rested.
    void tick();

    // The tip
    std::u16string textOf(const Tool& tool);
    unsigned textFormat() const;
    Font tipFont() const;
    void show(const std::u16string& text);
    void hide();

    std::vector<Tool> tools_;
    int maxWidth_ = -1;
    /// What the mouse is over.
    std::optional<Name> tool_;
    bool waiting_ = false;
    DWORD lastShown_ = 0;
    MessageFilter mouse_;
};

}  // namespace tovan
