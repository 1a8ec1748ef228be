#pragma once

#include "score/housestyle/pen_style.h"
#include "score/housestyle/symbol_def.h"
#include "score/options/editable_type_options.h"
#include "score/text/styled_string.h"

class Line;
class MusicPainter;
struct PagePoint;

// What kind of line a style is for. The order and the names stand in score files.
enum class LineCategory : uint8_t {
    Octava,
    Arpeggio,
    Crescendo,
    Diminuendo,
    Lyric,
    Pedal,
    Slur,
    Trill,
    Tuplet,
    Plain,
    SystemPlain,
    RepeatTimeLine,
    Glissando,
    Box,
    Beam,
    Ritard,
    Count
};
const WChar* LineCategoryName(LineCategory category);
LineCategory LineCategoryFromName(const String& name); // Plain for an unknown name

// How the stroke of a line is drawn.
enum class LineType : uint8_t {
    None,
    Solid,
    Dotted,
    Dashed,
    Trill, // these are rows of a symbol
    Arpeggio,
    Vibrato,
    WideVibrato,
};

enum class ArpeggioLineType : uint8_t { Up, Down, Plain };

// How the lines of a score look: slurs, hairpins, octave lines, trills, endings, brackets and all
// others. Lengths are in 1/32 spaces, y grows upwards.
class LineStyle : public StyleWithId {
public:
    LineCategory Category = LineCategory::Plain;
    EditableTypeOptions TypeOptions; // where new lines stand
    int16_t DefaultRhsDx = 0;
    LineType Type = LineType::None;
    PenStyle Pen{StyleId(), String(), 1};
    int16_t DashLength = 0;
    int16_t GapLength = 0;
    bool Vertical = false;
    bool Horizontal = false;

    // What stands at the ends. A notch takes the place of an arrow head.
    uint8_t ArrowType = 0;
    int16_t StartCapNotchDy = 0;
    SymbolDef StartSymbol;
    bool LineXAfterSymbol = false;
    SymbolDef MidSymbol; // at the start of each continuation on a later system
    uint8_t EndCapArrowType = 0;
    int16_t EndCapNotchDy = 0;
    SymbolDef EndSymbol;

    // A text in place of the start and continuation symbols; or along the line.
    bool CaptionEnabled = false;
    bool CaptionAlignment = false; // true: at the start, false: along the line
    bool CaptionOn2ndSystem = true;
    int16_t CaptionDx = 0;
    int16_t CaptionDy = 0;

    int16_t SlurMidPointDy = 0;
    uint8_t RepeatTimeLineType = 0;
    int8_t OctavaLineDeltaQuarterTones = 0;
    ArpeggioLineType ArpeggioType = ArpeggioLineType::Plain;
    bool IsRitard = true; // false: it speeds up
    int16_t MinimumLength = 0;

    LineStyle() = default;
    LineStyle(const StyleId& id, const String& name) : StyleWithId(id, name) {}
    int TypeId() const override { return TypeCode::LineStyle; }

    const StyledString& GetCaption() const { return caption_; }
    // A text without anything to see switches the caption off.
    void SetCaption(const StyledString& caption);

    // Draws the piece of a line that stands on one system, between two points in the painter's
    // coordinates. Only the pieces with the line's start and its end have their decorations. The
    // style may lengthen the piece: `to` answers where it ends.
    struct Piece {
        bool hasStart = true;
        bool hasEnd = true;
        const Line* line = nullptr; // gets its handles; none for samples
        uint8_t subPart = 0;        // of the line, for clicks on the piece
    };
    void Draw(PagePoint from, PagePoint& to, MusicPainter& painter, const Piece& piece) const;
    // For lines that put several strokes between their ends, as hairpins do: everything but the
    // stroke, and one stroke.
    void DrawEnds(PagePoint& from, PagePoint& to, MusicPainter& painter, const Piece& piece) const;
    void DrawStroke(PagePoint from, PagePoint to, MusicPainter& painter, const Piece& piece) const;

    bool IsStaffLine() const;
    int Likeness(const LineStyle& other) const; // 0 to 3

    const EditableTypeOptions& DefaultPosition(const MusicOptions&) const override {
        return TypeOptions;
    }
    String IdPrefix() const override;
    void RemapStyles(const StyleMapper& mapper) override;
    // A style that only an undo record keeps is no user of its symbols and text style.
    void CountStyleUses(bool on);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    struct Drawing;

    StyledString caption_;
};
