/*
 * Lists and opens the MIDI ports of Windows on behalf of MIDISys. CreateMIDISystem installs the
 * object together with a way to look up latencies in the equipment list. The synthesiser is given
 * its settings before each output is opened, so that a port that it plays starts with the user's
 * sound font and rendering properties.
 */
#include "midi/system/win_midi_sys.h"

#include "core/logging/diagnostics_options.h"
#include "midi/system/midi_exceptions.h"
#include "midi/system/open_error.h"
#include "midi/system/windows_midi_in_device.h"
#include "midi/system/windows_midi_out_device.h"
#include "platform/synth/heard_synthesiser.h"
#include "sounds/midi_equipment.h"
#include "sounds/sound_settings.h"

namespace {

// Read once, at the first call; a change of the option counts from the next start.
bool IsInputDisabled() {
    static const bool isDisabled =
        GetDiagnosticsOption(DiagnosticsGroup::MidiDevices, u"MidiInputDisabled", false);
    return isDisabled;
}

// Kept from the first call on, as for the inputs. When it is set, ListPorts answers no names.
bool IsOutputDisabled() {
    static const bool isDisabled =
        GetDiagnosticsOption(DiagnosticsGroup::MidiDevices, u"MidiOutputDisabled", false);
    return isDisabled;
}

} // namespace

std::vector<String> WinMIDISys::ListInputs() {
    std::vector<String> names;
    const UINT count = IsInputDisabled() ? 0 : midiInGetNumDevs();
    MIDIINCAPS capabilities;
    for (UINT i = 0; i < count; ++i)
        if (midiInGetDevCaps(i, &capabilities, sizeof capabilities) == MMSYSERR_NOERROR)
            names.push_back(capabilities.szPname);
    return names;
}

// The device holds just a reference to the listener, which must outlive it. A port that doesn't
// open ends in an exception with the system's text, so a device that is answered is open.
std::unique_ptr<WindowsMIDIInDevice> WinMIDISys::OpenInput(int index, MIDIInCallback& listener) {
    auto device = std::make_unique<WindowsMIDIInDevice>(index, listener);
    const UINT result = device->Open();
    if (result != MMSYSERR_NOERROR) throw MIDIException(GetOpenError(result, midiInGetErrorText));
    return device;
}

std::vector<String> WinMIDISys::ListPorts() {
    std::vector<String> names;
    const UINT count = IsOutputDisabled() ? 0 : midiOutGetNumDevs();
    for (UINT i = 0; i < count; ++i) {
        // Cleared for each port, so that a failed call leaves an empty name and not that of the
        // port before.
        MIDIOUTCAPS capabilities{};
        midiOutGetDevCaps(i, &capabilities, sizeof capabilities);
        names.push_back(capabilities.szPname); // in any case, so that the others keep their numbers
    }
    return names;
}

std::unique_ptr<MIDIOutputDevice> WinMIDISys::OpenPort(int index, OpenResult& result,
                                                       String& error) {
    SetUpSynthesiser();
    auto device = std::make_unique<WindowsMIDIOutDevice>(index);
    const UINT opened = device->Open(error);
    // A port that is taken is told apart from other failures, as OpenDevices passes over the one
    // and gives up on the others.
    result = opened == MMSYSERR_NOERROR     ? OpenResult::Opened
             : opened == MMSYSERR_ALLOCATED ? OpenResult::InUse
                                            : OpenResult::Failed;
    if (result != OpenResult::Opened) return nullptr;
    return device;
}

void CreateMIDISystem() {
    auto system = std::make_unique<WinMIDISys>();
    // Looked up at each call, so it follows the equipment list as it stands then. A port that
    // isn't found there counts as 0 ms late.
    system->SetLatencyFinder([](int port) {
        const MIDIEquipment* const equipment = GetEquipment().FindPort(port);
        return equipment ? equipment->latency : 0;
    });
    MIDISys::Set(std::move(system));
}

void LoadSynthesiser() {
    // Settings come first, so that the sound font in force is the one that is loaded.
    SetUpSynthesiser();
    platform::HeardSynthesiser::Get().Load();
}

void SetUpSynthesiser() {
    const RenderingProperties& properties = GetRenderingProperties();
    const TextRef font = GetSoundFontSetting().path;
    platform::HeardSynthesiser::Get().SetSettings({std::u16string(font.units, font.length),
                                                   properties.sampleRate, properties.reverb,
                                                   !properties.disableSmoothing});
}
