/*
 * Opens units through libburn, gives one thread at a time the turn to write, and turns libburn's
 * messages into a Failure. `registering` covers changes to the table of units, while `burning` is
 * held as long as a BurnTurn lives and also decides who may empty the message queue. During a
 * turn, poll() must be called to drain that queue and notice signals; fail() throws the trouble
 * kept so far. A signal caught meanwhile is sent again when the turn ends.
 */
#include "outside/recorder/drives/burn_library.h"

#include <libburn/libburn.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <optional>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"

namespace tovan::recorder {

using namespace burn;

namespace {

/// Guards libburn's table of units.
std::mutex registering;
std::recursive_timed_mutex burning;
std::atomic<int> caughtSignal = 0;

void startBurnLibrary() {
    static std::once_flag started;
    // If this throws, the flag stays unset and the next call tries again.
    std::call_once(started, [] {
        if (!burn_initialize()) throw Failure(Result::notPossible, "libburn does not start");
        // Only a message for debugging tells that a writing thread has ended.
        char queued[] = "DEBUG";
        char printed[] = "NEVER";
        char prefix[] = "";
        burn_msgs_set_severities(queued, printed, prefix);
        // Device::claim() keeps others off, when that is needed.
        burn_preset_device_open(0, 0, 0);
    });
}

struct Message {
    int code = 0;
    std::string text;
    bool isTrouble = false;
};

std::optional<Message> takeMessage() {
    char any[] = "ALL";
    char text[BURN_MSGS_MESSAGE_LEN];
    char severity[80];
    int code = 0;
    int error = 0;
    if (burn_msgs_obtain(any, &code, text, &error, severity) <= 0) return std::nullopt;
    trace("libburn", text);
    const std::string_view rank = severity;
    return Message{code, text, rank == "SORRY" || rank == "FAILURE" || rank == "FATAL"};
}

void forgetMessages() {
    while (takeMessage()) continue;
}

/// The operation code of the command that a message is about; 0 when it does not tell.
std::uint8_t commandIn(const std::string& text) {
    constexpr std::pair<const char*, std::uint8_t> kNamed[] = {{"SCSI error on write", 0x2A},
                                                               {"Failed to close", 0x5B}};
    for (const auto& [beginning, command] : kNamed)
        if (text.starts_with(beginning)) return command;
    std::uint8_t command = 0;
    std::sscanf(text.c_str(), "SCSI error condition on command %2hhx", &command);
    return command;
}

/// "SCSI error on write(16,16): [5 21 02] Illegal request. Invalid address for write."
std::optional<Sense> senseIn(const std::string& text) {
    Sense sense{commandIn(text)};
    // Without a bracket, find() gives npos, which min() turns into the end of the text, so the
    // scan fails. The example above gives key 5, asc 0x21 and ascq 0x02.
    const char* const codes = text.c_str() + std::min(text.find('['), text.size());
    if (std::sscanf(codes, "[%1hhx %2hhx %2hhx]", &sense.key, &sense.asc, &sense.ascq) != 3)
        return std::nullopt;
    return sense;
}

}  // namespace

Grab::Grab(std::string address) {
    startBurnLibrary();
    std::scoped_lock lock(registering);
    if (burn_drive_scan_and_grab(&info_, address.data(), 0) != 1)
        throw Failure(Result::notReady, "libburn cannot use " + address);
}

Grab::~Grab() {
    // Releasing needs the drive in info_, so it comes before the free.
    if (!abandoned_) burn_drive_release(drive(), 0);
    std::scoped_lock lock(registering);
    burn_drive_info_free(info_);
    // Messages are dropped only if no other thread has the turn, for they may belong to it.
    if (const std::unique_lock nobodyListens(burning, std::try_to_lock); nobodyListens)
        forgetMessages();
}

burn_drive* Grab::drive() const {
    return info_->drive;
}

BurnTurn::BurnTurn(Progress& progress) : progress_(progress), turn_(burning, std::defer_lock) {
    constexpr std::chrono::milliseconds kPollInterval(100);
    if (!turn_.try_lock_for(kPollInterval)) {
        progress.begin(Stage::waiting, 0);
        while (!turn_.try_lock_for(kPollInterval)) progress.throwIfCancelled();
        progress.begin(Stage::preparing, 0);
    }
    forgetMessages();
    struct sigaction holding {};
    holding.sa_handler = [](int signal) { caughtSignal = signal; };
    holding.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction before {};
        sigaction(signal, nullptr, &before);
        // A signal that is ignored or handled elsewhere is left alone. Within an outer turn that
        // goes for all it holds, so the inner one does not restore them.
        if (before.sa_handler == SIG_DFL && sigaction(signal, &holding, nullptr) == 0)
            heldSignals_.push_back(signal);
    }
}

BurnTurn::~BurnTurn() {
    for (const int signal : heldSignals_) std::signal(signal, SIG_DFL);
    // The default action is back by now, so this ends the process; in an inner turn it reaches the
    // handler again and waits for the outer one.
    if (const int signal = caughtSignal.exchange(0)) kill(getpid(), signal);
}

void BurnTurn::poll() {
    constexpr int kWriteThreadEnded = 0x00020178;
    if (caughtSignal) progress_.cancel();
    while (const auto message = takeMessage()) {
        writerEnded_ |= message->code == kWriteThreadEnded;
        if (message->isTrouble) note(message->text);
    }
}

/// The first trouble is the cause and the rest follows from it; what the unit said comes first.
void BurnTurn::note(const std::string& message) {
    // Sense codes are final, but a text without them gives way to the first message that has some.
    if (sense_ != Sense()) return;
    const std::optional<Sense> sense = senseIn(message);
    if (sense || trouble_.empty()) trouble_ = message;
    sense_ = sense.value_or(Sense());
}

void BurnTurn::fail(Result result) {
    // What is still queued may hold the cause.
    poll();
    throw Failure(result, trouble_, sense_);
}

}  // namespace tovan::recorder
