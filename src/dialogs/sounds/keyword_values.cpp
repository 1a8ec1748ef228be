/*
 * Gives access to the one or two values that a playback word has by its category. A row of kValues
 * holds each value's kind, label and limits, and for numbers and switches the functions that read
 * and write the member. GetKeywordValue finds the row, and ShowKeywordValue and StoreKeywordValue
 * act on its kind. Choices go through ShowChoice and StoreChoice instead, which need the score for
 * its swing patterns. ListKeywordChoices offers the texts that StoreChoice compares, so the two
 * must stay in step.
 */
#include "dialogs/sounds/keyword_values.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "playback/words/technique_words.h"
#include "score/bars/bar_position.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/swing_pattern.h"
#include "score/instruments/default_instrument_list.h"
#include "score/music.h"
#include "texts/playback_dictionary.h"

#include <algorithm>
#include <cmath>

namespace {

using Category = MusicKeyword::Category;
using Kind = KeywordValue::Kind;

constexpr int kBanks = 16384;
constexpr int16_t kLowBankOnly = -256; // its high byte is MIDIPatch::kNoBank, which isn't sent
constexpr int kFirstRepeatText = 8200;
constexpr int kRepeatCount = 10;

// Files count the high byte 256 times, musicians 128 times. The number behind the last bank stands
// for the low byte alone.
double ShownBank(const MusicKeyword& word) {
    if (word.bank == MusicKeyword::kNoBank) return -1;
    // Must be caught before the arithmetic, which would turn -256 into 127 * 128 + 0 = 16256, an
    // ordinary bank.
    if (word.bank == kLowBankOnly) return kBanks;
    return (word.bank >> 8 & 127) * 128 + (word.bank & 127);
}
// The inverse of ShownBank: 130 is split into 130 >> 7 = 1 and 130 & 127 = 2 and stored as 256 | 2
// = 258. The highest bank, 16383, gives 127 in both bytes, so the result stays positive.
void StoreBank(MusicKeyword& word, double shown) {
    const int bank = static_cast<int>(shown);
    if (bank < 0)
        word.bank = MusicKeyword::kNoBank;
    else if (bank >= kBanks)
        word.bank = kLowBankOnly;
    else
        word.bank = static_cast<int16_t>(bank >> 7 << 8 | (bank & 127));
}

// Expands to two arguments, the getter and the setter that end a KeywordValue. Neither lambda
// captures anything, which lets them turn into plain function pointers. The cast back drops the
// fraction if the member is an integer.
#define MEMBER(name)                                                                               \
    [](const MusicKeyword& word) { return static_cast<double>(word.name); },                       \
        [](MusicKeyword& word, double value) {                                                     \
            word.name = static_cast<decltype(word.name)>(value);                                   \
        }

struct CategoryValues {
    Category category;
    KeywordValue first;
    KeywordValue second;
};
const CategoryValues kValues[] = {
    {Category::Volume, {Kind::Number, 3304_text, 0, 100, 1, 0, MEMBER(volume)}, {}},
    {Category::VolumeChange,
     {Kind::Number, 3300_text, -64, 64, 1, 0, MEMBER(volumeChange)},
     {Kind::Switch, 3301_text, 0, 1, 1, 0, MEMBER(isInstantaneous)}},
    {Category::LengthScale, {Kind::Number, 3305_text, 0, 127, 1, 0, MEMBER(lengthScale)}, {}},
    {Category::Tempo, {Kind::Number, 3306_text, 10, 999, 1, 2, MEMBER(crotchetsPerMinute)}, {}},
    {Category::TempoChange, {Kind::Number, 3307_text, 1, 250, 1, 0, MEMBER(tempoChange)}, {}},
    {Category::Patch,
     {Kind::Number, 3302_text, -1, kBanks, 1, 0, ShownBank, StoreBank},
     {Kind::Number, 3303_text, 0, 127, 1, 0, MEMBER(program)}},
    {Category::Metronome,
     {Kind::Number, 3308_text, 0.125, 100, 1, 3,
      [](const MusicKeyword& word) { return word.beatLength / double{kQuarterNote}; },
      [](MusicKeyword& word, double value) {
          // Rounds, because a typed decimal such as 0.333 need not give a whole number of units,
          // and a plain cast would cut it down.
          word.beatLength = static_cast<int16_t>(std::lround(value * kQuarterNote));
      }},
     {}},
    {Category::Pressure, {Kind::Number, 3310_text, 0, 100, 1, 0, MEMBER(pressure)}, {}},
    {Category::Rubato, {Kind::Number, 3309_text, 0, 10240, 512, 0, MEMBER(rubatoLength)}, {}},
    {Category::Swing, {Kind::Choice, 3312_text}, {}},
    {Category::Ritard,
     {Kind::Number, 3313_text, 1, 255, 1, 0, MEMBER(tempoPercent)},
     {Kind::Number, 3314_text, 1, 255, 1, 0, MEMBER(duration)}},
    {Category::NamedPatch, {Kind::Choice, 3315_text}, {}},
    {Category::RepeatBehaviour, {Kind::Choice, 0}, {}},
    {Category::ControlChange,
     {Kind::Number, 3317_text, 0, 127, 1, 0, MEMBER(controller)},
     {Kind::Number, 3318_text, 0, 127, 1, 0, MEMBER(controlValue)}},
};
#undef MEMBER

// Technique words are stored by their own text and may be absent from the default list, so an
// unknown name is shown as it stands.
String ShowInstrument(const String& name) {
    const DefaultInstrument* const instrument = GetDefaultInstruments().FindByName(name);
    return instrument ? instrument->GetDialogName() : name;
}

// Looks the text up among those shown and stores what stands behind it: a pattern's id, an
// instrument's name or an index. Without a match the word keeps its old value.
void StoreChoice(MusicKeyword& word, const String& text, const Music& music) {
    if (word.category == Category::Swing) {
        const SwingPattern* const swing = music.GetHouseStyle().SwingPatterns().FindByName(text);
        if (swing) word.swing = swing->GetId();
    } else if (word.category == Category::NamedPatch) {
        for (const auto& instrument : GetDefaultInstruments().GetEntries())
            if (instrument->GetDialogName() == text) word.instrument = instrument->GetName();
        // Runs after the instruments, so a technique with the same text as an instrument's dialog
        // name wins.
        for (const TechniqueWord& technique : GetTechniqueSounds())
            if (technique.text == text) word.instrument = text;
    } else {
        // The index is stored, not the resource number: the text of 8202 gives 2.
        for (int i = 0; i < kRepeatCount; ++i)
            if (String(ResId(kFirstRepeatText + i)) == text)
                word.repeatBehaviour = static_cast<uint8_t>(i);
    }
}

String ShowChoice(const MusicKeyword& word, const Music& music) {
    if (word.category == Category::NamedPatch) return ShowInstrument(word.instrument);
    if (word.category == Category::RepeatBehaviour)
        return word.repeatBehaviour < kRepeatCount
                   ? String(ResId(kFirstRepeatText + word.repeatBehaviour))
                   : String();
    const SwingPattern* const swing = music.GetHouseStyle().SwingPatterns().Find(word.swing);
    return swing ? swing->GetName() : String();
}

} // namespace

// Callers must look at the kind before they use get or set, which are null for choices and for
// values that don't exist. A category without a row gets the shared empty value, static because a
// reference to it is returned.
const KeywordValue& GetKeywordValue(MusicKeyword::Category category, bool isSecond) {
    static const KeywordValue none;
    for (const CategoryValues& row : kValues)
        if (row.category == category) return isSecond ? row.second : row.first;
    return none;
}

String ShowKeywordValue(const MusicKeyword& word, bool isSecond, const Music& music) {
    const KeywordValue& value = GetKeywordValue(word.category, isSecond);
    switch (value.kind) {
    case Kind::Number:
        return String(value.get(word), value.decimals, false);
    case Kind::Choice:
        return ShowChoice(word, music);
    case Kind::Switch:
        return ResId(value.get(word) != 0 ? Texts::AtOnce : Texts::LittleByLittle);
    case Kind::None:
        break;
    }
    return String();
}

// The limits come from the row: a tempo of 5000 becomes 999, and a bank of 20000 becomes 16384,
// which StoreBank takes as the low byte alone. A value of kind None leaves the word alone.
void StoreKeywordValue(MusicKeyword& word, bool isSecond, const String& text, const Music& music) {
    const KeywordValue& value = GetKeywordValue(word.category, isSecond);
    if (value.kind == Kind::Choice) StoreChoice(word, text, music);
    if (value.kind == Kind::Switch) value.set(word, text == String(ResId(Texts::AtOnce)));
    if (value.kind == Kind::Number)
        value.set(word, std::clamp(TypedNumber(text), value.minimum, value.maximum));
}

std::vector<String> ListKeywordChoices(MusicKeyword::Category category, const Music& music) {
    std::vector<String> choices;
    if (category == Category::Swing)
        for (const auto& swing : music.GetHouseStyle().SwingPatterns())
            choices.push_back(swing->GetName());
    if (category == Category::NamedPatch) {
        for (const auto& instrument : GetDefaultInstruments().GetEntries())
            choices.push_back(instrument->GetDialogName());
        for (const TechniqueWord& technique : GetTechniqueSounds())
            choices.push_back(technique.text);
    }
    if (category == Category::RepeatBehaviour)
        for (int i = 0; i < kRepeatCount; ++i)
            choices.push_back(ResId(kFirstRepeatText + i));
    return choices;
}

// Sets the members of all categories, not just of the new one, so nothing is left over from the
// word's former category. The numbers have to lie within the limits in kValues.
void ResetKeywordValues(MusicKeyword& word, MusicKeyword::Category category) {
    word.category = category;
    word.volume = 68; // mf
    word.lengthScale = 100;
    word.pressure = 0;
    word.volumeChange = 0;
    word.isInstantaneous = false;
    word.crotchetsPerMinute = 100;
    word.tempoChange = word.tempoPercent = 100;
    word.bank = 0;
    word.program = word.controller = word.controlValue = word.repeatBehaviour = 0;
    word.beatLength = kQuarterNote;
    word.rubatoLength = 0;
    word.duration = 4;
    word.swing = StyleId(u"swing.none");
    word.instrument = u"Pizzicato";
}
