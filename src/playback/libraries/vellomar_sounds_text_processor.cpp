/*
 * Reads the words of a text and turns them into techniques, programs and key switches. A text is
 * first searched for the switch that turns this playback on or off, then for dictionary words, and
 * last for program messages. Words change the techniques or program in the state; SelectKeySwitch
 * then works out from these what to send. A text handled by a key switch is silenced here, while
 * one that chooses a program is left to the score's own playback.
 */
#include "playback/libraries/vellomar_sounds_text_processor.h"

#include "playback/libraries/stave_sound_state.h"
#include "playback/words/played_text.h"
#include "playback/words/technique_words.h"
#include "playback/words/text_message.h"
#include "score/instruments/stave_channel.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"
#include "sounds/midi_device_type.h"

namespace {

using Category = MusicKeyword::Category;

bool SetTechniques(std::span<const TechniqueWord> words, const String& text, bool on,
                   StaveSoundState& state) {
    const String folded = text.ToLower();
    bool isKnown = false;
    // Goes on after a match, so one word may set several techniques. The whole text has to match,
    // in any case of letters.
    for (const TechniqueWord& word : words) {
        if (folded != String(word.text).ToLower()) continue;
        state.SetTechnique(word.technique, on);
        isKnown = true;
    }
    return isKnown;
}

void EndTechniquesOfLibrary(StaveSoundState& state) {
    const KeySwitchTable* const table = state.GetKeySwitchTable();
    // A copy, because SetTechnique changes the list that is being gone through. Techniques that
    // the table does not list stay in force.
    const Techniques inForce = state.GetTechniques();
    for (const Technique technique : inForce)
        if (table && table->Lists(technique)) state.SetTechnique(technique, false);
}

// The words below answer whether the text chooses another program, which the score's own playback
// sees to.
bool SelectNamedSound(const MusicKeyword& word, StaveSoundState& state) {
    // A name that stands for a technique wins over a patch of the same name, and the program stays
    // as it is.
    if (SetTechniques(GetTechniqueSounds(), word.instrument, true, state)) return false;
    const MIDINamedPatch* const sound = state.GetDeviceType().FindByName(word.instrument);
    if (!sound) return false;
    // The new program is a sound of its own, so techniques that the library plays by switching
    // must not carry over to it.
    EndTechniquesOfLibrary(state);
    state.SetProgram(sound->program);
    return true;
}

bool SelectPatch(const MusicKeyword& word, StaveSoundState& state) {
    // Without a bank, program 0 looks the same as no program at all, so such a word is taken as
    // one that ends techniques.
    if (word.bank != MusicKeyword::kNoBank || word.program != 0) {
        state.SetProgram(word.program);
        return true;
    }
    if (SetTechniques(GetTechniqueEnds(), word.GetText(), false, state)) return false;
    // Taking the last element of an empty list is undefined, so this has to come first.
    if (state.GetTechniques().empty()) return false;
    const Technique last = state.GetTechniques().back();
    const KeySwitchTable* const table = state.GetKeySwitchTable();
    // A technique that the library cannot switch is ended by itself. If the table lists it, all
    // listed techniques end together and the program is reset.
    if (!table || !table->Lists(last)) {
        state.SetTechnique(last, false);
        return false;
    }
    EndTechniquesOfLibrary(state);
    state.SetProgram(-1);
    return true;
}

// "~VellomarSoundsPlaybackOff" leaves the stave to the ways of any other sound.
void ReadSwitch(const Text& text, const String& plain, StaveSoundState& state) {
    // If a text holds both, on wins.
    const bool isOn = plain.Contains(u"~VellomarSoundsPlaybackOn");
    const bool isOff = !isOn && plain.Contains(u"~VellomarSoundsPlaybackOff");
    if (!isOn && !isOff) return;
    // Switching on comes before the other calls and switching off after them, so the state is
    // active while this text is dealt with.
    if (isOn) {
        state.SetActive(true);
        state.ResendSound(state.GetTick(text));
    }
    state.Silence(text);
    if (isOff) state.SetActive(false);
}

} // namespace

String GetPlainText(const Text& text) {
    return text.GetStyledString().GetPlainText(PartSelection());
}

void VellomarSoundsTextProcessor::BeginStave(StaveSoundState& state) {
    // Gives the stave a defined sound at tick 0, before any text has been read.
    state.SelectKeySwitch(0);
    if (state.IsSustained()) state.AddVolume(state.GetVolume(), 0);
}

void VellomarSoundsTextProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    const Text* const text = AsPlayedText(item);
    if (!text) return;
    const String plain = GetPlainText(*text);
    ReadSwitch(*text, plain, state);
    for (const PlaybackDictionary::Match& match : state.GetWords().FindMatches(plain))
        HandleDictionaryEntry(*text, *match.word, state);
    // Read after the words, so a program given outright replaces one that a word of the same text
    // chose.
    for (const TextMessage& message : ReadTextMessages(plain))
        if (message.kind == TextMessage::Kind::Program) state.SetProgram(message.patch.program);
}

void VellomarSoundsTextProcessor::HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                                                        StaveSoundState& state) {
    if (word.category != Category::NamedPatch && word.category != Category::Patch) return;
    const int32_t tick = state.GetTick(text);
    // Has to be noted before the word takes effect. Volume is sent only on the change from not
    // sustained to sustained; a sound that was sustained already has had its volume.
    const bool wasSustained = state.IsSustained();
    const bool choosesProgram = word.category == Category::NamedPatch
                                    ? SelectNamedSound(word, state)
                                    : SelectPatch(word, state);
    const bool hasSwitched = state.SelectKeySwitch(tick);
    if (!wasSustained && state.IsSustained()) state.AddVolume(state.GetVolume(), tick);
    // With a program chosen, the text must stay audible to the score's own playback, which sends
    // the change.
    if (hasSwitched && !choosesProgram) state.Silence(text);
}
