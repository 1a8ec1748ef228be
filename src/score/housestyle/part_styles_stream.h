#pragma once

#include "score/housestyle/style_id_stream.h"
#include "score/housestyle/style_table.h"
#include "score/part_map.h"
#include "score/stream/part_map_stream.h"

// The stored form of a style that can differ in every part: its identifiers. Older files know no
// parts and hold one reference.

template <typename Style>
void WritePartStyles(ScoreOutStream& stream, const WChar* key, const PartMap<Style*>& styles) {
    if (stream.GetFormatVersion() < kCurrentSaveKind)
        return stream.WriteStyleRef(key, styles.Default());
    const auto idOf = [](const Style* style) { return style ? style->GetId() : StyleId(); };
    PartMap<StyleId> ids(idOf(styles.Default()));
    for (const auto& own : styles.Overrides())
        ids.Override(own.part) = idOf(own.value);
    stream.PerPart(key, ids);
}

// A style that the score lacks is none.
template <typename Style>
PartMap<Style*> ReadPartStyles(ScoreInStream& stream, const WChar* key,
                               const StyleTable<Style>& table) {
    PartMap<StyleId> ids;
    stream.PerPart(key, ids);
    PartMap<Style*> styles(table.Find(ids.Default()));
    for (const auto& own : ids.Overrides())
        styles.Override(own.part) = table.Find(own.value);
    return styles;
}

// For items that hold styles: see Item::SetUsesStyles.
template <typename Style>
void CountUses(const PartMap<Style*>& styles, int delta) {
    const auto count = [delta](Style* style) {
        if (!style) return;
        if (delta > 0) style->AddUse();
        if (delta < 0) style->DropUse();
    };
    count(styles.Default());
    for (const auto& own : styles.Overrides())
        count(own.value);
}

// Every style becomes what the function answers for it.
template <typename Style, typename Map>
void MapPartStyles(PartMap<Style*>& styles, Map map) {
    PartMap<Style*> mapped(map(styles.Default()));
    for (const auto& own : styles.Overrides())
        mapped.Override(own.part) = map(own.value);
    styles = std::move(mapped);
}
