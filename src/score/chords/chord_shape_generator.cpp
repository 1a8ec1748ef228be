/*
 * Turns the shapes that FindChordShapes computes into frames and gathers them in results_.
 * Generate starts afresh, while AddComputedShapes adds to what is there, so shapes from elsewhere
 * can stand beside the computed ones.
 */
#include "score/chords/chord_shape_generator.h"

#include "score/chords/chord_shape_search.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"

const GuitarFrameList& ChordShapeGenerator::Generate(const ChordName& chord, StaveType& type) {
    ClearResults();
    AddComputedShapes(chord, type);
    return results_;
}

void ChordShapeGenerator::AddComputedShapes(const ChordName& chord, StaveType& type) {
    const StaveType::Tuning* const tuning = type.GetTuning();
    // Without a tuning or a complete chord the results stay as they are.
    if (!tuning || !chord.IsValid()) return;
    const int span = music_.GetEngravingRules().GetMaxSeparation();
    for (const FrameStringArray& strings : FindChordShapes(chord, *tuning, span)) {
        auto frame = std::make_shared<GuitarFrame>(&type, chord, music_.GetHouseStyle());
        frame->SetStrings(strings);
        frame->SetShown(false, true);
        results_.AddFullest(std::move(frame));
    }
}
