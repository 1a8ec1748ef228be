#pragma once

#include "score/housestyle/house_style_merge.h"

class Music;
class ScoreInStream;
class ScoreOutStream;

// What to take over from another score's house style.
struct HouseStyleImport {
    bool engravingRules = false; // and with them the score's options
    bool textStyles = false;
    bool symbols = false;
    bool clefs = false;
    bool lines = false;
    bool noteStyles = false;
    bool pens = false;
    bool staveTypes = false;
    bool keywords = false; // the playback dictionary
    bool spacing = false;
    bool chordNames = false;
    bool partAppearance = false; // for new parts: the score's part of the house style

    MergeMode mode = MergeMode::Replace;

    static HouseStyleImport Everything();
    // What every score must have.
    static HouseStyleImport MissingStyles();
    // Adds what the chosen definitions refer to.
    void AddDependencies();
};

// The house style that travels from score to score: the score's definitions, engraving rules and
// playback dictionary, without its music. `version` counts the changes of this form.
constexpr int kHouseStyleVersion = 5;
void WriteHouseStyle(ScoreOutStream& stream, const Music& music);
// For the edit's part. Parts have rules and spacing of their own, and share the definitions.
void ImportHouseStyle(ScoreInStream& stream, int version, Music& music,
                      const HouseStyleImport& import, const EditContext& edit);
