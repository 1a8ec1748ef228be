/*
 * Checks how words written in a score become playback instructions, from finding them in a text to
 * reading tempos and MIDI messages out of them. The dictionary tests build a PlaybackDictionary
 * over a keyword list, either a small one of their own or the lists that AddDefaultWords fills.
 * FindMatches then gives the matches with their positions, and ReadMetronomeMark needs both the
 * position and the word of such a match. ReadTextMessages works without a dictionary. Found and
 * Messages flatten results into one string, so that a single comparison covers content, order and
 * number.
 */
#include "core/text/text_buffer.h"
#include "playback/words/default_words.h"
#include "playback/words/text_message.h"
#include "score/playback/metronome_mark.h"
#include "score/playback/playback_data.h"
#include "score/playback/playback_dictionary.h"
#include "support/real_texts.h"

#include <gtest/gtest.h>

namespace {

// Joins the dictionary's own spelling of the matched words, not the letters of the text, with a
// bar behind each. An empty result means that nothing matched.
std::string Found(const PlaybackDictionary& dictionary, const WChar* text) {
    std::string found;
    for (const PlaybackDictionary::Match& match : dictionary.FindMatches(text))
        found += Utf8Buffer(match.word->GetText()).Chars() + std::string("|");
    return found;
}

// Writes a space behind each message, so expected strings end in one too, and an empty string
// means that the text held no valid message.
std::string Messages(const WChar* text) {
    std::string messages;
    for (const TextMessage& message : ReadTextMessages(text))
        messages += Utf8Buffer(message.ToText()).Chars() + std::string(" ");
    return messages;
}

} // namespace

TEST(PlaybackWords, LongestWordAtALetterCounts) {
    KeywordList words;
    const auto add = [&](const WChar* text, bool endOfWord) {
        words.push_back(
            std::make_unique<MusicKeyword>(text, MusicKeyword::Category::Volume, endOfWord));
    };
    // Both spellings fit at the same letter of "cresc.", and the longer one alone is reported. "p"
    // asks for the end of a word, so it matches the lone p but not the one that begins "poco".
    add(u"cresc", false);
    add(u"cresc.", false);
    add(u"ff", true);
    add(u"p", true);
    words.push_back(std::make_unique<MIDIKeyword>(u"solo", false));
    const PlaybackDictionary dictionary(words);
    EXPECT_EQ(Found(dictionary, u"p cresc. poco"), "p|cresc.|");
    // The first "ff" is followed by another f and so does not end a word, while the second does
    // not begin one. The MIDIKeyword made with false is not found either.
    EXPECT_EQ(Found(dictionary, u"fff solo"), "");
}

TEST(PlaybackWords, NewScoresKnowTheWordsOfMusicians) {
    PlaybackData playback;
    AddDefaultWords(playback);
    const PlaybackDictionary stave(playback.staveKeywords);
    const PlaybackDictionary system(playback.systemKeywords);
    // On the right stands the stored word: "pizzicato" is found through its beginning "pizz", and
    // capitals make no difference. "forte" finds nothing, so a letter such as f must not match the
    // start of a longer word. The expected bytes are UTF-8. A \x escape swallows as many hex
    // digits as follow it, so the character behind it must not be one.
    const std::pair<const WChar*, const char*> staveTexts[] = {{u"Pizz.", "pizz|"},
                                                               {u"pizzicato", "pizz|"},
                                                               {u"Con sord.", "con sord|"},
                                                               {u"senza sordino", "senza sord|"},
                                                               {u"Solo", "solo|"},
                                                               {u"tutti", "tutti|"},
                                                               {u"pi\u00f9 p", "pi\xc3\xb9 p|"},
                                                               {u"tacet", "tacet|"},
                                                               {u"meno f", "meno f|"},
                                                               {u"Una corda", "una corda|"},
                                                               {u"straight mute", "mute|"},
                                                               {u"non legato", "non leg|"},
                                                               {u"ord.", "ord|"},
                                                               {u"~p41", ""},
                                                               {u"p ~p 41", "p|"},
                                                               {u"forte", ""}};
    for (const auto& [text, found] : staveTexts)
        EXPECT_EQ(Found(stave, text), found);
    // "rit" has to be a whole word, or "ritmico" would slow the music down; "ritard" and "riten"
    // may be continued. In the same way "Slow" is found in "Slow ballad" but not in "Slower".
    // "Molto allegro" shows that a match may start in the middle of a text and comes back in the
    // stored spelling.
    const std::pair<const WChar*, const char*> systemTexts[] = {
        {u"Rit.", "rit|"},
        {u"rit", "rit|"},
        {u"Ritardando", "ritard|"},
        {u"ritenuto", "riten|"},
        {u"ritmico", ""},
        {u"A tempo", "a tempo|"},
        {u"Molto allegro", "Allegro|"},
        {u"Slow ballad", "Slow|"},
        {u"Gently", "Gently|"},
        {u"M\u00E4\u00DFig schnell", "M\xc3\xa4\xc3\x9fig schnell|"},
        {u"Tr\u00E8s lent", "Tr\xc3\xa8s lent|"},
        {u"Slower", ""}};
    for (const auto& [text, found] : systemTexts)
        EXPECT_EQ(Found(system, text), found);
}

TEST(PlaybackWords, MetronomeMarksTellTheTempo) {
    PlaybackData playback;
    AddDefaultWords(playback);
    const PlaybackDictionary dictionary(playback.systemKeywords);
    // An absolute tempo is counted in quarter notes a minute, so h.. = 40 gives 2 * 1.75 * 40 =
    // 140, and h_e = 60 gives (2 + 0.5) * 60 = 150. A relative one is a percentage of the tempo
    // before: q = q.. gives 175. A tempo of 0 in this table means that no mark may be read.
    struct {
        const WChar* text;
        float tempo;
        bool isRelative;
    } const cases[] = {{u"q = 120", 120, false},
                       {u"h=60", 120, false},
                       {u"q. = ca. 80", 120, false},
                       {u"Allegro (e = 96.5)", 48.25F, false},
                       {u"q = 72,5, sempre", 72.5F, false},
                       {u"w = 40", 160, false},
                       {u"W=15", 120, false},
                       {u"e. = 80", 60, false},
                       {u"x = 240", 60, false},
                       {u"h.. = 40", 140, false},
                       {u"q = q..", 175, true},
                       {u"q = h", 200, true},
                       {u"q = 0", 0, false},
                       {u"Allegro h_e = 60", 150, false}};
    for (const auto& test : cases) {
        // The last match is taken because a tempo word can stand before the mark, as in "Allegro
        // (e = 96.5)". Each text here has to match something, since back() needs a list that is
        // not empty.
        const PlaybackDictionary::Match match = dictionary.FindMatches(test.text).back();
        ASSERT_EQ(match.word->category, MusicKeyword::Category::Metronome);
        const auto mark = ReadMetronomeMark(test.text, match.position, *match.word);
        ASSERT_EQ(mark.has_value(), test.tempo > 0);
        if (!mark) continue;
        EXPECT_FLOAT_EQ(mark->tempo, test.tempo);
        EXPECT_EQ(mark->isRelative, test.isRelative);
    }
}

TEST(PlaybackWords, TextsOrderMidiMessagesBehindATilde) {
    // One tilde serves the messages that follow it in the same text. h40 is hexadecimal for 64 and
    // b1111111 binary for 127, the highest MIDI data value, so 128 voids its message, as a missing
    // second value does. A small p counts programs from 1, so ~p1 becomes program 0, while ~P 5
    // stays 5.
    struct {
        const WChar* text;
        const char* messages;
    } const cases[] = {{u"~C64,127 P5", "~C 64,127 ~P 5 "},
                       {u"~C64,128", ""},
                       {u"~C h40 , b1111111", "~C 64,127 "},
                       {u"~p1", "~P 0 "},
                       {u"~N7,1 O7,1", "~N 7,1 ~O 7,1 "},
                       {u"~S 240,1,247", "~S 240, 1, 247 "},
                       {u"C64,127", ""},
                       {u"~C64", ""}};
    for (const auto& test : cases)
        EXPECT_EQ(Messages(test.text), test.messages);

    // With two numbers the first is the bank, split into a high and a low part of seven bits: 200
    // = 1 * 128 + 72. The second is the program, which comes first in the MIDIPatch.
    EXPECT_EQ(ReadTextMessages(u"~P200,5")[0].patch, (MIDIPatch{5, 1, 72, true}));
    EXPECT_EQ(ReadTextMessages(u"~P5,3")[0].patch, (MIDIPatch{3, 0, 5, true}));
}

// Scores that know the first instructions lack the later ones alone: what else is missing, their
// owner took out.
TEST(PlaybackWords, OlderScoresGetTheInstructionsToRepeat) {
    const RealTexts texts;
    PlaybackData playback;
    AddRepeatWords(playback);
    const auto knows = [&](const WChar* text) {
        return std::ranges::any_of(playback.systemKeywords,
                                   [&](const auto& word) { return word->GetText() == text; });
    };
    const size_t count = playback.systemKeywords.size();
    // One of the later instructions and one of the first are taken out. The second AddRepeatWords
    // has to tell the two cases apart by what is left in the list.
    std::erase_if(playback.systemKeywords, [](const auto& word) {
        return word->GetText() == u"D.C." || word->GetText() == u"Mark";
    });
    AddRepeatWords(playback);
    EXPECT_TRUE(knows(u"D.C."));
    EXPECT_FALSE(knows(u"Mark"));
    // Two words went and one came back. A larger number would mean that "Mark" returned or that
    // words still present were added a second time.
    EXPECT_EQ(playback.systemKeywords.size(), count - 1);
}
