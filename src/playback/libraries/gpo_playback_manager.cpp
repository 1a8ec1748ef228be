/*
 * Supplies the base class with what is particular to GPO: tables that turn the techniques in force
 * into a key to press, and the processors that read a score. The tables are built first as named
 * pieces where several types of instrument share one, and then gathered under their types. The
 * order of the processors matters, since they work on the same stave one after another. Settings
 * are handed by reference to the processors that take them.
 */
#include "playback/libraries/gpo_playback_manager.h"

#include "playback/libraries/gpo_hairpin_processor.h"
#include "playback/libraries/gpo_line_processors.h"
#include "playback/libraries/gpo_note_processors.h"
#include "playback/libraries/gpo_percussion_processor.h"
#include "playback/libraries/gpo_playback_settings.h"
#include "playback/libraries/gpo_text_processor.h"

namespace {

using enum Technique;

KeySwitchTable::Row Key(Techniques techniques, uint8_t key) {
    return {std::move(techniques), {KeySwitchAction::Kind::Key, key}};
}

KeySwitchTables MakeTables() {
    // A row is matched by its whole set of techniques, so the roll and the two trills need rows of
    // their own although they share key 5.
    const KeySwitchTable percussion({Key({Ordinary}, 0), Key({LeftHand}, 2), Key({RightHand}, 4),
                                     Key({Roll}, 5), Key({HalfStepTrill}, 5),
                                     Key({WholeStepTrill}, 5)});
    // Rolls and trills are not listed here, so the choice passes over them: a roll gets key 0, or
    // key 2 or 4 when a hand is marked as well.
    const KeySwitchTable percussionWithoutRolls(
        {Key({Ordinary}, 0), Key({LeftHand}, 2), Key({RightHand}, 4)});
    // Mute has rows together with the roll and the trills, so that neither is lost: Mute and Roll
    // give key 6. Mute and Pizzicato have no common row, and there the older of the two gives way.
    const KeySwitchTable ensemble({Key({Ordinary}, 0), Key({Mute}, 1), Key({Pizzicato}, 5),
                                   Key({Roll}, 7), Key({Mute, Roll}, 6), Key({HalfStepTrill}, 9),
                                   Key({Mute, HalfStepTrill}, 8), Key({WholeStepTrill}, 11),
                                   Key({Mute, WholeStepTrill}, 10), Key({UpBow}, 3),
                                   Key({DownBow}, 4)});
    // There are no trills here, so a muted trill counts as Mute alone and gets key 1.
    const KeySwitchTable basses({Key({Ordinary}, 0), Key({Mute}, 1), Key({Pizzicato}, 5),
                                 Key({Roll}, 7), Key({Mute, Roll}, 6), Key({UpBow}, 3),
                                 Key({DownBow}, 4)});
    const KeySwitchTable solo({Key({Ordinary}, 0), Key({Mute}, 1), Key({Pizzicato}, 5),
                               Key({UpBow}, 3), Key({DownBow}, 4)});
    using Type = KeySwitchType;
    // Each table has a row for Ordinary, because that is where the choice ends when nothing else
    // fits. Without it such a note would find no action.
    return {
        {Type::GPOOpenOrMute, KeySwitchTable({Key({Ordinary}, 0), Key({Mute}, 2)})},
        {Type::GPOHarp, KeySwitchTable({Key({Ordinary}, 0), Key({Harmonics}, 2)})},
        {Type::GPOHarpsichord,
         KeySwitchTable({Key({Ordinary}, 2), Key({Solo}, 0), Key({Mute}, 4)})},
        {Type::GPOUpOrDownBow,
         KeySwitchTable({Key({Ordinary}, 2), Key({UpBow}, 3), Key({DownBow}, 4)})},
        {Type::GPOEnsembleStrings, ensemble},
        {Type::GPOEnsembleBasses, basses},
        {Type::GPOSoloStrings, solo},
        {Type::GPOFlute,
         KeySwitchTable({Key({Ordinary}, 2), Key({Vibrato}, 0), Key({Fluttertongue}, 4)})},
        {Type::GPOPercussion, percussion},
        {Type::GPOPercussionSnare, percussion},
        {Type::GPOPercussionDamped, percussion},
        {Type::GPOPercussionDampedNoRolls, percussionWithoutRolls},
        {Type::GPOPercussionCombo, percussionWithoutRolls},
    };
}

// The bow's direction is taken first and given back last, so it is in force for all that the others
// do with the same note.
auto MakeProcessors(const GPOPlaybackSettings& settings) {
    // Unique pointers cannot be copied out of an initializer list, so they are added one by one.
    std::vector<std::unique_ptr<VellomarSoundsPlaybackProcessor>> processors;
    processors.push_back(std::make_unique<GPOUpDownBowPreprocessor>());
    processors.push_back(std::make_unique<GPOTrillProcessor>());
    processors.push_back(std::make_unique<GPOTremoloProcessor>(settings));
    processors.push_back(std::make_unique<GPOTextProcessor>(settings));
    processors.push_back(std::make_unique<GPONoteVelocitiesProcessor>(settings));
    processors.push_back(std::make_unique<GPOSlurProcessor>());
    processors.push_back(std::make_unique<GPOHairpinProcessor>(settings));
    processors.push_back(std::make_unique<GPOPercussionProcessor>());
    processors.push_back(std::make_unique<GPOHarmonicsProcessor>());
    processors.push_back(std::make_unique<GPOUpDownBowPostprocessor>());
    return processors;
}

} // namespace

GPOPlaybackManager::GPOPlaybackManager(const GPOPlaybackSettings& settings)
    : VellomarSoundsPlaybackManager(MakeTables(), MakeProcessors(settings)) {}
