/*
 * Lists a score's connections with the output of each, lets the user pick other outputs and writes
 * them back as an edit. Row n stands for connection n: BuildControls fills the rows in that order
 * and Store reads them back in it. Both OK and the button for choosing sounds go through Store;
 * the button then has sounds assigned anew everywhere.
 */
#include "dialogs/sounds/midi_connections_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/playback/midi_connection_edits.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_connections.h"
#include "texts/midi_devices.h"

namespace {

enum Control { kChooseSounds = 100, kList = 103 };
enum Column { Name, Output };

const VellomarListViewControl::ColumnSpecs kColumns = {
    {Texts::ConnectionColumn, 210, ListCellKind::Plain},
    {Texts::OutputColumn, 210, ListCellKind::Choice},
};

} // namespace

MIDIConnectionsDialog::MIDIConnectionsDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(732_dialog), parent), music_(music) {}

MIDIConnectionsDialog::~MIDIConnectionsDialog() = default;

void MIDIConnectionsDialog::BuildControls() {
    list_ = std::make_unique<VellomarListViewControl>(this, kList, nullptr, kColumns, false);
    list_->SetCallback(this);
    int row = 0;
    for (const auto& connection : music_.GetPlaybackData().connections) {
        const MIDIEquipment* const output = FindEquipment(*connection, GetEquipment());
        list_->InsertItem(row, 0);
        list_->SetItemText(row, Name, connection->Name);
        list_->SetItemText(row, Output, output ? output->GetShownName() : String());
        ++row;
    }
    CentreOnParent();
}

// Offers audible outputs only. If there are none, the default one stands in, and with no default
// either the list stays empty.
void MIDIConnectionsDialog::ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo, int,
                                              int) {
    for (const auto& output : GetEquipment().GetOutputs())
        if (output->isAudible) combo->AddString(output->GetShownName());
    const MIDIEquipment* const usual = GetEquipment().FindDefault();
    if (combo->GetCount() == 0 && usual) combo->AddString(usual->GetShownName());
}

void MIDIConnectionsDialog::Store(const EditContext& edit) {
    MIDIConnectionList& connections = music_.GetPlaybackData().connections;
    MIDIConnectionList changed;
    bool hasChanged = false;
    for (const auto& connection : connections) {
        // The copies made so far give the row, so this must come before push_back: with two
        // copied, the third connection is read from row 2.
        const String output = list_->GetItemText(static_cast<int>(changed.size()), Output);
        const MIDIEquipment* const before = FindEquipment(*connection, GetEquipment());
        // A new object, not another pointer to the same one, keeps the score unchanged until
        // SetMIDIConnections gets the new list.
        changed.push_back(std::make_shared<MIDIConnection>(*connection));
        // An untouched row keeps its EquipmentName, even one for which no equipment was found and
        // whose cell is therefore empty.
        if (output == (before ? before->GetShownName() : String())) continue;
        for (const auto& each : GetEquipment().GetOutputs())
            if (each->GetShownName() == output) changed.back()->EquipmentName = each->model;
        hasChanged = true;
    }
    if (hasChanged) SetMIDIConnections(connections, std::move(changed), edit);
}

void MIDIConnectionsDialog::ChooseAllSounds() {
    const String question = ResId(Texts::ChooseAllSoundsAnew);
    if (ShowMessageBox(GetHandle(), question, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
    const ScopedEdit edit(music_, ResId(Texts::ResetMixer));
    // The outputs picked in the list must be in the score before the sounds are reassigned. Both
    // steps share one edit.
    Store(edit);
    ReassignMIDIConnections(music_, ChooseSounds::Everywhere, edit);
    EndModal(true);
}

bool MIDIConnectionsDialog::OnCommand(int id, int, HWND) {
    switch (id) {
    case kChooseSounds:
        ChooseAllSounds();
        break;
    case IDOK: {
        // Takes in a cell that is still being edited, before Store reads the texts.
        list_->CommitEdit();
        const ScopedEdit edit(music_, ResId(Texts::ChangeOutputs));
        Store(edit);
        EndModal(true);
        break;
    }
    case IDCANCEL:
        EndModal(false);
        break;
    }
    return false;
}
