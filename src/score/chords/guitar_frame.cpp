#include "score/chords/guitar_frame.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/style_mapper.h"

#include <algorithm>

namespace {

constexpr WChar kNoFingering = u'-';
constexpr int kFrameStringType = TypeCode::Unused90;

} // namespace

GuitarFrame::GuitarFrame(StaveType* type, int16_t position) : Item(position), type_(type) {
    MakeStrings();
}

void GuitarFrame::MakeStrings() {
    const StaveType::Tuning* const tuning = type_ ? type_->GetTuning() : nullptr;
    strings_.assign(tuning ? tuning->size() : 0, FrameString());
    SetFingerings(fingerings_);
}

bool GuitarFrame::SetString(int index, const FrameString& string) {
    const bool same = strings_[index] == string;
    strings_[index] = string;
    return same;
}

int GuitarFrame::GetStringFret(int index) const {
    const FrameString& string = strings_[index];
    if (string.fretState == FrameString::NotPlayed) return -1;
    return (string.chrom2 - (*type_->GetTuning())[index]) / 2;
}

void GuitarFrame::SetChordName(const StyledString& name, bool custom) {
    chordName_ = name;
    customChordName_ = custom;
}

void GuitarFrame::SetFingerings(const String& fingerings) {
    fingerings_ = fingerings.First(GetNumStrings());
    const int missing = GetNumStrings() - fingerings_.Length();
    if (missing > 0) fingerings_ += String(kNoFingering, missing);
}

void GuitarFrame::RemapStyles(const StyleMapper& mapper) {
    type_ = mapper.MapStaveType(type_);
    chordName_.RebindStyle(mapper);
    fretNumber_.RebindStyle(mapper);
    fingeringStyle_ = mapper.MapTextStyle(fingeringStyle_);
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
    if (stream.GetFormatVersion() >= kCurrentSaveKind)
        stream.WriteStyleRef(u"FingeringTextStyle", fingeringStyle_);
    stream.SizedSection([&] {
        stream.Bool(u"ShowFrame", showFrame_);
        stream.UInt32(u"DescriptionRoot", description_.root);
        stream.UInt32(u"DescriptionType", description_.type);
        stream.UInt32(u"DescriptionBass", description_.bass);
        stream.Bool(u"CustomChordName", customChordName_);
        stream.Text(u"Fingerings", fingerings_);
        stream.Bool(u"ShowFingerings", showFingerings_);
    });
}

// A file can list more strings than the tuning has.
void GuitarFrame::ReadStrings(ScoreInStream& stream) {
    stream.List(u"temp", [&](int32_t index) {
        FrameString string;
        const bool isObject = stream.IsFrom(0, 12);
        if (isObject) stream.BeginObject(kFrameStringType);
        stream.UInt8(u"Chrom2", string.chrom2);
        stream.UInt8(u"FretState", string.fretState);
        stream.SizedSection([] {});
        if (isObject) stream.EndObject();
        if (string.fretState > FrameString::UnderBarre) string.fretState = FrameString::NotPlayed;
        if (index < GetNumStrings()) strings_[index] = string;
    });
}

void GuitarFrame::Read(ScoreInStream& stream) {
    Item::Read(stream);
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
    stream.SizedSection([&] {
        if (stream.IsFrom(1, 16)) stream.Bool(u"ShowFrame", showFrame_);
        if (!stream.IsFrom(9, 6)) return;
        stream.UInt32(u"DescriptionRoot", description_.root);
        stream.UInt32(u"DescriptionType", description_.type);
        stream.UInt32(u"DescriptionBass", description_.bass);
        if (stream.IsFrom(10, 19)) stream.Bool(u"CustomChordName", customChordName_);
        if (!stream.IsFrom(10, 27)) return;
        stream.Text(u"Fingerings", fingerings_);
        stream.Bool(u"ShowFingerings", showFingerings_);
    });
    SetFingerings(fingerings_);
    if (chordName_.IsEmpty()) showName_ = false;
}
