/*
 * Shows the criteria for notes and reads them back, from pitch and octave to lengths and
 * articulation marks. BuildControls makes the controls and then calls Show, which Reset also uses
 * with default values. Apply is the reverse of Show, so a change to one needs its counterpart in
 * the other. A criterion that is not set stands as row 0 in a list and as 0 in a length.
 */
#include "dialogs/filter/filter_notes_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/sr_control.h"
#include "dialogs/controls/symbol_control.h"
#include "dialogs/sounds/note_combo.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/symbol_list.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "texts/commands.h"
#include "texts/editing.h"

namespace {

enum Control {
    kPitch = 1022,
    kCount = 1025,
    kOctave = 1028,
    kWhich = 1033,
    kShortest = 1041,
    kLongest = 1042,
    kDotted = 1043,
    kWritten = 1048,
    kSounding = 1049,
    kExactly = 1112,
    kWholeChords = 1113,
};
// In the order of the marks' bits.
constexpr int kArticulations[] = {1092, 1094, 1095, 1097, 1099, 1101, 1102, 1103,
                                  1104, 1105, 1106, 1107, 1108, 1109, 1110, 1111};
// Runs parallel to kArticulations: the picture at an index belongs to the box at the same index
// there.
constexpr int kPictures[] = {1065, 1066, 1067, 1068, 1069, 1070, 1071, 1072,
                             1073, 1074, 1075, 1080, 1077, 1078, 1079, 1081};
constexpr int kPictureY = -24; // most marks stand above their origin
constexpr int kLowestOctave = -1;
constexpr int kHighestOctave = 9;
constexpr int kMostNotes = 32;

// The first row of each list takes everything.
std::optional<int> GetChoice(const GuiComboBox& box) {
    const int row = box.GetSelection();
    // Row 0 and -1, no selection, both give nothing, and row 1 gives 0. Callers whose range starts
    // elsewhere shift the result.
    return row > 0 ? std::optional(row - 1) : std::nullopt;
}

} // namespace

FilterNotesPage::FilterNotesPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings)
    : FilterPage(ResId(3335_dialog), sheet, music, settings) {}

FilterNotesPage::~FilterNotesPage() {
    painter_.AttachMusic(nullptr);
}

void FilterNotesPage::BuildControls() {
    const String any = ResId(Texts::Any);
    pitch_ = std::make_unique<NoteCombo>(this, nullptr, kPitch, false);
    // Inserted at row 0, where GetChoice expects the row that sets no limit.
    pitch_->InsertString(any, 0);
    octave_ = std::make_unique<GuiComboBox>(this, nullptr, kOctave);
    octave_->AddString(any);
    for (int octave = kLowestOctave; octave <= kHighestOctave; ++octave)
        octave_->AddString(String(octave));
    count_ = std::make_unique<GuiComboBox>(this, nullptr, kCount);
    count_->AddString(any);
    for (int count = 1; count <= kMostNotes; ++count)
        count_->AddString(String(count));
    which_ = std::make_unique<GuiComboBox>(this, nullptr, kWhich);
    // The rows have to keep the order of SelectionFilter::Notes, since Show and Apply cast between
    // row and value.
    for (const int text : {Texts::Any, Texts::TopNotesOfChords, Texts::SecondNotesOfChords,
                           Texts::ThirdNotesOfChords, Texts::BottomNotesOfChords})
        which_->AddString(ResId(text));
    const String font = GetMusic().GetTextSource().GetMusicTextFont().GetName();
    const auto makeLength = [&](int id) {
        return std::make_unique<SrControl>(this, nullptr, id, 0, font, RhythmTextForm::Sum);
    };
    shortest_ = makeLength(kShortest);
    longest_ = makeLength(kLongest);
    MakePictures();
    // Comes last, because Show uses each of the lists and lengths made above.
    Show(GetSettings().notes);
}

void FilterNotesPage::MakePictures() {
    painter_.AttachMusic(&GetMusic());
    const SymbolList& symbols = GetMusic().GetHouseStyle().Symbols();
    // The symbols from ArticulationsAbove on must have the order of the boxes, as the index is
    // simply added.
    for (int mark = 0; mark < static_cast<int>(std::size(kPictures)); ++mark)
        pictures_.push_back(std::make_unique<SymbolControl>(
            this, kPictures[mark], painter_, symbols.At(MusicSymbol::ArticulationsAbove + mark),
            SymbolControl::Stave::Hidden, kPictureY));
}

void FilterNotesPage::Show(const FilterSettings::Notes& notes) {
    pitch_->SetSelection(notes.pitchClass.value_or(-1) + 1);
    // Octaves start at -1, so octave 4 is at row 4 + 1 + 1 = 6. No octave counts as -2 and lands
    // on row 0.
    octave_->SetSelection(notes.octave.value_or(kLowestOctave - 1) - kLowestOctave + 1);
    count_->SetSelection(notes.count.value_or(0));
    which_->SetSelection(static_cast<int>(notes.which));
    shortest_->SetValue(notes.lengths.shortest.value_or(0));
    longest_->SetValue(notes.lengths.longest.value_or(0));
    CheckButton(kDotted, notes.lengths.takesDotted);
    CheckButton(kExactly, notes.lengths.isExact);
    // The two are opposites, so Apply reads only kSounding.
    CheckButton(kWritten, !notes.isSounding);
    CheckButton(kSounding, notes.isSounding);
    CheckButton(kWholeChords, notes.takesWholeChord);
    // Bit 0 is the first box: a value of 5 ticks 1092 and 1095.
    for (int mark = 0; mark < static_cast<int>(std::size(kArticulations)); ++mark)
        CheckButton(kArticulations[mark], notes.articulations >> mark & 1);
    EnableControls();
}

void FilterNotesPage::EnableControls() {
    // An exact length needs only the shortest field, so the other two turn grey. Apply still
    // stores what they hold.
    const bool isRange = !IsButtonChecked(kExactly);
    EnableControl(kLongest, isRange);
    EnableControl(kDotted, isRange);
}

bool FilterNotesPage::OnCommand(int id, int, HWND) {
    if (id == kExactly) EnableControls();
    return false;
}

void FilterNotesPage::Reset() {
    Show({});
}

bool FilterNotesPage::Apply() {
    const auto getLength = [](const SrControl& control) {
        const int length = control.GetValue();
        return length > 0 ? std::optional(length) : std::nullopt;
    };
    FilterSettings::Notes& notes = GetSettings().notes;
    notes.pitchClass = GetChoice(*pitch_);
    notes.octave = GetChoice(*octave_);
    // Row 6 comes from GetChoice as 5, and adding -1 makes it octave 4 again.
    if (notes.octave) *notes.octave += kLowestOctave;
    notes.count = GetChoice(*count_);
    // Counts start at 1, so row 3 comes from GetChoice as 2 and is raised back to 3.
    if (notes.count) ++*notes.count;
    // A list with no row selected gives -1, which max turns into row 0 before the cast.
    notes.which = static_cast<SelectionFilter::Notes>(std::max(which_->GetSelection(), 0));
    notes.isSounding = IsButtonChecked(kSounding);
    notes.takesWholeChord = IsButtonChecked(kWholeChords);
    // Filled by position, with exactness before the dots; two swapped booleans would still
    // compile.
    notes.lengths = {getLength(*shortest_), getLength(*longest_), IsButtonChecked(kExactly),
                     IsButtonChecked(kDotted)};
    notes.articulations = 0;
    for (int mark = 0; mark < static_cast<int>(std::size(kArticulations)); ++mark)
        if (IsButtonChecked(kArticulations[mark])) notes.articulations |= 1 << mark;
    return true;
}
