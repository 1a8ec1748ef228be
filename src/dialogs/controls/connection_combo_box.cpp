/*
 * Lists the default MIDI connections by name, in the order in which they are made, so that a row
 * serves as the index of its connection.
 */
#include "dialogs/controls/connection_combo_box.h"

#include "sounds/midi_connections.h"
#include "sounds/midi_equipment.h"

#include <algorithm>

ConnectionComboBox::ConnectionComboBox(EventWindow* dialog, int id)
    : GuiComboBox(dialog, nullptr, id) {
    for (const auto& connection : MakeDefaultConnections(GetEquipment()))
        AddString(connection->Name);
    SetSelection(0);
}

int ConnectionComboBox::GetConnection() const {
    // No selection, which is negative, counts as the first connection.
    return std::max(GetSelection(), 0);
}
