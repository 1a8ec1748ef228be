#include "score/music_parts.h"

#include "score/music.h"
#include "score/stave.h"

#include <algorithm>

bool MusicParts::IsStaveInPart(int32_t part, const StaveBase& stave) const {
    if (part == kFullScore || stave.IsSystemStave()) return true;
    const StaveList& staves = staves_.Get(part);
    return std::find(staves.begin(), staves.end(), &stave) != staves.end();
}

PartIdSet MusicParts::GetPartsOfStave(const StaveBase& stave) const {
    PartIdSet parts;
    for (int32_t part : partIds_)
        if (IsStaveInPart(part, stave)) parts.Insert(part);
    return parts;
}

void MusicParts::StorePartStaves(int32_t part, StaveList staves) {
    partIds_.Insert(part);
    staves_.Set(PartSelection(part), std::move(staves));
}

void MusicParts::InsertScoreStave(Stave& stave, int index) {
    StaveList& all = staves_.Override(kFullScore);
    all.insert(all.begin() + index, &stave);
}

void MusicParts::RemoveScoreStave(Stave& stave) {
    std::erase(staves_.Override(kFullScore), &stave);
}
