/*
 * Runs the message loop and holds what it consults: filters, the MDI client and the shortcuts. A
 * message passes the filters, then the key translation, and only what neither takes is dispatched
 * to its window; Idle follows in either case. Other threads reach the loop through poster_, whose
 * messages come back in OnPost. The names live in one static identity outside the object, so the
 * static getters work without it.
 */
#include "gui/application/gui_application.h"

#include "core/settings/settings_store_pair.h"
#include "gui/application/accelerator.h"
#include "gui/event_window.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "platform/mdi.h"
#include "platform/menus.h"
#include "platform/window.h"

#include <algorithm>

namespace {

constexpr unsigned kPosterSlots = 1000;
enum PostCode { kWakeUp = 100, kPosted = 101 };

ApplicationIdentity& Identity() {
    // Never deleted, so that the names can still be read while other static objects are destroyed.
    static auto* const identity = new ApplicationIdentity;
    return *identity;
}

ResId DefaultTree(int number) {
    return number < 0 ? ResId() : ResId(number);
}

} // namespace

// The other constructor runs first and sets up the poster and the hook; the names are filled in
// after it.
GuiApplication::GuiApplication(const ApplicationIdentity& identity) : GuiApplication() {
    Identity() = identity;
    String::SetAppName(identity.shortName);
}

GuiApplication::GuiApplication() : poster_(kPosterSlots) {
    // The hook lets code that knows nothing of this class post to the application; it is taken
    // back in the destructor.
    SetApplication(this, [](GuiApplication& application, intptr_t a, intptr_t b) {
        application.PostToApplication(a, b);
    });
}

GuiApplication::~GuiApplication() {
    SetApplication(nullptr, nullptr);
}

const String& GuiApplication::GetMakerFolderName() {
    return Identity().makerName;
}
const String& GuiApplication::GetShortName() {
    return Identity().shortName;
}
const String& GuiApplication::GetDisplayName() {
    return Identity().displayName;
}
const String& GuiApplication::GetApplicationName() {
    return Identity().name;
}
const String& GuiApplication::GetMessageCaption() {
    return Identity().messageCaption;
}

int GuiApplication::RunMessageLoop() {
    MSG message{};
    // GetMessage answers 0 for WM_QUIT, which ends the loop; wParam then holds the code given to
    // PostQuitMessage.
    while (GetMessage(&message, nullptr, 0, 0)) {
        HandleMessage(message);
        Idle(0);
    }
    return static_cast<int>(message.wParam);
}

// A filter may take itself away while it looks at a message.
bool GuiApplication::PassesFilters(MSG& message) {
    for (size_t i = 0; i < filters_.size();) {
        MessageFilter* const filter = filters_[i];
        if (!filter->FilterMessage(message)) return false;
        // Moves on only if the filter is still in its place. When B of A, B, C removes itself at
        // index 1, C slides to index 1 and is asked next instead of being skipped.
        if (i < filters_.size() && filters_[i] == filter) ++i;
    }
    return true;
}

bool GuiApplication::TranslateKeys(MSG& message) const {
    // The MDI client comes first, so its system keys win over the same keys in the program's own
    // table.
    if (client_ && TranslateMDISysAccel(client_->GetHandle(), &message)) return true;
    return accelerator_ && acceleratorWindow_ &&
           TranslateAccelerator(acceleratorWindow_->GetHandle(), accelerator_->GetHandle(),
                                &message);
}

void GuiApplication::HandleMessage(MSG& message) {
    if (!PassesFilters(message) || TranslateKeys(message)) return;
    TranslateMessage(&message);
    DispatchMessage(&message);
}

void GuiApplication::PumpDialogMessages(HWND dialog) {
    MSG message;
    while (PeekMessage(&message, dialog, 0, 0, PM_REMOVE)) {
        try {
            // Keys that the dialog uses to move between its controls are done here and must not be
            // dispatched again.
            if (IsDialogMessage(dialog, &message)) continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
        } catch (const std::exception&) {
        }
    }
}

void GuiApplication::AddMessageFilter(MessageFilter* filter) {
    filters_.push_back(filter);
}

void GuiApplication::RemoveMessageFilter(MessageFilter* filter) {
    std::erase(filters_, filter);
}

void GuiApplication::SetAccelerator(const Accelerator* accelerator, EventWindow* window) {
    accelerator_ = accelerator;
    acceleratorWindow_ = window;
}

EventWindow* GuiApplication::GetCaptureWindow() const {
    return FindWindowObject(GetCapture());
}

void GuiApplication::PostToApplication(intptr_t a, intptr_t b) {
    // The first number travels in the pointer field of the slot; OnPost casts it back.
    poster_.Post(this, kPosted, reinterpret_cast<void*>(a), b);
}

bool GuiApplication::Wake() {
    // OnPost ignores this code. The message only makes GetMessage return, so that the loop goes
    // round and calls Idle.
    if (!isQuitting_) poster_.Post(this, kWakeUp);
    return isQuitting_;
}

void GuiApplication::OnPost(int code, void* data, intptr_t value) {
    if (code == kPosted) OnPosted(reinterpret_cast<intptr_t>(data), value);
}

SettingsStorePair& GuiApplication::GetSettings() {
    // Made once with the numbers known at this moment, so SetDefaultSettings has an effect only
    // before the first call.
    if (!settings_)
        settings_ = std::make_unique<SettingsStorePair>(GetMakerFolderName(), GetApplicationName(),
                                                        DefaultTree(userDefaults_),
                                                        DefaultTree(machineDefaults_));
    return *settings_;
}

void GuiApplication::SetDefaultSettings(int userDefaults, int machineDefaults) {
    userDefaults_ = userDefaults;
    machineDefaults_ = machineDefaults;
}

void GuiApplication::Quit() {
    // From here on Wake posts nothing more and tells its callers to stop. PostQuitMessage works on
    // the calling thread's queue, so this belongs on the thread of the loop.
    isQuitting_ = true;
    PostQuitMessage(0);
}
