/*
 * Reads file paths out of the media-library server through its COM objects. A query opens a
 * connection on construction and closes it on destruction. Results are fetched by id: an item or
 * media object is looked up first, then asked for its columns, children, kind or path. A failed
 * call surfaces as an exception.
 */
#include "launcher/media_library/library_query.h"

#include "launcher/core/config/mru_config.h"
#include "launcher/foundation/paths.h"

namespace tovan::launcher {
namespace {

using namespace ternic;

// Turns a getter with an out parameter into a return value, deducing the value's type from the
// getter and throwing when the call fails.
template <class Object, class Value>
Value ask(Object& object, HRESULT (Object::*getter)(Value*)) {
    Value value{};
    CheckError((object.*getter)(&value));
    return value;
}

template <class Interface>
ComPtr<Interface> as(const ComPtr<IUnknown>& object) {
    if (auto found = object.query<Interface>()) return found;
    throw _com_error(E_NOINTERFACE);
}

std::vector<LONG> idsIn(const ComPtr<IUnknown>& enumerator) {
    const auto ids = as<IIds>(enumerator);
    std::vector<LONG> all;
    // The end shows either as a result other than S_OK or as kNoId, and both have to stop the
    // loop.
    for (LONG id = kNoId; ids->next(&id) == S_OK && id != kNoId;) all.push_back(id);
    return all;
}

template <class Element>
std::span<const Element> elementsOf(const VARIANT& column) {
    const SAFEARRAY* const array = column.get<SAFEARRAY>();
    // A column without an array counts as empty.
    return array ? array->elements<Element>() : std::span<const Element>();
}

std::u16string connectionText(IServer& server) {
    // The server's own text comes first and the locator's is appended, so "A" and "B" give "AB".
    const std::u16string own = ask(server, &IServer::getText).str();
    return own + ask(*makeLibraryObject<ILocator>(kLocatorClass), &ILocator::getText).str();
}

}  // namespace

LibraryQuery::LibraryQuery(IServer& server)
    : factory_(makeLibraryObject<IFactory>(kFactoryClass)), connection_(connectionText(server)) {
    ComPtr<IUnknown> opened;
    CheckError(factory_->open(connection_, &opened));
    query_ = opened.query<IQuery>();
    // A constructor that throws gets no destructor call, so the connection opened above is closed
    // here before throwing.
    if (query_) return;
    factory_->close(connection_);
    throw _com_error(E_NOINTERFACE);
}

ComPtr<IItem> LibraryQuery::item(LONG id) const {
    ComPtr<IUnknown> object;
    CheckError(query_->getItem(id, &object));
    return as<IItem>(object);
}

ComPtr<IMedia> LibraryQuery::media(LONG id) const {
    ComPtr<IUnknown> object;
    CheckError(query_->getMedia(id, &object));
    return as<IMedia>(object);
}

std::vector<std::u16string> LibraryQuery::audioPaths() const {
    constexpr LONG kListMode = 2;
    IItem::Columns columns;
    CheckError(item(kAllMedia)->list(u"2,9,22", kListMode, 0, &columns));
    if (columns[IItem::kFound].empty()) return {};

    const auto kinds = elementsOf<LONG>(columns[IItem::kKinds]);
    const auto paths = elementsOf<BSTR>(columns[IItem::kPaths]);
    std::vector<std::u16string> found;
    for (std::size_t i = 0; i < std::min(kinds.size(), paths.size()); ++i) {
        // The columns run parallel, index by index, and the shorter one sets the limit.
        if (kinds[i] != kUnlisted) found.push_back(StripFilePrefix(paths[i]));
    }
    return found;
}

std::optional<std::u16string> LibraryQuery::audioPath(LONG mediaId) const {
    const auto file = media(mediaId);
    const LONG kind = ask(*file, &IMedia::getKind);
    // Checked before the path is asked for, so other media end here with no value.
    if (kind != kAudio && kind != kOtherAudio) return std::nullopt;
    return StripFilePrefix(ask(*file, &IMedia::getPath));
}

std::vector<std::u16string> LibraryQuery::projectPaths() const {
    LONG root = kNoId;
    CheckError(query_->getRoot(kProjects, &root));
    std::vector<std::u16string> paths;
    // Goes two levels down: the categories below the projects' root, then the media in those whose
    // name passes as a project category. A project listed in two such categories would appear
    // twice.
    for (const LONG id : idsIn(ask(*item(root), &IItem::getItems))) {
        const auto category = item(id);
        if (!IsProjectCategoryName(ask(*category, &IItem::getName))) continue;
        for (const LONG project : idsIn(ask(*category, &IItem::getMedia))) {
            paths.push_back(ask(*media(project), &IMedia::getPath).str());
        }
    }
    return paths;
}

}  // namespace tovan::launcher
