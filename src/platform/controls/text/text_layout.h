#pragma once

#include <vector>

#include "platform/controls/text/styled_text.h"
#include "platform/text_direction.h"
#include "platform/types.h"

namespace platform {

// Sizes of characters, in pixels.
class TextMeasure {
public:
    struct Height {
        int ascent;
        int descent;
    };

    virtual ~TextMeasure() = default;
    // `count` is 2 for a character outside the basic plane.
    virtual int Advance(FormatId format, const char16_t* character, int count) = 0;
    // Of each unit, where characters change with those beside them.
    virtual std::vector<int> AdvancesOf(FormatId format, std::u16string_view text);
    virtual Height HeightOf(FormatId format) = 0;
};

enum class TextAlign : uint8_t { Left, Centre, Right };

// How the lines are to be made.
struct TextFlow {
    int width = 0; // of the area that lines are aligned in
    bool wraps = false;
    TextAlign align = TextAlign::Left;
    std::vector<int> tabStops{}; // pixels from the line's start; the last distance repeats
    int defaultTab = 32;
    FormatId emptyFormat = 0; // gives a line without characters its height
    char16_t mask = 0;        // shown in place of every character
};

struct TextLine {
    int start;
    int end;  // without the line end, or the blanks where the text was wrapped
    int next; // the next line's start
    int x;
    int top;
    int width;
    int ascent = 0;
    int descent = 0;
    bool isRightToLeft = false; // begins on the right
    // From left to right, each of one format or a tab; none where all characters follow each other.
    std::vector<DirectionRun> runs{};
    int Height() const { return ascent + descent; }
};

// Where every character of a text stands, with its line at (0, 0) first. Positions go through the
// text as it is read; the caret stands beside the character before it.
class TextLayout {
public:
    void Build(const StyledText& text, const TextFlow& flow, TextMeasure& measure);

    const std::vector<TextLine>& Lines() const { return lines_; } // never empty
    int Height() const { return lines_.back().top + lines_.back().Height(); }
    int Width() const; // of the widest line

    int LineOf(int position) const;
    int LineAt(int y) const; // the nearest one
    // From left to right, of characters that stand in one run.
    struct Span {
        int left;
        int right;
    };
    Span SpanOf(int line, int start, int end) const;
    int XOf(int position) const { return XIn(LineOf(position), position); }
    int XIn(int line, int position) const;
    // The position between characters of the text that is nearest to x.
    int PositionAt(const std::u16string& text, int line, int x) const;

private:
    // From its line's left end. In a text from right to left a character begins at its right edge.
    struct UnitPlace {
        int begin;
        int end;
    };

    void OrderLine(const StyledText& text, TextLine& line);
    void AddParagraph(const StyledText& text, int start, int end, const TextFlow& flow,
                      TextMeasure& measure);
    void AddLine(const StyledText& text, int start, int end, int next, const TextFlow& flow,
                 TextMeasure& measure);

    std::vector<TextLine> lines_;
    std::vector<UnitPlace> units_;
};

// The next place between characters; never between the halves of a pair or before an accent.
int NextCharacter(const std::u16string& text, int position);
int PreviousCharacter(const std::u16string& text, int position);

} // namespace platform
