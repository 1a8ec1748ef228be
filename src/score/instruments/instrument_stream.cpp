// The stored form of an instrument.
#include "score/housestyle/legacy_style_numbers.h"
#include "score/instruments/bracket_kind.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_list_stream.h"
#include "score/staves/stave.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>

// Found by part_map_stream.h.
void WriteValue(ScoreOutStream& stream, const StyledString& text) {
    // The text is a nested object opened under its type id; ReadValue has to open it by the same
    // id and read in the same order.
    stream.BeginObject(text.TypeId());
    text.Serialize(stream);
    stream.EndObject();
}
void ReadValue(ScoreInStream& stream, StyledString& text) {
    stream.BeginObject(text.TypeId());
    text.Read(stream);
    stream.EndObject();
}

namespace {

// Written for an empty clef. Read takes every number from 128 up as no clef, so 255 comes back as
// an empty one.
constexpr uint8_t kNoClefNumber = 255;

// Names that old instruments may have.
const DefaultInstrument* FindEntry(const String& name) {
    // Present names go first, so an old name that equals the present name of another entry finds
    // that other entry.
    const DefaultInstrument* const entry = GetDefaultInstruments().FindByName(name);
    return entry ? entry : GetDefaultInstruments().FindByOldName(name);
}

// These alone had another clef in parts in old scores; the others had it by mistake.
bool HadPartClef(const String& name) {
    // The whole name is compared, with its line breaks and accidental marks, so these strings must
    // stay exactly as old scores hold them.
    constexpr const WChar* names[] = {u"Bass Clarinet [bass clef]",
                                      u"Contra Alto\\n\\Clarinet in E~b [bass clef]",
                                      u"Contrabass\\n\\Clarinet in B~b [bass clef]",
                                      u"Baritone Saxophone [bass clef]",
                                      u"Bass Saxophone [bass clef]",
                                      u"Contrabass Saxophone [bass clef]"};
    return std::any_of(std::begin(names), std::end(names),
                       [&](const WChar* kept) { return name == kept; });
}

} // namespace

// The order of these calls is the format: Read asks for the fields in the same sequence, and a
// field added to one must be added to the other at the same place, under the same version test.
void Instrument::Serialize(ScoreOutStream& stream) const {
    stream.PerPart(u"FullName", names_[FullName].text);
    stream.PerPart(u"ShortName", names_[ShortName].text);
    stream.PerPart(u"FullNameOffsetX", names_[FullName].dx);
    stream.PerPart(u"FullNameOffsetY", names_[FullName].dy);
    stream.PerPart(u"ShortNameOffsetX", names_[ShortName].dx);
    stream.PerPart(u"ShortNameOffsetY", names_[ShortName].dy);
    stream.Int32(u"Order", order_);
    stream.Text(u"Group", group_ ? String(group_->name) : String());
    stream.UInt8(u"TopNote", GetLimit(Limit::Top));
    stream.UInt8(u"BottomNote", GetLimit(Limit::Bottom));
    // Formats before 17.0 hold the clef as a one-byte number, later ones as the text of its style
    // id.
    if (!stream.IsFrom(17, 0)) {
        stream.UInt8(u"PartClef",
                     partClef_.IsEmpty() ? kNoClefNumber : ClefLegacyIndex(StyleId(partClef_)));
    } else {
        stream.Text(u"PartClef", partClef_);
    }
    stream.Text(u"GlissType", GlissTypeName(glissType_));
    stream.Text(u"DefaultInstrumentName", defaultInstrumentName_);
    WriteStaveList(stream, u"Staves", staves_);
    stream.SizedSection([&] {
        stream.UInt8(u"ComfTopNote", GetLimit(Limit::ComfTop));
        stream.UInt8(u"ComfBottomNote", GetLimit(Limit::ComfBottom));
    });
}

void Instrument::Read(ScoreInStream& stream) {
    stream.PerPart(u"FullName", names_[FullName].text);
    stream.PerPart(u"ShortName", names_[ShortName].text);
    stream.PerPart(u"FullNameOffsetX", names_[FullName].dx);
    stream.PerPart(u"FullNameOffsetY", names_[FullName].dy);
    stream.PerPart(u"ShortNameOffsetX", names_[ShortName].dx);
    stream.PerPart(u"ShortNameOffsetY", names_[ShortName].dy);
    stream.Int32(u"Order", order_);
    String text;
    stream.Text(u"Group", text);
    group_ = FindBracketKind(text);
    // A name that finds no kind must not leave the group null, so it falls back to the kind
    // without a bracket.
    if (!group_) group_ = FindBracketKind(u"NoBracket");

    // These are references into limits_, so the calls below fill the instrument's own limits
    // directly.
    auto& [top, bottom, comfTop, comfBottom] = limits_;
    stream.UInt8(u"TopNote", top);
    stream.UInt8(u"BottomNote", bottom);
    if (stream.IsFrom(17, 0)) {
        stream.Text(u"PartClef", partClef_);
    } else {
        uint8_t clef = kNoClefNumber;
        stream.UInt8(u"PartClef", clef);
        partClef_ = clef < 128 ? ClefLegacyId(clef).Text() : String();
    }
    if (stream.IsFrom(3, 10)) {
        // The variable still holds the name of the group, so it is emptied before it serves for
        // the next field.
        text = String();
        stream.Text(u"GlissType", text);
        glissType_ = GlissTypeFromName(text);
    }
    // Streams before 0.6 lack the field, so the full name in the score serves instead. The names
    // must have been read by then.
    defaultInstrumentName_ = GetNameText(FullName, PartSelection()).GetPlainText(PartSelection());
    if (stream.IsFrom(0, 6)) stream.Text(u"DefaultInstrumentName", defaultInstrumentName_);
    // Up to 7.8 a treble clef for the part is dropped unless the instrument is one of those in
    // HadPartClef. The test needs the name settled just above, and not yet replaced by the one
    // from the catalogue at the end.
    if (!stream.IsFrom(7, 8) && partClef_ == StyleIds::ClefTreble.Text() &&
        !HadPartClef(defaultInstrumentName_))
        partClef_ = String();

    staves_ = ReadStaveList(stream, u"Staves");
    for (Stave* stave : staves_)
        stave->SetInstrument(this);

    // The comfortable range starts from the catalogue, or from the full range for an unknown name.
    // It has to be set before the section below, which may leave it as it is.
    const DefaultInstrument* const entry = FindEntry(defaultInstrumentName_);
    comfTop = entry ? entry->comfTopNote : top;
    comfBottom = entry ? entry->comfBottomNote : bottom;
    stream.SizedSection([&] {
        // Streams before 7.1 have the section without these two values, so the range chosen above
        // stays.
        if (!stream.IsFrom(7, 1)) return;
        stream.UInt8(u"ComfTopNote", comfTop);
        stream.UInt8(u"ComfBottomNote", comfBottom);
    });
    // The comfortable range may not reach beyond the full one: with a top of 80 and a comfortable
    // top of 84, the latter becomes 80.
    comfTop = std::min(comfTop, top);
    comfBottom = std::max(comfBottom, bottom);

    // Every instrument comes from an entry of the catalogue; the nearest one for a name of others.
    const DefaultInstrumentList& known = GetDefaultInstruments();
    // A present name stays. From here on, an entry can only have been found by its old name, and
    // the instrument takes that entry's present name. Without an entry the best match is tried,
    // then the first unnamed treble instrument.
    if (known.FindByName(defaultInstrumentName_) || known.Count() == 0) return;
    const DefaultInstrument* nearest = entry ? entry : known.FindBestMatch(defaultInstrumentName_);
    if (!nearest) nearest = known.GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
    if (nearest) defaultInstrumentName_ = nearest->GetName();
}
