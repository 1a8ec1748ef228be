/*
 * Gives note values to the notes of a measure that have a duration but no type. The writer goes
 * through the children in order, takes a note and its chord together, and keeps the time within
 * the bar. Each chord is copied as it is, written as part of a tuplet, or split into tied pieces
 * that suit the meter. The result is a new measure, or null when nothing had to change; the source
 * stays as it was. The meter outlasts the call, so measures have to come in their order.
 */
#include "exchange/musicxml/written_values.h"

#include "exchange/musicxml/measure_notes.h"
#include "exchange/musicxml/nodes/measure_node.h"
#include "exchange/musicxml/nodes/time_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/note_value_names.h"
#include "score/notes/rhythm_notation.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace {

// Equal notes that fill a plain value can be these.
struct Ratio {
    int actual;
    int normal;
};
// A note is written longer than it sounds by this ratio: a third of a quarter, as one of 3 in the
// time of 2, is written as an eighth.
constexpr Ratio kTuplets[] = {{3, 2}, {5, 4}, {7, 4}};

// Thirds and fifths of a beat don't add up exactly.
double Settle(double units) {
    // Without this, three thirds could miss the whole number by a rounding error and fail the
    // exact comparisons made later.
    constexpr double tiny = 1e-6;
    const double whole = std::round(units);
    return std::abs(units - whole) < tiny ? whole : units;
}

XMLNode& Add(XMLNode& parent, const String& name, const String& text = {}) {
    auto child = std::make_unique<XMLNode>(name);
    child->AppendText(text);
    parent.AddChild(std::move(child));
    return *parent.GetChildren().back();
}

// "tied", "tuplet" ... of a note.
void AddNotation(XMLNode& note, const WChar* name, const WChar* type) {
    Add(Add(note, u"notations"), name).AddAttribute(u"type", type);
}

void AddValue(XMLNode& note, const NoteValue& value) {
    Add(note, u"type", GetNoteValueName(value.code));
    for (int i = 0; i < value.dots; ++i)
        Add(note, u"dot");
}

// Of tied notes the last one has what leads on, and the pause.
bool IsOfLast(const XMLNode& notation) {
    // A tie that starts here leads to the next note, so it belongs to the last piece, as does the
    // end of a slur. Whatever isn't named here stays with the first.
    const String type = notation.GetAttribute(u"type");
    return notation.Is(u"fermata") || (notation.Is(u"tied") && type == u"start") ||
           (notation.Is(u"slur") && type == u"stop");
}

std::unique_ptr<XMLNode> CopyNotations(const XMLNode& notations, bool isFirst, bool isLast) {
    auto copy = std::make_unique<XMLNode>(notations.GetName());
    for (const auto& child : notations.GetChildren())
        if (IsOfLast(*child) ? isLast : isFirst) copy->AddChild(child->Copy());
    return copy;
}

// What makes a piece a note of the same pitch, chord, voice and staff. Other children, such as
// lyrics, are copied to the first piece only, or they would appear again at each tie.
bool IsOfEveryPiece(const XMLNode& child) {
    constexpr const WChar* names[] = {u"chord", u"cue",   u"pitch", u"unpitched", u"rest",
                                      u"voice", u"staff", u"stem",  u"notehead"};
    return std::ranges::any_of(names, [&](const WChar* name) { return child.Is(name); });
}

class MeasureWriter {
public:
    // Counts the notes of each voice beforehand, since a rest can only be known to be alone once
    // the whole measure has been seen. Chord notes and grace notes don't count. The measure and
    // the meter are held by reference and must outlive the writer.
    MeasureWriter(const XMLNode& measure, int divisions, const BeamGroups& meter)
        : measure_(measure), divisions_(divisions), meter_(meter),
          result_(std::make_unique<XMLNode>(measure.GetName())) {
        result_->CopyAttributes(measure);
        for (const auto& child : measure.GetChildren())
            if (child->Is(u"note") && !child->Has(u"chord") && !child->Has(u"grace"))
                ++notesOfVoices_[VoiceOf(*child)];
    }

    std::unique_ptr<XMLNode> Write() {
        const XMLNode::Children& children = measure_.GetChildren();
        for (size_t i = 0; i < children.size();) {
            const XMLNode& child = *children[i];
            // Divisions can change within a measure; the durations after this are counted in the
            // new ones.
            if (child.Is(u"attributes")) divisions_ = ReadDivisions(child, divisions_);
            size_t end = i + 1;
            // The notes of a chord sound with the first one, so they are taken with it and only
            // its duration moves the time.
            while (end < children.size() && children[end]->Is(u"note") &&
                   children[end]->Has(u"chord"))
                ++end;
            const std::span chord(children.begin() + static_cast<ptrdiff_t>(i), end - i);
            const bool takesTime = child.Is(u"note") || child.Is(u"forward") || child.Is(u"backup");
            const int duration = takesTime ? std::max(child.GetIntOf(u"duration"), 0) : 0;
            if (child.Is(u"note") && !child.Has(u"grace"))
                WriteChord(chord, duration, i);
            else
                Copy(chord);
            // A backup leads back to the start of the bar at most, even when its duration is too
            // long.
            time_ =
                Settle(std::max(time_ + (child.Is(u"backup") ? -1 : 1) * ToUnits(duration), 0.0));
            i = end;
        }
        return hasChanges_ ? std::move(result_) : nullptr;
    }

private:
    using Chord = std::span<const std::unique_ptr<XMLNode>>;

    // Divisions are those of a quarter: with 3 of them, a duration of 1 is a third of a quarter.
    // Hence the fractions.
    double ToUnits(int duration) const { return double(duration) * kQuarterNote / divisions_; }
    // Each staff can count its own.
    static std::pair<int, int> VoiceOf(const XMLNode& note) {
        return {note.GetIntOf(u"voice", 1), note.GetIntOf(u"staff", 1)};
    }
    static bool IsWhole(double units) { return units == std::floor(units); }

    void Copy(Chord chord) {
        for (const auto& note : chord)
            result_->AddChild(note->Copy());
    }

    // A rest that is alone in its voice fills the bar, however long.
    bool LacksValue(const XMLNode& note) const {
        const XMLNode* const rest = note.Find(u"rest");
        const auto notes = notesOfVoices_.find(VoiceOf(note));
        const bool isAlone = notes != notesOfVoices_.end() && notes->second == 1;
        const bool isBarRest = rest && (isAlone || rest->GetAttribute(u"measure") == u"yes");
        return note.GetIntOf(u"duration") > 0 && !note.Has(u"type") && !isBarRest;
    }

    void WriteChord(Chord chord, int duration, size_t index) {
        const double units = ToUnits(duration);
        const bool fits = time_ + units <= MeasureNode::kLongest;
        // The first note decides for the whole chord.
        if (!fits || !LacksValue(*chord[0])) return Copy(chord);
        // A new tuplet is looked for only when the last one is used up; until then the notes
        // belong to the one begun.
        if (notesToCome_ == 0) {
            const auto* const tuplet = std::ranges::find_if(
                kTuplets, [&](const Ratio& ratio) { return BeginsTuplet(index, ratio.actual); });
            if (tuplet != std::end(kTuplets)) {
                tuplet_ = *tuplet;
                notesToCome_ = tuplet->actual;
            }
        }
        if (notesToCome_ > 0) return WriteInTuplet(chord, duration);
        // Pieces are made of whole units, so a fraction that no tuplet explains is left as it is.
        if (!IsWhole(units) || !IsWhole(time_)) return Copy(chord);
        const auto length = static_cast<int>(units);
        const NoteValue value = NoteValue::FromDuration(length);
        // What one value with at most one dot can express needs no split: three eighths are a
        // dotted quarter, but five eighths have to become tied pieces.
        if (value.Duration() == length && value.dots <= 1) return Copy(chord);
        const auto start = static_cast<int>(time_);
        // A note can reach beyond the bar that the meter gives, so the length is extended to hold
        // its end.
        const RhythmNotation rhythm(meter_, std::max(meter_.BarLength(), start + length));
        WritePieces(chord, rhythm.SplitNote(start, start + length));
    }

    // So many equal notes in a row that take a plain value together. They begin with a beat, short
    // ones with a part of it.
    bool BeginsTuplet(size_t index, int notes) const {
        const int duration = measure_.GetChildren()[index]->GetIntOf(u"duration");
        const double length = Settle(notes * ToUnits(duration));
        // Three thirds of a quarter make a quarter and pass. Three ordinary eighths make one and a
        // half, which is no power of two, and don't.
        const bool isPlain = IsWhole(length) && std::has_single_bit(static_cast<unsigned>(length));
        const double beat = std::min<double>(length, kQuarterNote);
        // Notes that fill a quarter or more must begin on a quarter, those that fill an eighth on
        // any eighth.
        if (!isPlain || length > kWholeNote || std::fmod(time_, beat) != 0) return false;
        int count = 0;
        for (; index < measure_.GetChildren().size() && count < notes; ++index) {
            const XMLNode& child = *measure_.GetChildren()[index];
            if (child.Is(u"backup") || child.Is(u"forward") || child.Is(u"attributes")) break;
            // Chord notes, grace notes and what isn't a note are passed over without ending the
            // row or counting in it.
            if (!child.Is(u"note") || child.Has(u"chord") || child.Has(u"grace")) continue;
            if (!LacksValue(child) || child.GetIntOf(u"duration") != duration) break;
            ++count;
        }
        return count == notes;
    }

    void WriteInTuplet(Chord chord, int duration) {
        // The inverse of the ratio: a fifth of a quarter, 5 in the time of 4, becomes 5/4 of that,
        // a sixteenth. Rounding removes the error of the fraction.
        const auto written =
            static_cast<int>(std::lround(tuplet_.actual * ToUnits(duration) / tuplet_.normal));
        for (const auto& note : chord) {
            std::unique_ptr<XMLNode> copy = note->Copy();
            AddValue(*copy, NoteValue::FromDuration(written));
            XMLNode& ratio = Add(*copy, u"time-modification");
            Add(ratio, u"actual-notes", String(tuplet_.actual));
            Add(ratio, u"normal-notes", String(tuplet_.normal));
            // The bracket is marked on the first note of a chord only: it starts while all notes
            // are still to come and stops with the last.
            if (&note == &chord[0] && notesToCome_ == tuplet_.actual)
                AddNotation(*copy, u"tuplet", u"start");
            if (&note == &chord[0] && notesToCome_ == 1) AddNotation(*copy, u"tuplet", u"stop");
            result_->AddChild(std::move(copy));
        }
        // Counted once for the chord, however many notes it has.
        --notesToCome_;
        hasChanges_ = true;
    }

    void WritePieces(Chord chord, const std::vector<RhythmNotation::Piece>& pieces) {
        // The pieces are the outer loop, so that each chord stays together: its other notes have
        // to follow their first one directly.
        for (size_t i = 0; i < pieces.size(); ++i)
            for (const auto& note : chord)
                result_->AddChild(
                    MakePiece(*note, pieces[i].value, i == 0, i + 1 == pieces.size()));
        hasChanges_ = true;
    }

    std::unique_ptr<XMLNode> MakePiece(const XMLNode& note, const NoteValue& value, bool isFirst,
                                       bool isLast) const {
        auto piece = std::make_unique<XMLNode>(note.GetName());
        piece->CopyAttributes(note);
        for (const auto& child : note.GetChildren()) {
            // A note split in two keeps its articulations on the first piece and its fermata on
            // the second.
            if (child->Is(u"notations"))
                piece->AddChild(CopyNotations(*child, isFirst, isLast));
            else if (!child->Is(u"duration") && (isFirst || IsOfEveryPiece(*child)))
                piece->AddChild(child->Copy());
        }
        // Back from units to the divisions of the file; the product is made in 64 bits so that it
        // can't overflow.
        const int64_t duration = int64_t{value.Duration()} * divisions_ / kQuarterNote;
        Add(*piece, u"duration", String(static_cast<int>(duration)));
        AddValue(*piece, value);
        // The last piece gets no new tie: one that led on from the original note has been copied
        // to it with the notations.
        if (!isLast && !note.Has(u"rest")) AddNotation(*piece, u"tied", u"start");
        return piece;
    }

    const XMLNode& measure_;
    int divisions_;
    const BeamGroups& meter_;
    std::unique_ptr<XMLNode> result_;
    bool hasChanges_ = false;
    // From the start of the bar, in the units of note values rather than in divisions, so it stays
    // valid when those change.
    double time_ = 0;
    Ratio tuplet_ = kTuplets[0];
    int notesToCome_ = 0; // of the tuplet
    std::map<std::pair<int, int>, int> notesOfVoices_;
};

} // namespace

std::unique_ptr<XMLNode> WrittenValues::WriteOut(const XMLNode& measure, int divisions) {
    const XMLNode* const attributes = measure.Find(u"attributes");
    const XMLNode* const time = attributes ? attributes->Find(u"time") : nullptr;
    // Read before the early return below: a measure with all its types can still bring the meter
    // for later ones. Without a readable time the earlier meter stays.
    if (const auto signature = time ? TimeNode::Read(*time) : nullptr)
        meter_ = signature->GetGroups();
    const bool hasAll = std::ranges::all_of(measure.GetChildren(), [](const auto& child) {
        return !child->Is(u"note") || child->Has(u"type");
    });
    if (hasAll) return nullptr;
    return MeasureWriter(measure, divisions, meter_).Write();
}
