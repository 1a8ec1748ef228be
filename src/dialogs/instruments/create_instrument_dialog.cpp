/*
 * Plans changes in a StaveOrganiser, so the score stays as it is until ApplyTo. Adding, removing
 * and moving change the organiser and then call FillChosenList, which builds the list again from
 * its rows; a list row and an organiser row therefore share one number. The combo box shows the
 * connection of the selected staves or, without a selection, connection_, which instruments added
 * next will get.
 */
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

// The first one that still has its own device, or the first one on the device that this machine
// prefers: whichever comes later.
int FindUsualConnection(const MIDIConnectionList& connections) {
    const EquipmentList& equipment = GetEquipment();
    // Gives 0 when nothing matches, so a search without a result never beats the other one in the
    // max below. Matches at 1 and 3 give 3; no match and 2 give 2.
    const auto findFirst = [&](const auto& matches) {
        const auto found = std::ranges::find_if(connections, [&](const auto& connection) {
            const MIDIEquipment* const heard = FindEquipment(*connection, equipment);
            return heard && matches(*connection, *heard);
        });
        return found == connections.end() ? 0 : static_cast<int>(found - connections.begin());
    };
    return std::max(findFirst([](const MIDIConnection& connection, const MIDIEquipment& heard) {
                        return connection.EquipmentName == heard.model;
                    }),
                    findFirst([&](const MIDIConnection&, const MIDIEquipment& heard) {
                        // Compares addresses, so only the very entry that FindFirstAudible points
                        // to matches, and a null result matches nothing.
                        return &heard == equipment.FindFirstAudible();
                    }));
}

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
    // The combo box is made first, because a changed list selection leads to ShowConnection, which
    // uses it. FillChosenList has to wait for the base, which creates the list that it fills.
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
    // Leaves connection_ at -1; FindUsualConnection would give 0 for an empty list, and there is
    // no such row.
    if (all.empty()) return;
    connection_ = FindUsualConnection(all);
    connections_->SetSelection(connection_);
}

// Nothing when they have different ones. Staves that have none yet will play on the first.
void CreateInstrumentDialog::ShowConnection() {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    if (rows.empty()) return connections_->SetSelection(connection_);
    // A negative connection counts as 0, so staves with -1 and 0 are shown as having the same one.
    const auto connectionOf = [&](int row) { return std::max(organiser_.GetConnection(row), 0); };
    const int first = connectionOf(rows.front());
    const bool isSame =
        std::ranges::all_of(rows, [&](int row) { return connectionOf(row) == first; });
    connections_->SetSelection(isSame ? first : -1);
}

void CreateInstrumentDialog::OnComboSelectionChanged(GuiComboBox*) {
    // Without a selected row there is nothing to store, and -1 must not replace a valid
    // connection_.
    if (connections_->GetSelection() < 0) return;
    connection_ = connections_->GetSelection();
    // Changes the selected staves only, but connection_ was set above in either case, so
    // instruments added later follow this choice too.
    organiser_.SetConnection(GetSelectedRows(), connection_);
}

void CreateInstrumentDialog::ApplyTo(Music& music, const EditContext& edit) {
    organiser_.Apply(music, edit);
    // Comes after Apply, so that the patches are assigned in the music as the organiser has left
    // it.
    AssignBestPatches(music, organiser_.GetReconnectedStaves(), edit);
}

StaveOrganiser::Rows CreateInstrumentDialog::GetSelectedRows() const {
    const TVArray<int> rows = GetChosenList().GetSelectedItems();
    return {rows.begin(), rows.end()};
}

// `selected` holds row numbers as they are after the change, which is what MoveRows and
// AddExtraStaves return. The default leaves no row selected.
void CreateInstrumentDialog::FillChosenList(const StaveOrganiser::Rows& selected) {
    GuiListBox& list = GetChosenList();
    // Drawing is off while the rows are replaced, which avoids flicker; it has to be turned on
    // again before the method ends.
    list.SetRedraw(false);
    list.Clear();
    for (const StaveOrganiser::Row& row : organiser_.GetRows())
        list.AddString(row.isExtra ? String(ResId(Texts::ExtraInstrument), row.name) : row.name);
    for (const int row : selected)
        list.SetItemSelected(row, true);
    list.SetRedraw(true);
    // Clear has dropped the old selection, so both sets of buttons are worked out again from the
    // new one.
    UpdateScoreButtons();
    UpdateAddRemoveButtons();
}

void CreateInstrumentDialog::UpdateScoreButtons() {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    EnableControl(kStaveAbove, !rows.empty());
    EnableControl(kStaveBelow, !rows.empty());
    // The flag means down, as in Move: false asks whether the rows can go up.
    EnableControl(kMoveUp, organiser_.CanMove(rows, false));
    EnableControl(kMoveDown, organiser_.CanMove(rows, true));
}

void CreateInstrumentDialog::OnListSelectionChanged(GuiListBox* list) {
    // A choice in the instrument list takes the selection off the staves; -1 stands for all rows.
    // This comes before ShowConnection, which then finds no staves and shows the connection that
    // AddSelected will use.
    if (list == &GetInstrumentList()) GetChosenList().SetItemSelected(-1, false);
    UpdateScoreButtons();
    ShowConnection();
    InstrumentDialog::OnListSelectionChanged(list);
}

// The chosen ensemble's when all play in it.
String CreateInstrumentDialog::FindOrder() const {
    const String chosen = GetEnsembleName();
    return organiser_.AreAllIn(chosen) ? chosen : ResId(Texts::AllInstruments).GetString();
}

void CreateInstrumentDialog::AddSelected() {
    // FindOrder is asked anew for each instrument, so it takes account of the ones that this loop
    // has already added.
    for (const int row : GetInstrumentList().GetSelectedItems())
        if (const DefaultInstrument* const instrument = GetInstrumentAt(row))
            organiser_.AddInstrument(*instrument, FindOrder(), connection_);
    FillChosenList();
}

void CreateInstrumentDialog::RemoveSelected() {
    const StaveOrganiser::Rows rows = GetSelectedRows();
    const std::vector<StaveOrganiser::Row> all = organiser_.GetRows();
    // One selected row that is in the score is enough to ask. Rows that exist only in the
    // organiser go without a question.
    const bool isAnyInScore =
        std::ranges::any_of(rows, [&](int row) { return all[static_cast<size_t>(row)].isInScore; });
    // After No the organiser and the list are untouched, so the selection stays as well.
    if (isAnyInScore && !AskYesNo(ResId(Texts::DeleteStavesOfScore).GetString())) return;
    organiser_.DeleteRows(rows);
    FillChosenList();
}

void CreateInstrumentDialog::Move(bool isDown) {
    // The rows are selected again at their new places, so the same ones can be moved further at
    // once.
    FillChosenList(organiser_.MoveRows(GetSelectedRows(), isDown));
}

void CreateInstrumentDialog::AddExtraStaves(bool isBelow) {
    FillChosenList(organiser_.AddExtraStaves(GetSelectedRows(), isBelow));
}

bool CreateInstrumentDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case IDOK:
    case IDCANCEL:
        // List selections are remembered as soon as they are made, so Cancel has to put the
        // earlier places back.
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
