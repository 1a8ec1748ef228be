// How syllables are drawn, and what leads from one to the next.
#include "graphics/text_order.h"
#include "score/bars/bar.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/symbol.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/slur.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"

#include <algorithm>

namespace {

// A line of several East Asian characters is tied together under its note.
class SyllableTie : public Slur {
public:
    explicit SyllableTie(const LyricItem& lyric) : lyric_(lyric) {
        AppendMidPoint(SlurMidPoint(SlurMidPoint::kMiddle, -96));
    }
    int GetShoulder(const MusicOptions&, int) const override { return 6144; }
    int GetThickness() const override { return 3; }
    void AddHandle(PagePoint, MusicPainter&, int, uint8_t) const override {}

protected:
    DrawRequest GetDrawRequest(const MusicPainter&) const override { return {.item = &lyric_}; }

private:
    const LyricItem& lyric_;
};

// The engraved hyphen, or that of the text's own font.
struct Hyphen {
    Hyphen(const LyricItem& lyric, const PartSelection& part, const Music& music)
        : symbol(music.GetHouseStyle().Symbols().At(MusicSymbol::LyricHyphen)) {
        // Without an engraved symbol the text hyphen is used, whatever the option says.
        isText = symbol.IsEmpty() || music.GetEngravingRules().GetUseTextHyphenInLyrics();
        if (isText) {
            text = lyric.GetStyledString();
            text.SetText(u"-");
        }
        width = isText ? text.Measure(part).width : symbol.Width(part);
    }
    void Draw(const DrawRequest& request, MusicPainter& painter, PagePoint point) const {
        if (isText)
            text.Draw(request, painter, point);
        else
            painter.DrawSymbol(request, symbol, point);
    }

    const Symbol& symbol;
    bool isText;
    StyledString text;
    int width;
};

} // namespace

// Arabic letters that a hyphen parts keep the shapes that join them.
const StyledString& LyricItem::GetDrawnText() const {
    // Other texts return at once, without a search for neighbours. The result is a reference to
    // text_ or to the cached joinedText_, so it holds until either is changed.
    if (!StartsRightToLeft(text_.GetText())) return text_;
    const auto plain = [](const LyricItem& lyric) {
        return lyric.text_.GetPlainText(PartSelection());
    };
    const LyricItem* const previous = FindPrevious();
    const LyricItem* const next = syllable_ == Syllable::WithinWord ? FindNext() : nullptr;
    const bool joinsBefore = previous && previous->syllable_ == Syllable::WithinWord &&
                             AreJoined(plain(*previous), plain(*this));
    const bool joinsAfter = next && AreJoined(plain(*this), plain(*next));
    if (!joinsBefore && !joinsAfter) return text_;
    const String joined = WithJoinedEnds(text_.GetText(), joinsBefore, joinsAfter);
    // The neighbours can change without this item being told, so the cache is checked against the
    // fresh string and the style on each call that joins letters.
    const bool isCurrent = joinedText_ && joinedText_->GetText() == joined &&
                           joinedText_->GetTextStyle() == text_.GetTextStyle();
    if (!isCurrent)
        joinedText_ =
            std::make_shared<StyledString>(joined, text_.GetTextStyle(), text_.GetOwner());
    return *joinedText_;
}

// The number of a verse hangs to the left of its first syllable: "2. And". How many characters it
// has, with its blank.
int LyricItem::GetNumberLength() const {
    const String& text = text_.GetText();
    const auto isDigit = [](WChar unit) { return unit >= u'0' && unit <= u'9'; };
    const auto* end = std::find_if_not(text.begin(), text.end(), isDigit);
    if (end == text.begin()) return 0;
    if (end != text.end() && (*end == u'.' || *end == u')')) ++end;
    const auto* const word = std::find_if(end, text.end(), [](WChar unit) { return unit != u' '; });
    // "2. And" gives 3 and "12) Oh" gives 4. There is no number, and so 0, in "2And", which lacks
    // the blank, or in "2. ", where no word follows.
    return word == end || word == text.end() ? 0 : static_cast<int>(word - text.begin());
}

StyledString LyricItem::GetWithoutNumber() const {
    return StyledString(text_.GetText().Mid(static_cast<unsigned>(GetNumberLength())),
                        text_.GetTextStyle(), text_.GetOwner());
}

int LyricItem::GetNumberWidth(const PartSelection& part) const {
    if (GetNumberLength() == 0) return 0;
    // The difference includes the blank, so that number and word together are as wide as the whole
    // text.
    return text_.Measure(part).width - GetWithoutNumber().Measure(part).width;
}

// The numbers of verses stand below each other, as far to the left as the longest syllable wants.
int LyricItem::GetNumberStart(const PartSelection& part, const Music& music) const {
    // Starting from 0 keeps the result at or left of the note's left edge. With numbered verses at
    // -70 and -95, both get -95.
    int start = 0;
    for (const Item* const item : GetBar()->Items()) {
        const auto* verse = As<LyricItem>(item);
        if (!verse || item->Position() != Position()) continue;
        if (verse->GetNumberLength() > 0 && verse->text_.IsShown())
            start =
                std::min(start, verse->GetTextStart(verse->text_.Measure(part).width, part, music));
    }
    return start;
}

// From the note's left edge to the text's.
int LyricItem::GetTextStart(int width, const PartSelection& part, const Music& music) const {
    const MusicOptions& rules = music.GetEngravingRules();
    TextEdgeWidths hanging;
    if (rules.GetIgnoreHangingPunctuation()) hanging = GetDrawnText().GetEdgeWidths(part);
    // A number hangs out as punctuation does; the wider of the two counts, not their sum.
    hanging.leading = std::max(hanging.leading, GetNumberWidth(part));
    if (!IsCentred(part, rules)) return -hanging.leading;
    const SymbolExtents& head =
        music.GetHouseStyle().Symbols().At(MusicSymbol::BlackHead).GetExtents(part);
    const int letters = width - hanging.leading - hanging.trailing;
    // The letters alone are centred: with a width of 100, 10 hanging before, 6 after and a head
    // from 0 to 40, letters is 84 and the text starts at 20 - 42 - 10 = -32. Its letters then
    // reach from -22 to 62, around 20.
    return (head.left + head.right) / 2 - letters / 2 - hanging.leading;
}

int LyricItem::GetLeftExtent(const PartSelection& part, const Music& music) const {
    // An extent to the left is positive: a start of -32 and a shift of 4 to the right give 28.
    return -GetTextStart(GetDrawnText().Measure(part).width, part, music) - GetDx(part);
}

int LyricItem::GetRightExtent(const PartSelection& part, const Music& music) const {
    const int width = GetDrawnText().Measure(part).width;
    const int end = GetTextStart(width, part, music) + width + GetDx(part);
    if (syllable_ == Syllable::EndOfWord) return end;
    // The hyphen gets a quarter of its width as extra room, so a width of 12 adds 15.
    return end + Hyphen(*this, part, music).width * 5 / 4;
}

bool LyricItem::IsMoved(const StaveState& state, int) const {
    const PartSelection& part = state.GetPart();
    const TextStyle* const style = GetTextStyle();
    const StaveType* const type = state.GetStaveType();
    const int height = type ? type->Height() : 0;
    // Words on a further line of their style are in place, too. Without a style there is no usual
    // height to compare with, so they count as moved.
    return !style || (!style->IsDefaultY(part, height, GetDy(part)) &&
                      GetFurtherLine(part, style->GetDefaultY(part, height)) == 0);
}

bool LyricItem::HasLinePart() const {
    if (numNotes_ > 1) return true;
    // An empty syllable leads on with no hyphens, unless it is held over several notes.
    return syllable_ == Syllable::WithinWord && !text_.IsEmpty();
}

void LyricItem::EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const {
    if (HasLinePart())
        Line::EnterDrawnRange(state, firstPosition);
    else
        Item::EnterDrawnRange(state, firstPosition);
}

void LyricItem::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    const Music* const music = painter.GetMusic();
    if (!music || !text_.IsShown()) return Item::DrawOnStave(x, painter, state);
    if (HasLinePart())
        Line::DrawOnStave(x, painter, state);
    else
        Item::DrawOnStave(x, painter, state);

    const PartSelection& part = painter.GetPart();
    const int start = GetTextStart(GetDrawnText().Measure(painter).width, part, *music);
    const PagePoint point{x + painter.ScaleLength(start), GetDy(part)};
    const SignKind kind = IsMoved(state, 0) ? SignKind::Fixed : SignKind::Lyrics;
    const StaveSigns::Place place{.kind = kind, .isAbove = point.y > 0, .verse = point.y};
    // The callback refers to the item, painter and state, which have to outlive it, while point
    // and start are copied.
    StaveSigns::Draw(state.GetSigns(), painter, place, [=, this, &painter, &state] {
        DrawWords(point, start, painter);
        if (painter.GetMusic()->GetEngravingRules().GetTieWideSyllables())
            DrawWideTie(point, painter, state);
    });
}

void LyricItem::DrawWords(PagePoint point, int start, MusicPainter& painter) const {
    const DrawRequest request{.item = this, .subPart = kTextPart};
    const PartSelection& part = painter.GetPart();
    // GetNumberStart goes through the bar's items, so words outside a bar are drawn in one piece.
    const int length = GetBar() ? GetNumberLength() : 0;
    const int toNumber = length > 0 ? GetNumberStart(part, *painter.GetMusic()) - start : 0;
    // With a common start of -95 and an own start of -70, toNumber is -25: the number goes 25 to
    // the left and the word stays. At 0 the number is in place already, and the text can be drawn
    // whole.
    if (toNumber >= 0) {
        GetDrawnText().Draw(request, painter, point);
        return;
    }
    const int toWord = painter.ScaleLength(GetNumberWidth(part));
    // The word comes first: it is edited where its region is.
    GetWithoutNumber().Draw(request, painter, {point.x + toWord, point.y});
    const StyledString number(text_.GetText().First(length), text_.GetTextStyle(),
                              text_.GetOwner());
    number.Draw(request, painter, {point.x + painter.ScaleLength(toNumber), point.y});
}

void LyricItem::DrawWideTie(PagePoint textStart, MusicPainter& painter,
                            DrawnStaveState& state) const {
    const PartSelection& part = painter.GetPart();
    const int count = text_.CountWideSpan(part);
    if (count < 2) return;
    const TextEdgeWidths beside = text_.GetWideEdgeWidths(part);
    const int width = text_.Measure(part).width - beside.leading - beside.trailing;
    // The tie goes from the middle of the first character to that of the last: for 3 characters in
    // a width of 120 after 5 leading, half a character is 20, and it reaches from 25 to 105.
    const int halfCharacter = width / count / 2;
    if (width <= 0) return;

    constexpr int belowText = 10;
    LinePiece piece;
    piece.startX = textStart.x + painter.ScaleLength(beside.leading + halfCharacter);
    piece.endX = textStart.x + painter.ScaleLength(beside.leading + width - halfCharacter);
    piece.startY = piece.endY = textStart.y - belowText;
    SyllableTie(*this).Draw(piece, painter, state);
}

// Its ends follow from the notes: there is nothing to drag.
void LyricItem::AddHandle(PagePoint, MusicPainter&, int, uint8_t) const {}

// What follows the text, on each system that it reaches.
void LyricItem::Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const {
    const Music* const music = painter.GetMusic();
    if (!music || !text_.IsShown()) return;
    LinePiece rest = piece;
    if (piece.HasStart()) {
        const int width = GetDrawnText().Measure(painter).width;
        const int end = GetTextStart(width, painter.GetPart(), *music) + width;
        rest.startX += painter.ScaleLength(end);
        // Only a held line needs this gap: DrawHyphens spreads the hyphens over the room itself.
        if (syllable_ == Syllable::EndOfWord)
            rest.startX += painter.ScaleLength(music->GetEngravingRules().GetSpaceAfterLyric());
    }
    // A held syllable lasts as long as its last note: the line runs on below that head.
    constexpr int headWidth = 40;
    if (piece.HasEnd() && syllable_ == Syllable::EndOfWord)
        rest.endX += painter.ScaleLength(headWidth);
    // Kind and verse are found as in DrawOnStave, so that words and line are placed alike.
    const SignKind kind = IsMoved(state, 0) ? SignKind::Fixed : SignKind::Lyrics;
    const StaveSigns::Place place{
        .kind = kind, .isAbove = rest.startY > 0, .verse = GetDy(painter.GetPart())};
    StaveSigns::Draw(state.GetSigns(), painter, place,
                     [=, this, &painter, &state] { Line::Draw(rest, painter, state); });
}

void LyricItem::DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to,
                          MusicPainter& painter, StaveState& state) const {
    if (syllable_ == Syllable::EndOfWord) {
        // A text that reaches past the end leaves no line to draw.
        if (to.x > from.x) Line::DrawPiece(piece, from, to, painter, state);
        return;
    }
    const Music& music = *painter.GetMusic();
    const bool isLastPiece = !piece.HasStart() && piece.HasEnd();
    // On a later system where the hyphens end, a syllable of one note draws them only if the
    // option asks for it; one held over more notes draws them in any case.
    if (isLastPiece && numNotes_ <= 1 && !music.GetEngravingRules().GetLyricHyphensAtStart())
        return;
    const LyricItem* const next = piece.HasEnd() ? FindNext() : nullptr;
    // The piece ends at the next note, but the text there may begin to its left: with an end of
    // 300 and a scaled extent of 30, the hyphens get up to 270.
    if (next) to.x -= painter.ScaleLength(next->GetLeftExtent(painter.GetPart(), music));
    DrawHyphens(from, to.x, painter);
}

const LyricItem* LyricItem::FindNext() const {
    const Bar* const bar = GetBar();
    if (!bar) return nullptr;
    const StaveBase& stave = bar->GetStave();
    const Music& music = stave.GetMusic();
    const BarPlace end = music.PositionToBar(GetEnd());
    if (end.bar > music.GetNumBars()) return nullptr;
    const LyricItem* next = nullptr;
    for (const Item* item : stave.GetBarAt(end.bar)->Items()) {
        const auto* lyric = As<LyricItem>(item);
        // Only words exactly at the end of this one qualify, so the duration has to reach right to
        // the next syllable.
        if (item->Position() != end.position || !lyric) continue;
        next = ChooseOfVerse(next, *lyric);
    }
    return next;
}

const LyricItem* LyricItem::ChooseOfVerse(const LyricItem* before, const LyricItem& next) const {
    if (next.GetTextStyle() != GetTextStyle()) return before;
    if (!before) return &next;
    const auto isLevel = [this](const LyricItem& lyric) { return lyric.GetDy({}) == GetDy({}); };
    if (isLevel(next) != isLevel(*before)) return isLevel(next) ? &next : before;
    // In FindNext all candidates share a position, so the first one stays; in FindPrevious the
    // later one is nearer.
    return next.Position() > before->Position() ? &next : before;
}

const LyricItem* LyricItem::FindPrevious() const {
    constexpr int farthest = 4; // bars back
    const Bar* const bar = GetBar();
    if (!bar) return nullptr;
    const StaveBase& stave = bar->GetStave();
    const int number = bar->GetIndex();
    // From bar 10 this looks at 10, 9, 8 and 7, from bar 2 at 2 and 1; it stops before bar 0.
    for (int i = number; i > std::max(number - farthest, 0); --i) {
        const LyricItem* last = nullptr;
        for (const Item* item : stave.GetBarAt(i)->Items()) {
            // The break relies on items in order of their position; it also leaves out this
            // syllable itself.
            if (i == number && item->Position() >= Position()) break;
            if (const auto* lyric = As<LyricItem>(item)) last = ChooseOfVerse(last, *lyric);
        }
        // The nearest bar with words in this style decides, even if they are not level.
        if (last) return last;
    }
    return nullptr;
}

void LyricItem::DrawHyphens(PagePoint from, int end, MusicPainter& painter) const {
    const Music& music = *painter.GetMusic();
    const MusicOptions& rules = music.GetEngravingRules();
    const Hyphen hyphen(*this, painter.GetPart(), music);
    const int width = painter.ScaleLength(hyphen.width);
    const int room = end - from.x;
    // A hyphen that doesn't fit between the texts is left out. A width of 0 must not get further,
    // either, as it could make step 0.
    if (width <= 0 || width >= room) return;

    const DrawRequest request{.item = this};
    const int step = width + painter.ScaleLength(rules.GetSpaceBetweenLyricHyphens());
    // A count of 0 means one hyphen in the middle, both for the option and for room shorter than a
    // step.
    const int count = rules.GetOneLyricHyphen() ? 0 : room / step;
    if (count == 0) return hyphen.Draw(request, painter, {from.x + (room - width) / 2, from.y});
    // Centres the row: width 10, space 90 and room 250 give step 100 and count 2, and the first
    // hyphen is at (50 + 100 - 10) / 2 = 70. The second ends at 180, so 70 are left after it, too.
    int x = from.x + (room % step + step - width) / 2;
    for (int i = 0; i < count; ++i, x += step)
        hyphen.Draw(request, painter, {x, from.y});
}
