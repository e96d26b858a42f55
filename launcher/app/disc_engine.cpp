/*
 * Brings up the launcher's disc engine and shuts it down again. The constructor creates it, hands
 * over the preferences that belong before the start, starts it, scans for drives and then sets the
 * rest. If creating, starting or scanning fails, fail() logs the code and throws, so a finished
 * object has a running engine. The internet settings can be applied again later.
 */
#include "launcher/app/disc_engine.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/app/start_failure.h"
#include "launcher/core/config/config.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

constexpr GUID kCancelAutoPlayId = "{694BBFB3-D32A-4F41-A0BE-479A07D69614}"_guid;
/// What Start() answers when the recording library refuses.
constexpr HRESULT kStartRefused = static_cast<HRESULT>(0xE0002005);

// For the log. It is empty when the engine lacks the second interface, does not tell its driver,
// or names one that is not in the table.
std::u16string_view driverName(const ComPtr<IEngineQv>& engine) {
    constexpr std::pair<QvDriverType, std::u16string_view> kNames[] = {
        {PDT_Unknown, u"Unknown"}, {PDT_QvHelp, u"QvHelp"}, {PDT_ASPI, u"ASPI"},
        {PDT_SPTI, u"SPTI"},       {PDT_IMAPI2, u"IMAPI2"},
    };
    const auto drivers = engine.query<Ostrel::IEngineQv2>();
    QvDriverType driver{};
    if (!drivers || FAILED(drivers->get_DriverType(&driver))) return {};
    for (const auto& [type, name] : kNames) {
        if (type == driver) return name;
    }
    return {};
}

}  // namespace

DiscEngine::DiscEngine(Config& config) {
    LogMessage(u"Creating Engine class");
    if (const HRESULT made = CoCreateInstance(Ostrel::kEngineQv, &engine_); FAILED(made)) {
        fail(made, config);
    }
    LogMessage(u"Engine class was created, now initalizing");
    prepare(config);
    if (const HRESULT started = engine_->Start(); FAILED(started)) fail(started, config);
    if (const HRESULT scanned = engine_->ScanForDrives(); FAILED(scanned)) fail(scanned, config);
    finish(config);
    LogMessage(u"Engine started with driver: %s.  Now loading plug-ins...", driverName(engine_));
}

DiscEngine::~DiscEngine() {
    // This runs just for objects whose constructor came to its end, so the engine is there.
    engine_->Shutdown();
}

ComPtr<IEngineQv> DiscEngine::get() const {
    // The caller shares the ownership, yet the engine is shut down with this object, whoever still
    // holds it.
    return engine_;
}

void DiscEngine::prepare(Config& config) {
    // The answers of the setters here and in finish() are not looked at, so a preference that the
    // engine refuses does not keep the launcher from starting.
    engine_->put_UserID(config.GetGNUsername());
    engine_->put_WorkingDirectory(GetAppDataFolder());
    const auto driver = static_cast<QvDriverType>(config.GetEngineDriver());
    const auto drivers = engine_.query<Ostrel::IEngineQv2>();
    // PDT_Unknown stands for no choice in the preferences; the engine then keeps its own.
    if (drivers && driver != PDT_Unknown) drivers->put_DriverType(driver);
    applyInternetSettings(config);
    engine_->EnableDualLayer(VARIANT_TRUE);
    engine_->put_DriveDescription(
        static_cast<DriveDescriptionType>(config.GetDriveDescriptionType()));
}

void DiscEngine::finish(const Config& config) {
    engine_->put_AppName(config.GetFullProductName());
    engine_->put_CancelAutoPlayID(kCancelAutoPlayId);
    engine_->put_EnableCancelAutoPlay(config.GetDisableAutorun());
    if (config.GetEnableOverburn()) engine_->put_OverburnCD(config.GetOverburnAmount());
}

void DiscEngine::applyInternetSettings(const Config& config) {
    engine_->EnableInternetLookup(config.GetEnableInternetLookup());
    // The exchange stores the new setting and yields the former one. From on to off, the engine is
    // still called once, to switch the proxy off; from off to off, it is not called at all.
    const bool usedProxy = std::exchange(usesProxy_, config.GetUseProxyServer());
    if (usesProxy_ || usedProxy) {
        engine_->EnableProxy(usesProxy_, config.GetProxyServer(), config.GetProxyPort());
    }
}

void DiscEngine::fail(HRESULT result, const Config& config) {
    LogMessage(u"The engine did not start (0x%08X)", result);
    // A constructor that throws gets no destructor call, so the shutdown has to happen here. The
    // pointer is null if the engine could not even be created.
    if (engine_) engine_->Shutdown();
    const int id = result == kStartRefused ? text::kEngineRefusedStart : text::kEngineFailed;
    const std::u16string product = config.GetFullProductName();
    throw StartFailure{FormatMessage(LoadResString(id), {product, product})};
}

}  // namespace tovan::launcher
