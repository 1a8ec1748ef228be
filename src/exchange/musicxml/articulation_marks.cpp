/*
 * Collects a note's articulations and fermata as bits of one mask, from which the pause for a
 * bar's rest can then be taken.
 */
#include "exchange/musicxml/articulation_marks.h"

#include "exchange/musicxml/nodes/xml_node.h"
#include "score/notes/chord_mark.h"

namespace {

// Rows may share bits, as they are joined with "or": "detached-legato" sets two, and "spiccato"
// beside "staccato" changes nothing.
constexpr struct {
    const WChar* name;
    uint16_t marks;
} kArticulations[] = {
    {u"accent", ChordMark::Accent},
    {u"strong-accent", ChordMark::Marcato},
    {u"staccato", ChordMark::Staccato},
    {u"tenuto", ChordMark::Tenuto},
    {u"detached-legato", ChordMark::Staccato | ChordMark::Tenuto},
    {u"staccatissimo", ChordMark::Staccatissimo},
    {u"spiccato", ChordMark::Staccato},
};

} // namespace

uint16_t ReadArticulations(const XMLNode& notations) {
    uint16_t marks = notations.Has(u"fermata") ? ChordMark::Fermata : 0;
    if (const XMLNode* const articulations = notations.Find(u"articulations"))
        for (const auto& each : kArticulations)
            if (articulations->Has(each.name)) marks |= each.marks;
    return marks;
}

int GetPauseOfBar(uint16_t marks) {
    constexpr int kOrdinaryPause = 2;
    return marks & ChordMark::Fermata ? kOrdinaryPause : 0;
}
