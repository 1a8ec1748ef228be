/*
 * Stores a connection's names through one field list for both directions, so that reading and
 * writing keep the same order.
 */
#include "score/playback/midi_connection.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

template <typename Stream, typename Self>
void MIDIConnection::Fields(Stream& stream, Self& self) {
    stream.Text(u"Name", self.Name);
    stream.Text(u"Model", self.Model);
    stream.Text(u"DeviceTypeName", self.DeviceTypeName);
    if (stream.IsFrom(6, 0)) stream.Text(u"EquipmentName", self.EquipmentName);
}

void MIDIConnection::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void MIDIConnection::Read(ScoreInStream& stream) {
    Fields(stream, *this);
    // Older files lack this name, so the model, read just before, takes its place.
    if (!stream.IsFrom(6, 0)) EquipmentName = Model;
}
