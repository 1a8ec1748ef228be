/*
 * Looks through the brackets of the score for a brace that joins the given stave to one other
 * stave of the same instrument, and returns that other stave.
 */
#include "score/instruments/other_hand.h"

#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/staves/stave.h"

Stave* FindOtherHand(const Stave& stave) {
    for (const auto& bracket : stave.GetMusic().GetInstruments().GetBrackets()) {
        const std::vector<Stave*>& hands = bracket->GetStaves();
        // The size is tested first, so both hands exist when their instruments are compared.
        const bool isPair = bracket->GetBracketType() == BracketType::Brace && hands.size() == 2 &&
                            hands[0]->GetInstrument() == hands[1]->GetInstrument();
        if (isPair && bracket->Contains(stave)) return hands[0] == &stave ? hands[1] : hands[0];
    }
    return nullptr;
}
