/*
 * Starts the bridge to the media-library server and, separately, offers the server's projects to
 * the recent-projects list. The two use separate queries, so the projects are handed over even
 * when the bridge fails to start. The bridge is published once it has started and is dropped
 * otherwise.
 */
#include "launcher/media_library/media_library.h"

#include "launcher/core/config/mru_config.h"
#include "launcher/foundation/log.h"
#include "launcher/media_library/media_manager.h"

namespace tovan::launcher {
namespace {

class ServerProjects final : public ProjectLibrary {
  public:
    explicit ServerProjects(ComPtr<ternic::IServer> server) : server_(std::move(server)) {}
    ~ServerProjects() override {
        // The query closes its connection through its destructor, which has to happen before the
        // server is told to shut down.
        query_.reset();
        server_->shutDown();
    }

    bool openQuery() override {
        // Failure leaves by exception from the query's constructor, so the return value is true
        // whenever there is one.
        query_.emplace(*server_);
        return true;
    }
    void closeQuery() override { query_.reset(); }
    // Needs openQuery() first, as the query is empty until then and after closeQuery().
    std::vector<std::u16string> projectPaths() override { return query_->projectPaths(); }

  private:
    const ComPtr<ternic::IServer> server_;
    std::optional<LibraryQuery> query_;
};

}  // namespace

MediaLibrary::MediaLibrary(std::u16string lcid, MRUConfig& recentProjects)
    : bridge_(std::make_unique<MediaManager>()) {
    LogMessage(u"Starting Ternic DB");
    const HRESULT started = bridge_->Start(std::move(lcid));
    if (ComPtr<ternic::IServer> server;
        SUCCEEDED(CoCreateInstance(ternic::kServerClass, &server))) {
        recentProjects.OpenMediaLibrary(std::make_unique<ServerProjects>(server));
    }
    if (SUCCEEDED(started)) {
        published_ = theMediaManager.set(*bridge_);
    } else {
        LogMessage(u"Failed to start Ternic DB");
        bridge_.reset();
    }
    LogMessage(u"Done starting Ternic BD");
}

MediaLibrary::~MediaLibrary() {
    // Lists that go meanwhile must still find the bridge to take their listeners back.
    if (bridge_) bridge_->Exit();
}

}  // namespace tovan::launcher
