/*
 * Turns staves into their places in the score and back. The length of the list goes ahead of its
 * entries, so places are gathered first and staves without one don't count.
 */
#include "score/instruments/stave_list_stream.h"

#include "core/text/text.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void WriteStaveList(ScoreOutStream& stream, const WChar* key, const std::vector<Stave*>& staves) {
    std::vector<int32_t> positions;
    for (const Stave* stave : staves) {
        const int32_t position = stream.FindPosition(ScoreList::Staves, stave);
        if (position >= 0) positions.push_back(position);
    }
    stream.BeginList(key, positions.size());
    for (size_t i = 0; i < positions.size(); ++i)
        stream.Int32((u"StaveIndex" + String(static_cast<int>(i))).Chars(), positions[i]);
    stream.EndList();
}

std::vector<Stave*> ReadStaveList(ScoreInStream& stream, const WChar* key) {
    Music& music = *stream.GetMusic();
    std::vector<Stave*> staves;
    stream.List(key, [&](int32_t) {
        const int32_t position = stream.ReadInt32(-1);
        // The music must have its staves before this runs: places past their number are dropped,
        // and the list gets shorter.
        if (position >= 0 && position < music.GetNumStaves())
            staves.push_back(&music.GetStaveAt(position));
    });
    return staves;
}
