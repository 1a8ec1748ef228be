#pragma once

#include "graphics/smoothing.h"
#include "score/painting/note_colours.h"

// What the user has chosen for the views of all scores: what they show besides the music itself,
// and how notes are entered in them. It belongs to the preferences: painters are given it, views
// and tools ask their owner.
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
    bool barInformation = false;
    bool ghostItems = true; // under the mouse: what a click would enter
    bool playbackLineWhenStopped = true;
    // What is drawn with smoothed edges: bits of graphics/smoothing.h.
    uint32_t antiAliasLevel =
        SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves | SmoothsTextLikeSystem;

    bool dragDragsPaper = true;
    bool soundsDraggedNotes = true;
    bool ignoresMiddleButton = false; // it is left to others
    bool createWithMouse = false;
    bool autoVoicesInMouseInput = false; // a second voice over notes that are longer
    bool snapsMouseInput = true;
    bool snapsTabInput = true;
    int snapValue = 256;
    bool keepsFingering = true; // pasted notes remember their strings where no tablature shows them

    // Pictures of the music for other programs.
    double copiedDotsPerInch = 300;
    bool copiesInBlack = true;
};

inline constexpr ViewOptions kUsualViewOptions; // those of a new user
