// How the content of a score is stored.
#include "core/progress_callback.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_parts.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/stream/part_map_stream.h"

#include <numeric>

namespace {

// A part that is saved as a score of its own has its own staves only.
const MusicParts::StaveList& GetWrittenStaves(const Music& music, const ScoreOutStream& stream) {
    // The stave records, the lookup list and the part positions all start from this list, so they
    // agree on which stave is number 0.
    return music.GetParts().GetPartStaves(stream.GetCurrentPartId());
}

// Each part with the positions of its staves among those that are written.
PartMap<std::vector<int32_t>> GetPartStaves(const Music& music, const ScoreOutStream& stream) {
    // The full score's entry simply counts the written staves: four of them give 0, 1, 2, 3.
    std::vector<int32_t> all(GetWrittenStaves(music, stream).size());
    std::iota(all.begin(), all.end(), 0);
    PartMap<std::vector<int32_t>> staves(all);
    for (const auto& [part, list] : music.GetParts().GetStaveLists().Overrides()) {
        if (!music.GetParts().GetPartIds().Contains(part)) continue; // kept for undo alone
        std::vector<int32_t> positions;
        // Positions refer to the list that InstallWritingContext gave the stream, so that must
        // have run before.
        for (const Stave* stave : list)
            positions.push_back(stream.FindPosition(ScoreList::Staves, stave));
        staves.Set(PartSelection(part), std::move(positions));
    }
    return staves;
}

void StorePartStaves(Music& music, const PartMap<std::vector<int32_t>>& staves) {
    for (const auto& [part, positions] : staves.Overrides()) {
        MusicParts::StaveList list;
        // Positions outside the score are dropped and the others keep their order: with three
        // staves, 0, 5, 2 gives the first and the third. A part that loses all of them is still
        // stored, with an empty list.
        for (int32_t position : positions)
            if (position >= 0 && position < music.GetNumStaves())
                list.push_back(&music.GetStaveAt(position));
        music.GetParts().StorePartStaves(part, std::move(list));
    }
}

// Writing and reading share this function, with const extras for writing, so the order of fields
// cannot differ between the two.
template <typename Stream, typename Extras>
void WorksheetFields(Stream& stream, Extras& extras) {
    auto& worksheet = extras.worksheet;
    stream.Text(u"WorksheetExerciseInstructions", worksheet.exerciseInstructions);
    bool hasSourceBox = false; // the summary has it
    // Before 26.2 the layout has the flag at this place. It is written as false, and what is read
    // is dropped.
    if (!stream.IsFrom(26, 2)) stream.Bool(u"WorksheetHasSourceBox", hasSourceBox);
    stream.Int32(u"WorksheetBarsPerQuestion", worksheet.barsPerQuestion);
    // Older files leave the number as it was, which is 0 in new extras.
    if (stream.IsFrom(27, 1))
        stream.Int32(u"WorksheetQuestionsPerSystem", worksheet.questionsPerSystem);
    stream.Bool(u"WorksheetStudentVc1Visible", worksheet.studentVoices[0]);
    stream.Bool(u"WorksheetStudentVc2Visible", worksheet.studentVoices[1]);
    stream.Bool(u"WorksheetStudentVc3Visible", worksheet.studentVoices[2]);
    stream.Bool(u"WorksheetStudentVc4Visible", worksheet.studentVoices[3]);
    stream.Bool(u"WorksheetTeacherVc1Visible", worksheet.teacherVoices[0]);
    stream.Bool(u"WorksheetTeacherVc2Visible", worksheet.teacherVoices[1]);
    stream.Bool(u"WorksheetTeacherVc3Visible", worksheet.teacherVoices[2]);
    stream.Bool(u"WorksheetTeacherVc4Visible", worksheet.teacherVoices[3]);
}

// The score's own font for texts was that of its tempo marks.
String FindBaseTextFont(const StyleTable<TextStyle>& styles) {
    // The tempo style is asked first, then technique. A style that is missing or names no font is
    // passed over, and the fixed name is the last resort.
    for (const StyleId& id : {StyleIds::TextSystemTempo, StyleIds::TextStaffTechnique}) {
        const TextStyle* const style = styles.Find(id);
        if (style && style->GetFontName().IsNotEmpty()) return style->GetFontName();
    }
    return u"Times New Roman";
}

} // namespace

void Music::InstallWritingContext(ScoreOutStream& stream) const {
    // These lists turn pointers into positions. They must have the same content and order as the
    // records that Serialize writes for staves and graphics, so both take them from the same
    // functions.
    stream.SetList(ScoreList::Staves, GetWrittenStaves(*this, stream));
    stream.SetList(ScoreList::Symbols, houseStyle_->Symbols());
    stream.SetList(ScoreList::GraphicData, GetUsedGraphics(extras_->graphics));
    stream.SetEngravingRules(rules_.get());
}

void Music::Serialize(ScoreOutStream& stream) const {
    // Comes before the first record, as the records may already look up positions.
    InstallWritingContext(stream);

    stream.Record(u"Summary", *summary_);
    stream.Records(u"MIDIConnections", playback_->connections);
    houseStyle_->Serialize(stream);
    stream.Record(u"Options", *rules_);
    stream.Record(u"PlayingOptions", playback_->options);
    stream.Records(u"GraphicDataList", GetUsedGraphics(extras_->graphics));
    stream.Records(u"BarSpacings", bars_);
    // Read takes the number of bars from the spacings and ignores this one, but the field keeps
    // its place in the layout.
    stream.Int16(u"NumBars", GetNumBars());
    stream.Record(u"SystemStave", *systemStave_);
    WriteKeywords(stream, u"SystemKeywordList", playback_->systemKeywords);
    WriteKeywords(stream, u"StaveKeywordList", playback_->staveKeywords);
    stream.Records(u"Staves", GetWrittenStaves(*this, stream));
    instruments_->Write(stream);
    stream.Int8(u"ChannelForNextInstrument", 0);
    stream.Text(u"MusicTextFontName", extras_->musicTextFont.name);
    stream.Bool(u"MusicTextFontBold", extras_->musicTextFont.isBold);
    stream.Bool(u"MusicTextFontItalic", extras_->musicTextFont.isItalic);
    stream.SizedSection([&] { WriteLaterSections(stream); });
}

void Music::WriteLaterSections(ScoreOutStream& stream) const {
    stream.Text(u"BaseTextFontName", extras_->baseTextFont.name);
    // The version checks from here on pair with those in ReadLaterSections. A field added or moved
    // on one side needs the same version and place on the other.
    if (stream.IsFrom(10, 15)) stream.Records(u"CustomChordNameList", extras_->chordNames);
    if (stream.IsFrom(10, 23)) stream.Record(u"SamplerCustomSounds", playback_->samplerSounds);
    if (stream.IsFrom(12, 2)) stream.Record(u"SyncOptions", playback_->video);
    if (stream.IsFrom(12, 5)) stream.PerPart(u"PartStaves", GetPartStaves(*this, stream));
    if (stream.IsFrom(13, 4)) WorksheetFields(stream, *extras_);
    if (!stream.IsFrom(15, 3)) return;
    stream.Text(u"PartExtractionFileSpec", extras_->partFileNames);
    // The ids to extract belong to the whole score, so a part saved as a score of its own gets an
    // empty list.
    const bool isPart = stream.GetCurrentPartId() != kFullScore;
    stream.Value(u"PartsToExtract", isPart ? std::vector<int32_t>() : extras_->partsToExtract);
}

void Music::Read(ScoreInStream& stream) {
    stream.SetMusic(this);
    stream.Record(u"Summary", *summary_);
    // A reader that wants the summary alone stops here, and the rest of the score stays as it was.
    if (stream.IsSummaryOnly()) return;

    stream.Records(u"MIDIConnections", playback_->connections);
    houseStyle_->Read(stream);
    stream.Record(u"Options", *rules_);
    // Needs the text styles, so the house style has to be read before the options are checked.
    rules_->ValidateTextStyleIds(houseStyle_->TextStyles());
    stream.Record(u"PlayingOptions", playback_->options);
    if (stream.IsFrom(4, 0)) stream.Records(u"GraphicDataList", extras_->graphics);
    ReadBars(stream);
    ReadKeywords(stream, u"SystemKeywordList", playback_->systemKeywords);
    ReadKeywords(stream, u"StaveKeywordList", playback_->staveKeywords);
    ReadStaves(stream);
    // After a stop the score has just the staves read so far, and nothing of the instruments,
    // fonts and later sections.
    if (stream.IsReadingStopped()) return;

    instruments_->Read(stream);
    int8_t channel = 0; // of no use any more
    stream.Int8(u"ChannelForNextInstrument", channel);
    stream.Text(u"MusicTextFontName", extras_->musicTextFont.name);
    stream.Bool(u"MusicTextFontBold", extras_->musicTextFont.isBold);
    stream.Bool(u"MusicTextFontItalic", extras_->musicTextFont.isItalic);
    stream.SizedSection([&] { ReadLaterSections(stream); });
    // Comes last, when the text styles and the staves are both there.
    TellTextStylesStaveHeights();
}

void Music::ReadBars(ScoreInStream& stream) {
    // Bars and system stave start afresh. Staves do not: ReadStaves adds to what is there, so the
    // score must have none when reading begins.
    bars_.clear();
    systemStave_ = std::make_unique<SystemStave>(*this);
    stream.List(u"BarSpacings", [&](int32_t index) {
        // Asked before the next bar is made: exactly kMostBars bars are accepted, one more is not.
        // A file without bars is refused as well, further down.
        if (GetNumBars() == kMostBars) stream.ThrowCorrupted();
        auto bar = std::make_shared<BarSpacing>(index, 0);
        stream.BeginObject(bar->TypeId());
        bar->Read(stream);
        stream.EndObject();
        bars_.push_back(std::move(bar));
    });
    if (bars_.empty()) stream.ThrowCorrupted();
    RenumberBars(0);
    RecomputeBarStarts();
    int16_t count = 0; // follows from the bars
    stream.Int16(u"NumBars", count);
    // The bars are complete and numbered by now, so the system stave is read into a score that has
    // them.
    stream.Record(u"SystemStave", *systemStave_);
}

void Music::ReadStaves(ScoreInStream& stream) {
    ProgressCallback* const progress = stream.GetProgressCallback();
    const int32_t count = stream.BeginList(u"Staves");
    if (progress) progress->SetRange(0, count);
    for (int32_t index = 0; index < count; ++index) {
        // A refused position means that the user cancelled. The loop ends before the next stave is
        // begun, and the list is still closed below.
        if (progress && !progress->SetPosition(index)) stream.SetStopReading();
        if (stream.IsReadingStopped()) break;
        stream.BeginListItem(index);
        auto stave = std::make_shared<Stave>(*this);
        stream.BeginObject(stave->TypeId());
        stave->Read(stream);
        stream.EndObject();
        stream.EndListItem();
        // The part list keeps a plain pointer while staves_ owns the stave, so this has to come
        // before the move. Both use the same index.
        parts_->InsertScoreStave(*stave, index);
        staves_.push_back(std::move(stave));
    }
    stream.EndList();
}

void Music::ReadLaterSections(ScoreInStream& stream) {
    // Files before 8.34 have no such font, so it is taken from the text styles, which were read
    // earlier.
    if (stream.IsFrom(8, 34))
        stream.Text(u"BaseTextFontName", extras_->baseTextFont.name);
    else
        extras_->baseTextFont.name = FindBaseTextFont(houseStyle_->TextStyles());
    if (stream.IsFrom(10, 15)) stream.Records(u"CustomChordNameList", extras_->chordNames);
    if (stream.IsFrom(10, 23)) stream.Record(u"SamplerCustomSounds", playback_->samplerSounds);
    if (stream.IsFrom(12, 2)) stream.Record(u"SyncOptions", playback_->video);
    if (stream.IsFrom(12, 5)) {
        PartMap<std::vector<int32_t>> partStaves;
        stream.PerPart(u"PartStaves", partStaves);
        // Turns positions into staves, so the staves must have been read. It also enters the part
        // ids that the loop below goes through.
        StorePartStaves(*this, partStaves);
        for (const int32_t part : parts_->GetPartIds())
            rules_->MakeOverridesForPart(part);
    }
    if (stream.IsFrom(13, 4)) WorksheetFields(stream, *extras_);
    if (!stream.IsFrom(15, 3)) return;
    stream.Text(u"PartExtractionFileSpec", extras_->partFileNames);
    stream.Value(u"PartsToExtract", extras_->partsToExtract);
}
