/*
 * Sorts texts and lines into kinds of signs, and kinds into the rows they share, and decides which
 * items go to the lower side. The kind comes from the style: for a text from its identifier and
 * then its flags, for a line from the category of its style. The questions about the lower side go
 * by the notes around the item instead.
 */
#include "score/engraving/sign_kind.h"

#include "score/bars/bar.h"
#include "score/engraving/chord_surroundings.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"

#include <algorithm>

SignRow GetSignRow(SignKind kind) {
    switch (kind) {
    case SignKind::Dynamics:
    case SignKind::Pedal:
    case SignKind::Ending:
    case SignKind::Tempo:
        return SignRow::Neighbours;
    case SignKind::Fingering:
    case SignKind::Lyrics:
    case SignKind::Figures:
    case SignKind::Numerals:
    case SignKind::Verses:
    case SignKind::Chords:
    case SignKind::Diagrams:
        return SignRow::All;
    // A kind that is added later gets no row until it is listed above.
    default:
        return SignRow::None;
    }
}

SignKind GetSignKind(const TextStyle& style) {
    struct Row {
        const StyleId& id;
        SignKind kind;
    };
    // Built at the first call and kept. The rows hold references, so the identifiers have to exist
    // by then and live as long as the table.
    static const Row rows[] = {
        {StyleIds::TextStaffExpression, SignKind::Dynamics},
        {StyleIds::TextStaffSpaceFingering, SignKind::Fingering},
        {StyleIds::TextStaffSpacePercussionStickings, SignKind::Fingering},
        {StyleIds::TextStaffSpaceFiguredbass, SignKind::Figures},
        {StyleIds::TextStaffSpaceRomannumerals, SignKind::Numerals},
        {StyleIds::TextStaffSpaceNashvillechords, SignKind::Chords},
        {StyleIds::TextStaffLyricsBlock, SignKind::Verses},
        {StyleIds::TextSystemBarnumber, SignKind::BarNumber},
        {StyleIds::TextSystemRepeat, SignKind::Repeat},
        {StyleIds::TextSystemRehearsalmarks, SignKind::RehearsalMark},
    };
    // Identifiers go before flags, so a listed style keeps its kind whatever flags it has. Among
    // the flags the order decides too: a style with those of both lyrics and chord symbols counts
    // as lyrics.
    for (const Row& row : rows)
        if (row.id == style.GetId()) return row.kind;
    if (style.HasFlag(TextStyle::TimeSignatureText)) return SignKind::Fixed;
    if (style.HasFlag(TextStyle::Lyrics)) return SignKind::Lyrics;
    if (style.HasFlag(TextStyle::ChordSymbols)) return SignKind::Chords;
    // What is left is told apart only by whether it belongs to a stave or to the system.
    return style.IsStaffText() ? SignKind::Words : SignKind::Tempo;
}

std::optional<SignKind> GetSignKind(const Line& line) {
    if (line.TypeId() == TypeCode::LyricItem) return SignKind::Lyrics; // whatever its line is like
    const LineStyle* const style = line.GetLineStyle();
    // Vertical and magnetic lines have no kind, nor have lines without a style, so callers must be
    // ready for an empty result. Lyric lines are dealt with before this, as they need no style.
    if (!style || style->Vertical || line.IsMagnetic()) return std::nullopt;
    switch (style->Category) {
    case LineCategory::Crescendo:
    case LineCategory::Diminuendo:
        return SignKind::Dynamics;
    case LineCategory::Lyric:
        return SignKind::Lyrics;
    case LineCategory::Octava:
        return SignKind::OctaveLine;
    case LineCategory::Pedal:
        return SignKind::Pedal;
    case LineCategory::Trill:
        return SignKind::Trill;
    case LineCategory::Plain:
        return SignKind::Words;
    case LineCategory::RepeatTimeLine:
        return SignKind::Ending;
    // These get the same kind as system texts without a kind of their own.
    case LineCategory::Ritard:
    case LineCategory::SystemPlain:
        return SignKind::Tempo;
    default:
        return std::nullopt;
    }
}

bool BelongsBelow(const Item& item) {
    // An item that shares one of the upper voices never goes below, and neither does one outside a
    // bar.
    if (!item.GetBar() || item.SharesVoice(kUpperVoices)) return false;
    // Asked with a default selection rather than that of a view, so the answer doesn't change from
    // part to part.
    return std::ranges::any_of(
        FindStandingIn(*item.GetBar(), PartSelection()), [&](const NoteRest* other) {
            return other->HasNotes() && other->SharesVoice(kUpperVoices) && !other->IsGraceNote() &&
                   other->Position() <= item.Position() &&
                   other->GetBar()->GetNoteRestEnd(*other) > item.Position();
        });
}

bool BelongsToLowerHand(const Item& item, const PartSelection& part) {
    const Bar* const bar = item.GetBar();
    // The chord has to start exactly where the item stands and be of its voices. Between notes, or
    // at a rest, the answer is false. Otherwise the chord's surroundings decide, by whether they
    // force its free side down.
    const NoteRest* const chord =
        bar ? bar->FindNoteRestAt(item.Position(), item.Voices()) : nullptr;
    return chord && chord->HasNotes() &&
           SurroundingsFinder(part).Find(*chord, *bar).free == StemDirection::kForcedDown;
}
