// How a stave is stored.
#include "score/stave.h"

#include "score/bar.h"
#include "score/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/stream/part_map_stream.h"

// Read takes the fields in this same order, so a change here needs its counterpart there.
void Stave::Serialize(ScoreOutStream& stream) const {
    stream.WriteStyleRef(u"StaveType", staveType_);
    stream.PerPart(u"Small", small_);
    stream.PerPart(u"ShowInFocus", showInFocus_);
    stream.Records(u"Bars", Bars());
    stream.SizedSection([] {});
}

void Stave::Read(ScoreInStream& stream) {
    SetInitialStaveType(stream.ReadStaveTypeReference(u"StaveType"));
    stream.PerPart(u"Small", small_);
    stream.PerPart(u"ShowInFocus", showInFocus_);
    Music& music = GetMusic();
    stream.List(u"Bars", [&](int32_t index) {
        // Checked before GetScoreBar is asked, since a stave can't hold more bars than the score
        // has.
        if (index >= music.GetNumBarEntries()) stream.ThrowCorrupted();
        Bar* bar = AppendBar(std::make_shared<Bar>(*this, music.GetScoreBar(index)));
        stream.BeginObject(TypeCode::Bar);
        bar->Read(stream);
        stream.EndObject();
    });
    stream.SizedSection([] {});
    // Every bar of the score has its share in every stave.
    while (GetNumBarEntries() < music.GetNumBarEntries()) {
        const int index = GetNumBarEntries();
        Bar* bar = AppendBar(std::make_shared<Bar>(*this, music.GetScoreBar(index)));
        // Entry 0 has no length, so it gets no rest. If the score has five entries and three were
        // read, entries 3 and 4 are added, each with a rest as long as its bar.
        if (index > 0) bar->AddItem(std::make_shared<BarRest>(music.GetBarLength(index)));
    }
}
