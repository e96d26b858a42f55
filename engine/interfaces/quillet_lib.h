/*
 * Ties interface templates, which take an engine as their parameter, to one engine, whose tag is
 * the struct itself, and gives the results their COM identities. Inside the struct, the first
 * version of an interface is a template applied to the tag, and most later ones are a template
 * applied to the version before. A second set of aliases names the newest version for each class,
 * and the class identifiers follow. Behind the struct, specializations of idOf give the interface
 * types their own identifiers. Nothing runs here: these are types and constants, settled by the
 * compiler.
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

/// The disc engine "Quillet.dll", as the archive plug-in uses it: the same engine as Ostrel, with
/// an identity and versions of its own, so that both can be used side by side.
struct Quillet {
    // Identifies the type library as a whole, apart from the classes and interfaces below. Quillet
    // is still incomplete here and in the aliases that follow. That suffices, since naming a
    // template with Quillet as its argument does not instantiate it. A constant in this struct
    // that needed the members of such an interface would instantiate it too early.
    static constexpr TypeLibrary library{"{26F55AA0-AA80-42EF-8D61-6E6461B4061F}"_guid,
                                         u"Quillet 1.0 Type Library"};

    // The engine and its drives, discs and tracks
    using IEngineQv = EngineMembers<Quillet>;
    using IEngineQv2 = EngineMediaSizes<IEngineQv>;
    using IEngineQv3 = EngineShutdown<IEngineQv2>;
    using IEngineQvEvents = EngineEvents<Quillet>;
    using IDriveQv = DriveMembers<Quillet>;
    using IDriveQv2 = DriveSpeeds<IDriveQv>;
    using IDriveQv3 = DriveDescription<IDriveQv2>;
    using IDriveQv4 = BluRayRecorder<IDriveQv3>;
    using IDriveQv5 = OpenTwoLayerRecorder<IDriveQv4>;
    using IDriveQv6 = HdDvdRecorder<IDriveQv5>;
    using IDiscQv = DiscMembers<Quillet>;
    using IDiscQv2 = DiscWriting<IDiscQv>;
    using IDiscQv3 = DiscDescription<IDiscQv2>;
    using IDiscQv4 = BluRayDisc<IDiscQv3>;
    using IDiscQv5 = HdDvdDisc<IDiscQv4>;
    using ITrackQv = TrackMembers<Quillet>;

    // Files
    using IFileInfoQv = FileInfoMembers<Quillet>;
    using IFileContainerQv = FileContainerMembers<Quillet>;
    using IFileContainerQvEvents = FileContainerEvents<Quillet>;

    // What all tasks have
    using IDiscTaskQv = DiscTaskMembers<Quillet>;
    using IDiscTaskQvEvents = DiscTaskEvents<Quillet>;
    using IDiscTaskQvEvents2 = DiscTaskEvents2<Quillet>;
    using ITaskProgressQv = ProgressMembers<Quillet>;
    using ITaskProgressQv2 = ProgressDetails<ITaskProgressQv>;
    using ITaskErrorQv = ErrorMembers<Quillet>;
    using IRecordDiscTaskQv = RecordSettings<Quillet>;
    using IRecordDiscTaskQv2 = BluRaySpeed<IRecordDiscTaskQv>;
    using IRecordDiscTaskQv3 = HdDvdSpeed<IRecordDiscTaskQv2>;

    // Tasks
    using IDiscToolTaskQv = DiscToolMembers<Quillet>;
    using IInsertMediaTaskQv = InsertMediaMembers<Quillet>;
    using IRecordImageTaskQv = RecordImageMembers<Quillet>;
    using IRecordImageTaskQv2 = VerifiableCopy<IRecordImageTaskQv>;
    using ICreateImageTaskQv = CreateImageMembers<Quillet>;
    using IDirectDiscCopyTaskQv = DiscCopyMembers<Quillet>;
    using IDirectDiscCopyTaskQv2 = VerifiableCopy<IDirectDiscCopyTaskQv>;
    using IDirectDiscCopyTaskQvEvents = DiscCopyEvents<Quillet>;
    using IAudioTaskQv = AudioTaskMembers<Quillet>;
    using IAudioTaskQv2 = AudioTrackChecks<IAudioTaskQv>;
    using IAudioTaskQvEvents = AudioTaskEvents<Quillet>;
    using IExtractTrackTaskQv = ExtractTrackByType<Quillet>;
    using IExtractTrackTaskQvEvents = ExtractTrackEvents<Quillet>;
    using IDataDiscTaskQv = DataDiscMembers<Quillet>;
    using IDataDiscTaskQv2 = DataDiscCategories<IDataDiscTaskQv>;
    using IDataDiscTaskQv3 = DataDiscTargets<IDataDiscTaskQv2>;
    using IDataDiscTaskQv4 = DataDiscBluRay<IDataDiscTaskQv3>;
    using IDataDiscTaskQv5 = DataDiscBoot<IDataDiscTaskQv4>;
    using IDataDiscTaskQv6 = BluRayFastWrite<IDataDiscTaskQv5>;
    using IDataDiscTaskQv7 = DataDiscHdDvd<IDataDiscTaskQv6>;
    using IDataDiscTaskQvEvents = DataDiscEvents<Quillet>;
    using IPlaylistTaskQv = PlaylistMembers<Quillet>;
    using IPlaylistTaskQv2 = PlaylistRoom<IPlaylistTaskQv>;
    using IPlaylistTaskQv3 = PlaylistBluRay<IPlaylistTaskQv2>;
    using IPlaylistTaskQv4 = PlaylistHdDvd<IPlaylistTaskQv3>;
    using IPlaylistTaskQvEvents = PlaylistEvents<Quillet>;
    using IZelDataTask = PacketDataMembers<Quillet>;

    // The newest interface of each class; its objects answer to all older versions as well.
    using EngineQv = IEngineQv3;
    using DriveQv = IDriveQv6;
    using DiscQv = IDiscQv5;
    using TrackQv = ITrackQv;
    using FileInfoQv = IFileInfoQv;
    using FileContainerQv = IFileContainerQv;
    using TaskProgressQv = ITaskProgressQv2;
    using TaskErrorQv = ITaskErrorQv;
    using DiscTaskQv = IDiscTaskQv;
    using RecordDiscTaskQv = IRecordDiscTaskQv3;
    using DiscToolTaskQv = IDiscToolTaskQv;
    using InsertMediaTaskQv = IInsertMediaTaskQv;
    using RecordImageTaskQv = IRecordImageTaskQv2;
    using CreateImageTaskQv = ICreateImageTaskQv;
    using DirectDiscCopyTaskQv = IDirectDiscCopyTaskQv2;
    using AudioTaskQv = IAudioTaskQv2;
    using ExtractTrackTaskQv = IExtractTrackTaskQv;
    using DataDiscTaskQv = IDataDiscTaskQv7;
    using PlaylistTaskQv = IPlaylistTaskQv4;
    using ZelDataTask = IZelDataTask;

    // The classes.
    static constexpr GUID kEngineQv = "{AA1FE4E7-7FB3-4C79-852A-3887FCC58728}"_guid;
    // A class keeps one identifier through all versions of its interface: there are six of the
    // drive, from IDriveQv to IDriveQv6, each with an idOf of its own, but one kDriveQv. A further
    // version needs a new interface identifier and a change of the alias DriveQv, not a new class
    // identifier.
    static constexpr GUID kDriveQv = "{2F337814-8D27-4323-B323-67457124A672}"_guid;
    static constexpr GUID kDiscQv = "{7639FAFD-0D51-4020-8F16-7D32A47B0FC9}"_guid;
    static constexpr GUID kTrackQv = "{A142B67F-55A0-4A97-BE1C-D89ADAAB51F0}"_guid;
    static constexpr GUID kFileInfoQv = "{D9942E53-B6FE-46AD-B8E5-A871F13B4627}"_guid;
    static constexpr GUID kFileContainerQv = "{E9881489-79E8-466F-96CD-0E5E060BD4B9}"_guid;
    static constexpr GUID kTaskProgressQv = "{031AC65B-95ED-45E9-9BEA-C4532B2CAA42}"_guid;
    static constexpr GUID kTaskErrorQv = "{66BEAE08-CBD7-409B-B197-1C530E0C0D6A}"_guid;
    static constexpr GUID kDiscTaskQv = "{B49C1361-B9F9-4095-99AD-148E32D22E85}"_guid;
    static constexpr GUID kRecordDiscTaskQv = "{A0FF7B26-45D7-44A6-B547-E4302F8FED44}"_guid;
    static constexpr GUID kDiscToolTaskQv = "{119682C6-8ACB-4EA1-8BB6-D684EE0130EA}"_guid;
    static constexpr GUID kInsertMediaTaskQv = "{CFCB4946-9A70-4462-B94F-A9A14E3E6F94}"_guid;
    static constexpr GUID kRecordImageTaskQv = "{DD873875-AE74-44DF-B934-EADECA960C2A}"_guid;
    static constexpr GUID kCreateImageTaskQv = "{74C93B52-B32D-4A7A-8A62-F77E5A495670}"_guid;
    static constexpr GUID kDirectDiscCopyTaskQv = "{93B313E7-6BED-4607-BFA8-488072ECA130}"_guid;
    static constexpr GUID kAudioTaskQv = "{B9C8C27E-193B-42F4-9733-FA12FBECF91B}"_guid;
    static constexpr GUID kExtractTrackTaskQv = "{FE5E4639-46E2-4E35-A9B4-E152CB7ED449}"_guid;
    static constexpr GUID kDataDiscTaskQv = "{F8A79A70-BE00-413D-A54D-84821ED9876E}"_guid;
    static constexpr GUID kPlaylistTaskQv = "{32FDC07F-C41F-42CB-8266-6F28ACD023D0}"_guid;
    /// Only registered; there are no objects of it.
    static constexpr GUID kFileErrorQv = "{2089263D-8A41-4BF5-BE0B-3B358B0BEA4B}"_guid;
    // Names the class; the interface IZelDataTask has a different identifier, at the end of the
    // specializations. Both are plain GUID values, so the compiler does not notice when one is
    // passed where the other is meant.
    static constexpr GUID kZelDataTask = "{F0DA99EC-84D7-4F08-95B1-1B29238450EB}"_guid;

    // What differs between the engines in the masks of media.
    static constexpr NeedMediaType NMT_BDR{0x100000};
    // Bit 21, next to bit 20 of NMT_BDR, so a mask can hold both, as 0x300000, and each can be
    // tested by itself. Since these values depend on the engine, code that serves both engines has
    // to take them from the engine's struct and not write the numbers out.
    static constexpr NeedMediaType NMT_BDRE{0x200000};
    // A bit of its own, not the union of the two above: 0x100000 | 0x200000 is 0x300000, which
    // shares no bit with 0x400000. A test for NMT_BD alone therefore misses a mask that holds just
    // NMT_BDR or NMT_BDRE.
    static constexpr NeedMediaType NMT_BD{0x400000};
};

// The specializations stand behind the struct because they need its aliases, and the language
// wants each one declared before the first use of idOf with that type. As they are inline, several
// source files can include them without clashing definitions.
template <>
inline constexpr GUID idOf<Quillet::IEngineQv> = "{E4406276-A01A-4E24-8479-483C501C85D5}"_guid;
// IEngineQv2 is EngineMediaSizes<EngineMembers<Quillet>>, a type different from IEngineQv, and so
// has its own identifier. In COM an identifier stands for a fixed table of methods: new methods
// belong in a further version, as clients that ask for an old one rely on its layout.
template <>
inline constexpr GUID idOf<Quillet::IEngineQv2> = "{0BFF301F-2FC2-45A2-B4AC-16F3B88819F9}"_guid;
// What counts is the type, not the alias: Quillet::EngineQv is the same type as IEngineQv3, so
// idOf<Quillet::EngineQv> is this value too. When EngineQv is moved to a newer version, code that
// uses that alias asks for the new identifier without being changed.
template <>
inline constexpr GUID idOf<Quillet::IEngineQv3> = "{61BD614E-F804-4CFE-A35B-EF7F1FB29A6E}"_guid;
// Built from the engine's tag and not from a version of IEngineQv, so a further version of the
// engine's interface leaves this type and its identifier as they are.
template <>
inline constexpr GUID idOf<Quillet::IEngineQvEvents> =
    "{E1151DDE-AD3C-4BB8-AFF3-18DDDB381886}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv> = "{DE5D2088-AFDD-4D84-9897-98112EE4F607}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv2> = "{4C770E7C-A34A-458C-96DE-81B46E0ABB0F}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv3> = "{0087A369-5A32-434F-9C94-5A924C87D31D}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv4> = "{06836210-C09E-46C5-AAD8-48DAA0CF9B69}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv5> = "{64291730-60B2-4E27-AD4A-B7FD27C03409}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDriveQv6> = "{43656D50-56EF-4145-9194-9C4BBC8C8F95}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscQv> = "{8054CE02-1459-4FFA-995A-18C14404386F}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscQv2> = "{4A230573-0AC2-41F7-8808-ECC5543A5D89}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscQv3> = "{252F1C28-7827-4106-9DF4-D376A95B03F8}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscQv4> = "{7A7136BD-7FD5-49A5-95E4-59563E9AEB47}"_guid;
// Version numbers count for each class by itself and do not match between classes. The HD DVD
// members, for example, come with version 5 of the disc, 6 of the drive, 3 of the recording
// settings, 7 of the data disc and 4 of the playlist.
template <>
inline constexpr GUID idOf<Quillet::IDiscQv5> = "{DE24D344-2FD6-4B72-B999-CE7DE5AA05DB}"_guid;
// With a single version, TrackQv and ITrackQv are two names for one type, and this specialization
// serves both.
template <>
inline constexpr GUID idOf<Quillet::ITrackQv> = "{1F9ED567-01BF-4246-A27F-9A77259AAB83}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IFileInfoQv> = "{8E6BF836-AD81-4869-8FB0-1B0B7C9E78EC}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IFileContainerQv> =
    "{5087AA3B-40CD-4F58-BB24-7506A1B7812B}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IFileContainerQvEvents> =
    "{4DC2EECE-95C1-4985-934F-DFE29C261AA3}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscTaskQv> = "{AD4F37C6-5C01-4ED6-947C-8E56FE816C72}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscTaskQvEvents> =
    "{2071257A-F845-47D4-84E6-C49BA7994F66}"_guid;
// Unlike the second versions of the other interfaces, DiscTaskEvents2 is applied to Quillet and
// not to IDiscTaskQvEvents. The alias alone thus does not tell whether it includes the older
// events.
template <>
inline constexpr GUID idOf<Quillet::IDiscTaskQvEvents2> =
    "{2C984AAD-2BD9-4981-A645-856F9C79448D}"_guid;
template <>
inline constexpr GUID idOf<Quillet::ITaskProgressQv> =
    "{E2754AEB-A800-4107-8741-EF895FCA1D56}"_guid;
template <>
inline constexpr GUID idOf<Quillet::ITaskProgressQv2> =
    "{7A295856-3BE6-4326-A3E4-62CB7F78AA9C}"_guid;
template <>
inline constexpr GUID idOf<Quillet::ITaskErrorQv> = "{959A8FFD-E391-4FD2-A7A7-332D0C73850D}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IRecordDiscTaskQv> =
    "{141D2EE8-F609-484A-98BB-CD708D6FB33A}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IRecordDiscTaskQv2> =
    "{EBD094BB-7085-4A2A-9A68-F380DDEA9CE4}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IRecordDiscTaskQv3> =
    "{49E3F475-19FB-4936-88F3-55F33FFFBFF3}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDiscToolTaskQv> =
    "{B5E242E4-2EF2-4B1E-85DC-F4EFECF4C637}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IInsertMediaTaskQv> =
    "{9CAC25E6-1004-41F6-A0E1-368B5130DE0C}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IRecordImageTaskQv> =
    "{BA190716-5799-482A-87E7-BA125D727E3D}"_guid;
// VerifiableCopy is applied here to the image task and further down to the disc copy task. Its
// argument makes these two unrelated types, so each needs an identifier, and a change to the
// template affects both.
template <>
inline constexpr GUID idOf<Quillet::IRecordImageTaskQv2> =
    "{2CCF5074-BFF4-4B84-B601-2C9F6AA70B12}"_guid;
template <>
inline constexpr GUID idOf<Quillet::ICreateImageTaskQv> =
    "{98285C23-02A7-4BF7-91C4-F58FB2BE49BC}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDirectDiscCopyTaskQv> =
    "{1EF44E49-FFB8-49ED-8AE7-E311EC745AB9}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDirectDiscCopyTaskQv2> =
    "{485605BD-6A4A-4C1D-B903-875869BE0C33}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDirectDiscCopyTaskQvEvents> =
    "{B85F4E25-7ACE-4E90-9397-8213C1B249C5}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IAudioTaskQv> = "{D20767F4-614E-442F-B9A2-DA46C76F8E14}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IAudioTaskQv2> = "{F94240DF-31A4-4CDE-9786-979B6C871E02}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IAudioTaskQvEvents> =
    "{2F3D1951-6529-43F4-A068-11C8DAF12176}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IExtractTrackTaskQv> =
    "{A410CC49-4D5B-4C99-9897-34126ADEFDE3}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IExtractTrackTaskQvEvents> =
    "{DE90D48D-B87C-4702-B718-B8AFAE2BD3B9}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv> =
    "{BBA109B0-4A65-4611-8EF1-54A202E5851A}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv2> =
    "{CAD6DC62-9DDD-4903-8D06-18EF63FEBA56}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv3> =
    "{F8F5BA7C-1D33-4848-B641-02CFAFE9F02F}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv4> =
    "{3316741F-B046-4500-B449-BAB5B29F64B4}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv5> =
    "{1D050638-C7F8-44E5-9186-AE3B84C76CD9}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv6> =
    "{0C951722-E1EB-41C3-9D4B-4F67E442BD6D}"_guid;
// The outermost of seven layers: DataDiscHdDvd around BluRayFastWrite, DataDiscBoot,
// DataDiscBluRay, DataDiscTargets, DataDiscCategories and, innermost, DataDiscMembers<Quillet>.
// Swapping or inserting a layer would make different types of all versions from there outwards,
// while their identifiers stayed the same.
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQv7> =
    "{771010FE-F2A5-4E0F-8306-B825B61CD7A8}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IDataDiscTaskQvEvents> =
    "{B7C69EEF-117B-4C58-866E-DF306F72A1F1}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IPlaylistTaskQv> =
    "{610F6867-2645-4975-95EC-58AE2347AF07}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IPlaylistTaskQv2> =
    "{2AE198C1-465F-486B-BA6F-B7D266899782}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IPlaylistTaskQv3> =
    "{EDF28EF7-34A9-4135-94EC-C6F7E18CD5BC}"_guid;
// The last playlist version of this engine here. IPlaylistNamesQv is built on
// Ostrel::PlaylistTaskQv, not on this type.
template <>
inline constexpr GUID idOf<Quillet::IPlaylistTaskQv4> =
    "{DEF2360B-7F9E-4B4A-AFD8-BA0E6957D376}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IPlaylistTaskQvEvents> =
    "{9120277F-EB3A-42B8-A02E-781BF6DDE934}"_guid;
template <>
inline constexpr GUID idOf<Quillet::IZelDataTask> = "{E82012E7-6DEB-406D-9774-C5B4CD6D8A94}"_guid;

}  // namespace tovan
