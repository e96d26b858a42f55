#pragma once

#include <memory>
#include <string>

#include "platform/system/shared_objects.h"
#include "platform/window/message_record.h"

namespace tovan::launcher {

/// The program, as the skin engine knows it: its names, its language and its main window. The
/// launcher's own application derives from this.
class TovanSkinApp {
  public:
    /// Becomes the program's application object.
    explicit TovanSkinApp(std::u16string name);
    TovanSkinApp(const TovanSkinApp&) = delete;
    TovanSkinApp& operator=(const TovanSkinApp&) = delete;
    virtual ~TovanSkinApp();

    /// Start-up: registers the controls and loads the main skin. False when that fails; errors have
    /// been shown then.
    bool InitInstance();
    /// Whether this is the user's only process that runs the program. It counts as that until it
    /// ends.
    bool IsFirstInstance();

    /// What the user reads as the program's name.
    const std::u16string& GetAppName() const { return displayName_.empty() ? name_ : displayName_; }
    void SetAppName(std::u16string name) { displayName_ = std::move(name); }

    /// The language of the skin's texts; 2 is English. skin_texts.h lists them.
    int languageIndex() const { return languageIndex_; }
    void SetLanguageIndex(int index) { languageIndex_ = index; }
    /// The language whose fonts the skin shows; 0 is any other. See GetCharsetForLanguage().
    virtual int GetFontLanguageId() const { return 0; }

    /// The window that message boxes without an owner belong to.
    virtual HWND GetMainWindow() const { return mainWindow_; }
    void SetMainWindow(HWND window) { mainWindow_ = window; }

    /// Gets every key message of a skinned window before the window does; true when it is dealt
    /// with.
    virtual bool PreTranslateKey(const MSG&) { return false; }

  protected:
    /// Registers the window classes that dialogs may name.
    virtual void PreInit() {}
    virtual bool LoadSkin() { return true; }

  private:
    std::u16string name_;
    std::u16string displayName_;
    int languageIndex_ = 2;
    HWND mainWindow_;
    std::unique_ptr<NamedMutex> instance_;
};

/// The application object made last; a plain one in programs that make none.
TovanSkinApp& GetSkinApp();

}  // namespace tovan::launcher
