/*
 * Holds the state of a chord diagram and keeps it consistent while it is edited, transposed,
 * restyled, saved and read. Strings store sounding pitches; frets are worked out from the tuning
 * of the stave type whenever they are asked for. The tuning also sets the number of strings, so
 * MakeStrings has to run before they are filled, and the fingerings are cut or padded to that
 * number. Transposing puts together a complete Shape and passes it to SetShape, which undo uses
 * too. Serialize and Read must go through their fields in the same order.
 */
#include "score/chords/guitar_frame.h"

#include "score/bars/bar.h"
#include "score/chords/chord_shape_generator.h"
#include "score/chords/chord_type_table.h"
#include "score/housestyle/house_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/note.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/text_item.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

constexpr WChar kNoFingering = u'-';
constexpr int kFrameStringType = TypeCode::Unused90;
// One id stands for the whole Shape, so that undo brings its fields back together. Other ids are
// left to Item.
constexpr int32_t kShapeId = TypeCode::GuitarFrame * 1000;

} // namespace

GuitarFrame::GuitarFrame(StaveType* type, int16_t position) : Item(position), type_(type) {
    MakeStrings();
}

GuitarFrame::GuitarFrame(StaveType* type, const ChordName& chord, const HouseStyle& house)
    : GuitarFrame(type) {
    const StyleTable<TextStyle>& styles = house.TextStyles();
    chordName_.SetTextStyle(styles.Find(StyleIds::TextStaffSpaceChordsymbol));
    fretNumber_.SetTextStyle(styles.Find(StyleIds::TextStaffSpaceFretnumbers));
    fingeringStyle_ = styles.Find(StyleIds::TextStaffFingeringChordDiagrams);
    SetDescription(chord);
}

// A fixed lowest fret and the standard drawing size are not taken over: both flags start as false
// here, whereas Clone copies them.
GuitarFrame::GuitarFrame(const Item& place, const GuitarFrame& frame)
    : Item(place), type_(frame.type_), strings_(frame.strings_), chordName_(frame.chordName_),
      fretNumber_(frame.fretNumber_), customChordName_(frame.customChordName_),
      showName_(frame.showName_), showFrame_(frame.showFrame_),
      lowestFretResetOnDraw_(frame.lowestFretResetOnDraw_), lowestFret_(frame.lowestFret_),
      fingerings_(frame.fingerings_), showFingerings_(frame.showFingerings_),
      fingeringStyle_(frame.fingeringStyle_), chord_(frame.chord_) {}

// The chord behind the name and the lowest fret take no part. Strings that are not played are
// alike whatever pitch they hold.
bool GuitarFrame::LooksLike(const GuitarFrame& other) const {
    return type_.Get() == other.type_.Get() && strings_ == other.strings_ &&
           chordName_.GetText() == other.chordName_.GetText() &&
           chordName_.GetTextStyle() == other.chordName_.GetTextStyle() &&
           showName_ == other.showName_ && showFrame_ == other.showFrame_ &&
           customChordName_ == other.customChordName_ && fingerings_ == other.fingerings_ &&
           showFingerings_ == other.showFingerings_ &&
           fingeringStyle_.Get() == other.fingeringStyle_.Get();
}

// --- Strings ---

void GuitarFrame::MakeStrings() {
    // Without a type or a tuning there are no strings. Otherwise they all start as not played, so
    // whatever was stored before is lost.
    const StaveType::Tuning* const tuning = type_ ? type_->GetTuning() : nullptr;
    strings_.assign(tuning ? tuning->size() : 0, FrameString());
    // Fits the present fingerings to the new number of strings.
    SetFingerings(fingerings_);
}

// The caller must keep `index` within the strings. The new value is stored even when it counts as
// the same, since two unplayed strings can differ in pitch.
bool GuitarFrame::SetString(int index, const FrameString& string) {
    const bool same = strings_[index] == string;
    strings_[index] = string;
    return same;
}

void GuitarFrame::SetStrings(const FrameStringArray& strings) {
    // Copies no more than the shorter of the two holds; strings beyond that stay as they were.
    std::copy_n(strings.begin(), std::min(strings.size(), strings_.size()), strings_.begin());
}

int GuitarFrame::GetStringFret(int index) const {
    const FrameString& string = strings_[index];
    const StaveType::Tuning* const tuning = type_ ? type_->GetTuning() : nullptr;
    if (!string.IsPlayed() || !tuning || index >= static_cast<int>(tuning->size())) return -1;
    // Pitches are in quarter tones, two to a fret: a string tuned to 80 that sounds 86 is stopped
    // at fret (86 - 80) / 2 = 3. An odd difference is rounded towards zero, so 87 gives 3 as well.
    return (string.chrom2 - (*tuning)[index]) / 2;
}

// Open strings are among them, with fret 0, so an empty result means that no string is played.
std::vector<std::pair<int, int>> GuitarFrame::GetFrettedStrings() const {
    std::vector<std::pair<int, int>> played;
    for (int string = 0; string < GetNumStrings(); ++string)
        if (strings_[string].IsPlayed()) played.emplace_back(string, GetStringFret(string));
    return played;
}

bool GuitarFrame::ContainsShape(const GuitarFrame& other) const {
    if (GetNumStrings() != other.GetNumStrings()) return false;
    for (int i = 0; i < GetNumStrings(); ++i) {
        const FrameString& mine = strings_[i];
        const FrameString& its = other.strings_[i];
        // Pitches are compared but not states, so a string under a barre matches one that is
        // stopped by itself. Strings that the other diagram doesn't play are ignored.
        if (its.IsPlayed() && (!mine.IsPlayed() || mine.chrom2 != its.chrom2)) return false;
    }
    return true;
}

int GuitarFrame::GetHighestFret() const {
    // Starting at 0 keeps out the -1 of strings that are not played.
    int highest = 0;
    for (int string = 0; string < GetNumStrings(); ++string)
        highest = std::max(highest, GetStringFret(string));
    return highest;
}

// Starts at the nut if the shape fits there, otherwise at its lowest stopped fret. With 4 rows,
// frets 0, 2, 2, 1 give 1; frets 5, 7, 7 give 5, as 7 is beyond the rows; a shape wholly on fret 4
// gives 4, as its lowest is above 3.
int GuitarFrame::GetFirstFret(int frets) const {
    constexpr int highestFromNut = 3;
    const int least = static_cast<int>(lowestFret_);
    if (fixedLowestFret_) return least;
    int lowest = 0;
    for (int string = 0; string < GetNumStrings(); ++string) {
        const int fret = GetStringFret(string);
        // Open and unplayed strings don't count. A `lowest` of 0 means that no stopped string has
        // been found so far.
        if (fret > 0 && (lowest == 0 || fret < lowest)) lowest = fret;
    }
    const bool fitsBelowNut = GetHighestFret() <= frets && lowest <= highestFromNut;
    const int first = lowest == 0 || fitsBelowNut ? 1 : lowest;
    // A kept fret matters only when it is higher than the one found. If 3 is kept and the stopped
    // frets are 2 and 3, `first` is 1 and the result is 2; with no stopped string it is the kept
    // 3.
    if (lowestFretResetOnDraw_ || first >= least) return first;
    return lowest > 0 ? lowest : least;
}

void GuitarFrame::FixLowestFret(int fret) {
    // The limit of 1 also stops a negative number from becoming a huge unsigned one.
    lowestFret_ = static_cast<uint32_t>(std::max(fret, 1));
    fixedLowestFret_ = true;
}

void GuitarFrame::KeepLowestFret(int fret) {
    lowestFret_ = static_cast<uint32_t>(std::max(fret, 1));
    fixedLowestFret_ = false;
    // Keeping fret 1 or less amounts to keeping none: the shape alone decides again.
    lowestFretResetOnDraw_ = fret <= 1;
}

// --- Name and fingerings ---

void GuitarFrame::SetDescription(const ChordName& chord) {
    chord_ = chord;
    // A typed name outlives a change of chord until ResetChordName is called.
    if (!customChordName_) ResetChordName();
}

void GuitarFrame::SetCustomChordName(const String& name) {
    customChordName_ = true;
    chordName_.SetText(name);
}

void GuitarFrame::ResetChordName() {
    customChordName_ = false;
    const String name = chord_.GetText();
    if (name != chordName_.GetText()) chordName_.SetText(name);
}

// Keeps one character for each string: with six strings "132" becomes "132---", and a seventh
// character is dropped.
void GuitarFrame::SetFingerings(const String& fingerings) {
    fingerings_ = fingerings.First(GetNumStrings());
    const int missing = GetNumStrings() - fingerings_.Length();
    if (missing > 0) fingerings_ += String(kNoFingering, missing);
}

bool GuitarFrame::HasNoFingerings() const {
    return fingerings_ == String(kNoFingering, GetNumStrings());
}

int16_t GuitarFrame::GetDefaultY(const PartSelection& part, const StaveState& state) const {
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules) return 0;
    constexpr int usualHeight = 128;
    const int height = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    // Heights count from the middle of the stave, so its top line rises by half of what the stave
    // gains. Six lines that are 32 apart make 160, which puts the diagram (160 - 128) / 2 = 16
    // higher than on a usual stave.
    return static_cast<int16_t>(DefaultDy(part, *rules) + (height - usualHeight) / 2);
}

// Diagrams were once put over the chord symbol at their place, as high as it stood then.
static bool StandsOverSymbol(const GuitarFrame& frame, const PartSelection& part) {
    constexpr int distance = 24; // from its baseline
    const auto isBelow = [&](const Item* item) {
        const auto* const text = As<Text>(item);
        return text && text->Position() == frame.Position() && text->IsChordSymbol() &&
               text->GetDy(part) + distance == frame.GetDy(part);
    };
    return frame.GetBar() && std::ranges::any_of(frame.GetBar()->Items(), isBelow);
}

bool GuitarFrame::IsMoved(const StaveState& state, int) const {
    const PartSelection& part = state.GetPart();
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules) return false;
    // The share that comes from the size of the stave is taken off, since the usual heights are
    // those for a stave of 128. A diagram at the old distance from its chord symbol doesn't count
    // as moved either.
    const int aboveUsualStave = GetDefaultY(part, state) - DefaultDy(part, *rules);
    return !DefaultPosition(*rules).IsUsualDy(GetDy(part) - aboveUsualStave) &&
           !StandsOverSymbol(*this, part);
}

// In the middle of its note, above the stave.
void GuitarFrame::ResetPosition(const BitMask192&, const StaveState& state,
                                const BarEditContext& context, bool horizontal, bool vertical) {
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules) return;
    if (horizontal) SetDx(DefaultDx(context, *rules), context);
    if (vertical) SetDy(GetDefaultY(context, state), context);
}

// --- Transposing ---

GuitarFrame::Shape GuitarFrame::GetShape() const {
    // The values must follow the order of the fields in Shape.
    return {strings_,         chord_,    chordName_.GetText(), fingerings_, lowestFret_,
            customChordName_, showFrame_};
}

void GuitarFrame::SetShape(const Shape& shape, const BarEditContext& context) {
    // Records the present shape before anything is overwritten. Undo comes back through here as
    // well, and so records the shape that it replaces.
    RecordProperty(*this, kShapeId, GetShape(), context);
    strings_ = shape.strings;
    chord_ = shape.chord;
    chordName_.SetText(shape.name);
    fingerings_ = shape.fingerings;
    lowestFret_ = shape.lowestFret;
    customChordName_ = shape.hasCustomName;
    showFrame_ = shape.showsFrame;
}

void GuitarFrame::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                      const BarEditContext& context) {
    if (id == kShapeId)
        SetShape(value.AsRecord<Shape>(), context);
    else
        Item::ApplyPlainUndoValue(id, value, context);
}

void GuitarFrame::MoveVertically(int16_t steps, int16_t quarterTones,
                                 const BarEditContext& context) {
    // A move by whole octaves, or by none, leaves the name and the strings as they are, with
    // nothing recorded.
    if (quarterTones % kQuarterTonesInOctave == 0) return; // it keeps its shape
    MoveChord([&](ChordName& chord) { chord.Transpose(steps, quarterTones); }, context);
}

void GuitarFrame::MoveWithinKey(int steps, int sharps, const BarEditContext& context) {
    MoveChord([&](ChordName& chord) { chord.MoveWithinKey(steps, sharps); }, context);
}

template <typename Move>
void GuitarFrame::MoveChord(Move move, const BarEditContext& context) {
    // Everything is prepared in a copy, and the diagram itself changes only in SetShape. The chord
    // moves first, as both the name and the search for strings depend on it.
    Shape shape = GetShape();
    ChordName& chord = shape.chord;
    move(chord);
    shape.name = chord.GetText();
    if (customChordName_) {
        // A typed name may say something other than the stored chord, so it is parsed and moved by
        // itself, then written with the suffix that parsing returned. A name whose root isn't
        // recognised stays as typed.
        ChordName typed;
        const String suffix = typed.Parse(GetChordNameText());
        move(typed);
        if (typed.IsRootRecognised())
            shape.name = typed.GetTextWithSuffix(suffix);
        else
            shape.name = chordName_.GetText();
    }

    const Bar* const bar = GetBar();
    // Without a bar there is no music to search with, and without a type no tuning: only the chord
    // and its name change, and the strings stay.
    if (!bar || !type_) return SetShape(shape, context);
    const Music& music = bar->GetStave().GetMusic();
    ChordShapeSource* const source = music.GetExtras().chordShapes.get();
    // Declared out here because `found` may point to a list that this generator returned, which is
    // still read further down.
    ChordShapeGenerator search(music);
    const GuitarFrameList* found = source ? &source->Generate(chord, *type_) : nullptr;
    // The score's own source of shapes goes first; the generator is asked only if there is no such
    // source or it finds nothing.
    if (!found || found->IsEmpty()) found = &search.Generate(chord, *type_);

    // A grid that was hidden for want of a shape is shown again with the next one.
    const bool hadShape = !GetFrettedStrings().empty();
    // With no shape at all the strings are emptied and the grid is hidden, but the moved name
    // remains.
    if (found->IsEmpty()) {
        shape.strings.assign(strings_.size(), FrameString());
        shape.fingerings = String(kNoFingering, GetNumStrings());
        shape.showsFrame = false;
    } else {
        const GuitarFrame& first = (*found)[0];
        shape.strings = first.GetStrings();
        shape.fingerings = first.GetFingerings();
        // The old position says nothing about the new shape. With 1, GetFirstFret goes by the
        // stopped strings, unless a fret was fixed.
        shape.lowestFret = 1;
        // A hidden grid that had played strings was hidden for another reason and stays so. One
        // without any is shown now.
        shape.showsFrame = showFrame_ || !hadShape;
    }
    SetShape(shape, context);
}

// --- Styles and files ---

void GuitarFrame::RemapStyles(const StyleMapper& mapper) {
    type_ = mapper.MapStaveType(type_);
    chordName_.RebindStyle(mapper);
    fretNumber_.RebindStyle(mapper);
    fingeringStyle_ = mapper.MapTextStyle(fingeringStyle_);
    // Only another number of strings empties the diagram. If a new tuning has as many, the pitches
    // stay, and the frets follow from the new tuning.
    if (!type_ || !type_->GetTuning() ||
        static_cast<int>(type_->GetTuning()->size()) != GetNumStrings())
        MakeStrings();
}

void GuitarFrame::CountStyleUses(int delta) {
    type_.SetCounted(delta > 0);
    fingeringStyle_.SetCounted(delta > 0);
    chordName_.CountStyleUse(delta > 0);
    fretNumber_.CountStyleUse(delta > 0);
}

void GuitarFrame::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.WriteStyleRef(u"StaveTypeIndex", type_);
    stream.List(u"temp", strings_, [&](const FrameString& string) {
        stream.BeginObject(kFrameStringType);
        stream.UInt8(u"Chrom2", string.chrom2);
        stream.UInt8(u"FretState", string.fretState);
        stream.SizedSection([] {});
        stream.EndObject();
    });
    stream.Record(u"ChordName", chordName_);
    stream.Record(u"FretNumber", fretNumber_);
    stream.Bool(u"ShowName", showName_);
    stream.UInt32(u"LowestFret", lowestFret_);
    stream.Bool(u"LowestFretResetOnDraw", lowestFretResetOnDraw_);
    // Read expects this reference only in files from 23.0 on, so older formats must be written
    // without it.
    if (stream.GetFormatVersion() >= kCurrentSaveKind)
        stream.WriteStyleRef(u"FingeringTextStyle", fingeringStyle_);
    stream.SizedSection([&] {
        stream.Bool(u"ShowFrame", showFrame_);
        // Read casts these back to int, so negative values survive the unsigned field.
        stream.UInt32(u"DescriptionRoot", static_cast<uint32_t>(chord_.GetRoot()));
        stream.UInt32(u"DescriptionType", static_cast<uint32_t>(chord_.GetQuality()));
        stream.UInt32(u"DescriptionBass", static_cast<uint32_t>(chord_.GetBass()));
        stream.Bool(u"CustomChordName", customChordName_);
        stream.Text(u"Fingerings", fingerings_);
        stream.Bool(u"ShowFingerings", showFingerings_);
    });
}

// A file can list more strings than the tuning has.
void GuitarFrame::ReadStrings(ScoreInStream& stream) {
    stream.List(u"temp", [&](int32_t index) {
        FrameString string;
        // Older files hold the two fields without an object around them.
        const bool isObject = stream.IsFrom(0, 12);
        if (isObject) stream.BeginObject(kFrameStringType);
        stream.UInt8(u"Chrom2", string.chrom2);
        stream.UInt8(u"FretState", string.fretState);
        stream.SizedSection([] {});
        if (isObject) stream.EndObject();
        // States beyond the known ones become unplayed, which keeps the cast in GetFretState
        // within its enumeration.
        if (string.fretState > FrameString::UnderBarre) string.fretState = FrameString::NotPlayed;
        // Surplus strings are still read to the end, or the stream would stand in the wrong place
        // for what follows. Strings that the file lacks stay unplayed, as MakeStrings left them.
        if (index < GetNumStrings()) strings_[index] = string;
    });
}

// Old files hold the name alone. One that says more than its chord is kept as it was typed.
void GuitarFrame::ReadOldName() {
    constexpr uint32_t unrecognised = 0xF60000;
    const String name = GetChordNameText();
    chord_.Parse(name);
    // The name counts as ordinary only if the parsed chord is written in exactly the same way. A
    // known chord in another spelling becomes a custom name; one of unknown type also gets a
    // colour.
    if (chord_.IsQualityRecognised() && chord_.GetText() == name) return;
    customChordName_ = true;
    chordName_.SetText(name);
    if (!chord_.IsQualityRecognised()) SetColour(unrecognised, BarEditContext(EditContext(), 0));
}

void GuitarFrame::Read(ScoreInStream& stream) {
    Item::Read(stream);
    // The type has to be known before MakeStrings, and the strings have to exist before
    // ReadStrings fills them.
    type_ = stream.ReadStaveTypeReference(u"StaveTypeIndex");
    MakeStrings();
    ReadStrings(stream);
    stream.Record(u"ChordName", chordName_);
    stream.Record(u"FretNumber", fretNumber_);
    stream.Bool(u"ShowName", showName_);
    stream.UInt32(u"LowestFret", lowestFret_);
    stream.Bool(u"LowestFretResetOnDraw", lowestFretResetOnDraw_);
    if (stream.IsFrom(23, 0))
        fingeringStyle_ = stream.ReadTextStyleReference(u"FingeringTextStyle");
    const bool hasDescription = stream.IsFrom(9, 6);
    stream.SizedSection([&] {
        if (stream.IsFrom(1, 16)) stream.Bool(u"ShowFrame", showFrame_);
        // The chord is then worked out from the name, once the section has been read.
        if (!hasDescription) return;
        uint32_t root = 0;
        uint32_t type = 0;
        uint32_t bass = 0;
        stream.UInt32(u"DescriptionRoot", root);
        stream.UInt32(u"DescriptionType", type);
        stream.UInt32(u"DescriptionBass", bass);
        chord_ = ChordName(static_cast<int>(root), static_cast<int>(type), static_cast<int>(bass));
        // In files without this flag it stays false, so the name is written anew from the chord
        // below.
        if (stream.IsFrom(10, 19)) stream.Bool(u"CustomChordName", customChordName_);
        if (!stream.IsFrom(10, 27)) return;
        stream.Text(u"Fingerings", fingerings_);
        stream.Bool(u"ShowFingerings", showFingerings_);
    });
    // The text from the file can have any length, so it is fitted to the strings again.
    SetFingerings(fingerings_);
    // Has to come before the name is reset: that could fill in a text, and a diagram saved without
    // a name would begin to show one.
    if (chordName_.IsEmpty()) showName_ = false;
    if (!hasDescription)
        ReadOldName();
    else if (!customChordName_ && chord_.GetText().IsNotEmpty())
        ResetChordName();
    // Heights counted from the bottom line then.
    const BarEditContext reading(EditContext(), 0);
    // 64 is half of a usual stave's 128, so an old height of 128, the top line, becomes 64 from
    // the middle.
    if (!stream.IsFrom(1, 14)) SetDy(static_cast<int16_t>(GetDy(reading) - 64), reading);
}
