#pragma once

#include "score/playback/midi_connection.h"

class EditContext;

// Replaces a score's connections, in a way that can be undone.
void SetMIDIConnections(MIDIConnectionList& list, MIDIConnectionList connections,
                        const EditContext& edit);
