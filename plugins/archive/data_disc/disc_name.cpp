#include "plugins/archive/data_disc/disc_name.h"

#include "plugins/framework/time_stamps.h"

namespace tovan::ferrow {

std::u16string DiscName::wanted() const {
    const std::u16string before = plugin::GetTimeStamp();
    std::u16string shown = valueOf(view_, &vn::IHubViewManager2::get_VolumeLabel).str();
    // The view gives the time until somebody writes a name.
    const bool isTime = shown == before || shown == plugin::GetTimeStamp();
    return isTime || shown == appender_.volumeLabel() ? u"" : shown;
}

void DiscName::show(const std::u16string& wanted) const {
    const std::u16string& name = wanted.empty() ? appender_.volumeLabel() : wanted;
    view_->put_VolumeLabel(name.empty() ? host_.hubText(hub_text::kDefaultVolumeLabel) : name);
}

void DiscName::keepDuring(const std::function<void()>& change) const {
    const std::u16string kept = wanted();
    change();
    show(kept);
}

std::u16string DiscName::toRecord() const {
    const std::u16string name = wanted();
    const std::u16string& ofDisc = appender_.volumeLabel();
    if (!name.empty()) return name;
    // When another disc was made is no name for a new one.
    const bool isNamed = appender_.isLoaded() || (!ofDisc.empty() && !plugin::isTimeStamp(ofDisc));
    return isNamed ? ofDisc : plugin::GetTimeStamp();
}

}  // namespace tovan::ferrow
