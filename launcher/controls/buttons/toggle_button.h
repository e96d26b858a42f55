#pragma once

#include "launcher/controls/button.h"

namespace tovan::launcher {

/// A button that stays down until it is clicked again. It sends its command instead of posting it.
class TovanToggleBttn : public TovanButton {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void SetToggled(bool toggled);
    bool IsToggled() const { return toggled_; }
    /// Only the program lets a one-way button come up again.
    void SetOneWay(bool oneWay) { oneWay_ = oneWay; }
    bool IsOneWay() const { return oneWay_; }

  protected:
    void CopyState(const XMLControlImpl& other) override;
    ButtonState state() const override;
    void PostClick() override;
    void PostPopupClick() override;

  private:
    void click(bool toggled, int code);

    bool oneWay_ = false;
    bool toggled_ = false;
};

}  // namespace tovan::launcher
