#pragma once

#include "midi/system/midi_sys.h"

// The ports that the system lists. Each direction can be switched off for the search for faults.
class WinMIDISys : public MIDISys {
public:
    std::vector<String> ListInputs() override;
    std::unique_ptr<WindowsMIDIInDevice> OpenInput(int index, MIDIInCallback& listener) override;

protected:
    std::vector<String> ListPorts() override;
    std::unique_ptr<MIDIOutputDevice> OpenPort(int index, OpenResult& result,
                                               String& error) override;
};

void CreateMIDISystem();

// Gives the user's settings to the program's own synthesiser, before outputs that it plays are
// opened.
void SetUpSynthesiser();
// Its sounds are many: they are read from the disk while nothing plays yet.
void LoadSynthesiser();
