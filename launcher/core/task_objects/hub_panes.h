#pragma once

#include "launcher/core/tasks/prop_change_notifier.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"
#include "platform/com/object.h"

/// What a plug-in says about a run and its end. These objects only keep it, under the ids of
/// task_properties.h; the task's window hears of that and shows the pane.
namespace tovan::launcher {

class HubPane : public PropChangeNotifier {
  public:
    bool isShown() const { return GetBool(shown_); }
    /// Takes it down and resets it, if it is shown.
    void hide();

  protected:
    explicit HubPane(Property<bool> shown) : shown_(shown) {}

    HRESULT setShown(VARIANT_BOOL show);
    /// Notifies nothing.
    virtual void reset() = 0;

  private:
    const Property<bool> shown_;
};

class HubProgressPane final : public ComObject<IHubProgressPane>, public HubPane {
  public:
    HubProgressPane() : HubPane(progress_prop::kShown) { reset(); }

    HRESULT put_Flags(ProgressScreenFlagType flags) override;
    HRESULT put_Title(std::u16string_view title) override;
    HRESULT put_Status(std::u16string_view status) override;
    HRESULT put_Percent(LONG percent) override;
    HRESULT put_SecondsRemaining(LONG seconds) override;
    HRESULT put_ExtraProgressInfo(std::u16string_view text) override;
    HRESULT get_Aborted(VARIANT_BOOL* aborted) override;
    HRESULT Show(VARIANT_BOOL show) override { return setShown(show); }

    /// The user has stopped the run. Until it has ended, that is all there is to say of it, but for
    /// what keeps it from ending: a step that cannot be stopped.
    void abort();
    /// The run stands still until its user has answered whether to stop it. Meanwhile that is all
    /// there is to say of it, whatever its plug-in goes on telling.
    void setAwaitsAnswer(bool awaits);
    /// The same as long as it exists, while the task asks its user something.
    class Asking;
    bool awaitsAnswer() const {
        return GetBool(progress_prop::kAwaitsAnswer) || GetLong(progress_prop::kTaskQuestions) > 0;
    }

    // What its user reads of it
    std::u16string step() const;
    std::u16string details() const;
    /// 0 while nobody knows.
    int secondsLeft() const;

    NotifierType GetNotifierType() const override { return NotifierType::progressPane; }
    bool hasFlag(ProgressScreenFlagType flag) const {
        return GetLong(progress_prop::kFlags) & flag;
    }
    /// A run may also go on in front of the task's own window.
    bool coversTask() const { return isShown() && !hasFlag(PSFT_HideProgressPane); }

  private:
    void tellOfAnswer();
    template <class Id, class Value>
    HRESULT tell(Id id, const Value& value) {
        return GetBool(progress_prop::kAborted) ? S_OK : change(id, value);
    }
    template <class Id, class Value>
    HRESULT tellOfStep(Id id, const Value& value) {
        return hasFlag(PSFT_DisableCancel) ? change(id, value) : tell(id, value);
    }
    void reset() override;
};

class [[nodiscard]] HubProgressPane::Asking {
  public:
    explicit Asking(HubProgressPane& run);
    Asking(const Asking&) = delete;
    ~Asking();

  private:
    void count(LONG more);

    const ComPtr<HubProgressPane> run_;
};

class HubCompletePane final : public ComObject<IHubCompletePane>, public HubPane {
  public:
    HubCompletePane() : HubPane(complete_prop::kShown) { reset(); }

    HRESULT put_Flags(CompleteFlagType flags) override;
    HRESULT put_Text(std::u16string_view text) override;
    HRESULT Show(VARIANT_BOOL show) override { return setShown(show); }

    NotifierType GetNotifierType() const override { return NotifierType::completePane; }

  private:
    void reset() override;
};

class HubErrorPane final : public ComObject<IHubErrorPane>, public HubPane {
  public:
    HubErrorPane() : HubPane(error_prop::kShown) { reset(); }

    HRESULT put_Flags(ErrorFlagType flags) override;
    HRESULT put_Text(std::u16string_view text) override;
    HRESULT put_AdvancedText(std::u16string_view text) override;
    HRESULT put_Task(IUnknown* error) override;
    HRESULT put_ErrorExplainCode(LONG code) override;
    HRESULT Show(VARIANT_BOOL show) override { return setShown(show); }
    HRESULT put_RetryText(std::u16string_view text) override;

    NotifierType GetNotifierType() const override { return NotifierType::errorPane; }

  private:
    void reset() override;
    static void AppendLibraryVersions(std::u16string& text);
};

}  // namespace tovan::launcher
