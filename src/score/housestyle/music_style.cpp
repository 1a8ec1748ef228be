#include "score/housestyle/music_style.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void MusicStyle::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Name", name_);
    stream.SizedSection([] {});
}

void MusicStyle::Read(ScoreInStream& stream) {
    stream.Text(u"Name", name_);
    stream.SizedSection([] {});
}
