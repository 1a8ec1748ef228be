/*
 * Hands the staves of a score to the sections of a style, then works out in which range each stave
 * can serve. MatchStaves goes over all sections in rounds, and ClaimStave takes each stave it
 * finds out of the shared list, so that no stave is given twice. Ranges come last, because
 * FindRange looks at the other matches of the section and needs them complete.
 */
#include "arranging/section_staves.h"

#include "arranging/arrange_style.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

// Takes the first stave of the instrument. -1: there is none.
int ClaimStave(const Music& music, const ArrangeInstrument& wanted, std::vector<int>& staves) {
    if (!wanted.instrument) return -1;
    const auto found = std::ranges::find_if(staves, [&](int number) {
        const Instrument* const player = music.GetStaveAt(number).GetInstrument();
        return player && player->GetDefaultInstrumentName() == wanted.instrument->GetName();
    });
    if (found == staves.end()) return -1;
    const int stave = *found;
    staves.erase(found);
    return stave;
}

void ClaimStaves(const Music& music, const ArrangeInstrument& entry, std::vector<int>& staves,
                 SectionStaves& section) {
    // The first stave claimed leads and the later ones double it. If the score lacks the entry's
    // own instrument, the first child that is found leads instead.
    int leader = StaveMatch::kNoLeader;
    const auto claim = [&](const ArrangeInstrument& wanted) {
        const int stave = ClaimStave(music, wanted, staves);
        if (stave < 0) return;
        section.matches.push_back({stave, &wanted, leader});
        if (leader == StaveMatch::kNoLeader) leader = stave;
    };
    claim(entry);
    std::ranges::for_each(entry.children, claim);
}

bool PlayTogether(const StaveMatch& a, const StaveMatch& b) {
    // Leaders all hold kNoLeader, so without the IsLeader test any two leaders would count as
    // doubling the same stave.
    return a.stave == b.stave || (!a.IsLeader() && a.leader == b.leader) || b.leader == a.stave ||
           a.leader == b.stave;
}

void FindRange(const Music& music, const SectionStaves& section, StaveMatch& match) {
    for (const StaveMatch& other : section.matches) {
        if (!PlayTogether(match, other)) continue;
        const Instrument& player = *music.GetStaveAt(other.stave).GetInstrument();
        const int lowest = player.GetLimit(Instrument::Limit::ComfBottom);
        const int highest = player.GetLimit(Instrument::Limit::ComfTop);
        if (highest <= lowest) continue; // nothing is known: staves without a name
        const int shift = other.instrument->chromTransposition;
        // Each partner can only narrow the range. Players with 104 to 204 and 90 to 180, both
        // without a shift, leave 104 to 180. If they have nothing in common, lowest ends above
        // highest.
        match.lowest = std::clamp(lowest - shift, match.lowest, 255);
        match.highest = std::clamp(highest - shift, 0, match.highest);
    }
}

} // namespace

int SectionStaves::CountLeaders() const {
    return static_cast<int>(std::ranges::count_if(matches, &StaveMatch::IsLeader));
}

std::vector<SectionStaves> MatchStaves(const Music& music, std::vector<int> staves,
                                       const ArrangeStyle& style) {
    std::vector<SectionStaves> sections;
    // The answer points into the style, which must outlive it.
    for (const ArrangeSection& section : style.sections)
        sections.push_back({&section, {}});
    // A round gives each entry at most one stave per instrument, so two staves for one childless
    // entry become two leaders in two rounds. The extra one lets the first round start; a round
    // that claims nothing is the last.
    for (size_t left = staves.size() + 1; !staves.empty() && staves.size() < left;) {
        left = staves.size();
        for (SectionStaves& section : sections)
            for (const ArrangeInstrument& entry : section.section->instruments)
                ClaimStaves(music, entry, staves, section);
    }
    for (SectionStaves& section : sections)
        for (StaveMatch& match : section.matches)
            FindRange(music, section, match);
    return sections;
}
