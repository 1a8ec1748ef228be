/*
 * Puts Italian, German and French instrument names into English, word by word.
 * TranslateInstrumentName splits the name at spaces, looks each word up in the table and joins the
 * results in the same order. Words that aren't in the table stay as they are, so keys, numbers and
 * English names pass through.
 */
#include "exchange/musicxml/instrument_names.h"

#include "core/text/text_functions.h"

#include <algorithm>
#include <iterator>

namespace {

// Foreign word first, English word second. Whole words are compared, so each plural or other form
// needs its own row. The English side is always singular here where a plural was given, and may be
// two words, as "Double Bass".
constexpr const WChar* kWords[][2] = {
    {u"Flauto", u"Flute"},
    {u"Flauti", u"Flute"},
    {u"Fl\u00F6te", u"Flute"},
    {u"Fl\u00F6ten", u"Flute"},
    {u"Fl\u00FBte", u"Flute"},
    {u"Fl\u00FBtes", u"Flute"},
    {u"Ottavino", u"Piccolo"},
    {u"Blockfl\u00F6te", u"Recorder"},
    {u"Oboi", u"Oboe"},
    {u"Oboen", u"Oboe"},
    {u"Hautbois", u"Oboe"},
    {u"Clarinetto", u"Clarinet"},
    {u"Clarinetti", u"Clarinet"},
    {u"Klarinette", u"Clarinet"},
    {u"Klarinetten", u"Clarinet"},
    {u"Clarinette", u"Clarinet"},
    {u"Clarinettes", u"Clarinet"},
    {u"Fagotto", u"Bassoon"},
    {u"Fagotti", u"Bassoon"},
    {u"Fagott", u"Bassoon"},
    {u"Fagotte", u"Bassoon"},
    {u"Basson", u"Bassoon"},
    {u"Bassons", u"Bassoon"},
    {u"Sax", u"Saxophone"},
    {u"Saxophon", u"Saxophone"},
    {u"Corno", u"Horn"},
    {u"Corni", u"Horn"},
    {u"H\u00F6rner", u"Horn"},
    {u"Tromba", u"Trumpet"},
    {u"Trombe", u"Trumpet"},
    {u"Trompete", u"Trumpet"},
    {u"Trompeten", u"Trumpet"},
    {u"Trompette", u"Trumpet"},
    {u"Trompettes", u"Trumpet"},
    {u"Tromboni", u"Trombone"},
    {u"Posaune", u"Trombone"},
    {u"Posaunen", u"Trombone"},
    {u"Pauken", u"Timpani"},
    {u"Schlagzeug", u"Drums"},
    {u"Batterie", u"Drums"},
    {u"Arpa", u"Harp"},
    {u"Harfe", u"Harp"},
    {u"Harpe", u"Harp"},
    {u"Pianoforte", u"Piano"},
    {u"Klavier", u"Piano"},
    {u"Cembalo", u"Harpsichord"},
    {u"Clavecin", u"Harpsichord"},
    {u"Orgel", u"Organ"},
    {u"Organo", u"Organ"},
    {u"Orgue", u"Organ"},
    {u"Akkordeon", u"Accordion"},
    {u"Gitarre", u"Guitar"},
    {u"Chitarra", u"Guitar"},
    {u"Guitare", u"Guitar"},
    {u"Violino", u"Violin"},
    {u"Violini", u"Violin"},
    {u"Violine", u"Violin"},
    {u"Violinen", u"Violin"},
    {u"Violon", u"Violin"},
    {u"Violons", u"Violin"},
    {u"Viole", u"Viola"},
    {u"Bratsche", u"Viola"},
    {u"Bratschen", u"Viola"},
    {u"Violoncelli", u"Violoncello"},
    {u"Violoncelle", u"Violoncello"},
    {u"Violoncelles", u"Violoncello"},
    {u"Celli", u"Violoncello"},
    {u"Contrabasso", u"Double Bass"},
    {u"Contrabassi", u"Double Bass"},
    {u"Contrabbasso", u"Double Bass"},
    {u"Contrabbassi", u"Double Bass"},
    {u"Contrebasse", u"Double Bass"},
    {u"Contrebasses", u"Double Bass"},
    {u"Sopran", u"Soprano"},
    {u"Alt", u"Alto"},
    {u"Bariton", u"Baritone"},
    {u"Basso", u"Bass"},
    {u"Vocal", u"Voice"},
    {u"Vocals", u"Voice"},
    {u"Gesang", u"Voice"},
    {u"Singstimme", u"Voice"},
    {u"Canto", u"Voice"},
    {u"Voce", u"Voice"},
};

// Case is ignored in the search, but the result has the case of the table: "VIOLINI" gives
// "Violin". A word that isn't found comes back unchanged.
String TranslateWord(const String& word) {
    const auto* const row =
        std::ranges::find_if(kWords, [&](const auto& each) { return word.EqualsNoCase(each[0]); });
    return row == std::end(kWords) ? word : String((*row)[1]);
}

} // namespace

String TranslateInstrumentName(const String& name) {
    StringList words;
    SplitText(name, u" ", words, true);
    String translated;
    for (const String& word : words) {
        // "Solo" is dropped after another word but kept at the start: "Flauto solo" becomes
        // "Flute", while "Solo Violine" becomes "Solo Violin".
        if (translated.IsNotEmpty() && word.EqualsNoCase(u"solo")) continue;
        if (translated.IsNotEmpty()) translated += u' ';
        // The order of the words isn't changed: "Corni in F" gives "Horn in F", and "Clarinetto
        // basso" gives "Clarinet Bass".
        translated += TranslateWord(word);
    }
    return translated;
}
