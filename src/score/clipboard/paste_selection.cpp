/*
 * Turns the selected items of a score into copies that stand on their own, and writes and reads
 * such copies. CopySelection walks the selection and builds a PasteSelection for an item, whose
 * constructor notes what can't be asked once the copy is detached from its bar, such as the bar's
 * start, the meter or the tuning. Write and Read must go through the same fields in the same
 * order. The methods of CopiedMusic work out from the entries where the copied music begins and
 * ends, in positions of the source score.
 */
#include "score/clipboard/paste_selection.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_state.h"
#include "score/edits/new_line.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/lines/system_line.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "texts/editing.h"

#include <algorithm>
#include <bit>
#include <set>
#include <tuple>

namespace {

// Versions before these lacked the groups, or where the item came from.
constexpr int kGroupsVersion[] = {9, 4};
// From this version on, what stands behind the meter in the sized section is read. Older data
// leaves those members at their defaults.
constexpr int kOriginVersion[] = {10, 4};
// Read puts 4 in the place of a larger top number, as it does for 0.
constexpr int kHighestTop = 128;

// Negative positions and kBarEnd count as outside. CutsTuplet relies on that: it passes the start
// minus one, which is -1 for a passage from the beginning of a bar.
bool IsInsideTuplet(const Bar& bar, int16_t position) {
    return position >= 0 && position != kBarEnd && bar.IsInsideTupletInVoices(position, kAllVoices);
}

// A stem, an accidental or a mark that is selected alone means the whole chord.
void SelectChordOfPart(const NoteRest& chord, BitMask192& selected) {
    // A mask that already names notes stays as it is, so that a part of a chord can be copied. A
    // rest has no notes to add.
    if (selected.AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals)) return;
    for (int i = 0; i < chord.NoteCount(); ++i)
        selected.Set(NoteRestPart::Notes + i);
}

// It goes into other scores, whose bars don't tell it.
SelectionRange WithLength(const SelectionRange& range, const Music& music) {
    // Start and end are written back after resolving, so the edges are still those that the caller
    // gave.
    SelectionRange known = range.Resolved(music);
    known.SetStart(range.GetStartBar(), range.GetStartSr());
    known.SetEnd(range.GetEndBar(), range.GetEndSr());
    return known;
}

} // namespace

// A stave without an instrument gives an empty name.
String GetInstrumentName(const Stave& stave) {
    const Instrument* const instrument = stave.GetInstrument();
    return instrument ? instrument->GetDefaultInstrumentName() : String();
}

// The members are initialized in the order of their declaration: bar comes before barStart,
// barLength and meter, which are computed from it. Moving it behind them in the class would break
// this.
PasteSelection::PasteSelection(const Selection& entry, const Music& music)
    : selected(entry.GetMask()), stave(entry.GetStaveNumber(music)),
      bar(static_cast<int16_t>(entry.GetBarNumber())),
      placeInBar(entry.GetBar()->Items().IndexOf(entry.GetItem())),
      barStart(music.GetBarStartPosition(bar)),
      barLength(static_cast<int16_t>(music.GetBarLength(bar))), meter(music.GetMeter(bar)) {
    // This is the item in the score, not the copy. Questions about neighbours, ties and staves
    // have to go to it.
    const Item& source = *entry.GetItem();
    if (const auto* chord = As<NoteRest>(source)) {
        SelectChordOfPart(*chord, selected);
        // Every note of the source chord is looked at, not just the selected ones. One tie that
        // finds a chord at its end is enough.
        for (int i = 0; i < chord->NoteCount(); ++i)
            isHeldOn = isHeldOn || (chord->Notes()[i].IsHeld() && FindEndOfTie(*chord, i).chord);
        item = std::make_shared<NoteRest>(*chord, selected);
    } else {
        item = source.Clone();
    }
    // A bar rest has no notes to select, so the mask is free to carry the pause of its bar.
    // GetPause takes it from there.
    if (source.TypeId() == TypeCode::BarRest)
        selected = BitMask192(music.GetScoreBar(bar).GetPauseType());
    isInTuplet = IsInsideTuplet(*entry.GetBar(), source.Position());
    // The system stave has the number -1 and can't be looked up with GetStaveAt. Its items keep
    // the defaults of all the members below.
    if (stave < 0) return;
    isTrillOfKey = IsTrillOfKey(source, music.GetStaveAt(stave), bar);
    // The empty PartSelection asks for the stave as the full score has it, whatever part is copied
    // from. The type may be null, which leaves both flags false and the tuning empty.
    const StaveType* const type =
        music.GetStaveAt(stave).GetStaveTypeAt(bar, source.Position(), PartSelection());
    isOnTab = type && type->IsTab();
    if (isOnTab) tuning = *type->GetTuning();
    isOnPercussion = type && type->GetPitchMap();
    if (source.TypeId() == TypeCode::Transposition || source.TypeId() == TypeCode::StaveTypeChange)
        instrument = GetInstrumentName(music.GetStaveAt(stave));
    // The copy is asked here, not the source, so notes that were left out don't count. The cast
    // holds because a NoteRest was copied as one above.
    const bool isOnLines = source.TypeId() == TypeCode::NoteRest &&
                           HasNotesWithoutPitch(static_cast<const NoteRest&>(*item), music);
    if (isOnLines || source.TypeId() == TypeCode::ArpeggioLine)
        middleStep = static_cast<int16_t>(GetStateAt(source, PartSelection()).GetMiddleStep());
    // For other items names stays empty, and Write then leaves out both of its numbers.
    if (!source.IsText() && source.TypeId() != TypeCode::GuitarFrame) return;
    const StaveState state = GetStateAt(source, PartSelection());
    names = {static_cast<int16_t>(state.GetDiatonicShift()),
             static_cast<int16_t>(state.GetChromaticTransposition())};
}

const NoteRest* PasteSelection::GetChord() const {
    const auto* chord = As<NoteRest>(item);
    if (!chord || isInTuplet) return nullptr;
    return chord->HasNotes() && !chord->IsGraceNote() ? chord : nullptr;
}

// Searches from the highest kind down, so the highest bit that is set wins: with bits 1 and 3 set
// the result is 3. Bit 0 isn't tested, as 0 stands for no pause.
int PasteSelection::GetPause() const {
    if (item->TypeId() != TypeCode::BarRest) return 0;
    int kind = BarRest::kPauseKinds;
    while (kind > 0 && !selected.Test(kind))
        --kind;
    return kind;
}

bool PasteSelection::IsForNextBar() const {
    // Without the :: the name would mean this method itself, which takes no argument.
    return ::IsForNextBar(*item);
}

int32_t PasteSelection::GetStart() const {
    // This has to come before the test for kBarEnd. In a bar from 1024 with length 1024, a clef
    // for the next bar starts at 2048, but another item at kBarEnd at 2047. Position 256 gives
    // 1280.
    if (IsForNextBar()) return barStart + barLength;
    const int16_t position = item->Position();
    if (position == kBarStart) return barStart;
    return barStart + (position == kBarEnd ? barLength - 1 : position);
}

int32_t PasteSelection::GetEnd() const {
    // A tuplet is asked before isInTuplet is, so one that stands in another still reaches to its
    // own end: an end position of 512 in a bar from 1024 gives 1536.
    if (const auto* tuplet = As<Tuplet>(item)) return barStart + tuplet->GetEndPosition();
    const auto* rhythm = As<RhythmItem>(item);
    if (isInTuplet || !rhythm) return GetStart();
    return GetStart() + rhythm->GetDuration();
}

// The fields up to the item are the fixed part that Read takes from any version. Newer ones go
// into the sized section, behind those that are there.
void PasteSelection::Write(ScoreOutStream& stream) const {
    const bool hasMeter = item->TypeId() == TypeCode::NoteRest;
    // The unit is a power of two, so its count of trailing zeros is its logarithm. Read turns it
    // back: 8 becomes 1 << (10 - 8), a bottom number of 4.
    const int logUnit = std::countr_zero(static_cast<unsigned>(UnitDuration(meter.Bottom())));
    stream.BeginObject(kTypeId);
    stream.Int32(u"BarStart", barStart);
    stream.Int16(u"BarLength", barLength);
    stream.Int32(u"Track", stave);
    stream.Int16(u"BarNum", bar);
    selected.Write(stream);
    stream.UInt8(u"OnTablature", isOnTab);
    stream.UInt8(u"OnPercussion", isOnPercussion);
    stream.UInt8(u"ChangedSr", 0);
    // Items other than chords and rests get zeros in these three fields, but their full meter
    // still follows in the sized section.
    stream.UInt8(u"Top", hasMeter ? meter.Top() : 0);
    stream.UInt8(u"LogUnitLength", hasMeter ? logUnit : 0);
    stream.UInt16(u"BeatGroups", hasMeter ? meter.GetBeatGroupsMask() : 0);
    stream.UInt8(u"InTuplet", isInTuplet);
    stream.Record(u"Item", *item);
    stream.SizedSection([&] {
        meter.Write(stream);
        stream.Int32(u"OriginalStaveNum", stave);
        stream.Int32(u"OriginalBarNum", bar);
        stream.UInt8(u"Strings", static_cast<uint8_t>(tuning.size()));
        for (uint8_t pitch : tuning)
            stream.UInt8(u"String", pitch);
        stream.Int16(u"MiddleStep", middleStep);
        stream.Bool(u"TrillOfKey", isTrillOfKey);
        stream.Text(u"Instrument", instrument);
        stream.Bool(u"HasTransposition", names.has_value());
        if (names) {
            stream.Int16(u"TransposedSteps", names->steps);
            stream.Int16(u"TransposedQuarterTones", names->quarterTones);
        }
        stream.Bool(u"HeldOn", isHeldOn);
    });
    stream.EndObject();
}

void PasteSelection::Read(ScoreInStream& stream) {
    uint8_t top = 0;
    uint8_t logUnit = 0;
    uint16_t beatGroups = 0;
    uint8_t ignored = 0;
    stream.BeginObject(kTypeId);
    stream.Int32(u"BarStart", barStart);
    stream.Int16(u"BarLength", barLength);
    stream.Int32(u"Track", stave);
    stream.Int16(u"BarNum", bar);
    selected.Read(stream);
    stream.UInt8(u"OnTablature", isOnTab);
    stream.UInt8(u"OnPercussion", isOnPercussion);
    stream.UInt8(u"ChangedSr", ignored);
    stream.UInt8(u"Top", top);
    stream.UInt8(u"LogUnitLength", logUnit);
    stream.UInt16(u"BeatGroups", beatGroups);
    stream.UInt8(u"InTuplet", isInTuplet);
    item = CreateStoredItem(stream.ReadObjectType(), IsOfSystem());
    // The stave is stored in 32 bits, but numbers above INT16_MAX are refused here, as are those
    // below the system stave.
    const bool isStave = stave >= Music::kSystemStaveNumber && stave <= INT16_MAX;
    // This must stay ahead of reading the item, which is null if none could be created for the
    // stored type.
    if (!item || !isStave || barLength < 0 || bar < 0) stream.ThrowCorrupted();
    item->Read(stream);
    stream.EndObject();

    constexpr int logWholeNote = 10;
    // The range keeps the shift below between 0 and 6, which gives bottom numbers from 64 to 1.
    // Any other value falls back to 4, as a negative shift would be undefined.
    const bool hasUnit = logUnit >= 4 && logUnit <= logWholeNote;
    meter = BeamGroups(top == 0 || top > kHighestTop ? 4 : top,
                       hasUnit ? 1 << (logWholeNote - logUnit) : 4);
    // Older data has its groups just in the mask. For newer data the whole meter is replaced from
    // the sized section.
    if (!stream.IsFrom(kGroupsVersion[0], kGroupsVersion[1]))
        meter.SetFromBeatGroupsMask(beatGroups);
    stream.SizedSection([&] {
        if (stream.IsFrom(kGroupsVersion[0], kGroupsVersion[1])) meter.Read(stream);
        int32_t origin = 0; // told above
        if (!stream.IsFrom(kOriginVersion[0], kOriginVersion[1])) return;
        // Both values have to be read to get to the strings behind them, but stave and bar were
        // set above.
        stream.Int32(u"OriginalStaveNum", origin);
        stream.Int32(u"OriginalBarNum", origin);
        uint8_t strings = 0;
        stream.UInt8(u"Strings", strings);
        tuning.resize(strings);
        for (uint8_t& pitch : tuning)
            stream.UInt8(u"String", pitch);
        stream.Int16(u"MiddleStep", middleStep);
        stream.Bool(u"TrillOfKey", isTrillOfKey);
        // The stored flag holds just for a trill on a stave, so it is dropped for whatever else
        // the data claims it for.
        if (IsOfSystem() || item->TypeId() != TypeCode::Trill) isTrillOfKey = false;
        stream.Text(u"Instrument", instrument);
        bool hasTransposition = false;
        stream.Bool(u"HasTransposition", hasTransposition);
        if (hasTransposition) {
            // The optional needs a value before its two numbers can be read into it.
            names.emplace();
            stream.Int16(u"TransposedSteps", names->steps);
            stream.Int16(u"TransposedQuarterTones", names->quarterTones);
        }
        stream.Bool(u"HeldOn", isHeldOn);
    });
    stream.EndObject();
}

// Without entries this gives INT32_MAX and GetEnd gives 0, so a length must not be computed from
// an empty copy. Paster::Paste returns before that.
int32_t CopiedMusic::GetStart() const {
    int32_t start = INT32_MAX;
    for (const PasteSelection& entry : entries)
        start = std::min(start, entry.GetStart());
    return start;
}

int32_t CopiedMusic::GetEnd() const {
    int32_t end = 0;
    for (const PasteSelection& entry : entries)
        end = std::max(end, entry.GetEnd());
    return end;
}

// What begins just where a passage ends is still in it, as long as the shortest of that.
int32_t CopiedMusic::GetEndOfPassage() const {
    // If the last bar has no entries, this stands and the result is simply GetEnd().
    int32_t last = GetEnd() - 1;
    int32_t end = INT32_MAX;
    for (const PasteSelection& entry : entries) {
        if (entry.bar != range.GetEndBar()) continue;
        // With a last bar from 1024 and a range that ends at 512, last is 1536. A quarter and an
        // eighth that begin there end at 1792 and 1664, so the passage ends at 1664; if nothing
        // begins there, at 1537. The limit to barLength - 1 keeps the result from passing the
        // barline.
        last = entry.barStart + std::min<int>(range.GetEndSr(), entry.barLength - 1);
        if (entry.GetStart() == last && entry.GetEnd() > last) end = std::min(end, entry.GetEnd());
    }
    return end == INT32_MAX ? last + 1 : end;
}

int CopiedMusic::GetLowestStave() const {
    int lowest = -1;
    for (const PasteSelection& entry : entries)
        if (!entry.IsOfSystem() && (lowest < 0 || entry.stave < lowest)) lowest = entry.stave;
    return lowest;
}

// The clef that was put before the first bar is the passage's own: it stands in the bar before.
// What the piece begins with is merely in force, but whole bars go with their key.
static void AddSignsBefore(const Music& music, CopiedMusic& copied) {
    const int before = copied.range.GetStartBar() - 1;
    // A passage that starts within a bar has no signs in the bar before that belong to its start.
    if (before < 0 || copied.range.GetStartSr() > 0) return;
    const auto isCopied = [&](const Item& item) {
        if (!IsForNextBar(item)) return false;
        if (!copied.IsSystemPassage()) return before > 0 && item.TypeId() == TypeCode::Clef;
        return before > 0 || item.TypeId() == TypeCode::KeySignature;
    };
    for (const int number : copied.staves) {
        StaveBase& stave = music.GetStave(number);
        Bar& bar = *stave.GetBarAt(before);
        // Such an entry has a bar number one below the range, yet GetStart gives the first
        // position of the passage, because the sign counts for the next bar.
        for (Item* const item : bar.Items())
            if (isCopied(*item))
                copied.entries.emplace_back(Selection(&stave, &bar, item, BitMask192(0)), music);
    }
}

bool CutsTuplet(const Music& music, const SelectionRange& range, const PartSelection& part) {
    // The stave filter follows the part, so a tuplet on a stave that it hides doesn't stop the
    // copy.
    const StaveSet staves = range.FilteredStaves(music, part);
    return std::any_of(staves.begin(), staves.end(), [&](int number) {
        if (number < 0) return false;
        const Stave& stave = music.GetStaveAt(number);
        const Bar* const first = stave.GetBarAt(range.GetStartBar());
        const Bar* const last = stave.GetBarAt(range.GetEndBar());
        const auto before = static_cast<int16_t>(range.GetStartSr() - 1);
        return (first && IsInsideTuplet(*first, before)) ||
               (last && IsInsideTuplet(*last, range.GetEndSr()));
    });
}

// Several notes keep the rhythm that they have in their tuplets. One alone is a plain note.
static void AddTuplets(const Music& music, const PartSelection& part, CopiedMusic& copied) {
    const auto isChord = [](const PasteSelection& entry) {
        return entry.item->TypeId() == TypeCode::NoteRest;
    };
    if (std::ranges::count_if(copied.entries, isChord) < 2) return;
    // Holds the selected items and the tuplets added so far. Three notes of one triplet thus bring
    // it once, and a tuplet that was selected itself isn't doubled.
    std::set<const Item*> known;
    MusicSelectionListIterator walk(part, music.GetSelectionList());
    while (const Selection* const entry = walk.Next())
        known.insert(entry->GetItem());
    // The loop appends to the list that it walks, so the count is fixed first: added tuplets
    // aren't visited.
    const size_t count = copied.entries.size();
    for (size_t i = 0; i < count; ++i) {
        // A copy and not a reference, since emplace_back may move the entries to other memory.
        const PasteSelection entry = copied.entries[i];
        if (!isChord(entry) || !entry.isInTuplet) continue;
        StaveBase& stave = music.GetStave(entry.stave);
        Bar& bar = *stave.GetBarAt(entry.bar);
        for (Item* const item : bar.Items()) {
            const int position = entry.item->Position();
            const auto* tuplet = As<Tuplet>(item);
            // A tuplet from 0 to 512 takes a note at 256 but not one at 512. The insertion is
            // tested last, so that just a tuplet that fits is marked as known.
            if (!tuplet || !item->SharesVoice(entry.item->Voices()) ||
                item->Position() > position || tuplet->GetEndPosition() <= position ||
                !known.insert(item).second)
                continue;
            copied.entries.emplace_back(Selection(&stave, &bar, item, BitMask192(0)), music);
        }
    }
}

bool CopySelection(const Music& music, const PartSelection& part, CopiedMusic& copied,
                   ProgressCallback* progress) {
    const MusicSelectionList& selection = music.GetSelectionList();
    copied.isPassage = selection.IsRange();
    const bool isSystem = copied.isPassage && selection.GetRange().ContainsSystemStave();
    // A passage of the whole system is that of the full score, whatever the part shows.
    const PartSelection source = isSystem ? PartSelection() : part;
    if (copied.isPassage) {
        copied.range = WithLength(selection.GetRange(), music);
        // Refused before any entry is made. The range is set by then, so callers must go by the
        // result.
        if (CutsTuplet(music, copied.range, source)) return false;
        const StaveSet staves = copied.range.FilteredStaves(music, source);
        copied.staves.assign(staves.begin(), staves.end());
    }

    MusicSelectionListIterator walk(source, selection);
    if (progress) {
        int count = 0;
        while (walk.Next())
            ++count;
        // Counting has used up the walk. Without the reset nothing would be copied whenever
        // progress is shown.
        walk.Reset();
        progress->SetRange(0, count);
        progress->SetMessage(ResId(Texts::Copying).GetString());
    }
    // These come first because the entries are put back in their order, and the signs count from
    // the start of the passage.
    if (copied.isPassage) AddSignsBefore(music, copied);
    while (const Selection* entry = walk.Next()) {
        if (progress) progress->Advance(1);
        // The constructor of PasteSelection uses bar and item without a check, so entries without
        // them have to be dropped here.
        if (!entry->IsBarItem() || !entry->GetStave() || !entry->GetBar()) continue;
        const bool isKey = entry->GetItem()->TypeId() == TypeCode::KeySignature;
        if (copied.isPassage && !isSystem && isKey) continue;
        if (IsForBarBehind(*entry, selection)) continue;
        copied.entries.emplace_back(*entry, music);
    }
    if (copied.isPassage) return true;
    AddTuplets(music, source, copied);
    // AddTuplets put its tuplets at the end. Sorting by the place in the bar brings them back to
    // where they stood among the notes.
    std::ranges::sort(copied.entries, {}, [](const PasteSelection& entry) {
        return std::tuple(entry.stave, entry.bar, entry.placeInBar);
    });
    return true;
}
