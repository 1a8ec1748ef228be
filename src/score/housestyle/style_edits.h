#pragma once

#include "score/housestyle/style_table.h"

class EditContext;

// Edits of house-style tables that can be undone: of text, pen, line and clef styles and of stave
// types.

enum class NewStyleId : bool {
    Keep,  // the entry has one; it is not added when another entry has it too
    Derive // a user's entry, which gets the next number of its table
};

// Answers the entry in the table; null when it was not added.
template <typename Entry>
Entry* AddStyle(StyleTable<Entry>& table, std::unique_ptr<Entry> entry, NewStyleId newId,
                const EditContext& edit);

// Styles that are in use, or that the program needs, stay.
template <typename Entry>
bool DeleteStyle(StyleTable<Entry>& table, Entry& entry, const EditContext& edit);

// Gives the entry all values of another one but its identifier.
template <typename Entry>
void ChangeStyle(StyleTable<Entry>& table, Entry& entry, const Entry& values,
                 const EditContext& edit);
