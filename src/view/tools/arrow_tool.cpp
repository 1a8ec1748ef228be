/*
 * Supplies the arrow cursor, a prompt that depends on the selection, and the voice for the keypad.
 * GetSpec and ApplySpec keep no voice in the tool: both use the remembered one, so clones agree on
 * it.
 */
#include "view/tools/arrow_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/selection/music_selection_list.h"
#include "texts/editing.h"
#include "view/tools/remembered_voice.h"

#include <bit>

ArrowTool::ArrowTool(const PartSelection& part, ToolOwner& owner)
    : Tool(part, owner, Command::InputNotes, nullptr, ResId(Texts::SelectingTool).GetString()) {}

std::unique_ptr<Tool> ArrowTool::Clone() const {
    return std::make_unique<ArrowTool>(*this);
}

Cursor* ArrowTool::GetCursor() {
    // Made on first use and kept, so later calls return the same cursor.
    if (!GetKeptCursor()) KeepCursor(std::make_unique<Cursor>(StandardCursor::Arrow));
    return GetKeptCursor();
}

String ArrowTool::GetPrompt(const Score* score) const {
    if (!score) return String();
    const bool isSelected = !score->GetMusic().GetSelectionList().IsEmpty();
    return ResId(isSelected ? Texts::DragOrEditSelection : Texts::ClickObjectToSelect).GetString();
}

ItemTypeSet ArrowTool::GetAcceptedKinds() const {
    return {UserProperty::Voice};
}

ItemCreateSpec ArrowTool::GetSpec(int id) const {
    if (id != UserProperty::Voice) return ItemCreateSpec();
    return ItemCreateSpec::FromSwitches(id, GetRememberedVoice());
}

// The keypad's voice buttons are switches: a second one that goes down takes the place of the
// first.
void ArrowTool::ApplySpec(const ItemCreateSpec& value) {
    unsigned voices = static_cast<unsigned>(value.AsInt()) & kAllVoices;
    if (value.Id() != UserProperty::Voice || voices == 0) return;
    if (voices == kAllVoices) voices = 1;
    // The old voice is dropped from the switches: with 1 remembered, 3 becomes 2. All voices at
    // once have already become 1.
    if (!std::has_single_bit(voices)) voices &= ~unsigned(GetRememberedVoice());
    // Keeps the lowest bit if several are left: 6 gives 2.
    SetRememberedVoice(static_cast<uint8_t>(voices & -voices));
}
