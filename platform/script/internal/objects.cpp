#include "platform/script/internal/objects.h"

#include <algorithm>

#include "platform/com/variant.h"

namespace tovan::script {
namespace {

/// VBScript's own errors, without their facility.
constexpr DWORD kOwnErrors = 0x800A0000;

[[noreturn]] void failMember(const std::u16string& member) {
    fail(Fault::noSuchMember, u"No such member: " + member);
}

// Components know neither fractions nor dates. They read numbers from texts.

VARIANT toVariant(const Value& value) {
    if (const auto* truth = value.get<bool>()) return *truth;
    if (const auto* number = value.get<LONG>()) return *number;
    if (const auto* object = value.get<ObjectPtr>()) {
        const auto* const own = dynamic_cast<HostObject*>(object->get());
        if (*object && !own) return toVariant(plain(value));
        return own ? own->dispatch() : ComPtr<IDispatch>();
    }
    if (const auto* array = value.get<Array>()) {
        std::vector<std::u16string> texts;
        for (const Cell& element : array->elements()) texts.push_back(textOf(*element));
        return SAFEARRAY(texts);
    }
    if (value.empty() || value.get<Null>()) return {};
    if (const Value number = value.get<double>() ? numberFrom(realOf(value)) : Value();
        number.get<LONG>())
        return numberOf(number);
    return textOf(value);
}

template <class Element>
Value rowFrom(const SAFEARRAY& array) {
    std::vector<Value> values;
    for (const Element& element : array.elements<Element>()) {
        if constexpr (std::is_same_v<Element, BSTR>)
            values.push_back(element.str());
        else
            values.push_back(LONG{element});
    }
    return rowOf(std::move(values));
}

Value fromVariant(const VARIANT& given) {
    const VARIANT value = given.dereferenced();
    if (value.empty()) return {};
    if (const auto* truth = value.get<VARIANT_BOOL>()) return bool{*truth};
    if (const auto* text = value.get<BSTR>()) return text->str();
    if (const auto* array = value.get<SAFEARRAY>()) {
        return array->elementType() == VT_BSTR ? rowFrom<BSTR>(*array)
               : array->elementType() == VT_I4 ? rowFrom<LONG>(*array)
                                               : rowFrom<BYTE>(*array);
    }
    if (value.vt() == VT_DISPATCH || value.vt() == VT_UNKNOWN) {
        ComPtr<IDispatch> object;
        if (FAILED(convert(value, &object))) fail(Fault::typeMismatch, u"Type mismatch");
        return object ? std::make_shared<HostObject>(object) : ObjectPtr();
    }
    LONG number = 0;
    if (FAILED(convert(value, &number))) fail(Fault::typeMismatch, u"Type mismatch");
    return number;
}

}  // namespace

Object& objectIn(const Value& value) {
    const auto* const object = value.get<ObjectPtr>();
    if (!object) fail(Fault::objectRequired, u"Object required");
    if (!*object) fail(Fault::noObjectYet, u"Object variable not set");
    return **object;
}

Value plain(Value value) {
    constexpr int kMostObjects = 100;
    for (int count = 0; value.get<ObjectPtr>(); ++count) {
        // An object can be its own default.
        if (count == kMostObjects) fail(Fault::tooDeep, u"Out of stack space");
        value = objectIn(value).call({}, {});
    }
    return value;
}

// The host's objects

DISPID HostObject::numberOfMember(const std::u16string& member) const {
    DISPID id = 0;
    if (!member.empty() && FAILED(object_->GetIDsOfNames(member, &id))) failMember(member);
    return id;
}

bool HostObject::has(const std::u16string& member) const {
    DISPID id = 0;
    return SUCCEEDED(object_->GetIDsOfNames(member, &id));
}

Value HostObject::call(const std::u16string& member, std::span<const Cell> arguments) {
    std::vector<VARIANT> values;
    for (const Cell& argument : arguments) values.push_back(toVariant(*argument));
    std::vector<VARIANT> lastFirst;
    for (VARIANT& value : values) lastFirst.emplace(lastFirst.begin(), &value);
    const std::vector<VARIANT> given = values;

    VARIANT result;
    const HRESULT outcome = object_->Invoke(
        numberOfMember(member), DISPATCH_METHOD | DISPATCH_PROPERTYGET, lastFirst, &result);
    if (FAILED(outcome)) throw ScriptError{outcome, u"Cannot be used this way: " + member};
    for (std::size_t i = 0; i < given.size(); ++i) {
        if (values[i] != given[i]) *arguments[i] = fromVariant(values[i]);
    }
    return fromVariant(result);
}

void HostObject::put(const std::u16string& member, std::span<const Cell> arguments,
                     const Value& value) {
    std::vector<VARIANT> lastFirst{toVariant(value)};
    for (const Cell& argument : arguments)
        lastFirst.insert(lastFirst.begin() + 1, toVariant(*argument));
    const HRESULT outcome =
        object_->Invoke(numberOfMember(member), DISPATCH_PROPERTYPUT, lastFirst, nullptr);
    if (FAILED(outcome)) throw ScriptError{outcome, u"Cannot be used this way: " + member};
}

// Err

void ErrorObject::note(const ScriptError& error) {
    const auto code = static_cast<DWORD>(error.code);
    number_ = (code & 0xFFFF0000) == kOwnErrors ? LONG{static_cast<WORD>(code)} : LONG{error.code};
    source_ = error.source;
    description_ = error.description;
}

auto ErrorObject::propertyOf(std::u16string_view member) -> Property {
    static constexpr std::pair<std::u16string_view, Property> kProperties[] = {
        {u"", &ErrorObject::number_},
        {u"number", &ErrorObject::number_},
        {u"source", &ErrorObject::source_},
        {u"description", &ErrorObject::description_},
    };
    for (const auto& [name, property] : kProperties) {
        if (name == member) return property;
    }
    return nullptr;
}

bool ErrorObject::has(const std::u16string& member) const {
    return propertyOf(member) || member == u"clear" || member == u"raise";
}

Value ErrorObject::call(const std::u16string& member, std::span<const Cell> arguments) {
    if (const Property property = propertyOf(member)) return this->*property;
    if (member == u"raise") raise(arguments);
    if (member != u"clear") failMember(member);
    clear();
    return {};
}

void ErrorObject::put(const std::u16string& member, std::span<const Cell>, const Value& value) {
    const Property property = propertyOf(member);
    if (!property) failMember(member);
    // No objects: those of the script end before this one.
    this->*property =
        property == &ErrorObject::number_ ? Value(numberOf(value)) : Value(textOf(value));
}

/// Err.Raise number [, source [, description]]
void ErrorObject::raise(std::span<const Cell> arguments) {
    if (arguments.empty()) fail(Fault::argumentCount, u"Wrong number of arguments: raise");
    const LONG number = numberOf(*arguments[0]);
    if (number == 0 || number > UINT16_MAX) fail(Fault::badArgument, u"Invalid argument");
    const DWORD code =
        number > 0 ? kOwnErrors + static_cast<DWORD>(number) : static_cast<DWORD>(number);
    ScriptError error{makeResult(code)};
    if (arguments.size() > 1) error.source = textOf(*arguments[1]);
    if (arguments.size() > 2) error.description = textOf(*arguments[2]);
    throw error;
}

}  // namespace tovan::script
