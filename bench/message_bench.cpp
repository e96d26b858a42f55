/*
 * Measures how long SendMessage takes to get a mouse move through a message map to its handler in
 * a window of the same thread.
 */
#include "bench/comparison.h"
#include "bench/plain_window.h"
#include "platform/window/message_loop.h"

namespace tovan::bench {
namespace {

class Counter : public PlainWindow {
  public:
    Counter() : PlainWindow({.cx = 100, .cy = 100}, WS_POPUP) {}

    int sum = 0;

  protected:
    const MessageMap& messages() const override {
        // Built at the first call and shared from then on, so later messages do not pay for it.
        static const MessageMap map{
            on<WM_SIZE>(&Counter::resized),
            on<WM_MOUSEMOVE>(&Counter::moved),
        };
        return map;
    }

  private:
    void resized(SizeKind, SIZE) {}
    void moved(unsigned, POINT at) { sum += at.x; }
};

void sendMessage(Laps& laps) {
    Counter counter;
    while (laps.next()) SendMessage(counter, WM_MOUSEMOVE, 0, toParam(POINT{1, 1}));
    // Each move adds its x of 1, so a sum of 0 means that the handler never ran.
    require(counter.sum != 0, "no message arrived");
}

const Row message{"send a message to a window of the same thread",
                  Limit{sendMessage, std::chrono::nanoseconds(100)}};

}  // namespace
}  // namespace tovan::bench
