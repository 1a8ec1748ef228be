#pragma once

#include "core/text/text.h"
#include "score/chords/custom_chord_name.h"
#include "score/notes/fret_preferences.h"
#include "score/parts/part_map.h"
#include "score/pictures/graphic_data.h"

#include <array>
#include <memory>
#include <vector>

class ChordShapeSource;

// A text font by its face.
struct MusicFontFace {
    String name;
    bool isBold = false;
    bool isItalic = false;
};

// What teachers set up in a worksheet.
struct WorksheetOptions {
    using Voices = std::array<bool, 4>;

    String exerciseInstructions;
    int32_t barsPerQuestion = 0;
    int32_t questionsPerSystem = 0;
    Voices studentVoices{true, true, true, true}; // which voices each copy shows
    Voices teacherVoices{true, true, true, true};
};

// How a part begins: the room above its first system, and the indent of its first bar. Bars have
// it; a score without any keeps it for the next ones.
struct MusicStart {
    int16_t gapAbove = 0;
    bool isGapUsual = false;
    int16_t indent = 0;

    bool operator==(const MusicStart&) const = default;
};

// What a score keeps beside its staves and its house style.
struct MusicExtras {
    PartMap<MusicStart> start;
    GraphicDataList graphics;
    MusicFontFace musicTextFont; // of signs in text
    MusicFontFace baseTextFont;
    std::vector<CustomChordName> chordNames;
    // Where transposed chord diagrams get their shapes from. Without one they are worked out.
    std::shared_ptr<ChordShapeSource> chordShapes;
    // How its user likes to play tablature: whoever opens the score tells it.
    FretPreferences frets;
    WorksheetOptions worksheet;
    String partFileNames; // the pattern for the files of extracted parts
    std::vector<int32_t> partsToExtract;
};
