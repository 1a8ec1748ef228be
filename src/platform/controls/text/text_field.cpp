#include "platform/controls/text/text_field.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/controls/text/text_menu.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/time.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT_PTR kBlinkTimer = 0xCA7E;
constexpr UINT kBlinkTime = 530; // milliseconds
constexpr int kDefaultTabLetters = 8;

bool IsHeld(int key) {
    return GetKeyState(key) < 0;
}

} // namespace

TextField::~TextField() = default;

void TextField::Created(const CREATESTRUCT& creation) {
    measure_.SetFont(0, Font());
    if (creation.lpszName) editor_.SetText(InsideText(creation.lpszName));
    Arrange();
}

void TextField::FontChanged() {
    measure_.SetFont(0, Font());
    Arrange();
}

bool TextField::IsMultiLine() const {
    return Has(ES_MULTILINE);
}

bool TextField::IsReadOnly() const {
    return Has(ES_READONLY);
}

// ---- Changes

void TextField::SetText(std::u16string_view text) {
    editor_.SetText(InsideText(text));
    isModified_ = false;
    scrollX_ = scrollY_ = 0;
    Changed();
}

void TextField::ReplaceSelection(std::u16string_view text, bool canUndo) {
    editor_.Replace(InsideText(text), canUndo);
    isModified_ = true;
    Changed();
    ShowCaret();
}

void TextField::Undo() {
    if (!editor_.Undo()) return;
    Changed();
    ShowCaret();
}

// As much of it as the limit leaves room for; a single line takes no second one.
std::u16string TextField::Fitting(std::u16string_view text) const {
    std::u16string fitting = InsideText(text);
    if (!IsMultiLine()) fitting.resize(std::min(fitting.find(u'\n'), fitting.size()));
    const int kept = editor_.Text().Length() - (editor_.SelectionEnd() - editor_.SelectionStart());
    const auto room = static_cast<size_t>(std::max(limit_ - kept, 0));
    fitting.resize(std::min(fitting.size(), room));
    return fitting;
}

void TextField::Change(std::u16string_view typed) {
    const std::u16string fitting = Fitting(typed);
    if (fitting.size() < typed.size() && fitting.empty()) {
        NotifyCommand(EN_MAXTEXT);
        return;
    }
    typed.size() == 1 ? editor_.Type(fitting) : editor_.Replace(fitting);
    isModified_ = true;
    Changed();
    ShowCaret();
}

void TextField::Changed() {
    Arrange();
    StartBlinking();
    TextChanged();
    SelectionChanged();
}

void TextField::Select(int anchor, int caret) {
    const int oldStart = editor_.SelectionStart();
    const int oldEnd = editor_.SelectionEnd();
    editor_.Select(anchor, caret);
    AfterMove(oldStart, oldEnd);
}

void TextField::AfterMove(int oldStart, int oldEnd) {
    if (oldStart == editor_.SelectionStart() && oldEnd == editor_.SelectionEnd()) return;
    StartBlinking();
    Redraw();
    SelectionChanged();
}

void TextField::HideSelection(bool hide) {
    if (hide == isSelectionHidden_) return;
    isSelectionHidden_ = hide;
    Redraw();
}

// ---- Arranging and scrolling

TextFlow TextField::Flow() const {
    const DWORD style = Style();
    TextFlow flow;
    flow.width = std::max<int>(Client().right - 2 * kMargin, 1);
    flow.wraps = IsMultiLine() && !(style & (ES_AUTOHSCROLL | WS_HSCROLL));
    flow.align = style & ES_CENTER  ? TextAlign::Centre
                 : style & ES_RIGHT ? TextAlign::Right
                                    : TextAlign::Left;
    flow.tabStops = tabStops_;
    flow.mask = style & ES_PASSWORD ? u'\u25CF' : u'\0';
    return flow;
}

void TextField::Arrange() {
    TextFlow flow = Flow();
    flow.defaultTab = kDefaultTabLetters * measure_.Advance(0, u"x", 1);
    editor_.Arrange(flow, measure_);
    arrangedStyle_ = Style();
    ScrollTo(scrollX_, scrollY_);
    UpdateScrollBars();
    Redraw();
}

POINT TextField::Origin() const {
    const int height = editor_.Layout().Height();
    // A single line stands in the middle of its field.
    const int top = IsMultiLine() ? 1 - scrollY_ : std::max<int>((Client().bottom - height) / 2, 0);
    return {kMargin - scrollX_, top};
}

void TextField::ScrollTo(int x, int y) {
    const RECT client = Client();
    const TextLayout& layout = editor_.Layout();
    const int mostX = std::max<int>(layout.Width() + 2 * kMargin - client.right, 0);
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
    const int page = (isVertical ? client.bottom : client.right) - line;
    SCROLLINFO info{sizeof info, SIF_ALL, 0, 0, 0, 0, 0};
    GetScrollInfo(Window(), isVertical ? SB_VERT : SB_HORZ, &info);
    int position = info.nPos;
    switch (code) {
    case SB_LINEUP:
        position -= line;
        break;
    case SB_LINEDOWN:
        position += line;
        break;
    case SB_PAGEUP:
        position -= page;
        break;
    case SB_PAGEDOWN:
        position += page;
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        position = info.nTrackPos;
        break;
    case SB_TOP:
        position = 0;
        break;
    case SB_BOTTOM:
        position = info.nMax;
        break;
    }
    isVertical ? ScrollTo(scrollX_, position) : ScrollTo(position, scrollY_);
}

bool TextField::HandleWheel(int amount) {
    UINT lines = 0;
    SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    const int before = scrollY_;
    const int line = editor_.Layout().Lines()[0].Height();
    ScrollTo(scrollX_, scrollY_ - amount * static_cast<int>(lines) * line / WHEEL_DELTA);
    return scrollY_ != before;
}

// ---- Messages

LRESULT TextField::DialogCode(const MSG* message) const {
    LRESULT code = DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
    const bool isReturn = message && message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    if (isReturn && IsMultiLine() && Has(ES_WANTRETURN)) code |= DLGC_WANTMESSAGE;
    return code;
}

LRESULT TextField::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool isKnown = false;
    const LRESULT result = HandlePositions(message, wParam, lParam, isKnown);
    if (isKnown) return result;

    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode(reinterpret_cast<const MSG*>(lParam));
    case WM_SETTEXT:
        SetText(lParam ? reinterpret_cast<const WCHAR*>(lParam) : u"");
        return TRUE;
    case WM_GETTEXTLENGTH:
        return static_cast<LRESULT>(OutsideText(0, editor_.Text().Length()).size());
    case WM_GETTEXT:
        return CopyOut(OutsideText(0, editor_.Text().Length()), reinterpret_cast<WCHAR*>(lParam),
                       wParam);
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_STYLECHANGED:
        Arrange();
        return 0;
    case WM_SETFOCUS:
        StartBlinking();
        Redraw();
        return 0;
    case WM_KILLFOCUS:
        KillTimer(Window(), kBlinkTimer);
        isCaretShown_ = false;
        Redraw();
        return 0;
    case WM_TIMER:
        if (wParam == kBlinkTimer) Blink();
        return 0;
    case WM_KEYDOWN:
        return HandleKey(static_cast<int>(wParam)) ? 0 : Default(message, wParam, lParam);
    case WM_CHAR:
        HandleCharacter(static_cast<WCHAR>(wParam));
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_MOUSEMOVE:
    case WM_LBUTTONUP:
        HandleMouse(message, point);
        return 0;
    case WM_CAPTURECHANGED:
        isDragging_ = false;
        return 0;
    case WM_MOUSEWHEEL:
        return HandleWheel(static_cast<int16_t>(HIWORD(wParam))) ? 0
                                                                 : Default(message, wParam, lParam);
    case WM_VSCROLL:
    case WM_HSCROLL:
        HandleScroll(message == WM_VSCROLL, LOWORD(wParam));
        return 0;
    case WM_CONTEXTMENU:
        ShowMenu(point);
        return 0;
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE:
    case WM_CLEAR:
        return HandleClipboard(message);
    case WM_UNDO:
    case EM_UNDO:
        Undo();
        return TRUE;
    case EM_CANUNDO:
        return editor_.CanUndo();
    case EM_EMPTYUNDOBUFFER:
        editor_.ForgetUndo();
        return 0;
    case EM_GETMODIFY:
        return isModified_;
    case EM_SETMODIFY:
        isModified_ = wParam != 0;
        return 0;
    case EM_LIMITTEXT:
        SetLimit(static_cast<int>(wParam));
        return 0;
    case EM_SCROLLCARET:
        ShowCaret();
        return TRUE;
    case EM_REPLACESEL:
        ReplaceSelection(reinterpret_cast<const WCHAR*>(lParam), wParam != 0);
        return 0;
    case EM_SETTABSTOPS: {
        const auto* units = reinterpret_cast<const UINT*>(lParam);
        tabStops_.assign(units, units + wParam);
        const int letter = measure_.Advance(0, u"x", 1);
        for (int& stop : tabStops_)
            stop = stop * letter / 4;
        Arrange();
        return TRUE;
    }
    case EM_SETREADONLY:
        SetWindowLong(
            Window(), GWL_STYLE,
            static_cast<LONG_PTR>(wParam ? Style() | ES_READONLY : Style() & ~ES_READONLY));
        Redraw();
        return TRUE;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

bool TextField::HandleKey(int key) {
    using Step = TextEditor::Step;
    const bool isControl = IsHeld(VK_CONTROL);
    const bool isShift = IsHeld(VK_SHIFT);
    const int oldStart = editor_.SelectionStart();
    const int oldEnd = editor_.SelectionEnd();
    const int lineHeight = editor_.Layout().Lines()[0].Height();
    const int page = std::max<int>(Client().bottom / lineHeight - 1, 1);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        editor_.Move(isControl ? Step::Word : Step::Character, key == VK_RIGHT, isShift);
        break;
    case VK_HOME:
    case VK_END:
        editor_.Move(isControl ? Step::Text : Step::LineEnd, key == VK_END, isShift);
        break;
    case VK_UP:
    case VK_DOWN:
        if (IsMultiLine())
            editor_.MoveLines(key == VK_UP ? -1 : 1, isShift);
        else
            editor_.Move(Step::Character, key == VK_DOWN, isShift);
        break;
    case VK_PRIOR:
    case VK_NEXT:
        editor_.MoveLines(key == VK_PRIOR ? -page : page, isShift);
        break;
    case VK_INSERT:
        return isShift ? HandleClipboard(WM_PASTE) : isControl && HandleClipboard(WM_COPY);
    case VK_DELETE:
        if (IsReadOnly()) return true;
        if (isShift && !isControl) return HandleClipboard(WM_CUT);
        editor_.Delete(isControl ? Step::Word : Step::Character, true);
        isModified_ = true;
        Changed();
        ShowCaret();
        return true;
    default:
        return false;
    }
    AfterMove(oldStart, oldEnd);
    ShowCaret();
    return true;
}

void TextField::HandleCharacter(WCHAR character) {
    enum : WCHAR { SelectAll = 1, CopyText = 3, PasteText = 22, CutText = 24, UndoEdit = 26 };
    constexpr WCHAR kDeleteWord = 127; // Ctrl+Backspace
    switch (character) {
    case SelectAll:
        return Select(0, editor_.Text().Length());
    case CopyText:
        return Copy();
    case PasteText:
        HandleClipboard(WM_PASTE);
        return;
    case CutText:
        HandleClipboard(WM_CUT);
        return;
    }
    if (IsReadOnly()) return;
    if (character == UndoEdit) return Undo();
    if (character == VK_BACK || character == kDeleteWord) {
        using Step = TextEditor::Step;
        editor_.Delete(character == VK_BACK ? Step::Character : Step::Word, false);
        isModified_ = true;
        Changed();
        return ShowCaret();
    }
    const bool isLineEnd = character == u'\r' || character == u'\n';
    const bool isText = character >= u' ' || isLineEnd || character == u'\t';
    if (!isText || (character < u' ' && !IsMultiLine())) return;
    if (!Accepts(character)) return;
    Change(isLineEnd ? u"\n" : std::u16string_view(&character, 1));
}

void TextField::HandleMouse(UINT message, POINT point) {
    const int oldStart = editor_.SelectionStart();
    const int oldEnd = editor_.SelectionEnd();
    switch (message) {
    case WM_LBUTTONDOWN:
        SetFocus(Window());
        SetCapture(Window());
        isDragging_ = true;
        editor_.MoveTo(PositionAt(point), IsHeld(VK_SHIFT));
        break;
    case WM_LBUTTONDBLCLK:
        editor_.SelectWordAt(PositionAt(point));
        break;
    case WM_MOUSEMOVE:
        if (!isDragging_) return;
        editor_.MoveTo(PositionAt(point), true);
        break;
    case WM_LBUTTONUP:
        if (isDragging_) ReleaseCapture();
        isDragging_ = false;
        return;
    }
    AfterMove(oldStart, oldEnd);
    ShowCaret();
}

// ---- The clipboard

bool TextField::HandleClipboard(UINT message) {
    if (message == WM_CUT || message == WM_COPY) Copy();
    if (IsReadOnly()) return true;
    if (message == WM_PASTE) Paste();
    const bool deletes = message == WM_CUT || message == WM_CLEAR;
    if (deletes && editor_.HasSelection()) ReplaceSelection({}, true);
    return true;
}

void TextField::Copy() {
    if (!editor_.HasSelection() || Has(ES_PASSWORD)) return;
    PutTextOnClipboard(Window(), OutsideText(editor_.SelectionStart(), editor_.SelectionEnd()));
}

void TextField::Paste() {
    const std::u16string text = TextFromClipboard(Window());
    if (!text.empty()) Change(text);
}

void TextField::ShowMenu(POINT onScreen) {
    if (onScreen.x == -1 && onScreen.y == -1) {
        const RECT caret = CaretPlace();
        onScreen = {caret.left, caret.bottom};
        ClientToScreen(Window(), &onScreen);
    }
    ShowTextMenu(Window(), onScreen,
                 {.canUndo = editor_.CanUndo() && !IsReadOnly(),
                  .hasSelection = editor_.HasSelection(),
                  .canChange = !IsReadOnly(),
                  .length = editor_.Text().Length()});
}

// ---- Caret and painting

int TextField::PositionAt(POINT client) const {
    const POINT origin = Origin();
    const TextLayout& layout = editor_.Layout();
    const int line = layout.LineAt(client.y - origin.y);
    return layout.PositionAt(editor_.Text().Units(), line, client.x - origin.x);
}

RECT TextField::CaretPlace() const {
    const TextLayout& layout = editor_.Layout();
    const TextLine& line = layout.Lines()[static_cast<size_t>(layout.LineOf(editor_.Caret()))];
    const POINT origin = Origin();
    const int x = origin.x + layout.XOf(editor_.Caret());
    return {x, origin.y + line.top, x + 1, origin.y + line.top + line.Height()};
}

void TextField::StartBlinking() {
    if (!HasFocus()) return;
    isCaretShown_ = true;
    SetTimer(Window(), kBlinkTimer, kBlinkTime, nullptr);
}

void TextField::Blink() {
    isCaretShown_ = !isCaretShown_;
    const RECT caret = CaretPlace();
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
    if (arrangedStyle_ != Style()) Arrange();
    PaintPaper(dc, client);
    textColour_ = IsEnabled() ? GetTextColor(dc) : GetSysColor(COLOR_GRAYTEXT);
    SetBkMode(dc, TRANSPARENT);
    const POINT origin = Origin();
    for (const TextLine& line : editor_.Layout().Lines()) {
        const int top = origin.y + line.top;
        if (top < client.bottom && top + line.Height() > 0) PaintLine(dc, line, origin);
    }
    if (isCaretShown_ && HasFocus()) FillArea(dc, CaretPlace(), textColour_);
}

void TextField::PaintLine(HDC dc, const TextLine& line, POINT origin) {
    const TextLayout& layout = editor_.Layout();
    const int index = layout.LineOf(line.start);
    const int top = origin.y + line.top;
    const auto xOf = [&](int position) { return origin.x + layout.XIn(index, position); };

    const bool isSelected = ShowsSelection();
    const int from =
        isSelected ? std::clamp(editor_.SelectionStart(), line.start, line.end) : line.end;
    const int to = isSelected ? std::clamp(editor_.SelectionEnd(), line.start, line.end) : line.end;
    if (from < to)
        FillArea(dc, {xOf(from), top, xOf(to), top + line.Height()}, GetSysColor(COLOR_HIGHLIGHT));

    // Pieces of one format that are selected as a whole or not at all; a tab stands alone.
    const std::u16string& units = editor_.Text().Units();
    const WCHAR mask = Has(ES_PASSWORD) ? u'\u25CF' : u'\0';
    int runEnd = 0;
    for (const FormatRun& run : editor_.Text().Runs()) {
        const int runStart = runEnd;
        runEnd += run.length;
        for (int start = std::max(runStart, line.start); start < std::min(runEnd, line.end);) {
            int end = std::min(runEnd, line.end);
            for (const int border : {from, to})
                if (border > start) end = std::min(end, border);
            const size_t tab = units.find(u'\t', static_cast<size_t>(start));
            if (tab < static_cast<size_t>(end)) end = std::max(static_cast<int>(tab), start + 1);
            const bool isInside = start >= from && start < to;
            SelectObject(dc, measure_.Font(run.format));
            SetTextColor(dc, isInside ? GetSysColor(COLOR_HIGHLIGHTTEXT) : InkOf(run.format));
            std::u16string piece =
                units.substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
            if (mask) piece.assign(piece.size(), mask);
            const int ascent = measure_.HeightOf(run.format).ascent;
            if (piece[0] != u'\t')
                ExtTextOut(dc, xOf(start), top + line.ascent - ascent, 0, nullptr, piece.data(),
                           static_cast<UINT>(piece.size()), nullptr);
            start = end;
        }
    }
}

} // namespace platform
