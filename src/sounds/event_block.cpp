/*
 * Turns player events into records that the output can read in order. Bytes of varying length go
 * into one buffer shared by the block, and a record holds only their place in it.
 */
#include "sounds/event_block.h"

namespace {

bool IsForOutput(const MIDIEvent& event) {
    if (event.kind != EventKind::Meta) return true;
    switch (event.metaType) {
    case MetaType::Tempo:
    case MetaType::TimeSignature:
    case MetaType::BarStart:
    case MetaType::BarEnd:
    case MetaType::TimeCode:
    case MetaType::Position:
    case MetaType::BarEndPosition:
        return true;
    default:
        return false;
    }
}

} // namespace

bool EventBlock::AppendEvent(const MIDIEvent& event, int32_t delta) {
    // As nothing is stored here, the delta of the next event has to count from the last stored
    // one, not from this.
    if (!IsForOutput(event)) return false;

    Record record{.delta = delta,
                  .kind = event.kind,
                  .metaType = event.metaType,
                  .message = event.message,
                  .port = event.port,
                  .staveIndex = event.staveIndex,
                  .playedBar = event.playedBar,
                  .bar = event.bar,
                  .position = event.position,
                  .duration = event.duration,
                  .isWritten = event.isExpressive,
                  .patch = event.patch};
    if (event.kind == EventKind::Meta) {
        record.value =
            event.metaType == MetaType::TimeSignature ? event.beatLength : event.GetValue();
    } else if (event.kind != EventKind::Channel) {
        // An offset and not a pointer, because the buffer may move as it grows. After a first
        // message of 6 bytes, the second starts at 6.
        record.dataStart = static_cast<int32_t>(data_.size());
        record.dataLength = static_cast<int32_t>(event.data.size());
        data_.insert(data_.end(), event.data.begin(), event.data.end());
    }
    records_.push_back(record);
    return true;
}

void EventBlock::Clear() {
    records_.clear();
    data_.clear();
    // Otherwise the output would skip the first records of the next filling. The label stays as it
    // was.
    cursor_ = 0;
}
