/*
 * Walks a score and fills an LSFScore with its notation. Convert sizes the bars, converts the
 * staves one by one and comes to the system stave last, because that needs the finished staves.
 * Within a bar LSFChords is built first; the other items then either become events at once or hang
 * their signs on its chords, which are written out at the end. Bar 0 is the place before the
 * music, so its clefs and keys are moved to position 0.
 */
#include "exchange/midi/notation/lsf_converter.h"

#include "exchange/midi/notation/lsf_codes.h"
#include "exchange/midi/notation/lsf_lines.h"
#include "exchange/midi/notation/lsf_texts.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/stave_channel.h"
#include "score/lines/glissando_line.h"
#include "score/lines/line_kinds.h"
#include "score/lines/ritard_line.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/symbols/symbol_item.h"
#include "score/text/system_text_item.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int kWholeBar = 12; // in place of a length

// The cast isn't checked: the item has to be of a type that derives from PartEnableable, as the
// clefs and key signatures passed here do.
bool IsInScore(const Item& sign) {
    return static_cast<const PartEnableable&>(sign).Enabled().Get(kFullScore);
}

LSFItem MakeKey(const KeySignature& key) {
    const PartSelection score;
    // LSFItem cuts each number to a byte, so a count of -3 is stored as 0xFD, the form MIDI has
    // for three flats.
    return {LSFItem::KeySignature,
            std::max<int>(key.Position(), 0),
            {key.GetSharpsOrZero(score), key.IsMajor(score) ? 0 : 1}};
}

LSFItem MakeTime(const TimeSignature& time, int position) {
    constexpr int kCommonTime = 254;
    constexpr int kCutTime = 255;
    // MIDI tells the denominator as a power of two: 8 has three zero bits at the end and gives 3.
    // Common and cut time put their own numbers in its place.
    int denominator = std::countr_zero(static_cast<unsigned>(time.GetDenominator()));
    if (time.GetSymbolNum() == TimeSignature::CommonTime) denominator = kCommonTime;
    if (time.GetSymbolNum() == TimeSignature::CutTime) denominator = kCutTime;
    return {LSFItem::TimeSignature, position, {time.GetTop(), denominator, 0, 0}};
}

// Writes a rest for the whole bar, and a pause only when there is a number for it. The rest may be
// null, for a bar that has no such item to point at.
void AddBarRest(const BarRest* rest, int voice, int pause, LSFBar& out) {
    constexpr int kNoDots = 0;
    out.Add({LSFItem::Rest, 0, voice, {kWholeBar, kNoDots}}, rest);
    if (pause != kNoLSFCode) out.Add({LSFItem::PerformanceInfo, 0, voice, {pause}}, rest);
}

int GetLSFArpeggio(const ArpeggioLine& line) {
    enum { Plain, Up, Down };
    const ArpeggioLineType type =
        line.GetLineStyle() ? line.GetLineStyle()->ArpeggioType : ArpeggioLineType::Plain;
    if (type == ArpeggioLineType::Up) return Up;
    return type == ArpeggioLineType::Down ? Down : Plain;
}

} // namespace

LSFConverter::LSFConverter(const Music& music, int codePage)
    : music_(music), codePage_(codePage), styles_(music, PartSelection()) {}

LSFScore LSFConverter::Convert(int barCount) {
    LSFScore score;
    // At least one bar, since bar 0 is written to without asking, and no more than the music has:
    // a count of 0 gives 1. The staves get as many bars as the system, which lets one index serve
    // both.
    const auto count = static_cast<size_t>(std::clamp(barCount, 1, music_.GetNumBarEntries()));
    score.system.bars.resize(count);
    score.staves.resize(static_cast<size_t>(music_.GetNumStaves()));
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        score.staves[static_cast<size_t>(i)].bars.resize(count);
        ConvertStave(i, score.staves[static_cast<size_t>(i)]);
    }
    // ConvertStave is what sets isExported, so the search for the stave that takes the words has
    // to wait until here.
    ConvertSystemStave(score);
    return score;
}

// --- What concerns all staves -----------------------------------------------------------------

void LSFConverter::ConvertSystemStave(LSFScore& score) const {
    // Words have to stand at a stave.
    LSFStave none;
    // Takes the words when no stave is exported and is then thrown away; it needs as many bars as
    // the system so that the index below fits.
    none.bars.resize(score.system.bars.size());
    const auto first = std::ranges::find(score.staves, true, &LSFStave::isExported);
    LSFStave& stave = first == score.staves.end() ? none : *first;

    // The bar that sets up has the time signature of the music already.
    score.system.bars[0].Add(MakeTime(music_.GetTimeSignatureInForce(1), 0));
    for (size_t i = 0; i < score.system.bars.size(); ++i) {
        const int bar = static_cast<int>(i);
        for (const Item* const item : music_.GetSystemStave().GetBarAt(bar)->Items())
            ConvertSystemItem(*item, bar, score, stave.bars[i]);
    }
    // A barline may be set on the bar after the one being read, so they are copied only once all
    // bars are through.
    for (LSFStave& each : score.staves)
        for (size_t i = 0; i < each.bars.size(); ++i)
            each.bars[i].barline = score.system.bars[i].barline;
}

void LSFConverter::ConvertSystemItem(const Item& item, int bar, LSFScore& score,
                                     LSFBar& staveBar) const {
    std::vector<LSFBar>& bars = score.system.bars;
    LSFBar& out = bars[static_cast<size_t>(bar)];
    switch (item.TypeId()) {
    case TypeCode::SpecialBarline: {
        // Barlines are kept with the bar they open. A line at position 0 or later in bar 4 opens
        // bar 5, while a negative position puts it at the start of bar 4 itself.
        const size_t opened = static_cast<size_t>(bar) + (item.Position() >= 0 ? 1 : 0);
        const int code = GetLSFBarline(static_cast<const SpecialBarline&>(item));
        // A line that opens bar 0 or 1, or a bar beyond the last converted one, is dropped.
        if (code != 0 && opened > 1 && opened < bars.size()) bars[opened].barline = code;
        break;
    }
    case TypeCode::TimeSignature:
        // Compared by address: ConvertSystemStave has already written this very one into bar 0.
        if (&item != &music_.GetTimeSignatureInForce(1))
            out.Add(MakeTime(static_cast<const TimeSignature&>(item),
                             std::max<int>(item.Position(), 0)));
        break;
    case TypeCode::KeySignature:
        if (!IsInScore(item)) break;
        out.Add(MakeKey(static_cast<const KeySignature&>(item)));
        if (bar == 0) out.items.back().position = 0; // before the music, and not where it begins
        break;
    case TypeCode::RehearsalMark: {
        constexpr int kMostLetters = 3;
        const auto& mark = static_cast<const RehearsalMark&>(item);
        const SystemStave& stave = music_.GetSystemStave();
        const String text = FormatMark(music_.GetEngravingRules().GetRehearsalMarksStyle(),
                                       stave.GetBarNumber(bar), stave.GetRehearsalMarkNumber(mark))
                                .First(kMostLetters);
        out.Add({LSFItem::RehearsalMark, std::max<int>(item.Position(), 0),
                 std::string(text.begin(), text.end())});
        break;
    }
    case TypeCode::RitardLine:
        AddSystemLine(static_cast<const RitardLine&>(item), staveBar);
        break;
    case TypeCode::SystemTextItem:
        for (LSFItem& fact :
             MakeLSFText(static_cast<const SystemTextItem&>(item), music_, codePage_)) {
            // Read before the fact is moved away. Tempo marks go to the system without a source
            // item, other facts to the stave with theirs.
            const bool isForAll = fact.type == LSFItem::TempoMark;
            (isForAll ? out : staveBar).Add(std::move(fact), isForAll ? nullptr : &item);
        }
        break;
    default:
        break;
    }
}

// --- Staves -----------------------------------------------------------------------------------

static std::vector<LSFOctave> FindOctaves(const Stave& stave) {
    constexpr int kSemitone = 2; // in quarter tones
    // Lines are gathered from the whole stave and not bar by bar, because one that starts in an
    // earlier bar may still reach over the notes of a later one. A shift of 24 quarter tones
    // becomes 12 semitones.
    std::vector<LSFOctave> octaves;
    for (const auto& bar : stave.Bars())
        for (const Item* const item : bar->Items()) {
            if (item->TypeId() != TypeCode::OctavaLine) continue;
            const auto& line = static_cast<const OctavaLine&>(*item);
            if (!line.GetLineStyle()) continue;
            octaves.push_back({line.GetStart(), line.GetEnd(),
                               line.GetLineStyle()->OctavaLineDeltaQuarterTones / kSemitone});
        }
    return octaves;
}

void LSFConverter::ConvertStave(int index, LSFStave& out) const {
    constexpr int kFirstVoice = 1;
    const Stave& stave = music_.GetStaveAt(index);
    const StaveType* const type = stave.GetInitialStaveType();
    out.channel = stave.GetChannel().GetChannelNumber();
    // A stave without a type counts as no tablature. One that isn't exported still has its channel
    // set and keeps its bars, but they get no items.
    out.isExported =
        stave.GetChannel().GetMuteMode() == MuteMode::Sounds && !(type && type->IsTab());
    if (!out.isExported) return;
    const std::vector<LSFOctave> octaves = FindOctaves(stave);
    for (size_t i = 0; i < out.bars.size(); ++i)
        ConvertBar(stave, static_cast<int>(i), octaves, out);
    AddBarRest(nullptr, kFirstVoice, kNoLSFCode, out.bars[0]);
}

// A clef at the end of a bar that is repeated belongs to what follows the repeat.
static bool OpensNextBar(const Item& clef, const Bar& bar) {
    return clef.Position() == kBarEnd && FindEndRepeat(bar);
}

void LSFConverter::ConvertBar(const Stave& stave, int index, std::span<const LSFOctave> octaves,
                              LSFStave& out) const {
    const Bar& bar = *stave.GetBarAt(index);
    LSFBar& here = out.bars[static_cast<size_t>(index)];
    LSFChords chords(stave, bar, styles_, octaves);
    for (const Item* const item : bar.Items()) {
        const auto* clef = As<Clef>(item);
        if (!clef) {
            ConvertItem(*item, chords, octaves, here);
            continue;
        }
        if (!IsInScore(*item)) continue;
        const int position = index == 0 ? 0 : std::clamp<int>(item->Position(), 0, bar.GetLength());
        // Without a following bar in the output the clef stays at the end of this one. Otherwise
        // isNext adds one to the index below, and the clef opens the next bar at 0. ConvertStave
        // takes the bars in order, so it gets there before that bar's own items.
        const bool isNext = OpensNextBar(*item, bar) && index + 1 < std::ssize(out.bars);
        const int code = GetLSFClef(clef->GetClefStyle(PartSelection()));
        out.bars[static_cast<size_t>(index + isNext)].Add(
            {LSFItem::Clef, isNext ? 0 : position, {code}}, item);
    }
    chords.AddTo(here);
}

// Of the line or space at a height above the middle line.
static int GetPitchAt(const Stave& stave, const Bar& bar, int position, int height) {
    // The step of a note less its place on the stave is the step of the middle line, under the
    // clef in force. A space holds two steps, so in the treble clef, with B in the middle, a
    // height of one space gives the D above.
    constexpr int kHighestKey = 127;
    constexpr int kQuarterTones = 2;
    StaveState state = stave.GetPartStateAtBar(PartSelection(), bar.GetIndex());
    state.ReachPosition(static_cast<int16_t>(position));
    const Note reference(kHighestStep / 2, 0);
    const int middle = reference.Diat() - state.GetNoteStavePosition(reference);
    return std::clamp(NaturalPitch(middle + height * 2 / kSpace) / kQuarterTones, 0, kHighestKey);
}

void LSFConverter::ConvertItem(const Item& item, LSFChords& chords,
                               std::span<const LSFOctave> octaves, LSFBar& out) const {
    const Bar& bar = *item.GetBar();
    LSFLines lines(bar, chords, styles_, out);
    switch (item.TypeId()) {
    case TypeCode::KeySignature: // that of the start is told once for all
        if (bar.GetIndex() > 0 && IsInScore(item))
            out.Add(MakeKey(static_cast<const KeySignature&>(item)), &item);
        break;
    case TypeCode::Line:
    case TypeCode::CrescendoLine:
    case TypeCode::DiminuendoLine:
    case TypeCode::OctavaLine:
    case TypeCode::Slur:
    case TypeCode::Trill:
        lines.Add(static_cast<const Line&>(item));
        break;
    case TypeCode::ArpeggioLine:
        chords.AddArpeggio(item, GetLSFArpeggio(static_cast<const ArpeggioLine&>(item)), out);
        break;
    case TypeCode::GlissandoLine: {
        const auto& line = static_cast<const GlissandoLine&>(item);
        const BarPlace end = music_.PositionToBar(line.GetEnd());
        const Bar* const endBar = bar.GetStave().GetBarAt(end.bar);
        // An end outside the bars of the stave leaves nothing to slide to, so the line is left
        // out.
        if (!endBar) break;
        const auto& stave = static_cast<const Stave&>(bar.GetStave());
        const int startPitch = chords.GetMeanPitch(item.Position(), item.Voices());
        // The chords at hand cover this bar only, so an end in another bar needs its own, made for
        // this one question. The octave lines are those of the whole stave and serve there as
        // well.
        const int endPitch = endBar == &bar ? chords.GetMeanPitch(end.position, item.Voices())
                                            : LSFChords(stave, *endBar, styles_, octaves)
                                                  .GetMeanPitch(end.position, item.Voices());
        const PartSelection score;
        // GetMeanPitch answers 0 where no chord sounds; then the height of the line on the stave
        // gives the pitch.
        const auto orAtHeight = [&](int pitch, int height) {
            return pitch > 0 ? pitch : GetPitchAt(stave, bar, item.Position(), height);
        };
        lines.Add(line, orAtHeight(startPitch, line.GetDy(score)),
                  orAtHeight(endPitch, line.GetRhDy(score)));
        break;
    }
    case TypeCode::PedalLine:
        lines.Add(static_cast<const PedalLine&>(item));
        break;
    case TypeCode::Tuplet:
        lines.Add(static_cast<const Tuplet&>(item));
        break;
    case TypeCode::SymbolItem:
        ConvertSymbol(static_cast<const SymbolItem&>(item), chords, out);
        break;
    case TypeCode::Text:
        ConvertText(static_cast<const Text&>(item), chords, out);
        break;
    case TypeCode::BarRest:
        ConvertBarRest(static_cast<const BarRest&>(item), out);
        break;
    default:
        break;
    }
}

void LSFConverter::ConvertText(const Text& text, LSFChords& chords, LSFBar& out) const {
    // A fingering belongs to a note, so it goes to the chords and is written with them, not as a
    // text.
    if (text.IsFingering()) return chords.AddFingering(text, GetTextLines(text));
    for (LSFItem& fact : MakeLSFText(text, music_, codePage_))
        out.Add(std::move(fact), &text);
}

void LSFConverter::ConvertBarRest(const BarRest& rest, LSFBar& out) const {
    // Voices count from 1 in the output and from 0 in the score.
    const int voice = rest.GetSingleVoiceIndex() + 1;
    const int bar = rest.GetBar()->GetIndex();
    AddBarRest(&rest, voice, GetLSFPause(music_.GetScoreBar(bar).GetPauseType()), out);
    const auto& stave = static_cast<const Stave&>(rest.GetBar()->GetStave());
    AddRestHeight(rest, voice, stave.GetStaveTypeAt(bar, 0, PartSelection()),
                  StaveType::RestPlace::Ordinary, out);
}

void LSFConverter::ConvertSymbol(const SymbolItem& symbol, LSFChords& chords, LSFBar& out) const {
    if (!symbol.GetSymbolDef()) return;
    const LSFSymbol sign =
        GetLSFSymbol(music_.GetHouseStyle().Symbols().PositionOf(*symbol.GetSymbolDef()));
    const int position = std::max<int>(symbol.Position(), 0);
    const int isBelow = symbol.GetDy(PartSelection()) < 0;
    // Dynamics and pedal marks stand by themselves at a position, and only the former tell whether
    // they are below. Ornaments and playing marks hang on the nearest chord, so they are handed on
    // and come out with AddTo.
    switch (sign.kind) {
    case LSFSymbolKind::Dynamic:
        return out.Add({LSFItem::SymbolItem, position, {sign.code, isBelow}}, &symbol);
    case LSFSymbolKind::Pedal:
        return out.Add({LSFItem::PedalSymbol, position, {sign.code}}, &symbol);
    case LSFSymbolKind::Ornament:
        return chords.AddOrnament(symbol, sign.code);
    case LSFSymbolKind::Performance:
        return chords.AddPerformance(symbol, sign.code);
    case LSFSymbolKind::None:
        break;
    }
}
