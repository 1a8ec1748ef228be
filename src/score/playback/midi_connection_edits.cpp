/*
 * Swaps in a new list of connections and keeps the old one in an action. Undo calls the same
 * function with the old list, which records the reverse.
 */
#include "score/playback/midi_connection_edits.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/undo/action.h"

namespace {

class ConnectionsAction : public Action {
public:
    ConnectionsAction(MIDIConnectionList& list, MIDIConnectionList old)
        : Action(Kind::Changed), list_(list), old_(std::move(old)) {}
    void Undo(const EditContext& edit) override {
        SetMIDIConnections(list_, std::move(old_), edit);
    }

private:
    MIDIConnectionList& list_;
    MIDIConnectionList old_;
};

} // namespace

void SetMIDIConnections(MIDIConnectionList& list, MIDIConnectionList connections,
                        const EditContext& edit) {
    // From here on connections holds the old list, ready to move into the action.
    list.swap(connections);
    edit.Changes().SetStavePlaybackChanged(true);
    edit.AddAction(std::make_unique<ConnectionsAction>(list, std::move(connections)));
}
