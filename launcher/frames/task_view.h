#pragma once

#include "launcher/core/shell.h"
#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// The task area of the full mode: a title bar with buttons to navigate, and the windows of all
/// tasks, of which the task manager shows one.
class TaskView : public XMLWindowImpl, public FullTaskArea {
  public:
    XMLWindow& areaWindow() override { return *this; }
    void AddPane(ref_ptr<XMLWindow> pane, bool fullArea) override;
    ref_ptr<XMLWindow> CreatePane(std::u16string_view name) override;
    ref_ptr<XMLWindow> RemovePane(const XMLWindow* pane) override;
    void DestroyPane(const ref_ptr<XMLWindow>& pane) override;
    void SetDontDrawBackground(bool apply, bool dontDraw) override;
    void SetWaitCursor(bool arrow) override;

    void SetTitle(std::u16string_view title);
    void ShowNavButtons(bool show);
    void EnableBack(bool enable);
    void EnableForward(bool enable);

  protected:
    const MessageMap& messages() const override;

  private:
    void showBackground();

    LRESULT OnCreate();
    LRESULT OnSize();
    Answer OnSetCursor();
    void OnBack();
    void OnForward();
    void OnHome();

    ref_ptr<SkinBitmap> skinBackground_;
    ref_ptr<SkinBitmap> noBackground_;
    bool dontDrawBackground_ = true;
    bool waiting_ = false;
};

}  // namespace tovan::launcher
