/*
 * Lists the outputs and opens devices by their position in that list. The list is built on first
 * use and kept; opening goes through CountOutputs, which makes sure that it is there.
 */
#include "midi/system/midi_sys.h"

#include "core/resources/res_id.h"
#include "midi/system/midi_exceptions.h"
#include "midi/system/midi_output_device.h"
#include "texts/midi.h"

const std::vector<MIDISys::OutputEntry>& MIDISys::GetOutputs() {
    if (isListed_) return outputs_;
    outputs_.clear();
    // The sample player, if there is one, takes position 0 and moves the ports up by one. Output 2
    // is then the port with index 1, which is why each entry keeps its own index.
    if (makeSamplePlayer_)
        outputs_.push_back({OutputKind::SamplePlayer, u"Sampler Player", 0, samplePlayerSounds_});
    int index = 0;
    for (const String& name : ListPorts())
        outputs_.push_back({OutputKind::Port, name, index++});
    // A placeholder keeps the list from being empty, so CountOutputs can look at the front; it
    // counts as 0 outputs.
    if (outputs_.empty())
        outputs_.push_back({OutputKind::None, ResId(Texts::NoPlaybackDevice).GetString()});
    isListed_ = true;
    return outputs_;
}

int MIDISys::CountOutputs() {
    const std::vector<OutputEntry>& outputs = GetOutputs();
    return outputs.front().kind == OutputKind::None ? 0 : static_cast<int>(outputs.size());
}

void MIDISys::SetSamplePlayer(DeviceMaker maker, const String& soundSet) {
    makeSamplePlayer_ = std::move(maker);
    samplePlayerSounds_ = soundSet;
    RefreshOutputs();
}

std::unique_ptr<MIDIOutputDevice> MIDISys::OpenOutput(int port, OpenResult& result, String& error) {
    result = OpenResult::NoSuchOutput;
    if (port < 0 || port >= CountOutputs()) return nullptr;
    const OutputEntry& output = outputs_[port];
    if (output.kind == OutputKind::Port) return OpenPort(output.index, result, error);
    // Only the sample player gets here, since the placeholder was turned away by the count above.
    std::unique_ptr<MIDIOutputDevice> device = makeSamplePlayer_();
    result = device ? OpenResult::Opened : OpenResult::InUse;
    return device;
}

std::unique_ptr<MIDIOutputDevice> MIDISys::OpenOutputOrThrow(int port) {
    OpenResult result = OpenResult::Opened;
    String error;
    std::unique_ptr<MIDIOutputDevice> device = OpenOutput(port, result, error);
    if (!device) throw MIDIException(error, static_cast<int>(result));
    return device;
}

void MIDISys::OpenDevices(const std::vector<int>& ports,
                          std::vector<std::unique_ptr<MIDIOutputDevice>>& devices) {
    devices.clear();
    // One place for each output, so that a device is found by its port number; outputs not asked
    // for stay null.
    devices.resize(CountOutputs());
    OpenResult worst = OpenResult::Opened;
    String error;
    for (const int port : ports) {
        OpenResult result = OpenResult::Opened;
        std::unique_ptr<MIDIOutputDevice> device = OpenOutput(port, result, error);
        if (device) {
            if (findLatency_) device->SetLatency(findLatency_(port));
            devices[port] = std::move(device);
            continue;
        }
        // This is the latest result that was not a success. Failed ends the loop and closes what
        // was opened; after the others the remaining ports are still tried.
        worst = result;
        if (result != OpenResult::Failed) continue;
        devices.clear();
        break;
    }
    // Thrown only after the loop, so unless the result was Failed the caller still has the devices
    // that did open.
    if (worst != OpenResult::Opened) throw MIDIException(error, static_cast<int>(worst));
}
