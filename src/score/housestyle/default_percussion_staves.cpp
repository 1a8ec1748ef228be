/*
 * Builds the percussion staves of a house style from a table of kits. For each kit it derives an
 * identifier and a name, creates a stave type with the right number of lines, and fills the
 * stave's pitch map with the drums, so that a position and a notehead together lead to a sound.
 * Noteheads are stored as numbers of the house style's note styles, so the enumeration and those
 * styles must keep the same order.
 */
#include "score/housestyle/default_percussion_staves.h"

#include "score/housestyle/default_noteheads.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"

#include <memory>
#include <vector>

namespace {

using enum Notehead;

// Several drums may share a place as long as their noteheads differ. Within each kit here no pair
// of place and notehead occurs twice; a new drum must keep to that or it can't be told from the
// other.
struct Drum {
    // Even numbers are lines and odd ones spaces, so line n is at 2n. On five lines the top one is
    // 10, 1 lies just under the bottom line, and 12 is the first ledger line above.
    int place; // in half spaces; 2 is the bottom line
    const WChar* sound;
    Notehead notehead = Ordinary;
};

// Named "1 line (triangle)", with the identifier "stafftype.percussion.1.triangle".
struct Kit {
    int lines;
    // Empty for a stave without one, never null, as the first character is read without a check.
    const WChar* instrument; // may be none
    std::vector<Drum> drums;
    // Replaces the number of lines as well as the instrument, so it has to contain both, as in
    // "5.drumset".
    const WChar* idEnd = nullptr; // where it isn't made of the instrument
};

// Identifiers are derived from the number of lines and the instrument, so changing either text
// changes the identifier too, unless the kit gives its own ending.
const Kit kKits[] = {
    {1, u"bass drum", {{2, u"Bass Drum 1"}}},
    {1, u"snare drum", {{2, u"Acoustic Snare"}}},
    {1, u"side drum, orchestral", {{2, u"Acoustic Snare"}}, u"1.side.drum.gpo"},
    {1, u"snare drum, orchestral", {{2, u"Acoustic Snare"}}, u"1.snare.drum.gpo"},
    {1, u"tenor drum", {{2, u"Low Tom"}}},
    {1, u"cymbals", {{2, u"Crash Cymbal 1"}}},
    {1, u"suspended cymbal", {{2, u"Crash Cymbal 2"}}},
    {1, u"hi-hat", {{2, u"Closed Hi-Hat"}, {2, u"Open Hi-Hat", CircledCross}}},
    {1, u"tam-tam", {{2, u"Chinese Cymbal"}}},
    {1, u"triangle", {{2, u"Open Triangle"}, {2, u"Mute Triangle", Cross}}},
    {1, u"tambourine", {{2, u"Tambourine"}}},
    {1, u"castanets", {{2, u"Castanets"}}},
    {1, u"claves", {{2, u"Claves"}}},
    {1, u"maracas", {{2, u"Maracas"}}},
    {1, u"guiro", {{2, u"Long Guiro"}}},
    {1, u"cowbell", {{2, u"Cowbell"}}},
    {1, u"cabasa", {{2, u"Cabasa"}}},
    {1, u"shaker", {{2, u"Shaker"}}},
    {1, u"sleigh bells", {{2, u"Sleigh Bells"}}},
    {1, u"whip", {{2, u"Slap"}}},
    {1, u"ratchet", {{2, u"Long Guiro"}}},
    {1, u"vibraslap", {{2, u"Vibraslap"}}},
    {1, u"anvil", {{2, u"Ride Bell"}}},
    {1, u"finger cymbals", {{2, u"Mute Triangle"}}},
    {1, u"wind chimes", {{2, u"Bell Tree"}}},
    {1, u"djembe", {{2, u"Low Conga"}, {2, u"Mute Hi Conga", Cross}}},
    {2, u"", {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}}},
    {2, u"wood blocks", {{2, u"Low Wood Block"}, {4, u"Hi Wood Block"}}},
    {2, u"agogo bells", {{2, u"Low Agogo"}, {4, u"High Agogo"}}},
    {2, u"bongos", {{2, u"Low Bongo"}, {4, u"Hi Bongo"}}},
    {2, u"congas", {{2, u"Low Conga"}, {4, u"Open Hi Conga"}}},
    {2, u"timbales", {{2, u"Low Timbale"}, {4, u"High Timbale"}}},
    {2, u"tabla", {{2, u"Low Conga"}, {4, u"Hi Bongo"}}},
    {2, u"cajon", {{2, u"Bass Drum 1"}, {4, u"Acoustic Snare"}}},
    {3, u"", {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}, {6, u"Hi-Mid Tom"}}},
    {4, u"", {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}, {6, u"Hi-Mid Tom"}, {8, u"High Tom"}}},
    {5,
     u"temple blocks",
     {{2, u"Low Wood Block"},
      {4, u"Low Wood Block"},
      {6, u"Low Wood Block"},
      {8, u"Hi Wood Block"},
      {10, u"Hi Wood Block"}}},
    {5,
     u"drum set",
     {{1, u"Pedal Hi-Hat", Cross},
      {2, u"Acoustic Bass Drum"},
      {3, u"Bass Drum 1"},
      {5, u"Low Floor Tom"},
      {6, u"High Floor Tom"},
      {7, u"Acoustic Snare"},
      {7, u"Side Stick", Cross},
      {7, u"Electric Snare", Diamond},
      {8, u"Low-Mid Tom"},
      {8, u"Low Tom", Diamond},
      {8, u"Tambourine", Triangle},
      {9, u"Hi-Mid Tom"},
      {9, u"Hand Clap", Cross},
      {10, u"Ride Cymbal 1", Cross},
      {10, u"High Tom"},
      {10, u"Ride Bell", Diamond},
      {10, u"Cowbell", Triangle},
      {10, u"Ride Cymbal 2", CircledCross},
      {11, u"Closed Hi-Hat", Cross},
      {11, u"Open Hi-Hat", CircledCross},
      {12, u"Crash Cymbal 1", Cross},
      {12, u"Splash Cymbal", Diamond},
      {12, u"Chinese Cymbal", CircledCross},
      {13, u"Crash Cymbal 2", Cross},
      // What else a MIDI file can have on the drums' channel. Plain heads and crosses stay with the
      // drums of a set.
      {5, u"Low Timbale", Diamond},
      {5, u"Low Conga", Triangle},
      {5, u"Long Guiro", CircledCross},
      {5, u"Short Guiro", BackSlanted},
      {6, u"High Timbale", Diamond},
      {6, u"Open Hi Conga", Triangle},
      {6, u"Mute Hi Conga", CircledCross},
      {6, u"Mute Cuica", BackSlanted},
      {7, u"Low Bongo", Triangle},
      {7, u"Claves", CircledCross},
      {7, u"Vibraslap", BackSlanted},
      {8, u"Low Wood Block", CircledCross},
      {8, u"Open Cuica", BackSlanted},
      {9, u"Low Agogo", Diamond},
      {9, u"Hi Bongo", Triangle},
      {9, u"Hi Wood Block", CircledCross},
      {11, u"High Agogo", Diamond},
      {11, u"Cabasa", Triangle},
      {12, u"Maracas", Triangle},
      {12, u"Short Whistle", BackSlanted},
      {13, u"Mute Triangle", Diamond},
      {13, u"Shaker", Triangle},
      {13, u"Open Triangle", CircledCross},
      {13, u"Long Whistle", BackSlanted}},
     u"5.drumset"},
};

// "hi-hat" on one line gives "stafftype.percussion.1.hi.hat", and three lines without an
// instrument give "stafftype.percussion.3".
StyleId IdOf(const Kit& kit) {
    const String prefix = u"stafftype.percussion."_s;
    if (kit.idEnd) return StyleId(prefix + kit.idEnd);
    // Only spaces and hyphens become dots. A comma would stay, and the two orchestral drums, which
    // have one in their names, bring their own ending.
    const String instrument = String(kit.instrument).Replace(u' ', u'.').Replace(u'-', u'.');
    return StyleId(prefix + String(kit.lines) +
                   (instrument.IsEmpty() ? String() : u"."_s + instrument));
}

// Gives "1 line (triangle)" with an instrument and "3 lines" without.
String NameOf(const Kit& kit) {
    const String lines = String(kit.lines) + (kit.lines == 1 ? u" line"_s : u" lines"_s);
    return *kit.instrument ? lines + u" (" + kit.instrument + u")" : lines;
}

// Takes the map by value, so the stave's own map stays untouched until the finished copy is set.
PitchMap PlaceDrums(const Kit& kit, PitchMap map) {
    for (const Drum& drum : kit.drums) {
        // Grows the map only when a drum lies beyond it: place 13 needs 14 entries, as counting
        // starts at 0.
        if (drum.place >= map.Count()) map.Resize(drum.place + 1, true);
        DrumKitSound sound;
        sound.Sound = drum.sound;
        // The position in the enumeration is the number: Cross is stored as 1, CircledCross as 8.
        sound.NoteHead = static_cast<uint16_t>(drum.notehead);
        // Appended, so drums on one place keep the order of the table.
        map.At(drum.place).push_back(sound);
    }
    // Once, after the last drum, so that it sees the complete map.
    map.Initialise();
    return map;
}

} // namespace

// Adds one stave type for each kit, in the order of the table, without looking for existing ones.
void AddDefaultPercussionStaves(HouseStyle& house) {
    for (const Kit& kit : kKits) {
        auto type = std::make_unique<StaveType>(IdOf(kit), NameOf(kit));
        type->SetCompulsory(true);
        type->Category = StaveType::Percussion;
        type->SetStaveLines(kit.lines);
        type->KeySignatures = false;
        if (kit.lines == 1) type->BarlineDy = 32;
        // Starts from the map that the new stave type already has, adds the drums to a copy and
        // sets that in its place.
        type->SetPitchMap(PlaceDrums(kit, *type->GetPitchMap()));
        house.StaveTypes().Add(std::move(type));
    }
}
