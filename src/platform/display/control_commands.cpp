/*
 * Turns a line of text into an action on the program and a reply. RunCommand splits the line,
 * looks its first word up in kCommands and calls that entry with both the words and the rest of
 * the line. Commands for keys, pointer, text and closing only push events into the InputQueue, so
 * their "ok" says that the input is queued, not that a window has handled it. The listings walk
 * the window tree or the menu and put tab-separated lines before the "ok". The others act at once
 * on the display, the menu, the test ports or the preset files.
 */
#include "platform/display/control_commands.h"

#include "platform/base/native_text.h"
#include "platform/display/headless_display.h"
#include "platform/display/preset_files.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/menus.h"
#include "platform/menus/menu.h"
#include "platform/menus/menu_tracking.h"
#include "platform/midi/test_ports.h"
#include "platform/rectangles.h"
#include "platform/shell/dropped_files.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/compositor.h"
#include "platform/window/input_queue.h"
#include "platform/window/interface_text.h"
#include "platform/window/keyboard.h"
#include "platform/window/window_class.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <utility>
#include <vector>

namespace platform {
namespace {

using Kind = InputEvent::Kind;
using Words = std::vector<std::string_view>;

// Also the last line of a listing, which tells the reader where the answer ends.
const std::string kOk = "ok\n";

std::string Error(std::string_view reason) {
    return "error " + std::string(reason) + "\n";
}

// The words are views into the line, so they must not outlive its text. Runs of spaces give no
// empty words.
Words Split(std::string_view line) {
    Words words;
    for (size_t at = 0; at < line.size();) {
        // Without another space find gives npos; the minimum makes that the end of the line and
        // keeps end + 1 from wrapping to 0.
        size_t end = std::min(line.find(' ', at), line.size());
        if (end > at) words.push_back(line.substr(at, end - at));
        at = end + 1;
    }
    return words;
}

// The whole word must be a decimal number: "12px" and "+5" fail, "-5" passes. On failure the
// number may already have been written, as with "12px".
bool Parse(std::string_view word, int& number) {
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    return error == std::errc() && end == word.data() + word.size();
}

// Anything but "right" and "middle" counts as left, which lets "click 10 20 double" put "double"
// where the button would be.
int ButtonNamed(std::string_view name) {
    return name == "right" ? 1 : name == "middle" ? 2 : 0;
}

void SendKey(const KeyboardKey& key, bool down) {
    InputEvent event;
    event.kind = down ? Kind::KeyDown : Kind::KeyUp;
    event.key = key.key;
    event.scanCode = key.scanCode;
    event.extended = key.extended;
    InputQueue::Get().Push(event);
}

// "ctrl+shift+s" as its keys, modifiers first.
bool ParseKeys(std::string_view name, std::vector<const KeyboardKey*>& keys) {
    while (!name.empty()) {
        // The whole remainder is tried first, so that a key whose own name ends in a plus is not
        // cut there.
        const bool isLast = FindKeyByName(name); // "num+" is a key, too
        // Searching from index 1 leaves a leading plus as part of a key's name. "ctrl+shift+s" is
        // cut at 4, leaving "shift+s", then at 5, leaving "s".
        size_t plus = isLast ? std::string_view::npos : name.find('+', 1);
        const KeyboardKey* key = FindKeyByName(name.substr(0, plus));
        if (!key) return false;
        keys.push_back(key);
        name = plus == std::string_view::npos ? std::string_view() : name.substr(plus + 1);
    }
    return !keys.empty();
}

// Several keys are pressed one after the other.
std::string Key(const Words& words, bool down, bool up) {
    if (words.size() < 2) return Error("key NAME");
    for (size_t i = 1; i < words.size(); i++) {
        std::vector<const KeyboardKey*> keys;
        // Names are checked as they come: with an unknown third word, the keys of the first two
        // are already queued when the error is returned.
        if (!ParseKeys(words[i], keys)) return Error("no key " + std::string(words[i]));
        if (down)
            for (const KeyboardKey* key : keys)
                SendKey(*key, true);
        // Releases run backwards, so modifiers stay down until the keys they modify are up: ctrl+s
        // sends ctrl down, s down, s up, ctrl up.
        if (up)
            for (auto key = keys.rbegin(); key != keys.rend(); ++key)
                SendKey(**key, false);
    }
    return kOk;
}

// Plays each UTF-16 unit as strokes of the key that bears it. A unit that no key bears goes in as
// a Text event instead.
std::string Type(const std::u16string& text) {
    const KeyboardKey& shift = *FindKey(VK_SHIFT, false);
    for (WCHAR unit : text) {
        const KeyboardKey* key = FindKeyByCharacter(unit);
        if (!key) {
            InputEvent event;
            event.kind = Kind::Text;
            event.text = unit;
            InputQueue::Get().Push(event);
            continue;
        }
        // The key was found by this character, so if it is not the plain one, shift is held around
        // the stroke.
        bool isShifted = key->plain != unit;
        if (isShifted) SendKey(shift, true);
        SendKey(*key, true);
        SendKey(*key, false);
        if (isShifted) SendKey(shift, false);
    }
    return kOk;
}

std::string Compose(const std::u16string& text) {
    InputEvent event;
    event.kind = Kind::Compose;
    event.text = text;
    // Empty text is pushed as well, since that is how a composition is given up.
    InputQueue::Get().Push(event);
    return kOk;
}

std::string Close() {
    InputEvent event;
    event.kind = Kind::Close;
    InputQueue::Get().Push(event);
    return kOk;
}

void SendPointer(Kind kind, POINT at, int button = 0, bool startsClick = false) {
    InputEvent event;
    event.kind = kind;
    event.at = at;
    event.button = button;
    event.startsClick = startsClick;
    InputQueue::Get().Push(event);
}

std::string Click(const Words& words) {
    POINT at{};
    if (words.size() < 3 || !Parse(words[1], at.x) || !Parse(words[2], at.y))
        return Error("click X Y");
    int button = words.size() > 3 ? ButtonNamed(words[3]) : 0;
    // Looks at the last word, so "double" works with a button before it or without one.
    bool isDouble = words.back() == "double";
    // The pointer arrives before the button goes down, as it would with a real mouse.
    SendPointer(Kind::PointerMove, at);
    for (int i = 0; i < (isDouble ? 2 : 1); i++) {
        // Only the first press is marked as starting a click; the second press of a double click
        // is not.
        SendPointer(Kind::ButtonDown, at, button, i == 0);
        SendPointer(Kind::ButtonUp, at, button);
    }
    return kOk;
}

std::string Move(const Words& words) {
    POINT at{};
    if (words.size() != 3 || !Parse(words[1], at.x) || !Parse(words[2], at.y))
        return Error("move X Y");
    SendPointer(Kind::PointerMove, at);
    return kOk;
}

std::string Press(const Words& words, Kind kind) {
    int button = words.size() > 1 ? ButtonNamed(words[1]) : 0;
    // Takes the place from the input queue, since the command names none; a move should come
    // first.
    SendPointer(kind, InputQueue::Get().Pointer(), button);
    return kOk;
}

std::string Resize(const Words& words) {
    // The cast gives null for a native window, whose size this command does not set; the caller
    // then gets the same error as for bad numbers.
    auto* display = dynamic_cast<HeadlessDisplay*>(&Display::Get());
    SIZE size{};
    if (!display || words.size() != 3 || !Parse(words[1], size.cx) || !Parse(words[2], size.cy) ||
        size.cx <= 0 || size.cy <= 0)
        return Error("resize WIDTH HEIGHT, of a display in memory");
    display->Resize(size);
    return kOk;
}

std::string Focus(std::string_view state) {
    if (state != "on" && state != "off") return Error("focus on|off");
    SetProgramActive(state == "on");
    return kOk;
}

std::string Wheel(const Words& words) {
    int notches = 0;
    if (words.size() != 2 || !Parse(words[1], notches)) return Error("wheel NOTCHES");
    InputEvent event;
    event.kind = Kind::Wheel;
    event.at = InputQueue::Get().Pointer();
    // Windows counts 120 to a notch, so 2 notches become 240 and -1 becomes -120.
    event.amount = notches * WHEEL_DELTA;
    InputQueue::Get().Push(event);
    return kOk;
}

// One line, whatever the text holds.
std::string OneLine(std::u16string_view text) {
    std::string line = ToNative(text);
    // Tabs and line breaks inside a text would split the columns and lines of a listing. Testing
    // for c >= 0 spares the bytes of multi-byte characters, which are negative where char is
    // signed.
    std::replace_if(
        line.begin(), line.end(), [](char c) { return c >= 0 && c < ' '; }, ' ');
    return line;
}

// The "0x" in front is what SavePicture looks for when a handle is handed back to it. No window
// gives "0x0".
std::string HandleText(HWND window) {
    char text[32];
    std::snprintf(text, sizeof(text), "0x%zx", reinterpret_cast<size_t>(window));
    return text;
}

// Writes the window's own line, then those of its children, so a parent stands before what is in
// it.
void ListWindow(const WindowNode& window, std::string& list) {
    // The fourth column is a child's id and 0 for other windows. The parent column holds the owner
    // for a window that is no child, or "0x0" without one.
    RECT frame = FrameOnScreen(window);
    HWND parent = window.IsChild() ? window.parent->handle
                  : window.owner   ? window.owner->handle
                                   : nullptr;
    std::string text(GetWindowTextLength(window.handle) + 1, 0);
    std::u16string wide(text.size(), 0);
    // The buffer has room for the closing null; cutting it to the returned count drops that again.
    wide.resize(GetWindowText(window.handle, wide.data(), static_cast<int>(wide.size())));
    list += HandleText(window.handle) + '\t' + HandleText(parent) + '\t' +
            OneLine(window.windowClass->name) + '\t' +
            std::to_string(window.IsChild() ? static_cast<int>(window.id) : 0);
    for (LONG number :
         {frame.left, frame.top, static_cast<LONG>(Width(frame)), static_cast<LONG>(Height(frame))})
        list += '\t' + std::to_string(number);
    list += IsShownInTree(window) ? "\tshown\t" : "\thidden\t";
    list += OneLine(wide) + '\n';
    for (const WindowNode* child : window.children)
        ListWindow(*child, list);
}

std::string ListWindows() {
    std::string list;
    for (const WindowNode* window : Desktop().children)
        ListWindow(*window, list);
    return list + kOk;
}

// Walks the menu depth first and joins the names with slashes, as in "File/Export/PDF". Only items
// without a submenu get a line, and separators are skipped.
void ListMenu(HMENU handle, const std::string& path, std::string& list) {
    for (int i = 0; i < GetMenuItemCount(handle); i++) {
        // Takes a copy, because the message sent below lets handlers change the menu while this
        // item is still in use.
        MenuItem item = *FindMenuItem(handle, static_cast<UINT>(i), true).Item();
        if (item.IsSeparator()) continue;
        // Leaves out the shortcut behind the tab: "Save\tCtrl+S" becomes "Save". Without a tab,
        // npos takes the whole text.
        std::u16string_view name = std::u16string_view(item.text).substr(0, item.text.find(u'\t'));
        std::string place = path + OneLine(Label(name).text);
        if (!item.subMenu) {
            list += std::to_string(item.id) + '\t' + place + (item.IsEnabled() ? "\ton" : "\toff") +
                    (item.state & MF_CHECKED ? "\tchecked\n" : "\tunchecked\n");
            continue;
        }
        if (WindowNode* frame = HostedFrame()) // handlers bring a pop-up up to date when it opens
            SendMessage(frame->handle, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(item.subMenu),
                        MAKELPARAM(i, 0));
        ListMenu(item.subMenu, place + '/', list);
    }
}

std::string ListMenuItems() {
    std::string list;
    ListMenu(ReachableMenu(), "", list);
    return list + kOk;
}

// Works on the line and not on words, so that file names may contain spaces.
std::string SavePicture(std::string_view line) {
    size_t start = line.find_first_not_of(' ');
    if (start == std::string_view::npos) return Error("png FILE [HANDLE]");
    std::string file(line.substr(start));
    WindowNode* window = nullptr;
    // The last " 0x" starts the handle: "my shot.png 0x1a" is window 0x1a and file "my shot.png".
    // A file name that itself contains " 0x" is therefore cut there.
    size_t mark = file.rfind(" 0x");
    if (mark != std::string::npos) {
        window = FindNode(reinterpret_cast<HWND>(std::strtoull(file.c_str() + mark, nullptr, 16)));
        if (!window) return Error("no such window");
        file.resize(mark);
    }
    const PixelSurface& screen = ScreenPixels();
    if (!window) return screen.SavePng(file.c_str()) ? kOk : Error("cannot write the file");

    // A child is cut out of the surface of its top-level window, so it is that window which must
    // have one.
    const WindowNode& top = TopLevelOf(*window);
    if (!top.surface) return Error("the window is hidden");
    // From the screen to the top-level window's own corner: a child at 150 in a window at 100
    // starts at 50. Then from units to pixels.
    RECT area = Moved(FrameOnScreen(*window), -top.frame.left, -top.frame.top);
    area = top.surface->Scale().ToPixels(area);
    // A child may reach beyond its top-level window; without the cut the rows below would be read
    // outside the surface.
    area = Intersection(area, {0, 0, top.surface->Width(), top.surface->Height()});
    PixelSurface part(Width(area), Height(area));
    for (int y = 0; y < part.Height(); y++)
        std::copy_n(std::as_const(*top.surface).Row(area.top + y) + area.left, part.Width(),
                    part.Row(y));
    return part.SavePng(file.c_str()) ? kOk : Error("cannot write the file");
}

// Takes the words by value because it removes the time stamp, after which the status is always
// word 1.
std::string PlayKeyboard(Words words) {
    std::optional<uint32_t> time;
    if (words.size() > 1 && words[1].starts_with('@')) {
        const std::string_view stamp = words[1].substr(1);
        std::from_chars(stamp.data(), stamp.data() + stamp.size(), time.emplace());
        words.erase(words.begin() + 1);
    }
    uint32_t message = 0;
    for (size_t i = 1; i < words.size(); ++i) {
        const std::string_view word = words[i];
        uint8_t byte = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), byte, 16);
        // A word that is no hexadecimal byte clears the status gathered so far. Later words fill
        // only higher bytes, so the check below still refuses the message.
        if (error != std::errc() || end != word.data() + word.size()) message = 0;
        // The status goes into the lowest byte: "90 3c 64" becomes 0x643c90.
        message |= byte << 8 * (i - 1);
    }
    // One to three bytes, the first with its top bit set, as a MIDI status has it.
    const bool isMessage = words.size() >= 2 && words.size() <= 4 && message & 0x80;
    if (!isMessage) return Error("midi [@MS] STATUS [DATA [DATA]]");
    TestPorts::Get().Play(message, time);
    return kOk;
}

std::string Choose(const Words& words) {
    int id = 0;
    // The order matters: nothing is chosen unless the number could be read.
    const bool isChosen =
        words.size() == 2 && Parse(words[1], id) && ChooseMenuItem(static_cast<UINT>(id));
    return isChosen ? kOk : Error("no such menu item, or it is off");
}

struct Command {
    std::string_view name;
    // The words begin with the name; the rest is the line behind it as it came.
    std::string (*run)(const Words& words, std::string_view rest);
};
using Rest = std::string_view;
// Entries that need spaces kept, such as "text", "drop" and "png", use the rest; those with
// separate arguments use the words. Names must match in full, so "key" and "keydown" do not clash
// whatever their order.
constexpr Command kCommands[] = {
    {"key", [](const Words& words, Rest) { return Key(words, true, true); }},
    {"keydown", [](const Words& words, Rest) { return Key(words, true, false); }},
    {"keyup", [](const Words& words, Rest) { return Key(words, false, true); }},
    {"text", [](const Words&, Rest rest) { return Type(FromNative(rest)); }},
    {"compose", [](const Words&, Rest rest) { return Compose(FromNative(rest)); }},
    {"move", [](const Words& words, Rest) { return Move(words); }},
    {"press", [](const Words& words, Rest) { return Press(words, Kind::ButtonDown); }},
    {"release", [](const Words& words, Rest) { return Press(words, Kind::ButtonUp); }},
    {"click", [](const Words& words, Rest) { return Click(words); }},
    {"wheel", [](const Words& words, Rest) { return Wheel(words); }},
    {"resize", [](const Words& words, Rest) { return Resize(words); }},
    {"drop",
     [](const Words&, Rest rest) {
         // The file has to be added before the delivery that hands it over.
         AddDroppedFile(FromNative(rest));
         DeliverDroppedFiles();
         return kOk;
     }},
    {"focus", [](const Words&, Rest rest) { return Focus(rest); }},
    {"windows", [](const Words&, Rest) { return ListWindows(); }},
    {"menu", [](const Words&, Rest) { return ListMenuItems(); }},
    {"choose", [](const Words& words, Rest) { return Choose(words); }},
    {"midi", [](const Words& words, Rest) { return PlayKeyboard(words); }},
    {"midiplug",
     [](const Words&, Rest rest) { return TestPorts::Get().SetPlugged(rest == "on"), kOk; }},
    {"midibreak", [](const Words&, Rest) { return TestPorts::Get().Break(), kOk; }},
    {"midisent", [](const Words&, Rest) { return TestPorts::Get().TakeSent() + kOk; }},
    {"nofile", [](const Words&, Rest) { return ForgetPresetFiles(), kOk; }},
    {"file", [](const Words&, Rest rest) { return PresetFile(FromNative(rest)), kOk; }},
    {"png", [](const Words&, Rest rest) { return SavePicture(rest); }},
    {"quit", [](const Words&, Rest) { return Close(); }},
};

} // namespace

std::string RunCommand(std::string_view line) {
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n'))
        line.remove_suffix(1);
    const Words words = Split(line);
    if (words.empty()) return kOk;
    const std::string_view name = words[0];
    // Searching for the name passes over leading spaces, and one separating space is dropped:
    // "text  a" leaves " a". The minimum covers a line that ends with the name.
    const size_t restStart = std::min(line.find(name) + name.size() + 1, line.size());
    const auto command = std::ranges::find(kCommands, name, &Command::name);
    return command == std::end(kCommands) ? Error("unknown command")
                                          : command->run(words, line.substr(restStart));
}

} // namespace platform
