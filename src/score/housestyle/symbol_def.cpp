/*
 * Stores a reference to a symbol with an offset; the streams turn the reference into its stored
 * form and back, in the same field order.
 */
#include "score/housestyle/symbol_def.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void SymbolDef::Serialize(ScoreOutStream& stream) const {
    stream.WriteSymbolRef(u"Symbol", symbol);
    stream.Int16(u"Dx", Dx);
    stream.Int16(u"Dy", Dy);
    stream.SizedSection([] {});
}

void SymbolDef::Read(ScoreInStream& stream) {
    symbol = stream.ReadSymbolRef(u"Symbol");
    stream.Int16(u"Dx", Dx);
    stream.Int16(u"Dy", Dy);
    stream.SizedSection([] {});
}
