#pragma once

#include "launcher/controls/splitter.h"

namespace tovan::launcher {

/// A splitter whose left pane is a whole number of steps wide, one at least.
class SteppedVertSplitter : public TovanSplitterT<true> {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    int AdjustBarPosition(int position, int extent) const override;

  private:
    int numSteps_ = 0;
    int stepSize_ = 1;
    /// Room for a scroll bar.
    int pad_ = 0;
};

}  // namespace tovan::launcher
