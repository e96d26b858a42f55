/*
 * Finds the title and performer of a disc or track from three sources in turn: its CD text, what
 * the engine otherwise knows, and its Japanese CD text.
 */
#include "plugins/copy/common/titles.h"

namespace tovan::caddeck {
namespace {

template <class Object, class Known>
Titles firstTitles(Object& object, const Known& known) {
    BSTR title, performer, composer;
    object.GetCDText(&title, &performer, &composer);
    Titles titles{title.str(), performer.str()};
    const auto fallBackOn = [&](Titles other) {
        // The title alone decides. Once there is one, later sources add nothing, not even a
        // missing performer.
        if (!titles.title.empty()) return;
        titles.title = std::move(other.title);
        // A performer found earlier survives a source that has only a title.
        if (!other.performer.empty()) titles.performer = std::move(other.performer);
    };
    fallBackOn(known);
    object.GetCDTextJPN(&title, &performer, &composer);
    fallBackOn({title.str(), performer.str()});
    return titles;
}

}  // namespace

Titles titlesOf(const Disc& disc) {
    if (!disc) return {};
    return firstTitles(*disc, Titles{valueOf(disc, &Ostrel::IDiscQv::get_WMPTitle).str()});
}

// The track must not be null, as it is dereferenced at once.
Titles titlesOf(const ComPtr<Ostrel::ITrackQv>& track) {
    return firstTitles(*track, Titles{valueOf(track, &Ostrel::ITrackQv::get_title).str(),
                                      valueOf(track, &Ostrel::ITrackQv::get_artist).str()});
}

}  // namespace tovan::caddeck
