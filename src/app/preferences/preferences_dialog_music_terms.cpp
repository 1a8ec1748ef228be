#include "app/preferences/preferences_dialog_music_terms.h"

#include "app/mainwindow/dialog_owner.h"
#include "components/music_terms.h"
#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/keys.h"
#include "texts/audio_export.h"
#include "texts/preferences.h"

#include <algorithm>

namespace {

enum Control {
    kMenus = 5108,
    kMenuName = 5104,
    kRenameMenu = 9839,
    kNewMenu = 5101,
    kDeleteMenu = 5106,
    kTerms = 5111,
    kText = 5113,
    kRenameTerm = 9840,
    kMusicFont = 5118,
    kKey = 5116,
    kNewTerm = 5120,
    kDeleteTerm = 5127,
    kDown = 5122,
    kUp = 5125,
};

std::vector<MusicTerms>& GetMenus() {
    return MusicTermsList::Get().GetMenus();
}

} // namespace

PreferencesDialogMusicTerms::PreferencesDialogMusicTerms(GuiPropertySheet* sheet,
                                                         Preferences& preferences,
                                                         DialogOwner& dialogs)
    : PreferencesPage(ResId(3905_dialog), sheet, Texts::MusicTermsPage, preferences),
      dialogs_(dialogs) {}

PreferencesDialogMusicTerms::~PreferencesDialogMusicTerms() = default;

void PreferencesDialogMusicTerms::BuildControls() {
    menus_ = std::make_unique<GuiListBox>(this, this, kMenus);
    terms_ = std::make_unique<GuiListBox>(this, this, kTerms);
    menuName_ = std::make_unique<EditControl>(this, this, kMenuName);
    text_ = std::make_unique<EditControl>(this, this, kText);
    key_ = std::make_unique<HotKeyControl>(this, kKey, this);
    ListMenus(0);
}

// --- What is shown ---

// A list that is being filled may not have followed its menus or words yet.
MusicTerms* PreferencesDialogMusicTerms::GetMenu() const {
    const auto row = static_cast<size_t>(menus_->GetSelection()); // none is the largest number
    return row < GetMenus().size() ? &GetMenus()[row] : nullptr;
}

MusicTerm* PreferencesDialogMusicTerms::GetTerm() const {
    MusicTerms* const menu = GetMenu();
    const auto row = static_cast<size_t>(terms_->GetSelection());
    return menu && row < menu->terms.size() ? &menu->terms[row] : nullptr;
}

void PreferencesDialogMusicTerms::ListMenus(int selected) {
    menus_->Clear();
    for (const MusicTerms& menu : GetMenus())
        menus_->AddString(menu.name);
    menus_->SetSelection(std::min(selected, menus_->GetCount() - 1));
    const MusicTerms* const menu = GetMenu();
    menuName_->SetText(menu ? menu->name : String());
    ListTerms(0);
}

void PreferencesDialogMusicTerms::ListTerms(int selected) {
    terms_->SetRedraw(false);
    terms_->Clear();
    if (const MusicTerms* const menu = GetMenu())
        for (const MusicTerm& term : menu->terms)
            terms_->AddString(term.text);
    terms_->SetSelection(std::min(selected, terms_->GetCount() - 1));
    terms_->SetRedraw(true);
    ShowTerm();
}

void PreferencesDialogMusicTerms::ShowTerm() {
    const MusicTerm* const term = GetTerm();
    text_->SetText(term ? term->text : String());
    CheckButton(kMusicFont, term && term->usesMusicFont);
    key_->SetHotKey(term ? term->hotKey : KeyCode());
    EnableControls();
}

// Without a menu, terms have no place.
void PreferencesDialogMusicTerms::EnableControls() {
    const bool hasMenu = GetMenu();
    const bool hasTerm = GetTerm();
    EnableControl(kMenuName, hasMenu);
    EnableControl(kDeleteMenu, hasMenu);
    EnableControl(kRenameMenu, hasMenu && menuName_->GetText().IsNotEmpty());
    EnableControl(kNewTerm, hasMenu);
    for (const int id : {kText, kMusicFont, kKey, kDeleteTerm})
        EnableControl(id, hasTerm);
    EnableControl(kRenameTerm, hasTerm && text_->GetText().IsNotEmpty());
    EnableControl(kUp, hasTerm && terms_->GetSelection() > 0);
    EnableControl(kDown, hasTerm && terms_->GetSelection() < terms_->GetCount() - 1);
}

void PreferencesDialogMusicTerms::OnListSelectionChanged(GuiListBox* list) {
    if (list == menus_.get())
        ListMenus(std::max(menus_->GetSelection(), 0));
    else
        ShowTerm();
}

// --- Changes ---

void PreferencesDialogMusicTerms::AddMenu() {
    GetMenus().push_back({ResId(Texts::NewTermMenu).GetString(), {}});
    ListMenus(static_cast<int>(GetMenus().size()) - 1);
    menuName_->SetFocus();
    menuName_->SelectAll();
}

void PreferencesDialogMusicTerms::DeleteMenu() {
    const int row = menus_->GetSelection();
    if (row < 0 || !dialogs_.AskYesNo(ResId(Texts::DeleteTermMenu).GetString())) return;
    GetMenus().erase(GetMenus().begin() + row);
    ListMenus(row);
}

void PreferencesDialogMusicTerms::RenameMenu() {
    if (menuName_->GetText().IsEmpty() || !GetMenu()) return;
    GetMenu()->name = menuName_->GetText();
    isChanged_ = true;
    ListMenus(menus_->GetSelection());
}

void PreferencesDialogMusicTerms::AddTerm() {
    MusicTerms* const menu = GetMenu();
    if (!menu) return;
    menu->terms.push_back(
        {ResId(Texts::NewTerm).GetString(), IsButtonChecked(kMusicFont), KeyCode()});
    ListTerms(static_cast<int>(menu->terms.size()) - 1);
    text_->SetFocus();
    text_->SelectAll();
}

void PreferencesDialogMusicTerms::DeleteTerm() {
    const int row = terms_->GetSelection();
    if (!GetTerm()) return;
    GetMenu()->terms.erase(GetMenu()->terms.begin() + row);
    ListTerms(std::max(row - 1, 0));
}

void PreferencesDialogMusicTerms::RenameTerm() {
    if (text_->GetText().IsEmpty() || !GetTerm()) return;
    GetTerm()->text = text_->GetText();
    isChanged_ = true;
    ListTerms(terms_->GetSelection());
}

// What is typed over the name that a new menu or word begins with needs no button.
void PreferencesDialogMusicTerms::NameNewEntries() {
    const String newMenu = ResId(Texts::NewTermMenu);
    const String newTerm = ResId(Texts::NewTerm);
    const MusicTerms* const menu = GetMenu();
    if (menu && menu->name == newMenu && menuName_->GetText() != newMenu) RenameMenu();
    const MusicTerm* const term = GetTerm();
    if (term && term->text == newTerm && text_->GetText() != newTerm) RenameTerm();
}

void PreferencesDialogMusicTerms::MoveTerm(int distance) {
    const int row = terms_->GetSelection();
    const int place = row + distance;
    if (!GetTerm() || place < 0 || place >= terms_->GetCount()) return;
    std::vector<MusicTerm>& terms = GetMenu()->terms;
    std::swap(terms[static_cast<size_t>(row)], terms[static_cast<size_t>(place)]);
    ListTerms(place);
}

bool PreferencesDialogMusicTerms::OnCommand(int id, int, HWND) {
    switch (id) {
    case kNewMenu:
        AddMenu();
        break;
    case kDeleteMenu:
        DeleteMenu();
        break;
    case kRenameMenu:
        RenameMenu();
        break;
    case kNewTerm:
        AddTerm();
        break;
    case kDeleteTerm:
        DeleteTerm();
        break;
    case kRenameTerm:
        RenameTerm();
        break;
    case kUp:
        MoveTerm(-1);
        break;
    case kDown:
        MoveTerm(1);
        break;
    case kMusicFont:
        if (MusicTerm* const term = GetTerm()) term->usesMusicFont = IsButtonChecked(kMusicFont);
        break;
    default:
        return false;
    }
    isChanged_ = true;
    return false;
}

// Erasing keys take the key away.
LRESULT PreferencesDialogMusicTerms::OnHotKey(HotKeyControl*, KeyCode key, int) {
    const int code = key.GetKey();
    if (code == VK_SHIFT || code == VK_CONTROL || code == VK_MENU || !GetTerm()) return 0;
    const bool isErased = key == KeyCode(VK_BACK) || key.WithoutModifiers() == KeyCode(VK_DELETE);
    GetTerm()->hotKey = isErased ? KeyCode() : key;
    key_->SetHotKey(GetTerm()->hotKey);
    isChanged_ = true;
    return 0;
}

bool PreferencesDialogMusicTerms::Apply() {
    NameNewEntries();
    if (!isChanged_ || MusicTermsList::Get().SaveComponent()) return true;
    ShowMessage(String(ResId(Texts::CannotCreate), GetTitle()));
    return false;
}
