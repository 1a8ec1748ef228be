// How staves are stored.
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/stream/part_map_stream.h"

void StaveBase::WriteBars(ScoreOutStream& stream) const {
    stream.Records(u"Bars", bars_);
}

// The score's own bars must be there first, as each bar read is tied to the one with its index. A
// list longer than the score is refused as corrupted.
void StaveBase::ReadBars(ScoreInStream& stream) {
    bars_.clear();
    stream.List(u"Bars", [&](int32_t index) {
        if (index >= music_.GetNumBarEntries()) stream.ThrowCorrupted();
        Bar* const bar = AppendBar(std::make_shared<Bar>(*this, music_.GetScoreBar(index)));
        stream.BeginObject(TypeCode::Bar);
        bar->Read(stream);
        stream.EndObject();
    });
    // Every bar of the score has its share in every stave.
    while (GetNumBarEntries() < music_.GetNumBarEntries()) {
        const int index = GetNumBarEntries();
        Bar* const bar = AppendBar(std::make_shared<Bar>(*this, music_.GetScoreBar(index)));
        // If the list holds 10 bars and the score 12, bars 10 and 11 are added here with a bar
        // rest each. Bar 0 and the system stave get none.
        if (index > 0 && !IsSystemStave())
            bar->AddItem(std::make_shared<BarRest>(music_.GetBarLength(index)));
    }
    // Kept states hold pointers to the bars and items that were just replaced.
    InvalidateStates(0);
}

// Read takes the fields in this same order, down to the empty section at the end, so the two have
// to change together.
void Stave::Serialize(ScoreOutStream& stream) const {
    stream.Record(u"MIDIData", *channel_);
    stream.WriteStyleRef(u"StaveType", staveType_);
    stream.PerPart(u"Small", small_);
    stream.PerPart(u"ShowInFocus", showInFocus_);
    stream.PerPart(u"TopOfSection", topOfSection_);
    WriteBars(stream);
    stream.SizedSection([] {});
}

void Stave::Read(ScoreInStream& stream) {
    stream.Record(u"MIDIData", *channel_);
    SetInitialStaveType(stream.ReadStaveTypeReference(u"StaveType"));
    stream.PerPart(u"Small", small_);
    stream.PerPart(u"ShowInFocus", showInFocus_);
    stream.PerPart(u"TopOfSection", topOfSection_);
    ReadBars(stream);
    stream.SizedSection([] {});
}
