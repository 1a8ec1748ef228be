/*
 * Fills in the sounds of percussion stave types from a fixed table of kits. Each kit is looked up
 * by the identifier of its stave type, its drums are added to a copy of that type's pitch map, and
 * the finished copy is put back. Types without a pitch map or with sounds of their own are passed
 * over.
 */
#include "score/housestyle/default_drum_sounds.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int kBottomLine = 2; // places count half spaces

// The values are positions in the list that AddDefaultNoteStyles fills, where Triangle comes sixth
// and so has index 5. They must follow its order.
enum Notehead : uint16_t { Ordinary, Cross, Diamond, Triangle = 5, CircledCross = 8 };

struct Drum {
    int place;
    const WChar* sound;
    Notehead notehead = Ordinary;
};

struct Kit {
    const WChar* staveType; // identifier
    std::vector<Drum> drums;
};

// Sounds on one place differ in their noteheads: place 7 of the drum set is Acoustic Snare, Side
// Stick or Electric Snare.
const Kit kKits[] = {
    {u"stafftype.percussion.1.bass.drum", {{kBottomLine, u"Bass Drum 1"}}},
    {u"stafftype.percussion.1.snare.drum", {{kBottomLine, u"Acoustic Snare"}}},
    {u"stafftype.percussion.1.side.drum.gpo", {{kBottomLine, u"Acoustic Snare"}}},
    {u"stafftype.percussion.1.snare.drum.gpo", {{kBottomLine, u"Acoustic Snare"}}},
    {u"stafftype.percussion.2", {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}}},
    {u"stafftype.percussion.3", {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}, {6, u"Hi-Mid Tom"}}},
    {u"stafftype.percussion.4",
     {{2, u"Low Floor Tom"}, {4, u"Low-Mid Tom"}, {6, u"Hi-Mid Tom"}, {8, u"High Tom"}}},
    {u"stafftype.percussion.5.drumset",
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
      {13, u"Crash Cymbal 2", Cross}}},
};

bool HasSounds(const PitchMap& map) {
    for (int place = 0; place < map.Count(); ++place)
        if (!map.At(place).empty()) return true;
    return false;
}

} // namespace

void AddDefaultDrumSounds(HouseStyle& house) {
    for (const Kit& kit : kKits) {
        StaveType* const type = house.StaveTypes().Find(StyleId(kit.staveType));
        // One sound anywhere keeps the whole map as it is, so a second run adds nothing.
        if (!type || !type->GetPitchMap() || HasSounds(*type->GetPitchMap())) continue;
        PitchMap map = *type->GetPitchMap();
        for (const Drum& drum : kit.drums) {
            // Place 13 needs 14 entries, since places count from 0.
            if (drum.place >= map.Count()) map.Resize(drum.place + 1, true);
            DrumKitSound sound;
            sound.Sound = drum.sound;
            sound.NoteHead = drum.notehead;
            map.At(drum.place).push_back(sound);
        }
        map.Initialise();
        type->SetPitchMap(map);
    }
}
