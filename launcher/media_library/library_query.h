#pragma once

#include <optional>
#include <string>
#include <vector>

#include "outside/media_library/library_server.h"
#include "platform/com/activation.h"

namespace tovan::launcher {

/// One of the server's objects. Throws when there is none.
template <class Interface>
ComPtr<Interface> makeLibraryObject(const GUID& classId) {
    ComPtr<Interface> object;
    CheckError(CoCreateInstance(classId, &object));
    return object;
}

/// An open query of the media library, for one thread. What fails throws.
class LibraryQuery {
  public:
    explicit LibraryQuery(ternic::IServer& server);
    LibraryQuery(const LibraryQuery&) = delete;
    ~LibraryQuery() { factory_->close(connection_); }

    IUnknown* eventSource() const { return query_.get(); }

    std::vector<std::u16string> audioPaths() const;
    /// Nothing for other media.
    std::optional<std::u16string> audioPath(LONG mediaId) const;
    /// With their prefix.
    std::vector<std::u16string> projectPaths() const;

  private:
    ComPtr<ternic::IItem> item(LONG id) const;
    ComPtr<ternic::IMedia> media(LONG id) const;

    const ComPtr<ternic::IFactory> factory_;
    const std::u16string connection_;
    ComPtr<ternic::IQuery> query_;
};

}  // namespace tovan::launcher
