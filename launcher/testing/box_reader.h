#pragma once

#include <cstdlib>
#include <deque>
#include <functional>
#include <iostream>
#include <string>
#include <utility>
#include <vector>

#include "launcher/foundation/texts.h"
#include "platform/base/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// A person who reads every dialog that comes up and presses the buttons that the test has planned.
/// Without a plan it is closed, so an unexpected one fails a test and doesn't hang it.
class BoxReader {
  public:
    void willPress(std::initializer_list<int> buttons) {
        for (const int id : buttons) will([id](HWND box) { PostMessage(box, WM_COMMAND, id); });
    }
    void will(std::function<void(HWND box)> step) { steps_.push_back(std::move(step)); }
    /// For what comes up by itself, and so at any time between the planned ones.
    void willPressWhenever(std::string part, int button) {
        wheneverAsked_.emplace_back(std::move(part), button);
    }
    /// Before anything is done in a dialog.
    std::function<void()> look = [] {};
    /// In a box that says that a disk takes its time. take() does not have it.
    std::function<void(HWND box, const std::string& text)> whileWaiting = [](HWND, auto&) {};

    /// What the dialogs since the last call have said: the longest text of each.
    std::vector<std::string> take() { return std::exchange(texts_, {}); }

  private:
    void read(HWND box) {
        if (GetClassName(box) != u"#32770" || !IsWindowVisible(box) ||
            std::ranges::count(seen_, box))
            return;
        seen_.push_back(box);
        std::string& longest = texts_.emplace_back();
        for (HWND child = GetFirstChild(box); child; child = GetNextSibling(child)) {
            const std::string text = toUtf8(GetWindowText(child));
            if (text.size() > longest.size()) longest = text;
        }
        // On a busy machine one may say that a disk takes its time. It goes by itself.
        if (longest.starts_with(waitingForFiles())) {
            const std::string text = std::exchange(longest, {});
            texts_.pop_back();
            return whileWaiting(box, text);
        }
        look();
        for (const auto& [part, button] : wheneverAsked_) {
            if (longest.find(part) != longest.npos)
                return void(PostMessage(box, WM_COMMAND, button));
        }
        if (steps_.empty()) return close(box);
        closedInARow_ = 0;
        const auto step = std::move(steps_.front());
        steps_.pop_front();
        step(box);
    }

    /// With or without their names, in the language of the program under test, which may not be
    /// loaded yet.
    static std::string waitingForFiles() {
        constexpr int kWaitingFor = 41847;
        const std::string text = toUtf8(LoadResString(kWaitingFor));
        return text.empty() ? "no language" : text.substr(0, text.find("%1"));
    }

    void close(HWND box) {
        // Who is asked again for as long as they say no would never come to the end of the test.
        constexpr int kMostClosed = 200;
        if (++closedInARow_ > kMostClosed) {
            std::cerr << "The program goes on asking: " << texts_.back() << std::endl;
            std::abort();
        }
        PostMessage(box, WM_CLOSE);
        // A choice between a bare "Yes" and "No" stays open.
        if (GetDlgItem(box, IDNO)) PostMessage(box, WM_COMMAND, IDNO);
    }

    std::deque<std::function<void(HWND)>> steps_;
    std::vector<std::pair<std::string, int>> wheneverAsked_;
    int closedInARow_ = 0;
    std::vector<std::string> texts_;
    std::vector<HWND> seen_;
    MessageFilter filter_{[this](MSG& message) {
        read(GetTopLevelWindow(message.window));
        return false;
    }};
};

}  // namespace tovan::launcher
