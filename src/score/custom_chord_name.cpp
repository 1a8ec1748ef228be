/*
 * Saves a chord type with its name and reads them back; both methods have to use the same keys in
 * the same order.
 */
#include "score/custom_chord_name.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void CustomChordName::Serialize(ScoreOutStream& stream) const {
    stream.UInt32(u"Type", Type);
    stream.Text(u"Name", Name);
}

void CustomChordName::Read(ScoreInStream& stream) {
    stream.UInt32(u"Type", Type);
    stream.Text(u"Name", Name);
}
