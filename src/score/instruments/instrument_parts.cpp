/*
 * Relates instruments to parts by their index in the score's instrument list. One function
 * collects the indices that parts already cover, the other adds a part for each index outside the
 * set it is given, so a caller can put further indices into the set in between to leave those
 * instruments out.
 */
#include "score/instruments/instrument_parts.h"

#include "core/progress_callback.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"

std::set<int> GetInstrumentsWithParts(const Music& music) {
    const auto& instruments = music.GetInstruments().GetInstruments();
    std::set<int> covered;
    for (const int32_t part : music.GetParts().GetPartIds()) {
        // The full score is no part of a single player, so its staves cover nobody.
        if (part == kFullScore) continue;
        for (const Stave* const stave : music.GetParts().GetPartStaves(part))
            if (stave->GetInstrument())
                covered.insert(instruments.IndexOf(*stave->GetInstrument()));
    }
    return covered;
}

void CreatePartsForInstrumentsWithoutParts(const Music& music, const std::set<int>& covered,
                                           const EditContext& edit, ProgressCallback* progress) {
    const auto& instruments = music.GetInstruments().GetInstruments();
    // The count is right only if covered holds nothing but indices of this list.
    if (progress) progress->SetRange(0, instruments.Count() - static_cast<int>(covered.size()));
    int made = 0;
    for (int i = 0; i < instruments.Count(); ++i) {
        if (covered.contains(i)) continue;
        if (progress && !progress->SetPosition(made)) return;
        music.GetParts().Add(instruments[i].GetStaves(), edit);
        ++made;
    }
}
