/*
 * Turns window messages into calls on a TextEditor and shows the result. Handle first removes an
 * unfinished composition if the message calls for it, then offers the message to HandlePositions,
 * its own cases, HandleRequest and at last the base class. After an edit, Changed arranges the
 * text anew and tells of the change, and then ShowCaret can work on the new layout. Plain moves go
 * through AfterMove instead, which compares the selection with the ends saved before the move.
 * User input is held to the limit and to ES_READONLY on its way here, while the owner's messages
 * can go past both.
 */
#include "platform/controls/text/text_field.h"

#include <algorithm>

#include "platform/controls.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/controls/text/text_menu.h"
#include "platform/display/display.h"
#include "platform/ime.h"
#include "platform/rich_edit.h"
#include "platform/window.h"
#include "platform/window/input_queue.h"

namespace platform {

namespace {

bool IsHeld(int key) {
    // The sign bit tells that the key is down.
    return GetKeyState(key) < 0;
}

// What an input method has not finished is no part of the text yet.
bool EndsComposition(UINT message) {
    // Messages that only read, such as WM_GETTEXT, are not among these and leave the composition
    // standing.
    constexpr UINT messages[] = {WM_KEYDOWN,
                                 WM_CHAR,
                                 WM_LBUTTONDOWN,
                                 WM_LBUTTONDBLCLK,
                                 WM_SETTEXT,
                                 WM_CUT,
                                 WM_COPY,
                                 WM_PASTE,
                                 WM_CLEAR,
                                 WM_UNDO,
                                 EM_UNDO,
                                 EM_REDO,
                                 EM_REPLACESEL,
                                 EM_EXSETSEL,
                                 EM_SETSEL,
                                 EM_STREAMIN,
                                 EM_SETCHARFORMAT,
                                 WM_KILLFOCUS,
                                 WM_IME_ENDCOMPOSITION};
    return std::ranges::find(messages, message) != std::end(messages);
}

} // namespace

TextField::~TextField() = default;

void TextField::Created(const CREATESTRUCT& creation) {
    // Format 0 stands for the control's own font; FontChanged sets it again under the same number.
    measure_.SetFont(0, Font());
    // Goes to the editor directly, so the first text causes no TextChanged or SelectionChanged.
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
    // Text that is set as a whole counts as unmodified until the next edit.
    isModified_ = false;
    scrollX_ = scrollY_ = 0;
    Changed();
}

// Neither the limit nor ES_READONLY is looked at here, so EM_REPLACESEL also changes a full or
// read-only field. HandleClipboard tests for read-only before it calls this.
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

void TextField::Redo() {
    if (!editor_.Redo()) return;
    Changed();
    ShowCaret();
}

// As much of it as the limit leaves room for; a single line takes no second one.
std::u16string TextField::Fitting(std::u16string_view text) const {
    std::u16string fitting = InsideText(text);
    // Without a line feed, find answers npos and the smaller value leaves the text whole; "ab\ncd"
    // becomes "ab".
    if (!IsMultiLine()) fitting.resize(std::min(fitting.find(u'\n'), fitting.size()));
    // The selection is about to be replaced and takes no room: with a limit of 10, 8 characters
    // and 3 of them selected, 5 are kept and 5 more fit.
    const int kept = editor_.Text().Length() - (editor_.SelectionEnd() - editor_.SelectionStart());
    // Text that the owner set may already be longer than the limit, which would make the room
    // negative.
    const auto room = static_cast<size_t>(std::max(limit_ - kept, 0));
    fitting.resize(std::min(fitting.size(), room));
    return fitting;
}

void TextField::Change(std::u16string_view typed) {
    const std::u16string fitting = Fitting(typed);
    // When nothing of the text fits, the selection, the undo list and isModified_ stay as they
    // were.
    if (fitting.size() < typed.size() && fitting.empty()) {
        NotifyCommand(EN_MAXTEXT);
        return;
    }
    // A single unit joins the typing before it in the undo list; longer text becomes a step of its
    // own.
    typed.size() == 1 ? editor_.Type(fitting) : editor_.Replace(fitting);
    isModified_ = true;
    Changed();
    ShowCaret();
}

void TextField::Changed() {
    // Comes first, since the layout still describes the old text.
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
    // A key or mouse move that changes neither end causes no redraw and no SelectionChanged.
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

// ---- Messages

LRESULT TextField::DialogCode(const MSG* message) const {
    // A dialog selects all of a line when it gives the focus to its field, but not a long text:
    // the next key would replace it.
    LRESULT code = DLGC_WANTCHARS | DLGC_WANTARROWS | (IsMultiLine() ? 0 : DLGC_HASSETSEL);
    // The message is null when the dialog asks in general and not about one key.
    const bool isReturn = message && message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    // Only a multi-line field with ES_WANTRETURN claims Return; otherwise it is left to the
    // dialog's default button.
    if (isReturn && IsMultiLine() && Has(ES_WANTRETURN)) code |= DLGC_WANTMESSAGE;
    return code;
}

LRESULT TextField::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // Has to come before anything else looks at the text, so that positions and the selection no
    // longer count the composed characters.
    LeaveComposition(message);
    bool isKnown = false;
    // Zero is a proper result, so isKnown tells whether the message was handled.
    const LRESULT result = HandlePositions(message, wParam, lParam, isKnown);
    if (isKnown) return result;

    // Read as signed values, because a drag can leave the window to the left or the top. Only the
    // mouse and menu cases use the point.
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode(reinterpret_cast<const MSG*>(lParam));
    case WM_SIZE:
    case WM_STYLECHANGED:
        Arrange();
        return 0;
    case WM_SETFOCUS:
        StartBlinking();
        Redraw();
        return 0;
    case WM_KILLFOCUS:
        StopBlinking();
        return 0;
    case WM_TIMER:
        Blink(wParam);
        return 0;
    case WM_KEYDOWN:
        // Keys that HandleKey turns down still get their default treatment.
        return HandleKey(static_cast<int>(wParam)) ? 0 : Default(message, wParam, lParam);
    case WM_CHAR:
        HandleCharacter(static_cast<WCHAR>(wParam));
        return 0;
    case WM_IME_COMPOSITION:
        // The text comes from the input queue, not from the parameters of the message.
        if (!IsReadOnly()) Compose(InputQueue::Get().Composition());
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_MOUSEMOVE:
    case WM_LBUTTONUP:
        HandleMouse(message, point);
        return 0;
    case WM_CAPTURECHANGED:
        // Another window may take the capture in the middle of a drag, and then no button-up
        // arrives here.
        isDragging_ = false;
        return 0;
    case WM_MOUSEWHEEL:
        return HandleWheel(wParam) ? 0 : Default(message, wParam, lParam);
    case WM_VSCROLL:
    case WM_HSCROLL:
        HandleScroll(message == WM_VSCROLL, LOWORD(wParam));
        return 0;
    case WM_CONTEXTMENU:
        ShowMenu(point);
        return 0;
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT TextField::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        SetText(lParam ? reinterpret_cast<const WCHAR*>(lParam) : u"");
        return TRUE;
    case WM_GETTEXTLENGTH:
        // Measured on the same outside form that WM_GETTEXT copies, so that a buffer of this size
        // and one more for the zero holds it all.
        return static_cast<LRESULT>(OutsideText(0, editor_.Text().Length()).size());
    case WM_GETTEXT:
        return CopyOut(OutsideText(0, editor_.Text().Length()), reinterpret_cast<WCHAR*>(lParam),
                       wParam);
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE:
    case WM_CLEAR:
        return HandleClipboard(message);
    case WM_UNDO:
    case EM_UNDO:
        Undo();
        return TRUE;
    case EM_REDO:
        Redo();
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
        // Stops arrive in quarters of a letter's width, for which the "x" of format 0 is taken:
        // with an "x" of 6 pixels, a stop of 32 lies at 48.
        const int letter = measure_.Advance(0, u"x", 1);
        for (int& stop : tabStops_)
            stop = stop * letter / 4;
        Arrange();
        return TRUE;
    }
    case EM_SETREADONLY:
        // The style itself holds the state, and IsReadOnly asks for it each time.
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
    // Kept for AfterMove, which can't tell what moved once the editor has changed.
    const int oldStart = editor_.SelectionStart();
    const int oldEnd = editor_.SelectionEnd();
    const int lineHeight = editor_.Layout().Lines()[0].Height();
    // A page is one line less than fits, so that a line of the old view stays in sight. With a
    // height of 100 and lines of 16 that is 5; a very low field still moves by 1.
    const int page = std::max<int>(Client().bottom / lineHeight - 1, 1);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        // In a right-to-left line the left key goes forward: key == VK_RIGHT is false, which
        // differs from true.
        editor_.Move(isControl ? Step::Word : Step::Character,
                     (key == VK_RIGHT) != editor_.IsRightToLeft(), isShift);
        break;
    case VK_HOME:
    case VK_END:
        editor_.Move(isControl ? Step::Text : Step::LineEnd, key == VK_END, isShift);
        break;
    case VK_UP:
    case VK_DOWN:
        // A single line has nothing above or below, so these keys step by a character there.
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
        // Shift+Insert pastes and Ctrl+Insert copies; Insert alone answers false and goes on to
        // Default.
        return isShift ? HandleClipboard(WM_PASTE) : isControl && HandleClipboard(WM_COPY);
    case VK_DELETE:
        // True means that the key is used up, although nothing was deleted.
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
    // Only the keys that move the caret get here; the others have returned.
    AfterMove(oldStart, oldEnd);
    ShowCaret();
    return true;
}

void TextField::HandleCharacter(WCHAR character) {
    // Control characters count from Ctrl+A as 1, so the two names without a value are 25 for
    // Ctrl+Y and 26 for Ctrl+Z.
    enum : WCHAR { SelectAll = 1, CopyText = 3, PasteText = 22, CutText = 24, RedoEdit, UndoEdit };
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
    // Selecting all and copying come before this, since they work in a read-only field too.
    // Pasting and cutting make the test in HandleClipboard.
    if (IsReadOnly()) return;
    if (character == UndoEdit) return Undo();
    if (character == RedoEdit) return Redo();
    if (character == VK_BACK || character == kDeleteWord) {
        using Step = TextEditor::Step;
        editor_.Delete(character == VK_BACK ? Step::Character : Step::Word, false);
        isModified_ = true;
        Changed();
        return ShowCaret();
    }
    // Return arrives as u'\r' but is kept as u'\n', like each line end in the text.
    const bool isLineEnd = character == u'\r' || character == u'\n';
    const bool isText = character >= u' ' || isLineEnd || character == u'\t';
    // Of the characters below the blank, only line ends and tabs remain, and a single line refuses
    // these as well.
    if (!isText || (character < u' ' && !IsMultiLine())) return;
    if (!Accepts(character)) return;
    Change(isLineEnd ? u"\n" : std::u16string_view(&character, 1));
}

void TextField::LeaveComposition(UINT message) {
    // Composing an empty text takes the unfinished characters out again.
    if (editor_.ComposedLength() > 0 && EndsComposition(message)) Compose({});
}

void TextField::Compose(std::u16string_view text) {
    editor_.Compose(Fitting(text));
    Changed();
    ShowCaret();
    // An empty text ends the composition, and there is no place to report.
    if (text.empty()) return;
    RECT caret = CaretPlace();
    // The rectangle is mapped as its two corner points, from the window to the screen.
    MapWindowPoints(Window(), nullptr, reinterpret_cast<POINT*>(&caret), 2);
    Display::Get().SetTextPlace(caret);
}

void TextField::HandleMouse(UINT message, POINT point) {
    const int oldStart = editor_.SelectionStart();
    const int oldEnd = editor_.SelectionEnd();
    switch (message) {
    case WM_LBUTTONDOWN:
        SetFocus(Window());
        // With the capture, moves and the button-up still arrive when the pointer is outside the
        // window.
        SetCapture(Window());
        isDragging_ = true;
        // With Shift held the anchor stays and the click extends the selection.
        editor_.MoveTo(PositionAt(point), IsHeld(VK_SHIFT));
        break;
    case WM_LBUTTONDBLCLK:
        editor_.SelectWordAt(PositionAt(point));
        break;
    case WM_MOUSEMOVE:
        // Moves without a drag must not touch the selection.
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
    // Copying precedes the read-only test, so WM_CUT in a read-only field still copies but deletes
    // nothing.
    if (message == WM_CUT || message == WM_COPY) Copy();
    if (IsReadOnly()) return true;
    if (message == WM_PASTE) Paste();
    const bool deletes = message == WM_CUT || message == WM_CLEAR;
    // Without a selection there is nothing to take out, and the field must not be marked as
    // modified.
    if (deletes && editor_.HasSelection()) ReplaceSelection({}, true);
    return true;
}

void TextField::Copy() {
    // The characters of a password field never reach the clipboard from here, neither by copying
    // nor by cutting.
    if (!editor_.HasSelection() || Has(ES_PASSWORD)) return;
    PutTextOnClipboard(Window(), OutsideText(editor_.SelectionStart(), editor_.SelectionEnd()));
}

void TextField::Paste() {
    const std::u16string text = TextFromClipboard(Window());
    // Passing on an empty text would delete the selection.
    if (!text.empty()) Change(text);
}

void TextField::ShowMenu(POINT onScreen) {
    // Both coordinates are -1 when the menu was called from the keyboard; it then opens beneath
    // the caret.
    if (onScreen.x == -1 && onScreen.y == -1) {
        const RECT caret = CaretPlace();
        onScreen = {caret.left, caret.bottom};
        ClientToScreen(Window(), &onScreen);
    }
    // In a read-only field undoing is not offered even if there are edits to take back.
    ShowTextMenu(Window(), onScreen,
                 {.canUndo = editor_.CanUndo() && !IsReadOnly(),
                  .hasSelection = editor_.HasSelection(),
                  .canChange = !IsReadOnly(),
                  .length = editor_.Text().Length()});
}

} // namespace platform
