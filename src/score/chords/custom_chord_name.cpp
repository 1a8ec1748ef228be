/*
 * Keeps a score's own spellings of chord types in the extras of its music and replaces the list as
 * a whole, in a way that can be undone. The setter stores a copy of the old list in an action, and
 * undoing hands that copy to the same setter, which records the list it replaces in turn. A list
 * equal to the stored one leaves no action and no redrawing.
 */
#include "score/chords/custom_chord_name.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/action.h"

#include <algorithm>

namespace {

class ChordNamesAction : public Action {
public:
    ChordNamesAction(Music& music, std::vector<CustomChordName> names)
        : Action(Kind::Changed), music_(music), names_(std::move(names)) {}

    void Undo(const EditContext& context) override { SetCustomChordNames(music_, names_, context); }

private:
    Music& music_;
    std::vector<CustomChordName> names_;
};

bool AreEqual(const std::vector<CustomChordName>& a, const std::vector<CustomChordName>& b) {
    // Lengths are compared as well, and order counts: the same names in another order are a
    // change.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](const CustomChordName& one, const CustomChordName& other) {
                          return one.Type == other.Type && one.Name == other.Name;
                      });
}

} // namespace

void CustomChordName::Serialize(ScoreOutStream& stream) const {
    stream.UInt32(u"Type", Type);
    stream.Text(u"Name", Name);
}

void CustomChordName::Read(ScoreInStream& stream) {
    stream.UInt32(u"Type", Type);
    stream.Text(u"Name", Name);
}

const String* FindCustomChordName(const std::vector<CustomChordName>& names, int type) {
    const auto found = std::find_if(names.begin(), names.end(), [&](const CustomChordName& each) {
        return each.Type == static_cast<uint32_t>(type);
    });
    // Points into `names`, so it holds only until that list changes.
    return found == names.end() ? nullptr : &found->Name;
}

void SetCustomChordNames(Music& music, std::vector<CustomChordName> names,
                         const EditContext& edit) {
    std::vector<CustomChordName>& stored = music.GetExtras().chordNames;
    if (AreEqual(stored, names)) return;
    // Has to come before the move below, which overwrites the list that is copied here.
    edit.AddAction(std::make_unique<ChordNamesAction>(music, stored));
    edit.Changes().RedrawAllStaves();
    stored = std::move(names);
}
