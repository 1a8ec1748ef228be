#include "dialogs/instruments/create_instrument_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "texts/dialogs.h"

#include <algorithm>

namespace {

enum Control {
    kFamilies = 101,
    kInstruments = 102,
    kScore = 103,
    kAdd = 104,
    kRemove = 105,
    kConnection = 106,
    kMoveUp = 107,
    kMoveDown = 108,
    kEnsembles = 112,
    kStaveAbove = 115,
    kStaveBelow = 116,
};

} // namespace

CreateInstrumentDialog::CreateInstrumentDialog(GuiWindow* parent, const Music& music)
    : InstrumentDialog(ResId(230_dialog), parent,
                       {.ensembles = kEnsembles,
                        .families = kFamilies,
                        .instruments = kInstruments,
                        .chosen = kScore,
                        .add = kAdd,
                        .remove = kRemove}),
      music_(music), organiser_(music) {}

CreateInstrumentDialog::~CreateInstrumentDialog() = default;

void CreateInstrumentDialog::BuildControls() {
    FillConnections();
    InstrumentDialog::BuildControls();
    FillChosenList();
    CentreOnParent();
}

void CreateInstrumentDialog::FillConnections() {
    connections_ = std::make_unique<GuiComboBox>(this, this, kConnection);
    const MIDIConnectionList& all = music_.GetPlaybackData().connections;
    for (const auto& connection : all)
        connections_->AddString(connection->Name);
    if (all.empty()) return;
    connection_ = 0;
    connections_->SetSelection(connection_);
}

// Nothing when they have different ones.
void CreateInstrumentDialog::ShowConnection() {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    if (rows.empty()) return connections_->SetSelection(connection_);
    const int first = organiser_.GetConnection(rows.front());
    const bool isSame =
        std::ranges::all_of(rows, [&](int row) { return organiser_.GetConnection(row) == first; });
    connections_->SetSelection(isSame ? first : -1);
}

void CreateInstrumentDialog::OnComboSelectionChanged(GuiComboBox*) {
    if (connections_->GetSelection() < 0) return;
    connection_ = connections_->GetSelection();
    organiser_.SetConnection(GetSelectedRows(), connection_);
}

void CreateInstrumentDialog::ApplyTo(Music& music, const EditContext& edit) {
    organiser_.Apply(music, edit);
    AssignBestPatches(music, organiser_.GetReconnectedStaves(), edit);
}

StaveOrganiser::Rows CreateInstrumentDialog::GetSelectedRows() const {
    const TVArray<int> rows = GetChosenList().GetSelectedItems();
    return {rows.begin(), rows.end()};
}

void CreateInstrumentDialog::FillChosenList(const StaveOrganiser::Rows& selected, int offset) {
    GuiListBox& list = GetChosenList();
    list.SetRedraw(false);
    list.Clear();
    for (const StaveOrganiser::Row& row : organiser_.GetRows())
        list.AddString(row.isExtra ? String(ResId(Texts::ExtraInstrument), row.name) : row.name);
    for (const int row : selected)
        list.SetItemSelected(row + offset, true);
    list.SetRedraw(true);
    UpdateScoreButtons();
    UpdateAddRemoveButtons();
}

void CreateInstrumentDialog::UpdateScoreButtons() {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    EnableControl(kStaveAbove, !rows.empty());
    EnableControl(kStaveBelow, !rows.empty());
    EnableControl(kMoveUp, organiser_.CanMove(rows, false));
    EnableControl(kMoveDown, organiser_.CanMove(rows, true));
}

void CreateInstrumentDialog::OnListSelectionChanged(GuiListBox* list) {
    if (list == &GetInstrumentList()) GetChosenList().SetItemSelected(-1, false);
    UpdateScoreButtons();
    ShowConnection();
    InstrumentDialog::OnListSelectionChanged(list);
}

// The chosen ensemble's when all play in it.
String CreateInstrumentDialog::FindOrderFor(const DefaultInstrument& instrument) const {
    const Ensemble* const chosen = FindEnsemble(GetEnsembleName());
    if (chosen && chosen->playsTogether && organiser_.CountGuests(chosen->name) == 0 &&
        GetInstrumentOrder(chosen->name, &instrument) >= 0)
        return chosen->name;
    return organiser_.FindOrderFor(instrument);
}

void CreateInstrumentDialog::AddSelected() {
    for (const int row : GetInstrumentList().GetSelectedItems()) {
        const DefaultInstrument* const instrument = GetInstrumentAt(row);
        if (!instrument) continue;
        // Whoever begins with blank paper and chooses a flute wants no other stave beside it.
        const bool hasName = !instrument->GetFullName().IsEmpty();
        if (hasName && organiser_.IsBlankPaper()) organiser_.DeleteRows({0});
        organiser_.AddInstrument(*instrument, FindOrderFor(*instrument), connection_);
    }
    FillChosenList();
}

void CreateInstrumentDialog::RemoveSelected() {
    StaveOrganiser::Rows rows = GetSelectedRows();
    if (const StaveOrganiser::Rows whole = organiser_.WithWholeInstruments(rows); whole != rows) {
        const Answer answer = AskYesNoCancel(ResId(Texts::DeleteWholeInstrument).GetString());
        if (answer == kCancel) return;
        if (answer == kYes) rows = whole;
    }
    const std::vector<StaveOrganiser::Row> all = organiser_.GetRows();
    const bool losesMusic =
        std::ranges::any_of(rows, [&](int row) { return all[static_cast<size_t>(row)].hasMusic; });
    if (losesMusic && !AskYesNo(ResId(Texts::DeletedStavesLoseMusic).GetString())) return;
    organiser_.DeleteRows(rows);
    FillChosenList();
}

void CreateInstrumentDialog::Move(bool isDown) {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    FillChosenList(rows, organiser_.MoveRows(rows, isDown));
}

void CreateInstrumentDialog::AddExtraStaves(bool isBelow) {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    organiser_.AddExtraStaves(rows, isBelow);
    FillChosenList(rows, isBelow ? 0 : 1);
}

bool CreateInstrumentDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case IDOK:
    case IDCANCEL:
        if (id == IDCANCEL) ForgetPlaces();
        EndModal(id == IDOK);
        return false;
    case kMoveUp:
    case kMoveDown:
        Move(id == kMoveDown);
        return false;
    case kStaveAbove:
    case kStaveBelow:
        AddExtraStaves(id == kStaveBelow);
        return false;
    }
    return InstrumentDialog::OnCommand(id, code, control);
}
