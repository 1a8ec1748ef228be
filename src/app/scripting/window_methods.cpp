// What scripts change of the program's window and its colours.

#include "app/mainwindow/vellomar_main_window.h"
#include "app/scripting/application_methods.h"
#include "interpreter/sk_method_table.h"
#include "score/painting/note_colours.h"

#include <algorithm>

namespace {

using Arguments = skRValueArray;
using MethodTable = skMethodTable<VellomarMainWindow&>;

// --- Colours of notes by their pitch, as 0xRRGGBB ---

constexpr uint32_t kColourBits = 0xffffff;
// Serves both as the largest value of a component and as the mask that clears one.
constexpr uint32_t kMost = 0xff;
// The values are shift counts and are used as template arguments below. In 0x102030 red is 0x10,
// green 0x20 and blue 0x30.
enum Component { Red = 16, Green = 8, Blue = 0 }; // where it stands

// Every change of a colour goes through here, because the colours are held outside the window and
// the open views have to be told to draw again.
void SetColour(VellomarMainWindow& window, int pitchClass, uint32_t colour) {
    SetPitchSpectrumColour(pitchClass, colour);
    window.RefreshViews();
}

// Shifted down; what stands above it comes along.
template <int Shift>
bool GetColour(VellomarMainWindow&, const Arguments& arguments, skRValue& result) {
    // With 0x102030, a shift of 16 gives 0x10 and a shift of 8 gives 0x1020. A shift of 0 gives
    // the whole colour.
    result = static_cast<int32_t>(GetPitchSpectrumColour(arguments[0].ToInteger()) >> Shift);
    return true;
}

bool SetWholeColour(VellomarMainWindow& window, const Arguments& arguments, skRValue&) {
    // The mask drops what lies above the 24 bits of the colour, so -1 is stored as 0xffffff.
    SetColour(window, arguments[0].ToInteger(),
              static_cast<uint32_t>(arguments[1].ToInteger()) & kColourBits);
    return true;
}

template <int Shift>
bool SetComponent(VellomarMainWindow& window, const Arguments& arguments, skRValue&) {
    const int index = arguments[0].ToInteger();
    // Limited while still signed: -5 becomes 0 and 300 becomes 255. Cast first, -5 would be a huge
    // number and end up as 255.
    const auto value =
        static_cast<uint32_t>(std::clamp(arguments[1].ToInteger(), 0, static_cast<int>(kMost)));
    // Clears the eight bits of one component and puts the new value there, leaving the other two
    // alone. Green set to 255 turns 0x102030 into 0x10ff30.
    SetColour(window, index, (GetPitchSpectrumColour(index) & ~(kMost << Shift)) | value << Shift);
    return true;
}

// --- The rest ---

template <bool IsShown, int... Commands>
bool ShowToolWindows(VellomarMainWindow& window, const Arguments&, skRValue&) {
    (window.ShowToolWindow(Commands, IsShown), ...);
    return true;
}

bool ResetTextures(VellomarMainWindow& window, const Arguments&, skRValue&) {
    // Begins with the defaults and carries over the dialog entry from the present scheme, so
    // everything in the scheme except that entry is reset.
    ColourScheme scheme;
    scheme.At(ColourScheme::Dialog) = window.GetColourScheme().At(ColourScheme::Dialog);
    window.SetColourScheme(scheme);
    return true;
}

} // namespace

// The getters and setters for components are one template each, told apart by the shift. The
// setters need both the index and the value, hence the two arguments.
bool CallColourMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result) {
    static const MethodTable methods = {
        {u"GetPitchSpectrumColor", {1, 1, GetColour<0>}},
        {u"GetPitchSpectrumColorRed", {1, 1, GetColour<Red>}},
        {u"GetPitchSpectrumColorGreen", {1, 1, GetColour<Green>}},
        {u"GetPitchSpectrumColorBlue", {1, 1, GetColour<Blue>}},
        {u"SetPitchSpectrumColor", {2, 2, SetWholeColour}},
        {u"SetPitchSpectrumColorRed", {2, 2, SetComponent<Red>}},
        {u"SetPitchSpectrumColorGreen", {2, 2, SetComponent<Green>}},
        {u"SetPitchSpectrumColorBlue", {2, 2, SetComponent<Blue>}},
    };
    return methods.Call(name, window, arguments, result);
}

// The commands in the template arguments are expanded into one ShowToolWindow call for each, from
// left to right. DisableToolWindows thus hides seven windows, and another window is added by
// naming its command in that list.
bool CallWindowMethod(const String& name, VellomarMainWindow& window,
                      const skRValueArray& arguments, skRValue& result) {
    constexpr int any = MethodTable::kAnyNumber;
    static const MethodTable methods = {
        {u"ShowMixer", {0, any, ShowToolWindows<true, Command::Mixer>}},
        {u"HideMixer", {0, any, ShowToolWindows<false, Command::Mixer>}},
        {u"DisableToolWindows",
         {0, any,
          ShowToolWindows<false, Command::Properties, Command::Keypad, Command::Navigator,
                          Command::Mixer, Command::Video, Command::Playback, Command::Parts>}},
        {u"SetDefaultTextures", {0, any, ResetTextures}},
    };
    return methods.Call(name, window, arguments, result);
}
