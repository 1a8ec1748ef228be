/*
 * Gives notes a layer within their voice number, so that notes which sound at once can be told
 * apart. Calls must come in file order, as they share one running time.
 */
#include "exchange/musicxml/note_layers.h"

#include "exchange/musicxml/nodes/note_node.h"

#include <algorithm>
#include <iterator>

void NoteLayers::Add(NoteNode& note, double length) {
    if (note.IsChordNote()) {
        note.layer = chordLayer_;
        return;
    }
    Voice& voice = voices_[note.voice];
    if (note.IsGrace()) {
        graceNotes_.push_back(&note);
    } else {
        FindLayer(voice, time_ + length);
        voice.layers[voice.last][time_] = time_ + length;
        GoOn(length);
        // Grace notes take no time, so their layer is known only when the main note of their voice
        // has one.
        for (NoteNode* const grace : graceNotes_)
            if (grace->voice == note.voice) grace->layer = voice.last;
        graceNotes_.clear();
    }
    note.layer = chordLayer_ = voice.last;
}

void NoteLayers::GoBack(double length) {
    time_ = std::max(time_ - length, 0.0);
    graceNotes_.clear();
}

// A note goes on with the layer of the one before it, if that is silent here.
void NoteLayers::FindLayer(Voice& voice, double end) const {
    constexpr double kRounding = 1.0 / 256; // of durations that the divisions don't fit
    constexpr size_t kMostLayers = 16;
    const auto isSilent = [&](const Layer& layer) {
        // A note that starts exactly now is the previous one here, not the next.
        const auto next = layer.upper_bound(time_);
        return (next == layer.end() || next->first > end - kRounding) &&
               (next == layer.begin() || std::prev(next)->second < time_ + kRounding);
    };
    // After a note from 0 to 2 and GoBack(2), a note at 0 finds layer 0 busy and gets layer 1.
    if (isSilent(voice.layers[voice.last])) return;
    auto layer = std::ranges::find_if(voice.layers, isSilent);
    if (layer == voice.layers.end() && voice.layers.size() < kMostLayers)
        layer = voice.layers.emplace(layer);
    // With all sixteen layers busy, the last one is shared.
    if (layer == voice.layers.end()) --layer;
    voice.last = static_cast<int>(layer - voice.layers.begin());
}
