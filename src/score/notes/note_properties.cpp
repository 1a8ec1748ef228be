/*
 * Translates between the numbered properties of the user and the fields of a chord, a rest or a
 * single note. Get answers an empty value where a property doesn't apply. Set hands properties
 * outside GetIds to Item, then tries the note, its tie and last the whole chord. Edits of a note's
 * own fields work on a copy that ChangeNote puts back through ReplaceNote, and the index of the
 * note follows it. Accidentals are judged against the stave state where there is one, otherwise
 * against the natural pitch.
 */
#include "score/notes/note_properties.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/note_rest.h"
#include "score/notes/tie.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Those of single notes.
constexpr ItemTypeSet kOfTies = {
    UserProperty::TieLeftDx,           UserProperty::TieRightDx, UserProperty::TieDy,
    UserProperty::TieMiddleDy,         UserProperty::TieFlipped, UserProperty::TieShoulder,
    UserProperty::AutomaticTieShoulder};
constexpr ItemTypeSet kOfNotes = kOfTies.Union(
    {UserProperty::Pitch, UserProperty::Accidental, UserProperty::BracketedAccidental,
     UserProperty::Tied, UserProperty::Slide, UserProperty::Notehead,
     UserProperty::AccidentalOffset, UserProperty::WideOption, UserProperty::UseLiveVelocity,
     UserProperty::UseLiveStart, UserProperty::UseLiveDuration, UserProperty::LiveVelocity,
     UserProperty::LiveStart, UserProperty::LiveDuration});
// Those of rests, and what only whole chords have beside them.
constexpr ItemTypeSet kOfRests = {UserProperty::Voice,        UserProperty::Duration,
                                  UserProperty::Rest,         UserProperty::IsNote,
                                  UserProperty::FurtherMarks, UserProperty::Dots,
                                  UserProperty::Beam,         UserProperty::Flip,
                                  UserProperty::CueSize,      UserProperty::GraceSettings};
constexpr ItemTypeSet kOfChords = kOfRests.Union(
    {UserProperty::Articulations, UserProperty::TremoloStrokes, UserProperty::ZStem,
     UserProperty::TwoNoteTremolo, UserProperty::FlipFractionalBeam, UserProperty::PlayTremolo});

// The low twelve bits of Artic() are the articulations and the rest the further marks; setting one
// kind keeps the bits of the other.
constexpr uint16_t kArticulationBits = 0x0fff;

// Values of the accidental property beside those in quarter tones.
constexpr int kShownSharp = 5;
constexpr int kShownFlat = -5;
constexpr int kAccidentalOfKey = 6;

// Switches of the rest property.
constexpr int kIsRest = 1;
constexpr int kFullBar = 2;

// Taken when live velocity is switched on for a note that has none recorded.
constexpr int kDefaultVelocity = 80;

ItemCreateSpec Number(int id, int value) {
    return ItemCreateSpec::FromInteger(id, value);
}

ItemCreateSpec Switches(int id, int value) {
    return ItemCreateSpec::FromSwitches(id, value);
}

} // namespace

// A part number names a piece and a note in one, in blocks of kMaxNotes, so each block of note
// pieces must start at a multiple of it for the remainder to be the index of the note.
NoteProperties::NoteProperties(NoteRest& noteRest, int part, const StaveState* state,
                               const BarEditContext& context)
    : noteRest_(noteRest), note_(part % NoteRest::kMaxNotes),
      isTie_(part >= NoteRestPart::TieLeftEnds && part < NoteRestPart::Stem), state_(state),
      context_(context) {}

// Set relies on this: an id that is missing here goes to Item instead, so a pitch set on a rest
// doesn't get as far as SetOfNote.
ItemTypeSet NoteProperties::GetIds(const NoteRest& noteRest) {
    if (noteRest.IsRest()) return kOfRests;
    ItemTypeSet ids = kOfChords.Union(kOfNotes);
    // Only sixteenths and shorter ones have broken beams.
    ids.Set(UserProperty::FlipFractionalBeam, noteRest.DurationCode() < NoteValue::kQuarter - 1);
    return ids;
}

bool NoteProperties::IsOfNote(int id) {
    return kOfNotes.Contains(id);
}

bool NoteProperties::IsOnlyTies(const BitMask192& selected) {
    return selected.OnlyIn(NoteRestPart::TieLeftEnds, NoteRestPart::Stem);
}

// Each note yields at most one part. If its head or accidental is selected, that wins over the
// tie; otherwise any piece of the tie yields the middle, which stands for the whole tie, so that
// Flip turns the tie and not the stem.
std::vector<int> NoteProperties::GetNoteParts(const NoteRest& noteRest,
                                              const BitMask192& selected) {
    const auto isSelected = [&](std::initializer_list<int> parts, int note) {
        return std::ranges::any_of(parts, [&](int part) { return selected.Test(part + note); });
    };
    using namespace NoteRestPart;
    std::vector<int> parts;
    for (int i = 0; i < noteRest.NoteCount(); ++i) {
        if (isSelected({Notes, Accidentals}, i))
            parts.push_back(Notes + i);
        else if (isSelected({TieLeftEnds, TieMiddles, TieRightEnds}, i))
            parts.push_back(TieMiddles + i);
    }
    return parts;
}

// Without a stave there is no playback option to ask, so the live values are shown. Only reading
// depends on this; they can be set in either mode.
bool NoteProperties::UsesLiveValues() const {
    return !context_.stave || context_.stave->GetMusic().GetPlaybackData().options.GetLiveMode();
}

// The end that the bar gives minus the position, or the plain duration for grace notes and for
// chords outside a bar. It becomes the live duration when that is switched on without a recorded
// one.
int NoteProperties::GetLengthInBar() const {
    const Bar* const bar = noteRest_.GetBar();
    return bar && !noteRest_.IsGraceNote() ? bar->GetNoteRestEnd(noteRest_) - noteRest_.Position()
                                           : noteRest_.GetDuration();
}

bool NoteProperties::IsInPassage() const {
    return context_.stave && context_.stave->GetMusic().GetSelectionList().IsRange();
}

ItemCreateSpec NoteProperties::Get(int id) const {
    using namespace UserProperty;
    const NoteRest& chord = noteRest_;
    switch (id) {
    case Duration:
        return Number(id, chord.DurationCode());
    case Rest:
    case IsNote:
        return Switches(id, chord.IsRest());
    case Articulations:
        return chord.IsRest() ? ItemCreateSpec() : Switches(id, chord.Artic() & kArticulationBits);
    case FurtherMarks:
        return Switches(id, chord.Artic() & ~kArticulationBits);
    case Dots:
        return Number(id, chord.Dots());
    case Beam:
        return GetBeam();
    case Flip:
        // With a tie selected the same property means its curve; the call comes back through
        // GetOfNote, which answers empty for an untied note.
        if (isTie_) return Get(TieFlipped);
        return Number(id, chord.HasNotes() && chord.FlipStem().Get(context_));
    case TremoloStrokes:
        return Number(id, std::max(chord.SingleTremolos(), chord.DoubleTremolos()));
    case ZStem:
        return Number(id, chord.ZStem());
    case TwoNoteTremolo:
        return Switches(id, chord.DoubleTremolos() != 0);
    case CueSize:
        return Switches(id, chord.CueNoteSize().Get(context_));
    // One bit for each setting, from bit 0 up: a grace note with grace size and a slash but no
    // pre-bend gives 1 + 2 + 4 = 7.
    case GraceSettings:
        return Number(id, chord.IsGraceNote() | chord.GraceNoteSize() << 1 |
                              chord.SlashThroughStem() << 2 | chord.PreBend() << 3);
    case FlipFractionalBeam:
        return Switches(id, chord.FlipFractionalBeam());
    case PlayTremolo: {
        const bool hasTremolo = chord.SingleTremolos() || chord.DoubleTremolos() || chord.ZStem();
        return hasTremolo ? Number(id, chord.PlayTremolo()) : ItemCreateSpec();
    }
    case Voice:
        return Switches(id, chord.Voices());
    default:
        break;
    }
    return IsOfNote(id) && note_ < chord.NoteCount() ? GetOfNote(id) : ItemCreateSpec();
}

ItemCreateSpec NoteProperties::GetOfNote(int id) const {
    using namespace UserProperty;
    // The range test needs the ids from UseLiveVelocity to LiveDuration to stay next to each
    // other.
    if (id >= UseLiveVelocity && id <= LiveDuration && !UsesLiveValues()) return ItemCreateSpec();
    const Note& note = noteRest_.Notes()[note_];
    const bool isSlide = note.IsTiedWithSlide();
    switch (id) {
    case Pitch:
        return Number(id, note.Chrom2());
    case Accidental:
        return GetAccidental();
    case BracketedAccidental:
        return Switches(id, note.GetAccidentalStyle() == AccidentalStyle::Bracketed);
    case Tied:
        // A slide sets the tied flag too, so it is taken out here: one note never answers both.
        return Switches(id, note.IsTied() && !isSlide);
    case Slide:
        return Switches(id, isSlide);
    case Notehead:
        return Number(id, note.NoteStyle());
    case AccidentalOffset:
        return Number(id, note.GetAccidentalOffset());
    case WideOption:
        return Switches(id, note.HasWideOption());
    case UseLiveVelocity:
        return Number(id, note.HasLiveFlag(Note::UseLiveVelocity));
    case UseLiveStart:
        return Number(id, note.HasLiveFlag(Note::UseLiveStart));
    case UseLiveDuration:
        return Number(id, note.HasLiveFlag(Note::UseLiveDuration));
    case LiveVelocity:
        return note.HasLiveFlag(Note::HasLiveVelocity) ? Number(id, note.LiveVelocity())
                                                       : ItemCreateSpec();
    case LiveStart:
        // The start has no flag that says it was recorded, so 0 counts only while its use is
        // switched on.
        return note.LiveStart() != 0 || note.HasLiveFlag(Note::UseLiveStart)
                   ? Number(id, note.LiveStart())
                   : ItemCreateSpec();
    case LiveDuration:
        return note.HasLiveFlag(Note::HasLiveDuration) ? Number(id, note.LiveDuration())
                                                       : ItemCreateSpec();
    default:
        break;
    }
    const Tie* tie = note.GetTie();
    if (!tie) return ItemCreateSpec();
    switch (id) {
    case TieLeftDx:
        return Number(id, tie->lhDx.Get(context_));
    case TieRightDx:
        return Number(id, tie->rhDx.Get(context_));
    case TieDy:
        return Number(id, tie->dy.Get(context_));
    case TieMiddleDy:
        return Number(id, tie->GetMiddleDy(context_));
    case TieFlipped:
        return Switches(id, tie->flipped.Get(context_));
    case TieShoulder:
        return Number(id, tie->shoulder.Get(context_));
    case AutomaticTieShoulder:
        return Switches(id, tie->shoulder.Get(context_) == Tie::kDefaultShoulder);
    default:
        return ItemCreateSpec();
    }
}

ItemCreateSpec NoteProperties::GetAccidental() const {
    constexpr int id = UserProperty::Accidental;
    const Note& note = noteRest_.Notes()[note_];
    // On tablature only the quarter tone shows: pitch 121 gives 1, pitch 120 gives 6.
    if (state_ && state_->IsOnTablature())
        return Number(id, note.Chrom2() % 2 ? 1 : kAccidentalOfKey);
    const int natural = state_ ? state_->NaturalPitchOf(note.Diat()) : NaturalPitch(note.Diat());
    const int accidental = note.Chrom2() - natural;
    const int inForce = state_ ? state_->GetAccidentalInForce(note.Diat()) : 0;
    const AccidentalStyle style = note.GetAccidentalStyle();
    // An F sharp that the key already raises has accidental 2 and 2 in force: it needs no sign, so
    // the answer is empty. With a style other than automatic it still answers its number.
    if (style == AccidentalStyle::Automatic && accidental == inForce) return ItemCreateSpec();
    // Behind a double accidental, a single one that was asked for has a natural before it.
    constexpr int doubled = 4;
    const bool isForced = style == AccidentalStyle::Shown || style == AccidentalStyle::Hidden;
    // With -4 in force and a flat asked for, -2 matches half of it and -5 is the answer, where it
    // would otherwise be -2.
    if (isForced && std::abs(inForce) == doubled && accidental == inForce / 2)
        return Number(id, accidental < 0 ? kShownFlat : kShownSharp);
    return Number(id, accidental);
}

void NoteProperties::Set(const ItemCreateSpec& value) {
    if (value.IsEmpty()) return;
    const int id = value.Id();
    const int number = value.AsInt();
    // The base is named outright, because NoteRest::SetUserProperty would come back here without
    // end.
    if (!GetIds(noteRest_).Contains(id)) return noteRest_.Item::SetUserProperty(value, context_);
    // Ids of notes that find no note fall through to SetOfChord, which ignores them.
    if (note_ < noteRest_.NoteCount() && (SetOfNote(id, number) || SetOfTie(id, number))) return;
    SetOfChord(id, number);
}

template <typename Change>
void NoteProperties::ChangeNote(Change change) {
    Note note = noteRest_.Notes()[note_];
    change(note);
    // An edit that alters nothing stops here. The notes are sorted by step, so a replaced one may
    // move; the index that ReplaceNote answers is kept for later calls.
    if (note != noteRest_.Notes()[note_]) note_ = noteRest_.ReplaceNote(note_, note, context_);
}

bool NoteProperties::SetOfNote(int id, int value) {
    using namespace UserProperty;
    const bool on = value != 0;
    switch (id) {
    case Pitch:
        // The step stays, so the value decides the accidental: 122 on step 35 turns C into C
        // sharp. The string is kept as well.
        ChangeNote([&](Note& note) { note.SetPitch(note.Diat(), value & 0xff, true); });
        return true;
    case Accidental:
        SetAccidental(value);
        return true;
    case BracketedAccidental:
        ChangeNote([&](Note& note) {
            note.SetAccidentalStyle(on ? AccidentalStyle::Bracketed : AccidentalStyle::Automatic);
        });
        return true;
    case Tied:
        noteRest_.SetTie(note_, on, false, context_);
        return true;
    case Slide:
        noteRest_.SetTie(note_, on, true, context_);
        return true;
    case Notehead:
        ChangeNote([&](Note& note) { note.SetNoteStyle(value); });
        return true;
    case AccidentalOffset:
        ChangeNote([&](Note& note) { note.SetAccidentalOffset(value); });
        return true;
    case WideOption:
        ChangeNote([&](Note& note) { note.SetWideOption(on); });
        return true;
    case UseLiveVelocity:
        ChangeNote([&](Note& note) {
            if (on && !note.HasLiveFlag(Note::HasLiveVelocity))
                note.SetLiveVelocity(kDefaultVelocity);
            note.SetLiveFlag(Note::UseLiveVelocity, on);
        });
        return true;
    case UseLiveStart:
        ChangeNote([&](Note& note) { note.SetLiveFlag(Note::UseLiveStart, on); });
        return true;
    case UseLiveDuration:
        ChangeNote([&](Note& note) {
            if (on && !note.HasLiveFlag(Note::HasLiveDuration))
                note.SetLiveDuration(GetLengthInBar());
            note.SetLiveFlag(Note::UseLiveDuration, on);
        });
        return true;
    case LiveVelocity:
        ChangeNote([&](Note& note) { note.SetLiveVelocity(value); });
        return true;
    case LiveStart:
        // SetLiveStart only casts, unlike the setters of velocity and duration, which clamp:
        // without the clamp here, 40000 would wrap to -25536.
        ChangeNote(
            [&](Note& note) { note.SetLiveStart(std::clamp<int>(value, INT16_MIN, INT16_MAX)); });
        return true;
    case LiveDuration:
        ChangeNote([&](Note& note) { note.SetLiveDuration(value); });
        return true;
    default:
        return false;
    }
}

bool NoteProperties::SetOfTie(int id, int value) {
    using namespace UserProperty;
    if (!kOfTies.Contains(id)) return false;
    // An untied note answers true as well: the property belongs to ties but there is nothing to
    // change, and Set must not go on to the chord.
    if (!noteRest_.Notes()[note_].IsTied()) return true;
    const auto set = [&](auto& map, auto wanted) {
        *PartValueRef<std::decay_t<decltype(map.Default())>>(map, context_) = wanted;
    };
    const auto toOffset = [](int dx) {
        return static_cast<int16_t>(std::clamp<int>(dx, INT16_MIN, INT16_MAX));
    };
    ChangeNote([&](Note& note) {
        Tie& tie = *note.GetTie();
        switch (id) {
        case TieLeftDx:
            return set(tie.lhDx, toOffset(value));
        case TieRightDx:
            return set(tie.rhDx, toOffset(value));
        case TieDy:
            return tie.SetDy(value, context_);
        case TieMiddleDy:
            return tie.SetMiddleDy(value, context_);
        case TieFlipped:
            return set(tie.flipped, value != 0);
        case TieShoulder:
            return set(tie.shoulder, value);
        // Only the automatic shoulder is left. Switching it on goes back to the default; switching
        // it off writes a fixed number into the tie.
        default:
            return value == 1 ? set(tie.shoulder, Tie::kDefaultShoulder) : FixShoulder(tie);
        }
    });
    return true;
}

// It stays as it was drawn.
void NoteProperties::FixShoulder(Tie& tie) const {
    if (tie.shoulder.Get(context_) != Tie::kDefaultShoulder) return;
    int shoulder = tie.drawnShoulder.Get(context_);
    // With 0 as the drawn value, the engraving rules supply the number. Without a stave, or if
    // they give 0 too, the tie stays automatic.
    if (shoulder == 0 && context_.stave)
        shoulder = context_.stave->GetMusic().GetEngravingRules().GetTieShoulder();
    if (shoulder != 0) *PartValueRef<int32_t>(tie.shoulder, context_) = shoulder;
}

void NoteProperties::SetAccidental(int value) {
    if (state_ && state_->IsOnTablature()) {
        // Bends by a quarter tone.
        if (value != 1 && value != kAccidentalOfKey) return;
        return ChangeNote([&](Note& note) {
            // The lowest bit of the pitch is the quarter tone: 120 becomes 121 with value 1 and
            // goes back to 120 with 6. Step and string stay.
            note.SetPitch(note.Diat(), (note.Chrom2() & ~1) | (value == 1), true);
        });
    }
    // Take step 38, F with natural pitch 130, in a key with F sharp. Value 6 gives pitch 132 in
    // automatic style; 2 gives 132 with the sign shown, because the key alone would leave it out;
    // 0 gives 130 in automatic style. Value 5 shows the sharp whatever the key, as it differs from
    // the accidental 2 that it stands for. Within a passage the style is automatic for all of
    // them.
    ChangeNote([&](Note& note) {
        const int step = note.Diat();
        const int natural = state_ ? state_->NaturalPitchOf(step) : NaturalPitch(step);
        const int ofKey = state_ ? state_->KeyAccidental(step) : 0;
        int accidental = value;
        if (value == kAccidentalOfKey) accidental = ofKey;
        if (value == kShownSharp) accidental = 2;
        if (value == kShownFlat) accidental = -2;
        // A passage is altered as a whole: signs that the key makes superfluous stay away.
        const bool shown = !IsInPassage() && value != kAccidentalOfKey &&
                           (accidental == ofKey || value != accidental);
        note.SetPitch(step, natural + accidental, true);
        note.SetAccidentalStyle(shown ? AccidentalStyle::Shown : AccidentalStyle::Automatic);
    });
}

void NoteProperties::SetOfChord(int id, int value) {
    using namespace UserProperty;
    const bool on = value != 0;
    const uint16_t artic = noteRest_.Artic();
    switch (id) {
    case Voice:
        return SetVoice(value);
    case Duration:
        return SetDuration(value, 0);
    case Rest:
    case IsNote:
        // Tested first, so that 3, with both bits set, makes a bar rest.
        if (value & kFullBar) return MakeBarRest();
        if (value & kIsRest) return MakeRest();
        // Only IsNote turns a rest back into a note; Rest with value 0 changes nothing.
        return id == IsNote && noteRest_.IsRest() ? MakeNote() : void();
    case Articulations:
        return noteRest_.SetArtic((artic & ~kArticulationBits) | (value & kArticulationBits),
                                  context_);
    case FurtherMarks:
        return noteRest_.SetArtic((artic & kArticulationBits) | (value & ~kArticulationBits),
                                  context_);
    case Dots:
        // Longer rests would take the place of the notes behind them.
        if (noteRest_.IsRest() && !noteRest_.IsGraceNote() && IsInPassage()) return;
        // Dots have to be fewer than the duration code: with code 2, one dot is kept and two
        // become none.
        return SetDuration(noteRest_.DurationCode(),
                           value < noteRest_.DurationCode() ? value & 3 : 0);
    case Beam:
        return SetBeam(value);
    case Flip:
        if (isTie_) return void(SetOfTie(TieFlipped, value));
        return noteRest_.SetFlipStem(on, context_);
    case TremoloStrokes:
        return SetTremolo(value);
    case UserProperty::ZStem:
        return noteRest_.SetZStemExclusive(on, context_);
    case TwoNoteTremolo: {
        // Read before either setter runs, since they change these counts. The strokes carry over
        // to the other kind, and at least one is used.
        const int strokes = std::max({noteRest_.SingleTremolos(), noteRest_.DoubleTremolos(), 1});
        noteRest_.SetDoubleTremolosExclusive(on ? strokes : 0, context_);
        return noteRest_.SetSingleTremolosExclusive(on ? 0 : strokes, context_);
    }
    case CueSize:
        return noteRest_.SetCueNoteSize(on, context_);
    case GraceSettings:
        return SetGraceSettings(value);
    case FlipFractionalBeam:
        return noteRest_.SetFlipFractionalBeam(on, context_);
    case PlayTremolo:
        return noteRest_.SetPlayTremolo(on, context_);
    default:
        return;
    }
}

ItemTypeSet NoteRest::GetUserPropertyIds() const {
    return NoteProperties::GetIds(*this).Union(Item::GetUserPropertyIds());
}

ItemCreateSpec NoteRest::GetUserProperty(int id, const PartSelection& part) const {
    if (!NoteProperties::GetIds(*this).Contains(id)) return Item::GetUserProperty(id, part);
    // NoteProperties takes a chord that it may change, and this method is const. Part 0 picks the
    // first and lowest note, and without a stave state accidentals count from the plain natural
    // pitch.
    NoteRest copy(*this);
    return NoteProperties(copy, 0, nullptr, BarEditContext(EditContext(part, nullptr), 0)).Get(id);
}

void NoteRest::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    // As in GetUserProperty, properties of notes reach only the first note, and the key counts as
    // having no accidentals.
    NoteProperties(*this, 0, nullptr, context).Set(value);
}
