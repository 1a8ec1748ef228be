#pragma once

#include "score/bit_mask192.h"
#include "score/lines/slur.h"
#include "view/edit/hit_object.h"

#include <optional>

// How far a drag went: since its last step, and since it began. 1/32 spaces, y grows upwards.
struct DragWay {
    int dx = 0;
    int dy = 0;
    int totalDx = 0;
    int totalDy = 0;

    static DragWay Once(int dx, int dy) { return {dx, dy, dx, dy}; }
};

// Something that is dragged or nudged, as it was found when that began.
struct MovedObject {
    HitObject hit; // follows the object to other bars
    BitMask192 mask;

    bool isShown = true; // else it finds its new place in the music when the drag is over

    // How far up it was drawn from its own height, to be clear of other signs: until it is moved up
    // or down itself.
    int lift = 0;
    std::optional<int> pageY;       // where an object of the whole system was drawn
    std::optional<Slur::Grip> grip; // of a slur that is held by a mid point
    float xScale = 1;               // of a picture
    float yScale = 1;
    int pageX = 0; // of a grace note
    // Where the mouse has put it. Signs are moved clear of notes afterwards.
    std::optional<int> dx;

    // The end of a slur that came to another note lies there, while the mouse is on its way to the
    // next one: so far from the note.
    bool isAtNewNote = false;
    int pull = 0;
};
