#pragma once

#include "score/housestyle/style_id_stream.h"
#include "score/housestyle/style_ref.h"
#include "score/housestyle/style_table.h"
#include "score/parts/part_map.h"
#include "score/stream/part_map_stream.h"

// A style that can differ in every part.
template <typename Style>
using PartStyles = PartMap<StyleRef<Style>>;

template <typename Style, typename Change>
void ForEachStyle(PartStyles<Style>& styles, Change change) {
    change(styles.Override(kFullScore));
    std::vector<int32_t> parts;
    for (const auto& own : styles.Overrides())
        parts.push_back(own.part);
    for (int32_t part : parts)
        change(styles.Override(part));
}

// The stored form are references. Older files know no parts and hold one.
template <ScoreList List, typename Style>
void WritePartStyles(ScoreOutStream& stream, const WChar* key, const PartStyles<Style>& styles) {
    if (!stream.HasIdsOf(List)) return stream.WriteStyleRef(key, styles.Default());
    const auto idOf = [](const Style* style) { return style ? style->GetId() : StyleId(); };
    PartMap<StyleId> ids(idOf(styles.Default()));
    for (const auto& own : styles.Overrides())
        ids.Override(own.part) = idOf(own.value);
    stream.PerPart(key, ids);
}

template <ScoreList List>
struct StoredStyle {
    StyleId id;
};
template <ScoreList List>
void ReadValue(ScoreInStream& stream, StoredStyle<List>& style) {
    style.id = stream.ReadStyleId(List).value_or(StyleId());
}

// From versions whose styles can differ in parts. One that the score lacks is none.
template <ScoreList List, typename Style>
void ReadPartStyles(ScoreInStream& stream, const WChar* key, const StyleTable<Style>& table,
                    PartStyles<Style>& styles) {
    PartMap<StoredStyle<List>> stored;
    stream.PerPart(key, stored);
    styles = PartStyles<Style>(table.Find(stored.Default().id));
    for (const auto& own : stored.Overrides())
        styles.Override(own.part) = table.Find(own.value.id);
}
