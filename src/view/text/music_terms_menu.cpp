/*
 * Shows musical terms as a menu in several columns, drawn in their own fonts. The constructor adds
 * an item for a term under the id of a command, counted from FirstMusicTerm; when an item is
 * measured or drawn, its id is turned back into an index and so into the term. The terms, font and
 * style are kept as references and must outlive the menu.
 */
#include "view/text/music_terms_menu.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "core/font_face.h"
#include "graphics/graphic_surface.h"
#include "graphics/gui_font.h"
#include "gui/default_font.h"
#include "gui/screen.h"
#include "platform/window.h"
#include "score/housestyle/text_style.h"
#include "components/music_terms.h"

#include <algorithm>

namespace {

// There are commands for this many terms; further ones in the list get no item.
constexpr int kMostTerms = Command::LastMusicTerm - Command::FirstMusicTerm + 1;
constexpr int kLongestColumn = 19;
constexpr int kTextSize = 20; // pixels, as all below
constexpr int kMusicSize = 26;
constexpr int kRoomForStems = 6; // notes are higher than letters
constexpr int kRaised = 4;

// Far enough from the word.
String KeyText(const MusicTerm& term) {
    return term.hotKey == KeyCode() ? String() : u"      " + term.hotKey.ToString();
}

int SideMargin() {
    return GetSystemMetrics(SM_CXMENUCHECK);
}

} // namespace

MusicTermsMenu::MusicTermsMenu(const MusicTerms& terms, const FontFace& musicFont,
                               const TextStyle& style, MenuOwner& owner)
    : GuiMenu(true), terms_(terms), musicFont_(musicFont), style_(style) {
    SetOwner(&owner);
    const int count = std::min(static_cast<int>(terms.terms.size()), kMostTerms);
    // Fills as few columns as the longest one allows, then evens them out. For 40 terms there are
    // 39 / 19 + 1 = 3 columns of 39 / 3 + 1 = 14 rows, so new columns begin at items 14 and 28.
    // Taking one off first keeps 19 terms in one column, and no terms still give one row, so
    // nothing is divided by zero.
    const int columns = std::max(count - 1, 0) / kLongestColumn + 1;
    const int rows = std::max(count - 1, 0) / columns + 1;
    for (int i = 0; i < count; ++i)
        AppendOwnerDrawnItem(CommandTable::Get().GetId(Command::FirstMusicTerm + i),
                             i > 0 && i % rows == 0);
}

int MusicTermsMenu::IndexOfId(int id) {
    // Checks the range of commands but not the length of a list, which FindTerm does for its own.
    const int index = CommandTable::Get().FindCommandById(id) - Command::FirstMusicTerm;
    return index >= 0 && index < kMostTerms ? index : -1;
}

const MusicTerm* MusicTermsMenu::FindTerm(int id) const {
    const int index = IndexOfId(id);
    return index >= 0 && index < static_cast<int>(terms_.terms.size())
               ? &terms_.terms[static_cast<size_t>(index)]
               : nullptr;
}

GuiFont MusicTermsMenu::FontOf(const MusicTerm& term) const {
    FontSpec spec;
    spec.faceName = term.usesMusicFont ? musicFont_.GetName() : style_.GetFontName();
    spec.size = term.usesMusicFont ? kMusicSize : kTextSize;
    spec.bold = term.usesMusicFont ? musicFont_.IsBold() : style_.HasFlag(TextStyle::Bold);
    spec.italic = term.usesMusicFont ? musicFont_.IsItalic() : style_.HasFlag(TextStyle::Italic);
    return GuiFont(spec);
}

void MusicTermsMenu::MeasureItem(int command, int, int& width, int& height) {
    const MusicTerm* const term = FindTerm(command);
    if (!term) return;
    const TextExtent word = FontOf(*term).GetExtent(term->text, true);
    const TextExtent key = GetDefaultGuiFont().GetExtent(KeyText(*term), true);
    width = word.width + key.width + 2 * SideMargin();
    height = std::max(word.height, key.height) + (term->usesMusicFont ? kRoomForStems : 0);
}

void MusicTermsMenu::DrawItem(int command, GraphicSurface& surface, const RECT& place,
                              bool isSelected, bool, bool) {
    const MusicTerm* const term = FindTerm(command);
    if (!term) return;
    surface.FillRect(place, GetSystemColour(isSelected ? COLOR_HIGHLIGHT : COLOR_MENU));
    const GuiColor ink = GetSystemColour(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT);

    // Texts stand on their baselines.
    const auto draw = [&](int x, int raised, const String& text, const GuiFont& font) {
        const int height = font.GetExtent(text, true).height;
        // Centres the text in the height of the item and then raises it. In an item from 100 to
        // 130, a text 20 high and raised by 4 stands at 130 - 5 - 4 = 121.
        const int y = place.bottom - (place.bottom - place.top - height) / 2 - raised;
        surface.DrawString(x, y, text, font, ink);
    };
    // The flag counts as one more pixel for terms in the music font.
    draw(place.left + SideMargin(), kRaised + term->usesMusicFont, term->text, FontOf(*term));
    const String key = KeyText(*term);
    const GuiFont& keyFont = GetDefaultGuiFont();
    draw(place.right - keyFont.GetExtent(key, true).width - SideMargin(), kRaised, key, keyFont);
}
