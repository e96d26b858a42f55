#include "plugins/audio/core/tracks/song_news.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/song_marks.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// What is still as the tags had it `before` follows them.
void follow(CdTexts& texts, const CdTexts& before, const CdTexts& now) {
    for (const auto block : {&CdTexts::western, &CdTexts::japanese}) {
        for (const auto field : {&CdText::title, &CdText::performer, &CdText::composer}) {
            std::u16string& text = texts.*block.*field;
            if (text == before.*block.*field) text = now.*block.*field;
        }
    }
}

/// What may not be read is there.
bool isGone(const std::u16string& path) {
    return !GetFileAttributes(path) && GetLastError() != ERROR_ACCESS_DENIED;
}

class SongLook {
  public:
    SongLook(bool readsTags, SongMarks& marks) : readsTags_(readsTags), marks_(marks) {}

    void lookAtFile(int row, Track track) {
        if (track.isMissing) {
            if (isPlayable(track)) note(news.back, row, std::move(track));
            return;
        }
        const auto stamp = stampOf(track.path);
        if (!stamp) {
            if (isGone(track.path)) news.gone.emplace(row, std::move(track));
        } else if (*stamp != track.file.stamp && isPlayable(track)) {
            // While another program is still writing it, it stays what it was.
            track.file.stamp = *stamp;
            note(news.changed, row, std::move(track));
        }
    }

    void lookAtFolder(int row, const Track& folder) {
        std::vector<Track::Content> back, gone, changed;
        std::ranges::copy_if(
            folder.missing, std::back_inserter(back),
            [](const Track::Content& file) { return file.isFolder || isReadable(file.source); });
        for (const Track::Content& file : folder.contents) {
            const auto stamp = stampOf(file.source);
            if (stamp == file.stamp) continue;
            if (stamp) {
                marks_.learn(file.source);
                changed.push_back(file);
                changed.back().stamp = *stamp;
            } else if (isGone(file.source)) {
                gone.push_back(file);
            }
        }
        const auto tell = [&](Compilation::Rows& rows, auto part, auto& files) {
            if (files.empty()) return;
            Track& told = rows[row] = {.path = folder.path, .isFolder = true, .name = folder.name};
            told.*part = std::move(files);
        };
        tell(news.back, &Track::missing, back);
        tell(news.gone, &Track::missing, gone);
        tell(news.changed, &Track::contents, changed);
    }

    SongNews news;

  private:
    bool isPlayable(Track& track) const {
        return readsTags_ ? SUCCEEDED(lookAtSong(codecs_, track)) && track.file.length > 0
                          : isReadable(track.path);
    }

    void note(Compilation::Rows& rows, int row, Track track) {
        marks_.learn(track.path);
        rows.emplace(row, std::move(track));
    }

    const bool readsTags_;
    SongMarks& marks_;
    const AudioCodecs codecs_;
};

}  // namespace

HRESULT lookAtSong(const AudioCodecs& codecs, Track& track) {
    const auto stamp = stampOf(track.path);
    AudioReader reader(codecs, track.path, AudioReader::For::information);
    if (!reader) {
        const DWORD error = GetLastError();
        const bool isOutOfReach = error == ERROR_FILE_NOT_FOUND || error == ERROR_PATH_NOT_FOUND ||
                                  error == ERROR_ACCESS_DENIED;
        return isOutOfReach ? task_error::missingAudioFile : task_error::noAudioFile;
    }
    const AudioTags tags = reader.tags();
    const SongFile before = track.file;
    // Many programs that cut or convert a song write no tags. It is still the same song.
    const CdText texts = CdText{tags.title, tags.artist, tags.composer}
                             .orElse(before.texts.shown(false))
                             .orElse({shownName(withExtension(track.path, u""))});
    const bool keepsAlbum = track.staged || tags.album.empty();
    track.file = {.stamp = stamp.value_or(FileStamp()),
                  .length = static_cast<LONG>(reader.cdFrames()),
                  .texts = inFittingBlock(texts),
                  .album = keepsAlbum && !before.album.empty() ? before.album : tags.album};
    const bool isNew = before.stamp == FileStamp();
    if (!isNew || track.texts == CdTexts()) follow(track.texts, before.texts, track.file.texts);
    return S_OK;
}

SongNews newsOf(const Compilation::Rows& rows, bool readsTags, SongMarks& marks) {
    SongLook look(readsTags, marks);
    for (const auto& [row, track] : rows) {
        plugin::lookAt(track.path);
        track.isFolder && !track.isMissing ? look.lookAtFolder(row, track)
                                           : look.lookAtFile(row, track);
    }
    return std::move(look.news);
}

}  // namespace tovan::brantor
