/*
 * Walks the bars of a stave and shows their items to the processors, which record in the
 * StaveSoundState what is to be sent. BeginStave comes first, then ProcessBar for each entry of
 * the performance order, by its index there and not by bar number. The manager itself stays
 * unchanged throughout, so all that carries over from bar to bar lives in the state.
 */
#include "playback/libraries/vellomar_sounds_playback_manager.h"

#include "playback/libraries/stave_sound_state.h"
#include "playback/render/stave_outputs.h"
#include "score/bars/bar.h"
#include "score/bars/repeated_bar.h"
#include "score/instruments/stave_channel.h"
#include "score/items/item.h"
#include "score/staves/stave.h"
#include "sounds/midi_device_type.h"

namespace {

// Texts count for all that begins where they stand: a hairpin starts from its dynamic.
template <typename Each>
void ForEachInPlayedOrder(const Bar& bar, Each each) {
    // Items at one position must be neighbours in this list. Each such group is gone through
    // twice: a note, a hairpin and a text at 0 come out as text, note, hairpin.
    const std::vector<const Item*> items = FindSoundingItems(bar);
    const auto end = items.end();
    for (auto place = items.begin(); place != end;) {
        auto next = place;
        for (; next != end && (*next)->Position() == (*place)->Position(); ++next)
            if ((*next)->TypeId() == TypeCode::Text) each(**next);
        for (; place != next; ++place)
            if ((*place)->TypeId() != TypeCode::Text) each(**place);
    }
}

} // namespace

bool VellomarSoundsPlaybackManager::UsesLibrary(const Stave& stave,
                                                const StaveOutputs& outputs) const {
    const MIDIDeviceType* const type = outputs.GetDeviceType(stave.GetChannel());
    // A channel without a device type counts as not using the library.
    return type && type->library == GetLibraryKind();
}

void VellomarSoundsPlaybackManager::BeginStave(StaveSoundState& state) const {
    for (const auto& processor : processors_)
        processor->BeginStave(state);
}

void VellomarSoundsPlaybackManager::ProcessBar(int playedBar, StaveSoundState& state) const {
    const Bar* const bar = state.GetBarAt(playedBar);
    if (!bar) return;
    state.EnterBar(playedBar, *bar);
    const PerformanceOrder& order = state.GetTimes().GetOrder();
    const PerformanceOrderEntry& span = order[playedBar];
    // True when the entry before stopped in this same bar where this one starts. The words before
    // that point were read then and must not be read twice.
    const bool goesOn = playedBar > 0 && span.GoesOnFrom(order[playedBar - 1]);
    ForEachInPlayedOrder(*bar, [&](const Item& item) {
        // Of what a jump leaves out, words count all the same.
        const bool isLeftOut = item.Position() < span.start && !goesOn;
        if (!span.Covers(item.Position()) && !(isLeftOut && item.IsText())) return;
        // Comes before the test of the pass, so a technique whose time is up ends even at an item
        // that is not played this time.
        state.EndTechniques(state.GetTick(item));
        if (!item.PlaysOnPass(span.pass)) return;
        for (const auto& processor : processors_)
            processor->ProcessItem(item, state);
    });
}

std::optional<int>
VellomarSoundsPlaybackManager::FindOrdinaryKey(const Stave& stave,
                                               const StaveOutputs& outputs) const {
    // Also guards the device type, which is used below without another check.
    if (!UsesLibrary(stave, outputs)) return std::nullopt;
    const StaveChannel& channel = stave.GetChannel();
    const MIDINamedPatch* const sound = outputs.GetDeviceType(channel)->FindNamedPatch(
        channel.GetMIDIPatch(), channel.GetChannelNumber());
    const auto table = sound ? tables_.find(sound->keySwitchType) : tables_.end();
    if (table == tables_.end()) return std::nullopt;
    // Programs are ruled out, so a table that holds nothing else gives no key.
    const KeySwitchAction* const ordinary = table->second.Choose({}, KeySwitchAction::Kind::Key);
    return ordinary ? std::optional<int>(ordinary->value) : std::nullopt;
}
