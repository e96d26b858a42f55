/*
 * Checks property bags through the ICodecProperties interface, and the places that interface
 * functions take in their tables. The property tests make fresh bags, set values under numeric ids
 * and read them back, so none depends on another. The expected results tell apart a missing id, an
 * id held by another type and a null argument.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "codec/codecs.h"
#include "codec/property_object.h"

namespace tovan {
namespace {

using enum CodecResult;

ComPtr<ICodecProperties> newBag() {
    return new CodecPropertyBag;
}

// Raises the count and lowers it again, as Release answers with the uses that remain. A bag held
// by one ComPtr gives 1.
DWORD usesOf(ICodecObject& object) {
    object.AddRef();
    return object.Release();
}

/// Where a virtual function stands in the table of its interface.
template <class Function>
std::ptrdiff_t placeOf(Function function) {
    std::ptrdiff_t place = 0;
    // In the Itanium C++ ABI such a pointer is larger than one word, and its first word holds the
    // byte offset in the table, on some processors plus 1. The division drops that 1: with
    // pointers of 8 bytes, 33 / 8 is place 4.
    std::memcpy(&place, &function, sizeof place);
    return place / static_cast<std::ptrdiff_t>(sizeof(void*));
}

TEST(CodecInterfaces, KeepThePlacesOfTheirFunctions) {
    EXPECT_EQ(placeOf(&ICodecProperties::Free), 4);
    EXPECT_EQ(placeOf(&ICodecProperties::GetString), 14);
    EXPECT_EQ(placeOf(&ICodecProperties::CopyProperty), 32);
    EXPECT_EQ(placeOf(&CodecPropertyBag::destroy), 33);
    EXPECT_EQ(placeOf(&ICodecDecoder::GetInfo), 36);
    EXPECT_EQ(placeOf(&ICodecDecoder::GetTags), 40);
    EXPECT_EQ(placeOf(&ICodecComponent::CreateNamedCodecObject), 37);
    EXPECT_EQ(placeOf(&ICodecManager::CreateNamedCodec), 14);
}

TEST(CodecProperties, KeepTheTypeThatWasSetFirst) {
    const auto bag = newBag();
    EXPECT_EQ(bag->SetLong(1, 5), ok);
    // SetBool answers ok though id 1 stays a LONG, while SetString and SetLongArray report the
    // clash. The 5 remains, and GetBool falls back to false.
    EXPECT_EQ(bag->SetBool(1, true), ok);
    EXPECT_EQ(bag->SetString(1, u"text"), failed);
    EXPECT_EQ(bag->SetLongArray(1, std::vector<LONG>{1, 2}), failed);
    EXPECT_EQ(bag->GetLong(1), 5);
    EXPECT_FALSE(bag->GetBool(1));

    std::u16string text = u"before";
    EXPECT_EQ(bag->GetString(1, &text), failed);
    EXPECT_EQ(bag->GetString(2, &text), invalidArgument);
    EXPECT_EQ(bag->GetString(2, nullptr), invalidArgument);
    std::vector<LONG> numbers{7};
    EXPECT_EQ(bag->GetLongArray(1, &numbers), failed);
    EXPECT_EQ(bag->GetLongArray(2, &numbers), ok);
    EXPECT_EQ(text, u"before");
    EXPECT_EQ(numbers, std::vector<LONG>{7});
    EXPECT_EQ(bag->GetCount(), 1u);
}

TEST(CodecProperties, AreListedByUnsignedIdsWithTheirStoredTypes) {
    const auto bag = newBag();
    int target = 0;
    bag->SetPointerArray(0xF0000000, std::vector<void*>{&target});
    // As a signed number this id would be negative and come before 0x02000001. Its bits 24 to 27
    // name a flag, but the listing reports the type that was stored.
    bag->SetLongLong(0x80000000, 1, 2);
    bag->SetData(0x02000001, {});
    const std::pair<DWORD, PropertyType> expected[] = {{0x02000001, PropertyType::data},
                                                       {0x80000000, PropertyType::longNumber},
                                                       {0xF0000000, PropertyType::pointers}};
    for (DWORD index = 0; index < 3; ++index) {
        std::pair<DWORD, PropertyType> found;
        ASSERT_EQ(bag->GetPropertyAt(index, &found.first, &found.second), ok);
        EXPECT_EQ(found, expected[index]);
    }
    DWORD id = 0;
    PropertyType type{};
    EXPECT_EQ(bag->GetPropertyAt(3, &id, &type), invalidArgument);
    EXPECT_EQ(bag->GetLongLong(0x80000000), 0x0000000200000001);
    EXPECT_EQ(bag->Describe(0x34000004), u"0x34000004 (type:STRING)");
    EXPECT_EQ(bag->Describe(0x17000000), u"0x17000000 (type:UNKNOWN)");
}

TEST(CodecProperties, LargeDataBeginsAtAPage) {
    const auto bag = newBag();
    // 61440 bytes are 15 pages of 4096, the smallest size that allocateBlock aligns to a page.
    const std::vector<std::byte> large(61440, std::byte{7});
    ASSERT_EQ(bag->SetData(1, large), ok);
    CodecDataBuffer data;
    ASSERT_EQ(bag->GetData(1, &data), ok);
    EXPECT_TRUE(std::ranges::equal(data, large));
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(data.data()) % 4096, 0u);
}

TEST(CodecProperties, AttachedObjectsAreCountedOnlyOnRequest) {
    const auto bag = newBag();
    const auto object = newBag();
    const GUID id = idOf<ICodecProperties>;
    EXPECT_EQ(bag->AttachObject(id, nullptr, true), invalidArgument);
    EXPECT_EQ(bag->AttachObject(idOf<ICodecManager>, object.get(), true), unknown);
    EXPECT_EQ(bag->AttachObject(id, object.get(), false), ok);
    EXPECT_EQ(usesOf(*object), 1u);
    EXPECT_EQ(bag->AttachObject(id, object.get(), true), ok);
    EXPECT_EQ(usesOf(*object), 2u);
    EXPECT_EQ(bag->CountObjects(id), 2u);

    ComPtr<ICodecObject> found;
    EXPECT_EQ(bag->GetObject(id, 1, &found), ok);
    EXPECT_EQ(found.get(), object.get());
    // The failed call also empties found, so its reference does not show in the count at the end.
    EXPECT_EQ(bag->GetObject(id, 2, &found), unknown);
    EXPECT_FALSE(found);

    EXPECT_EQ(bag->DetachObject(id, object.get()), ok);
    EXPECT_EQ(bag->GetObjectCount(), 1u);
    EXPECT_EQ(bag->DetachObject(id, nullptr), ok);
    EXPECT_EQ(bag->DetachObject(id, nullptr), unknown);
    EXPECT_EQ(usesOf(*object), 1u);
}

TEST(CodecProperties, AreCopiedAsTheTypeThatTheirIdsStandFor) {
    const auto from = newBag();
    const auto to = newBag();
    from->SetString(0x04000001, u"four");
    from->SetData(0x01000001, std::vector<std::byte>(3));
    EXPECT_EQ(to->CopyProperty(0x04000001, from.get()), 8u);
    EXPECT_EQ(to->CopyProperty(0x01000001, from.get()), 3u);
    // The source has no such number, so 0 is read, stored and counted with the 4 bytes of a LONG.
    // The id after it names no type and adds nothing, which leaves three properties.
    EXPECT_EQ(to->CopyProperty(0x02000001, from.get()), 4u);
    EXPECT_EQ(to->CopyProperty(0x07000001, from.get()), 0u);
    EXPECT_EQ(textProperty(*to, 0x04000001), u"four");
    EXPECT_EQ(to->GetCount(), 3u);
}

}  // namespace
}  // namespace tovan
