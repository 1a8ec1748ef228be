// The engraving rules in score files.
#include "score/housestyle/legacy_style_numbers.h"
#include "score/options/music_options.h"
#include "score/options/option_streams.h"

#include <algorithm>
#include <cmath>

using namespace OptionNotice;
using enum StoreKind;

// The rule list is expanded into one read call per rule. The name of a rule is also its key in the
// stream, so renaming a rule changes what is looked up in files.
#define FIELD(key, type, initial, ...)                                                             \
    read.Plain(u"" #key, &MusicOptions::key##_, Later<type>(__VA_ARGS__));
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    read.PerPart(u"" #key, &MusicOptions::key##_, store, Later<PartMap<type>>(__VA_ARGS__));
// Rules with a form of their own go through a handwritten pair of Read and Write methods. The
// target is null when the rules aren't being imported into other options.
#define FORM(name) Read##name(stream, target);
#define FIRST_RULES
// The split between first and later rules has to be the same here as in Serialize, which writes
// the later ones inside a sized section.
void MusicOptions::ReadFirstRules(ScoreInStream& stream, OptionReader<MusicOptions>& read,
                                  MusicOptions* target) {
#include "score/options/engraving_rules.inc"
}

#define FIELD(key, type, initial, ...)                                                             \
    read.Plain(u"" #key, &MusicOptions::key##_, Later<type>(__VA_ARGS__));
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    read.PerPart(u"" #key, &MusicOptions::key##_, store, Later<PartMap<type>>(__VA_ARGS__));
#define FORM(name) Read##name(stream, target);
#define LATER_RULES
void MusicOptions::ReadLaterRules(ScoreInStream& stream, OptionReader<MusicOptions>& read,
                                  MusicOptions* target) {
#include "score/options/engraving_rules.inc"
}

void MusicOptions::Read(ScoreInStream& stream, const ImportTarget<MusicOptions>& target) {
    OptionReader<MusicOptions> read(stream, *this, target);
    ReadFirstRules(stream, read, target.options);
    // Bar rests are imported for one part only, unlike the flags packed with them, which
    // ReadShowBarRestsPlus copies to the target as a whole.
    if (target.options)
        ImportPartValue(target.options->ShowBarRests_, ShowBarRests_.Default(), target.part, Set);
    stream.SizedSection([&] { ReadLaterRules(stream, read, target.options); });
    UpdateOldValues(stream);
    // Mending has to come before the rest: the scale tables are computed from the percentages, and
    // the page conversion below divides by the stave height.
    for (MusicOptions* const options : {this, target.options}) {
        if (!options) continue;
        options->MendRules();
        options->RebuildAllScaleTables();
    }
    // Parts keep their millimetres beside a full score of another stave size.
    if (MusicOptions* const options = target.options)
        options->SetPageGeometry(options->GetPageGeometry(kFullScore),
                                 options->GetMarginType(kFullScore), EditContext());
}

void MusicOptions::Serialize(ScoreOutStream& stream) const {
// Writing goes through the same list as reading, so both sides keep the same order of rules.
#define FIELD(key, type, initial, ...)                                                             \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define FORM(name) Write##name(stream);
#define FIRST_RULES
#include "score/options/engraving_rules.inc"

    // The counterpart of the sized section in Read; a rule moved across this border changes the
    // file format.
    stream.SizedSection([&] {
#define FIELD(key, type, initial, ...)                                                             \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    WriteOption(stream, u"" #key, key##_ __VA_OPT__(, ) __VA_ARGS__);
#define FORM(name) Write##name(stream);
#define LATER_RULES
#include "score/options/engraving_rules.inc"
    });
}

// Rules that were stored otherwise in some versions.

void MusicOptions::ReadArticulationCentredOnStem(ScoreInStream& stream, MusicOptions*) {
    bool centred = false;
    stream.Bool(u"ArticulationCentredOnStem", centred);
    // The flag is read in any version, but it counts only before 4.1, where true becomes 0 and
    // false becomes 1. Later versions start from 2.
    ArticulationXPos_ = 2;
    if (!stream.IsFrom(4, 1)) ArticulationXPos_ = centred ? 0 : 1;
}

void MusicOptions::WriteArticulationCentredOnStem(ScoreOutStream& stream) const {
    // Only position 0 counts as centred; 1 and 2 are both written as false.
    stream.Bool(u"ArticulationCentredOnStem", ArticulationXPos_ == 0);
}

void MusicOptions::ReadOldTieGaps(ScoreInStream& stream, MusicOptions*) {
    if (stream.IsFrom(15, 5)) return;
    int16_t betweenTies = TieAboveFirstGap_;
    int16_t fromNote = TieAboveVertGap_;
    stream.Int16(u"TieTieGap", betweenTies);
    stream.Int16(u"NoteTieVGap", fromNote);
    // Before 15.5 there was one gap between ties and one from the note, so each is spread over the
    // fields that have since taken its place, above and below.
    TieAboveFirstGap_ = TieAboveSecondGap_ = TieBelowFirstGap_ = TieBelowSecondGap_ = betweenTies;
    TieAboveVertGap_ = TieBelowVertGap_ = fromNote;
}

void MusicOptions::WriteOldTieGaps(ScoreOutStream& stream) const {
    if (stream.IsFrom(15, 5)) return;
    // The older form has room for one value each, so the gaps above stand for those below as well.
    stream.Int16(u"TieTieGap", TieAboveFirstGap_);
    stream.Int16(u"NoteTieVGap", TieAboveVertGap_);
}

void MusicOptions::ReadOldTimeSignatureTextStyle(ScoreInStream& stream, MusicOptions*) {
    if (stream.IsFrom(16, 0)) return;
    PartMap<uint8_t> numbers;
    stream.PerPart(u"TimeSignatureTextStyle", numbers);
    // Old files give a text style as a number. The score's own list is asked first, and the fixed
    // legacy numbers serve where it has no such style.
    const auto find = [&](uint8_t number) {
        const StyleId id = stream.GetNumberedStyle(ScoreList::TextStyles, number);
        return id.IsSet() ? id : TextLegacyId(number);
    };
    // The full score's style becomes the default of a new map, then the parts with a number of
    // their own are converted one by one.
    TimeSignatureTextStyle_ = PartMap<StyleId>(find(numbers.Default()));
    for (const auto& [part, number] : numbers.Overrides())
        TimeSignatureTextStyle_.Override(part) = find(number);
}

void MusicOptions::WriteOldTimeSignatureTextStyle(ScoreOutStream& stream) const {
    if (stream.IsFrom(16, 0)) return;
    // The reverse of the lookup when reading: the place in the score's list if the style is there,
    // otherwise its legacy index.
    const auto find = [&](const StyleId& id) {
        const int32_t place = stream.FindStylePlace(ScoreList::TextStyles, id);
        return static_cast<uint8_t>(place >= 0 ? place : TextLegacyIndex(id, true));
    };
    PartMap<uint8_t> numbers(find(TimeSignatureTextStyle_.Default()));
    for (const auto& [part, id] : TimeSignatureTextStyle_.Overrides())
        numbers.Override(part) = find(id);
    stream.PerPart(u"TimeSignatureTextStyle", numbers);
}

void MusicOptions::ReadOldMultiRestStyle(ScoreInStream& stream, MusicOptions*) {
    if (stream.IsFrom(20, 0)) return;
    int32_t style = 0;
    stream.Int32(u"MultiRestStyle", style);
    // One style used to hold for the full score and its parts, so the new map has no overrides.
    MultiRestStyle_ = PartMap<int32_t>(style);
}

void MusicOptions::WriteOldMultiRestStyle(ScoreOutStream& stream) const {
    // Only the style of the full score can be written here; those of parts have no place in the
    // old form.
    if (!stream.IsFrom(20, 0)) stream.Int32(u"MultiRestStyle", MultiRestStyle_.Default());
}

void MusicOptions::ReadExtractOptions(ScoreInStream& stream, MusicOptions* target) {
    stream.Record(u"ExtractOptions", extractOptions_);
    if (target) target->extractOptions_ = extractOptions_;
}

void MusicOptions::WriteExtractOptions(ScoreOutStream& stream) const {
    stream.Record(u"ExtractOptions", extractOptions_);
}

void MusicOptions::ReadShowBarRestsPlus(ScoreInStream& stream, MusicOptions* target) {
    constexpr uint8_t barRests = 1;
    // Tree node mode starts from the current settings. Otherwise the start is 1, bar rests on and
    // the three flags off, and this stands for files before 0.3, where nothing is read.
    uint8_t packed = stream.IsTreeNodeMode() ? GetShowBarRestsPlus() : barRests;
    if (stream.IsFrom(0, 3)) stream.UInt8(u"ShowBarRestsPlus", packed);
    // A packed value of 5, for example, turns on bar rests and tieWideSyllables_ and turns off the
    // other two.
    ShowBarRests_ = PartMap<bool>(packed & barRests);
    centreWideSyllables_ = packed & 2;
    tieWideSyllables_ = packed & 4;
    stemsPageFlag_ = packed & 8;
    if (!target) return;
    target->centreWideSyllables_ = centreWideSyllables_;
    target->tieWideSyllables_ = tieWideSyllables_;
    target->stemsPageFlag_ = stemsPageFlag_;
}

void MusicOptions::WriteShowBarRestsPlus(ScoreOutStream& stream) const {
    // Bit 0 depends on the part that the stream is writing at the moment; the other bits are the
    // same for all parts.
    stream.UInt8(u"ShowBarRestsPlus", GetShowBarRestsPlus(stream.GetCurrentPartId()));
}

void MusicOptions::ReadIsAPart(ScoreInStream& stream, MusicOptions*) {
    bool isAPart = false;
    if (stream.IsFrom(2, 10)) stream.Bool(u"IsAPart", isAPart);
    // This isn't kept as a rule but handed to the stream. False leaves the stream's own state
    // alone.
    if (isAPart) stream.SetIsAPart(true);
}

void MusicOptions::WriteIsAPart(ScoreOutStream& stream) const {
    // Written only because the reader expects a value from 2.10 on.
    if (stream.IsFrom(2, 10)) stream.Bool(u"IsAPart", false);
}

void MusicOptions::ReadTimeCodeFrameRate(ScoreInStream& stream, MusicOptions* target) {
    // Files before 2.11 hold no rate and end up with 0.
    TimeCodeFrameRate_ = 0;
    if (stream.IsFrom(2, 11)) stream.Int32(u"TimeCodeFrameRate", TimeCodeFrameRate_);
    if (target) target->TimeCodeFrameRate_ = TimeCodeFrameRate_;
}

// Older versions know no rates above 4.
void MusicOptions::WriteTimeCodeFrameRate(ScoreOutStream& stream) const {
    // Rate 5 goes out as 4 and 6 as 0, while others stay as they are. The exact rate follows under
    // NewTimeCodeFrameRate from 27.24 on.
    const int32_t known = TimeCodeFrameRate_ == 5   ? 4
                          : TimeCodeFrameRate_ == 6 ? 0
                                                    : TimeCodeFrameRate_;
    if (stream.IsFrom(2, 11)) stream.Int32(u"TimeCodeFrameRate", known);
}

void MusicOptions::ReadNewTimeCodeFrameRate(ScoreInStream& stream, MusicOptions* target) {
    // Replaces the approximate rate, so it must run after ReadTimeCodeFrameRate, which would reset
    // the value to 0. Before 27.24 the earlier rate stands.
    if (stream.IsFrom(27, 24)) stream.Int32(u"NewTimeCodeFrameRate", TimeCodeFrameRate_);
    if (target) target->TimeCodeFrameRate_ = TimeCodeFrameRate_;
}

void MusicOptions::WriteNewTimeCodeFrameRate(ScoreOutStream& stream) const {
    if (stream.IsFrom(27, 24)) stream.Int32(u"NewTimeCodeFrameRate", TimeCodeFrameRate_);
}

void MusicOptions::ReadEditableOptionsList(ScoreInStream& stream, MusicOptions* target) {
    constexpr WChar key[] = u"EditableOptionsList";
    // Returning before the list is cleared keeps the present positions when the stream has none to
    // offer.
    if (!stream.IsFrom(6, 4) || (stream.IsTreeNodeMode() && !stream.HasKey(key))) return;
    defaultPositions_.clear();
    stream.List(key, [&](int32_t) { defaultPositions_.emplace_back().Read(stream); });
    // A file brings as many entries as it was written with, while positions are looked up for any
    // type code.
    FillDefaultPositions();
    if (!target) return;
    // Entries correspond by index, so only those that both lists have can be matched.
    const size_t count = std::min(defaultPositions_.size(), target->defaultPositions_.size());
    for (size_t i = 0; i < count; ++i)
        defaultPositions_[i].KeepEarlierPlacesOf(target->defaultPositions_[i]);
    target->defaultPositions_ = defaultPositions_;
}

void MusicOptions::WriteEditableOptionsList(ScoreOutStream& stream) const {
    if (!stream.IsFrom(6, 4)) return;
    stream.List(u"EditableOptionsList", defaultPositions_,
                [&](const EditableTypeOptions& position) { position.Write(stream); });
}

void MusicOptions::ReadTiesBetweenNotes(ScoreInStream& stream, MusicOptions*) {
    // The key held a flag from 7.11 and a number from 15.5, and it is no longer read from 19.2 on.
    if (!stream.IsFrom(7, 11) || stream.IsFrom(19, 2)) return;
    if (!stream.IsFrom(15, 5)) {
        bool between = !TiesHeadsideOffsetOnSingleNotes_;
        stream.Bool(u"TiesBetweenNotes", between);
        // The flag has the opposite sense of the two fields and sets both alike.
        TiesHeadsideOffsetOnSingleNotes_ = TiesHeadsideOffsetOnChords_ = !between;
        return;
    }
    constexpr int32_t unknown = -1;
    int32_t offsets = unknown;
    stream.Int32(u"TiesBetweenNotes", offsets);
    // Numbers outside 0 to 2, including the -1 it starts with, leave both fields as they were.
    if (offsets < 0 || offsets > 2) return;
    // 0 means no offset, 1 means single notes only and 2 means chords as well.
    TiesHeadsideOffsetOnSingleNotes_ = offsets >= 1;
    TiesHeadsideOffsetOnChords_ = offsets == 2;
}

void MusicOptions::WriteTiesBetweenNotes(ScoreOutStream& stream) const {
    if (stream.IsFrom(7, 11) && !stream.IsFrom(15, 5))
        stream.Bool(u"TiesBetweenNotes", !TiesHeadsideOffsetOnSingleNotes_);
}

void MusicOptions::ReadTieVersion(ScoreInStream& stream, MusicOptions* target) {
    // Without tree node mode the old value is forgotten, so a file before 7.12 gets 0.
    TieVersion_ = stream.IsTreeNodeMode() && stream.IsFrom(7, 12) ? TieVersion_ : 0;
    if (stream.IsFrom(7, 12)) stream.UInt8(u"TieVersion", TieVersion_);
    if (target) target->TieVersion_ = TieVersion_;
}

void MusicOptions::WriteTieVersion(ScoreOutStream& stream) const {
    // Before 15.5 nothing above 1 is written, so 3 goes out as 1. 255 is the largest uint8_t and
    // therefore sets no limit.
    const uint8_t newest = stream.IsFrom(15, 5) ? 255 : 1;
    if (stream.IsFrom(7, 12)) stream.UInt8(u"TieVersion", std::min(TieVersion_, newest));
}

void MusicOptions::ReadFingeringsFontSize(ScoreInStream& stream, MusicOptions*) {
    // The size for files outside the range from 10.27 up to 23.0, which don't carry it.
    FingeringsFontSize_ = 52;
    if (stream.IsFrom(10, 27) && !stream.IsFrom(23, 0))
        stream.Int16(u"FingeringsFontSize", FingeringsFontSize_);
}

void MusicOptions::WriteFingeringsFontSize(ScoreOutStream& stream) const {
    if (stream.IsFrom(10, 27) && !stream.IsFrom(23, 0))
        stream.Int16(u"FingeringsFontSize", FingeringsFontSize_);
}

void MusicOptions::SetOlderSlurDefaults() {
    // These replace whatever was read, so they apply only to files before 1.11.
    SlurDxFromNoteCenter_ = 5;
    SlurDxFromStem_ = 16;
    SlurDyOutsideTie_ = 13;
    SlurDyOutsideQuaverStem_ = 16;
    SlurDyOutsideCrotchetStem_ = -32;
    SlurDyOutsideArticulation_ = 11;
    ArticulationDyOutsideSlur_ = 29;
    SlurDyMinFromStaveLine_ = 7;
    SlurDyOutsideHead_ = 29;
    MaxSlurGradient_ = 1.1f;
}

// Brings values of older versions up to date.
void MusicOptions::UpdateOldValues(ScoreInStream& stream) {
    // The steps are independent, and a very old file goes through several. A file of 27.10 with
    // the new beam rule keeps its MinStemLength_ but gets an AngledBeamThreshold_ of 3.
    if (!stream.IsFrom(1, 11)) SetOlderSlurDefaults();
    if (!stream.IsFrom(1, 14)) FrameDy_ = NameYOffset_ = 64;
    if (!stream.IsFrom(27, 2)) BeamedQuaverStemLength_ = BeamedSemiquaverStemLength_ = 104;
    if (NewBeamPositionRule_) {
        if (!stream.IsFrom(27, 9)) MinStemLength_ = 88;
        if (!stream.IsFrom(27, 11)) AngledBeamThreshold_ = 3;
    }

    // Parts used to follow the full score in these rules, whatever it came to hold.
    if (stream.IsFrom(27, 18)) return;
    // The entries of TransposingScore_ serve as the list of parts. Each of these parts gets an
    // entry in the PartOnly rules, so that later changes to the full score no longer reach it
    // there.
    for (const auto& entry : TransposingScore_.Overrides()) {
#define PART_FIELD(key, type, initial, store, ...)                                                 \
    if (store == PartOnly) key##_.Override(entry.part);
#include "score/options/engraving_rules.inc"
    }
}

// Values that lengths are divided by, and codes that nothing knows.
void MusicOptions::MendRules() {
    // Texts show what parts are called, which nobody switches off here.
    ShowPartNameOnFirstPage_ = ShowPartNameOnSubsequentPages_ = PartMap<bool>(true);
    // Comparisons with infinity can succeed, so being above zero isn't enough.
    const auto isHeight = [](float mm) { return std::isfinite(mm) && mm > 0; };
    MendValues(StaveHeightmm_, isHeight, 7.0f);
    // A scale of 0 becomes 1 percent, not full size. On its own that gives a factor of 82 instead
    // of 0.
    for (PartMap<uint8_t>* scale : {&SmallStaveScale_, &CueNoteScale_, &GraceNoteScale_})
        MendValues(
            *scale, [](uint8_t percent) { return percent > 0; }, uint8_t{1});
    // Styles of 2 and above fall back to 0.
    MendValues(
        MultiRestBarNumberStyle_, [](int32_t style) { return style <= 1; }, 0);
}
