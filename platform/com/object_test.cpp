/*
 * Checks objects built on ComObject: which interfaces they answer to, when they are deleted, and
 * how scripts call them. The membersOf tables tie numbers and names to the methods of an
 * interface; call() looks up a name with GetIDsOfNames and passes the number to Invoke, which runs
 * the method of Shelf. This route needs the registered type library that the fixture provides,
 * while direct calls do not.
 */
#include "platform/com/object.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

constexpr TypeLibrary kLibrary{"{5B1C7F0A-5B0E-4C3C-9C57-0A1B3E1D5F01}"_guid, u"Test Library"};

struct IShelf : IDispatch {
    virtual HRESULT get_Count(LONG* count) = 0;
    virtual HRESULT get_Label(BSTR* label) = 0;
    virtual HRESULT put_Label(std::u16string_view label) = 0;
    /// How many of the books there is room for; stops at the first that answers true.
    virtual HRESULT Add(const SAFEARRAY& books, VARIANT_BOOL* stop, LONG* added) = 0;
};
struct IShelf2 : IShelf {
    virtual HRESULT Compare(IShelf* other, VARIANT_BOOL* same) = 0;
    virtual HRESULT get_Self(ComPtr<IShelf2>* self) = 0;
};
/// Its numbers are those of IShelf with another meaning.
struct IBox : IDispatch {
    virtual HRESULT get_Weight(LONG* grams) = 0;
};

}  // namespace

// The unnamed namespace is closed for these, because a specialization has to stand in a namespace
// that encloses its template. They also have to come before Shelf, whose base uses them.
template <>
inline constexpr GUID idOf<IShelf> = "{5B1C7F0A-5B0E-4C3C-9C57-0A1B3E1D5F02}"_guid;
template <>
inline constexpr auto membersOf<IShelf> = members(
    kLibrary, property<&IShelf::get_Count>(1, u"Count"),
    property<&IShelf::get_Label, &IShelf::put_Label>(2, u"Label"), method<&IShelf::Add>(3, u"Add"));
template <>
inline constexpr GUID idOf<IShelf2> = "{5B1C7F0A-5B0E-4C3C-9C57-0A1B3E1D5F03}"_guid;
// Starts from the members of IShelf, so 1 to 3 keep their meaning and new ones go on at 4.
template <>
inline constexpr auto membersOf<IShelf2> = members(membersOf<IShelf>,
                                                   method<&IShelf2::Compare>(4, u"Compare"),
                                                   property<&IShelf2::get_Self>(5, u"Self"));
template <>
inline constexpr GUID idOf<IBox> = "{5B1C7F0A-5B0E-4C3C-9C57-0A1B3E1D5F04}"_guid;
template <>
inline constexpr auto membersOf<IBox> = members(kLibrary,
                                                property<&IBox::get_Weight>(1, u"Weight"));

namespace {

/// Code that several classes share.
class Box : public IBox {
  public:
    HRESULT get_Weight(LONG* grams) override {
        *grams = weight_;
        return S_OK;
    }

  protected:
    LONG weight_ = 250;
};

// IShelf is a base of IShelf2, and IBox one of Box, so the leaves to inherit are IShelf2 and Box.
// Each brings an IDispatch of its own, with its own table.
class Shelf : public ComObject<IShelf2, IShelf, Box, IBox> {
  public:
    explicit Shelf(HRESULT construction = S_OK) : construction_(construction) { ++alive; }
    // Release() sets the count to 1 << 30 before it deletes. The reference taken here moves it up
    // by one and back, so it does not reach 0 again, which would delete the object a second time.
    ~Shelf() override {
        // As a member would that was lent the object.
        const ComPtr<Shelf> last(this);
        --alive;
    }

    // makeObject() already holds a reference here, so the count goes from 1 to 2 and back. In the
    // constructor it would go from 0 to 1 and back to 0, which deletes the object.
    HRESULT finalConstruct() {
        const ComPtr<IShelf> used(static_cast<IShelf*>(this));
        return construction_;
    }

    HRESULT get_Count(LONG* count) override {
        *count = count_;
        return S_OK;
    }
    HRESULT get_Label(BSTR* label) override {
        *label = label_;
        return S_OK;
    }
    HRESULT put_Label(std::u16string_view label) override {
        if (label.empty()) throw _com_error(E_INVALIDARG);
        label_ = label;
        return S_OK;
    }
    HRESULT Add(const SAFEARRAY& books, VARIANT_BOOL* stop, LONG* added) override {
        *added = 0;
        for (const BSTR& book : books.elements<BSTR>()) {
            *stop = *stop || book == u"last";
            // Checked before counting, so the book that stops is not added: "one", "two", "last",
            // "three" gives 2. If stop is already true on entry, the first book ends the loop and
            // added stays 0.
            if (*stop) break;
            ++*added;
        }
        count_ += *added;
        return S_OK;
    }
    HRESULT Compare(IShelf* other, VARIANT_BOOL* same) override {
        *same = other == this;
        return S_OK;
    }
    HRESULT get_Self(ComPtr<IShelf2>* self) override {
        *self = this;
        return S_OK;
    }

    static inline int alive = 0;

  private:
    const HRESULT construction_;
    LONG count_ = 0;
    std::u16string label_;
};

TEST(ComObject, AnswersWhatItsClassNames) {
    const ComPtr<Shelf> shelf = makeObject<Shelf>();
    EXPECT_TRUE(shelf.query<IShelf>());
    EXPECT_TRUE(shelf.query<IShelf2>());
    EXPECT_TRUE(isSameObject(shelf.query<IBox>(), shelf.query<IShelf>()));
    // The first interface speaks for the object.
    EXPECT_EQ(shelf.query<IDispatch>().get(), static_cast<IShelf2*>(shelf.get()));
    // Not null at first, so that the check below shows that a failed query clears it.
    void* other = &other;
    EXPECT_EQ(shelf->QueryInterface(kLibrary.id, &other), E_NOINTERFACE);
    EXPECT_EQ(other, nullptr);
    EXPECT_EQ(shelf->QueryInterface(GUID(), &other), E_NOINTERFACE);
}

TEST(ComObject, GoesWithItsLastReference) {
    const int uses = libraryUses;
    ComPtr<IBox> box = makeObject<Shelf>().query<IBox>();
    EXPECT_EQ(Shelf::alive, 1);
    EXPECT_EQ(libraryUses, uses + 1);
    box = nullptr;
    EXPECT_EQ(Shelf::alive, 0);
    EXPECT_EQ(libraryUses, uses);

    // The object exists already when finalConstruct() fails; the ComPtr in makeObject() deletes it
    // as the exception passes.
    EXPECT_THROW(makeObject<Shelf>(E_ACCESSDENIED), _com_error);
    EXPECT_EQ(Shelf::alive, 0);
}

class DualInterface : public testing::Test {
  protected:
    DualInterface() { RegisterTypeLib(kLibrary, u"C:\\shelf"); }
    ~DualInterface() override { UnRegisterTypeLib(kLibrary); }

    /// Calls by name, as a script does.
    HRESULT call(std::u16string_view name, WORD use, std::vector<VARIANT> lastFirst = {}) {
        DISPID id = 0;
        const HRESULT found = object_->GetIDsOfNames(name, &id);
        return FAILED(found) ? found : object_->Invoke(id, use, lastFirst, &result_);
    }

    ComPtr<Shelf> shelf_ = makeObject<Shelf>();
    ComPtr<IDispatch> object_ = shelf_.query<IDispatch>();
    VARIANT result_;
};

TEST_F(DualInterface, PropertiesAreReadAndWritten) {
    EXPECT_EQ(call(u"label", DISPATCH_PROPERTYPUT, {u"Fiction"}), S_OK);
    EXPECT_EQ(call(u"Label", DISPATCH_PROPERTYGET), S_OK);
    EXPECT_EQ(result_, VARIANT(u"Fiction"));
    // Count has no setter in the table, and Height is not in it at all.
    EXPECT_EQ(call(u"Count", DISPATCH_PROPERTYPUT, {1}), DISP_E_MEMBERNOTFOUND);
    EXPECT_EQ(call(u"Height", DISPATCH_PROPERTYGET), DISP_E_UNKNOWNNAME);
    // What a member throws is its result.
    EXPECT_EQ(call(u"Label", DISPATCH_PROPERTYPUT, {u""}), E_INVALIDARG);
}

TEST_F(DualInterface, ArgumentsArriveLastFirstAndComeOutByReference) {
    const SAFEARRAY books(std::vector<BSTR>{u"one", u"two", u"last", u"three"});
    VARIANT_BOOL stop = false;
    LONG added = 0;
    EXPECT_EQ(call(u"Add", DISPATCH_METHOD, {&added, &stop, books}), S_OK);
    EXPECT_EQ(added, 2);
    EXPECT_TRUE(stop);

    // The last one may be the result; what a reference holds already, the member sees.
    EXPECT_EQ(call(u"Add", DISPATCH_METHOD, {&stop, books}), S_OK);
    // stop is still true from the first call, so no book is added. The third parameter is left out
    // of the arguments and comes back as the result, 0.
    EXPECT_EQ(result_, VARIANT(0));

    EXPECT_EQ(call(u"Add", DISPATCH_METHOD, {books}), DISP_E_BADPARAMCOUNT);
    EXPECT_EQ(call(u"Add", DISPATCH_METHOD, {false, books}), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(call(u"Add", DISPATCH_METHOD, {&stop, u"one"}), DISP_E_TYPEMISMATCH);
}

TEST_F(DualInterface, NewerVersionsKeepTheMembersOfOlderOnes) {
    EXPECT_EQ(call(u"Self", DISPATCH_PROPERTYGET), S_OK);
    // A copy, since the next call overwrites result_.
    const VARIANT self = result_;
    EXPECT_EQ(call(u"Compare", DISPATCH_METHOD, {self}), S_OK);
    EXPECT_EQ(result_, VARIANT(true));
    EXPECT_EQ(call(u"Count", DISPATCH_PROPERTYGET), S_OK);
    // Every interface has numbers of its own.
    EXPECT_EQ(shelf_.query<IBox>()->Invoke(1, DISPATCH_PROPERTYGET, {}, &result_), S_OK);
    // Through IShelf2 the number 1 would be Count, which is 0 here.
    EXPECT_EQ(result_, VARIANT(250));
}

TEST_F(DualInterface, NeedsItsTypeLibrary) {
    const TypeInfo* info = nullptr;
    EXPECT_EQ(object_->GetTypeInfo(0, &info), S_OK);
    EXPECT_EQ(info->id, idOf<IShelf2>);
    UnRegisterTypeLib(kLibrary);
    // The registration matters at each call, so an object made before is affected too.
    EXPECT_EQ(object_->GetTypeInfo(0, &info), TYPE_E_LIBNOTREGISTERED);
    EXPECT_EQ(object_->Invoke(1, DISPATCH_PROPERTYGET, {}, &result_), TYPE_E_LIBNOTREGISTERED);
    LONG count = -1;
    EXPECT_EQ(shelf_->get_Count(&count), S_OK);
    EXPECT_EQ(count, 0);
}

}  // namespace
}  // namespace tovan
