/*
 * Turns a disc and the forms of its tracks into lines of text and back. The visit functions pair
 * each name with its field, and describe and readDescription hand them a lambda that writes or
 * reads, so both directions share one list. Order counts: lines before the first "track" belong to
 * the disc, later ones to the latest track. Empty and zero values are not written. What has been
 * read must pass possible() before a caller gets it.
 */
#include "outside/recorder/images/disc_text.h"

#include <charconv>

#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

/// Writes a value as the rest of a line, or reads it from there.
template <class Value>
std::string toLine(const Value& value) {
    if constexpr (std::is_same_v<Value, std::u16string>) {
        std::string text;
        // A line end inside a text would end its line too early, so it becomes a blank and does
        // not come back on reading.
        for (const char c : toUtf8(value)) text += c == '\n' || c == '\r' ? ' ' : c;
        return text;
    } else if constexpr (std::is_same_v<Value, std::string>) {
        return value;
    } else if constexpr (std::is_same_v<Value, std::vector<std::uint32_t>>) {
        std::string text;
        for (const std::uint32_t each : value) text += (text.empty() ? "" : " ") + toLine(each);
        return text;
    } else {
        // Serves numbers, flags and enums alike: true becomes "1".
        return std::to_string(static_cast<long long>(value));
    }
}

template <class Value>
bool fromLine(std::string_view line, Value& value) {
    if constexpr (std::is_same_v<Value, std::u16string>) {
        value = fromUtf8(line);
    } else if constexpr (std::is_same_v<Value, std::string>) {
        value = line;
    } else if constexpr (std::is_same_v<Value, std::vector<std::uint32_t>>) {
        while (!line.empty()) {
            const std::string_view word = line.substr(0, line.find(' '));
            // Takes the blank along with the word, or just the word when it is the last: "150 300"
            // leaves "300", then nothing.
            line.remove_prefix(std::min(line.size(), word.size() + 1));
            if (!fromLine(word, value.emplace_back())) return false;
        }
    } else {
        std::uint32_t number = 0;
        const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
        // The whole value has to be a decimal number that fits 32 bits. "", "12x" and "-1" all
        // fail.
        if (error != std::errc() || end != line.data() + line.size()) return false;
        // The cast takes any number, even for an enum; possible() looks at the medium and the
        // state afterwards.
        value = static_cast<Value>(number);
    }
    return true;
}

void visitText(auto&& visit, const std::string& prefix, auto& text) {
    visit(prefix + "title", text.title);
    visit(prefix + "performer", text.performer);
    visit(prefix + "composer", text.composer);
}

/// All that is said of a disc, by name: the one list for writing and reading.
void visitDisc(auto&& visit, auto& disc) {
    // These names are the stored format. After a change to one, existing lines with the old name
    // would be passed over as unknown, without an error.
    visit("medium", disc.medium);
    visit("layers", disc.layers);
    visit("medium-unknown", disc.mediumUnknown);
    visit("overwritable", disc.overwritable);
    visit("state", disc.state);
    visit("damaged", disc.damaged);
    visit("capacity", disc.capacity);
    visit("free", disc.free);
    visit("next-writable", disc.nextWritable);
    visit("upc", disc.upc);
    visit("manufacturer", disc.manufacturer);
    visitText(visit, "", disc.text);
    visitText(visit, "japanese-", disc.japanese);
    visit("iso", disc.files.iso);
    visit("joliet", disc.files.joliet);
    visit("udf", disc.files.udf);
    visit("video", disc.files.video);
    visit("label", disc.files.label);
}

void visitTrack(auto&& visit, auto& track) {
    visit("session", track.session);
    visit("audio", track.audio);
    visit("start", track.start);
    visit("length", track.length);
    visit("pregap", track.pregap);
    visit("pre-emphasis", track.preEmphasis);
    visit("copy-permitted", track.copyPermitted);
    visit("isrc", track.isrc);
    visitText(visit, "", track.text);
    visitText(visit, "japanese-", track.japanese);
}

void visitForm(auto&& visit, auto& form) {
    visit("mode-2", form.mode2);
    visit("indexes", form.indexes);
}

bool possible(const Disc& disc) {
    // In 64 bits, since a start and a length near the top of 32 bits would wrap around and seem to
    // fit.
    std::uint64_t end = 0;
    int session = 1;
    for (const Track& track : disc.tracks) {
        // Tracks may not overlap, pregap included: behind a track that ends at 300, one with a
        // pregap of 150 starts at 450 or later. Sessions may not go back.
        if (track.start < end + track.pregap || track.session < session || track.length == 0)
            return false;
        end = std::uint64_t{track.start} + track.length;
        session = track.session;
    }
    return end <= UINT32_MAX && traits(disc.medium).medium != Medium::none &&
           disc.state <= DiscState::closed && disc.tracks.size() <= 9999;
}

}  // namespace

std::string describe(const Disc& disc, std::span<const TrackForm> forms) {
    std::string text;
    const auto write = [&](const std::string& name, const auto& value) {
        // Compares with the empty value of the type, not with the default of the field, so a field
        // with another default would not get its zero back.
        if (value != std::decay_t<decltype(value)>{}) text += name + " " + toLine(value) + "\n";
    };
    visitDisc(write, disc);
    for (std::size_t i = 0; i < disc.tracks.size(); ++i) {
        text += "track\n";
        visitTrack(write, disc.tracks[i]);
        // There may be fewer forms than tracks; the others are written without one.
        if (i < forms.size()) visitForm(write, forms[i]);
    }
    return text;
}

std::optional<Disc> readDescription(std::string_view text, std::vector<TrackForm>* forms) {
    Disc disc;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        const std::string_view name = line.substr(0, line.find(' '));
        // A name without a blank behind it has an empty value, which texts accept and numbers do
        // not.
        const std::string_view value = line.substr(std::min(line.size(), name.size() + 1));
        if (name == "track") {
            disc.tracks.emplace_back();
            // Keeps the last form in step with the last track. `forms` is filled while reading, so
            // it may hold entries even when nothing is returned.
            if (forms) forms->emplace_back();
            continue;
        }
        bool readable = true;
        const auto read = [&](const std::string& known, auto& into) {
            // Called for each name in the list, but only the one that matches is read. Without a
            // match the line counts as readable.
            if (known == name) readable = readable && fromLine(value, into);
        };
        if (disc.tracks.empty())
            visitDisc(read, disc);
        else
            visitTrack(read, disc.tracks.back());
        // The line has been offered to visitTrack as well, so the names in the two lists have to
        // differ.
        if (forms && !disc.tracks.empty()) visitForm(read, forms->back());
        if (!readable) return std::nullopt;
    }
    if (!possible(disc)) return std::nullopt;
    return disc;
}

}  // namespace tovan::recorder
