#pragma once

#include <string>
#include <string_view>
#include <vector>

/// The kinds of files that the audio tasks take, as masks with one bit for each extension.
namespace tovan::brantor {

using TypeMask = unsigned;

namespace file_type {
inline constexpr TypeMask kWav = 0x0001;
inline constexpr TypeMask kMp3 = 0x0002;
inline constexpr TypeMask kWma = 0x0004;
inline constexpr TypeMask kMpga = 0x0008;
inline constexpr TypeMask kM4a = 0x0010;
inline constexpr TypeMask kAsx = 0x0020;
inline constexpr TypeMask kM3u = 0x0040;
inline constexpr TypeMask kWpl = 0x0080;
inline constexpr TypeMask kCda = 0x0100;
inline constexpr TypeMask kAc3 = 0x0200;
inline constexpr TypeMask kFlac = 0x0400;
inline constexpr TypeMask kMp4 = 0x0800;
inline constexpr TypeMask kOgg = 0x1000;
inline constexpr TypeMask kAac = 0x2000;

inline constexpr TypeMask kAll = 0x3FFF;
inline constexpr TypeMask kPlaylists = kAsx | kM3u | kWpl;
inline constexpr TypeMask kMpeg4 = kM4a | kMp4;
/// Files that hold sound themselves.
inline constexpr TypeMask kSound = kAll & ~kPlaylists & ~kCda;
}  // namespace file_type

/// By its extension; 0 for any other.
TypeMask typeOf(std::u16string_view path);
/// In lower case, without their dots.
std::vector<std::u16string_view> extensionsOf(TypeMask types);
/// "mp3, wav"
std::u16string BuildTypeList(TypeMask types);
/// "(*.mp3; *.wav)|*.mp3;*.wav|"
std::u16string BuildFileFilter(TypeMask types);

/// Whether it is sound of one of the accepted types. A track of a CD is no file.
bool IsSupportedAudioFile(std::u16string_view path, TypeMask accepted);
/// "D:\Track05.cda" stands for a track of the audio CD in that drive.
bool IsCDTrackFile(std::u16string_view path);
/// From 1; 0 when the name has none.
int GetCDTrackNumber(std::u16string_view path);

}  // namespace tovan::brantor
