#pragma once

#include <memory>
#include <string>

#include "launcher/foundation/ref_ptr.h"
#include "platform/system/shared_objects.h"
#include "platform/window/error_guard.h"
#include "platform/window/message_record.h"

namespace tovan::launcher {

class XMLSkin;
class XMLWindow;

/// The program, as the skin engine knows it: its names, its language, its skin and its main window.
/// The launcher's own application derives from this.
class TovanSkinApp {
  public:
    /// By which processes of the program find each other.
    struct InstanceNames {
        std::u16string name;
        std::u16string instanceMutexName;
        std::u16string sharedMemoryMutexName;
        std::u16string sharedMemoryName;
    };

    /// Becomes the program's application object. While it lives, errors that reach the guard are
    /// logged and shown in the user's words.
    explicit TovanSkinApp(std::u16string name, std::u16string instanceMutexName = {},
                          std::u16string sharedMemoryMutexName = {},
                          std::u16string sharedMemoryName = {});
    TovanSkinApp(const TovanSkinApp&) = delete;
    TovanSkinApp& operator=(const TovanSkinApp&) = delete;
    virtual ~TovanSkinApp();

    /// Start-up: registers the controls and loads the main skin. False when that fails; errors have
    /// been shown then.
    virtual bool InitInstance();
    /// Shut-down; returns the exit code.
    virtual int ExitInstance() { return 0; }

    /// Null when a process of the user holds one of that name already, or when it cannot be made.
    [[nodiscard]] static std::unique_ptr<NamedMutex> CreateInstanceMutex(std::u16string_view name);

    /// What the user reads as the program's name.
    virtual const std::u16string& GetAppName() const;
    void setAppName(std::u16string name) { appName_ = std::move(name); }
    /// With a separator at its end.
    const std::u16string& programFolder() const { return programFolder_; }

    /// The language of the skin's texts; 2 is English. skin_texts.h lists them.
    int languageIndex() const { return languageIndex_; }
    void setLanguageIndex(int index) { languageIndex_ = index; }
    /// The language whose fonts the skin shows; 0 is any other. See GetCharsetForLanguage().
    virtual int GetFontLanguageId() const { return 0; }

    /// The window that message boxes without an owner belong to: the one set, else the main frame.
    virtual HWND GetMainWindow() const;
    virtual void SetMainWindow(HWND window) { mainWindow_ = window; }

    /// Gets every key message of a skinned window before the window does; true when it is dealt
    /// with.
    virtual bool PreTranslateKey(const MSG&) { return false; }

    /// Whether a media centre has a folder for recorded television.
    virtual bool IsRecordedTVAvailable() const;
    // As InitInstance() found them.
    bool recordedTVAvailable() const { return recordedTVAvailable_; }
    UINT clipboardFormat() const { return clipboardFormat_; }

  protected:
    /// Registers the window classes that dialogs may name.
    virtual void PreInit() {}
    /// Puts the main skin into appSkin_.
    virtual bool LoadSkin() { return true; }

    ref_ptr<XMLSkin> appSkin_;
    /// Ends before the skin that it shows.
    ref_ptr<XMLWindow> mainFrame_;

  private:
    friend TovanSkinApp& GetSkinApp();
    /// For programs without an application object; changes nothing in the process.
    TovanSkinApp();

    InstanceNames names_;
    std::u16string appName_;
    std::u16string programFolder_;
    int languageIndex_ = 2;
    HWND mainWindow_;
    bool recordedTVAvailable_ = false;
    UINT clipboardFormat_ = 0;
    ErrorReporter reporterBefore_;
};

/// The application object made last; a plain one in programs that make none.
TovanSkinApp& GetSkinApp();

}  // namespace tovan::launcher
