#pragma once

#include <functional>

namespace tovan {

/// A text field that stands for a moment over something else, such as a label. What was typed there
/// counts as soon as a command comes, whether by click, key or menu, by the closing of a window, or
/// by the end of the session: SendMessage() has the field end before.
class TextEntry {
  public:
    /// `end` takes over the text. It may destroy this object.
    explicit TextEntry(std::function<void()> end);
    TextEntry(const TextEntry&) = delete;
    ~TextEntry();

    /// Ends the one that is open on the calling thread, if any.
    static void endOpenOne();

  private:
    static thread_local TextEntry* open_;

    const std::function<void()> end_;
};

}  // namespace tovan
