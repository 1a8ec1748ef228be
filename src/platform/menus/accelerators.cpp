// Tables of keyboard shortcuts.

#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/window.h"
#include "platform/window/activation.h"

#include <algorithm>
#include <vector>

// What an HACCEL points to. The caller owns it until DestroyAcceleratorTable.
struct AcceleratorTable {
    std::vector<ACCEL> entries;
};

using namespace platform;

namespace {

// Uses the bits of ACCEL::fVirt, so that Matches can compare the two directly.
BYTE HeldModifiers() {
    return static_cast<BYTE>((GetKeyState(VK_SHIFT) < 0 ? FSHIFT : 0) |
                             (GetKeyState(VK_CONTROL) < 0 ? FCONTROL : 0) |
                             (GetKeyState(VK_MENU) < 0 ? FALT : 0));
}

bool Matches(const ACCEL& entry, const MSG& message) {
    if (entry.key != message.wParam) return false;
    constexpr BYTE kModifiers = FSHIFT | FCONTROL | FALT;
    // A key code needs exactly the modifiers of its entry: Ctrl+S does not answer to Ctrl+Shift+S.
    // For a character only Alt counts, as it decides which message arrives; Shift is already part
    // of the character.
    if (entry.fVirt & FVIRTKEY)
        return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) &&
               (entry.fVirt & kModifiers) == HeldModifiers();
    return message.message == (entry.fVirt & FALT ? WM_SYSCHAR : WM_CHAR);
}

// A disabled command uses the key up without being sent.
bool IsAvailable(HWND window, UINT command) {
    HMENU menu = GetMenu(window);
    MenuPlace place = FindMenuItem(menu, command, false);
    // A command that stands in no menu cannot be greyed there, so it counts as available.
    if (!place.menu) return true;
    HMENU holder = place.menu->handle;
    MenuPlace parent = FindParentOf(menu, holder);
    if (parent.menu)
        SendMessage(window, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(holder),
                    MAKELPARAM(parent.index, 0));
    // The handler of WM_INITMENUPOPUP may grey items or rebuild the menu, which would leave the
    // first place pointing at nothing, so the item is looked up again.
    place = FindMenuItem(menu, command, false);
    return !place.menu || place.Item()->IsEnabled();
}

} // namespace

HACCEL CreateAcceleratorTable(const ACCEL* entries, int count) {
    return entries && count > 0 ? new AcceleratorTable{{entries, entries + count}} : nullptr;
}

BOOL DestroyAcceleratorTable(HACCEL table) {
    delete table;
    return table != nullptr;
}

int CopyAcceleratorTable(HACCEL table, ACCEL* entries, int capacity) {
    if (!table) return 0;
    auto count = static_cast<int>(table->entries.size());
    // Without a buffer the answer is the room needed.
    if (!entries) return count;
    count = std::min(count, capacity);
    std::copy_n(table->entries.begin(), count, entries);
    return count;
}

int TranslateAccelerator(HWND window, HACCEL table, MSG* message) {
    if (!table || !message || message->message < WM_KEYFIRST || message->message > WM_KEYLAST)
        return 0;
    auto found = std::find_if(table->entries.begin(), table->entries.end(),
                              [&](const ACCEL& entry) { return Matches(entry, *message); });
    if (found == table->entries.end()) return 0;
    WORD command = found->cmd; // the table may go while the command runs
    // The 1 in the high word marks a shortcut. A matching key answers 1 even when nothing is sent,
    // so the caller does not treat it as typing.
    if (!GetCapture() && IsWindowEnabled(window) && IsAvailable(window, command))
        SendMessage(window, WM_COMMAND, MAKELONG(command, 1), 0);
    return 1;
}
