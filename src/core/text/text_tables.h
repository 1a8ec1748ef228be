/*
 * Holds texts by key in a hash table, and pairs of names in a list that is searched from the
 * front, so the first of several equal names is found. A pair found lies in the list itself; do
 * not keep its pointer across changes.
 */
#pragma once

#include "core/containers/hash_table.h"
#include "core/containers/value_list.h"
#include "core/text/utf16_string.h"

// Texts by text.
class StringStringTable : public TVHashTable<String, String> {
public:
    StringStringTable() : TVHashTable(50) {}
};

struct NamePair {
    String first;
    String second;
};

// Pairs of names, found from either side.
class NamePairList : public TVAList<NamePair> {
public:
    // The base must be named, since this Append hides its own.
    void Append(const String& first, const String& second) { TVAList::Append({first, second}); }
    // Null when absent.
    const NamePair* FindByFirst(const String& first) const {
        for (const NamePair& pair : *this) {
            if (pair.first == first) return &pair;
        }
        return nullptr;
    }
    const NamePair* FindBySecond(const String& second) const {
        for (const NamePair& pair : *this) {
            if (pair.second == second) return &pair;
        }
        return nullptr;
    }
};
