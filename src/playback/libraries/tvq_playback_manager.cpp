/*
 * Supplies what the shared manager needs to play this library: a table for each key switch type
 * that turns techniques into keys or programs, and the processors that read the score. Both are
 * built in the constructor and moved into the base class, which keeps them. The walk through bars
 * and items is the base's alone, so a change to how a technique sounds belongs in the tables, and
 * a change to what is read from the score belongs in a processor.
 */
#include "playback/libraries/tvq_playback_manager.h"

#include "playback/libraries/tvq_processors.h"

namespace {

using enum Technique;
using Rows = std::vector<KeySwitchTable::Row>;

KeySwitchTable::Row Key(Technique technique, uint8_t key) {
    return {{technique}, {KeySwitchAction::Kind::Key, key}};
}

KeySwitchTable::Row Program(Techniques techniques, uint8_t program) {
    return {std::move(techniques), {KeySwitchAction::Kind::Program, program}};
}

// Guitars have programs for effects that are used together.
KeySwitchTable WithEffects(Rows rows) {
    // These rows go behind the ones passed in. With an empty list the table holds programs and no
    // Key row, so it has no ordinary key to offer.
    for (const auto& row : {Program({Overdrive, Chorus}, 48), Program({Distortion, Chorus}, 53),
                            Program({Distortion, Phaser}, 54), Program({Distortion, Flanger}, 55),
                            Program({Distortion, Wah}, 56), Program({Roll, Distortion}, 57)})
        rows.push_back(row);
    return KeySwitchTable(std::move(rows));
}

KeySwitchTables MakeTables() {
    // Four tables start from these rows. Each takes a copy, so the programs that WithEffects
    // appends to one do not turn up in the others.
    const Rows mute{Key(Ordinary, 24), Key(Mute, 26)};
    using Type = KeySwitchType;
    return {
        {Type::TVQMotor, KeySwitchTable({Key(Ordinary, 36), Key(Vibrato, 38)})},
        {Type::TVQFalls, KeySwitchTable({Key(Ordinary, 24), Key(Fall, 26)})},
        {Type::TVQSpiccatoAndPizzHigh,
         KeySwitchTable({Key(Ordinary, 24), Key(Spiccato, 26), Key(Pizzicato, 28)})},
        {Type::TVQSpiccatoAndPizzLow,
         KeySwitchTable({Key(Ordinary, 12), Key(Spiccato, 14), Key(Pizzicato, 16)})},
        {Type::TVQMute, KeySwitchTable(mute)},
        {Type::TVQSlapOrPalmMute,
         KeySwitchTable({Key(Ordinary, 12), Key(Slap, 14), Key(Mute, 16)})},
        {Type::TVQUpPick, KeySwitchTable({Key(Ordinary, 12), Key(UpPick, 14)})},
        {Type::TVQPalmMute, KeySwitchTable(mute)},
        {Type::TVQPalmMuteAndCombiEffects, WithEffects(mute)},
        {Type::TVQMutesHarmonicsAndCombiEffects,
         WithEffects({Key(Ordinary, 24), Key(Mute, 26), Key(Harmonics, 28), Key(Cross, 29)})},
        {Type::TVQPalmMuteAndFingerable, KeySwitchTable(mute)},
        {Type::TVQPlainGuitarAndCombiEffects, WithEffects({})},
        {Type::TVQPlainGuitarMutedAndCombiEffects, WithEffects({})},
    };
}

auto MakeProcessors() {
    // Filled one by one because an initializer list would have to copy the pointers, which
    // unique_ptr does not allow.
    std::vector<std::unique_ptr<VellomarSoundsPlaybackProcessor>> processors;
    processors.push_back(std::make_unique<TVQTextProcessor>());
    processors.push_back(std::make_unique<TVQNoteheadProcessor>());
    processors.push_back(std::make_unique<TVQArticulationProcessor>());
    processors.push_back(std::make_unique<TVQLineProcessor>());
    processors.push_back(std::make_unique<TVQSymbolProcessor>());
    processors.push_back(std::make_unique<TVQPercussionProcessor>());
    return processors;
}

} // namespace

TVQPlaybackManager::TVQPlaybackManager()
    : VellomarSoundsPlaybackManager(MakeTables(), MakeProcessors()) {}
