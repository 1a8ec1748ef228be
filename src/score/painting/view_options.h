#pragma once

#include "score/painting/note_colours.h"

// What the user has chosen to see besides the music itself. For all scores; the editor keeps it in
// the preferences.
struct ViewOptions {
    bool hiddenObjects = false;
    bool pageMargins = false;
    bool partPositionsInScores = false;
    bool partPositionsInParts = true;
    // Arrows from selected objects to their places, and rulers to their staves.
    bool attachmentsInScores = true;
    bool attachmentsInParts = true;
    bool objectRulers = false;
    bool selectionRulers = false;
    bool highlights = true;
    bool noteVelocities = false; // of live playback
    NoteColours noteColours = NoteColours::OutOfRange;
};

inline ViewOptions& GetViewOptions() {
    static ViewOptions options;
    return options;
}
