/*
 * Collects the measures of all parts and turns them into music that is ready to become a score.
 * AddMeasure and SetHeader take in the file; Prepare then runs a fixed chain of steps over it,
 * each of which changes the items in place for the next. What holds for the whole score moves from
 * the parts into one list for each measure, and the timeline gives every measure one length for
 * all parts. Staves count from 1 within a part, and positions count from the start of the measure.
 */
#include "exchange/musicxml/nodes/score_partwise_node.h"

#include "exchange/musicxml/line_matcher.h"
#include "exchange/musicxml/lyric_lines.h"
#include "exchange/musicxml/nodes/clef_node.h"
#include "exchange/musicxml/nodes/ending_node.h"
#include "exchange/musicxml/nodes/key_node.h"
#include "exchange/musicxml/nodes/note_node.h"
#include "exchange/musicxml/nodes/octave_shift_node.h"
#include "exchange/musicxml/nodes/print_node.h"
#include "exchange/musicxml/nodes/rehearsal_mark_node.h"
#include "exchange/musicxml/nodes/repeat_mark_node.h"
#include "exchange/musicxml/nodes/staff_details_node.h"
#include "exchange/musicxml/nodes/tempo_node.h"
#include "exchange/musicxml/nodes/time_node.h"
#include "exchange/musicxml/nodes/transpose_node.h"
#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/pitch_reading.h"
#include "exchange/musicxml/voice_resolver.h"
#include "playback/words/default_words.h"
#include "score/symbols/rehearsal_mark.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <tuple>
#include <utility>

static constexpr int kDrumChannel = 10; // of General MIDI, counted from 1

ScorePartwiseNode::ScorePartwiseNode() = default;
ScorePartwiseNode::~ScorePartwiseNode() = default;

// Gathers hints about the instrument straight from the XML. It has to run before the measure is
// added, as an empty list is how it knows the first one.
static void LookWhoPlays(const XMLNode& measure, ScorePart& part) {
    const bool isFirst = part.measures.empty();
    const XMLNode* const attributes = isFirst ? measure.Find(u"attributes") : nullptr;
    const XMLNode* const details = attributes ? attributes->Find(u"staff-details") : nullptr;
    if (details) part.staveLines = details->GetIntOf(u"staff-lines", part.staveLines);
    for (const auto& child : measure.GetChildren()) {
        part.pitchedNotes += child->Is(u"note") && child->Has(u"pitch");
        if (const XMLNode* const drum = child->Is(u"note") ? child->Find(u"unpitched") : nullptr) {
            ++part.drumNotes;
            part.drumPlaces.insert(
                ReadStep(drum->GetTextOf(u"display-step"), drum->GetIntOf(u"display-octave")));
        }
        part.hasLyrics = part.hasLyrics || (child->Is(u"note") && child->Has(u"lyric"));
        const XMLNode* const clef = child->Is(u"attributes") ? child->Find(u"clef") : nullptr;
        // Only clefs before the first note tell how the part begins; of several, the last one
        // wins.
        if (isFirst && clef && part.pitchedNotes + part.drumNotes == 0)
            part.beginsWithDrumClef = clef->GetTextOf(u"sign") == u"percussion";
    }
}

// Measures of one part mostly come in a row, so the last part is tried before the search. Parts
// may also take turns, as each measure finds its part by the id.
void ScorePartwiseNode::AddMeasure(const String& partId, const XMLNode& measure) {
    auto part = parts_.empty() || parts_.back().id != partId
                    ? std::ranges::find(parts_, partId, &ScorePart::id)
                    : std::prev(parts_.end());
    if (part == parts_.end()) {
        part = parts_.emplace(parts_.end());
        part->id = partId;
    }
    LookWhoPlays(measure, *part);
    const std::unique_ptr<XMLNode> written = part->values.WriteOut(measure, part->divisions);
    // Where WriteOut gives nothing, the measure is read as it stands.
    part->measures.emplace_back(written ? *written : measure, part->divisions);
    part->staveCount = std::max(part->staveCount, part->measures.back().staves);
    hasAccidentals_ = hasAccidentals_ || part->measures.back().hasAccidentals;
}

void ScorePartwiseNode::SetHeader(std::unique_ptr<XMLNode> header) {
    header_ = std::move(header);
}

// The order matters. FindLengths reads the times that TakeSystemItems moves away, and sets the
// count of measures that the system items need. Keys and transpositions are spread over the staves
// before the steps that keep their state by staff. KeepWrittenKeys adds keys that Transpose still
// has to shift, and Transpose marks those that ShareKeySignatures may drop. CountStrings needs the
// details that TuneTablature adds.
void ScorePartwiseNode::Prepare() {
    PairParts();
    for (ScorePart& part : parts_)
        ResolveVoices(part);
    FindLengths();
    TakeSystemItems();
    JoinCodas();
    for (ScorePart& part : parts_) {
        DropRepeatedTexts(part);
        SpreadOverStaves(part);
        CentreDrums(part);
        KeepWrittenPitches(part);
        KeepWrittenKeys(part);
        Transpose(part);
        TuneTablature(part);
        CountStrings(part);
    }
    ShareKeySignatures();
    MatchLines();
    // Without measures there is nothing to lay lyrics over.
    if (timeline_.GetCount() == 0) return;
    for (ScorePart& part : parts_)
        MeasureLyricLines(part);
}

// Counts for each style how many marks it could show; one mark can count for several. Another
// style has to beat the usual one: with 2 marks each the usual one stays, with 3 against 2 it
// goes. The marks are in the system items, so Prepare has to come first.
int32_t ScorePartwiseNode::FindRehearsalMarksStyle(int32_t usual) const {
    std::map<int32_t, int> counts;
    for (const MeasureItems& items : systemItems_)
        for (const auto& item : items)
            if (const auto* const mark = dynamic_cast<const RehearsalMarkNode*>(item.get()))
                for (const int32_t style : {RepeatedLetters, LettersWithNumbers, Numbers})
                    counts[style] += mark->HasStyle(style);
    for (const auto& [style, count] : counts)
        if (count > counts[usual]) usual = style;
    return usual;
}

// The part list says which there are, and in which order.
void ScorePartwiseNode::PairParts() {
    // The header has to be set by now. Parts that the list doesn't name are left behind here, and
    // without a list no part remains.
    std::vector<ScorePart> found = std::move(parts_);
    parts_.clear();
    const XMLNode* const list = header_->Find(u"part-list");
    if (!list) return;
    for (const auto& child : list->GetChildren()) {
        if (!child->Is(u"score-part")) continue;
        const String id = child->GetAttribute(u"id");
        const auto music = std::ranges::find(found, id, &ScorePart::id);
        ScorePart part;
        // A listed part without measures stays, as an empty one. Music is taken out once it is
        // found, so a second entry with the same id gets none.
        if (music != found.end()) part = std::move(*music);
        if (music != found.end()) found.erase(music);
        part.id = id;
        part.name = child->GetTextOf(u"part-name");
        const XMLNode* const name = child->Find(u"part-name");
        part.isNamePrinted = !name || name->GetAttribute(u"print-object") != u"no";
        part.abbreviation = child->GetTextOf(u"part-abbreviation");
        if (const XMLNode* const sound = child->Find(u"midi-instrument")) {
            part.isOnDrumChannel = sound->GetIntOf(u"midi-channel") == kDrumChannel;
            // The file counts programs from 1, the part from 0: 1 becomes 0, 128 and more become
            // 127, and 0 becomes -1, which is no program.
            part.program = std::clamp(sound->GetIntOf(u"midi-program"), 0, 128) - 1; // from 1 on
        }
        parts_.push_back(std::move(part));
    }
}

// What names a staff that the part doesn't have belongs to its last one.
void ScorePartwiseNode::ResolveVoices(ScorePart& part) {
    constexpr int kMostStaves = 16;
    // The count is cut before the resolver is made, and items on staff 17 or later then go to
    // staff 16.
    part.staveCount = std::min(part.staveCount, kMostStaves);
    VoiceResolver voices(part.staveCount);
    for (size_t i = 0; i < part.measures.size(); ++i)
        for (const auto& item : part.measures[i].items) {
            item->staff = std::min(item->staff, part.staveCount);
            voices.Add(*item, static_cast<int>(i));
        }
    // The resolver sees the whole part before it decides, so nothing may use the voice indices
    // until it is done.
    voices.Resolve();
    for (MeasureNode& measure : part.measures) {
        CentreLoneRests(measure);
        ChooseSides(measure);
    }
}

// Signs of lower voices stand below the staff where others sound. Notes that visit it from the next
// one are lower or higher by where they come from.
void ScorePartwiseNode::ChooseSides(MeasureNode& measure) {
    // Only notes that can be seen and heard push a sign aside, so rests and hidden notes don't
    // count.
    std::vector<const NoteNode*> notes;
    for (const auto& item : measure.items)
        if (const auto* const note = dynamic_cast<const NoteNode*>(item.get());
            note && !note->IsRest() && !note->IsHidden())
            notes.push_back(note);
    for (const auto& item : measure.items) {
        if (!item->note) continue;
        const auto beside = std::ranges::find_if(notes, [&](const NoteNode* note) {
            // GetStaff tells where a note or sign comes from, staff where the note stands. Others
            // are of another voice or from another staff, but stand on the same one as the sign's
            // own note.
            const bool isOther =
                note->GetStaff() != item->GetStaff() || note->voiceIndex != item->voiceIndex;
            return isOther && note->staff == item->note->staff &&
                   note->position <= item->position &&
                   note->position + note->GetLength() > item->position;
        });
        if (beside == notes.end()) continue;
        const int lower = item->GetStaff() - (*beside)->GetStaff();
        // From the same staff, voices with an odd index go below. Else the staff decides: a sign
        // from staff 2 beside a note from staff 1 gives 1 and goes below, the other way round it
        // gives -1 and goes above.
        item->ChooseSide(lower == 0 ? item->voiceIndex % 2 != 0 : lower > 0);
    }
}

// A rest makes room for another voice only where there is one.
void ScorePartwiseNode::CentreLoneRests(MeasureNode& measure) {
    std::map<int, std::vector<NoteNode*>> staves;
    for (const auto& item : measure.items)
        if (auto* const note = dynamic_cast<NoteNode*>(item.get()))
            staves[note->GetStaff()].push_back(note);
    // The rest has to be the only note of its staff in the whole measure. Two rests of one voice
    // are left as they are.
    for (const auto& [staff, notes] : staves)
        if (notes.size() == 1 && notes[0]->IsRest()) notes[0]->voiceIndex = 0;
}

// Bar rests are often longer or shorter than the music of the other parts. A measure without any
// length gets that of its time.
void ScorePartwiseNode::FindLengths() {
    size_t count = 0;
    // The longest part decides how many measures there are; shorter parts are skipped where they
    // have ended.
    for (const ScorePart& part : parts_)
        count = std::max(count, part.measures.size());
    // This lasts from measure to measure, until the first part has a new time.
    int usual = kWholeNote;
    for (size_t i = 0; i < count; ++i) {
        int music = 0;
        int rests = 0;
        for (const ScorePart& part : parts_) {
            if (i >= part.measures.size()) continue;
            const MeasureNode& measure = part.measures[i];
            // Bar rests are measured apart, so that they can't stretch a bar: beside music of
            // length 300, a bar rest of 400 leaves it at 300. Only where all parts rest does the
            // longest rest count.
            int& longest = measure.hasOnlyBarRests ? rests : music;
            longest = std::max(longest, measure.length);
        }
        if (i < parts_[0].measures.size() && parts_[0].measures[i].time)
            usual = std::min(parts_[0].measures[i].time->GetBarLength(), MeasureNode::kLongest);
        timeline_.Add(music > 0 ? music : rests > 0 ? rests : usual);
    }
}

// Whether all players read its words there already.
static bool AreWordsShown(const MeasureItems& items, const TempoNode& tempo) {
    // The caller has to check first that this tempo has words.
    const String text = tempo.GetWords()->GetText().Trimmed();
    return std::ranges::any_of(items, [&](const auto& item) {
        const auto* const other = dynamic_cast<const TempoNode*>(item.get());
        return other && other->position == tempo.position && other->GetWords() &&
               other->GetWords()->GetText().Trimmed().EqualsNoCase(text);
    });
}

// "rit." is for everybody, "cantabile" for its player. So is "Andante" in a later part, unless the
// file has a tempo there.
static bool IsForAll(const TempoNode& tempo, bool isOfFirstPart) {
    const String text = tempo.GetWords()->GetText();
    return TellsTempo(isOfFirstPart || !tempo.IsOfWords() ? text : text.ToLower());
}

static bool IsToldAlready(const MeasureItems& items, const MeasureItemNode& node) {
    const auto* const mark = dynamic_cast<const RepeatMarkNode*>(&node);
    // Other items than repeat marks count as told, so a rehearsal mark of a later staff goes even
    // if the first staff has none. A repeat mark goes only if the same one is there.
    return !mark || std::ranges::any_of(items, [&](const auto& item) {
        const auto* const other = dynamic_cast<const RepeatMarkNode*>(item.get());
        return other && other->IsSameAs(*mark);
    });
}

// They are those of the first part's first staff. Of the others, the same signs and all numbers of
// tempi go, and the words stay.
void ScorePartwiseNode::TakeSystemItems(ScorePart& part, int index) {
    // Takes the system items out of one measure of one part. The parts have to come in order, as
    // each is compared with what those before it have left in the list.
    MeasureNode& measure = part.measures[static_cast<size_t>(index)];
    MeasureItems& items = systemItems_[static_cast<size_t>(index)];
    const bool isFirstPart = &part == &parts_[0];
    const auto isOnFirstStaff = [&](const auto& item) {
        return isFirstPart && item->GetStaff() == 1;
    };
    // Stable, so that both what stays and what goes keep the order of the file.
    const auto first = std::ranges::stable_partition(
        measure.items, [](const auto& item) { return !item->IsSystemItem(); });
    MeasureItems found(std::make_move_iterator(first.begin()),
                       std::make_move_iterator(first.end()));
    // Only empty pointers are left there after the move, and later steps look into every item.
    measure.items.erase(first.begin(), first.end());
    // Those of the first staff go into the list first, so that the others find them there.
    std::ranges::stable_partition(found, isOnFirstStaff);
    for (auto& item : found) {
        const bool isOnFirst = isOnFirstStaff(item);
        auto* const tempo = dynamic_cast<TempoNode*>(item.get());
        if (!tempo && !isOnFirst && IsToldAlready(items, *item)) continue;
        // A tempo of the first staff that isn't made of words passes whole. The others are judged
        // by their words: without any, or with words that are shown at that place, they go.
        if (tempo && (!isOnFirst || tempo->IsOfWords())) {
            if (!tempo->GetWords() || AreWordsShown(items, *tempo)) continue;
            if (!isOnFirst && !IsForAll(*tempo, isFirstPart)) {
                // The words are for this player alone, so they go back to the measure as an item
                // of the staff.
                measure.items.push_back(tempo->TakeWords());
                continue;
            }
            tempo->DropNumber();
        }
        items.push_back(std::move(item));
    }
}

void ScorePartwiseNode::TakeSystemItems() {
    // There is one list for each measure of the longest part, so the index of any part's measure
    // fits.
    systemItems_.resize(static_cast<size_t>(timeline_.GetCount()));
    for (ScorePart& part : parts_)
        for (int i = 0; i < std::ssize(part.measures); ++i) {
            // Barlines and the time go in before the other items of their measure.
            if (&part == &parts_[0]) TakeBarlines(part.measures[static_cast<size_t>(i)], i);
            TakeSystemItems(part, i);
        }
}

// With the time, they are those of the first part.
void ScorePartwiseNode::TakeBarlines(MeasureNode& measure, int index) {
    MeasureItems& items = systemItems_[static_cast<size_t>(index)];
    // This leaves the measure without its time, which is why the lengths have to be known before.
    if (measure.time) items.push_back(std::move(measure.time));
    for (auto& barline : measure.barlines) {
        // An ending needs the length of the measure in the timeline, which can differ from that of
        // the part's own.
        if (auto* const ending = dynamic_cast<EndingNode*>(barline.get()))
            ending->PlaceIn(timeline_.GetLength(index));
        items.push_back(std::move(barline));
    }
}

// "D.S. al Coda" and two signs: the first leads to the second, whether a word says so or not.
void ScorePartwiseNode::JoinCodas() {
    std::vector<RepeatMarkNode*> codas;
    bool isAimedAt = false;
    for (const MeasureItems& items : systemItems_)
        for (const auto& item : items) {
            auto* const mark = dynamic_cast<RepeatMarkNode*>(item.get());
            if (!mark) continue;
            // A sign or words that lead there already settle it, and nothing is changed.
            if (mark->LeadsToCoda()) return;
            if (mark->IsCodaSign()) codas.push_back(mark);
            isAimedAt = isAimedAt || mark->AimsAtCoda();
        }
    // With one sign, or three, nothing tells which of them would lead on, so they stay.
    if (isAimedAt && codas.size() == 2) codas[0]->MakeLeadToCoda();
}

// On staves with few lines, some programs count from the lowest one, as E; others have B in the
// middle, as it is here. What lies nearer to the lines tells.
void ScorePartwiseNode::CentreDrums(ScorePart& part) {
    constexpr int usualLines = 5;
    // A full staff has no such doubt, and a part with pitched notes isn't one of drums alone.
    if (part.staveLines <= 0 || part.staveLines >= usualLines || part.pitchedNotes > 0) return;
    // Each line that is missing moves the middle by one step. With one line that is 4, from E up
    // to B; with three lines it is 2, from G up to B.
    const int steps = usualLines - part.staveLines;
    const int middle = ReadStep(u"B", 4);
    std::vector<NoteNode*> notes;
    int above = 0; // all together
    for (const MeasureNode& measure : part.measures)
        for (const auto& item : measure.items) {
            auto* const note = dynamic_cast<NoteNode*>(item.get());
            if (!note || note->IsRest()) continue;
            notes.push_back(note);
            above += note->GetHighestStep() - middle;
        }
    // Three notes on E and a single line: above is -12, and moved it would be -12 + 4 * 3 = 0, so
    // they move. Notes written on B have 0 already and stay, as does everything in a tie.
    const int aboveIfMoved = above + steps * static_cast<int>(notes.size());
    if (std::abs(aboveIfMoved) >= std::abs(above)) return;
    for (NoteNode* const note : notes)
        note->MoveOnStave(steps);
}

// Files can have the same words for every voice, and the same chord symbol for every staff.
void ScorePartwiseNode::DropRepeatedTexts(ScorePart& part) {
    for (MeasureNode& measure : part.measures) {
        std::set<std::tuple<int, int, String>> texts; // by position and staff
        // The first of them stays. Items without such a text are never dropped, however many share
        // a place.
        std::erase_if(measure.items, [&](const auto& item) {
            const String text = item->GetStaveText();
            return text.IsNotEmpty() &&
                   !texts.emplace(item->position, item->GetStaff(), text).second;
        });
    }
}

// Keys and transpositions hold for one staff where the file names it.
void ScorePartwiseNode::SpreadOverStaves(ScorePart& part) {
    for (MeasureNode& measure : part.measures) {
        MeasureItems spread;
        for (auto& item : measure.items) {
            if (item->staff != MeasureItemNode::kAllStaves) {
                spread.push_back(std::move(item));
                continue;
            }
            // Each staff gets a copy of its own, since later steps change and erase them one by
            // one. The copies stand where the original stood, so the order within the measure
            // holds.
            for (int staff = 1; staff <= part.staveCount; ++staff) {
                spread.push_back(item->Copy());
                spread.back()->staff = staff;
            }
        }
        measure.items = std::move(spread);
    }
}

// An instrument that is usually written elsewhere shifts nothing where the file doesn't say so.
void ScorePartwiseNode::KeepWrittenPitches(ScorePart& part) {
    if (part.measures.empty()) return;
    MeasureItems& first = part.measures.front().items;
    // Backwards, as each goes to the front: the nodes end up in the order of the staves, before
    // everything that they hold for.
    for (int staff = part.staveCount; staff > 0; --staff) {
        const bool isTold = std::ranges::any_of(first, [&](const auto& item) {
            return item->position == 0 && item->staff == staff &&
                   dynamic_cast<const TransposeNode*>(item.get());
        });
        if (!isTold) first.insert(first.begin(), std::make_unique<TransposeNode>(staff));
    }
}

// Players who take an instrument in another key go on with the key that they read, unless the file
// has a new one there.
void ScorePartwiseNode::KeepWrittenKeys(ScorePart& part) {
    constexpr int octave = 12;
    struct Written {
        KeyNode key{0, true};
        int semitones = 0;
    };
    // Outlives the measures: for each staff the last key that was written, and the transposition
    // in force.
    std::map<int, Written> staves;
    for (MeasureNode& measure : part.measures) {
        MeasureItems& items = measure.items;
        for (size_t i = 0; i < items.size(); ++i) {
            auto& [key, semitones] = staves[items[i]->staff];
            if (const auto* const next = dynamic_cast<const KeyNode*>(items[i].get())) key = *next;
            const auto* const change = dynamic_cast<const TransposeNode*>(items[i].get());
            if (!change) continue;
            // Whole octaves don't change the key: from -2 to -14 is -12 and needs none, from -2 to
            // -3 is -1 and does. The start counts as 0, so a first transposition of -2 without a
            // key gets the default one.
            const bool isInOtherKey = (change->GetSemitones() - semitones) % octave != 0;
            semitones = change->GetSemitones();
            // The whole measure is searched, because a key at the same place may stand behind the
            // transposition.
            const bool hasKey = std::ranges::any_of(items, [&](const auto& item) {
                return item->position == change->position && item->staff == change->staff &&
                       dynamic_cast<const KeyNode*>(item.get());
            });
            if (!isInOtherKey || hasKey) continue;
            key.position = change->position;
            key.staff = change->staff;
            // Right behind the change, so that Transpose shifts the key by the new interval. The
            // loop meets it next and only stores it again.
            items.insert(items.begin() + static_cast<long>(i) + 1, std::make_unique<KeyNode>(key));
        }
    }
}

// Where a key is respelled as it sounds, its notes and chords are, too.
void ScorePartwiseNode::Transpose(ScorePart& part) {
    struct Shift {
        int steps = 0;
        int semitones = 0;
        int respelledSteps = 0;
        int sharps = 0;                     // that sound
        std::optional<int16_t> changesAt{}; // to another instrument, in this measure
    };
    std::map<int, Shift> staves;
    for (const MeasureNode& measure : part.measures) {
        // Positions start anew in each measure, so an old change must not match a key at the same
        // position in this one.
        for (auto& [staff, shift] : staves)
            shift.changesAt.reset();
        for (const auto& item : measure.items) {
            auto& [steps, semitones, respelledSteps, sharps, changesAt] = staves[item->staff];
            if (const auto* const change = dynamic_cast<const TransposeNode*>(item.get())) {
                const bool isFirst = &measure == &part.measures[0] && change->position == 0;
                // What stands at the very start is the first instrument, not a change of it.
                if (!isFirst && change->GetSemitones() != semitones) changesAt = change->position;
                steps = change->GetSteps();
                semitones = change->GetSemitones();
            }
            auto* const key = dynamic_cast<KeyNode*>(item.get());
            // The key itself shifts by the plain interval, since its respelling is known only
            // afterwards; what follows on the staff shifts by both.
            item->Transpose(steps + (key ? 0 : respelledSteps), semitones);
            if (!key) continue;
            respelledSteps = key->GetRespelledSteps();
            // The player reads a new key, but the music sounds on in the old one. No signs on a
            // clarinet in B flat and five flats on one in A both sound in two flats.
            // ShareKeySignatures drops such a key if it isn't shared by all staves.
            if (changesAt == key->position && sharps == key->GetSharps()) key->SetSoundsOn();
            sharps = key->GetSharps();
        }
    }
}

// A tablature lasts until the next other clef. Some programs leave out how its strings are tuned:
// then as before, or as usual.
void ScorePartwiseNode::TuneTablature(ScorePart& part) {
    struct Staff {
        int lines = 0;
        const StaffDetailsNode* strings = nullptr;
        bool isTablature = false;
    };
    std::map<int, Staff> staves;
    // A first pass over the whole part, so that a clef also finds a tuning that the file gives
    // only later. The first line count and the first tuning of each staff are kept.
    for (const MeasureNode& measure : part.measures)
        for (const auto& item : measure.items)
            if (const auto* const details = dynamic_cast<const StaffDetailsNode*>(item.get())) {
                Staff& staff = staves[details->staff];
                if (staff.lines == 0) staff.lines = details->GetLines();
                if (!staff.strings && details->IsTuned()) staff.strings = details;
            }
    for (MeasureNode& measure : part.measures)
        for (size_t i = 0; i < measure.items.size(); ++i) {
            const auto* const clef = dynamic_cast<const ClefNode*>(measure.items[i].get());
            // Only a change between tablature and other clefs matters. Staves start as no
            // tablature, so a first clef of another kind does nothing.
            if (!clef || clef->IsOfTablature() == staves[clef->staff].isTablature) continue;
            Staff& staff = staves[clef->staff];
            staff.isTablature = clef->IsOfTablature();
            const auto own = std::ranges::find_if(measure.items, [&](const auto& item) {
                const auto* const details = dynamic_cast<const StaffDetailsNode*>(item.get());
                return details && details->IsTuned() && details->staff == clef->staff &&
                       details->position == clef->position;
            });
            if (staff.isTablature && own != measure.items.end()) {
                // The file's own tuning is enough here, and becomes the one that later tablatures
                // of this staff fall back on.
                staff.strings = static_cast<const StaffDetailsNode*>(own->get());
                continue;
            }
            auto details = !staff.isTablature ? StaffDetailsNode::OfPitches(*clef)
                           : staff.strings    ? std::make_unique<StaffDetailsNode>(*staff.strings)
                                              : StaffDetailsNode::OfGuitar(*clef, staff.lines);
            // A copied tuning still has the position of its old place.
            details->position = clef->position;
            // Behind the clef, and before the notes that follow it. The clef and the tuning remain
            // where they are in memory, as only the pointers to them move.
            measure.items.insert(measure.items.begin() + static_cast<ptrdiff_t>(i) + 1,
                                 std::move(details));
        }
}

// Walks through the part with the line count that each staff has last been given. Notes before any
// count, or on a staff with 0 lines, are left alone.
void ScorePartwiseNode::CountStrings(ScorePart& part) {
    std::map<int, int> lines; // by staff
    for (const MeasureNode& measure : part.measures)
        for (const auto& item : measure.items) {
            if (const auto* const details = dynamic_cast<const StaffDetailsNode*>(item.get()))
                lines[details->staff] = details->GetLines();
            else if (auto* const note = dynamic_cast<NoteNode*>(item.get());
                     note && !lines.empty() && lines[note->GetStaff()] > 0)
                note->CountStringsFromBelow(lines[note->GetStaff()]);
        }
}

// A key that all staves have at one place is one of the whole score.
void ScorePartwiseNode::ShareKeySignatures() {
    for (int i = 0; i < timeline_.GetCount(); ++i) {
        std::vector<MeasureItems*> measures;
        int staves = 0;
        int firstStave = 0;
        std::map<int, std::vector<KeyNode*>> keysByPosition;
        std::map<int, std::set<int>> hiddenByPosition; // the staves that don't show theirs
        for (ScorePart& part : parts_) {
            // Moves on even for a part that has ended, so that its staves keep their numbers in
            // the score.
            const int first = std::exchange(firstStave, firstStave + part.staveCount);
            if (i >= static_cast<int>(part.measures.size())) continue;
            staves += part.staveCount;
            measures.push_back(&part.measures[i].items);
            for (const auto& item : *measures.back()) {
                auto* const key = dynamic_cast<KeyNode*>(item.get());
                if (!key) continue;
                keysByPosition[key->position].push_back(key);
                // Turns a staff of the part into one of the score, from 0 on: behind a part with
                // one staff, staff 2 becomes 1 + 2 - 1 = 2.
                if (key->IsHidden()) hiddenByPosition[key->position].insert(first + key->staff - 1);
            }
        }
        for (const auto& [position, keys] : keysByPosition) {
            const bool areEqual = std::ranges::all_of(
                keys, [&](const KeyNode* key) { return key->HasSameKey(*keys[0]); });
            // A violin and a piano have three staves, so three equal keys make one for all; with
            // two of them each staff keeps its own. Parts that have ended don't count.
            const bool isForAll = areEqual && std::ssize(keys) == staves;
            if (isForAll) keys[0]->SetForAllParts(hiddenByPosition[position]);
            // The first key now stands for all and stays, the rest go. Without a shared key, only
            // those go that sound on.
            for (MeasureItems* const items : measures)
                std::erase_if(*items, [&](const auto& item) {
                    const auto* const key = dynamic_cast<const KeyNode*>(item.get());
                    return key && key->position == position && !key->IsForAllParts() &&
                           (isForAll || key->SoundsOn());
                });
        }
    }
}

void ScorePartwiseNode::MatchLines() {
    LineMatcher endings(timeline_);
    for (int i = 0; i < timeline_.GetCount(); ++i)
        for (const auto& item : systemItems_[i])
            endings.Add(*item, i);
    endings.Finish();
    // Each part has a matcher of its own, so that a line can't end in another part. Finish comes
    // before the octave lines are used, as they need their ends and lengths by then.
    for (ScorePart& part : parts_) {
        LineMatcher lines(timeline_);
        for (size_t i = 0; i < part.measures.size(); ++i)
            for (const auto& item : part.measures[i].items)
                lines.Add(*item, static_cast<int>(i));
        lines.Finish();
        // These lines have to go before the notes are shifted, or the shift would count for
        // tablature, too.
        DropOctaveLinesOfTablature(part);
        ShiftNotesUnderOctaveLines(part);
    }
}

// It tells the hand where to go, whatever the line says.
void ScorePartwiseNode::DropOctaveLinesOfTablature(ScorePart& part) {
    std::map<int, bool> isTablature; // by staff
    for (const MeasureNode& measure : part.measures)
        for (const auto& item : measure.items)
            if (const auto* const clef = dynamic_cast<const ClefNode*>(item.get()))
                isTablature[clef->staff] = clef->IsOfTablature();
            else if (auto* const line = dynamic_cast<OctaveShiftNode*>(item.get());
                     line && isTablature[line->staff])
                line->isEnded = false;
}

void ScorePartwiseNode::ShiftNotesUnderOctaveLines(ScorePart& part) const {
    struct Passage {
        int staff;
        int64_t start;
        int64_t end;
        int octaves;
    };
    // All passages are gathered before any note moves, because a note can stand in the list before
    // the line that covers it. Times are those of the timeline, so a passage can run over
    // barlines.
    std::vector<Passage> passages;
    const auto visit = [&](auto action) {
        for (size_t i = 0; i < part.measures.size(); ++i)
            for (const auto& item : part.measures[i].items)
                action(*item, timeline_.GetTime(static_cast<int>(i), item->position));
    };
    visit([&](MeasureItemNode& item, int64_t time) {
        const auto* const shift = dynamic_cast<const OctaveShiftNode*>(&item);
        if (shift && shift->isEnded)
            passages.push_back(
                {shift->GetStaff(), time, time + shift->lineLength, shift->GetOctaves()});
    });
    if (passages.empty()) return;
    visit([&](MeasureItemNode& item, int64_t time) {
        auto* const note = dynamic_cast<NoteNode*>(&item);
        if (!note) return;
        for (const Passage& passage : passages)
            if (note->staff == passage.staff && time >= passage.start && time < passage.end)
                note->ShiftByOctaves(passage.octaves);
    });
}

// Feeds one part at a time, in the order of its measures, and finishes once the last item is in,
// so lyrics of different parts don't mix.
void ScorePartwiseNode::MeasureLyricLines(ScorePart& part) const {
    LyricLines lines(timeline_);
    for (size_t i = 0; i < part.measures.size(); ++i)
        for (const auto& item : part.measures[i].items)
            lines.Add(*item, static_cast<int>(i));
    lines.Finish();
}
