/*
 * Builds a frame window from a small piece of skin XML, creates a data disc task and hands the
 * task's file container to the view in that frame. The accessors look the controls up anew at each
 * call, so tests work on the live windows.
 */
#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/file_view/folder_browser.h"
#include "launcher/file_view/view_manager.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/running_launcher.h"
#include "platform/com/activation.h"
#include "platform/window/input.h"

namespace tovan::launcher {

/// A file view in a window of its own, over an empty project of the real engine.
class FileViewScene {
  public:
    FileViewScene() {
        CheckError(CoCreateInstance(Ostrel::kDataDiscTaskQv, &task_));
        CheckError(task_->get_FileContainer(&files));
        view().SetFileContainer(*files);
        SetFocus(list());
    }

    CViewManager& view() const { return *frame_.child<CViewManager>(u"files"); }
    ListView list() const { return ListView(GetDlgItem(view(), Browser::kList)); }
    ComboBoxEx address() const { return ComboBoxEx(GetDlgItem(view(), Browser::kAddressBox)); }
    Toolbar toolbar() const { return Toolbar(GetDlgItem(view(), Browser::kToolbar)); }

    // Declared first, so that it is running before the task and the frame are made and is
    // destroyed after both of them.
    RunningLauncher launcher;
    ComPtr<Ostrel::IFileContainerQv> files;

  private:
    using Browser = file_view::FolderBrowser;

    struct Frame final : XMLWindowImpl {
        Frame() {
            XMLDocument skin;
            skin.load(
                u"<window><viewManager id='files' font='text.efont' bkgndColor='paper.eclr'"
                u" boundToParentOnAllSides='true'/></window>");
            // The skin and the XML node are set before create, which makes the window that they
            // describe. The id 'files' in that XML is the one view() looks for.
            SetSkin(mainSkin());
            SetXMLNode(skin.documentElement());
            create({.cx = 800, .cy = 500});
            SetForegroundWindow(hwnd());
        }
        DWORD defaultStyle() const override { return WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN; }
    };

    ComPtr<Ostrel::IDataDiscTaskQv> task_;
    Frame frame_;
};

}  // namespace tovan::launcher
