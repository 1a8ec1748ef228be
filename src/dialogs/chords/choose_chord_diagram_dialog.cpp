/*
 * Lets the user pick a chord shape from the frames that generator_ makes for the chosen chord and
 * stave type. A change to what is asked for runs through Regenerate and then ShowFrames, which
 * passes the display options to the frames, rebuilds the list and updates the buttons. Sources and
 * library are kept in shared settings that change at once, so cancelling doesn't bring them back.
 * The span is written into the score's own engraving rules while the dialog is open, so each way
 * of closing it has to call TakeBackSpan before EndModal.
 */
#include "dialogs/chords/choose_chord_diagram_dialog.h"

#include "components/chord_library_settings.h"
#include "core/resources/resource_number.h"
#include "core/text/text_functions.h"
#include "dialogs/chords/chord_libraries_combo.h"
#include "dialogs/chords/chord_library_dialog.h"
#include "dialogs/chords/dynamic_guitar_frame.h"
#include "dialogs/chords/edit_chord_diagram_dialog.h"
#include "dialogs/chords/edit_chord_names_dialog.h"
#include "dialogs/chords/frame_list_control.h"
#include "platform/dialogs.h"
#include "score/chords/chord_type_table.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "texts/chord_diagrams.h"

#include <algorithm>

namespace {

enum Control {
    kRoot = 1000,
    kType = 1001,
    kEdit = 1002,
    kNew = 1003,
    kAdd = 1004,
    kBass = 1005,
    kList = 1006,
    kShowsNames = 1007,
    kStaveType = 1008,
    kShowsFingerings = 1010,
    kFromDefault = 1011,
    kChordNames = 1012,
    kComputed = 1013,
    kFromLibrary = 1014,
    kLibrary = 1015,
    kRemove = 1020,
    kFromScore = 1021,
    kLibraries = 1022,
    kSpan = 1407,
};

// Also the span of row 0 in the combo box, from which OnComboSelectionChanged counts.
constexpr int kLeastSpan = 2;
constexpr int kWidestSpan = 6;

// For the next time.
struct ChooseChordDiagramSettings {
    int root = 0;
    int type = 0;
    int bass = 0;
    String staveType;
    bool showsNames = false;
    bool showsFingerings = false;
};
// Shared by all dialogs of this kind while the program runs, and written on OK as well as on
// Cancel.
ChooseChordDiagramSettings remembered;

} // namespace

// The old span and fret count are taken here, before the dialog can change the rules, because
// TakeBackSpan restores them. An existing diagram's chord goes before the one passed in.
ChooseChordDiagramDialog::ChooseChordDiagramDialog(GuiWindow* parent, Music& music,
                                                   const GuitarFrame* existing,
                                                   const ChordName& chord)
    : GuiDialog(ResId(780_dialog), parent), music_(music), existing_(existing),
      firstChord_(existing ? existing->GetChord() : chord),
      oldSpan_(music.GetEngravingRules().GetMaxSeparation()),
      oldFrets_(music.GetEngravingRules().GetNumFrets()), generator_(music) {}

ChooseChordDiagramDialog::~ChooseChordDiagramDialog() = default;

// --- What is asked for ---

void ChooseChordDiagramDialog::BuildControls() {
    list_ = std::make_unique<FrameListControl>(this, this, kList, music_, generator_.GetResults());
    libraries_ = std::make_unique<ChordLibrariesCombo>(this, this, kLibrary);
    // The combo boxes must be filled before Regenerate, which reads the chord and the stave type
    // from them.
    FillChord();
    FillStaveTypes();
    FillSpans();
    CheckButton(kShowsNames, existing_ ? existing_->ShowsName() : remembered.showsNames);
    CheckButton(kShowsFingerings,
                existing_ ? existing_->ShowsFingerings() : remembered.showsFingerings);
    // This comes before ShowSources, so that the check box agrees, and before Regenerate, so that
    // shapes from the score are among the sources. The setting stays on after the dialog.
    if (existing_) GetChordLibrarySettings().showScore = true;
    ShowSources();
    Regenerate();
    // Regenerate has selected the first row, so the existing shape is looked up and selected
    // afterwards.
    if (existing_) ShowFrames(generator_.GetResults().Find(*existing_));
    CentreOnParent();
}

void ChooseChordDiagramDialog::FillChord() {
    root_ = std::make_unique<GuiComboBox>(this, this, kRoot);
    type_ = std::make_unique<GuiComboBox>(this, this, kType);
    bass_ = std::make_unique<GuiComboBox>(this, this, kBass);
    const ChordTypeTable& table = ChordTypeTable::Get();
    for (const String& name : table.GetNoteNames()) {
        root_->AddString(name);
        bass_->AddString(name);
    }
    // Rows follow the display order and not the numbers of the chord types, so a row has to be
    // converted before it is used as a type, as GetChord does.
    for (int position = 0; position < ChordTypeTable::GetCount(); ++position)
        type_->AddString(table.GetName(ChordTypeTable::GetAtDisplayPosition(position)));
    if (existing_ || firstChord_.IsValid()) {
        root_->SetSelection(firstChord_.GetRoot());
        type_->SetSelection(ChordTypeTable::GetDisplayPosition(firstChord_.GetQuality()));
        bass_->SetSelection(firstChord_.GetBass());
        return;
    }
    root_->SetSelection(remembered.root);
    type_->SetSelection(remembered.type);
    bass_->SetSelection(remembered.bass);
}

// A guitar, unless the user had something else; it can have been tuned otherwise.
void ChooseChordDiagramDialog::FillStaveTypes() {
    staveTypes_ = std::make_unique<GuiComboBox>(this, this, kStaveType);
    const StyleTable<StaveType>& types = music_.GetHouseStyle().StaveTypes();
    const StaveType* const tuned = FindStandardGuitarTab(types);
    const StaveType* const existing = existing_ ? existing_->GetStaveType() : nullptr;
    int guitar = 0;
    int wanted = -1;
    for (const auto& type : types) {
        if (!type->IsTab()) continue;
        const int row = staveTypes_->AddString(type->GetName());
        // The row carries a plain pointer for GetStaveType to read back; the type still belongs to
        // the house style.
        staveTypes_->SetItemData(row, reinterpret_cast<intptr_t>(type.get()));
        const String name = type->GetName().ToUpper();
        const bool isCalledGuitar = name.Contains(u"GUITAR") && name.Contains(u"STANDARD");
        // Names count only when the lookup found no standard guitar. If nothing fits, row 0
        // remains, and a type that is wanted goes before all this.
        if (tuned ? type.get() == tuned : guitar == 0 && isCalledGuitar) guitar = row;
        const bool isWanted =
            existing ? type.get() == existing : type->GetName() == remembered.staveType;
        if (isWanted) wanted = row;
    }
    staveTypes_->SetSelection(wanted >= 0 ? wanted : guitar);
}

void ChooseChordDiagramDialog::FillSpans() {
    span_ = std::make_unique<GuiComboBox>(this, this, kSpan);
    const MusicOptions& rules = music_.GetEngravingRules();
    // With 5 frets and a span of 4 the list runs from 2 to 6, with 9 frets up to 8. The present
    // span is included even when it is wider than both other limits.
    const int widest = std::max({kWidestSpan, rules.GetNumFrets() - 1, rules.GetMaxSeparation()});
    for (int span = kLeastSpan; span <= widest; ++span)
        span_->AddString(String(span));
    span_->SelectString(String(rules.GetMaxSeparation()));
}

// Names of stave types can be equal.
StaveType* ChooseChordDiagramDialog::GetStaveType() const {
    const int row = staveTypes_->GetSelection();
    return row < 0 ? nullptr : reinterpret_cast<StaveType*>(staveTypes_->GetItemData(row));
}

ChordName ChooseChordDiagramDialog::GetChord() const {
    return ChordName(root_->GetSelection(),
                     ChordTypeTable::GetAtDisplayPosition(type_->GetSelection()),
                     bass_->GetSelection());
}

void ChooseChordDiagramDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    // The library box returns early because SwitchLibrary already generates the shapes anew.
    if (combo == libraries_.get()) {
        if (!libraries_->IsNewEntrySelected() || libraries_->CreateNewLibrary())
            SwitchLibrary(libraries_->GetText());
        else
            ShowLibrary(GetChordLibrarySettings().libName); // there is no new one
        return;
    }
    // A new root takes the bass along, so a different bass has to be chosen after the root. Both
    // boxes hold the same names in the same order, so the row can be copied.
    if (combo == root_.get()) bass_->SetSelection(root_->GetSelection());
    // Row 3 stands for a span of 5. The rules have to change before Regenerate, so that the new
    // shapes can follow them.
    if (combo == span_.get()) SetSpan(kLeastSpan + span_->GetSelection(), EditContext());
    Regenerate();
}

// --- What is offered ---

void ChooseChordDiagramDialog::ShowSources() {
    const ChordLibrarySettings& settings = GetChordLibrarySettings();
    CheckButton(kFromScore, settings.showScore);
    CheckButton(kFromDefault, settings.showDefault);
    CheckButton(kComputed, settings.showAuto);
    CheckButton(kFromLibrary, settings.showLib);
    ShowLibrary(settings.libName);
}

// In place of one that is gone the list shows another, which is used then.
void ChooseChordDiagramDialog::ShowLibrary(const String& name) {
    libraries_->Fill(name);
    TakeShownLibrary();
}

void ChooseChordDiagramDialog::TakeShownLibrary() {
    // The entry for a new library is not a library itself, so it leaves the name empty.
    String name = libraries_->IsNewEntrySelected() ? String() : libraries_->GetText();
    StripAfterMarker(name);
    GetChordLibrarySettings().libName = name;
}

void ChooseChordDiagramDialog::SwitchLibrary(const String& listedName) {
    GetChordLibrarySettings().libName = listedName;
    // Choosing a library also turns it on as a source, or its shapes would not be offered.
    GetChordLibrarySettings().showLib = true;
    ShowSources();
    Regenerate();
}

void ChooseChordDiagramDialog::Regenerate() {
    StaveType* const type = GetStaveType();
    // The old shapes go even when no stave type is selected, so the list never shows frames for an
    // earlier choice.
    generator_.ClearResults();
    if (type) generator_.Generate(GetChord(), *type);
    ShowFrames(0);
}

// Frames that were just generated don't know the check boxes yet, so the options are set on each
// of them before the list is rebuilt.
void ChooseChordDiagramDialog::ShowFrames(int selected) {
    for (const auto& frame : generator_.GetResults()) {
        frame->SetShown(IsButtonChecked(kShowsNames), true);
        frame->SetShowsFingerings(IsButtonChecked(kShowsFingerings));
    }
    // A checked box is not enough for fingerings: at least one frame must have some.
    list_->SetShown(IsButtonChecked(kShowsNames),
                    IsButtonChecked(kShowsFingerings) && HasFingerings());
    list_->Rebuild();
    list_->Select(selected);
    UpdateButtons();
}

bool ChooseChordDiagramDialog::HasFingerings() const {
    const GuitarFrameList& frames = generator_.GetResults();
    return std::any_of(frames.begin(), frames.end(),
                       [](const auto& frame) { return !frame->HasNoFingerings(); });
}

// Adding and removing need a selected shape and a real library that is turned on as a source. A
// new shape needs only a stave type, even when the list is empty.
void ChooseChordDiagramDialog::UpdateButtons() {
    const bool isSelected = list_->GetSelected() >= 0;
    const bool hasLibrary = IsButtonChecked(kFromLibrary) && !libraries_->IsNewEntrySelected();
    EnableControl(kLibrary, IsButtonChecked(kFromLibrary));
    EnableControl(kAdd, isSelected && hasLibrary);
    EnableControl(kRemove, isSelected && hasLibrary);
    EnableControl(kEdit, isSelected);
    EnableControl(kNew, GetStaveType());
    EnableControl(kShowsFingerings, HasFingerings());
    EnableControl(IDOK, isSelected);
}

void ChooseChordDiagramDialog::OnListViewSelectionChanged(ListViewControl*) {
    // list_ is still null while the control is being constructed, and a notification could come in
    // that time.
    if (list_) UpdateButtons();
}

void ChooseChordDiagramDialog::OnListViewDoubleClicked(ListViewControl*) {
    AcceptSelected();
}

// --- Shapes of the user's own ---

// A diagram that is kept in no library is taken at once.
void ChooseChordDiagramDialog::Edit(const GuitarFrame& frame) {
    // The user works on a copy, so cancelling leaves the offered frame as it was.
    DynamicGuitarFrame copy(frame, music_.GetEngravingRules());
    const bool hadNoFingerings = copy.HasNoFingerings();
    EditChordDiagramDialog dialog(this, music_, copy, GetChordLibrarySettings().libName);
    if (!dialog.DoModal()) return;
    // Fingerings that were added just now would stay hidden if the box remained unchecked.
    if (hadNoFingerings && !copy.HasNoFingerings()) CheckButton(kShowsFingerings, true);
    const std::shared_ptr<GuitarFrame> edited = copy.MakeFrame();
    edited->SetShown(IsButtonChecked(kShowsNames), true);
    edited->SetShowsFingerings(IsButtonChecked(kShowsFingerings));
    if (dialog.GetSavedLibrary().IsEmpty()) return Accept(*edited);

    SwitchLibrary(dialog.GetSavedLibrary());
    GuitarFrameList& frames = generator_.EditResults();
    // SwitchLibrary has generated the results for the chord in the combo boxes, and the edited
    // shape need not be among them. It is then put in front, so that the lookup below finds a row
    // to select.
    if (frames.Find(*edited) < 0) frames.Prepend(edited);
    ShowFrames(frames.Find(*edited));
}

void ChooseChordDiagramDialog::EditSelected() {
    const int selected = list_->GetSelected();
    // Edit gets a frame of its own because it can lead to Regenerate, which clears the results.
    if (selected >= 0) Edit(GuitarFrame(generator_.GetResults()[selected]));
}

// It begins with the first shape that is offered.
void ChooseChordDiagramDialog::MakeNew() {
    StaveType* const type = GetStaveType();
    if (!type) return;
    const GuitarFrameList& offered = generator_.GetResults();
    Edit(offered.IsEmpty() ? GuitarFrame(type, GetChord(), music_.GetHouseStyle())
                           : GuitarFrame(offered[0]));
}

void ChooseChordDiagramDialog::KeepSelected(bool isKept) {
    const int selected = list_->GetSelected();
    if (selected < 0) return;
    ChordDiagramLibrary library;
    library.Load(GetChordLibrarySettings().libName);
    if (isKept)
        library.Add(generator_.GetResults()[selected]);
    else
        library.Remove(generator_.GetResults()[selected]);
    // Saving comes before Regenerate, so that the new offer can take the changed library into
    // account.
    library.Save();
    Regenerate();
    // After the last of five shapes is removed, row 4 becomes row 3. With no shapes left the
    // result is -1, which is no row.
    ShowFrames(std::min(selected, generator_.GetResults().Count() - 1));
}

// What is done to libraries there stays so when the dialog is cancelled.
void ChooseChordDiagramDialog::ChooseLibraries() {
    ChordLibraryDialog dialog(this, GetChordLibrarySettings().libName);
    dialog.DoModal();
    ShowLibrary(dialog.GetCurrentLibrary());
    Regenerate();
}

// --- The end ---

void ChooseChordDiagramDialog::RememberSettings() const {
    // The stave type is remembered by name because its pointer belongs to the house style of this
    // one score.
    remembered = {root_->GetSelection(),        type_->GetSelection(),
                  bass_->GetSelection(),        staveTypes_->GetText(),
                  IsButtonChecked(kShowsNames), IsButtonChecked(kShowsFingerings)};
}

// Diagrams have to show as many frets as a hand reaches over.
void ChooseChordDiagramDialog::SetSpan(int span, const EditContext& edit) {
    MusicOptions& rules = music_.GetEngravingRules();
    rules.SetMaxSeparation(span, edit);
    // With 4 frets at first, a span of 5 gives 6 frets, and a span of 2 goes back to 4. The count
    // never falls below the old one.
    rules.SetNumFrets(std::max(oldFrets_, span + 1), edit);
}

// While shapes were offered, the rules showed them without a step of the history.
int ChooseChordDiagramDialog::TakeBackSpan() {
    MusicOptions& rules = music_.GetEngravingRules();
    const int chosen = rules.GetMaxSeparation();
    rules.SetMaxSeparation(oldSpan_, EditContext());
    rules.SetNumFrets(oldFrets_, EditContext());
    return chosen;
}

void ChooseChordDiagramDialog::Accept(const GuitarFrame& frame) {
    chosen_ = std::make_shared<GuitarFrame>(frame);
    RememberSettings();
    // The old values must be back before the edit begins, so that the history records the change
    // from old to new. An unchanged span adds no step.
    if (const int span = TakeBackSpan(); span != oldSpan_) {
        const ScopedEdit edit(music_, ResId(Texts::ChangeReachOfChordDiagrams).GetString());
        SetSpan(span, edit);
    }
    EndModal(true);
}

void ChooseChordDiagramDialog::AcceptSelected() {
    const int selected = list_->GetSelected();
    if (selected >= 0) Accept(generator_.GetResults()[selected]);
}

bool ChooseChordDiagramDialog::OnCommand(int id, int, HWND) {
    ChordLibrarySettings& settings = GetChordLibrarySettings();
    switch (id) {
    case kFromScore:
    case kFromDefault:
    case kComputed:
    case kFromLibrary:
        // All four boxes are read again whichever was clicked, so the settings always match what
        // is shown.
        settings.showScore = IsButtonChecked(kFromScore);
        settings.showDefault = IsButtonChecked(kFromDefault);
        settings.showAuto = IsButtonChecked(kComputed);
        settings.showLib = IsButtonChecked(kFromLibrary);
        TakeShownLibrary();
        Regenerate();
        break;
    case kShowsNames:
    case kShowsFingerings:
        // The shapes stay the same, so they are only shown anew and the selection is kept.
        ShowFrames(list_->GetSelected());
        break;
    case kEdit:
        EditSelected();
        break;
    case kNew:
        MakeNew();
        break;
    case kAdd:
    case kRemove:
        KeepSelected(id == kAdd);
        break;
    case kChordNames:
        EditChordNamesDialog(this, music_, type_->GetSelection()).DoModal();
        // Editing names changes no shapes, so a repaint is enough.
        list_->Invalidate();
        break;
    case kLibraries:
        ChooseLibraries();
        break;
    case IDOK:
        AcceptSelected();
        break;
    case IDCANCEL:
        RememberSettings();
        // Cancelling puts the rules back without a step in the history, though the choices are
        // still remembered for the next time.
        TakeBackSpan();
        EndModal(false);
        break;
    }
    return false;
}
