#pragma once

#include <map>

#include "plugins/audio/options/link.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/framework/option_pages.h"

namespace tovan::brantor {

class EncoderPage final : public plugin::PluginOptionPage {
  public:
    enum Control { kLink = 1124, kKind = 1126, kQuality, kArtistAlbum = 1130 };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    const MessageMap& messages() const override;
    void save() override;
    void OnKindChange();
    void OnLink();

    void show(const EncoderSettings& encoder, bool artistAlbum);
    void showQualities(const EncoderSettings& encoder);
    EncoderSettings chosen() const;
    /// Of a page about the MP3 encoder; most editions have none.
    std::u16string address() const;

    Link link_;
    EncoderKind shown_{};
    /// Chosen for other kinds meanwhile.
    std::map<EncoderKind, int> qualities_;
};

}  // namespace tovan::brantor
