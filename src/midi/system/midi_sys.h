#pragma once

#include "core/text/utf16_string.h"

#include <functional>
#include <memory>
#include <vector>

class MIDIInCallback;
class MIDIOutputDevice;
class WindowsMIDIInDevice;

// What becomes of an attempt to open an output.
enum class OpenResult {
    Opened = 0,
    Failed = 1,
    InUse = 2, // by another program
    NoSuchOutput = 3,
};

// The MIDI facilities of the machine: what there is to play on and to play from. An output's place
// in the list is its port, by which all others name it; it holds until the list is made anew.
class MIDISys {
public:
    enum class OutputKind { Port = 0, SamplePlayer = 1, None = 5 };
    struct OutputEntry {
        OutputKind kind = OutputKind::None;
        String name;       // in settings and scores
        int index = 0;     // of the system's ports
        String soundSet{}; // the name of its own set of sounds, if it says so
    };

    virtual ~MIDISys() = default;

    // The program's own, made by CreateMIDISystem at start.
    static MIDISys* Get() { return instance_.get(); }
    static void Set(std::unique_ptr<MIDISys> system) { instance_ = std::move(system); }

    // --- Outputs ---

    // A machine without any has one entry of the kind None, which says so and doesn't count.
    const std::vector<OutputEntry>& GetOutputs();
    int CountOutputs();
    void RefreshOutputs() { isListed_ = false; } // after devices have come or gone

    // The sample player goes first while there is one; null takes it away.
    using DeviceMaker = std::function<std::unique_ptr<MIDIOutputDevice>()>;
    void SetSamplePlayer(DeviceMaker maker, const String& soundSet = String());
    // How late the user has found an output to sound, in ms.
    using LatencyFinder = std::function<int(int port)>;
    void SetLatencyFinder(LatencyFinder finder) { findLatency_ = std::move(finder); }

    std::unique_ptr<MIDIOutputDevice> OpenOutput(int port, OpenResult& result, String& error);
    std::unique_ptr<MIDIOutputDevice> OpenOutputOrThrow(int port);
    // Each device gets the place of its port. Throws when one cannot be opened: those that are in
    // use or missing are passed over, any other failure leaves none open.
    void OpenDevices(const std::vector<int>& ports,
                     std::vector<std::unique_ptr<MIDIOutputDevice>>& devices);

    // --- Inputs ---

    virtual std::vector<String> ListInputs() = 0;
    // Throws a MIDIException.
    virtual std::unique_ptr<WindowsMIDIInDevice> OpenInput(int index, MIDIInCallback& listener) = 0;

protected:
    virtual std::vector<String> ListPorts() = 0;
    virtual std::unique_ptr<MIDIOutputDevice> OpenPort(int index, OpenResult& result,
                                                       String& error) = 0;

private:
    static inline std::unique_ptr<MIDISys> instance_;

    std::vector<OutputEntry> outputs_;
    bool isListed_ = false;
    DeviceMaker makeSamplePlayer_;
    String samplePlayerSounds_;
    LatencyFinder findLatency_;
};
