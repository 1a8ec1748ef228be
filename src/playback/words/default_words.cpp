#include "playback/words/default_words.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "playback/order/repeat_signs.h"
#include "playback/words/technique_words.h"
#include "score/edit_context.h"
#include "score/playback/playback_data.h"

#include <algorithm>
#include <iterator>

namespace {

using Category = MusicKeyword::Category;

struct Dynamic {
    const WChar* text;
    uint8_t volume;    // 0 to 100
    uint8_t oldVolume; // 0 to 127, as scores had it at first
};
constexpr Dynamic kDynamics[] = {
    {u"pppp", 4, 10}, {u"ppp", 9, 20}, {u"pp", 25, 35},  {u"p", 38, 50},    {u"mp", 50, 65},
    {u"mf", 68, 80},  {u"f", 79, 95},  {u"ff", 91, 110}, {u"fff", 97, 120}, {u"ffff", 100, 127}};

// Louder for one note alone, by so much of the volume.
struct Accent {
    const WChar* text;
    int8_t volumeChange;
};
constexpr Accent kAccents[] = {{u"sf", 20},  {u"fz", 20},  {u"rf", 20},
                               {u"rfz", 20}, {u"sfz", 25}, {u"sffz", 32}};
// They leave their volume behind, and a pattern adds what the first note is louder.
constexpr const WChar* kForteThenPiano[] = {u"fp", u"sfp"};
constexpr const WChar* kForteThenPianoPattern = u"(^|[^a-z])s?fp($|[^a-z])";
constexpr uint8_t kPiano = 38;
constexpr int8_t kForteAbovePiano = 41;

// Steps between the dynamics, and plain words for them.
struct VolumeWord {
    const WChar* text;
    Category category;
    int8_t value;
};
constexpr int8_t kLittle = 8; // two thirds of the way from one dynamic to the next
constexpr VolumeWord kVolumeWords[] = {{u"fort", Category::Volume, 79},
                                       {u"loud", Category::Volume, 79},
                                       {u"quiet", Category::Volume, 38},
                                       {u"tacet", Category::Volume, 0},
                                       {u"meno f", Category::VolumeChange, -kLittle},
                                       {u"meno p", Category::VolumeChange, kLittle},
                                       {u"piu f", Category::VolumeChange, kLittle},
                                       {u"piu p", Category::VolumeChange, -kLittle},
                                       {u"pi\u00f9 f", Category::VolumeChange, kLittle},
                                       {u"pi\u00f9 p", Category::VolumeChange, -kLittle}};

// Other words for a technique than the name of its sound.
struct TechniqueText {
    const WChar* text;
    const WChar* sound;
};
constexpr TechniqueText kTechniqueTexts[] = {{u"pizz", u"Pizzicato"}, {u"con sord", u"Mute"}};
// Players of several instruments. A name alone may stand at a cue.
constexpr TechniqueText kOtherInstruments[] = {{u"to piccolo", u"Piccolo"},
                                               {u"to flute", u"Flute"},
                                               {u"to oboe", u"Oboe"},
                                               {u"to clarinet", u"Clarinet"},
                                               {u"to bass clarinet", u"Bass Clarinet"},
                                               {u"to soprano sax", u"Soprano Sax"},
                                               {u"to alto sax", u"Alto Sax"},
                                               {u"to tenor sax", u"Tenor Sax"},
                                               {u"to baritone sax", u"Baritone Sax"},
                                               {u"to trumpet", u"Trumpet"},
                                               {u"to flugelhorn", u"Trumpet"}};

struct TempoWord {
    const WChar* text;
    float crotchetsPerMinute;
};
// The English ones are those of songs and shows.
constexpr TempoWord kTempoWords[] = {
    {u"Grave", 40},        {u"Largo", 50},    {u"Lento", 56},     {u"Larghetto", 60},
    {u"Adagio", 66},       {u"Andante", 76},  {u"Andantino", 84}, {u"Moderato", 108},
    {u"Allegretto", 112},  {u"Allegro", 120}, {u"Vivace", 140},   {u"Presto", 168},
    {u"Prestissimo", 200}, {u"Slow", 66},     {u"Slowly", 66},    {u"Moderately", 108},
    {u"Lively", 132},      {u"Brightly", 138}};

struct MetronomeNote {
    const WChar* sign;
    int16_t length; // 256 to a crotchet
};
constexpr MetronomeNote kMetronomeNotes[] = {
    {u"e", 128}, {u"q", 256}, {u"q.", 384}, {u"h", 512}, {u"h.", 768}};
constexpr const WChar* kEqualsSigns[] = {u" = ", u"="};

struct TempoSlope {
    const WChar* text;
    uint8_t percent;
    bool endOfWord = false;
};
constexpr TempoSlope kTempoSlopes[] = {{u"rit", 70, true}, // "ritmico" is another word
                                       {u"ritard", 70},    {u"riten", 70},  {u"rall", 70},
                                       {u"allarg", 70},    {u"accel", 130}, {u"stringendo", 130}};
constexpr uint8_t kSlopeCrotchets = 4;

struct SwingWord {
    const WChar* text;
    const StyleId& pattern;
};
const SwingWord kSwingWords[] = {{u"Swing", StyleIds::SwingRegular},
                                 {u"Straight", StyleIds::SwingNone}};

// Another tempo at once, and back.
struct TempoChangeWord {
    const WChar* text;
    uint8_t tempoChange; // percent
};
constexpr TempoChangeWord kTempoChanges[] = {{u"meno mosso", 85},
                                             {u"piu mosso", 115},
                                             {u"pi\u00f9 mosso", 115},
                                             {u"a tempo", MusicKeyword::kBackToLastMark},
                                             {u"Tempo I", MusicKeyword::kBackToFirstMark},
                                             {u"Tempo primo", MusicKeyword::kBackToFirstMark}};

struct RepeatWord {
    int text;
    RepeatBehaviour behaviour;
};
constexpr RepeatWord kRepeatWords[] = {
    {7107_text, RepeatBehaviour::DaCapoAlCoda},  {7108_text, RepeatBehaviour::DalSegnoAlCoda},
    {7109_text, RepeatBehaviour::DaCapoAlFine},  {7110_text, RepeatBehaviour::DalSegnoAlFine},
    {7121_text, RepeatBehaviour::DaCapoAlFine},  {7122_text, RepeatBehaviour::DalSegnoAlFine},
    {7111_text, RepeatBehaviour::Fine},          {7112_text, RepeatBehaviour::ToCoda},
    {7113_text, RepeatBehaviour::Segno},         {7114_text, RepeatBehaviour::Coda},
    {7115_text, RepeatBehaviour::GoTo},          {7116_text, RepeatBehaviour::Mark},
    {7124_text, RepeatBehaviour::DaCapoAlFine},  {7125_text, RepeatBehaviour::DalSegnoAlFine},
    {7127_text, RepeatBehaviour::DaCapoAlFine},  {7128_text, RepeatBehaviour::DalSegnoAlFine},
    {7009_text, RepeatBehaviour::DalSegnoAlFine}};

MusicKeyword& AddWord(KeywordList& words, const String& text, Category category, bool endOfWord) {
    words.push_back(std::make_unique<MusicKeyword>(text, category, endOfWord));
    return static_cast<MusicKeyword&>(*words.back());
}

// "Pizz." at the start of a passage is the same as "pizz." within it.
MusicKeyword& AddWordInAnyCase(KeywordList& words, const String& text, Category category,
                               bool endOfWord) {
    MusicKeyword& word = AddWord(words, text, category, endOfWord);
    word.SetCaseSensitive(false, EditContext());
    return word;
}

bool HasWord(const KeywordList& words, const String& text) {
    return std::any_of(words.begin(), words.end(),
                       [&](const auto& word) { return word->GetText() == text; });
}

void AddAccentWords(KeywordList& words) {
    const auto add = [&](const String& text, int8_t change) -> MusicKeyword& {
        MusicKeyword& word = AddWord(words, text, Category::VolumeChange, true);
        word.volumeChange = change;
        word.isInstantaneous = true;
        return word;
    };
    for (const Accent& accent : kAccents)
        add(accent.text, accent.volumeChange);
    for (const WChar* const text : kForteThenPiano)
        AddWord(words, text, Category::Volume, true).volume = kPiano;
    add(kForteThenPianoPattern, kForteAbovePiano).SetRegExp(true, EditContext());
}

void AddVolumeWords(KeywordList& words) {
    for (const VolumeWord& row : kVolumeWords) {
        MusicKeyword& word = AddWordInAnyCase(words, row.text, row.category, true);
        if (row.category == Category::Volume)
            word.volume = static_cast<uint8_t>(row.value);
        else
            word.volumeChange = row.value;
    }
}

void AddTechniqueWords(KeywordList& words) {
    for (const TechniqueText& row : kTechniqueTexts)
        AddWordInAnyCase(words, row.text, Category::NamedPatch, false).instrument = row.sound;
    for (const TechniqueText& row : kOtherInstruments)
        AddWordInAnyCase(words, row.text, Category::NamedPatch, false).instrument = row.sound;
    for (const TechniqueWord& row : GetTechniqueSounds())
        if (row.technique != Technique::Pizzicato) // "pizz" begins it
            AddWordInAnyCase(words, String(row.text).ToLower(), Category::NamedPatch, true)
                .instrument = row.text;
    for (const TechniqueWord& row : GetTechniqueEnds()) {
        const bool isAbbreviation = String(row.text).Contains(u" "); // "senza sordino"
        if (!HasWord(words, row.text))
            AddWordInAnyCase(words, row.text, Category::Patch, !isAbbreviation);
    }
}

void AddTempoWords(KeywordList& words) {
    for (const TempoWord& tempo : kTempoWords)
        AddWordInAnyCase(words, tempo.text, Category::Tempo, true).crotchetsPerMinute =
            tempo.crotchetsPerMinute; // "Molto allegro"
    for (const TempoSlope& slope : kTempoSlopes) {
        MusicKeyword& word = AddWordInAnyCase(words, slope.text, Category::Ritard, slope.endOfWord);
        word.tempoPercent = slope.percent;
        word.duration = kSlopeCrotchets;
    }
    for (const TempoChangeWord& word : kTempoChanges)
        AddWordInAnyCase(words, word.text, Category::TempoChange, true).tempoChange =
            word.tempoChange;
    for (const SwingWord& swing : kSwingWords)
        AddWordInAnyCase(words, swing.text, Category::Swing, true).swing = swing.pattern;
}

void AddMetronomeWords(KeywordList& words) {
    for (const MetronomeNote& note : kMetronomeNotes)
        for (const WChar* const equals : kEqualsSigns) {
            const String text = String(note.sign) + equals;
            if (!HasWord(words, text))
                AddWord(words, text, Category::Metronome, false).beatLength = note.length;
        }
}

void AddRepeatWords(KeywordList& words) {
    const String first = ResId(kRepeatWords[0].text).GetString();
    if (first.IsEmpty() || HasWord(words, first))
        return; // what else is missing, its owner took out
    for (const RepeatWord& row : kRepeatWords)
        AddWord(words, ResId(row.text).GetString(), Category::RepeatBehaviour, false)
            .repeatBehaviour = static_cast<uint8_t>(row.behaviour);
}

// Null when the score doesn't have it as it was at first.
MusicKeyword* FindOldDynamic(const KeywordList& words, const Dynamic& dynamic) {
    for (const auto& word : words) {
        if (word->TypeId() != TypeCode::MusicKeyword || word->GetText() != dynamic.text) continue;
        auto* const entry = static_cast<MusicKeyword*>(word.get());
        const bool isOld =
            entry->category == Category::Volume && entry->volume == dynamic.oldVolume;
        return isOld ? entry : nullptr;
    }
    return nullptr;
}

void UpdateDynamics(const KeywordList& words) {
    MusicKeyword* found[std::size(kDynamics)];
    for (size_t i = 0; i < std::size(kDynamics); ++i) {
        found[i] = FindOldDynamic(words, kDynamics[i]);
        if (!found[i]) return; // its owner has changed them
    }
    for (size_t i = 0; i < std::size(kDynamics); ++i)
        found[i]->volume = kDynamics[i].volume;
}

// The first metronome words had no length, so they could mean nothing.
void RemoveEmptyMetronomeWords(KeywordList& words) {
    std::erase_if(words, [](const auto& word) {
        if (word->TypeId() != TypeCode::MusicKeyword) return false;
        const auto& entry = static_cast<const MusicKeyword&>(*word);
        return entry.category == Category::Metronome && entry.beatLength <= 0;
    });
}

} // namespace

void AddDefaultWords(PlaybackData& playback) {
    for (const Dynamic& dynamic : kDynamics)
        AddWord(playback.staveKeywords, dynamic.text, Category::Volume, true).volume =
            dynamic.volume;
    AddAccentWords(playback.staveKeywords);
    AddVolumeWords(playback.staveKeywords);
    AddTechniqueWords(playback.staveKeywords);
    AddTempoWords(playback.systemKeywords);
    AddMetronomeWords(playback.systemKeywords);
    AddRepeatWords(playback.systemKeywords);
}

void UpdateWords(PlaybackData& playback) {
    UpdateDynamics(playback.staveKeywords);
    const size_t count = playback.systemKeywords.size();
    RemoveEmptyMetronomeWords(playback.systemKeywords);
    if (playback.systemKeywords.size() != count) AddMetronomeWords(playback.systemKeywords);
    AddRepeatWords(playback.systemKeywords);
}
