#include "score/housestyle/music_style.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void MusicStyle::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Name", name_);
    stream.SizedSection([] {});
}

void MusicStyle::Read(ScoreInStream& stream) {
    stream.Text(u"Name", name_);
    // For a while the name was no record of its own.
    const bool isRecord = !stream.IsFrom(16, 0) || stream.IsFrom(18, 0);
    if (isRecord) stream.SizedSection([] {});
}
