/*
 * Keeps the noteheads of a style and the places of stems and heads, and stores them with the
 * score. Each of the four slots has a symbol and a set of offsets. Reading first derives the
 * offsets from the common stem shortening and then replaces them with the stored ones where the
 * score has them, so the shortening has to be read before the offsets.
 */
#include "score/housestyle/note_style.h"

#include "score/housestyle/style_id.h"
#include "score/housestyle/symbol_list.h"
#include "score/items/style_mapper.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

// In the order of NoteStyle::Slot, whose value picks the key.
constexpr const WChar* kHeadKeys[] = {u"NoteHead0", u"NoteHead1", u"NoteHead2", u"NoteHead3"};

} // namespace

void NoteStyle::RemapStyles(const StyleMapper& mapper) {
    for (StyleRef<Symbol>& head : heads_)
        head = mapper.MapSymbol(head);
}

void NoteStyle::CountSymbolUses(bool on) {
    for (StyleRef<Symbol>& head : heads_)
        head.SetCounted(on);
}

// Replaces the offsets of all slots. With a StemShortening of 5 both stem offsets become 5 and the
// four notehead offsets 0, so anything set by SetNoteheadOptions is lost.
void NoteStyle::ShortenStems() {
    NoteheadOptions options;
    options.StemUp_Stem_Offset = options.StemDown_Stem_Offset = StemShortening;
    options_.fill(options);
}

template <typename Stream, typename Self>
void NoteStyle::Offsets(Stream& stream, Self& self) {
    stream.Bool(u"Playable", self.Playable);
    stream.Bool(u"Transposable", self.Transposable);
    stream.Bool(u"HasAccidentals", self.HasAccidentals);
    stream.Bool(u"HasStem", self.HasStem);
    stream.Bool(u"HasLegerLines", self.HasLegerLines);

    int slot = 0;
    for (auto& options : self.options_) {
        // The slot's number is a part of the key, as in NoteheadOptions0_StemUp_Stem_Offset, so
        // both the order of the slots and the field names belong to the stored form.
        const String prefix = u"NoteheadOptions" + String(slot++) + u"_";
        const auto offset = [&](const WChar* name, auto& value) {
            stream.Int16((prefix + name).Chars(), value);
        };
        offset(u"StemUp_Stem_Offset", options.StemUp_Stem_Offset);
        offset(u"StemUp_Notehead_RightOffset", options.StemUp_Notehead_RightOffset);
        offset(u"StemUp_Notehead_UpOffset", options.StemUp_Notehead_UpOffset);
        offset(u"StemDown_Stem_Offset", options.StemDown_Stem_Offset);
        offset(u"StemDown_Notehead_LeftOffset", options.StemDown_Notehead_LeftOffset);
        offset(u"StemDown_Notehead_DownOffset", options.StemDown_Notehead_DownOffset);
    }
}

void NoteStyle::Serialize(ScoreOutStream& stream) const {
    MusicStyle::Serialize(stream);
    for (int slot = 0; slot < SlotCount; ++slot)
        stream.WriteSymbolRef(kHeadKeys[slot], heads_[slot]);
    stream.Int16(u"StemShortening", StemShortening);
    stream.SizedSection([&] { Offsets(stream, *this); });
}

void NoteStyle::Read(ScoreInStream& stream) {
    MusicStyle::Read(stream);
    // For a while these styles had identifiers too.
    if (stream.IsFrom(16, 0) && !stream.IsFrom(19, 0)) {
        // Read only to get past them: neither value is kept.
        String id;
        bool compulsory = false;
        stream.Text(u"Id", id);
        stream.Bool(u"Compulsory", compulsory);
        stream.SizedSection([] {});
    }

    for (int slot = 0; slot < SlotCount; ++slot)
        heads_[slot] = stream.ReadSymbolRef(kHeadKeys[slot]);
    stream.Int16(u"StemShortening", StemShortening);
    stream.SizedSection([&] {
        // Scores without stored offsets end up with these, and the five switches keep the values
        // they had.
        ShortenStems();
        if (stream.IsFrom(3, 13)) Offsets(stream, *this);
    });
}
