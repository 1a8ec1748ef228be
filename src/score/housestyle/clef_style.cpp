/*
 * Writes a clef style to a score stream, reads it back and remaps its symbol. Both directions go
 * through one list of fields, after the base part and the symbol, so that their order cannot drift
 * apart.
 */
#include "score/housestyle/clef_style.h"

#include "score/housestyle/symbol_list.h"
#include "score/items/style_mapper.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

void ClefStyle::RemapStyles(const StyleMapper& mapper) {
    symbol_ = mapper.MapSymbol(symbol_);
}

template <typename Stream, typename Self>
void ClefStyle::Fields(Stream& stream, Self& self) {
    stream.UInt8(u"Diat", self.Diat);
    stream.Int8(u"CentrePos", self.CentrePos);
    stream.UInt8(u"MaxSharpPos", self.MaxSharpPos);
    stream.UInt8(u"MaxFlatPos", self.MaxFlatPos);
    // The section is empty, yet reading and writing must both pass it here.
    stream.SizedSection([] {});
}

void ClefStyle::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    stream.WriteSymbolRef(u"Symbol", symbol_);
    Fields(stream, *this);
}

void ClefStyle::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    symbol_ = stream.ReadSymbolRef(u"Symbol");
    Fields(stream, *this);
}
