#pragma once

#include "core/text/text.h"
#include "exchange/midi/midi_text_messages.h"
#include "sounds/midi_in_event.h"

#include <array>
#include <cstdint>
#include <vector>

class EditContext;
class Stave;

// The pedal and the other controllers of a recording: texts that are not shown, and that playback
// sends again.
class PlayedControls {
public:
    explicit PlayedControls(const MIDIImportOptions& options);

    // At a position of the score.
    void Take(const MIDIInEvent& event, int32_t position);
    // Those of an earlier recording go where its notes go.
    void Write(const Stave& stave, int32_t start, int32_t end, bool replaces,
               const EditContext& edit) const;

private:
    bool IsNews(const MIDIInEvent& event);

    struct Control {
        int32_t position;
        String text;
    };
    std::vector<Control> controls_;
    MIDITextMessages messages_;
    std::array<int, 128> values_; // of the controllers
};
