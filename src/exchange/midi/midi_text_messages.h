#pragma once

#include "document/import/midi_import_options.h"
#include "exchange/midi/midi_in_file.h"

#include <map>
#include <optional>
#include <set>

// Messages of a channel as texts that playback sends again: "~C 64,127". What only sets up the
// sound of the stave is in the mixer already, and makes none.
class MIDITextMessages {
public:
    enum class Source { File, Keyboard }; // which sets up nothing
    MIDITextMessages(const MIDIImportOptions& options, int reverbController,
                     Source source = Source::File)
        : options_(options), reverbController_(reverbController), source_(source) {}

    // Empty for notes, and for what is not wanted.
    String MakeText(ShortMessage message);

private:
    bool IsSetUp(int kind); // the first of its kind

    const MIDIImportOptions& options_;
    int reverbController_;
    Source source_;
    std::set<int> seen_;
    std::map<int, std::optional<int>> mix_; // what the controllers of the mixer said last
};
