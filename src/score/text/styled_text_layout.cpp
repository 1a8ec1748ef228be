/*
 * Parses a styled text once and turns it into lines of placed runs. The parser's callbacks drive
 * it: Text places a run at the end of the current line, NewLine closes that line and opens the
 * next, and Finished sets the baselines and the extents. Those wait until the end, because the
 * distance between two lines needs the heights of both.
 */
#include "score/text/styled_text_layout.h"

#include "graphics/font_table.h"
#include "graphics/text_order.h"
#include "score/text/chord_letters.h"
#include "score/text/styled_string.h"
#include "score/text/styled_string_parser.h"

#include <algorithm>

// As high as a page; only damaged scores ask for more.
static constexpr int kLargestSize = 8192;

// Each entry of heights_ belongs to the line of the same index in the layout, and the last of both
// is the line being filled. StartLine must therefore add to both.
class StyledTextLayout::Builder : public StyledStringParser {
public:
    Builder(const StyledString& source, const PartSelection& part, StyledTextLayout& layout)
        : StyledStringParser(part, source), layout_(layout) {
        if (const TextStyle* style = source.GetTextStyle()) leading_ = style->GetLeading();
        StartLine();
    }

private:
    struct LineHeight {
        int ascent = 0;
        int descent = 0;
        int gap = 0;
        int hang = 0;
    };

    void StartLine() {
        layout_.lines_.emplace_back();
        heights_.emplace_back();
        isHidden_ = false;
        end_ = 0;
    }

    FontSpec CurrentFont() const {
        const TextLook& look = Look();
        FontSpec font;
        font.faceName = look.font;
        font.size = std::clamp(look.size, 1, kLargestSize);
        font.bold = look.bold;
        font.italic = look.italic;
        font.underline = look.underline;
        return font;
    }

    // The line grows to its largest font. The hang is capped at 90 percent of the size: at size
    // 100, an ascent of 120 gives a hang of 90, an ascent of 80 gives 80.
    void TakeHeight(const GuiFont& font) {
        LineHeight& height = heights_.back();
        height.ascent = std::max(height.ascent, font.GetAscent());
        height.descent = std::max(height.descent, font.GetDescent());
        height.gap = std::max(height.gap, font.GetLineGap());
        constexpr int usualAscent = 90; // percent of the size
        height.hang = std::max(height.hang,
                               std::min(font.GetAscent(), CurrentFont().size * usualAscent / 100));
    }

    bool Text(const String& run) override {
        const FontSpec spec = CurrentFont();
        const GuiFont& font = FontTable::Get().GetShared(spec);
        TakeHeight(font);
        // The tokenizer starts a run at each tilde, so the first character is enough to test. The
        // flag holds until StartLine, which hides later runs of the line too.
        if (run.At(0) == u'~') isHidden_ = true;
        Line& line = layout_.lines_.back();
        // lastCharacter_ outlives its line, so the first run of a line must not look at it.
        const WChar before = line.runs.empty() ? WChar(0) : lastCharacter_;
        constexpr WChar emSpace = 0x2003; // fonts have no width for tabs
        const String words = run.Replace(u'\t', emSpace);
        const String drawn =
            HasChordLetters(spec.faceName) ? DrawnChordLetters(words, before) : words;
        lastCharacter_ = run.At(run.Length() - 1);
        Run placed{.text = drawn, .font = spec, .x = end_, .width = font.GetExtent(drawn).width};
        placed.isHidden = isHidden_;
        font.GetInkExtent(nullptr, drawn, placed.top, placed.bottom);
        line.runs.push_back(placed);
        end_ += placed.width;
        // end_ goes on past hidden runs, while the width stops at the last visible one.
        if (!isHidden_) line.width = end_;
        return false;
    }

    // A line without text is as high as its font.
    void CloseLine() {
        if (layout_.lines_.back().runs.empty())
            TakeHeight(FontTable::Get().GetShared(CurrentFont()));
        OrderLine(layout_.lines_.back());
    }

    // Runs from right to left change places, and those that have both directions are taken apart.
    static void OrderLine(Line& line) {
        // Hiding lasts to the end of the line, so the hidden runs are one block behind the others.
        const auto hidden = std::ranges::find_if(line.runs, &Run::isHidden);
        std::vector<String> texts;
        for (auto run = line.runs.begin(); run != hidden; ++run)
            texts.push_back(run->text);
        std::vector<Run> ordered;
        int end = 0;
        for (const PlacedRunPiece& piece : OrderRuns(texts)) {
            Run run = line.runs[piece.run];
            run.text = piece.text;
            run.x = end;
            run.width = FontTable::Get().GetShared(run.font).GetExtent(run.text).width;
            end += run.width;
            ordered.push_back(run);
        }
        if (ordered.empty()) return;
        line.width = end;
        // hidden points into line.runs, so its runs must be copied before that vector is replaced.
        ordered.insert(ordered.end(), hidden, line.runs.end());
        line.runs = std::move(ordered);
    }
    void NewLine() override {
        CloseLine();
        StartLine();
    }

    // y falls from line to line. With a gap of 4, a descent of 10, a next ascent of 26 and a
    // leading of 150, the next baseline lies 150 * 40 / 100 = 60 lower, at -60.
    void Finished() override {
        CloseLine();
        constexpr int percent = 100;
        int y = 0;
        for (size_t i = 0; i < heights_.size(); ++i) {
            if (i > 0) {
                const LineHeight& before = heights_[i - 1];
                const int distance = before.gap + before.descent + heights_[i].ascent;
                y -= leading_ * distance / percent;
            }
            layout_.lines_[i].y = y;
            layout_.extents_.width = std::max(layout_.extents_.width, layout_.lines_[i].width);
        }
        layout_.extents_.height = heights_.front().ascent;
        layout_.hang_ = heights_.front().hang;
        layout_.extents_.depth = -y + heights_.back().descent + heights_.back().gap;
    }

    StyledTextLayout& layout_;
    std::vector<LineHeight> heights_;
    int leading_ = 100;
    int end_ = 0; // of the last run
    WChar lastCharacter_ = 0;
    bool isHidden_ = false;
};

StyledTextLayout::StyledTextLayout(const StyledString& text, const PartSelection& part) {
    Builder(text, part, *this).Parse();
}
