/*
 * Compares the stems that the score would draw with those wanted and flips the ones that differ.
 * Add lays out each chord alone and stores it with its wish under the same index; Finish lets
 * beams decide and then compares. Chords and bars are kept as pointers, so they have to live until
 * Finish.
 */
#include "exchange/stem_turner.h"

#include "score/bars/bar.h"
#include "score/engraving/beam_grouping.h"
#include "score/housestyle/note_style.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_state.h"

#include <algorithm>

static constexpr uint8_t kFirstVoice = 1;

EngravedChord EngraveStem(const NoteRest& chord, const Bar& bar, const StaveState& state,
                          const EngravingStyles& styles) {
    // The first voice is free to choose where it is alone.
    const auto isOther = [](const Item* item) {
        return item->IsRhythmic() && item->Voices() != kFirstVoice;
    };
    // Another voice counts only if it sounds at this chord's position; the search through the
    // items spares the closer look in bars with one voice.
    const bool sharesStave =
        chord.Voices() != kFirstVoice ||
        (std::ranges::any_of(bar.Items(), isOther) &&
         bar.FindNoteRestCovering(chord.Position(), kAllVoices & ~kFirstVoice));
    EngravedChord engraved;
    engraved.layout = LayOutChord(chord, state, styles, {sharesStave});
    engraved.bar = &bar;
    engraved.staveType = state.GetStaveType();
    engraved.isHidden = chord.IsHiddenIn(styles.GetPart());
    engraved.hasStem = engraved.layout.style && engraved.layout.style->HasStem &&
                       engraved.layout.headSlot < NoteStyle::Semibreve;
    return engraved;
}

void StemTurner::Add(NoteRest& chord, const Bar& bar, const StaveState& state,
                     std::optional<bool> wantsUp) {
    chords_.push_back(EngraveStem(chord, bar, state, styles_));
    wishes_.push_back({&chord, wantsUp});
}

void StemTurner::Finish() {
    // Beams come first, since a chord alone may point another way than its group.
    for (const BeamGroup& group : FindBeamGroups(chords_))
        ChooseDirection(group);
    for (size_t i = 0; i < chords_.size(); ++i) {
        const EngravedChord& chord = chords_[i];
        const Wish& wish = wishes_[i];
        if (chord.hasStem && wish.wantsUp && *wish.wantsUp != chord.layout.IsStemUp())
            wish.chord->SetFlipStem(true, chord.bar->Context(EditContext()));
    }
    // Both lists are emptied together, ready for the next bar.
    chords_.clear();
    wishes_.clear();
}
