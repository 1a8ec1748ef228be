/*
 * Tells a singer's items by the bracket group of the instrument at their stave.
 */
#include "score/instruments/singers.h"

#include "core/text/chars.h"
#include "score/bars/bar.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/instrument.h"
#include "score/items/item.h"
#include "score/staves/stave.h"

bool IsForSinger(const Item& item) {
    const Bar* const bar = item.GetBar();
    // System staves go out here, before the cast to Stave, which has the instrument.
    if (!bar || bar->GetStave().IsSystemStave()) return false;
    const Instrument* const player = static_cast<const Stave&>(bar->GetStave()).GetInstrument();
    return player && player->GetBracketGroup() == FindBracketKind(u"SingerBracket");
}
