/*
 * Adds character formats, streaming and the rich edit messages to a plain TextField. Text refers
 * to its formats by FormatId: a change looks up the old format in formats_, alters a copy, adds
 * that and gives the new id to editor_. Changes that affect existing text are followed by Arrange
 * and RequestSize. Reports of changed text, a changed selection and a wanted size go to the parent
 * if events_ asks for them, whereas focus changes are always reported.
 */
#include "platform/controls/rich_edit_control.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/base.h"
#include "platform/controls.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/rich_edit.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr UINT kUtf16Page = 1200;
constexpr DWORD kPairedLineEnds = 1; // GETTEXTEX.flags: CR LF in place of CR
constexpr int kPixelsPerInch = 96;
constexpr int kTwipsPerInch = 1440;

CharacterFormat FormatOf(HFONT font) {
    LOGFONT record{};
    GetObject(font, sizeof record, &record);
    CharacterFormat format;
    format.face = record.lfFaceName;
    // Heights go from pixels to twips: 16 pixels are 16 * 1440 / 96 = 240 twips, or 12 points. The
    // sign is dropped because a LOGFONT height may be negative.
    format.height = MulDiv(std::abs(record.lfHeight), kTwipsPerInch, kPixelsPerInch);
    // A format knows just bold or not, so weights in between are rounded to one of the two.
    format.isBold = record.lfWeight >= FW_BOLD;
    format.isItalic = record.lfItalic;
    format.isUnderlined = record.lfUnderline;
    return format;
}

// What the caller's mask names replaces what is there.
CharacterFormat WithChanges(CharacterFormat format, const CHARFORMAT2& wanted) {
    // Without its mask bit an effect keeps its value; with it, a missing effect bit switches the
    // effect off.
    const auto effect = [&](DWORD mask, DWORD bit, bool& value) {
        if (wanted.dwMask & mask) value = wanted.dwEffects & bit;
    };
    effect(CFM_BOLD, CFE_BOLD, format.isBold);
    effect(CFM_ITALIC, CFE_ITALIC, format.isItalic);
    effect(CFM_UNDERLINE, CFE_UNDERLINE, format.isUnderlined);
    // In twips, 20 to a point, so the smallest size is one point.
    if (wanted.dwMask & CFM_SIZE) format.height = std::clamp(wanted.yHeight, 20, 32760);
    if (wanted.dwMask & CFM_FACE) {
        // A name that fills the whole array has no terminator; the search then stops at the
        // array's end.
        const auto end = std::ranges::find(wanted.szFaceName, u'\0');
        format.face.assign(std::begin(wanted.szFaceName), end);
    }
    if (wanted.dwMask & CFM_CHARSET) format.characterSet = wanted.bCharSet;
    if (wanted.dwMask & CFM_COLOR) {
        // CFE_AUTOCOLOR means that the text has no colour of its own, and InkOf then asks
        // TextField. The colour is stored all the same.
        format.hasOwnColour = !(wanted.dwEffects & CFE_AUTOCOLOR);
        format.colour = wanted.crTextColor;
    }
    return format;
}

// The mask bits of what is the same in both.
DWORD SameParts(const CharacterFormat& a, const CharacterFormat& b) {
    // GetFormat uses this to find what a selection has in common. Two formats count as the same in
    // colour if both the colour and the flag for having one agree.
    return (a.isBold == b.isBold ? CFM_BOLD : 0) | (a.isItalic == b.isItalic ? CFM_ITALIC : 0) |
           (a.isUnderlined == b.isUnderlined ? CFM_UNDERLINE : 0) |
           (a.height == b.height ? CFM_SIZE : 0) | (a.face == b.face ? CFM_FACE : 0) |
           (a.characterSet == b.characterSet ? CFM_CHARSET : 0) |
           (a.hasOwnColour == b.hasOwnColour && a.colour == b.colour ? CFM_COLOR : 0);
}

} // namespace

RichEditControl::RichEditControl() : TextField(false), formats_(Measure()) {
    // Puts the font's format in first, so that there is one before any text or format message
    // arrives.
    formats_.Add(FormatOf(Font()));
}

void RichEditControl::Created(const CREATESTRUCT& creation) {
    if (creation.lpszName) SetText(creation.lpszName);
    Arrange();
}

// The font is that of all text, whatever it had before.
void RichEditControl::FontChanged() {
    const FormatId id = formats_.Add(FormatOf(Font()));
    // Ignores the old id, so that all text ends up with the one new format.
    editor_.ChangeAllFormats([&](FormatId) { return id; });
    Arrange();
}

// ---- Formats

void RichEditControl::SetFormat(const CHARFORMAT2& wanted, WPARAM scope) {
    // Works on one format at a time, so runs keep what the mask leaves out: a bold and a plain run
    // that both turn red stay bold and plain.
    const auto change = [&](FormatId id) {
        return formats_.Add(WithChanges(formats_[id], wanted));
    };
    scope& SCF_SELECTION ? editor_.ChangeFormat(change) : editor_.ChangeAllFormats(change);
    // Without a selection no existing text has changed, so neither the layout nor the wanted size
    // can differ.
    if (!editor_.HasSelection() && (scope & SCF_SELECTION)) return;
    Arrange();
    RequestSize();
}

void RichEditControl::GetFormat(CHARFORMAT2& target, bool ofSelection) const {
    FormatId id = editor_.TypingFormat();
    // Comparing a format with itself sets the bits for all its parts; this is the answer when
    // there is no selection to examine.
    DWORD mask = SameParts(formats_[id], formats_[id]);
    if (ofSelection && editor_.HasSelection()) {
        const StyledText chosen =
            editor_.Text().Copy(editor_.SelectionStart(), editor_.SelectionEnd());
        // A selection is never empty here, so there is a first run to take as the measure for the
        // others.
        id = chosen.Runs()[0].format;
        // Starts from the full mask and takes away what differs from the first run. Bold text of
        // 12 points followed by plain text of 12 points loses CFM_BOLD and keeps CFM_SIZE.
        for (const FormatRun& run : chosen.Runs())
            mask &= SameParts(formats_[id], formats_[run.format]);
    }
    const CharacterFormat& format = formats_[id];
    target.dwMask = mask;
    // These values are those of the first run even where the selection is mixed, so a caller has
    // to go by dwMask.
    target.dwEffects = (format.isBold ? CFE_BOLD : 0) | (format.isItalic ? CFE_ITALIC : 0) |
                       (format.isUnderlined ? CFE_UNDERLINE : 0) |
                       (format.hasOwnColour ? 0 : CFE_AUTOCOLOR);
    target.yHeight = format.height;
    target.yOffset = 0;
    target.crTextColor = format.colour;
    target.bCharSet = format.characterSet;
    target.bPitchAndFamily = 0;
    CopyOut(format.face, target.szFaceName, std::size(target.szFaceName));
}

// ---- Texts

LRESULT RichEditControl::StreamIn(EDITSTREAM& stream) {
    std::u16string text;
    BYTE buffer[4096];
    LONG moved = 0;
    do {
        moved = 0;
        stream.dwError = stream.pfnCallback(stream.dwCookie, buffer, sizeof buffer, &moved);
        // The count comes from the caller's function; a value outside the buffer would make the
        // copy below read past its end.
        moved = std::clamp<LONG>(moved, 0, sizeof buffer);
        const size_t length = text.size();
        // The bytes are taken as UTF-16, two to a unit.
        text.resize(length + static_cast<size_t>(moved) / sizeof(WCHAR));
        std::memcpy(text.data() + length, buffer, (text.size() - length) * sizeof(WCHAR));
        // Callbacks answer an error for a full buffer too; only an empty one is the end.
    } while (moved == static_cast<LONG>(sizeof buffer));
    // The old text is replaced in one go, after the reading is over.
    SetText(text);
    return static_cast<LRESULT>(text.size());
}

LRESULT RichEditControl::StreamOut(EDITSTREAM& stream) const {
    std::u16string text = OutsideText(0, editor_.Text().Length());
    auto* bytes = reinterpret_cast<BYTE*>(text.data());
    LONG left = static_cast<LONG>(text.size() * sizeof(WCHAR));
    // The callback may take less than it was offered; the next round then begins where it stopped.
    // An error or a count of zero ends the loop, which would otherwise never finish.
    while (left > 0) {
        constexpr LONG kBlock = 4096;
        LONG moved = 0;
        stream.dwError = stream.pfnCallback(stream.dwCookie, bytes, std::min(left, kBlock), &moved);
        if (stream.dwError || moved <= 0) break;
        bytes += moved;
        left -= moved;
    }
    return static_cast<LRESULT>(text.size());
}

LRESULT RichEditControl::CopyText(const GETTEXTEX& request, void* target) const {
    const std::u16string text =
        OutsideText(0, editor_.Text().Length(), request.flags & kPairedLineEnds ? u"\r\n" : u"\r");
    // The size in the request counts bytes, but CopyOut is given UTF-16 units, hence the division.
    if (request.codepage == kUtf16Page)
        return CopyOut(text, static_cast<WCHAR*>(target), request.cb / sizeof(WCHAR));
    auto* bytes = static_cast<char*>(target);
    if (request.cb == 0) return 0;
    const int length =
        WideCharToMultiByte(request.codepage, 0, text.data(), static_cast<int>(text.size()), bytes,
                            static_cast<int>(request.cb) - 1, nullptr, nullptr);
    bytes[length] = 0;
    return length;
}

// ---- Messages

LRESULT RichEditControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    LeaveComposition(message);
    switch (message) {
    case EM_EXGETSEL:
        *reinterpret_cast<CHARRANGE*>(lParam) = {editor_.SelectionStart(), editor_.SelectionEnd()};
        return 0;
    case EM_EXSETSEL: {
        const auto& range = *reinterpret_cast<const CHARRANGE*>(lParam);
        // A negative end stands for the end of the text, so 0 and -1 select everything.
        Select(range.cpMin, range.cpMax < 0 ? editor_.Text().Length() : range.cpMax);
        return editor_.SelectionEnd();
    }
    case EM_GETCHARFORMAT:
        GetFormat(*reinterpret_cast<CHARFORMAT2*>(lParam), wParam & SCF_SELECTION);
        // Read after GetFormat has filled the record, so this is the mask of the parts the text
        // has in common.
        return reinterpret_cast<const CHARFORMAT2*>(lParam)->dwMask;
    case EM_SETCHARFORMAT:
        SetFormat(*reinterpret_cast<const CHARFORMAT2*>(lParam), wParam);
        return TRUE;
    case EM_STREAMIN:
        return StreamIn(*reinterpret_cast<EDITSTREAM*>(lParam));
    case EM_STREAMOUT:
        return StreamOut(*reinterpret_cast<EDITSTREAM*>(lParam));
    case EM_GETTEXTEX:
        return CopyText(*reinterpret_cast<const GETTEXTEX*>(wParam),
                        reinterpret_cast<void*>(lParam));
    case EM_GETTEXTLENGTHEX: {
        const auto& request = *reinterpret_cast<const GETTEXTLENGTHEX*>(wParam);
        // Has to treat line ends as CopyText does, or the length wouldn't fit the text fetched
        // afterwards: two letters with a line end between them are 3 units with CR and 4 with CR
        // LF.
        const bool isPaired = request.flags & kPairedLineEnds;
        return static_cast<LRESULT>(
            OutsideText(0, editor_.Text().Length(), isPaired ? u"\r\n" : u"\r").size());
    }
    case EM_FINDWORDBREAK:
        return editor_.WordBreak(static_cast<int>(lParam), wParam == WB_MOVEWORDRIGHT);
    case EM_HIDESELECTION:
        HideSelection(wParam != 0);
        return 0;
    case EM_SETBKGNDCOLOR: {
        const COLORREF previous = hasOwnPaper_ ? paper_ : GetSysColor(COLOR_WINDOW);
        // A wParam other than zero goes back to the system's window colour; the colour passed
        // along is kept but not used for painting.
        hasOwnPaper_ = wParam == 0;
        paper_ = static_cast<COLORREF>(lParam);
        Redraw();
        return previous;
    }
    case EM_SETEVENTMASK:
        // Answers the previous mask, so a caller can silence the reports for a while and then put
        // it back.
        return std::exchange(events_, static_cast<DWORD>(lParam));
    case EM_REQUESTRESIZE:
        RequestSize();
        return 0;
    case EM_SETLANGOPTIONS:
        languageOptions_ = static_cast<DWORD>(lParam);
        return 1;
    case EM_GETLANGOPTIONS:
        return languageOptions_;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        // TextField goes first, so the parent hears of the change once the control has dealt with
        // it.
        TextField::Handle(message, wParam, lParam);
        NotifyCommand(message == WM_SETFOCUS ? EN_SETFOCUS : EN_KILLFOCUS);
        return 0;
    default:
        return TextField::Handle(message, wParam, lParam);
    }
}

void RichEditControl::TextChanged() {
    if (events_ & ENM_CHANGE) NotifyCommand(EN_CHANGE);
    // Not tied to ENM_CHANGE: RequestSize looks at its own bit of the mask.
    RequestSize();
}

void RichEditControl::SelectionChanged() {
    if (!(events_ & ENM_SELCHANGE)) return;
    SELCHANGE record{};
    record.chrg = {editor_.SelectionStart(), editor_.SelectionEnd()};
    // Comes out as 1 with a selection and 0 without one.
    record.seltyp = editor_.HasSelection();
    Notify(EN_SELCHANGE, record);
}

// Tells the size that would show all text without wrapping it.
void RichEditControl::RequestSize() {
    if (!(events_ & ENM_REQUESTRESIZE)) return;
    // Works on a copy and builds a layout of its own, so the wrapping and the lines on screen stay
    // as they are.
    TextFlow flow = Flow();
    flow.wraps = false;
    flow.emptyFormat = editor_.TypingFormat();
    TextLayout natural;
    natural.Build(editor_.Text(), flow, Measure());
    REQRESIZE record{};
    // The layout measures the bare text, so the margins on both sides are added to its width.
    record.rc = {0, 0, natural.Width() + 2 * kMargin, natural.Height() + 2};
    Notify(EN_REQUESTRESIZE, record);
}

// ---- Painting

COLORREF RichEditControl::InkOf(FormatId id) const {
    const CharacterFormat& format = formats_[id];
    // Text without a colour of its own is left to TextField, so it follows the control's usual
    // ink.
    return format.hasOwnColour ? format.colour : TextField::InkOf(id);
}

void RichEditControl::PaintPaper(HDC dc, const RECT& client) {
    FillArea(dc, client, hasOwnPaper_ ? paper_ : GetSysColor(COLOR_WINDOW));
    SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
}

} // namespace platform
