#pragma once

#include "score/housestyle/style_id_stream.h"
#include "score/housestyle/swing_pattern.h"

// Which feel is played. Older files have the number of a preset, under a name of its own.
inline void SwingId(ScoreOutStream& stream, const WChar* key, const WChar* oldKey,
                    const StyleId& id) {
    if (stream.HasStyleIds()) return stream.Value(key, id);
    stream.Int16(oldKey, static_cast<int16_t>(GetSwingPresetIndex(id)));
}
inline void SwingId(ScoreInStream& stream, const WChar* key, const WChar* oldKey, StyleId& id) {
    if (stream.HasStyleIds()) return stream.Value(key, id);
    int16_t preset = 0;
    stream.Int16(oldKey, preset);
    id = GetSwingPresetId(stream.IsFrom(7, 0) ? preset : SwingPresetFromLegacyAmount(preset));
}
