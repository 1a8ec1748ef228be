/*
 * Keeps the lines, string tuning and drum sounds of a stave type in step, and answers where lines
 * and rests lie. SetStaveLines is the centre of it: on a percussion stave it moves the sounds with
 * the new middle, and on a tab stave it makes the number of strings equal the lines. Offsets count
 * from the middle of the stave, upwards positive. Serialize and Read share one field list,
 * followed by the optional pitch map.
 */
#include "score/housestyle/stave_type.h"

#include "score/items/style_mapper.h"
#include "score/notes/note.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kMinim = 9; // indices of durations
constexpr int kSemibreve = 10;
constexpr int kFourth = 10; // in quarter tones: the interval between added strings

StaveType::Tuning StepsOf(const StaveType::Tuning& pitches) {
    StaveType::Tuning steps;
    for (uint8_t pitch : pitches)
        steps.push_back(static_cast<uint8_t>(StepOfPitch(pitch)));
    return steps;
}

template <typename Stream, typename Bytes>
void Strings(Stream& stream, const WChar* key, Bytes& strings) {
    // A stream that has IsTreeNodeMode is read from, another is written to. The choice falls at
    // compile time, as each branch calls functions that the other stream need not have.
    if constexpr (requires { stream.IsTreeNodeMode(); }) {
        // Without this, the strings read would be added to the present ones.
        strings.clear();
        stream.List(key, [&](int32_t) { strings.push_back(stream.ReadUInt8()); });
    } else {
        stream.List(key, strings, [&](uint8_t pitch) { stream.WriteUInt8(pitch); });
    }
}

// The sounds move with the middle line, so that notes go on meaning the same drums. Those far below
// keep it from coming down all the way.
void FitToLines(PitchMap& map, int lines) {
    const int oldCentre = map.GetCentralPosIndex();
    // For a map without sounds, this new centre is all that changes.
    map.SetCentralPosIndex(lines);
    int lowest = 0;
    while (lowest < map.Count() && map.At(lowest).empty())
        ++lowest;
    if (lowest == map.Count()) return;
    // From 5 lines to 3 the centre goes from 6 to 4, so up is -2. With the lowest sound at place 1
    // it is only -1, as place + up must not fall below 0.
    const int up = std::max(map.GetCentralPosIndex() - oldCentre, -lowest);
    // The copy carries over whether pitches are assigned; its lists are emptied and filled again.
    PitchMap moved = map;
    moved.Resize(map.Count() + up, false);
    for (int place = lowest; place < map.Count(); ++place)
        moved.At(place + up) = map.At(place);
    // The setter adds 1, hence the -1. Centre and sounds move by the same amount, so position
    // minus centre, and with it the step of each sound, stays the same.
    moved.SetCentralPosIndex(oldCentre + up - 1);
    map = moved;
}

} // namespace

void StaveType::SetStaveLines(int lines) {
    StaveLines = static_cast<uint8_t>(std::clamp(lines, 0, 255));
    if (Category == Percussion) {
        // A new map has no sounds, so FitToLines only sets its centre.
        if (!pitchMap_) pitchMap_.emplace(StaveLines).Initialise();
        FitToLines(*pitchMap_, StaveLines);
    }
    if (!IsTab()) return;
    // Added strings are tuned a fourth above the one before.
    while (pitches_.size() < StaveLines)
        pitches_.push_back(pitches_.empty() ? 80 : static_cast<uint8_t>(pitches_.back() + kFourth));
    // Fewer lines drop strings from the end.
    pitches_.resize(StaveLines);
    // A new number of strings works out all steps afresh, so steps that were given to SetTuning
    // are replaced as well, not just those of added strings.
    if (diats_.size() != pitches_.size()) diats_ = StepsOf(pitches_);
}

void StaveType::SetTuning(const Tuning& pitches, const Tuning& diats) {
    pitches_ = pitches;
    // Steps must match the pitches one to one; a list of another length is ignored.
    diats_ = diats.size() == pitches.size() ? diats : StepsOf(pitches);
}

bool StaveType::HasLineAt(int y) const {
    // This also keeps the remainder below from dividing by zero.
    if (StaveLines == 0 || StaveLineSeparation <= 0) return false;
    const int nearest = StaveLines % 2 ? 0 : StaveLineSeparation / 2; // to the middle
    const int distance = std::abs(y);
    return distance % StaveLineSeparation == nearest && distance <= Height() / 2;
}

int StaveType::RestOffset(int durationIndex, RestPlace place) const {
    const int toLine = StaveLines % 2 ? 0 : StaveLineSeparation / 2; // from the middle
    // Strings lie further apart than other lines: rests of voices stand at the next one.
    const int ofVoice = IsTab() ? StaveLineSeparation + toLine : 64;
    // Voices are handled before durations, so their semibreve and minim rests get the same offset
    // as others, even on a stave of one line.
    if (place == RestPlace::UpperVoice) return ofVoice;
    if (place == RestPlace::LowerVoice) return -ofVoice;
    // A semibreve rest hangs from the line above the middle, or from the only one; a minim rest
    // lies on one.
    if (StaveLines < 2) return 0;
    // With an odd number of lines toLine is 0 and the rest lies on the middle line, with an even
    // number on the line just below the middle.
    if (durationIndex == kMinim) return -toLine;
    if (durationIndex != kSemibreve) return 0;
    return StaveLines % 2 ? StaveLineSeparation : toLine;
}

void StaveType::RemapStyles(const StyleMapper& mapper) {
    for (int place = 0; pitchMap_ && place < pitchMap_->Count(); ++place)
        for (DrumKitSound& sound : pitchMap_->At(place))
            sound.NoteHead = static_cast<uint16_t>(mapper.MapNotehead(sound.NoteHead));
}

String StaveType::IdPrefix() const {
    switch (Category) {
    case Pitched:
        return u"stafftype.pitched."_s;
    case Percussion:
        return u"stafftype.percussion."_s;
    case Tab:
        return u"stafftype.tab."_s;
    }
    // Category is read from files as a number, so a value other than these three can get here.
    return u"stafftype."_s;
}

void StaveType::MakeUserId(int32_t number) {
    // A type that already has an identifier keeps it, whatever the number.
    if (!GetId().IsSet()) StyleWithId::MakeUserId(number);
}

template <typename Stream, typename Self>
void StaveType::Fields(Stream& stream, Self& self) {
    stream.Int32(u"Category", self.Category);
    stream.UInt8(u"StaveLines", self.StaveLines);
    stream.Int16(u"StaveLineSeparation", self.StaveLineSeparation);
    stream.Int16(u"BarlineDy", self.BarlineDy);
    stream.Bool(u"KeySignatures", self.KeySignatures);
    stream.Bool(u"LegerLines", self.LegerLines);
    stream.Bool(u"WhiteBehindTabNotes", self.WhiteBehindTabNotes);
    stream.Bool(u"Barlines", self.Barlines);
    stream.Bool(u"InitialClef", self.InitialClef);
    stream.Bool(u"Bracket", self.Bracket);
    stream.Bool(u"InitBarline", self.InitBarline);
    stream.Bool(u"BarRests", self.BarRests);
    stream.Bool(u"ShowRhythms", self.ShowRhythms);
    stream.Bool(u"AsNumbers", self.AsNumbers);
    stream.Bool(u"NotesOnSpaces", self.NotesOnSpaces);
    stream.Bool(u"Hiding", self.Hiding);
    stream.Bool(u"Default", self.Default);
    stream.Bool(u"ArticulationsAbove", self.ArticulationsAbove);
    stream.Bool(u"LevelBeams", self.LevelBeams);
    stream.Bool(u"StemsAboveOrBelowStave", self.StemsAboveOrBelowStave);
    stream.Int16(u"NumBeamsToAllowOnExtendedStem", self.NumBeamsToAllowOnExtendedStem);
    stream.Int16(u"ExtraGapToAllowOnExtendedStem", self.ExtraGapToAllowOnExtendedStem);
    stream.Bool(u"ClipExtendedStemsInsideExtraGap", self.ClipExtendedStemsInsideExtraGap);
    stream.Bool(u"DrawStemsBetweenTabChordNotes", self.DrawStemsBetweenTabChordNotes);
    stream.Int32(u"StemMode", self.Stems);
    Strings(stream, u"Pitches", self.pitches_);
    Strings(stream, u"Diats", self.diats_);
}

void StaveType::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    Fields(stream, *this);
    // Read needs this flag to know whether a map follows.
    stream.Bool(u"HasPitchMap", pitchMap_.has_value());
    if (pitchMap_) pitchMap_->Write(stream);
    stream.SizedSection([] {});
}

void StaveType::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    Fields(stream, *this);
    bool hasPitchMap = false;
    stream.Bool(u"HasPitchMap", hasPitchMap);
    if (hasPitchMap) pitchMap_.emplace().Read(stream);
    stream.SizedSection([] {});

    // Pitches and lines are used as indices of each other.
    if (IsTab()) SetStaveLines(StaveLines);
}
