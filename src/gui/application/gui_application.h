#pragma once

#include "core/application_hook.h"
#include "core/files/disk_folder.h"
#include "core/non_copyable.h"
#include "gui/application/message_poster.h"
#include "platform/types.h"

#include <atomic>
#include <memory>
#include <vector>

class Accelerator;
class EventWindow;
class SettingsStorePair;
struct MSG;

// Sees every message before the shortcuts and the windows do.
class MessageFilter {
public:
    virtual bool FilterMessage(MSG& message) = 0; // false: the message ends here

protected:
    ~MessageFilter() = default;
};

// The names that a program goes by.
struct ApplicationIdentity {
    String makerName; // also of the folder and registry key that hold its settings
    String shortName;
    String displayName;
    String name; // with the version; marks the single running copy
    String messageCaption;
};

// The one application object: it runs the message loop and knows what that needs.
class GuiApplication : public PostReceiver, NonCopyable {
public:
    explicit GuiApplication(const ApplicationIdentity& identity);
    GuiApplication(); // for programs without an identity
    ~GuiApplication() override;

    static const String& GetMakerFolderName();
    static const String& GetProductFolderName() { return GetApplicationName(); }
    static const String& GetShortName();
    static const String& GetDisplayName();
    static const String& GetApplicationName();
    static const String& GetMessageCaption();

    // --- The message loop ---

    int RunMessageLoop(); // until the program quits; answers the exit code it was given
    // Handles what waits for a dialog while long work goes on. Exceptions end there.
    static void PumpDialogMessages(HWND dialog);

    void AddMessageFilter(MessageFilter* filter);
    void RemoveMessageFilter(MessageFilter* filter);
    // The shortcuts' commands go to the window. Both stay the caller's and may be null.
    void SetAccelerator(const Accelerator* accelerator, EventWindow* window);
    void SetMDIClient(EventWindow* client) { client_ = client; }
    EventWindow* GetMDIClient() const { return client_; }
    EventWindow* GetCaptureWindow() const; // whose object holds the mouse

    // --- What the program was started with ---

    // The program first; SplitCommandLine takes it apart.
    void SetCommandLine(const String& commandLine) { commandLine_ = commandLine; }
    const String& GetCommandLine() const { return commandLine_; }
    void SetProgramFolder(const DiskFolder& folder) { programFolder_ = folder; }
    const DiskFolder& GetProgramFolder() const { return programFolder_; }

    // --- Messages from other threads ---

    void PostToApplication(intptr_t a, intptr_t b);
    bool Wake(); // true when the program is quitting
    MessagePoster& GetPoster() { return poster_; }
    void OnPost(int code, void* data, intptr_t value) override;

    // The user's and the machine's settings; read when first asked for. The numbers are trees of
    // the resource library that stand for stores not yet written, -1: none.
    SettingsStorePair& GetSettings();
    void SetDefaultSettings(int userDefaults, int machineDefaults);

    // --- What a program decides ---

    virtual void Run() = 0;
    virtual int GetExitCode() { return 0; }
    virtual void Idle(int) {} // after every message
    virtual void Quit();
    virtual void OnPosted(intptr_t, intptr_t) {}
    virtual bool AllowMultipleCopies() { return true; }
    // Another copy runs and does not answer: whether this one goes on by itself.
    virtual bool RunWhenFirstCopyUnreachable() { return true; }
    virtual bool MayEndSession() { return true; }

private:
    void HandleMessage(MSG& message);
    bool PassesFilters(MSG& message);
    bool TranslateKeys(MSG& message) const;

    String commandLine_;
    DiskFolder programFolder_;
    const Accelerator* accelerator_ = nullptr;
    EventWindow* acceleratorWindow_ = nullptr;
    EventWindow* client_ = nullptr;
    std::vector<MessageFilter*> filters_;
    std::atomic<bool> isQuitting_ = false;
    MessagePoster poster_;
    int userDefaults_ = -1;
    int machineDefaults_ = -1;
    std::unique_ptr<SettingsStorePair> settings_;
};
