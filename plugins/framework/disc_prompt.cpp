/*
 * Words the questions for a disc and puts them to the launcher's dialogs. promptForDisc() first
 * settles the text: that of the plug-in, a list of media made by DescribeWritableMedia(), or none,
 * which leaves the wording to the launcher. The functions on erasing ask the same dialogs for a
 * further interface and answer false without it. insist() repeats a question until it is agreed to
 * or the user confirms giving up.
 */
#include "plugins/framework/disc_prompt.h"

#include "launcher/hubapi/interfaces/disc_eraser.h"
#include "launcher/hubapi/interfaces/medium_texts.h"

namespace tovan::plugin {
namespace {

constexpr MediaPhysicalType kDvdMinus = MPT_DVDMR | MPT_DVDMRW;
constexpr MediaPhysicalType kDvdPlus = MPT_DVDPR | MPT_DVDPRW | MPT_DVDPR9;

std::u16string question(const PluginHost& host, const DriveFacts& drive, NeedMediaType needed,
                        const DiscPrompt& prompt) {
    // The list is made only when the plug-in has no text of its own, gives words for an empty list
    // and needs no CD. Otherwise its text goes back, even if that is empty.
    if (!prompt.text.empty() || prompt.noWritableMedia.empty() || (needed & NMT_CD)) {
        return prompt.text;
    }
    const std::u16string media = DescribeWritableMedia(host, drive, prompt.noWritableMedia);
    return prompt.advice.empty() ? media : media + u'\n' + prompt.advice;
}

}  // namespace

std::u16string DescribeWritableMedia(const PluginHost& host, const DriveFacts& drive,
                                     std::u16string_view noWritableMedia,
                                     MediaPhysicalType suitable) {
    const auto refuses = [&](MediaPhysicalType family) {
        // A blank DVD-R is refused by a drive that writes only DVD+R, but not by one that writes
        // DVD-RW, as one medium of the family is enough.
        return (drive.blankDisc & family) && !(drive.writes & family);
    };
    if (refuses(kDvdMinus)) {
        return host.hubText(hub_text::kWrongDvdFamily, u"-", u"+", drive.description);
    }
    if (refuses(kDvdPlus)) {
        return host.hubText(hub_text::kWrongDvdFamily, u"+", u"-", drive.description);
    }
    const MediaPhysicalType meant = drive.writes & suitable;
    // If the drive writes only DVD+R and only DVD-R is suitable, they share nothing, so DVD+R is
    // listed.
    const MediaPhysicalType listed = meant != MPT_None ? meant : drive.writes;
    std::u16string list;
    for (const auto& [medium, name] : hub_text::kMediumNames) {
        if (listed & medium) list += (list.empty() ? u"" : u", ") + host.hubText(name);
    }
    return host.hubText(hub_text::kInsertOneOf, drive.description,
                        list.empty() ? noWritableMedia : list);
}

std::u16string objectionTo(const PluginHost& host, MediaPhysicalType disc, bool isBlank,
                           NeedMediaType needed) {
    return host.hubText(hub_text::objectionTo(isBlank, true, needed),
                        host.hubText(hub_text::mediumName(disc))) +
           u"\n\n";
}

bool promptForDisc(const TaskHost& host, IUnknown& drive, const DriveFacts& facts,
                   NeedMediaType needed, const DiscPrompt& prompt) {
    const std::u16string text = question(host, facts, needed, prompt);
    const auto media = static_cast<LONG>(needed);
    // Cancel stands until the dialog answers, and a failed call counts as giving up.
    PromptMediaResult answer = PMR_Cancel;
    const HRESULT result =
        text.empty() ? host.dialogs().PromptForMedia(&drive, media, &answer)
                     : host.dialogs().PromptForMediaWithText(&drive, text, media, &answer);
    return SUCCEEDED(result) && answer == PMR_Retry;
}

bool erasingWouldDo(const TaskHost& host, IUnknown& drive, NeedMediaType needed) {
    const auto eraser = ComPtr(&host.dialogs()).query<IHubDiscEraser>();
    VARIANT_BOOL canOffer = false;
    return eraser &&
           SUCCEEDED(eraser->CanOfferErase(&drive, static_cast<LONG>(needed), &canOffer)) &&
           canOffer;
}

bool offerErase(const TaskHost& host, IUnknown& drive, std::u16string_view note) {
    const auto eraser = ComPtr(&host.dialogs()).query<IHubDiscEraser>();
    VARIANT_BOOL erased = false;
    return eraser && SUCCEEDED(eraser->OfferErase(&drive, note, &erased)) && erased;
}

bool confirmsAbandoning(const TaskHost& host) {
    // A program that ends gives no answer, and must not be asked again.
    return host.messageBox(host.hubText(hub_text::kAskAbandon), MB_YESNO | MB_ICONQUESTION,
                           host.verbs(hub_text::kVerbStop, hub_text::kVerbGoOn)) != IDNO;
}

bool insist(const TaskHost& host, const std::function<bool()>& question) {
    while (!question()) {
        // A no here leads back to the question.
        if (confirmsAbandoning(host)) return false;
    }
    return true;
}

}  // namespace tovan::plugin
