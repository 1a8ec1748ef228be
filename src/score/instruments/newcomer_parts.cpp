/*
 * Notes before instruments join which staves belong to no part, and afterwards has parts made for
 * the instruments that have none of those staves. Staves are remembered rather than indices, since
 * newcomers can shift the places in the list. The music is held by reference and must outlive the
 * object.
 */
#include "score/instruments/newcomer_parts.h"

#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/instrument_parts.h"
#include "score/music.h"
#include "score/music_parts.h"

#include <algorithm>

NewcomerParts::NewcomerParts(const Music& music) : music_(music) {
    const auto& instruments = music.GetInstruments().GetInstruments();
    const std::set<int> covered = GetInstrumentsWithParts(music);
    // A player alone reads from the score; with others, everybody needs a part.
    const bool isAlone = instruments.Count() < 2;
    // A lone player counts as having parts and is not noted as being without, so when a second one
    // joins, both get a part.
    hasParts_ = isAlone || !covered.empty();
    if (isAlone) return;
    for (int i = 0; i < instruments.Count(); ++i)
        if (!covered.contains(i))
            for (const Stave* const stave : instruments[i].GetStaves())
                withoutPart_.insert(stave);
}

void NewcomerParts::Create(const EditContext& edit) const {
    const auto& instruments = music_.GetInstruments().GetInstruments();
    if (!hasParts_ || instruments.Count() < 2) return;
    std::set<int> covered = GetInstrumentsWithParts(music_);
    // Marking the instruments that had no part before as covered makes the call below pass over
    // them.
    for (int i = 0; i < instruments.Count(); ++i)
        if (std::ranges::any_of(instruments[i].GetStaves(), [this](const Stave* stave) {
                return withoutPart_.contains(stave);
            }))
            covered.insert(i);
    CreatePartsForInstrumentsWithoutParts(music_, covered, edit);
}
