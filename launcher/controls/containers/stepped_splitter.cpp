#include "launcher/controls/containers/stepped_splitter.h"

#include <algorithm>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {

void SteppedVertSplitter::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanSplitter::ReadAttributes(attributes);
    numSteps_ = std::max(0, attributes.getCoordinate(u"numSteps"));
    stepSize_ = std::max(1, attributes.getCoordinate(u"stepSize", 1));
    const bool padded = attributes.has(u"stepSize") && attributes.has(u"stepPadSizeForScrollbar");
    pad_ = padded ? GetSystemMetrics(SM_CXVSCROLL) : 0;
}

int SteppedVertSplitter::AdjustBarPosition(int position, int) const {
    const int nearest = position <= stepSize_ + pad_ ? 1 : (position + stepSize_ / 2) / stepSize_;
    return pad_ + stepSize_ * std::min(nearest, numSteps_);
}

}  // namespace tovan::launcher
