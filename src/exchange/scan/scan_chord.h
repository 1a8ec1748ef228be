#pragma once

#include "exchange/scan/scan_file.h"
#include "score/notes/note_rest.h"

#include <memory>

// What a chord's or rest's record says, but for its notes.
struct ScanChord {
    explicit ScanChord(const ScanRecord& record);

    static constexpr int kTwinLength = 15; // that of the same chord on the stave above
    static constexpr int kNotesAt = 4;     // in the record's bytes

    int lengthCode;
    int dots;
    int voiceCode;
    bool isRest;
    bool startsWithLast = false; // with the chord or rest before it
    bool isGrace = false;
    bool isSmall = false;
    bool isStemUp = true;
    bool isBeamed = false;
    bool startsBeam = false;
    int arpeggio = 0; // 1 upwards, 2 downwards
    int headStyle = 0;
    uint16_t articulations = 0;

    // Without notes.
    std::shared_ptr<NoteRest> MakeItem(int16_t position, uint8_t voices, int length) const;
};
