#pragma once

#include "score/bars/bar_editor.h"
#include "score/edit_context.h"
#include "score/notes/held_chord.h"

#include <climits>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

class Music;
struct CopiedMusic;

// The room that copied music takes in a score, from one stave and place on: the staves that it goes
// to, and what has to give way there.
class PasteRoom {
public:
    PasteRoom(Music& music, const CopiedMusic& copied, int target, const EditContext& edit);

    int GetStave(int source) const; // -1: the part ends before
    const std::vector<int>& GetStaves() const {
        return targets_;
    } // in the order of the copied ones

    int32_t Snap(int32_t start) const;
    // The text that says why the music can't go there, else 0.
    int FindObstacle(int32_t start) const;
    // Answers the ties that led into it.
    std::vector<TiesInto> Clear(int32_t start) const;

private:
    struct Span {
        int32_t start = INT32_MAX;
        int32_t end = 0;
    };
    using Spans = std::map<std::pair<int, uint8_t>, Span>; // by stave and voices
    Spans GetSpans(int32_t start) const;
    bool IsBarRestWithinBar(int32_t start) const;
    bool CutsTuplet(int32_t start) const;
    bool HasRoomForTuplets(int32_t start) const;
    bool HasRoomForBarRepeats(int32_t start) const;
    int GetBarLength(int bar) const;
    void ClearSpan(int staveNumber, const BarEditor::What& what, int32_t start, int32_t end) const;

    Music& music_;
    const CopiedMusic& copied_;
    const int32_t origin_; // where it starts in its own score
    const EditContext& edit_;
    std::vector<int> sources_;
    std::vector<int> targets_; // one for each of them
    int32_t selectedEnd_ = 0;  // of a passage that is selected where the music goes
};
