/*
 * Declares a text field whose characters refer by FormatId to formats kept in one FormatTable, and
 * which overrides the text field's hooks for ink, paper and changes.
 */
#pragma once

#include "platform/controls/text/format_table.h"
#include "platform/controls/text/text_field.h"

// The methods take these only by reference, so the names suffice here; code that reads their
// members needs the full definitions.
struct CHARFORMAT2;
struct EDITSTREAM;
struct GETTEXTEX;

namespace platform {

// RichEdit20W: a field whose characters have formats of their own.
class RichEditControl : public TextField {
public:
    RichEditControl();

protected:
    void Created(const CREATESTRUCT& creation) override;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void FontChanged() override;
    void TextChanged() override;
    void SelectionChanged() override;
    COLORREF InkOf(FormatId format) const override;
    void PaintPaper(HDC dc, const RECT& client) override;

private:
    void SetFormat(const CHARFORMAT2& wanted, WPARAM scope);
    void GetFormat(CHARFORMAT2& format, bool ofSelection) const;
    LRESULT StreamIn(EDITSTREAM& stream);
    LRESULT StreamOut(EDITSTREAM& stream) const;
    LRESULT CopyText(const GETTEXTEX& request, void* target) const;
    void RequestSize();

    FormatTable formats_;
    DWORD events_ = 0; // ENM_ bits
    DWORD languageOptions_ = 0x02;
    COLORREF paper_ = 0;
    // A flag of its own, since 0 in paper_ is also a real colour, black.
    bool hasOwnPaper_ = false;
};

} // namespace platform
