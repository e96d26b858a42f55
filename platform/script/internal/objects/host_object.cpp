#include "platform/script/internal/objects/host_object.h"

#include <ranges>

#include "platform/base/format.h"
#include "platform/com/variant.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

/// Makes values for one call. The script's texts may share their characters, which the copies do
/// not, so all of them together may be as long as one text.
class VariantMaker {
  public:
    /// Components know neither fractions nor dates. They read numbers from texts.
    VARIANT make(const Value& value) {
        if (const auto* truth = value.get<bool>()) return *truth;
        if (const auto* number = value.get<LONG>()) return *number;
        if (const auto* object = value.get<ObjectPtr>()) {
            const auto* const own = dynamic_cast<HostObject*>(object->get());
            if (*object && !own) return make(plain(value));
            return own ? own->dispatch() : ComPtr<IDispatch>();
        }
        if (const auto* array = value.get<Array>()) {
            std::vector<std::u16string> texts;
            for (const Cell& element : array->elements()) texts.push_back(copy(*element));
            return SAFEARRAY(texts);
        }
        if (value.empty() || value.get<Null>()) return {};
        if (const Value number = value.get<double>() ? numberFrom(realOf(value)) : Value();
            number.get<LONG>())
            return numberOf(number);
        return copy(value);
    }

  private:
    std::u16string copy(const Value& value) {
        // What even an empty one takes, in characters.
        constexpr std::size_t kRoomOfText = 16;
        const Text text = textOf(value);
        const std::size_t size = text.size() + kRoomOfText;
        if (size > left_) fail(Fault::textTooLong);
        left_ -= size;
        return text.str();
    }

    std::size_t left_ = kLongestText;
};

template <class Element>
Value rowFrom(const SAFEARRAY& array) {
    List<Value> values;
    for (const Element& element : array.elements<Element>()) {
        if constexpr (std::is_same_v<Element, BSTR>)
            values.push_back(Text(element));
        else
            values.push_back(LONG{element});
    }
    return rowOf(std::move(values));
}

Value fromVariant(const VARIANT& given) {
    const VARIANT value = given.dereferenced();
    if (value.empty()) return {};
    if (const auto* truth = value.get<VARIANT_BOOL>()) return bool{*truth};
    if (const auto* text = value.get<BSTR>()) return Text(*text);
    if (const auto* array = value.get<SAFEARRAY>()) {
        return array->elementType() == VT_BSTR ? rowFrom<BSTR>(*array)
               : array->elementType() == VT_I4 ? rowFrom<LONG>(*array)
                                               : rowFrom<BYTE>(*array);
    }
    if (value.vt() == VT_DISPATCH || value.vt() == VT_UNKNOWN) {
        ComPtr<IDispatch> object;
        if (FAILED(convert(value, &object))) fail(Fault::typeMismatch);
        return object ? makeShared<HostObject>(object) : ObjectPtr();
    }
    LONG number = 0;
    if (FAILED(convert(value, &number))) fail(Fault::typeMismatch);
    return number;
}

void checkUse(HRESULT outcome, const Text& member) {
    if (FAILED(outcome)) throw ScriptError{outcome, descriptionOf(Detail::wrongUse, member)};
}

}  // namespace

DISPID HostObject::numberOfMember(const Text& member) const {
    DISPID id = 0;
    if (!member.empty() && FAILED(object_->GetIDsOfNames(member, &id))) failMember(member);
    return id;
}

bool HostObject::has(const Text& member) const {
    DISPID id = 0;
    return SUCCEEDED(object_->GetIDsOfNames(member, &id));
}

Value HostObject::call(const Text& member, Arguments arguments) {
    VariantMaker maker;
    std::vector<VARIANT> values;
    for (std::size_t i = 0; i < arguments.size(); ++i) values.push_back(maker.make(arguments[i]));
    std::vector<VARIANT> lastFirst;
    for (VARIANT& value : std::views::reverse(values)) lastFirst.emplace_back(&value);
    const std::vector<VARIANT> given = values;

    VARIANT result;
    checkUse(object_->Invoke(numberOfMember(member), DISPATCH_METHOD | DISPATCH_PROPERTYGET,
                             lastFirst, &result),
             member);
    for (std::size_t i = 0; i < given.size(); ++i) {
        if (arguments.has(i) && values[i] != given[i])
            *arguments.cells()[i] = fromVariant(values[i]);
    }
    return fromVariant(result);
}

void HostObject::put(const Text& member, Arguments arguments, const Value& value) {
    VariantMaker maker;
    std::vector<VARIANT> lastFirst{maker.make(value)};
    for (std::size_t i = arguments.size(); i > 0; --i)
        lastFirst.push_back(maker.make(arguments[i - 1]));
    checkUse(object_->Invoke(numberOfMember(member), DISPATCH_PROPERTYPUT, lastFirst, nullptr),
             member);
}

}  // namespace tovan::script
