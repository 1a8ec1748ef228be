/*
 * Fills the dictionaries of a score with words that change how it is played, taken from the tables
 * below. AddDefaultWords sends dynamics, techniques, lengths and the soft pedal to the stave
 * keywords, and tempo, metronome marks and repeats to the system keywords. The helpers make an
 * entry with AddWord or AddWordInAnyCase and then set the field that its category calls for.
 * AddRepeatWords also works on a dictionary that has words already and adds what it lacks.
 * TellsTempo and TellsRepeat judge a text by the built-in tables, whatever the score's own
 * dictionary holds.
 */
#include "playback/words/default_words.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/text/chars.h"
#include "playback/order/repeat_signs.h"
#include "playback/words/technique_words.h"
#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/playback/playback_data.h"
#include "score/playback/playback_dictionary.h"
#include "score/playback/volume_slope.h"

#include <algorithm>

namespace {

using Category = MusicKeyword::Category;

struct Dynamic {
    const WChar* text;
    uint8_t volume; // 0 to 100
};
// AddDefaultWords adds these as whole words, or the "f" would be found at the beginning of any
// longer word with that letter. They also go through AddWord, without the step that makes case
// indifferent.
constexpr Dynamic kDynamics[] = {{u"pppp", 4}, {u"ppp", 9},   {u"pp", 25}, {u"p", 38},
                                 {u"mp", 50},  {u"mf", 68},   {u"f", 79},  {u"ff", 91},
                                 {u"fff", 97}, {u"ffff", 100}};

// Louder for one note alone, by so much of the volume.
struct Accent {
    const WChar* text;
    int8_t volumeChange;
};
constexpr Accent kAccents[] = {{u"sf", 20},  {u"fz", 20},  {u"rf", 20},
                               {u"rfz", 20}, {u"sfz", 25}, {u"sffz", 32}};
// They leave their volume behind, and a pattern adds what the first note is louder.
constexpr const WChar* kForteThenPiano[] = {u"fp", u"sfp"};
// The mark may have no small letter on either side, so "sffp" does not match: the "f" before its
// "fp" is a letter.
constexpr const WChar* kForteThenPianoPattern = u"(^|[^a-z])s?fp($|[^a-z])";
constexpr uint8_t kPiano = 38;
// 38 + 41 = 79, the volume of "f" in kDynamics.
constexpr int8_t kForteAbovePiano = 41;

// Steps between the dynamics, and plain words for them.
struct VolumeWord {
    const WChar* text;
    Category category;
    // A volume or a change of it, as the category tells. The type is signed for the changes, so a
    // volume here must stay below 128.
    int8_t value;
};
// From "p" at 38 to "mp" at 50 it is 12, and two thirds of that are 8.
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
    // These are added as beginnings of words, so "pizz" also covers "pizz." and "pizzicato", and
    // "con sord" covers "con sordino".
    const WChar* text;
    const WChar* sound;
};
constexpr TechniqueText kTechniqueTexts[] = {{u"pizz", u"Pizzicato"},
                                             {u"con sord", u"Mute"},
                                             {u"avec sourd", u"Mute"},
                                             {u"mit d\u00E4mpfer", u"Mute"}};
// They end whatever technique there was, as "arco" does.
constexpr const WChar* kOwnSoundTexts[] = {u"ord", u"nat", u"finger", u"fing"};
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

// How long notes are from here on, under no slur.
struct LengthWord {
    // A beginning is enough here too: "leggier" serves for "leggiero" and "leggieramente".
    // "Staccatissimo" begins with two of the rows, "stacc" and "staccatiss", so a search has to
    // choose between them.
    const WChar* text;
    uint8_t percent;
};
constexpr LengthWord kLengthWords[] = {{u"stacc", 50},      {u"staccatiss", 30}, {u"portato", 75},
                                       {u"leggier", 75},    {u"leggero", 75},    {u"legato", 100},
                                       {u"sostenuto", 100}, {u"tenuto", 100}};

// Of the piano's left pedal.
struct SoftPedalWord {
    const WChar* text;
    bool isDown;
};
// The number of the soft pedal among the MIDI controllers; 127 is the highest value that a
// controller can take.
constexpr uint8_t kSoftPedal = 67;
constexpr uint8_t kPedalDown = 127;
constexpr SoftPedalWord kSoftPedalWords[] = {{u"una corda", true},
                                             {u"u.c.", true},
                                             {u"tre corde", false},
                                             {u"tutte le corde", false},
                                             {u"t.c.", false}};

struct TempoWord {
    const WChar* text;
    float crotchetsPerMinute;
};
// Of several in one text the first counts, so that "Allegro maestoso" is an Allegro.
constexpr TempoWord kTempoWords[] = {
    {u"Grave", 40},
    {u"Largo", 50},
    {u"Lento", 56},
    {u"Larghetto", 60},
    {u"Adagio", 66},
    {u"Andante", 76},
    {u"Andantino", 84},
    {u"Moderato", 108},
    {u"Allegretto", 112},
    {u"Allegro", 120},
    {u"Vivace", 140},
    {u"Presto", 168},
    {u"Prestissimo", 200},
    {u"Slow", 66},
    {u"Slowly", 66},
    {u"Moderately", 108},
    {u"Lively", 132},
    {u"Brightly", 138},
    {u"Larghissimo", 32},
    {u"Adagietto", 70},
    {u"Allegro moderato", 112},
    {u"Vivo", 144},
    {u"Vivacissimo", 160},
    {u"Con moto", 112},
    {u"Con brio", 132},
    {u"Maestoso", 84},
    {u"Tranquillo", 72},
    {u"Cantabile", 76},
    {u"Grazioso", 96},
    {u"Alla marcia", 112},
    {u"Tempo di marcia", 112},
    {u"Tempo di valse", 160},
    {u"Tempo di minuetto", 108},
    // English
    {u"Very slow", 50},
    {u"Very slowly", 50},
    {u"Broadly", 60},
    {u"Gently", 76},
    {u"Calmly", 72},
    {u"Tenderly", 72},
    {u"Majestically", 84},
    {u"Flowing", 88},
    {u"Walking pace", 84},
    {u"Steadily", 100},
    {u"Moderate", 108},
    {u"Medium", 112},
    {u"Moderately slow", 80},
    {u"Moderately fast", 120},
    {u"Cheerfully", 120},
    {u"Joyfully", 126},
    {u"Briskly", 132},
    {u"Bright", 138},
    {u"Quickly", 144},
    {u"Fast", 144},
    {u"Very fast", 176},
    // German
    {u"Sehr langsam", 48},
    {u"Langsam", 60},
    {u"Breit", 56},
    {u"Feierlich", 63},
    {u"Ruhig", 69},
    {u"Zart", 72},
    {u"Innig", 72},
    {u"Gehend", 80},
    {u"Flie\u00DFend", 88},
    {u"M\u00E4\u00DFig", 96},
    {u"M\u00E4\u00DFig bewegt", 104},
    {u"M\u00E4\u00DFig schnell", 116},
    {u"Bewegt", 112},
    {u"Munter", 120},
    {u"Frisch", 126},
    {u"Lebhaft", 132},
    {u"Schnell", 144},
    {u"Rasch", 144},
    {u"Sehr schnell", 176},
    // French
    {u"Tr\u00E8s lent", 48},
    {u"Lent", 56},
    {u"Lentement", 56},
    {u"Calme", 66},
    {u"Doux", 72},
    {u"Doucement", 72},
    {u"Tranquille", 72},
    {u"Mod\u00E9r\u00E9", 100},
    {u"Anim\u00E9", 120},
    {u"Gai", 126},
    {u"Gaiement", 126},
    {u"Vif", 144},
    {u"Vite", 144},
    {u"Rapide", 152},
    {u"Tr\u00E8s vif", 168},
    {u"Tr\u00E8s vite", 176},
};

// Case matters in these: "w" and "W" are two different notes. AddMetronomeWords therefore does not
// use AddWordInAnyCase.
constexpr const WChar* kMetronomeNotes[] = {u"e",   u"q", u"q.", u"h",   u"h.", u"y",   u"y.",
                                            u"y..", u"x", u"x.", u"x..", u"e.", u"e..", u"q..",
                                            u"h..", u"w", u"w.", u"w..", u"W",  u"W.",  u"W.."};
constexpr const WChar* kEqualsSigns[] = {u" = ", u"="};

struct TempoSlope {
    const WChar* text;
    // Below 100 the music slows down and above it gets faster.
    uint8_t percent;
    bool endOfWord = false;
};
constexpr TempoSlope kTempoSlopes[] = {{u"rit", 70, true}, // "ritmico" is another word
                                       {u"ritard", 70},    {u"riten", 70},  {u"rall", 70},
                                       {u"allarg", 70},    {u"accel", 130}, {u"stringendo", 130}};
constexpr uint8_t kSlopeCrotchets = 4;

struct SwingWord {
    const WChar* text;
    // A reference, so the id is read when the words are added. A copy made while this table is set
    // up could come before an id defined in another source file has its value.
    const StyleId& pattern;
};
const SwingWord kSwingWords[] = {{u"Swing", StyleIds::SwingRegular},
                                 {u"Straight", StyleIds::SwingNone}};

// Another tempo at once, and back.
struct TempoChangeWord {
    const WChar* text;
    // 85 turns 120 crotchets into 102. The two constants of MusicKeyword stand here in place of a
    // percentage, so they have to be told apart before a tempo is multiplied.
    uint8_t tempoChange; // percent
};
constexpr TempoChangeWord kTempoChanges[] = {{u"meno mosso", 85},
                                             {u"piu mosso", 115},
                                             {u"pi\u00f9 mosso", 115},
                                             {u"a tempo", MusicKeyword::kBackToLastMark},
                                             {u"Tempo I", MusicKeyword::kBackToFirstMark},
                                             {u"Tempo primo", MusicKeyword::kBackToFirstMark}};

struct RepeatWord {
    // The number of a text resource, looked up when it is needed and not stored as a word.
    int text;
    RepeatBehaviour behaviour;
    bool isLater = false; // scores that know the others can lack it
};
// The first row must stay first: AddRepeatWords takes a dictionary that has it for one that was
// given all the rows not marked as later. A new row needs the mark, or scores that have the first
// word will not get it.
constexpr RepeatWord kRepeatWords[] = {{7107_text, RepeatBehaviour::DaCapoAlCoda},
                                       {7108_text, RepeatBehaviour::DalSegnoAlCoda},
                                       {7109_text, RepeatBehaviour::DaCapoAlFine},
                                       {7110_text, RepeatBehaviour::DalSegnoAlFine},
                                       {7121_text, RepeatBehaviour::DaCapoAlFine, true},
                                       {7122_text, RepeatBehaviour::DalSegnoAlFine, true},
                                       {7111_text, RepeatBehaviour::Fine},
                                       {7112_text, RepeatBehaviour::ToCoda},
                                       {7113_text, RepeatBehaviour::Segno},
                                       {7114_text, RepeatBehaviour::Coda},
                                       {7115_text, RepeatBehaviour::GoTo},
                                       {7116_text, RepeatBehaviour::Mark},
                                       {7124_text, RepeatBehaviour::DaCapoAlFine, true},
                                       {7125_text, RepeatBehaviour::DalSegnoAlFine, true},
                                       {7127_text, RepeatBehaviour::DaCapoAlFine, true},
                                       {7128_text, RepeatBehaviour::DalSegnoAlFine, true},
                                       {7009_text, RepeatBehaviour::DalSegnoAlFine, true}};

MusicKeyword& AddWord(KeywordList& words, const String& text, Category category, bool endOfWord) {
    // The list holds pointers, so the reference returned stays good when the list grows and moves
    // them. Callers use it to fill in the field that belongs to the category.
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
    // The text alone counts. A word that the score has under another category is there all the
    // same, and a caller that asks first will leave it as it is.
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
    // One mark makes two entries. As a plain word "fp" sets 38 for what follows, and the pattern
    // below lifts its own note by 41.
    for (const WChar* const text : kForteThenPiano)
        AddWord(words, text, Category::Volume, true).volume = kPiano;
    // A match takes in the character on each side of the mark, so in "a fp b" it starts at the
    // space and not at the "f".
    add(kForteThenPianoPattern, kForteAbovePiano).SetRegExp(true, EditContext());
}

void AddVolumeWords(KeywordList& words) {
    for (const VolumeWord& row : kVolumeWords) {
        MusicKeyword& word = AddWordInAnyCase(words, row.text, row.category, true);
        // Just one of the two fields is set. "Tacet" has the volume 0, which differs from a change
        // of 0.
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
    // The name of the sound serves twice: in lower case as the word to find, and as it stands as
    // the instrument to choose.
    for (const TechniqueWord& row : GetTechniqueSounds())
        if (row.technique != Technique::Pizzicato) // "pizz" begins it
            AddWordInAnyCase(words, String(row.text).ToLower(), Category::NamedPatch, true)
                .instrument = row.text;
    for (const TechniqueWord& row : GetTechniqueEnds()) {
        // A text of several words is matched by its beginning, so that its last word can be
        // written out or cut short; a single word has to end where the row does.
        const bool isAbbreviation = String(row.text).Contains(u" "); // "senza sordino"
        // The score or the loops above may have put this word in already, so this loop has to come
        // after them.
        if (!HasWord(words, row.text))
            AddWordInAnyCase(words, row.text, Category::Patch, !isAbbreviation);
    }
}

void AddOwnSoundWords(KeywordList& words) {
    // These are whole words, or "nat" would be found in "natural". That is also why "finger" needs
    // a row beside "fing".
    for (const WChar* const text : kOwnSoundTexts)
        AddWordInAnyCase(words, text, Category::Patch, true);
}

void AddLengthWords(KeywordList& words) {
    for (const LengthWord& row : kLengthWords)
        AddWordInAnyCase(words, row.text, Category::LengthScale, false).lengthScale = row.percent;
}

void AddSoftPedalWords(KeywordList& words) {
    for (const SoftPedalWord& row : kSoftPedalWords) {
        MusicKeyword& word = AddWordInAnyCase(words, row.text, Category::ControlChange, false);
        word.controller = kSoftPedal;
        // Lifting the pedal is an event too: "tre corde" sends 0, without which "una corda" would
        // stay in force.
        word.controlValue = row.isDown ? kPedalDown : 0;
    }
}

void AddTempoWords(KeywordList& words) {
    // Whole words again, so "Slow" does not cover "Slowly" and both have a row.
    for (const TempoWord& tempo : kTempoWords) // "Molto allegro"
        AddWordInAnyCase(words, tempo.text, Category::Tempo, true).crotchetsPerMinute =
            tempo.crotchetsPerMinute;
    for (const TempoSlope& slope : kTempoSlopes) {
        MusicKeyword& word = AddWordInAnyCase(words, slope.text, Category::Ritard, slope.endOfWord);
        word.tempoPercent = slope.percent;
        word.duration = kSlopeCrotchets;
    }
    // "A tempo" and "Tempo I" come in here as well, with their constants in the same field as the
    // percentages.
    for (const TempoChangeWord& word : kTempoChanges)
        AddWordInAnyCase(words, word.text, Category::TempoChange, true).tempoChange =
            word.tempoChange;
    for (const SwingWord& swing : kSwingWords)
        AddWordInAnyCase(words, swing.text, Category::Swing, true).swing = swing.pattern;
}

void AddMetronomeWords(KeywordList& words) {
    // Each note is joined with both signs, so 21 notes make 42 words, such as "q = " and "q=". The
    // entry gives the length of the beat only; the number behind the sign is not part of it.
    for (const WChar* const note : kMetronomeNotes)
        for (const WChar* const equals : kEqualsSigns)
            AddWord(words, String(note) + equals, Category::Metronome, false).beatLength =
                static_cast<int16_t>(DurationFromText(note));
}

} // namespace

void AddDefaultWords(PlaybackData& playback) {
    for (const Dynamic& dynamic : kDynamics)
        AddWord(playback.staveKeywords, dynamic.text, Category::Volume, true).volume =
            dynamic.volume;
    AddAccentWords(playback.staveKeywords);
    AddVolumeWords(playback.staveKeywords);
    AddTechniqueWords(playback.staveKeywords);
    AddOwnSoundWords(playback.staveKeywords);
    AddLengthWords(playback.staveKeywords);
    AddSoftPedalWords(playback.staveKeywords);
    AddTempoWords(playback.systemKeywords);
    AddMetronomeWords(playback.systemKeywords);
    AddRepeatWords(playback);
}

void AddRepeatWords(PlaybackData& playback) {
    KeywordList& words = playback.systemKeywords;
    // This has to be asked before the loop, which may add that very word. Asked inside it, the
    // answer would turn true after the first row and hold back the other rows that are not marked
    // as later.
    const bool hasFirst = HasWord(words, ResId(kRepeatWords[0].text).GetString());
    for (const RepeatWord& row : kRepeatWords) {
        const String text = ResId(row.text).GetString();
        // A dictionary without the first word is offered all 17 rows, one that has it just the 7
        // later ones. So an earlier word that was removed from a score does not come back. An
        // empty text is left out, and of two rows with the same text the first one counts.
        if (text.IsEmpty() || HasWord(words, text) || (hasFirst && !row.isLater)) continue;
        AddWord(words, text, Category::RepeatBehaviour, false).repeatBehaviour =
            static_cast<uint8_t>(row.behaviour);
    }
}

bool TellsTempo(const String& text) {
    // Built at the first call and kept for the later ones. The list has what AddTempoWords adds,
    // which is slopes, changes and swing beside the tempo marks.
    static const KeywordList words = [] {
        KeywordList list;
        AddTempoWords(list);
        return list;
    }();
    // A text that also tells of a change in volume is not taken for a tempo, even with a "rit." in
    // it.
    if (FindVolumeSlope(text) != 0) return false; // "dim. e rit."
    const auto matches = PlaybackDictionary(words).FindMatches(text);
    return std::ranges::any_of(matches, [&](const PlaybackDictionary::Match& match) {
        // Slopes and changes of tempo count wherever they stand, as in "poco rit.", and swing does
        // not count at all.
        if (match.word->category != Category::Tempo) return match.word->category != Category::Swing;
        // "Slow" begins a tempo mark; "a slow bend" is for one player.
        return match.position == 0 && ToLowerChar(text.At(0)) != text.At(0);
    });
}

bool TellsRepeat(const String& text) {
    // Both sides are put in lower case, so the case of neither the text nor the resource matters.
    const String folded = text.Trimmed().ToLower();
    return std::ranges::any_of(kRepeatWords, [&](const RepeatWord& row) {
        if (IsRepeatPlace(row.behaviour) || row.behaviour == RepeatBehaviour::GoTo) return false;
        const String word = ResId(row.text).GetString().ToLower();
        // An empty word gives -1 without a search, for it would fit at the start of whatever text
        // there is.
        const int end = word.IsEmpty() ? -1 : FindEndOfWords(folded, 0, word);
        if (end < 0) return false;
        // "Fine" must be the whole text, since as an English word it can begin another remark.
        // After the others more may follow, provided that the next character is no letter. That
        // character exists, as the text is then longer than the word.
        return folded.Length() == end ||
               (row.behaviour != RepeatBehaviour::Fine && !IsLetterChar(folded.At(end)));
    });
}
