#pragma once

#include "score/items/item.h"
#include "score/music.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"

#include <gtest/gtest.h>

// Items are written into memory and read back, as in a score file of the current kind or an older
// one, or as text.
inline std::vector<uint8_t> StoreItem(const Item& item, const ScoreOutForm& form = {}) {
    ScoreOutMemory out(form);
    out.WriteRecord(item);
    return out.Finish();
}

inline std::shared_ptr<Item> LoadItem(const std::vector<uint8_t>& bytes, Music& music) {
    ScoreInForm form;
    form.allowText = true;
    ScoreInStream in(bytes, form);
    in.SetMusic(&music);
    const std::shared_ptr<Item> item = CreateItem(in.ReadObjectType());
    item->Read(in);
    in.EndObject();
    return item;
}

// What is read from either form writes the same file again.
inline void ExpectStoredWhole(const Item& item, Music& music) {
    const std::vector<uint8_t> first = StoreItem(item);
    EXPECT_EQ(StoreItem(*LoadItem(first, music)), first);
    EXPECT_EQ(StoreItem(*item.Clone()), first);
}
