#pragma once

#include <string_view>

/// Shows pages of the help and the tutorials, in the user's language if they have been translated.
/// Both are web pages, which stand in launcher/pages/.
namespace tovan::launcher {

/// A folder of pages in Config::GetSharedHelpFolder().
inline constexpr std::u16string_view kMainHelpFile = u"OZTHome.chm";

/// "OZTHome.chm", one of its pages ("OZTHome.chm::/HM_helpcenter.html") or a topic of another help
/// file ("Audio.chm::/kt_audio_play_music.html").
void ShowHelpTopic(std::u16string_view topic);
/// A page in Config::GetSharedTutorialFolder().
void ShowTutorial(std::u16string_view path);

}  // namespace tovan::launcher
