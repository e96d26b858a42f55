#include "platform/com/variant.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(Bstr, HoldsAnyCharacterAndAbsentIsEmpty) {
    const std::u16string_view text(u"a\0b", 3);
    BSTR name = text;
    EXPECT_EQ(name, text);
    EXPECT_EQ(BSTR(), u"");
    EXPECT_EQ(BSTR(static_cast<const char16_t*>(nullptr)), BSTR(u""));

    // Through a message and back.
    char16_t* raw = name.detach();
    EXPECT_TRUE(name.empty());
    EXPECT_EQ(raw[3], u'\0');
    EXPECT_EQ(BSTR::attach(raw), text);
    EXPECT_EQ(BSTR::read(nullptr), u"");
}

TEST(VariantBool, OnlyMinusOneIsTrue) {
    EXPECT_TRUE(VARIANT_TRUE);
    EXPECT_EQ(VARIANT_TRUE.raw(), -1);
    EXPECT_FALSE(VARIANT_BOOL(std::int16_t{1}));
}

TEST(Variant, CopiesWhatItHolds) {
    VARIANT copy;
    {
        const VARIANT paths = SAFEARRAY(std::vector<BSTR>{u"C:\\a", u"C:\\b"});
        copy = paths;
    }
    ASSERT_EQ(copy.vt(), VT_ARRAY | VT_BSTR);
    EXPECT_EQ(copy.get<SAFEARRAY>()->elements<BSTR>()[1], u"C:\\b");
    EXPECT_TRUE(copy.get<SAFEARRAY>()->elements<LONG>().empty());
    EXPECT_EQ(copy.get<BSTR>(), nullptr);
}

template <class Type>
struct Conversion {
    VARIANT from;
    HRESULT result;
    Type to;
};

template <class Type>
void expectConversions(std::initializer_list<Conversion<Type>> cases) {
    const Type before{};
    int number = 0;
    for (const auto& [from, result, to] : cases) {
        SCOPED_TRACE(testing::Message() << "case " << ++number);
        Type value = before;
        EXPECT_EQ(convert(from, &value), result);
        EXPECT_EQ(value, FAILED(result) ? before : to);
    }
}

TEST(Variant, ReadsTextsAsNumbersOrFails) {
    expectConversions<LONG>({
        {u" -12 ", S_OK, -12},
        {u"+7", S_OK, 7},
        {u"2.5", S_OK, 2},
        {u"2147483647", S_OK, 2147483647},
        {u"2147483648", DISP_E_OVERFLOW, 0},
        {u"", DISP_E_TYPEMISMATCH, 0},
        {u"12 px", DISP_E_TYPEMISMATCH, 0},
        {u"nan", DISP_E_TYPEMISMATCH, 0},
        {true, S_OK, -1},
        {VARIANT(), S_OK, 0},
        {SAFEARRAY(), DISP_E_TYPEMISMATCH, 0},
    });
    expectConversions<BYTE>({{u"255", S_OK, 255}, {u"300", DISP_E_OVERFLOW, 0}});
}

TEST(Variant, ReadsTextsAsTruthValuesOrFails) {
    expectConversions<VARIANT_BOOL>({
        {u"TRUE", S_OK, true},
        {u"False", S_OK, false},
        {u"1", S_OK, true},
        {u"0", S_OK, false},
        {u"yes", DISP_E_TYPEMISMATCH, false},
        {LONG{1}, S_OK, true},
    });
}

TEST(Variant, ConvertsWhatItRefersTo) {
    LONG number = 41;
    VARIANT inner = &number;
    const VARIANT outer = &inner;
    EXPECT_EQ(outer.vt(), VT_BYREF | VT_VARIANT);
    VARIANT text;
    ++number;
    EXPECT_EQ(VariantChangeType(outer, VT_BSTR, &text), S_OK);
    EXPECT_EQ(text, VARIANT(u"42"));
}

}  // namespace
}  // namespace tovan
