#include "codec/manager/codec_manager.h"

#include "codec/loader.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::pelagor {
namespace {

template <class Object>
using Create = CodecResult (ICodecComponent::*)(ComPtr<Object>*);

/// What follows the last dot of a file's name.
std::u16string extensionOf(std::u16string_view path) {
    return typeExtension(path).erase(0, 1);
}

/// The extension under which the codecs for such files are installed.
std::u16string_view usualExtension(std::u16string_view extension) {
    static constexpr std::pair<std::u16string_view, std::u16string_view> others[] = {
        {u"mp2", u"mpa"}, {u"mpeg3", u"mp3"}, {u"m3p", u"mp3"}, {u"mp4", u"m4a"}, {u"m4p", u"m4a"}};
    for (const auto& [other, usual] : others) {
        if (equalIgnoringCase(extension, other)) return usual;
    }
    return extension;
}

auto isFor(std::u16string_view key) {
    return [key](const auto& codec) { return equalIgnoringCase(codec.key, key); };
}

template <class Codecs>
CodecResult countOf(const Codecs& codecs, DWORD* count) {
    if (count) *count = static_cast<DWORD>(codecs.size());
    return CodecResult::ok;
}

/// Has a codec make an object, and tells the object how to load what it needs.
template <class CodecEntry, class Object>
CodecResult make(const CodecEntry& codec, Create<Object> create, ComPtr<Object>* made) {
    return guarded([&] {
        ComPtr<Object> object;
        const CodecResult result = (codec.component.get()->*create)(&object);
        if (result != CodecResult::ok) return result;
        if (!object) return CodecResult::unknown;
        object->SetString(codec_property::kFilterPath, codec.loading.filterPath);
        object->SetBool(codec_property::kForceLocalLoading, codec.loading.forceLocal);
        *made = std::move(object);
        return CodecResult::ok;
    });
}

template <class Codecs, class Object>
CodecResult makeAt(const Codecs& codecs, DWORD index, Create<Object> create, ComPtr<Object>* made) {
    if (!made) return CodecResult::invalidArgument;
    *made = nullptr;
    return index < codecs.size() ? make(codecs[index], create, made) : CodecResult::badIndex;
}

/// Has the first codec with that key make an object; without one the result is `none`.
template <class Codecs, class Object>
CodecResult makeFor(const Codecs& codecs, std::u16string_view key, CodecResult none,
                    Create<Object> create, ComPtr<Object>* made) {
    if (!made) return CodecResult::invalidArgument;
    *made = nullptr;
    if (key.empty()) return CodecResult::invalidArgument;
    const auto codec = std::ranges::find_if(codecs, isFor(usualExtension(key)));
    return codec == codecs.end() ? none : make(*codec, create, made);
}

}  // namespace

const CCodecMain::Lists& CCodecMain::lists() {
    std::call_once(loaded_, [this] {
        for (const InstalledCodec& installed : installed_) {
            guarded([&] {
                load(installed);
                return CodecResult::ok;
            });
        }
    });
    return lists_;
}

CCodecMain::~CCodecMain() {
    // What the codecs made may live on, and must not report to a manager that is gone.
    for (const Codecs* codecs :
         {&lists_.decoders, &lists_.encoders, &lists_.namedCodecs, &lists_.handlers}) {
        for (const CodecEntry& codec : *codecs) {
            guarded([&] { return codec.component->SetCallback(nullptr); });
        }
    }
}

void CCodecMain::load(const InstalledCodec& installed) {
    CodecEntry codec{{}, installed.loading, {}};
    if (ZmCreateInstance(installed.classId, &codec.component) != CodecResult::ok) return;
    codec.component->SetCallback(&callbacks_);
    codec.key = textProperty(*codec.component, codec_property::kKey);
    const std::pair<DWORD, Codecs&> offers[] = {
        {codec_property::kOffersDecoders, lists_.decoders},
        {codec_property::kOffersEncoders, lists_.encoders},
        {codec_property::kOffersNamedCodecs, lists_.namedCodecs},
        {codec_property::kOffersHandlers, lists_.handlers}};
    for (const auto& [offer, codecs] : offers) {
        if (codec.component->GetBool(offer)) codecs.push_back(codec);
    }
}

CodecResult CCodecMain::AdviseCallback(const GUID& id, ICodecObject* sink) {
    if (id != idOf<ICodecCallback>) return CodecResult::failed;
    return guarded([&] { return callbacks_.AddSink(id, sink); });
}

CodecResult CCodecMain::UnadviseCallback(const GUID& id, ICodecCallback* sink) {
    return id == kRemovedCallback ? callbacks_.RemoveSink(sink) : CodecResult::failed;
}

CodecResult CCodecMain::GetDecoderCount(DWORD* count) {
    return countOf(lists().decoders, count);
}

CodecResult CCodecMain::CreateDecodersForFile(std::u16string_view path,
                                              std::vector<ComPtr<ICodecDecoder>>* decoders) {
    const std::u16string extension = extensionOf(path);
    if (extension.empty() || !decoders) return CodecResult::invalidArgument;
    return guarded([&] {
        decoders->clear();
        for (const CodecEntry& codec : lists().decoders) {
            ComPtr<ICodecDecoder> decoder;
            if (isFor(usualExtension(extension))(codec) &&
                make(codec, &ICodecComponent::CreateDecoderObject, &decoder) == CodecResult::ok) {
                decoders->push_back(std::move(decoder));
            }
        }
        return CodecResult::ok;
    });
}

CodecResult CCodecMain::CreateDecoderForFile(std::u16string_view path,
                                             ComPtr<ICodecDecoder>* decoder) {
    return makeFor(lists().decoders, extensionOf(path), CodecResult::noCodecForFile,
                   &ICodecComponent::CreateDecoderObject, decoder);
}

CodecResult CCodecMain::CreateDecoder(DWORD index, ComPtr<ICodecDecoder>* decoder) {
    return makeAt(lists().decoders, index, &ICodecComponent::CreateDecoderObject, decoder);
}

CodecResult CCodecMain::GetEncoderCount(DWORD* count) {
    return countOf(lists().encoders, count);
}

CodecResult CCodecMain::CreateEncoder(DWORD index, ComPtr<ICodecEncoder>* encoder) {
    const CodecResult result =
        makeAt(lists().encoders, index, &ICodecComponent::CreateEncoderObject, encoder);
    if (result == CodecResult::ok) {
        const bool flag = lists().encoders[index].component->GetBool(codec_property::kEncoderFlag);
        (*encoder)->SetBool(codec_property::kEncoderFlag, flag);
    }
    return result;
}

CodecResult CCodecMain::CreateHandlerForFile(std::u16string_view path,
                                             ComPtr<ICodecObject>* handler) {
    const std::u16string extension = extensionOf(path);
    if (extension.empty() || !handler) return CodecResult::invalidArgument;
    *handler = nullptr;
    const auto codec = std::ranges::find_if(lists().handlers, isFor(extension));
    if (codec == lists().handlers.end()) return CodecResult::noCodecForFile;
    return guarded([&] { return codec->component->CreateHandlerObject(path, handler); });
}

CodecResult CCodecMain::GetFileInfo(std::u16string_view path, ComPtr<ICodecProperties>* info,
                                    AudioProperties* properties) {
    if (info) *info = nullptr;
    ComPtr<ICodecDecoder> decoder;
    CodecResult result = CreateDecoderForFile(path, &decoder);
    if (result != CodecResult::ok) return result;
    return guarded([&] {
        result = decoder->Open(path, kOpenForInfo);
        if (result != CodecResult::ok) return result;
        std::int64_t length = 0;
        result = decoder->GetInfo(&length);
        if (result == CodecResult::ok && properties) {
            result = decoder->GetAudioProperties(properties);
        }
        decoder->Close();
        if (result != CodecResult::ok || !info) return result;
        *info = new CodecPropertyBag;
        return (*info)->SetLong(codec_property::kLength, static_cast<LONG>(length));
    });
}

CodecResult CCodecMain::GetNamedCodecCount(DWORD* count) {
    return countOf(lists().namedCodecs, count);
}

CodecResult CCodecMain::CreateNamedCodec(std::u16string_view name,
                                         ComPtr<ICodecProperties>* codec) {
    const std::u16string extension = extensionOf(name);
    return makeFor(lists().namedCodecs, extension.empty() ? name : extension,
                   CodecResult::noNamedCodec, &ICodecComponent::CreateNamedCodecObject, codec);
}

}  // namespace tovan::pelagor
