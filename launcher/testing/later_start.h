#pragma once

#include <gtest/gtest.h>

#include <future>
#include <string>

#include "launcher/app/single_instance.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

/// The program is started again with a file, while the test's thread runs its messages.
class LaterStart {
  public:
    explicit LaterStart(std::u16string file)
        : outcome_(std::async(std::launch::async, [file = std::move(file)] {
              return SingleInstance().claimOrHandOver({.file = file});
          })) {}

    /// Whether it still does after several chances to hand over.
    bool waits() {
        return !waitUntil([this] { return hasEnded(); }, std::chrono::milliseconds(300));
    }
    SingleInstance::Outcome outcome() {
        EXPECT_TRUE(waitUntil([this] { return hasEnded(); }));
        return outcome_.get();
    }

  private:
    bool hasEnded() const {
        MessageLoop::pump(0);
        return outcome_.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }

    std::future<SingleInstance::Outcome> outcome_;
};

}  // namespace tovan::launcher
