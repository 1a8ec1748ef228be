/*
 * Stores a heading as its name and the position of its first symbol; Read must take the fields in
 * the order Serialize wrote them.
 */
#include "score/housestyle/symbol_category.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void SymbolCategory::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Name", Name);
    stream.Int32(u"StartIndex", StartIndex);
    stream.SizedSection([] {});
}

void SymbolCategory::Read(ScoreInStream& stream) {
    stream.Text(u"Name", Name);
    stream.Int32(u"StartIndex", StartIndex);
    stream.SizedSection([] {});
}
