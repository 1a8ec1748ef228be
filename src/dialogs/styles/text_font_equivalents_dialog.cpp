/*
 * Edits a table of fonts, each with an ordered list of equivalents, on a page of a property sheet.
 * The left list's selected text is the key by which the handlers find a font's entry in tables_.
 * Each change goes straight into that shared table and sets isChanged; ShowEquivalents then
 * rebuilds the other list from the table and updates the buttons. Apply has the table saved if it
 * was changed.
 */
#include "dialogs/styles/text_font_equivalents_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/choose_font_dialog.h"
#include "dialogs/styles/font_equivalents.h"
#include "gui/controls/gui_list_box.h"
#include "texts/text_styles.h"

#include <algorithm>
#include <utility>

namespace {

enum Control {
    kEquivalents = 2001,
    kFonts = 2002,
    kRemoveEquivalent = 2013,
    kRemoveFont = 2015,
    kMoveUp = 2045,
    kMoveDown = 2047,
    kAddFont = 2054,
    kAddEquivalent = 2056,
    kChooseFont = 2062,
    kChooseEquivalent = 2064,
    kNewFont = 2076,
    kNewEquivalent = 2080,
};

} // namespace

TextFontEquivalentsDialog::TextFontEquivalentsDialog(GuiPropertySheet* sheet,
                                                     FontEquivalents& fonts)
    : PropertySheetPage(ResId(9838_dialog), sheet, ResId(Texts::TextFontsPage)), tables_(fonts) {}

TextFontEquivalentsDialog::~TextFontEquivalentsDialog() = default;

void TextFontEquivalentsDialog::BuildControls() {
    fonts_ = std::make_unique<GuiListBox>(this, this, kFonts);
    equivalents_ = std::make_unique<GuiListBox>(this, this, kEquivalents);
    for (const FontEquivalents::Substitution& each : tables_.substitutions)
        fonts_->AddString(each.font);
    fonts_->SetSelection(0);
    ShowEquivalents(0);
}

void TextFontEquivalentsDialog::OnListSelectionChanged(GuiListBox* list) {
    // Both lists report here. Another font needs its own equivalents shown; another equivalent
    // only affects the buttons.
    if (list == fonts_.get())
        ShowEquivalents(0);
    else
        UpdateButtons();
}

// A place behind the last one means the last.
void TextFontEquivalentsDialog::ShowEquivalents(int selected) {
    equivalents_->Clear();
    // Null when no listed font is selected; the list of equivalents then stays empty and disabled.
    const auto* const font = tables_.FindSubstitution(fonts_->GetSelectedText());
    equivalents_->Enable(font);
    for (int i = 0; font && i < font->equivalents.Count(); ++i)
        equivalents_->AddString(font->equivalents[i]);
    // An empty list gives -1, no selection. After the last of three rows is removed, a requested 2
    // becomes 1.
    equivalents_->SetSelection(std::min(selected, equivalents_->GetCount() - 1));
    UpdateButtons();
}

void TextFontEquivalentsDialog::UpdateButtons() {
    const int row = equivalents_->GetSelection();
    const bool hasFont = fonts_->GetSelection() >= 0;
    EnableControl(kMoveUp, row > 0);
    EnableControl(kMoveDown, row >= 0 && row < equivalents_->GetCount() - 1);
    EnableControl(kRemoveEquivalent, row >= 0);
    EnableControl(kRemoveFont, hasFont);
    EnableControl(kAddEquivalent, hasFont);
}

// Returns an empty name for refused input, after telling the user why, so callers just stop.
// Refusing names already listed matters because entries are found and removed by name.
String TextFontEquivalentsDialog::TakeNew(int field, const GuiListBox& list) {
    const String name = GetControlText(field);
    bool isThere = false;
    for (int i = 0; i < list.GetCount(); ++i)
        isThere |= list.GetText(i) == name;
    if (name.IsNotEmpty() && !isThere) return name;
    ShowMessage(name.IsEmpty() ? ResId(Texts::TypeFontName) : ResId(Texts::FontIsListed));
    return String();
}

void TextFontEquivalentsDialog::AddFont() {
    const String name = TakeNew(kNewFont, *fonts_);
    if (name.IsEmpty()) return;
    tables_.substitutions.push_back({name, {}});
    tables_.isChanged = true;
    // Uses the row that AddString returns instead of assuming that the name went to the end.
    fonts_->SetSelection(fonts_->AddString(name));
    ShowEquivalents(0);
}

void TextFontEquivalentsDialog::AddEquivalent() {
    auto* const font = tables_.FindSubstitution(fonts_->GetSelectedText());
    // Without a selected font the field is not even read, so no message appears.
    const String name = font ? TakeNew(kNewEquivalent, *equivalents_) : String();
    if (name.IsEmpty()) return;
    font->equivalents.Append(name);
    tables_.isChanged = true;
    ShowEquivalents(font->equivalents.Count() - 1);
}

void TextFontEquivalentsDialog::RemoveFont() {
    const int row = fonts_->GetSelection();
    if (row < 0) return;
    // Read before the row is deleted, since the table entry is found by this text and not by its
    // row.
    const String name = fonts_->GetSelectedText();
    std::erase_if(tables_.substitutions, [&](const auto& each) { return each.font == name; });
    tables_.isChanged = true;
    fonts_->DeleteString(row);
    // Selects the font that moved up into this row, or the new last one; when none is left, -1
    // makes ShowEquivalents clear the other list.
    fonts_->SetSelection(std::min(row, fonts_->GetCount() - 1));
    ShowEquivalents(0);
}

void TextFontEquivalentsDialog::RemoveEquivalent() {
    auto* const font = tables_.FindSubstitution(fonts_->GetSelectedText());
    const int row = equivalents_->GetSelection();
    if (!font || row < 0) return;
    const String name = equivalents_->GetSelectedText();
    // Copies all but the selected name, so every entry with that text goes, not just the selected
    // row.
    StringList kept;
    for (const String& each : font->equivalents)
        if (each != name) kept.Append(each);
    font->equivalents = kept;
    tables_.isChanged = true;
    ShowEquivalents(row);
}

// Swaps the selected equivalent with its neighbour; `by` is -1 for up and 1 for down. Rows of the
// list box serve as indices into the table here, so the list box must keep the order in which
// ShowEquivalents adds them.
void TextFontEquivalentsDialog::MoveEquivalent(int by) {
    auto* const font = tables_.FindSubstitution(fonts_->GetSelectedText());
    const int from = equivalents_->GetSelection();
    const int to = from + by;
    // Also rejects a move past either end, so the swap stays within the list whatever state the
    // buttons are in.
    if (!font || from < 0 || to < 0 || to >= font->equivalents.Count()) return;
    std::swap(font->equivalents[from], font->equivalents[to]);
    tables_.isChanged = true;
    // The selection follows the moved name, so pressing the button again moves the same one
    // further.
    ShowEquivalents(to);
}

bool TextFontEquivalentsDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kMoveUp:
        MoveEquivalent(-1);
        break;
    case kMoveDown:
        MoveEquivalent(1);
        break;
    case kRemoveEquivalent:
        RemoveEquivalent();
        break;
    case kRemoveFont:
        RemoveFont();
        break;
    case kAddFont:
        AddFont();
        break;
    case kAddEquivalent:
        AddEquivalent();
        break;
    case kChooseFont:
        // Nothing enters the table at this point; that takes the add button, whose handler reads
        // the field through TakeNew.
        ChooseFontInto(*this, kNewFont);
        break;
    case kChooseEquivalent:
        ChooseFontInto(*this, kNewEquivalent);
        break;
    }
    return true;
}

// Both pages of these tables store them all.
bool TextFontEquivalentsDialog::Apply() {
    return tables_.SaveIfChanged();
}
