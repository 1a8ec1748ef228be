/*
 * Runs a dialog over the worksheet data of a score, either to change the data alone or to save the
 * score into the worksheet library too. library_ decides between the two: the second constructor
 * fills it, and IsSaving asks for it. FillFields copies the score's values into the controls; on
 * OK, Validate checks what they hold and StoreValues writes it back. When saving, the category
 * list works on the index tree in worksheets_ and reports through the callbacks, and
 * SaveIntoLibrary enters the new file in the selected category.
 */
#include "app/worksheets/save_worksheet_dialog.h"

#include "app/worksheets/edit_worksheet_exercise_dialog.h"
#include "app/worksheets/worksheet_index.h"
#include "app/worksheets/worksheet_name_dialog.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "gui/controls/edit_mask.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/masked_edit_control.h"
#include "platform/dialogs.h"
#include "score/bars/bar_spacing.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_summary.h"
#include "texts/gui.h"
#include "texts/worksheets.h"

#include <algorithm>

namespace {

// FillFields and StoreValues use the same ids for both dialogs, so a control that both show needs
// the same number in both resources.
enum Control {
    kCategoryUp = 4,
    kCategoryOpen = 5,
    kLibrary = 6,
    kSourceBox = 1000,
    kWithoutQuestions = 1001,
    kWithQuestions = 1002,
    kBarsPerQuestion = 1010,
    kInstructions = 1011,
    kWorksheet = 1013,
    kDescription = 1014,
    kName = 1015,
    kCategories = 1018,
    kDifficulty = 1025,
    kTitle = 1042,
    kTemplate = 1047,
    kAnswers = 1049,
    kCategoryPath = 1050,
    kQuestionsPerSystem = 1053,
};

// The position in these two arrays is the index into studentVoices and teacherVoices of the
// options, so the order of the ids matters.
constexpr int kStudentVoices[] = {1012, 1037, 1038, 1039};
constexpr int kTeacherVoices[] = {1005, 1006, 1007, 1008};
constexpr int kTeacherVoicesTitle = 1035;

using Worksheet = MusicSummary::Worksheet;
// Ties a button to its flag. FillFields and StoreValues both walk the table, so a further flag
// takes one more row and no code.
struct Choice {
    int box;
    bool Worksheet::*value;
};
// The ways to work have to stay in front: Validate takes the first kWaysToWork rows and wants at
// least one of them checked.
constexpr Choice kChoices[] = {
    {1004, &Worksheet::studentsAtComputer},  {1003, &Worksheet::studentsOnPaper},
    {1017, &Worksheet::studentsPerform},     {1045, &Worksheet::teacherInvolved},
    {1046, &Worksheet::teacherNeedsProgram}, {1030, &Worksheet::anySize},
    {1031, &Worksheet::limitedGroupSize},    {1032, &Worksheet::individual},
    {kSourceBox, &Worksheet::hasSourceBox},  {kAnswers, &Worksheet::hasAnswerScore},
};
constexpr int kWaysToWork = 3; // the first choices

// With the titles beside them.
constexpr int kOfWorksheets[] = {1003,          1004, 1012, 1017, 1024, 1025, 1028,
                                 1029,          1030, 1031, 1032, 1034, 1037, 1038,
                                 1039,          1040, 1045, 1046, 1049, 1051, kWithoutQuestions,
                                 kWithQuestions};
constexpr int kOfQuestions[] = {1000, 1010, 1011, 1023, 1033, 1041, 1042, 1052, 1053};

constexpr int kMostQuestionsPerSystem = 8;

// The source box takes one bar that belongs to no question, and left-over bars are dropped: 18
// bars with a source box and 4 bars per question give (18 - 1) / 4 = 4. Below 1 bar per question
// the score counts as one question, which also keeps the division from zero.
int CountQuestions(const Music& music, int barsPerQuestion, bool hasSourceBox) {
    return barsPerQuestion < 1 ? 1 : (music.GetNumBars() - hasSourceBox) / barsPerQuestion;
}

} // namespace

// Leaves library_ empty, so IsSaving is false; worksheets_ and categories_ stay null as well.
SaveWorksheetDialog::SaveWorksheetDialog(GuiWindow* parent, Score& score, const PartSelection& part)
    : GuiDialog(ResId(1023_dialog), parent), score_(score), part_(part), messages_(nullptr) {}

SaveWorksheetDialog::SaveWorksheetDialog(GuiWindow* parent, Score& score, const PartSelection& part,
                                         NotAgainMessages& messages, const DiskFolder& scores)
    : GuiDialog(ResId(1009_dialog), parent), score_(score), part_(part), messages_(&messages),
      scoresFolder_(scores) {
    // From here on IsSaving is true. The index tree belongs to this dialog; the category list just
    // borrows pointers into it.
    library_.emplace(messages);
    worksheets_ = library_->LoadIndex();
}

// Stands here because the header merely declares GuiComboBox and MaskedEditControl, and unique_ptr
// needs the whole types to delete them.
SaveWorksheetDialog::~SaveWorksheetDialog() = default;

// Keeps the control alive in fields_; its text is read back later by id. The digits mask is for
// the bars per question, which GetBarsPerQuestion turns into a number.
void SaveWorksheetDialog::AddField(int id, int maxLength, const String& text) {
    const EditMask mask =
        id == kBarsPerQuestion ? EditMask(ResId(Texts::Digits).GetString()) : EditMask();
    fields_.push_back(std::make_unique<MaskedEditControl>(this, nullptr, id, mask));
    fields_.back()->SetMaxLength(maxLength);
    fields_.back()->SetText(text);
}

void SaveWorksheetDialog::BuildControls() {
    if (IsSaving())
        categories_ =
            std::make_unique<WorksheetCategoryListBox>(this, this, this, kCategories, false);
    else
        SetText(ResId(Texts::WorksheetProperties));
    FillFields();
    // Comes after FillFields, since SetRoot calls back EnableUp and EnableOpen, which ask
    // IsTemplate and so need the kind to be checked already.
    if (categories_) categories_->SetRoot(worksheets_.get());
    EnableFields();
    CentreOnParent();
}

void SaveWorksheetDialog::FillFields() {
    const MusicSummary& summary = score_.GetMusic().GetMusicSummary();
    const Worksheet& sheet = summary.worksheet;
    const WorksheetOptions& options = score_.GetMusic().GetExtras().worksheet;
    AddField(kName, 42, sheet.name);
    AddField(kTitle, 255, summary.Get(MusicSummary::Title, part_));
    AddField(kDescription, 255, sheet.description);
    AddField(kDifficulty, 100, sheet.difficultyLevel);
    AddField(kBarsPerQuestion, 2, String(options.barsPerQuestion));
    SetControlText(kInstructions, options.exerciseInstructions);

    questionsPerSystem_ = std::make_unique<GuiComboBox>(this, nullptr, kQuestionsPerSystem);
    questionsPerSystem_->AddString(ResId(Texts::AutomaticQuestionsPerSystem));
    for (int i = 1; i <= kMostQuestionsPerSystem; ++i)
        questionsPerSystem_->AddString(String(i));
    // Entry 0 is the automatic choice and entry n means n questions, so the selection is the
    // stored number itself. A stored 12 shows as 8.
    questionsPerSystem_->SetSelection(
        std::clamp(options.questionsPerSystem, 0, kMostQuestionsPerSystem));

    for (const Choice& choice : kChoices)
        CheckButton(choice.box, sheet.*choice.value);
    CheckButton(sheet.isDatafile ? kWithQuestions : kWithoutQuestions, true);
    // The id arrays have four places, so the options must not have more voices than that.
    for (size_t i = 0; i < options.studentVoices.size(); ++i) {
        CheckButton(kStudentVoices[i], options.studentVoices[i]);
        CheckButton(kTeacherVoices[i], options.teacherVoices[i]);
    }
    const bool isTemplate = sheet.type == static_cast<int32_t>(WorksheetKind::Template);
    if (IsSaving()) CheckButton(isTemplate ? kTemplate : kWorksheet, true);
}

// When saving, the user chooses the kind by button; otherwise the type stored in the score decides
// and cannot be changed here.
bool SaveWorksheetDialog::IsTemplate() const {
    if (IsSaving()) return IsButtonChecked(kTemplate);
    return score_.GetMusic().GetMusicSummary().worksheet.type ==
           static_cast<int32_t>(WorksheetKind::Template);
}

bool SaveWorksheetDialog::HasQuestions() const {
    return !IsTemplate() && IsButtonChecked(kWithQuestions);
}

int SaveWorksheetDialog::GetBarsPerQuestion() const {
    return GetControlText(kBarsPerQuestion).ToInt();
}

// Has to run after a change of the kind, the questions or the answers. The order counts:
// kOfWorksheets sets the answers box first, and the teacher's voices then depend on both the kind
// and that box.
void SaveWorksheetDialog::EnableFields() {
    const bool isWorksheet = !IsTemplate();
    for (const int id : kOfWorksheets)
        EnableControl(id, isWorksheet);
    if (IsSaving())
        for (const int id : {kCategories, kCategoryPath})
            EnableControl(id, isWorksheet);
    for (const int id : kOfQuestions)
        EnableControl(id, HasQuestions());
    const bool hasAnswers = isWorksheet && IsButtonChecked(kAnswers);
    for (const int id : kTeacherVoices)
        EnableControl(id, hasAnswers);
    EnableControl(kTeacherVoicesTitle, hasAnswers);
    // The list reports its buttons anew, and EnableUp and EnableOpen add the test for a template,
    // so both buttons go grey with the list.
    if (categories_) categories_->UpdateButtons();
    UpdateOk();
}

void SaveWorksheetDialog::UpdateOk() {
    // The order of the tests matters: without saving there is no categories_ to ask. A template
    // needs no category.
    EnableControl(IDOK, !IsSaving() || IsTemplate() || categories_->CanChooseSelected());
}

void SaveWorksheetDialog::OnListSelectionChanged(GuiListBox*) {
    categories_->OnSelectionChanged();
    UpdateOk();
}

void SaveWorksheetDialog::OnListDoubleClicked(GuiListBox*) {
    categories_->Open();
    UpdateOk();
}

void SaveWorksheetDialog::EnableUp(bool on) {
    EnableControl(kCategoryUp, on && !IsTemplate());
}

void SaveWorksheetDialog::EnableOpen(bool on) {
    EnableControl(kCategoryOpen, on && !IsTemplate());
}

void SaveWorksheetDialog::PathChanged(const String& path) {
    SetControlText(kCategoryPath, path);
}

// Gathers what is missing into one message, separated by commas, and checks the length of the
// score once nothing is missing.
bool SaveWorksheetDialog::Validate() {
    const auto isAnyChecked = [this](const auto& boxes, auto boxOf) {
        return std::ranges::any_of(boxes,
                                   [&](const auto& box) { return IsButtonChecked(boxOf(box)); });
    };
    const String name = GetControlText(kName);
    // A name with a double quote counts as missing too; the reason is then added behind the list.
    const bool hasQuote = !NameHasNoQuote(name);
    String missing;
    const auto add = [&](bool isMissing, int text) {
        if (!isMissing) return;
        missing += (missing.IsEmpty() ? u""_s : u", "_s) + ResId(text).GetString();
    };
    add(name.IsEmpty() || hasQuote, Texts::MissingWorksheetName);
    if (!IsTemplate()) {
        const std::span<const Choice> ways(kChoices, kWaysToWork);
        add(!isAnyChecked(ways, [](const Choice& way) { return way.box; }),
            Texts::MissingWayToWork);
        add(!isAnyChecked(kStudentVoices, [](int box) { return box; }), Texts::MissingStudentVoice);
    }
    add(HasQuestions() && GetBarsPerQuestion() <= 0, Texts::MissingBarsPerQuestion);
    if (missing.IsNotEmpty()) {
        if (hasQuote) missing += u".  "_s + ResId(Texts::NameHasDoubleQuotes).GetString();
        ShowMessage(ResId(Texts::StillMissing).GetString() + missing);
        return false;
    }
    // A question has to fit into the bars besides the source box: of 5 bars with a source box 4
    // are left, so 4 bars per question pass and 5 do not.
    const int bars = score_.GetMusic().GetNumBars() - IsButtonChecked(kSourceBox);
    if (!HasQuestions() || GetBarsPerQuestion() <= bars) return true;
    ShowMessage(ResId(Texts::ScoreShorterThanQuestion));
    return false;
}

void SaveWorksheetDialog::StoreValues() {
    Music& music = score_.GetMusic();
    MusicSummary& summary = music.GetMusicSummary();
    const String title = GetControlText(kTitle);
    // An unchanged title is not set again, so that nobody is notified for nothing.
    if (title != summary.Get(MusicSummary::Title, part_)) {
        const EditContext edit(part_.part); // no step of the history
        summary.Set(MusicSummary::Title, title, edit);
        music.NotifyChanges(edit);
    }
    Worksheet& sheet = summary.worksheet;
    sheet.name = GetControlText(kName);
    sheet.description = GetControlText(kDescription);
    sheet.difficultyLevel = GetControlText(kDifficulty);
    sheet.isDatafile = IsButtonChecked(kWithQuestions);
    for (const Choice& choice : kChoices)
        sheet.*choice.value = IsButtonChecked(choice.box);
    // Without saving the type stays as it is, since IsTemplate reads it from this very field.
    if (IsSaving())
        sheet.type =
            static_cast<int32_t>(IsTemplate() ? WorksheetKind::Template : WorksheetKind::Worksheet);
    WorksheetOptions& options = music.GetExtras().worksheet;
    options.exerciseInstructions = GetControlText(kInstructions);
    options.barsPerQuestion = GetBarsPerQuestion();
    // A negative selection, when no entry is chosen, becomes 0, the automatic choice.
    options.questionsPerSystem = std::max(questionsPerSystem_->GetSelection(), 0);
    for (size_t i = 0; i < options.studentVoices.size(); ++i) {
        options.studentVoices[i] = IsButtonChecked(kStudentVoices[i]);
        options.teacherVoices[i] = IsButtonChecked(kTeacherVoices[i]);
    }
    // Has to come after the options and the flags above, from which it is worked out.
    sheet.numQuestions = CountQuestions(music, options.barsPerQuestion, sheet.hasSourceBox);
    score_.SetModified(true);
}

// False keeps the dialog open. The file name is settled before StoreValues, so giving up there
// leaves the score unchanged.
bool SaveWorksheetDialog::SaveIntoLibrary() {
    const WorksheetKind kind = IsTemplate() ? WorksheetKind::Template : WorksheetKind::Worksheet;
    const std::optional<String> file = library_->ChooseFileName(*this, kind, GetControlText(kName));
    if (!file) return false;
    // The values must be in the score before AddScore is given it.
    StoreValues();
    if (!library_->AddScore(kind, *file, score_)) return false;
    // The node lies in the tree of worksheets_, so the entry added to it goes out with SaveIndex
    // below. Templates get no entry in the index.
    TreeNode* const category = categories_->GetSelectedNode();
    if (kind == WorksheetKind::Template || !category) return true;
    WorksheetIndex::AddUserFile(*category, *file, GetControlText(kName));
    // The score is in the library by now, so a failure here brings a message but still counts as
    // saved.
    if (!library_->SaveIndex(*worksheets_)) ShowMessage(ResId(Texts::CannotSaveWorksheetList));
    return true;
}

// If a worksheet was chosen to be opened, this dialog ends as well, without storing its fields,
// and the caller finds the file in GetChosenFile.
void SaveWorksheetDialog::EditLibrary() {
    EditWorksheetExerciseDialog dialog(this, *messages_, scoresFolder_,
                                       IsTemplate() ? WorksheetKind::Template
                                                    : WorksheetKind::Worksheet);
    dialog.SetPlace(categories_->GetPlace());
    if (dialog.DoModal()) {
        chosen_ = dialog.GetChosenFile();
        return EndModal(true);
    }
    // The other dialog works with its own library and stores its changes, so the index is loaded
    // again. The old tree goes with the assignment, and SetRoot must follow at once because the
    // list still points into it; SetPlace needs the new root.
    library_.emplace(*messages_);
    worksheets_ = library_->LoadIndex();
    categories_->SetRoot(worksheets_.get());
    categories_->SetPlace(dialog.GetPlace());
    // The kind may have been switched in the other dialog; EnableFields then corrects the buttons
    // that SetRoot and SetPlace reported under the former kind.
    CheckButton(kTemplate, dialog.GetKind() == WorksheetKind::Template);
    CheckButton(kWorksheet, dialog.GetKind() != WorksheetKind::Template);
    EnableFields();
}

bool SaveWorksheetDialog::OnCommand(int id, int, HWND) {
    const auto isChecked = [this](int box) { return IsButtonChecked(box); };
    // Keeps the answers and the teacher's voices in step: unchecking the last voice unchecks the
    // answers, and checking the answers without a voice checks all four.
    if (std::ranges::find(kTeacherVoices, id) != std::end(kTeacherVoices) &&
        std::ranges::none_of(kTeacherVoices, isChecked))
        CheckButton(kAnswers, false);
    if (id == kAnswers && isChecked(kAnswers) && std::ranges::none_of(kTeacherVoices, isChecked))
        for (const int box : kTeacherVoices)
            CheckButton(box, true);
    switch (id) {
    case IDOK:
        if (!Validate()) break;
        // SaveIntoLibrary stores the values itself, after the file name is chosen.
        if (!IsSaving()) StoreValues();
        if (!IsSaving() || SaveIntoLibrary()) EndModal(true);
        return false;
    case IDCANCEL:
        EndModal(false);
        return false;
    case kCategoryUp:
        categories_->Up();
        break;
    case kCategoryOpen:
        categories_->Open();
        break;
    case kLibrary:
        // Returns at once, as the dialog may have ended and EditLibrary has otherwise refreshed
        // the fields itself.
        EditLibrary();
        return false;
    default:
        break;
    }
    // The teacher's voices are among these because the last one to go also unchecks the answers,
    // which disables the four boxes.
    const bool changesFields = id == kWorksheet || id == kTemplate || id == kWithQuestions ||
                               id == kWithoutQuestions || id == kAnswers ||
                               std::ranges::find(kTeacherVoices, id) != std::end(kTeacherVoices);
    if (changesFields) EnableFields();
    // Another level brings another selected category, which may or may not take worksheets.
    if (id == kCategoryUp || id == kCategoryOpen) UpdateOk();
    return false;
}
