#include "exchange/musicxml/nodes/measure_node.h"

#include "exchange/musicxml/direction_placer.h"
#include "exchange/musicxml/measure_notes.h"
#include "exchange/musicxml/nodes/arpeggio_node.h"
#include "exchange/musicxml/nodes/clef_node.h"
#include "exchange/musicxml/nodes/ending_node.h"
#include "exchange/musicxml/nodes/fingering_node.h"
#include "exchange/musicxml/nodes/glissando_node.h"
#include "exchange/musicxml/nodes/harmony_node.h"
#include "exchange/musicxml/nodes/key_node.h"
#include "exchange/musicxml/nodes/lyric_node.h"
#include "exchange/musicxml/nodes/measure_repeat_node.h"
#include "exchange/musicxml/nodes/note_node.h"
#include "exchange/musicxml/nodes/ornament_node.h"
#include "exchange/musicxml/nodes/print_node.h"
#include "exchange/musicxml/nodes/slur_node.h"
#include "exchange/musicxml/nodes/staff_details_node.h"
#include "exchange/musicxml/nodes/time_node.h"
#include "exchange/musicxml/nodes/transpose_node.h"
#include "exchange/musicxml/nodes/tuplet_node.h"
#include "exchange/musicxml/nodes/xml_node.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <set>
#include <tuple>

// Follows the one stream of a measure's elements: a cursor goes on with the notes, and back for the
// next voice.
class MeasureNode::Reader {
public:
    // The divisions of a crotchet hold until they change.
    Reader(MeasureNode& measure, const XMLNode& element, int& divisions)
        : measure_(measure), divisions_(divisions), notes_(element, divisions) {}

    void Read(const XMLNode& element) {
        for (const auto& child : element.GetChildren()) {
            if (child->Is(u"note"))
                PlaceNote(*child);
            else if (child->Is(u"forward"))
                Move(child->GetIntOf(u"duration"));
            else if (child->Is(u"backup"))
                Move(-int64_t{child->GetIntOf(u"duration")});
            else if (child->Is(u"attributes"))
                PlaceAttributes(*child);
            else if (child->Is(u"direction"))
                PlaceDirection(*child);
            else if (child->Is(u"harmony"))
                PlaceHarmony(*child);
            measure_.isTooLong = measure_.isTooLong || cursor_ > kLongest;
            cursor_ = std::clamp(cursor_, 0, kLongest);
            measure_.length = std::max(measure_.length, cursor_);
        }
        measure_.hasOnlyBarRests = notes_.AreAllBarRests();
        measure_.hasAccidentals = notes_.HaveAccidentals();
    }

private:
    // 256 units to a crotchet.
    int ToUnits(int64_t duration) const {
        const int64_t units = duration * kQuarterNote / divisions_;
        return static_cast<int>(std::clamp<int64_t>(units, 0, kLongest));
    }
    // Notes stand as they are written, which can take more or less time than the file gives them. A
    // voice that joins in stands with the notes that have its time.
    void Move(int64_t duration) {
        const bool isInTime = cursor_ == ToWhole(time_);
        AddTime(duration);
        const auto [time, shift] = *std::prev(shifts_.upper_bound(time_ + kRounding));
        const bool meetsNote = time > time_ - kRounding;
        const int place = ToWhole(time_) + shift;
        if (duration < 0)
            cursor_ = place;
        else if (meetsNote)
            cursor_ = std::max(cursor_, place);
        else
            cursor_ = isInTime ? ToWhole(time_) : cursor_ + ToUnits(duration);
        // The rounded places of tuplets must not add up over silence.
        const bool isOnGrid = std::abs(std::remainder(time_, kGrid)) < kRounding;
        if (!meetsNote && isOnGrid && std::abs(cursor_ - time_) < kGrid / 2)
            cursor_ = ToWhole(time_);
    }
    void AddTime(int64_t duration) {
        const double units = static_cast<double>(duration) * kQuarterNote / divisions_;
        time_ = std::clamp<double>(time_ + units, 0, kLongest);
    }
    // Rounded thirds would not make a whole.
    static int ToWhole(double units) { return static_cast<int>(units + kRounding); }
    int16_t GetPosition() const { return static_cast<int16_t>(cursor_); }

    void Place(std::unique_ptr<MeasureItemNode> item) {
        if (!item) return;
        item->position = GetPosition();
        measure_.items.push_back(std::move(item));
    }
    void PlaceOn(const NoteNode& note, std::unique_ptr<MeasureItemNode> item) {
        PlaceOn(note, note.position, std::move(item));
    }
    void PlaceOn(const NoteNode& note, int16_t position, std::unique_ptr<MeasureItemNode> item) {
        if (!item) return;
        item->note = &note;
        item->staff = note.staff;
        item->voice = note.voice;
        item->layer = note.layer;
        item->position = position;
        measure_.items.insert(FindPlaceBefore(note), std::move(item));
    }
    // At the end, unless it is the last chord: that stands there already.
    MeasureItems::iterator FindPlaceBefore(const NoteNode& note) const {
        auto place = measure_.items.end();
        if (std::ranges::find(chord_, &note) == chord_.end()) return place;
        while ((--place)->get() != &note) {
        }
        return place;
    }

    void PlaceNote(const XMLNode& element) {
        std::unique_ptr<NoteNode> note = notes_.TakeNext();
        if (note->IsChordNote()) return PlaceChordNote(std::move(note), element);
        note->position = GetPosition();
        ++chordCount_;
        PlaceWhatHangsOn(*note, element);
        int length = ToUnits(note->GetDuration());
        note->SetDurationUnits(length);
        // Rounded divisions would let voices drift apart.
        if (!notes_.IsOnlyRestOfStaff(*note) && note->GetSoundingLength() > 0)
            length = note->GetSoundingLength();
        if (!note->IsGrace()) {
            shifts_.try_emplace(time_, cursor_ - ToWhole(time_));
            cursor_ += length;
            AddTime(note->GetDuration());
        }
        chord_ = {note.get()};
        measure_.items.push_back(std::move(note));
    }

    // Notes that one hand plays on the other staff are a chord there.
    void PlaceChordNote(std::unique_ptr<NoteNode> note, const XMLNode& element) {
        if (chord_.empty()) return;
        const auto sameStaff = std::ranges::find(chord_, note->staff, &NoteNode::staff);
        if (sameStaff != chord_.end()) {
            PlaceSigns(**sameStaff, *note, element);
            return (*sameStaff)->AddChordNote(*note);
        }
        note->StandBeside(*chord_[0]);
        note->SetDurationUnits(ToUnits(note->GetDuration()));
        note->voice += kVoicesOfOtherStaves * note->staff;
        PlaceTuplets(*note, isTupletShown_);
        PlaceSigns(*note, *note, element);
        chord_.push_back(note.get());
        measure_.items.push_back(std::move(note));
    }

    // Every staff that a tuplet reaches has one, for its whole time.
    void PlaceTuplets(const NoteNode& note, bool areShown) {
        for (size_t i = 0; i < note.GetTuplets().size(); ++i) {
            const NoteNode::TupletPlace& tuplet = note.GetTuplets()[i];
            if (!tuplets_.emplace(tuplet.first, i, note.voice).second) continue;
            PlaceOn(note, tuplet.GetPosition(),
                    std::make_unique<TupletNode>(tuplet, note.GetTupletLength(i), areShown));
        }
    }

    void PlaceSlurs(const NoteNode& note, const XMLNode& element) {
        for (const auto& notations : element.GetChildren()) {
            if (!notations->Is(u"notations")) continue;
            for (const auto& child : notations->GetChildren())
                if (child->Is(u"slur") && child->GetAttribute(u"type") != u"continue")
                    PlaceOn(note, std::make_unique<SlurNode>(*child, notes_.GetGraceNumber(note)));
        }
    }

    void PlaceWhatHangsOn(const NoteNode& note, const XMLNode& element) {
        bool isTupletShown = false;
        for (const auto& child : element.GetChildren())
            if (child->Is(u"notations"))
                for (const auto& notation : child->GetChildren())
                    isTupletShown = isTupletShown || (notation->Is(u"tuplet") &&
                                                      notation->GetAttribute(u"type") == u"start");
        const auto& tuplets = note.GetTuplets();
        if (!tuplets.empty() && tuplets.back().first == &note) isTupletShown_ = isTupletShown;
        PlaceTuplets(note, isTupletShown);
        signs_.clear();
        verses_.clear();
        PlaceSigns(note, note, element);
    }

    // Files can have them at any note of a chord, or at all.
    void PlaceSigns(const NoteNode& chord, const NoteNode& note, const XMLNode& element) {
        PlaceSlurs(chord, element);
        PlaceFingering(chord, note, element);
        const std::map<int, String> earlier = verses_;
        for (const auto& child : element.GetChildren()) {
            if (child->Is(u"notations")) PlaceNotations(chord, *child);
            if (child->Is(u"lyric")) PlaceLyric(chord, *child, earlier);
        }
    }

    // That of a whole chord is one text on either side.
    void PlaceFingering(const NoteNode& chord, const NoteNode& note, const XMLNode& element) {
        auto fingering =
            FingeringNode::Read(element, note.GetHighestStep(), notes_.GetGraceNumber(note));
        if (!fingering) return;
        FingeringNode*& first = fingerings_[{&chord, fingering->GetSide()}];
        if (first) return first->AddNote(*fingering);
        first = fingering.get();
        PlaceOn(chord, std::move(fingering));
    }

    // Some programs give all verses the same number, and others repeat them at every note of a
    // chord.
    void PlaceLyric(const NoteNode& chord, const XMLNode& element,
                    const std::map<int, String>& earlier) {
        const String words = element.GetAttribute(u"number") + u' ' + element.GetTextOf(u"text");
        if (std::ranges::any_of(earlier, [&](const auto& verse) { return verse.second == words; }))
            return;
        auto lyric = std::make_unique<LyricNode>(element);
        while (!verses_.emplace(lyric->GetVerse(), words).second)
            lyric->MoveToNextVerse();
        PlaceOn(chord, std::move(lyric));
    }

    // The same sign at several notes of a chord is one.
    bool IsNew(const NoteNode& chord, const XMLNode& sign) {
        String name = sign.GetName() + sign.GetAttribute(u"type");
        for (const auto& child : sign.GetChildren())
            name += u' ' + child->GetName();
        return signs_.emplace(&chord, name).second;
    }

    void PlaceNotations(const NoteNode& chord, const XMLNode& notations) {
        for (const auto& child : notations.GetChildren()) {
            if (child->Is(u"ornaments") || child->Is(u"articulations"))
                for (const auto& ornament : child->GetChildren())
                    if (IsNew(chord, *ornament)) PlaceOn(chord, OrnamentNode::Read(*ornament));
            if (!IsNew(chord, *child)) continue;
            if (child->Is(u"arpeggiate"))
                PlaceOn(chord, std::make_unique<ArpeggioNode>(*child, chordCount_));
            PlaceOn(chord, GlissandoNode::Read(*child));
            if (child->Is(u"dynamics"))
                for (auto& dynamic : ReadDynamics(*child, GetPlacement(*child)))
                    PlaceOn(chord, std::move(dynamic));
        }
    }

    void PlaceAttributes(const XMLNode& attributes) {
        divisions_ = ReadDivisions(attributes, divisions_);
        for (const auto& child : attributes.GetChildren()) // keys and notes behind it need them
            if (child->Is(u"transpose")) Place(std::make_unique<TransposeNode>(*child));
        for (const auto& child : attributes.GetChildren()) {
            if (child->Is(u"key")) Place(KeyNode::Read(*child));
            if (child->Is(u"clef")) Place(std::make_unique<ClefNode>(*child));
            if (child->Is(u"staff-details")) Place(std::make_unique<StaffDetailsNode>(*child));
            if (child->Is(u"measure-style")) Place(MeasureRepeatNode::Read(*child));
        }
    }

    void PlaceDirection(const XMLNode& direction) {
        for (auto& item : ReadDirection(direction))
            PlaceAtOffset(direction, std::move(item));
    }
    // Several chords can change over one note.
    void PlaceHarmony(const XMLNode& harmony) {
        PlaceAtOffset(harmony, std::make_unique<HarmonyNode>(harmony));
    }
    // It counts in divisions, too.
    void PlaceAtOffset(const XMLNode& element, std::unique_ptr<MeasureItemNode> item) {
        const int64_t offset = element.GetIntOf(u"offset");
        const int units = offset < 0 ? -ToUnits(-offset) : ToUnits(offset);
        const int cursor = cursor_;
        cursor_ = std::clamp(cursor_ + units, 0, kLongest);
        Place(std::move(item));
        cursor_ = cursor;
    }

    static constexpr int kVoicesOfOtherStaves = 1000;
    static constexpr double kRounding = 1.0 / 16; // of positions
    static constexpr double kGrid = 16;           // a 64th note

    MeasureNode& measure_;
    int& divisions_;
    int cursor_ = 0;
    double time_ = 0; // of the cursor, as the file counts it
    // How much later notes stand than the file has them, by its time.
    std::map<double, int> shifts_{{0, 0}};
    MeasureNotes notes_;
    std::vector<NoteNode*> chord_; // the last one, staff by staff
    int chordCount_ = 0;
    std::map<int, String> verses_;                       // the words of the last chord, by line
    std::set<std::pair<const NoteNode*, String>> signs_; // of the last chord, staff by staff
    bool isTupletShown_ = false;                         // the last one
    std::map<std::pair<const NoteNode*, TextSide>, FingeringNode*> fingerings_;
    // Placed ones: by first note, depth and voice.
    std::set<std::tuple<const NoteNode*, size_t, int>> tuplets_;
};

// Bars that aren't counted have letters in theirs.
static std::optional<int> ReadNumber(const XMLNode& measure) {
    const String text = measure.GetAttribute(u"number").Trimmed();
    const int number = text.ToInt();
    return number >= 0 && number <= INT16_MAX && text == String(number) ? std::optional(number)
                                                                        : std::nullopt;
}

MeasureNode::MeasureNode(const XMLNode& element, int& divisions) : number(ReadNumber(element)) {
    bool isAtStart = true; // what stands behind the notes is for the next measure
    for (const auto& child : element.GetChildren()) {
        if (child->Is(u"note")) isAtStart = false;
        if (child->Is(u"attributes")) staves = std::max(staves, child->GetIntOf(u"staves"));
        if (child->Is(u"attributes") && isAtStart && child->Has(u"time"))
            time = TimeNode::Read(*child->Find(u"time"));
        if (child->Is(u"print") && !print) print = std::make_unique<PrintNode>(*child);
        if (!child->Is(u"barline")) continue;
        if (auto barline = BarlineNode::Read(*child)) barlines.push_back(std::move(barline));
        if (const XMLNode* const ending = child->Find(u"ending"))
            barlines.push_back(
                std::make_unique<EndingNode>(*ending, BarlineNode::GetLocation(*child)));
    }
    Reader(*this, element, divisions).Read(element);
}

MeasureNode::MeasureNode(MeasureNode&&) noexcept = default;
MeasureNode::~MeasureNode() = default;
