#pragma once

#include <initializer_list>

#include "core/containers/value_list.h"
#include "core/text/ansi_string.h"
#include "core/text/utf16_string.h"

// Lines of text. Two lists are equal when they are so line by line.
class StringList : public TVAList<String> {
public:
    StringList() = default;
    StringList(std::initializer_list<String> lines) {
        Reserve(static_cast<int>(lines.size()));
        for (const String& line : lines)
            Append(line);
    }
};

class AnsiStringList : public TVAList<AnsiString> {};
