#pragma once

#include "score/housestyle/style_id.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

// The stored form of an identifier is its text.
inline void WriteValue(ScoreOutStream& stream, const StyleId& id) {
    stream.WriteString(id.Text());
}
inline void ReadValue(ScoreInStream& stream, StyleId& id) {
    id = stream.FindStyleId(StyleId(stream.ReadString()));
}
