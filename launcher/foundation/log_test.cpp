#include "launcher/foundation/log.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

class Log : public testing::Test {
  protected:
    Log() {
        setUserLocale("en_US");
        const SYSTEMTIME local{.year = 2009,
                               .month = 3,
                               .day = 1,
                               .hour = 14,
                               .minute = 5,
                               .second = 9,
                               .milliseconds = 7};
        setTestTime(LocalFileTimeToFileTime(*SystemTimeToFileTime(local)));
    }
    ~Log() override {
        setTestTime({});
        setUserLocale("");
    }

    void start(TovanLog& log, DWORD mode) const {
        log.SetFolder(folder_.path(u""));
        log.SetFileName(u"a.log");
        log.SetMode(mode);
    }

    std::u16string written() const {
        const std::string bytes = folder_.read("a.log");
        return {reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / 2};
    }

    TemporaryFolder folder_;
};

constexpr std::u16string_view kTime = u"[3/1/2009:14:05:09:7]: ";

TEST_F(Log, GoesToTheFileAndTheConsole) {
    const std::u16string line = std::u16string(kTime) + u"Session started 100% \u2126";
    testing::internal::CaptureStdout();
    {
        TovanLog log;
        start(log, TovanLog::console | TovanLog::file);
        LogMessage(u"%s started %d%% \u2126", u"Session", 100);
        DebugPrintf(u"%d\n", 5);
    }
    LogMessage(u"Nobody hears this");
    DebugPrintf(u"nor this");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), toUtf8(line) + "\n5\n");
    EXPECT_EQ(written(), u"\uFEFF" + line + u"\r\n");
}

TEST_F(Log, StaysWholeWhenTheProgramStartsAgain) {
    folder_.write("a.log", "what the last run has left");
    {
        TovanLog log;
        start(log, TovanLog::file | TovanLog::trace);
        LogMessage(u"first");
        EXPECT_TRUE(OtherProcess([&] {
                        TovanLog second;
                        start(second, TovanLog::file);
                        LogMessage(u"second");
                        return true;
                    }).succeeded());
        LogMessage(u"third");
    }
    const std::u16string time(kTime);
    EXPECT_EQ(written(), u"\uFEFF" + time + u"first\r\n" + time + u"third\r\n");
}

TEST_F(Log, KeepsTheLinesOfThreadsApart) {
    constexpr int kLines = 200;
    {
        TovanLog log;
        start(log, TovanLog::file);
        const auto write = [](std::u16string_view text) {
            for (int i = 0; i < kLines; ++i) LogMessage(u"%s", text);
        };
        const std::u16string longText(3000, u'a');
        std::jthread other(write, longText);
        write(u"b");
    }
    const std::u16string text = written().substr(1);
    const auto lines = split(text, u"\r\n");
    EXPECT_THAT(lines, SizeIs(2 * kLines));
    for (const std::u16string_view line : lines) {
        EXPECT_TRUE(line.size() == kTime.size() + 3000 || line.size() == kTime.size() + 1);
    }
}

class TraceViewer {
  public:
    TraceViewer() : window_(description(), [this](const MSG& message) { return take(message); }) {}

    std::vector<std::string> records;

  private:
    static CREATESTRUCT description() {
        static WNDCLASSEX kind{.className = u"Tovan Solutions::Trace::1.0"};
        RegisterClassEx(kind);
        return {.className = kind.className};
    }
    Answer take(const MSG& message) {
        if (message.message != WM_COPYDATA) return passOn();
        const auto& copied = *reinterpret_cast<const COPYDATASTRUCT*>(message.lparam);
        EXPECT_EQ(copied.dwData, 0x55543130u);
        records.emplace_back(reinterpret_cast<const char*>(copied.data.data()), copied.data.size());
        return 0;
    }

    TestWindow window_;
};

TEST_F(Log, IsSentToAViewerThatWasThereAtTheFirstLine) {
    testing::internal::CaptureStderr();
    TraceViewer viewer;
    {
        TovanLog log;
        start(log, TovanLog::trace);
        LogMessage(u"0123456789");
        LogMessage(u"%s", std::u16string(2000, u'x'));
    }
    ASSERT_THAT(viewer.records, SizeIs(2));
    const std::string text = toUtf8(kTime) + "0123456789";
    std::string expected("\0\0\0\0\x30\x31\x54\x55\x03\0\0\0Mavelin36", 21);
    expected[0] = static_cast<char>(77 + text.size());
    expected.resize(12 + 64);
    EXPECT_EQ(viewer.records.front(), expected + text + '\0');
    EXPECT_EQ(viewer.records.back().size(), 1100u);
    EXPECT_EQ(testing::internal::GetCapturedStderr().substr(0, 11 + text.size() + 2),
              "Mavelin36: " + text + "\r\n");
}

}  // namespace
}  // namespace tovan::launcher
