/*
 * Keeps the intervals of a transposition change for each part, both transposed and at concert
 * pitch, and shows the key anew where its look changes. Extent and visibility both follow from the
 * width of that key change, which is worked out from the stave state. Values of single parts are
 * overrides in four maps, which PartsWithValues gathers and TakeValues copies. Serialize and Read
 * have to keep the same order of fields.
 */
#include "score/signatures/transposition.h"

#include "score/painting/music_painter.h"
#include "score/signatures/key_change.h"
#include "score/signatures/shown_key_change.h"
#include "score/staves/drawn_stave_state.h"
#include "score/stream/part_map_stream.h"

namespace {

constexpr int16_t kSpaceBefore = 16; // 1/32 spaces

} // namespace

Transposition::Transposition(TransposingInterval transposed, TransposingInterval concert,
                             int16_t position, const PartSelection& madeFor)
    : PartEnableable(madeFor, position), partDiat_(transposed.diat), partChrom2_(transposed.chrom2),
      scoreDiat_(concert.diat), scoreChrom2_(concert.chrom2) {
    if (madeFor.part == kFullScore) return;
    // The part gets entries of its own, which start out equal to the defaults.
    for (PartMap<int16_t>* map : {&partDiat_, &partChrom2_, &scoreDiat_, &scoreChrom2_})
        map->Override(madeFor.part) = map->Default();
}

void Transposition::GivePartInterval(int32_t part, TransposingInterval transposed) {
    partDiat_.Override(part) = transposed.diat;
    partChrom2_.Override(part) = transposed.chrom2;
}

// GivePartInterval fills just the two maps for the transposed view, so a part can have an entry in
// some maps and not in others. That is why all four are joined.
PartIdSet Transposition::PartsWithValues() const {
    PartIdSet parts{kFullScore};
    for (const PartMap<int16_t>* map : {&partDiat_, &partChrom2_, &scoreDiat_, &scoreChrom2_})
        AddParts(parts, *map);
    return parts;
}

void Transposition::TakeValues(const PartEnableable& other, int32_t part) {
    // The cast is unchecked: `other` has to be a Transposition.
    const auto& change = static_cast<const Transposition&>(other);
    partDiat_.Override(part) = change.partDiat_.Get(part);
    partChrom2_.Override(part) = change.partChrom2_.Get(part);
    scoreDiat_.Override(part) = change.scoreDiat_.Get(part);
    scoreChrom2_.Override(part) = change.scoreChrom2_.Get(part);
}

bool Transposition::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                              int16_t& right) const {
    // Every path returns true; an item that shows nothing has the extent 0 to 0.
    left = right = 0;
    if (!IsEnabledAt(state) || IsHiddenIn(part) ||
        IsSeenAtNextSection(part, state.GetEngravingRules()))
        return true;
    const int width = GetWidthOfKeyChange(*this, state);
    if (width == 0) return true;
    left = -kSpaceBefore;
    right = static_cast<int16_t>(width);
    return true;
}

bool Transposition::IsSeen(const StaveState& state) const {
    return GetWidthOfKeyChange(*this, state) > 0;
}

// Accidentals count from the key as it looks from here on.
void Transposition::Enter(StaveState& state) const {
    state.SetTransposition(this);
    state.ResetAllToKey();
}

void Transposition::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    if (!IsEnabledAt(state)) return;
    Item::DrawOnStave(x, painter, state);
    // Has to come before Enter, which puts this item into the state: the old key is found with the
    // transposition that was in force until here. Enter itself runs even when no key is drawn, as
    // the music after it depends on the state.
    const auto change = FindShownKeyChange(*this, state);
    Enter(state);
    if (change && change->oldSharps != change->newSharps && !IsLeftToNextSection(painter.GetPart()))
        DrawKeyChange(x, painter, state, change->oldSharps, change->newSharps, {.item = this});
}

void Transposition::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    // The plain fields hold the values for the part being written; the section after them holds
    // the whole maps.
    const int32_t part = stream.GetCurrentPartId();
    stream.Int16(u"PartDiat", partDiat_.Get(part));
    stream.Int16(u"PartChrom2", partChrom2_.Get(part));
    stream.Int16(u"ScoreDiat", scoreDiat_.Get(part));
    stream.Int16(u"ScoreChrom2", scoreChrom2_.Get(part));
    stream.SizedSection([&] {
        WriteEnabled(stream);
        stream.PerPart(u"TransposingDiat", partDiat_);
        stream.PerPart(u"TransposingChrom2", partChrom2_);
        stream.PerPart(u"ConcertDiat", scoreDiat_);
        stream.PerPart(u"ConcertChrom2", scoreChrom2_);
    });
}

void Transposition::Read(ScoreInStream& stream) {
    Item::Read(stream);
    stream.Int16(u"PartDiat", partDiat_.Override(kFullScore));
    stream.Int16(u"PartChrom2", partChrom2_.Override(kFullScore));
    stream.Int16(u"ScoreDiat", scoreDiat_.Override(kFullScore));
    stream.Int16(u"ScoreChrom2", scoreChrom2_.Override(kFullScore));
    stream.SizedSection([&] {
        // Scores from before 27.21 give just the plain values, which were read into the full
        // score's entries above.
        if (!stream.IsFrom(27, 21)) return;
        stream.PerPart(u"Enabled", enabled_);
        stream.PerPart(u"TransposingDiat", partDiat_);
        stream.PerPart(u"TransposingChrom2", partChrom2_);
        stream.PerPart(u"ConcertDiat", scoreDiat_);
        stream.PerPart(u"ConcertChrom2", scoreChrom2_);
    });
}
