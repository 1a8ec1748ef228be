/*
 * Edits the words that playback understands in a score, in two lists: those for staves and those
 * for the whole system. The dialog works on copies made by its constructor, and cell edits,
 * additions, deletions and moves change only these and set isChanged_. Accept() checks both
 * copies, adds the hidden words again and puts the copies in place of the score's lists within one
 * edit. What the value cells show and accept is looked up by the category of the row's word, so a
 * change of meaning alters the whole row.
 */
#include "dialogs/sounds/playback_dictionary_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/sounds/keyword_values.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/playback/keyword_edits.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "texts/gui.h"
#include "texts/playback_dictionary.h"
#include "texts/sounds.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

using Category = MusicKeyword::Category;

enum Control {
    kList = 101,
    kAdd = 103,
    kDelete = 104,
    kMoveUp = 105,
    kMoveDown = 106,
    kSystemWords = 1000,
    kStaveWords = 1001,
};

// These have to stay in the order of kColumns. ShowRow() also counts through them from Word to
// SecondLabel, so a new column has to lie between those two or move the end of that loop.
enum Column {
    Word,
    CaseSensitive,
    EndOfWord,
    Pattern,
    Meaning,
    First,
    FirstLabel,
    Second,
    SecondLabel
};

// The kind given here for the two value columns is only a placeholder, since
// WordList::GetCellKind() chooses one for each row.
const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::WordColumn, 105, ListCellKind::Text},
    {Texts::CaseColumn, 40, ListCellKind::YesNo},
    {Texts::WholeColumn, 40, ListCellKind::YesNo},
    {Texts::PatternColumn, 40, ListCellKind::YesNo},
    {Texts::MeansColumn, 115, ListCellKind::Choice},
    {Texts::ValueColumn, 70, ListCellKind::Action},
    {Texts::UnitColumn, 110, ListCellKind::Plain},
    {Texts::ValueColumn, 70, ListCellKind::Action},
    {Texts::UnitColumn, 75, ListCellKind::Plain},
};

constexpr int kFirstCategoryText = 1100;
// The first entry of each table is also the meaning that AddWord() gives to a word that isn't
// copied from another.
constexpr Category kStaveCategories[] = {Category::Volume,      Category::VolumeChange,
                                         Category::LengthScale, Category::Patch,
                                         Category::NamedPatch,  Category::ControlChange};
constexpr Category kSystemCategories[] = {Category::Tempo,     Category::TempoChange,
                                          Category::Metronome, Category::Swing,
                                          Category::Ritard,    Category::RepeatBehaviour};

// Outlives the dialog, so that the next one opens with the list that was shown last.
bool lastShowedStaves = false;

// The texts follow the numbering of the categories, so the two have to be kept in the same order.
// None and whatever comes after it have no name and give an empty string.
String NameOf(Category category) {
    const int number = static_cast<int>(category);
    return number < static_cast<int>(Category::None) ? String(ResId(kFirstCategoryText + number))
                                                     : String();
}

// What a value is edited with depends on the meaning of its word.
class WordList : public VellomarListViewControl {
public:
    using CategoryFinder = std::function<Category(int row)>;
    // The list asks for the category each time instead of keeping it, so it follows edits, moves
    // and deletions without being told.
    WordList(EventWindow* dialog, CategoryFinder findCategory)
        : VellomarListViewControl(dialog, kList, nullptr, kColumns, true),
          findCategory_(std::move(findCategory)) {}

private:
    ListCellKind GetCellKind(int row, int column) const override {
        if (column != First && column != Second)
            return VellomarListViewControl::GetCellKind(row, column);
        // Each meaning has up to two values, and the column picks which of them is described.
        const KeywordValue& value = GetKeywordValue(findCategory_(row), column == Second);
        switch (value.kind) {
        case KeywordValue::Kind::Number:
            return ListCellKind::Number;
        case KeywordValue::Kind::Choice:
            return ListCellKind::Choice;
        case KeywordValue::Kind::Switch:
            return ListCellKind::Action;
        case KeywordValue::Kind::None:
            break;
        }
        return ListCellKind::Plain;
    }

    // The arrows count in the last decimal.
    void GetCellSpinRange(int column, int row, int& minimum, int& maximum, int& step) override {
        const KeywordValue& value = GetKeywordValue(findCategory_(row), column == Second);
        // Has to be set before the conversions below, as ToSteps() and FormatSpinValue() scale by
        // it. It stays in force for the cell being edited.
        decimals_ = value.decimals;
        minimum = ToSteps(value.minimum);
        maximum = ToSteps(value.maximum);
        step = ToSteps(value.step);
    }
    // The reverse of ToSteps(): with two decimals, 125 steps are shown as 1.25.
    String FormatSpinValue(int value) override {
        return String(value / std::pow(10.0, decimals_), decimals_, false);
    }
    int ParseSpinValue(const String& text) override { return ToSteps(TypedNumber(text)); }
    // Spin controls count in whole numbers, so values are scaled by their decimals: 1.25 with two
    // decimals is 125 steps. Rounding matters, because 0.29 * 100 falls just short of 29 and a
    // plain cast would give 28.
    int ToSteps(double value) const {
        return static_cast<int>(std::lround(value * std::pow(10.0, decimals_)));
    }

    CategoryFinder findCategory_;
    int decimals_ = 0; // of the number that is edited
};

String YesOrNo(bool isYes) {
    return ResId(isYes ? Texts::Yes : Texts::No);
}

// Takes over only entries of type MusicKeyword. WordAt() relies on this for its cast, and
// KeepOtherWords() brings the MIDI keywords back at the end.
KeywordList CopyOf(const KeywordList& words) {
    KeywordList copies;
    for (const auto& word : words)
        if (const auto* const entry = As<MusicKeyword>(word))
            copies.push_back(std::make_unique<MusicKeyword>(*entry));
    return copies;
}

// Words without a meaning of their own don't show, but stay.
void KeepOtherWords(const KeywordList& from, KeywordList& to) {
    // They are copied and not moved, since the score's list still owns its entries at this point.
    // They end up after all the words that were shown.
    for (const auto& word : from)
        if (const auto* const other = dynamic_cast<const MIDIKeyword*>(word.get()))
            to.push_back(std::make_unique<MIDIKeyword>(*other));
}

} // namespace

PlaybackDictionaryDialog::PlaybackDictionaryDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(770_dialog), parent), music_(music),
      staveWords_(CopyOf(music.GetPlaybackData().staveKeywords)),
      systemWords_(CopyOf(music.GetPlaybackData().systemKeywords)), showsStaves_(lastShowedStaves) {
}

PlaybackDictionaryDialog::~PlaybackDictionaryDialog() = default;

void PlaybackDictionaryDialog::BuildControls() {
    list_ = std::make_unique<WordList>(this, [this](int row) { return WordAt(row).category; });
    list_->SetCallback(this);
    CheckButton(showsStaves_ ? kStaveWords : kSystemWords, true);
    ShowWords();
    CentreOnParent();
}

// The cast holds because the working lists contain nothing but MusicKeyword until Accept() adds
// the others, just before the dialog closes. The row has to be valid, as it isn't checked.
MusicKeyword& PlaybackDictionaryDialog::WordAt(int row) {
    return static_cast<MusicKeyword&>(*GetWords()[row]);
}

void PlaybackDictionaryDialog::ShowWords() {
    list_->ClearItems();
    for (int row = 0; row < static_cast<int>(GetWords().size()); ++row) {
        list_->InsertItem(row, row);
        ShowRow(row);
    }
}

String PlaybackDictionaryDialog::TextOf(int row, int column) {
    const MusicKeyword& word = WordAt(row);
    const auto labelOf = [&](bool isSecond) {
        // A label of 0 means that the value has no unit, and the cell stays empty.
        const int label = GetKeywordValue(word.category, isSecond).label;
        return label ? String(ResId(label)) : String();
    };
    switch (column) {
    case Word:
        return word.GetText();
    case CaseSensitive:
        return YesOrNo(word.IsCaseSensitive());
    case EndOfWord:
        return YesOrNo(word.IsEndOfWord());
    case Pattern:
        return YesOrNo(word.IsRegExp());
    case Meaning:
        return NameOf(word.category);
    case FirstLabel:
    case SecondLabel:
        return labelOf(column == SecondLabel);
    default:
        // Only the two value columns get here.
        return ShowKeywordValue(word, column == Second, music_);
    }
}

// Renews all the cells and not just the edited one, because another meaning also changes the
// values and their units.
void PlaybackDictionaryDialog::ShowRow(int row) {
    for (int column = Word; column <= SecondLabel; ++column)
        list_->SetItemText(row, column, TextOf(row, column));
}

void PlaybackDictionaryDialog::ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo,
                                                 int row, int column) {
    // Only meanings that suit the list on show are offered, so a stave word can't be given a tempo
    // here.
    if (column == Meaning) {
        const auto add = [&](const auto& categories) {
            for (const Category category : categories)
                combo->AddString(NameOf(category));
        };
        if (showsStaves_)
            add(kStaveCategories);
        else
            add(kSystemCategories);
        return;
    }
    for (const String& choice : ListKeywordChoices(WordAt(row).category, music_))
        combo->AddString(choice);
}

// The list's own mask has whole numbers alone.
void PlaybackDictionaryDialog::ListCellEditMask(int row, int column, EditMask& mask) {
    const KeywordValue& value = GetKeywordValue(WordAt(row).category, column == Second);
    const bool isNumber =
        (column == First || column == Second) && value.kind == KeywordValue::Kind::Number;
    // Other cells keep the mask they came with; a number without decimals needs no decimal
    // characters.
    if (isNumber && value.decimals > 0)
        mask = EditMask(ResId(Texts::DecimalCharacters).GetString());
}

void PlaybackDictionaryDialog::ListCellActivated(VellomarListViewControl*, int row, int column) {
    const KeywordValue& value = GetKeywordValue(WordAt(row).category, column == Second);
    if (value.kind != KeywordValue::Kind::Switch) return;
    // Turns the switch over: 0 becomes 1, and any other value becomes 0.
    value.set(WordAt(row), value.get(WordAt(row)) == 0);
    isChanged_ = true;
    ShowRow(row);
}

void PlaybackDictionaryDialog::ListCellEdited(const String& text, int row, int column, intptr_t) {
    // Leaving a cell as it was doesn't count as a change, so that OK after merely looking through
    // the list makes no step to undo.
    if (text == TextOf(row, column)) return; // the list shows it already
    isChanged_ = true;
    MusicKeyword& word = WordAt(row);
    const EditContext own; // the copies have no history
    const bool isYes = text == YesOrNo(true);
    switch (column) {
    case Word:
        word.SetText(text, own);
        break;
    case CaseSensitive:
        word.SetCaseSensitive(isYes, own);
        break;
    case EndOfWord:
        word.SetEndOfWord(isYes, own);
        break;
    case Pattern:
        word.SetRegExp(isYes, own);
        break;
    case Meaning:
        // The list hands back only the name, so the category is found by comparing names. The
        // values are reset along with the meaning, since those of the old one may not fit it.
        for (int i = 0; i < static_cast<int>(Category::None); ++i) {
            const auto category = static_cast<Category>(i);
            if (NameOf(category) == text && category != word.category)
                ResetKeywordValues(word, category);
        }
        break;
    default:
        StoreKeywordValue(word, column == Second, text, music_);
    }
    ShowRow(row);
}

// Before the selected one, as a copy of it; else at the end.
void PlaybackDictionaryDialog::AddWord() {
    const std::vector<int> selected = list_->GetSelectedRows();
    KeywordList& words = GetWords();
    // With several rows selected the first one counts. If rows 2 and 4 are selected, the copy of
    // row 2 takes its place and the original moves to row 3.
    const int place = selected.empty() ? static_cast<int>(words.size()) : selected.front();
    auto word = selected.empty() ? std::make_unique<MusicKeyword>()
                                 : std::make_unique<MusicKeyword>(WordAt(place));
    if (selected.empty())
        ResetKeywordValues(*word, showsStaves_ ? kStaveCategories[0] : kSystemCategories[0]);
    words.insert(words.begin() + place, std::move(word));
    isChanged_ = true;
    // The rows after the new one have all shifted, so the whole list is shown again before the new
    // word is selected.
    ShowWords();
    list_->SelectCell(place, Word);
    list_->ScrollTo(place);
}

void PlaybackDictionaryDialog::DeleteWords() {
    const std::vector<int> selected = list_->GetSelectedRows();
    isChanged_ |= !selected.empty();
    // Goes from the last row to the first, as erasing shifts the rows behind: with 1 and 3
    // selected, erasing 1 first would make the old row 3 row 2.
    for (auto row = selected.rbegin(); row != selected.rend(); ++row)
        GetWords().erase(GetWords().begin() + *row);
    ShowWords();
    if (selected.empty() || GetWords().empty()) return;
    // Selects the word that has moved up into the gap, or the last one if the end was deleted.
    // With row 4 of five rows deleted, min(4, 3) selects row 3.
    const int next = std::min(selected.front(), static_cast<int>(GetWords().size()) - 1);
    list_->SelectCell(next, Word);
    list_->ScrollTo(next);
}

void PlaybackDictionaryDialog::MoveWord(int step) {
    const std::vector<int> selected = list_->GetSelectedRows();
    // Moving is defined for one word alone; with none or several selected nothing happens.
    if (selected.size() != 1) return;
    const int row = selected[0];
    const int other = row + step;
    // A word at either end stays where it is, and the dialog isn't marked as changed.
    if (other < 0 || other >= static_cast<int>(GetWords().size())) return;
    std::swap(GetWords()[row], GetWords()[other]);
    isChanged_ = true;
    ShowRow(row);
    ShowRow(other);
    // The selection goes along with the word, so pressing the button again moves the same one
    // further.
    list_->SelectCell(other, Word);
}

// Of two entries for one word the first would always win, unless they end alike.
bool PlaybackDictionaryDialog::Check(const KeywordList& words) {
    for (auto word = words.begin(); word != words.end(); ++word) {
        if ((*word)->GetText().IsEmpty()) {
            ShowMessage(ResId(Texts::EntryNeedsWord));
            return false;
        }
        // Looking only at later entries compares each pair once and keeps a word from being
        // compared with itself.
        const bool hasOther = std::any_of(word + 1, words.end(), [&](const auto& other) {
            return other->GetText() == (*word)->GetText() &&
                   other->IsEndOfWord() != (*word)->IsEndOfWord();
        });
        if (!hasOther) continue;
        ShowMessage(String(ResId(Texts::WordStandsTwice), (*word)->GetText()));
        return false;
    }
    return true;
}

void PlaybackDictionaryDialog::Accept() {
    // While a cell is being edited, OK only finishes that cell and the dialog stays open; it takes
    // a second OK to close it.
    if (list_->IsEditing()) return list_->CommitEdit();
    // Closes without starting an edit, so an untouched dictionary is not written back.
    if (!isChanged_) return EndModal(true);
    // Both lists are checked, even the one not on show. This has to precede KeepOtherWords():
    // after a failed check the dialog goes on, and its lists must still hold only words that can
    // be shown.
    if (!Check(staveWords_) || !Check(systemWords_)) return;
    const ScopedEdit edit(music_, ResId(Texts::ChangePlaybackDictionary));
    PlaybackData& playback = music_.GetPlaybackData();
    // Has to run before ReplaceKeywords(), while the score's lists still hold the words that are
    // to be kept.
    KeepOtherWords(playback.staveKeywords, staveWords_);
    KeepOtherWords(playback.systemKeywords, systemWords_);
    ReplaceKeywords(playback.staveKeywords, std::move(staveWords_), edit);
    ReplaceKeywords(playback.systemKeywords, std::move(systemWords_), edit);
    EndModal(true);
}

bool PlaybackDictionaryDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kSystemWords:
    case kStaveWords:
        // The row of an unfinished edit belongs to the list shown so far, so it has to be
        // committed before the switch; afterwards the same row would mean another word.
        list_->CommitEdit();
        showsStaves_ = lastShowedStaves = id == kStaveWords;
        ShowWords();
        break;
    case kAdd:
        AddWord();
        break;
    case kDelete:
        DeleteWords();
        break;
    case kMoveUp:
        MoveWord(-1);
        break;
    case kMoveDown:
        MoveWord(1);
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}

void PlaybackDictionaryDialog::Cancel() {
    // The first Cancel drops only the edit of a cell. The next one closes the dialog, and the
    // copies go with it while the score stays as it was.
    if (list_->IsEditing())
        list_->CancelEdit();
    else
        EndModal(false);
}
