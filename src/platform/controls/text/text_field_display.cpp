// Where a TextField's text stands in its window, scrolling, the caret and painting.

#include "platform/controls/text/text_field.h"

#include <algorithm>
#include <initializer_list>

#include "platform/controls.h"
#include "platform/controls/look.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/time.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT_PTR kBlinkTimer = 0xCA7E;
constexpr UINT kBlinkTime = 530; // milliseconds
constexpr int kDefaultTabLetters = 8;
constexpr WCHAR kPasswordMark = u'\u25CF';

} // namespace

// ---- Arranging and scrolling

TextFlow TextField::Flow() const {
    const DWORD style = Style();
    TextFlow flow;
    // At least 1, so that a window narrower than its two margins still gives the layout a positive
    // width.
    flow.width = std::max<int>(Client().right - 2 * kMargin, 1);
    // Either horizontal scrolling style turns wrapping off: a line may then run past the window,
    // and ScrollTo makes the rest reachable.
    flow.wraps = IsMultiLine() && !(style & (ES_AUTOHSCROLL | WS_HSCROLL));
    // ES_CENTER is tested first and wins where both styles are set.
    flow.align = style & ES_CENTER  ? TextAlign::Centre
                 : style & ES_RIGHT ? TextAlign::Right
                                    : TextAlign::Left;
    flow.tabStops = tabStops_;
    flow.mask = style & ES_PASSWORD ? kPasswordMark : u'\0';
    return flow;
}

// Lays the text out anew for the present style, size and fonts. The layout has to be built before
// ScrollTo, which limits the old scroll position to the new text's size.
void TextField::Arrange() {
    TextFlow flow = Flow();
    // Flow() leaves the default distance alone, so it is set here: eight times the width of an x
    // in format 0.
    flow.defaultTab = kDefaultTabLetters * measure_.Advance(0, u"x", 1);
    editor_.Arrange(flow, measure_);
    // Paint compares this with the style of the moment to notice a change that nobody announced.
    arrangedStyle_ = Style();
    ScrollTo(scrollX_, scrollY_);
    // ScrollTo returns early when the position stays the same, but the range and the text may have
    // changed all the same, so both calls are repeated here.
    UpdateScrollBars();
    Redraw();
}

// Painting, hit testing and the caret all start from this point, so they agree on where the text
// stands. Text taller than a single-line field begins at its top edge rather than above it.
POINT TextField::Origin() const {
    const int height = editor_.Layout().Height();
    // A single line stands in the middle of its field.
    const int top = IsMultiLine() ? 1 - scrollY_ : std::max<int>((Client().bottom - height) / 2, 0);
    return {kMargin - scrollX_, top};
}

void TextField::ScrollTo(int x, int y) {
    const RECT client = Client();
    const TextLayout& layout = editor_.Layout();
    // With a text 300 wide, margins of 3 and a client width of 200 this is 106; scrolled that far,
    // the text ends at 3 - 106 + 300 = 197, one margin before the edge.
    const int mostX = std::max<int>(layout.Width() + 2 * kMargin - client.right, 0);
    // The 2 are one pixel above and one below the text; Origin() adds the upper one. A single line
    // doesn't scroll vertically.
    const int mostY = IsMultiLine() ? std::max<int>(layout.Height() + 2 - client.bottom, 0) : 0;
    x = std::clamp(x, 0, mostX);
    y = std::clamp(y, 0, mostY);
    if (x == scrollX_ && y == scrollY_) return;
    scrollX_ = x;
    scrollY_ = y;
    UpdateScrollBars();
    Redraw();
}

void TextField::UpdateScrollBars() {
    const RECT client = Client();
    SCROLLINFO info{
        sizeof info, SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL, 0, 0, 0, 0, 0};
    if (Has(WS_VSCROLL)) {
        // The range includes its last value, so it spans Height() + 2 pixels. Less one page that
        // lets the thumb go exactly as far as mostY in ScrollTo; the horizontal bar matches mostX
        // in the same way.
        info.nMax = editor_.Layout().Height() + 1;
        info.nPage = static_cast<UINT>(client.bottom);
        info.nPos = scrollY_;
        SetScrollInfo(Window(), SB_VERT, &info, TRUE);
    }
    if (Has(WS_HSCROLL)) {
        info.nMax = editor_.Layout().Width() + 2 * kMargin - 1;
        info.nPage = static_cast<UINT>(client.right);
        info.nPos = scrollX_;
        SetScrollInfo(Window(), SB_HORZ, &info, TRUE);
    }
}

// Scrolls only if the caret is outside the view. In a client area 200 wide with the caret's right
// edge at 210, x grows by 210 - 200 + 3 + 50 = 63 and the caret comes to 147; ScrollTo may cut
// that short at the text's end.
void TextField::ShowCaret() {
    const RECT client = Client();
    const RECT caret = CaretPlace();
    int x = scrollX_;
    int y = scrollY_;
    // Sideways some of the text beyond the caret comes into view with it.
    const int ahead = client.right / 4;
    if (caret.left < kMargin) x += caret.left - kMargin - ahead;
    if (caret.right > client.right - kMargin) x += caret.right - client.right + kMargin + ahead;
    if (caret.top < 0) y += caret.top;
    if (caret.bottom > client.bottom) y += caret.bottom - client.bottom;
    ScrollTo(x, y);
}

void TextField::HandleScroll(bool isVertical, int code) {
    const RECT client = Client();
    const int line = editor_.Layout().Lines()[0].Height();
    // A page is one line height less than the view, so a strip of what was visible stays in sight.
    const int page = (isVertical ? client.bottom : client.right) - line;
    const int position = FindScrollPosition(isVertical, code, line, page);
    isVertical ? ScrollTo(scrollX_, position) : ScrollTo(position, scrollY_);
}

// Returns whether the text moved: false at either end, where ScrollTo limits the position, and for
// a single line.
bool TextField::HandleWheel(WPARAM wParam) {
    const int before = scrollY_;
    ScrollTo(scrollX_, scrollY_ - WheelDistance(wParam, editor_.Layout().Lines()[0].Height()));
    return scrollY_ != before;
}

// ---- Caret and painting

int TextField::PositionAt(POINT client) const {
    // Points above or below the text count for the first or last line, because LineAt gives the
    // nearest one.
    const POINT origin = Origin();
    const TextLayout& layout = editor_.Layout();
    const int line = layout.LineAt(client.y - origin.y);
    return layout.PositionAt(editor_.Text().Units(), line, client.x - origin.x);
}

RECT TextField::CaretPlace() const {
    const TextLayout& layout = editor_.Layout();
    // Where a text was wrapped, the position between two lines is the start of the later one, so
    // the caret stands there.
    const TextLine& line = layout.Lines()[static_cast<size_t>(layout.LineOf(editor_.Caret()))];
    const POINT origin = Origin();
    const int x = origin.x + layout.XOf(editor_.Caret());
    return {x, origin.y + line.top, x + 1, origin.y + line.top + line.Height()};
}

void TextField::StartBlinking() {
    if (!HasFocus()) return;
    isCaretShown_ = true;
    // Setting a timer that already runs restarts it, so the caret stays visible for a full
    // interval from now.
    SetTimer(Window(), kBlinkTimer, kBlinkTime, nullptr);
}

void TextField::StopBlinking() {
    KillTimer(Window(), kBlinkTimer);
    isCaretShown_ = false;
    Redraw();
}

void TextField::Blink(UINT_PTR timer) {
    if (timer != kBlinkTimer) return;
    isCaretShown_ = !isCaretShown_;
    const RECT caret = CaretPlace();
    // Only the caret's own pixels are painted again, not the whole field.
    InvalidateRect(Window(), &caret, FALSE);
}

bool TextField::ShowsSelection() const {
    return editor_.HasSelection() && !isSelectionHidden_ && (HasFocus() || Has(ES_NOHIDESEL));
}

void TextField::PaintPaper(HDC dc, const RECT& client) {
    const bool isField = IsEnabled() && !IsReadOnly();
    FillBackground(isField ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC, dc, client);
}

void TextField::Paint(HDC dc, const RECT& client) {
    // A style can change without a call to Arrange(). It has to be caught before anything is
    // drawn, since wrapping, alignment and the mask come from the style.
    if (arrangedStyle_ != Style()) Arrange();
    PaintPaper(dc, client);
    // Read after PaintPaper, so that a text colour set in the dc along with the background is the
    // one used.
    textColour_ = IsEnabled() ? GetTextColor(dc) : GetSysColor(COLOR_GRAYTEXT);
    SetBkMode(dc, TRANSPARENT);
    const POINT origin = Origin();
    for (const TextLine& line : editor_.Layout().Lines()) {
        const int top = origin.y + line.top;
        // Lines wholly above or below the client area cost no drawing.
        if (top >= client.bottom || top + line.Height() <= 0) continue;
        PaintLine(dc, line, origin);
        UnderlineComposition(dc, line, origin);
    }
    if (isCaretShown_ && HasFocus()) FillArea(dc, CaretPlace(), textColour_);
}

// Cuts the line at format changes, at the selection's borders and around tabs. In one format with
// units 0 to 10, 3 to 6 selected and a tab at 7, the pieces are 0-3, 3-6, 6-7, 7-8 and 8-10.
std::vector<TextField::Piece> TextField::PiecesOf(const TextLine& line) const {
    const std::u16string& units = editor_.Text().Units();
    const bool isShown = ShowsSelection();
    // With no selection to show both borders lie at the line's end, where they neither cut nor
    // select anything.
    const int chosenStart = isShown ? editor_.SelectionStart() : line.end;
    const int chosenEnd = isShown ? editor_.SelectionEnd() : line.end;
    std::vector<Piece> pieces;
    int runEnd = 0;
    for (const FormatRun& run : editor_.Text().Runs()) {
        const int runStart = runEnd;
        runEnd += run.length;
        const int last = std::min(runEnd, line.end);
        for (int start = std::max(runStart, line.start); start < last;) {
            int end = last;
            for (const int border : {chosenStart, chosenEnd})
                if (border > start) end = std::min(end, border);
            const size_t tab = units.find(u'\t', static_cast<size_t>(start));
            // A tab further on ends the piece before it; a tab at the start makes a piece of
            // exactly one unit, so the loop moves on.
            if (tab < static_cast<size_t>(end)) end = std::max(static_cast<int>(tab), start + 1);
            pieces.push_back({start, end, run.format, start >= chosenStart && start < chosenEnd});
            start = end;
        }
    }
    return pieces;
}

void TextField::UnderlineComposition(HDC dc, const TextLine& line, POINT origin) {
    // The unfinished text lies directly before the caret. If it was wrapped, each line underlines
    // its own share, and without any the range is empty.
    const int start = std::max(editor_.Caret() - editor_.ComposedLength(), line.start);
    const int end = std::min(editor_.Caret(), line.end);
    if (start >= end) return;
    const int index = editor_.Layout().LineOf(line.start);
    const int bottom = origin.y + line.top + line.Height();
    const TextLayout::Span span = editor_.Layout().SpanOf(index, start, end);
    FillArea(dc, {origin.x + span.left, bottom - 1, origin.x + span.right, bottom}, textColour_);
}

void TextField::PaintLine(HDC dc, const TextLine& line, POINT origin) {
    if (!line.runs.empty()) return PaintOrderedLine(dc, line, origin);
    const TextLayout& layout = editor_.Layout();
    const int index = layout.LineOf(line.start);
    const int top = origin.y + line.top;
    for (const Piece& piece : PiecesOf(line)) {
        const int left = origin.x + layout.XIn(index, piece.start);
        const int right = origin.x + layout.XIn(index, piece.end);
        if (piece.isSelected)
            FillArea(dc, {left, top, right, top + line.Height()}, GetSysColor(COLOR_HIGHLIGHT));
        std::u16string text = editor_.Text().Units().substr(
            static_cast<size_t>(piece.start), static_cast<size_t>(piece.end - piece.start));
        // A tab shows its selected background but has no letter to draw.
        if (text[0] == u'\t') continue;
        if (Has(ES_PASSWORD)) text.assign(text.size(), kPasswordMark);
        SelectObject(dc, measure_.Font(piece.format));
        SetTextColor(dc, piece.isSelected ? GetSysColor(COLOR_HIGHLIGHTTEXT) : InkOf(piece.format));
        const int ascent = measure_.HeightOf(piece.format).ascent;
        // Pieces of different fonts share a baseline: with a line ascent of 20 and a piece ascent
        // of 12 the piece is drawn 8 pixels lower.
        ExtTextOut(dc, left, top + line.ascent - ascent, 0, nullptr, text.data(),
                   static_cast<UINT>(text.size()), nullptr);
    }
}

// Letters may join those beside them: each run is drawn whole, and what is selected once more.
void TextField::PaintOrderedLine(HDC dc, const TextLine& line, POINT origin) {
    // No masking is needed here, because the layout gives a line no runs while a mask is set.
    const TextLayout& layout = editor_.Layout();
    const int index = layout.LineOf(line.start);
    const int top = origin.y + line.top;
    for (const DirectionRun& run : line.runs) {
        const WCHAR* const text = &editor_.Text().Units()[static_cast<size_t>(run.start)];
        const int end = run.start + run.length;
        // BordersIn ends a run at each change of format, so its first unit speaks for all of it.
        const FormatId format = editor_.Text().FormatAt(run.start);
        SelectObject(dc, measure_.Font(format));
        const auto draw = [&](COLORREF ink, const RECT* clip) {
            if (*text == u'\t') return;
            SetTextColor(dc, ink);
            const UINT options =
                (clip ? ETO_CLIPPED : 0) | (run.isRightToLeft ? ETO_RTLREADING : 0);
            ExtTextOut(dc, origin.x + layout.SpanOf(index, run.start, end).left,
                       top + line.ascent - measure_.HeightOf(format).ascent, options, clip, text,
                       static_cast<UINT>(run.length), nullptr);
        };
        draw(InkOf(format), nullptr);
        const int firstChosen = std::max(run.start, editor_.SelectionStart());
        const int lastChosen = std::min(end, editor_.SelectionEnd());
        // A selection from 7 to 20 takes 7 to 10 of a run from 4 to 10; a run outside the
        // selection is finished.
        if (!ShowsSelection() || firstChosen >= lastChosen) continue;
        const TextLayout::Span span = layout.SpanOf(index, firstChosen, lastChosen);
        const RECT chosen{origin.x + span.left, top, origin.x + span.right, top + line.Height()};
        FillArea(dc, chosen, GetSysColor(COLOR_HIGHLIGHT));
        // The whole run is drawn again and clipped to the selected part, so letters keep the
        // shapes they have beside their neighbours.
        draw(GetSysColor(COLOR_HIGHLIGHTTEXT), &chosen);
    }
}

} // namespace platform
