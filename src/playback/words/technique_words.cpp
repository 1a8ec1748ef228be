/*
 * Holds two fixed tables that link words to playing techniques: one for the sounds that start a
 * technique, one for the words that end it. Callers get views of the tables and do the matching
 * with the score themselves, while IsTechniqueOfAnyInstrument does its own lookup among the
 * sounds.
 */
#include "playback/words/technique_words.h"

#include <algorithm>

namespace {

constexpr TechniqueWord kSounds[] = {{u"Mute", Technique::Mute},
                                     {u"Pizzicato", Technique::Pizzicato},
                                     {u"Harmonics", Technique::Harmonics},
                                     {u"Solo", Technique::Solo},
                                     {u"Vibrato", Technique::Vibrato},
                                     {u"Fluttertongue", Technique::Fluttertongue},
                                     {u"Spiccato", Technique::Spiccato},
                                     {u"Slap", Technique::Slap},
                                     {u"Tremolo", Technique::Roll},
                                     {u"Distort", Technique::Distortion},
                                     {u"Overdrive", Technique::Overdrive},
                                     {u"Chorus", Technique::Chorus},
                                     {u"Phaser", Technique::Phaser},
                                     {u"Flanger", Technique::Flanger},
                                     {u"Wah", Technique::Wah}};
// A technique can have several rows, and so can a word, so a search must not stop at the first
// hit. NonLegato is ended here though no row above starts it.
constexpr TechniqueWord kEnds[] = {
    {u"open", Technique::Mute},        {u"sans sourd", Technique::Mute},
    {u"senza sord", Technique::Mute},  {u"arco", Technique::Pizzicato},
    {u"arco", Technique::Spiccato},    {u"non leg", Technique::NonLegato},
    {u"tutti", Technique::Solo},       {u"non vib", Technique::Vibrato},
    {u"senza vib", Technique::Vibrato}};

} // namespace

// The view stays valid, as the table lives as long as the program.
std::span<const TechniqueWord> GetTechniqueSounds() {
    return kSounds;
}

std::span<const TechniqueWord> GetTechniqueEnds() {
    return kEnds;
}

bool IsTechniqueOfAnyInstrument(const String& sound) {
    return std::ranges::any_of(kSounds, [&](const TechniqueWord& word) {
        // The whole name has to match, and a name outside the table gives false.
        return word.technique != Technique::Pizzicato && sound == word.text;
    });
}
