/*
 * Keeps what the tools have in common: the voices, the cursor that shows them, and an optional
 * prototype of the item to be created. Where there is a prototype, its properties are those of the
 * tool, and voices_ follows its voice; without one, the voice is the only property. A new tool
 * takes its voice from the selection or from the one remembered, and later changes come in through
 * ApplySpec, which also renews the cursor.
 */
#include "view/tools/tool.h"

#include "core/resources/res_id.h"
#include "document/score.h"
#include "gui/cursor.h"
#include "score/bars/bar.h"
#include "score/edits/song_edits.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "view/tool_owner.h"
#include "view/tools/remembered_voice.h"

#include <bit>

Tool::Tool(const PartSelection& part, ToolOwner& owner, int command, const Score* score,
           const String& name)
    : owner_(owner), score_(score), command_(command), name_(name) {
    TakeVoiceFromSelection(part);
}

// The prototype is cloned so that a property set on one tool does not change the other. The cursor
// is left out, and GetCursor loads one for the copy when it is needed.
Tool::Tool(const Tool& other)
    : prototype_(other.prototype_ ? other.prototype_->Clone() : nullptr), owner_(other.owner_),
      score_(other.score_), command_(other.command_), voices_(other.voices_), name_(other.name_) {}

Tool::~Tool() = default;

void Tool::KeepCursor(std::unique_ptr<Cursor> cursor) {
    cursor_.reset(); // first: it puts back the one before it
    cursor_ = std::move(cursor);
}

Cursor* Tool::GetCursor() {
    if (!cursor_) cursor_ = owner_.LoadToolCursor(0);
    return cursor_.get();
}

String Tool::GetPrompt(const Score*) const {
    return String();
}

void Tool::ShowMessage(int textId) const {
    owner_.ShowToolMessage(ResId(textId).GetString());
}

ItemTypeSet Tool::GetAcceptedKinds() const {
    return prototype_ ? prototype_->GetUserPropertyIds() : ItemTypeSet();
}

ItemCreateSpec Tool::GetSpec(int id) const {
    if (prototype_) return prototype_->GetUserProperty(id, PartSelection());
    if (id != UserProperty::Voice) return ItemCreateSpec();
    return ItemCreateSpec::FromSwitches(id, voices_);
}

// The value goes to the prototype if there is one. The voice is then read back through GetSpec, so
// that voices_ and the cursor show what was really stored, and an empty answer leaves voices_ as
// it was.
void Tool::ApplySpec(const ItemCreateSpec& value) {
    const bool isVoice = value.Id() == UserProperty::Voice;
    if (prototype_)
        prototype_->SetUserProperty(value, BarEditContext(EditContext(), 0));
    else if (isVoice)
        voices_ = static_cast<uint8_t>(value.AsInt());
    if (!isVoice) return;
    const ItemCreateSpec voice = GetSpec(UserProperty::Voice);
    if (!voice.IsEmpty()) voices_ = static_cast<uint8_t>(voice.AsInt());
    UpdateVoiceCursor();
}

void Tool::UpdateVoiceCursor() {
    if (voices_ == 0 || !cursor_) return; // else it is made when it is asked for
    // The cursor stands for the lowest voice in the mask: 0b0100 gives 2, and 0b0110 gives 1. A
    // mask of 0 has no lowest voice and was turned away above.
    KeepCursor(owner_.LoadToolCursor(std::countr_zero(voices_)));
    if (cursor_) cursor_->Set();
}

uint8_t Tool::GetVoiceMask() const {
    return prototype_ ? prototype_->Voices() : voices_;
}

void Tool::TakeVoiceFromSelection(const PartSelection& part) {
    // A verse has the voice of its number, whichever voice sings it.
    if (score_ && !score_->GetMusic().GetSelectionList().ContainsType(part, TypeCode::LyricItem)) {
        const CommonProperties& common =
            score_->GetMusic().GetSelectionList().GetCommonProperties(part);
        // Only a single voice is remembered. A mask of 0b0010 is, but 0b0011 comes from notes in
        // two voices and leaves the earlier choice standing.
        const int voice = common.GetValue(UserProperty::Voice).AsInt() & kAllVoices;
        if (common.GetState(UserProperty::Voice) != CommonProperties::State::Missing &&
            std::has_single_bit(static_cast<unsigned>(voice)))
            SetRememberedVoice(static_cast<uint8_t>(voice));
    }
    // Named with its class because the constructor runs through here, when the derived part of the
    // tool does not exist yet.
    Tool::ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::Voice, GetRememberedVoice()));
}

BarPlace PlaceAfterSelectedNote(Music& music, const BarPlace& place, const EditContext& edit) {
    const MusicSelectionList& selection = music.GetSelectionList();
    // A passage has no single note to follow, so it leaves entry null and the caller gets its own
    // place back.
    const Selection* const entry = selection.IsRange() ? nullptr : selection.GetFirst(edit);
    const auto* chord = entry ? As<NoteRest>(entry->GetItem()) : nullptr;
    if (!chord) return place;
    const Bar& bar = *entry->GetBar();
    const int end = bar.GetNoteRestEnd(*chord);
    // In a bar of length 100, a note that ends at 75 gives position 75 of the same bar. One that
    // ends at 100 fills the bar and leads to position 0 of the next.
    if (end < bar.GetLength()) return {bar.GetIndex(), static_cast<int16_t>(end)};
    const int next = ReachNextBar(music, bar.GetIndex(), edit);
    // ReachNextBar gives 0 when there is no bar to go to; then the given place stands.
    return next > 0 ? BarPlace{next, 0} : place;
}
