/*
 * Turns the words of a score into volume and attack levels, key switches and volume curves.
 * ProcessItem offers a text to the rules for harpsichord or percussion first, and hands what they
 * do not use up to the base class. HandleDictionaryEntry takes a single word, tries it as an
 * accent, then as a plain dynamic, and passes it on in either case. The levels are kept in the
 * StaveSoundState, so an accent starts from what earlier dynamics have left there.
 */
#include "playback/libraries/gpo_text_processor.h"

#include "playback/libraries/gpo_playback_settings.h"
#include "playback/libraries/stave_sound_state.h"
#include "playback/words/played_text.h"
#include "score/bars/bar.h"
#include "score/housestyle/text_style.h"
#include "score/lines/hairpin.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"
#include "score/text/text_item.h"
#include "sounds/midi_named_patch.h"

#include <algorithm>
#include <cmath>

namespace {

using Category = MusicKeyword::Category;
using Dynamic = GPOPlaybackSettings::Dynamic;

// Brings volumes counted up to 100 to the MIDI scale: 100 becomes 127.
constexpr float kPerVolume = 1.27F;

// The factor scales both the volume and the attack of the dynamic, for words that lie a little
// beside it.
struct DynamicWord {
    const WChar* text;
    Dynamic dynamic;
    float factor = 1;
};
constexpr DynamicWord kDynamicWords[] = {
    {u"f", Dynamic::F},
    {u"ff", Dynamic::FF},
    {u"fff", Dynamic::FFF},
    {u"ffff", Dynamic::FFF},
    {u"fort", Dynamic::F},
    {u"loud", Dynamic::F},
    {u"meno f", Dynamic::F, 0.92F},
    {u"meno p", Dynamic::P, 1.08F},
    {u"mf", Dynamic::MF},
    {u"mp", Dynamic::MP},
    {u"p", Dynamic::P},
    {u"piu f", Dynamic::F, 1.07F},
    {u"piu p", Dynamic::F, 0.91F},
    {u"pi\u00f9 f", Dynamic::F, 1.07F},
    {u"pi\u00f9 p", Dynamic::F, 0.91F},
    {u"pp", Dynamic::PP},
    {u"ppp", Dynamic::PPP},
    {u"pppp", Dynamic::PPP},
    {u"quiet", Dynamic::P},
    {u"tacet", Dynamic::PPP, 0},
};

using Levels = GPOTextProcessor::Levels;

// Words in the table follow the settings. One that is not there counts if its category is Volume,
// and then its own volume serves for both levels: 80 gives 101.6, rounded to 102. An unlisted
// VolumeChange has no fixed level and gives nothing.
std::optional<Levels> FindLevels(const MusicKeyword& word, const GPOPlaybackSettings& settings) {
    if (word.category != Category::Volume && word.category != Category::VolumeChange)
        return std::nullopt;
    const auto row = std::find_if(std::begin(kDynamicWords), std::end(kDynamicWords),
                                  [&](const auto& each) { return word.GetText() == each.text; });
    if (row == std::end(kDynamicWords)) {
        if (word.category != Category::Volume) return std::nullopt;
        const auto level = static_cast<int>(std::lround(word.volume * kPerVolume));
        return Levels{level, level}; // a word of the user's own
    }
    // The fraction is cut off, not rounded: "meno p" with a volume of 48 gives 51.84 and so 51.
    // "tacet" comes to 0.
    const auto scale = [&](int level) {
        return static_cast<int>(static_cast<float>(level) * row->factor);
    };
    return Levels{scale(settings.volumes[row->dynamic]), scale(settings.attacks[row->dynamic])};
}

// The stops of a harpsichord.
void ReadRegistration(const String& text, StaveSoundState& state) {
    const bool isLoud = text == u"f";
    const bool isSoft = text == u"p";
    const bool isLute = text == u"lute";
    if (!isLoud && !isSoft && !isLute) return;
    // Both are set each time, so a new stop replaces the one before: "f" clears the two and leaves
    // ordinary playing.
    state.SetTechnique(Technique::Mute, isLute);
    state.SetTechnique(Technique::Solo, isSoft);
}

// Relies on the percussion types standing together in KeySwitchType, with GPOPercussion first and
// GPOPercussionCombo last.
bool IsPercussion(const StaveSoundState& state) {
    return state.GetKeySwitchType() >= KeySwitchType::GPOPercussion &&
           state.GetKeySwitchType() <= KeySwitchType::GPOPercussionCombo;
}

// Which hand strikes a note, and whether the snares are on. True: the text is no other word.
bool ReadPercussionWord(const Text& text, const String& plain, StaveSoundState& state) {
    const TextStyle* const style = text.GetTextStyle();
    if (!style) return false;
    const bool isLeft = plain == u"l";
    // A single letter means a hand only in the style for stickings; elsewhere it is left to the
    // general reading of texts.
    if (style->GetId() == StyleIds::TextStaffSpacePercussionStickings &&
        (isLeft || plain == u"r")) {
        // Without a chord at this place, or when the state does not accept the technique, the
        // answer is false and the text is read on as an ordinary one.
        const NoteRest* const chord = state.FindChordAt(text.Position());
        return chord &&
               state.PlayChordWith(isLeft ? Technique::LeftHand : Technique::RightHand, *chord);
    }
    if (state.GetKeySwitchType() != KeySwitchType::GPOPercussionSnare) return false;
    if (plain == u"snares on" || plain == u"snare on")
        state.SetTechnique(Technique::SnaresOn, true);
    if (plain == u"snares off" || plain == u"snare off")
        state.SetTechnique(Technique::SnaresOn, false);
    // Words for the snares change the state but are not used up, so the base class gets to see
    // them as well.
    return false;
}

} // namespace

std::optional<Levels> GPOTextProcessor::FindDynamic(const Item& item, const StaveSoundState& state,
                                                    const GPOPlaybackSettings& settings) {
    const Text* const text = AsPlayedText(item);
    if (!text) return std::nullopt;
    // A match without levels is passed over, so a later word in the same text can still give the
    // dynamic.
    for (const auto& match : state.GetWords().FindMatches(GetPlainText(*text)))
        if (const auto levels = FindLevels(*match.word, settings)) return levels;
    return std::nullopt;
}

void GPOTextProcessor::BeginStave(StaveSoundState& state) {
    // Until a dynamic comes, volume and attack both follow the default volume of a voice: 80
    // becomes 102.
    const auto level = static_cast<int>(
        std::lround(static_cast<float>(state.GetOptions().GetDefaultVoiceVolume()) * kPerVolume));
    state.SetLevels(level, level);
    VellomarSoundsTextProcessor::BeginStave(state);
}

void GPOTextProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    if (item.TypeId() != TypeCode::Text) return;
    const auto& text = static_cast<const Text&>(item);
    if (state.GetKeySwitchType() == KeySwitchType::GPOHarpsichord) {
        ReadRegistration(GetPlainText(text), state);
        // When this answers true the text is done with, so that an "f" for the stop is not read as
        // a dynamic too.
        if (state.SelectKeySwitch(state.GetTick(item))) return;
    } else if (IsPercussion(state) && ReadPercussionWord(text, GetPlainText(text), state)) {
        return;
    }
    VellomarSoundsTextProcessor::ProcessItem(item, state);
}

void GPOTextProcessor::HandleDictionaryEntry(const Text& text, const MusicKeyword& word,
                                             StaveSoundState& state) {
    const bool isDynamic =
        word.category == Category::Volume || word.category == Category::VolumeChange;
    // Sounds whose volume type is Velocity get no levels here. An accent sets what it needs
    // itself, so its word must not be looked up again as a dynamic.
    if (isDynamic && state.GetVolumeType() != VolumeType::Velocity &&
        !HandleAccent(text, word.GetText(), state)) {
        if (const auto levels = FindLevels(word, settings_)) {
            state.SetLevels(levels->volume, levels->attack);
            // The levels are kept for later notes in any case; a sustained sound also needs the
            // volume itself at this tick.
            if (state.IsSustained()) state.AddVolume(levels->volume, state.GetTick(text));
        }
    }
    VellomarSoundsTextProcessor::HandleDictionaryEntry(text, word, state);
}

// True means that the word is an accent, even when there was no time for its swell.
bool GPOTextProcessor::HandleAccent(const Text& text, const String& word,
                                    StaveSoundState& state) const {
    if (word == u"fp" || word == u"sfp") {
        const int soft = settings_.volumes[Dynamic::P];
        // The loud level has to be in the state before AddSwell, which starts from the state's
        // volume and adds a boost of 0 here. The soft level comes after it, for the notes that
        // follow. With the default settings the note falls from 100 to 48.
        state.SetLevels(settings_.volumes[Dynamic::F], settings_.attacks[Dynamic::F]);
        const bool hasSwell = AddSwell(text, {0, settings_.fpDecay, soft}, settings_, state);
        state.SetLevels(soft, settings_.attacks[Dynamic::P]);
        // Without a swell nothing has been sent yet, so the soft volume is set directly.
        if (!hasSwell && state.IsSustained()) state.AddVolume(soft, state.GetTick(text));
        return true;
    }
    const bool isSforzato = word == u"sf" || word == u"sfz" || word == u"sffz";
    const bool isForzato = word == u"fz" || word == u"rf" || word == u"rfz";
    if (!isSforzato && !isForzato) return false;
    // The target is the volume in force before the accent, which is thus restored. With the
    // default boosts, "fz" at 32 rises to 92 and falls back to 32.
    AddSwell(text,
             isSforzato ? Swell{settings_.sfzBoost, settings_.sfzDecay, state.GetVolume()}
                        : Swell{settings_.fzBoost, settings_.fzDecay, state.GetVolume()},
             settings_, state);
    return true;
}

// The note begins louder, holds that for a moment and falls back, at the latest where another
// dynamic begins. False: there is no time for that.
bool GPOTextProcessor::AddSwell(const Text& text, const Swell& swell,
                                const GPOPlaybackSettings& settings, StaveSoundState& state) {
    constexpr double hold = 0.125; // seconds
    constexpr int loudest = 127;
    const NoteRest* const chord = state.FindChordAt(text.Position());
    if (!chord || !state.IsSustained()) return false;
    const int32_t start = state.GetTick(text);
    const int32_t end = state.GetNoteEnd(*chord);
    // The moment at the top comes off the note first, and the decay is a part of what remains. For
    // a note from 0 to 256 with a hold of 64 ticks, a decay of 0.25 ends at 64 + 48 = 112.
    const int32_t top = start + state.GetTimes().ToTicks(hold, start);
    int32_t bottom =
        top + static_cast<int32_t>(std::lround(swell.decay * static_cast<float>(end - top)));
    for (const Item* item : state.GetBar().Items()) {
        const int32_t tick = state.GetTick(*item);
        // Leaves out the accent's own text, which is at the start, and what begins when the note
        // is already over.
        if (tick <= start || tick >= end) continue;
        if (!As<Hairpin>(*item) && !FindDynamic(*item, state, settings)) continue;
        bottom = std::min(bottom, tick);
        break;
    }
    // Checked before anything is added, so a refusal leaves the curve untouched. A note shorter
    // than the hold ends up here too, as its bottom lies before its top.
    if (bottom - top < 1) return false;
    // With a boost of 70, a volume of 64 would reach 134 and is held at 127.
    const int level = std::min(swell.boost + state.GetVolume(), loudest);
    state.AddVolume(level, start);
    state.AddVolumeRamp(level, swell.target, top, bottom - top);
    return true;
}
