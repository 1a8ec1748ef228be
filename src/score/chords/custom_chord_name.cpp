#include "score/chords/custom_chord_name.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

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
    return found == names.end() ? nullptr : &found->Name;
}
