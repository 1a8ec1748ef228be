#pragma once

#include "platform/controls/control.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/text/text_editor.h"

namespace platform {

// The window around a TextEditor: keys, mouse, caret, scrolling, clipboard and painting. EDIT and
// RichEdit add their formats, messages and notifications.
class TextField : public Control {
public:
    ~TextField() override;

protected:
    static constexpr int kMargin = 3; // beside the text, in pixels

    explicit TextField(bool pairsLineEnds) : pairsLineEnds_(pairsLineEnds) {}

    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void FontChanged() override;

    // ---- What the two differ in
    virtual void TextChanged() = 0;
    virtual void SelectionChanged() {}
    virtual bool Accepts(WCHAR) const { return true; }
    virtual COLORREF InkOf(FormatId) const { return textColour_; }
    virtual void PaintPaper(HDC dc, const RECT& client);

    bool IsMultiLine() const;
    bool IsReadOnly() const;
    FontMeasure& Measure() { return measure_; }
    TextFlow Flow() const;

    // Positions as messages carry them: EDIT counts a line end as the two units of CR LF.
    int ToOutside(int position) const;
    int FromOutside(int position) const;
    std::u16string OutsideText(int start, int end, std::u16string_view lineEnd = u"\r\n") const;

    void SetText(std::u16string_view text);
    void ReplaceSelection(std::u16string_view text, bool canUndo);
    void Select(int anchor, int caret); // without scrolling
    void Arrange();                     // after a change of text, size, font or style
    void ShowCaret();                   // scrolls it into view
    void SetLimit(int limit) { limit_ = limit > 0 ? limit : kNoLimit; }
    void HideSelection(bool hide);
    void Undo();
    void Redo();
    // Before each message is handled: most of them end what an input method has not finished.
    void LeaveComposition(UINT message);

    TextEditor editor_;

private:
    static constexpr int kNoLimit = INT32_MAX;

    void Change(std::u16string_view typed); // what a user typed or pasted
    void Changed();
    void AfterMove(int oldStart, int oldEnd);
    std::u16string Fitting(std::u16string_view text) const;

    LRESULT DialogCode(const MSG* message) const;
    // The messages that carry positions and lines.
    LRESULT HandlePositions(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown);
    LRESULT HandleRequest(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT GetSelection(DWORD* start, DWORD* end) const;
    void SetSelection(int start, int end);
    int LineIndex(int line) const;
    int LineLength(int position) const;
    LRESULT CopyLine(size_t line, WCHAR* target) const;
    bool HandleKey(int key);
    void HandleCharacter(WCHAR character);
    void Compose(std::u16string_view text);
    void HandleMouse(UINT message, POINT point);
    bool HandleWheel(WPARAM wParam);
    void HandleScroll(bool isVertical, int code);
    bool HandleClipboard(UINT message);
    void Copy();
    void Paste();
    void ShowMenu(POINT onScreen);

    POINT Origin() const; // of the text's (0, 0) in the client area
    int PositionAt(POINT client) const;
    RECT CaretPlace() const;
    void ScrollTo(int x, int y);
    void UpdateScrollBars();
    void StartBlinking();
    void StopBlinking();
    void Blink(UINT_PTR timer);

    // Characters of one format that are selected as a whole or not at all; a tab stands alone.
    struct Piece {
        int start;
        int end;
        FormatId format;
        bool isSelected;
    };
    bool ShowsSelection() const;
    std::vector<Piece> PiecesOf(const TextLine& line) const;
    void PaintLine(HDC dc, const TextLine& line, POINT origin);
    void PaintOrderedLine(HDC dc, const TextLine& line, POINT origin);
    void UnderlineComposition(HDC dc, const TextLine& line, POINT origin);

    FontMeasure measure_;
    bool pairsLineEnds_;
    int limit_ = kNoLimit;
    std::vector<int> tabStops_; // pixels
    int scrollX_ = 0;
    int scrollY_ = 0;
    bool isCaretShown_ = false;
    bool isSelectionHidden_ = false;
    bool isDragging_ = false;
    bool isModified_ = false;
    DWORD arrangedStyle_ = 0;
    COLORREF textColour_ = 0;
};

} // namespace platform
