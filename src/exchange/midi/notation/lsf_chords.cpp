/*
 * Turns the full-size notes and rests of one bar into LSF items. The constructor engraves them,
 * works out sounding pitches, flags and beams, numbers the grace notes, and hangs tremolos,
 * articulations, ties and slides on the chords. Two parallel vectors carry the result: chords_[i]
 * and engraved_[i] belong to the same chord. Ornaments, performance marks and fingerings come
 * later and are stored on the nearest chord, so they must be added before AddTo writes it all out;
 * arpeggios go straight to the bar.
 */
#include "exchange/midi/notation/lsf_chords.h"

#include "exchange/midi/notation/lsf_codes.h"
#include "exchange/stem_turner.h"
#include "score/bars/bar.h"
#include "score/engraving/beam_grouping.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tie_placement.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/sounding_octave.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <tuple>

namespace {

constexpr int kSemibreve = 10;           // codes of durations
constexpr uint8_t kSymbolVoices = 1 | 2; // signs hang on these

// Lengths in files: 2 is a semibreve, 4 a crotchet.
int GetLengthCode(int durationCode) {
    return 12 - durationCode;
}

int GetSide(bool isAbove) {
    return isAbove ? 1 : 2;
}

// Ornaments stand above each other as in the score.
int GetOrnamentOrder(const Item& symbol) {
    // A higher symbol has the larger dy and so the smaller number, which puts it first: dy 64
    // gives 1936, dy 32 gives 1968.
    return 2000 - symbol.GetDy(PartSelection());
}

} // namespace

void AddRestHeight(const RhythmItem& rest, int voice, const StaveType* type,
                   StaveType::RestPlace place, LSFBar& out) {
    enum { Height = 1 };
    // The type is tested first because the cast holds only for a NoteRest: apart from bar rests,
    // callers may pass nothing else.
    const bool isSemibreve = rest.TypeId() == TypeCode::BarRest ||
                             static_cast<const NoteRest&>(rest).DurationCode() == kSemibreve;
    int height = rest.GetDy(PartSelection());
    if (type) height += type->RestOffset(isSemibreve ? kSemibreve : 0, place);
    if (isSemibreve) height -= kSpace; // where it usually hangs
    // The division comes first and drops parts of a space, so steps are even: one and a half
    // spaces up give 2, and less than one space gives 0 and no item.
    const int steps = height / kSpace * 2;
    if (steps == 0) return;
    // The steps go in twice, first without their low eight bits and then whole: 2 gives 0 and 2,
    // -2 gives -1 and -2. A negative position becomes 0.
    LSFItem item(LSFItem::Attribute, std::max<int>(rest.Position(), 0), voice,
                 {Height, steps >> 8, steps});
    out.Add(item, &rest);
}

LSFChords::LSFChords(const Stave& stave, const Bar& bar, const EngravingStyles& styles,
                     std::span<const LSFOctave> octaves)
    : styles_(styles) {
    // The order matters. Beam groups point into engraved_, which may not grow after this call.
    // Stem directions have to be chosen before ties and articulations are placed by the layout,
    // and grace notes need their numbers before AddSigns, because MakeItem copies subOrder into
    // each item.
    Engrave(stave, bar, octaves);
    CountFlagsOfBeams();
    OrderGraceNotes();
    for (size_t i = 0; i < chords_.size(); ++i)
        AddSigns(i);
}

void LSFChords::Engrave(const Stave& stave, const Bar& bar, std::span<const LSFOctave> octaves) {
    constexpr int kHighestKey = 127;
    const PartSelection score;
    const int index = bar.GetIndex();
    StaveState state = stave.GetPartStateAtBar(score, index);
    for (const Item* const item : bar.Items()) {
        // Applying these items again would repeat what GetPartStateAtBar has already counted in.
        if (item->Position() == kBarStart) continue; // the state knows it
        state.ReachPosition(item->Position());
        const auto* const noteRest = As<NoteRest>(item);
        // Cue-sized notes get no chord, but still reach ApplyToState below like other items.
        if (noteRest && !noteRest->CueNoteSize().Get(kFullScore)) {
            engraved_.push_back(EngraveStem(*noteRest, bar, state, styles_));
            const bool isTab = state.GetStaveType() && state.GetStaveType()->IsTab();
            if (noteRest->HasNotes() && !isTab)
                CollectAccidentals(*noteRest, state, styles_, engraved_.back().accidentals);

            Chord& chord = chords_.emplace_back();
            chord.noteRest = noteRest;
            chord.voice = noteRest->GetSingleVoiceIndex() + 1;
            chord.noteSigns.resize(static_cast<size_t>(noteRest->NoteCount()));
            const int32_t position = noteRest->GetStart();
            // Chrom2 and the transposition count two to a semitone. With a transposition of 4 the
            // shift is -2, so a note of Chrom2 120 sounds as 58.
            int shift = -state.GetChromaticTransposition() / 2;
            const bool isVisitor = FindHost(*noteRest, score, StavesInForce::All) != nullptr;
            if (isVisitor) shift += GetOctavesOver(*noteRest) / 2;
            // Visitors from another stave have their own octaves from GetOctavesOver, so the
            // octave lines passed in don't touch them. The end of a line is exclusive: a chord
            // standing right there is no longer shifted. Lines that overlap add up.
            for (const LSFOctave& octave : octaves)
                if (!isVisitor && position >= octave.start && position < octave.end)
                    shift += octave.semitones;
            for (const Note& note : noteRest->Notes())
                chord.pitches.push_back(std::clamp(note.Chrom2() / 2 + shift, 0, kHighestKey));
        }
        // An item changes the state only after it has been engraved itself, so its effect begins
        // with the items that follow.
        item->ApplyToState(state, index);
    }
}

// Both notes of a tremolo look as long as the whole.
int LSFChords::GetWrittenCode(size_t index) const {
    const EngravedChord& chord = engraved_[index];
    const int code = chord.Item().DurationCode();
    const bool isLonger = chord.layout.tremolo != TremoloEnd::None;
    // A tremolo of quavers, code 7, is written as crotchets, code 8. The outer max keeps notes
    // longer than a semibreve as they are: 11 would otherwise shrink to 10.
    return isLonger ? std::max(std::min(code + 1, kSemibreve), code) : code;
}

void LSFChords::CountFlagsOfBeams() {
    constexpr int kNoStem = -1;
    // These are the flags of chords without beams. The groups below overwrite them for their own
    // chords.
    for (size_t i = 0; i < chords_.size(); ++i)
        chords_[i].flags =
            GetWrittenCode(i) >= kSemibreve ? kNoStem : CountFlags(engraved_[i].Item());
    const BeamsOverRests overRests =
        styles_.Rules().GetAllowBeamsAfterRests() ? BeamsOverRests::GoOn : BeamsOverRests::End;
    for (BeamGroup& group : FindBeamGroups(engraved_, overRests)) {
        ChooseDirection(group);
        // Rests go only after the direction is chosen. From here on, neighbours in the group are
        // chords with notes, so a beam over a rest counts its flags against the next real note.
        std::erase_if(group, [](const EngravedChord* one) { return one->Item().IsRest(); });
        // A tremolo keeps the flags from the first pass; its group was needed only for the
        // direction.
        if (StartsTremolo(*group.front())) continue;
        const auto isSubgroup = [&](size_t i) {
            return group[i]->Item().Beam() == BeamSetting::Subgroup;
        };
        for (size_t i = 0; i < group.size(); ++i) {
            // The group holds pointers into engraved_, so the distance from its start is also the
            // index in chords_.
            Chord& chord = chords_[static_cast<size_t>(group[i] - engraved_.data())];
            const int own = CountFlags(*chord.noteRest);
            const int before = i == 0 ? 0 : CountFlags(group[i - 1]->Item());
            const int after = i + 1 == group.size() ? 0 : CountFlags(group[i + 1]->Item());
            chord.flags = 0;
            chord.flagsLeft = std::min(own, before);
            chord.flagsRight = std::min(own, after);
            // Beams that no neighbour shares are short ones, on the side of the group.
            if (before == 0 || (after > 0 && isSubgroup(i))) {
                // The first chord, or one that opens a subgroup, sends its beams to the right, and
                // a single beam ties the subgroup to what comes before. In four semiquavers with a
                // subgroup at the third, the third gets left 1 and right 2.
                chord.flagsRight = own;
                chord.flagsLeft = std::min(before, 1);
            } else if (after == 0 || isSubgroup(i + 1) || std::max(before, after) < own) {
                // Here the beams point left. After a dotted quaver, a semiquaver has own 2 and
                // before 1: it gets left 2, one shared beam and one short one. The second of the
                // four semiquavers gets left 2 and right 1. At the end of the group after is 0,
                // which keeps isSubgroup(i + 1) from reading past it.
                chord.flagsLeft = own;
                if (after > 0 && isSubgroup(i + 1)) chord.flagsRight = 1;
            }
        }
    }
    // The strokes of a tremolo count for themselves.
    for (size_t i = 0; i < chords_.size(); ++i) {
        if (engraved_[i].layout.tremolo == TremoloEnd::None) continue;
        // The note looks one step longer and so has one flag less: quavers go from 1 to 0. A flag
        // count of 0 and the -1 of stemless notes stay.
        if (chords_[i].flags > 0) --chords_[i].flags;
    }
}

// They come before the note that they belong to, between marks for their start and end.
void LSFChords::OrderGraceNotes() {
    constexpr int kStep = 4;
    // Going backwards, the first grace note met without a number is the last of its run. The inner
    // loop numbers the run of that voice and position down from there: three grace notes get -12,
    // -8 and -4 in playing order, all before the main chord at 0. A number other than 0 shows that
    // a run is done.
    for (auto last = chords_.rbegin(); last != chords_.rend(); ++last) {
        if (!last->noteRest->IsGraceNote() || last->subOrder != 0) continue;
        Chord* first = nullptr;
        int order = 0;
        for (auto chord = last; chord != chords_.rend(); ++chord) {
            if (chord->voice != last->voice || !chord->noteRest->IsGraceNote() ||
                chord->noteRest->Position() != last->noteRest->Position())
                continue;
            first = &*chord;
            first->subOrder = order -= kStep;
        }
        const int hasSlash = first->noteRest->SlashThroughStem();
        first->signs.push_back(
            MakeItem(*first, LSFItem::DecorationNote, {LSFItem::Start, hasSlash}));
        // The marks use the gaps between the steps: in a run of three the start gets -13 and the
        // end -3. A single grace note at -4 carries both, at -5 and -3.
        --first->signs.back().subOrder;
        last->signs.push_back(MakeItem(*last, LSFItem::DecorationNote, {LSFItem::End, hasSlash}));
        ++last->signs.back().subOrder;
    }
}

std::optional<int> LSFChords::GetOrderBeforeGraceNotes(int position, uint8_t voices) const {
    for (const Chord& chord : chords_)
        if (chord.noteRest->IsGraceNote() && chord.noteRest->Position() == position &&
            chord.noteRest->SharesVoice(voices))
            return chord.subOrder - 2;
    // Without a grace note in these voices there is nothing to come before. Otherwise the first
    // match in bar order decides: a run that begins at -12 gives -14, just ahead of its start mark
    // at -13.
    return std::nullopt;
}

// --- What hangs on chords ---------------------------------------------------------------------

LSFItem LSFChords::MakeItem(const Chord& chord, LSFItem::Type type,
                            std::initializer_list<int> numbers) const {
    LSFItem item(type, chord.noteRest->Position(), chord.voice, numbers);
    item.subOrder = chord.subOrder;
    return item;
}

void LSFChords::AddTremolo(size_t index) {
    constexpr int kMostStrokes = 4; // counted from 0
    enum { Single, Opens, Closes };
    Chord& chord = chords_[index];
    const auto add = [&](int what, int strokes, int style) {
        chord.signs.push_back(
            MakeItem(chord, LSFItem::Tremolo, {what, std::min(strokes - 1, kMostStrokes), style}));
    };
    const int style = styles_.Rules().GetDoubleTremoloStyle();
    if (chord.noteRest->HasNotes() && chord.noteRest->SingleTremolos() > 0)
        add(Single, chord.noteRest->SingleTremolos(), 0);
    if (engraved_[index].layout.tremolo == TremoloEnd::Second) {
        // The second chord takes the strokes from the chord that opened the tremolo, the nearest
        // earlier one in its voice, so both ends agree.
        for (size_t i = index; i-- > 0;) {
            if (chords_[i].voice != chord.voice || !StartsTremolo(engraved_[i])) continue;
            return add(Closes, chords_[i].noteRest->DoubleTremolos(), style);
        }
    }
    if (StartsTremolo(engraved_[index])) add(Opens, chord.noteRest->DoubleTremolos(), style);
}

// Both ends stand at the note that the slide leaves.
void LSFChords::AddSlide(size_t index, int note) {
    Chord& chord = chords_[index];
    const Bar* const bar = engraved_[index].bar;
    int barIndex = bar->GetIndex();
    const NoteRest* const next =
        bar->GetStave().FindNextNoteRest(chord.noteRest, chord.noteRest->Voices(), true, barIndex);
    const int from = chord.pitches[static_cast<size_t>(note)];
    int to = from;
    // With no following chord, or a rest, the slide ends on its own pitch. A chord with fewer
    // notes lends its last one: note 2 of three slides to note 1 of two.
    if (next && next->HasNotes()) {
        const int there = std::min(note, next->NoteCount() - 1);
        // Only the difference is taken from the score, so the target has the same transposition
        // and octave shift as the start: from 72, with Chrom2 going from 120 to 124, the slide
        // leads to 74.
        to = from + (next->Notes()[there].Chrom2() - chord.noteRest->Notes()[note].Chrom2()) / 2;
    }
    for (const int side : {LSFItem::Start, LSFItem::End})
        chord.slides.push_back(MakeItem(chord, LSFItem::Slide, {side, from, to}));
}

void LSFChords::AddTies(size_t index) {
    Chord& chord = chords_[index];
    for (const PlacedTie& tie : PlaceTies(engraved_[index], styles_)) {
        // Slides are kept apart from the signs of the note because AddChord writes them after all
        // the heads.
        if (chord.noteRest->Notes()[tie.note].IsTiedWithSlide())
            AddSlide(index, tie.note);
        else
            chord.noteSigns[static_cast<size_t>(tie.note)].push_back(
                MakeItem(chord, LSFItem::Tie, {GetSide(tie.above)}));
    }
}

void LSFChords::AddSigns(size_t index) {
    Chord& chord = chords_[index];
    const EngravedChord& engraved = engraved_[index];
    AddTremolo(index);
    const uint16_t marks = GetShownArticulations(*chord.noteRest);
    const uint16_t above = FindMarksAbove(engraved.layout, engraved.staveType, styles_);
    // Marks that FindMarksAbove doesn't report go below the chord, so each one lands on exactly
    // one side.
    for (const int code : GetLSFArticulations(above, marks & ~above))
        chord.signs.push_back(MakeItem(chord, LSFItem::PerformanceInfo, {code}));
    if (chord.noteRest->HasNotes()) AddTies(index);
}

int LSFChords::FindNearest(const Item& sign) const {
    const int dy = sign.GetDy(PartSelection());
    const auto getDistance = [&](size_t i) {
        const ChordLayout& layout = engraved_[i].layout;
        const int position = chords_[i].noteRest->Position();
        const int outer =
            layout.heads.empty() ? 0 : (dy < 0 ? layout.Lowest().y : layout.Highest().y);
        // Compared in this order: distance in time, then the earlier position, then the distance
        // in height. A sign at 128 between chords at 0 and 256 goes to the one at 0. Height
        // decides only between chords at the same position, and is measured from the lowest head
        // for signs below the stave's origin and from the highest for others.
        return std::tuple(std::abs(position - sign.Position()), position, std::abs(outer - dy));
    };
    int nearest = -1;
    for (size_t i = 0; i < chords_.size(); ++i) {
        const NoteRest& noteRest = *chords_[i].noteRest;
        if (noteRest.IsGraceNote() || !noteRest.SharesVoice(kSymbolVoices)) continue;
        if (nearest < 0 || getDistance(i) < getDistance(static_cast<size_t>(nearest)))
            nearest = static_cast<int>(i);
    }
    // Still -1 if the bar has no suitable chord; callers must test for that before using it as an
    // index.
    return nearest;
}

bool LSFChords::AddArpeggio(const Item& line, int direction, LSFBar& out) const {
    const int nearest = FindNearest(line);
    // False tells the caller that the bar has no chord to carry the line and that nothing was
    // added.
    if (nearest < 0) return false;
    const Chord& chord = chords_[static_cast<size_t>(nearest)];
    const int position = chord.noteRest->Position();
    out.Add({{LSFItem::Arpeggio, position, chord.voice, {LSFItem::Start, direction}},
             {LSFItem::Arpeggio, position, chord.voice, {LSFItem::End, direction}},
             0},
            line);
    return true;
}

// Between two chords, an ornament belongs to both: it follows the first and leads to the second.
void LSFChords::AddOrnament(const Item& symbol, int code) {
    enum { AtNote, Before, After };
    const int nearest = FindNearest(symbol);
    const auto add = [&](Chord& chord, int place) {
        // Rests have no notes, so noteSigns[0] wouldn't exist.
        if (chord.noteRest->IsRest()) return;
        LSFItem item = MakeItem(chord, LSFItem::Ornament, {place, code});
        // Replaces the chord's own number, so that several ornaments on a chord are ordered by
        // height.
        item.subOrder = GetOrnamentOrder(symbol);
        chord.noteSigns[0].push_back(item);
    };
    if (nearest < 0) return;
    Chord* before = nullptr;
    Chord* after = nullptr;
    // Relies on chords being in order of position: before ends as the last chord ahead of the
    // symbol, after as the first at or behind it.
    for (Chord& chord : chords_) {
        if (chord.noteRest->IsGraceNote() || !chord.noteRest->SharesVoice(kSymbolVoices)) continue;
        if (chord.noteRest->Position() < symbol.Position())
            before = &chord;
        else if (!after)
            after = &chord;
    }
    Chord& anchor = chords_[static_cast<size_t>(nearest)];
    // Only a symbol strictly between two chords is written twice. One that stands at its chord, or
    // has no chord on one side, goes to the nearest alone.
    if (anchor.noteRest->Position() == symbol.Position() || !before || !after)
        return add(anchor, AtNote);
    add(*before, Before);
    add(*after, After);
}

void LSFChords::AddPerformance(const Item& symbol, int code) {
    const int nearest = FindNearest(symbol);
    if (nearest < 0) return;
    Chord& chord = chords_[static_cast<size_t>(nearest)];
    chord.signs.push_back(MakeItem(chord, LSFItem::PerformanceInfo, {code}));
}

// The first line belongs to the highest note that has none yet.
void LSFChords::AddFingering(const Item& text, const std::vector<String>& lines) {
    constexpr int kLongest = 123; // the event says its length in seven bits
    const int nearest = FindNearest(text);
    if (nearest < 0) return;
    Chord& chord = chords_[static_cast<size_t>(nearest)];
    size_t line = 0;
    // Goes from the last note, the highest, downwards. For a chord of three notes, the lines "5"
    // and "3" go to the top and middle notes, and a later text "1" finds the lowest still free.
    // Lines beyond the free notes are dropped.
    for (size_t note = chord.noteSigns.size(); note-- > 0 && line < lines.size();) {
        std::vector<LSFItem>& signs = chord.noteSigns[note];
        const auto hasOne = std::ranges::find(signs, LSFItem::Fingering, &LSFItem::type);
        if (hasOne != signs.end()) continue;
        std::string letters;
        for (const WChar unit : lines[line++].First(kLongest))
            letters += static_cast<char>(unit);
        LSFItem item(LSFItem::Fingering, chord.noteRest->Position(), letters);
        item.voice = chord.voice;
        item.PutAmongNotes();
        item.subOrder = chord.subOrder;
        signs.push_back(item);
    }
}

// --- For lines --------------------------------------------------------------------------------

std::optional<bool> LSFChords::AreStemsUp(int position, uint8_t voices) const {
    const EngravedChord* nearest = nullptr;
    for (const EngravedChord& chord : engraved_) {
        if (chord.Item().IsRest() || !chord.Item().SharesVoice(voices)) continue;
        if (!nearest || std::abs(chord.Item().Position() - position) <
                            std::abs(nearest->Item().Position() - position))
            nearest = &chord;
    }
    // No answer if these voices have no notes in the bar. Of two equally near chords, the earlier
    // one in the bar counts.
    if (!nearest) return std::nullopt;
    return nearest->layout.IsStemUp();
}

bool LSFChords::HasOtherVoice(uint8_t voices) const {
    return std::ranges::any_of(chords_, [&](const Chord& chord) {
        return chord.noteRest->HasNotes() && !chord.noteRest->SharesVoice(voices);
    });
}

int LSFChords::GetMeanPitch(int position, uint8_t voices) const {
    int mean = 0;
    for (const Chord& chord : chords_) {
        // The loop may stop here because chords are in order of position; what remains is the last
        // chord at or before the place asked for. Pitches 60, 64 and 67 give 63. A rest has no
        // pitches and gives 0, as does a place before the first chord.
        if (chord.noteRest->Position() > position) break;
        if (!chord.noteRest->SharesVoice(voices)) continue;
        mean = std::accumulate(chord.pitches.begin(), chord.pitches.end(), 0) /
               std::max(static_cast<int>(chord.pitches.size()), 1);
    }
    return mean;
}

// --- The items --------------------------------------------------------------------------------

void LSFChords::AddRest(size_t index, LSFBar& out) const {
    const Chord& chord = chords_[index];
    const NoteRest& rest = *chord.noteRest;
    out.Add(MakeItem(chord, LSFItem::Rest, {GetLengthCode(rest.DurationCode()), rest.Dots()}),
            &rest);
    for (const LSFItem& sign : chord.signs)
        out.Add(sign, &rest);
    const ChordLayout& layout = engraved_[index].layout;
    // Only a forced stem direction moves the rest to the place of an upper or lower voice.
    const auto place = !layout.IsForced()  ? StaveType::RestPlace::Ordinary
                       : layout.IsStemUp() ? StaveType::RestPlace::UpperVoice
                                           : StaveType::RestPlace::LowerVoice;
    AddRestHeight(rest, chord.voice, engraved_[index].staveType, place, out);
}

void LSFChords::AddChord(size_t index, LSFBar& out) const {
    constexpr int kSecondMark = 0x80; // in brackets
    // Adding this distance to a plain accidental gives its bracketed form, so both rows of symbols
    // must keep the same order.
    constexpr int kBrackets = MusicSymbol::BracketedNatural - MusicSymbol::PlainNatural;
    const Chord& chord = chords_[index];
    const EngravedChord& engraved = engraved_[index];
    const NoteRest* const source = chord.noteRest;
    const auto add = [&](LSFItem::Type type, std::initializer_list<int> numbers) {
        out.Add(MakeItem(chord, type, numbers), source);
    };
    // Items go out in a fixed order: the stem, the signs of the whole chord, then each head with
    // its dots and its own signs, and slides at the end.
    add(LSFItem::Stem, {source->NoteCount(), GetSide(engraved.layout.IsStemUp()), chord.flags,
                        chord.flagsLeft, chord.flagsRight});
    for (const LSFItem& sign : chord.signs)
        out.Add(sign, source);

    // Notes without a visible accidental keep the code for 0.
    std::vector<int> accidentals(chord.pitches.size(), GetLSFAccidental(0));
    for (const Accidental& accidental : engraved.accidentals) {
        if (accidental.isHidden) continue;
        for (int symbol = MusicSymbol::PlainNatural - 4; symbol <= MusicSymbol::NaturalSharp;
             ++symbol) {
            int& code = accidentals[static_cast<size_t>(accidental.note)];
            // Symbols are recognised by address, not by content, so the accidentals must have been
            // collected with these same styles_.
            if (accidental.symbol == &styles_.GetSymbol(symbol)) code = GetLSFAccidental(symbol);
            if (accidental.symbol == &styles_.GetSymbol(symbol + kBrackets))
                code = GetLSFAccidental(symbol) | kSecondMark;
        }
    }
    // Uses the written length, so heads in a tremolo between two chords match their reduced flags.
    const int length = GetLengthCode(GetWrittenCode(index));
    // The highest note comes first, since notes are stored from the bottom up.
    for (int i = source->NoteCount(); i-- > 0;) {
        const auto note = static_cast<size_t>(i);
        add(LSFItem::Head,
            {length, chord.pitches[note], accidentals[note], source->Notes()[i].NoteStyle()});
        if (source->Dots() > 0) add(LSFItem::HeadDot, {source->Dots()});
        for (const LSFItem& sign : chord.noteSigns[note])
            out.Add(sign, source);
    }
    for (const LSFItem& slide : chord.slides)
        out.Add(slide, source);
}

void LSFChords::AddTo(LSFBar& out) const {
    for (size_t i = 0; i < chords_.size(); ++i) {
        if (chords_[i].noteRest->IsRest())
            AddRest(i, out);
        else
            AddChord(i, out);
    }
}
