#pragma once

#include "score/housestyle/music_style.h"
#include "score/housestyle/symbol.h"

#include <array>

// Where stems and heads of one kind of notehead sit, in 1/32 spaces.
struct NoteheadOptions {
    int16_t StemUp_Stem_Offset = 0;
    int16_t StemUp_Notehead_RightOffset = 0;
    int16_t StemUp_Notehead_UpOffset = 0;
    int16_t StemDown_Stem_Offset = 0;
    int16_t StemDown_Notehead_LeftOffset = 0;
    int16_t StemDown_Notehead_DownOffset = 0;

    bool operator==(const NoteheadOptions&) const = default;
};

// A kind of notehead, and how notes with it behave. Notes choose their style by its position in the
// score's list, so the order of the list is a part of the score.
class NoteStyle : public MusicStyle {
public:
    enum Slot { Black, Minim, Semibreve, Breve, SlotCount };

    int16_t StemShortening = 5;
    bool Playable = true;
    bool Transposable = true;
    bool HasAccidentals = true;
    bool HasStem = true;
    bool HasLegerLines = true;

    NoteStyle() = default;
    explicit NoteStyle(const String& name) : MusicStyle(name) {}
    int TypeId() const override { return TypeCode::NoteStyle; }

    Symbol* GetNotehead(int slot) const { return heads_[slot]; }
    void SetNotehead(int slot, Symbol* symbol) { heads_[slot] = symbol; }
    const NoteheadOptions& GetNoteheadOptions(int slot) const {
        return options_[slot < SlotCount ? slot : SlotCount - 1];
    }
    void SetNoteheadOptions(int slot, const NoteheadOptions& options) { options_[slot] = options; }
    // Gives every kind of head the ordinary places, with stems as short as StemShortening says.
    void ShortenStems();
    void RemapStyles(const StyleMapper& mapper) override;
    // A style that only an undo record keeps is no user of its symbols.
    void CountSymbolUses(bool on);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Offsets(Stream& stream, Self& self);

    std::array<StyleRef<Symbol>, SlotCount> heads_;
    std::array<NoteheadOptions, SlotCount> options_;
};
