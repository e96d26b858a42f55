/*
 * Fixes at compile time what a client and the disc engine must agree on to talk over COM: the
 * layout of each interface, its id and the ids of the classes. The struct has no state and is
 * never needed as an object; it is the Engine argument of the member groups, which look up the
 * library and each other's interfaces in it. A client creates an object by a k… class id, holds it
 * through an I… interface and reaches later versions by their interface ids. The ids follow the
 * struct because they are specializations for types named inside it.
 */
#pragma once

#include "engine/interfaces/audio_interfaces.h"
#include "engine/interfaces/copy_interfaces.h"
#include "engine/interfaces/data_interfaces.h"
#include "engine/interfaces/disc_interfaces.h"
#include "engine/interfaces/engine_interfaces.h"
#include "engine/interfaces/file_interfaces.h"
#include "engine/interfaces/task_interfaces.h"

namespace tovan {

/// The disc engine "Ostrel.dll", as the launcher and most plug-ins use it:
///
///     ComPtr<Ostrel::IEngineQv> engine;
///     CheckError(CoCreateInstance(Ostrel::kEngineQv, &engine));
struct Ostrel {
    // The first group of an interface hands this to members() as Engine::library, as
    // FileInfoMembers and FileContainerMembers do, and later groups take it over through
    // membersOf<Base>. It must be static and constexpr, since the tables are constant expressions
    // and have no Ostrel object to ask.
    static constexpr TypeLibrary library{"{FAFACAE2-2AC8-4547-8124-17F30F370660}"_guid,
                                         u"Ostrel 1.0 Type Library"};

    // The engine and its drives, discs and tracks
    using IEngineQv = EngineSettings<EngineShutdown<EngineMediaSizes<EngineMembers<Ostrel>>>>;
    using IEngineQv2 = EngineDriver<IEngineQv>;
    using IEngineQv3 = EngineLookup<IEngineQv2>;
    using IEngineQvEvents = EngineEvents<Ostrel>;
    using IMatchedDiscs = MatchedDiscs<Ostrel>;
    using ISubmitDiscQv = SubmittedDisc<Ostrel>;
    using IDriveQv = DriveDescription<DriveSpeeds<DriveMembers<Ostrel>>>;
    using IDriveQv2 = BluRayRecorder<IDriveQv>;
    using IDriveQv3 = MediaTester<IDriveQv2>;
    using IDriveQv4 = HdDvdRecorder<IDriveQv3>;
    using IDiscQv = DiscTitles<DiscDescription<DiscWriting<DiscMembers<Ostrel>>>>;
    using IDiscQv2 = BluRayKinds<BluRayDisc<IDiscQv>>;
    using IDiscQv3 = DiscManufacturer<IDiscQv2>;
    using IDiscQv6 = HdDvdDisc<IDiscQv3>;
    using ITrackQv = TrackTitles<TrackMembers<Ostrel>>;

    // Files
    using IFileInfoQv = FileInfoMembers<Ostrel>;
    using IFileContainerQv = FileContainerMembers<Ostrel>;
    using IFileContainerQvEvents = FileContainerEvents<Ostrel>;

    // What all tasks have
    using IDiscTaskQv = DiscTaskMembers<Ostrel>;
    using IDiscTaskQv2 = BluRayVerify<IDiscTaskQv>;
    using IDiscTaskQvEvents = DiscTaskEvents<Ostrel>;
    using IDiscTaskQvEvents2 = DiscTaskEvents2<Ostrel>;
    using ITaskProgressQv = ProgressDetails<ProgressMembers<Ostrel>>;
    using ITaskErrorQv = ErrorMembers<Ostrel>;
    using IRecordDiscTaskQv = RecordSettings<Ostrel>;
    using IRecordDiscTaskQv2 = BluRayFastWrite<BluRaySpeed<IRecordDiscTaskQv>>;
    using IRecordDiscTaskQv3 = HdDvdSpeed<IRecordDiscTaskQv2>;

    // Tasks
    using IDiscToolTaskQv = DiscToolMembers<Ostrel>;
    using IDiscToolTaskQv2 = MediaTest<IDiscToolTaskQv>;
    using IInsertMediaTaskQv = InsertMediaMembers<Ostrel>;
    using IRecordImageTaskQv = ImageFormats<VerifiableCopy<RecordImageMembers<Ostrel>>>;
    using IRecordImageTaskQv2 = BluRayCopyRule<IRecordImageTaskQv>;
    using IRecordImageTaskQv3 = BluRayVerify<IRecordImageTaskQv2>;
    using ICreateImageTaskQv = CreateImageMembers<Ostrel>;
    using IDirectDiscCopyTaskQv = VerifiableCopy<DiscCopyMembers<Ostrel>>;
    using IDirectDiscCopyTaskQv2 = BluRayCopyRule<IDirectDiscCopyTaskQv>;
    using IDirectDiscCopyTaskQv3 = BluRayVerify<IDirectDiscCopyTaskQv2>;
    using IDirectDiscCopyTaskQvEvents = DiscCopyEvents<Ostrel>;
    using IMorvidDiscCopyTask = RawCopyMembers<Ostrel>;
    using IAudioTaskQv = AudioTrackChecks<AudioTaskMembers<Ostrel>>;
    using IAudioTaskQv2 = AudioFormats<IAudioTaskQv>;
    using IAudioTaskQv3 = AudioTagReader<IAudioTaskQv2>;
    using IAudioTaskQvEvents = AudioTaskEvents<Ostrel>;
    using IExtractTrackTaskQv = ExtractTrackMembers<Ostrel>;
    using IExtractTrackTaskQv2 = Encoders<IExtractTrackTaskQv>;
    using IExtractTrackTaskQvEvents = ExtractTrackEvents<Ostrel>;
    using IDataDiscTaskQv = DataDiscMembers<Ostrel>;
    using IDataDiscTaskQvEvents = DataDiscEvents<Ostrel>;
    using IPlaylistTaskQv = PlaylistRoom<PlaylistMembers<Ostrel>>;
    using IPlaylistTaskQv2 = PlaylistBluRaySwapped<IPlaylistTaskQv>;
    using IPlaylistTaskQv3 = PlaylistHdDvd<IPlaylistTaskQv2>;
    using IPlaylistTaskQvEvents = PlaylistEvents<Ostrel>;
    using IZelDataTask = PacketDataMembers<Ostrel>;

    // The newest interface of each class; its objects answer to all older versions as well.
    using EngineQv = IEngineQv3;
    using DriveQv = IDriveQv4;
    using DiscQv = IDiscQv6;
    using TrackQv = ITrackQv;
    using FileInfoQv = IFileInfoQv;
    using FileContainerQv = IFileContainerQv;
    using TaskProgressQv = ITaskProgressQv;
    using TaskErrorQv = ITaskErrorQv;
    using DiscTaskQv = IDiscTaskQv2;
    using RecordDiscTaskQv = IRecordDiscTaskQv3;
    using DiscToolTaskQv = IDiscToolTaskQv2;
    using InsertMediaTaskQv = IInsertMediaTaskQv;
    using RecordImageTaskQv = IRecordImageTaskQv3;
    using CreateImageTaskQv = ICreateImageTaskQv;
    using DirectDiscCopyTaskQv = IDirectDiscCopyTaskQv3;
    using MorvidDiscCopyTask = IMorvidDiscCopyTask;
    using AudioTaskQv = IAudioTaskQv3;
    using ExtractTrackTaskQv = IExtractTrackTaskQv2;
    using DataDiscTaskQv = IDataDiscTaskQv;
    using PlaylistTaskQv = IPlaylistTaskQv3;
    using ZelDataTask = IZelDataTask;

    // The classes.
    static constexpr GUID kEngineQv = "{45BB636B-B7BF-45EA-9957-7CD23D24F80D}"_guid;
    // A class id says which object to create, while idOf says through which interface to see it,
    // so the two are not interchangeable. The ids from here on keep the order of the aliases
    // above: kDriveQv belongs to DriveQv, which is IDriveQv4 at present. A new interface version
    // moves the alias and gets an idOf of its own, but the class id stays, or clients already
    // built could not find the class.
    static constexpr GUID kDriveQv = "{026E2007-F60A-4796-A624-DDA5BF06562D}"_guid;
    static constexpr GUID kDiscQv = "{CA52F3E0-3A1E-4BA6-8E9C-28B2721DF7D1}"_guid;
    static constexpr GUID kTrackQv = "{C9B19248-4379-4B57-953D-869E14EE739B}"_guid;
    static constexpr GUID kFileInfoQv = "{84A09E7C-F07A-4697-AA58-582C882E47D0}"_guid;
    static constexpr GUID kFileContainerQv = "{D35ACD3A-BA90-48CD-A3C5-AF473D2D0D91}"_guid;
    static constexpr GUID kTaskProgressQv = "{2CC69B43-4636-4791-98D2-0972EF39CFF7}"_guid;
    static constexpr GUID kTaskErrorQv = "{E26FA493-F5F5-400B-8404-9AC20D0A1574}"_guid;
    static constexpr GUID kDiscTaskQv = "{6F558335-4712-4843-8420-6E7092CF9F4E}"_guid;
    static constexpr GUID kRecordDiscTaskQv = "{BE6A6A55-9FDA-4E60-A165-A30BA83DD611}"_guid;
    static constexpr GUID kDiscToolTaskQv = "{FE2C3CBC-C79D-4C14-943C-19BC87FB955B}"_guid;
    static constexpr GUID kInsertMediaTaskQv = "{A9793277-339A-4AB5-9A64-26F5B3DB2364}"_guid;
    static constexpr GUID kRecordImageTaskQv = "{3D0ADAC5-5B21-4DBD-826D-8364C2CF7C51}"_guid;
    static constexpr GUID kCreateImageTaskQv = "{F6CE04F5-05B2-4555-9EEA-C584B865EB20}"_guid;
    static constexpr GUID kDirectDiscCopyTaskQv = "{588FD8FC-FE19-43BD-ACBC-01D9B1FEE0A4}"_guid;
    static constexpr GUID kMorvidDiscCopyTask = "{6FA5E070-75F2-4430-8FF3-B45BA0C7E67B}"_guid;
    static constexpr GUID kAudioTaskQv = "{4F6FD205-6668-433E-8733-20615B546499}"_guid;
    static constexpr GUID kExtractTrackTaskQv = "{CD76A873-E8D5-4FC3-B55A-72679E7AFB8D}"_guid;
    static constexpr GUID kDataDiscTaskQv = "{35E840EF-3249-4B47-937B-7955E4A0491D}"_guid;
    static constexpr GUID kPlaylistTaskQv = "{4427ADC7-D089-4FA2-AEE6-50DD8FE8745E}"_guid;
    static constexpr GUID kZelDataTask = "{1B0BECD1-F0D0-404C-8D2B-46D24DA6AF96}"_guid;

    // What differs between the engines in the masks of media.
    static constexpr NeedMediaType NMT_BDR{0x200000};
    // One bit of its own, next to NMT_BDR: 0x200000 and 0x400000 together make 0x600000, from
    // which either can be told again.
    static constexpr NeedMediaType NMT_BDRE{0x400000};
    // Also a separate bit, not the sum of the two before: 0x600000 & 0x800000 is 0. A test for
    // this one therefore does not find a mask that has only NMT_BDR or NMT_BDRE. The five
    // constants here fill the bits 0x100000 to 0x1000000 without overlap, and a further one must
    // not reuse any of them.
    static constexpr NeedMediaType NMT_BD{0x800000};
    /// Whoever asks for the disc only asks whether it may be erased; the task does it.
    static constexpr NeedMediaType NMT_ONLYPROMPTERASE{0x100000};
    /// Where the disc has to be erased, a quick erase will not do.
    static constexpr NeedMediaType NMT_FULLERASENEEDED{0x1000000};
};

// The id hangs on the type, not on the alias: IEngineQv stands for four nested groups, and only
// the whole nest has an id. Adding, removing or reordering a group makes another type with another
// table of virtual functions, so an interface that is in use must keep both its nest and its id. A
// specialization must also be declared before anything uses idOf for that type, which is why these
// stand in the header right after the struct.
template <>
inline constexpr GUID idOf<Ostrel::IEngineQv> = "{8403427C-504C-48E4-8572-5DDA62A6BE29}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IEngineQv2> = "{24318F18-DF3E-4258-8756-E9BA5AE6252C}"_guid;
// EngineQv is an alias for this very type, so idOf<Ostrel::EngineQv> gives this id too. A second
// specialization for such an alias would be a redefinition.
template <>
inline constexpr GUID idOf<Ostrel::IEngineQv3> = "{35A533F8-432C-4F19-961B-21AEE1F574A5}"_guid;
// Events go the other way: the engine calls them and the client implements them. They have an id
// of their own because they are no version of IEngineQv.
template <>
inline constexpr GUID idOf<Ostrel::IEngineQvEvents> = "{621F5422-5E23-4719-BECC-3F268139E101}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IMatchedDiscs> = "{FFEE607C-BE48-41C0-99FC-1EDDDF157400}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::ISubmitDiscQv> = "{F46ADA23-1786-488E-98CA-50B0A3B4D434}"_guid;
// The first version is enough for findDrive and discIn, which take and return the oldest
// interfaces. Who needs a member of a later group has to ask the object for IDriveQv2, 3 or 4 by
// id; casting the pointer would skip the question whether the object has it.
template <>
inline constexpr GUID idOf<Ostrel::IDriveQv> = "{FF294737-69F8-4882-B155-C2A59A036AAB}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDriveQv2> = "{FC5B4E1E-8A4A-41AF-A08A-972798DCD773}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDriveQv3> = "{4AA4D928-E109-44A5-926B-9905A427537B}"_guid;
// Four versions deep: HdDvdRecorder over MediaTester over BluRayRecorder over IDriveQv. Each layer
// only appends virtual functions, so the slots of the older versions stay where they were. New
// members belong in a new layer on top, never in one of these.
template <>
inline constexpr GUID idOf<Ostrel::IDriveQv4> = "{03BF781A-161E-4080-820B-73D14819359D}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscQv> = "{DD7035F2-F742-4274-BC5B-2CACAE3C1B3A}"_guid;
// One version may bring several groups: BluRayDisc and BluRayKinds came in together. The type
// between them, BluRayDisc<IDiscQv>, has no id here and cannot be asked for.
template <>
inline constexpr GUID idOf<Ostrel::IDiscQv2> = "{9D1F6BAC-CE81-4A3A-9B50-280670C09BD4}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscQv3> = "{0368C3F1-7774-43AA-BA84-96E0BB24CEAC}"_guid;
// Built directly on IDiscQv3. The number is part of the name and does not count the layers, so
// nothing may derive a version from it.
template <>
inline constexpr GUID idOf<Ostrel::IDiscQv6> = "{3B9FF2CA-FBC4-4E57-A82D-B758556FE50D}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::ITrackQv> = "{E8CFC469-1C95-4F0D-BC4E-326C795C2AD8}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IFileInfoQv> = "{550784B5-202E-4632-9818-147AF826C462}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IFileContainerQv> =
    "{8402120E-27CE-46ED-93E5-15069ABD67D3}"_guid;
// Its OnReplace expects an answer through the LONG pointer, so the client's handler decides what
// becomes of a name that exists.
template <>
inline constexpr GUID idOf<Ostrel::IFileContainerQvEvents> =
    "{5927370E-AD37-4C0C-AEFB-8C96098909A0}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscTaskQv> = "{4F62521C-AB71-460B-92A4-056B224BA0B0}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscTaskQv2> = "{79F8E88C-36F2-4177-B9F0-61F3A60AA7C1}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscTaskQvEvents> =
    "{26A792EC-337D-4DE7-B3EB-C6CD66B62615}"_guid;
// Takes the engine as its argument, not the older event interface, so it is listed as a separate
// interface with its own id.
template <>
inline constexpr GUID idOf<Ostrel::IDiscTaskQvEvents2> =
    "{99F6508A-EFA6-46EF-A2A9-B876BBEE22C3}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::ITaskProgressQv> = "{70DC404B-B3DA-4BAA-B502-FF189227ECE7}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::ITaskErrorQv> = "{73287489-136C-42D0-953B-E0240930E61E}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IRecordDiscTaskQv> =
    "{8FFC0878-2D11-4B74-A42B-0810AC0B7556}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IRecordDiscTaskQv2> =
    "{F6C76AE9-8DF2-4BE7-A346-B8472DF84194}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IRecordDiscTaskQv3> =
    "{DF32AACF-BD31-4B03-9F5F-FCF33579425C}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscToolTaskQv> = "{67A6993A-C7F6-4B49-B098-CD6DD2FF9600}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDiscToolTaskQv2> =
    "{F408D289-FD26-426A-830F-1ED9198F9A56}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IInsertMediaTaskQv> =
    "{A7487418-F142-488F-A85D-FE039D3195E0}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IRecordImageTaskQv> =
    "{6514E8B2-676F-4F86-AF3F-6E66A43425C6}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IRecordImageTaskQv2> =
    "{D8C9FF01-E7B8-4994-823C-83C93C1CBBB8}"_guid;
// RecordImageTaskQv points here, and IImageMediumQv is built on that alias with the member numbers
// 31 to 33. Moving the alias to a newer version would change the layout of IImageMediumQv under
// its unchanged id, and members of the new layer could collide with those numbers.
template <>
inline constexpr GUID idOf<Ostrel::IRecordImageTaskQv3> =
    "{693BF74E-2A02-47D0-B63A-474A2EF31BAF}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::ICreateImageTaskQv> =
    "{8777E50F-EC13-4367-923C-B88A48D3D253}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDirectDiscCopyTaskQv> =
    "{8DFFD294-7B7A-4972-8905-0D0BDF0AAB05}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDirectDiscCopyTaskQv2> =
    "{CD28D963-DD06-4AF3-AD13-FA35EB534ED4}"_guid;
// BluRayVerify is also the top group of IDiscTaskQv2 and IRecordImageTaskQv3. With another base it
// is another type each time, so the three need three ids, and a pointer to one is no pointer to
// another.
template <>
inline constexpr GUID idOf<Ostrel::IDirectDiscCopyTaskQv3> =
    "{075E739F-FD11-4839-AA96-8FAE7CF4BC5F}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDirectDiscCopyTaskQvEvents> =
    "{07484E78-545C-4BF4-A9BB-1914BF7A6C2A}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IMorvidDiscCopyTask> =
    "{E56B0885-A4A9-4B83-82E4-5342D8EE3541}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IAudioTaskQv> = "{5353AA18-E3E8-41A1-8BE5-634FAC6E2857}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IAudioTaskQv2> = "{7475841C-F78C-4ABC-8E03-0A2E20869C53}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IAudioTaskQv3> = "{3AC92427-26A6-46FF-85CB-0E4B0B53E405}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IAudioTaskQvEvents> =
    "{1CD5D640-F1A3-449C-9FCE-FE2BD61D7CEB}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IExtractTrackTaskQv> =
    "{D0D42AAF-CEB0-4971-9C0C-9717F37DA628}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IExtractTrackTaskQv2> =
    "{AFD08269-769E-495C-A044-9027DB50EEC4}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IExtractTrackTaskQvEvents> =
    "{655205DF-BC46-4624-BB4B-32EC91A78CB6}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDataDiscTaskQv> = "{14C65299-27C3-4996-BBD7-6D3CC44BD58E}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IDataDiscTaskQvEvents> =
    "{EE3E6544-FCE3-45F7-BEEB-AA1FEF0B5F30}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IPlaylistTaskQv> = "{34F9BBE5-87B3-4349-AC4D-1ADB2BDADD73}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IPlaylistTaskQv2> =
    "{DBFDD1C6-BE81-4ED4-9DAA-7501BBF7AF06}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IPlaylistTaskQv3> =
    "{76EEF381-FA3F-4610-8495-660C0AFD5536}"_guid;
template <>
inline constexpr GUID idOf<Ostrel::IPlaylistTaskQvEvents> =
    "{F00515FB-96C8-4322-AC77-DA51A0C50081}"_guid;
// Has a single version, so the alias ZelDataTask names the same type and shares this id.
template <>
inline constexpr GUID idOf<Ostrel::IZelDataTask> = "{A6133AF2-B858-4F3C-92DD-CA8F6E007AF1}"_guid;

}  // namespace tovan
