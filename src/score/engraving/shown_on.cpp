/*
 * Reads a note's cross-stave number: 0 is its own stave, 3 the one above, anything else the one
 * below.
 */
#include "score/engraving/shown_on.h"

#include "score/notes/note_rest.h"

ShownOn WhereShown(const NoteRest& noteRest) {
    constexpr uint32_t above = 3;
    if (noteRest.CrossStaveType() == 0) return ShownOn::OwnStave;
    return noteRest.CrossStaveType() == above ? ShownOn::StaveAbove : ShownOn::StaveBelow;
}
