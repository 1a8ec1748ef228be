/*
 * Checks which programs a stave needs, first as a list gathered before playing and then as program
 * changes in the rendered events. A stave starts with the patch of its channel, and texts in the
 * stave can replace it from their position on. Technique words such as "con sord." are resolved
 * against the sounds of the registered device type, so the second test installs a small one of its
 * own and removes it at the end.
 */
#include "playback/played_score.h"

#include "playback/playback_preferences.h"
#include "playback/render/stave_sounds.h"
#include "playback/states/traced_bars.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"
#include "sounds/midi_device_type.h"

#include <gtest/gtest.h>

TEST(StaveSounds, AreTheStavesOwnAndThoseOfItsTexts) {
    // A text at the very start replaces the stave's own program 40 before any note sounds, so only
    // 45 is listed. At 256 in bar 1 or at the start of bar 2 the first note has already begun with
    // 40, so both are listed. A text that asks for 40 again adds nothing, and "dolce" chooses no
    // program.
    struct {
        const WChar* text;
        int bar, position;
        std::vector<int> programs;
    } const cases[] = {
        {u"dolce", 1, 0, {40}}, {u"~P45", 1, 0, {45}}, // its own is never heard
        {u"~P40", 1, 0, {40}},  {u"~P45", 1, 256, {40, 45}}, {u"~P45", 2, 0, {40, 45}},
    };
    for (const auto& each : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c5/1");
        score.Write(0, 2, 1, "c5/1");
        score.music.GetStaveAt(0).GetChannel().SetMIDIPatch({.program = 40}, EditContext());
        score.AddText(0, each.bar, each.position, each.text);
        TracedBars traces(score.music);
        traces.Update();
        const StaveOutputs outputs;
        const PerformanceOrder order(score.music, true);
        const PlaybackPreferences preferences;
        std::vector<int> programs;
        for (const MIDIPatch& sound :
             StaveSounds(score.music, outputs, order, traces, preferences).Find(0))
            programs.push_back(sound.program);
        EXPECT_EQ(programs, each.programs) << each.bar << ' ' << each.position;
    }
}

TEST(StaveSounds, TechniquesAreThoseOfTheStavesInstrument) {
    constexpr uint8_t violin = 40, pizzicato = 45, trumpet = 56, trombone = 57, mutedTrumpet = 59;
    // The expected programs are in the order they are sent, beginning with the stave's own. The
    // trombone borrows the muted trumpet because the device has no muted trombone, while the
    // violin finds no muted sound and stays as it is. "Tutti" takes back neither mute nor
    // pizzicato. After "To Trumpet" there is no mute to lift, so "senza sord." does not bring the
    // trombone back.
    struct {
        uint8_t own;
        const WChar* first;
        const WChar* second;
        std::vector<int> programs;
    } const cases[] = {
        {trumpet, u"con sord.", u"senza sord.", {trumpet, mutedTrumpet, trumpet}},
        {trumpet, u"con sord.", u"tutti", {trumpet, mutedTrumpet}},
        {trombone, u"con sord.", u"senza sord.", {trombone, mutedTrumpet, trombone}},
        {violin, u"con sord.", u"senza sord.", {violin}},
        {violin, u"Pizz.", u"Arco", {violin, pizzicato, violin}},
        {violin, u"pizz.", u"tutti", {violin, pizzicato}},
        {trombone, u"To Trumpet", u"senza sord.", {trombone, trumpet}},
    };
    auto type = std::make_unique<MIDIDeviceType>(u"Few Sounds");
    type->isDefault = true;
    const std::pair<uint8_t, const WChar*> sounds[] = {{violin, u"Violin"},
                                                       {pizzicato, u"Pizzicato Strings"},
                                                       {trumpet, u"Trumpet"},
                                                       {trombone, u"Trombone"},
                                                       {mutedTrumpet, u"Muted Trumpet"}};
    for (const auto& [program, name] : sounds)
        type->EditPatches().push_back(
            std::make_unique<MIDINamedPatch>(MIDIPatch{.program = program}, name));
    GetMIDIDeviceTypes().Add(std::move(type));
    for (const auto& each : cases) {
        PlayedScore score;
        score.Write(0, 1, 1, "c5/4 c5/4 c5/2");
        score.music.GetStaveAt(0).GetChannel().SetMIDIPatch({.program = each.own}, EditContext());
        score.AddText(0, 1, 256, each.first, StyleIds::TextStaffTechnique);
        score.AddText(0, 1, 512, each.second, StyleIds::TextStaffTechnique);
        std::vector<int> programs;
        // The low byte of the message holds the status with the channel in its lower four bits,
        // and the program is in the next byte. For 0x2dc0, the mask gives 0xc0 and the shift gives
        // 0x2d, which is 45.
        for (const MIDIEvent& event : Render(score.music))
            if (event.kind == EventKind::Channel && (event.message & 0xf0) == kProgramChange)
                programs.push_back(static_cast<int>(event.message >> 8 & 0x7f));
        EXPECT_EQ(programs, each.programs) << static_cast<int>(each.own);
    }
    // The device types are shared by the whole program, so the added one would otherwise still be
    // found by later tests.
    GetMIDIDeviceTypes().Clear();
}
