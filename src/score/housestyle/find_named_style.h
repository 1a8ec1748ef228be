#pragma once

#include "core/text/text.h"
#include "score/housestyle/style_table.h"

// The first style of a name that is accepted. One that came from another score when its name was
// taken is called "Title (2)" since.
template <typename Style, typename Accept>
Style* FindNamedStyle(const StyleTable<Style>& table, const String& name, Accept accept) {
    String candidate = name;
    for (int number = 2; table.FindByName(candidate); ++number) {
        for (const auto& style : table)
            if (style->GetName() == candidate && accept(*style)) return style.get();
        candidate = name + u" (" + String(number) + u")";
    }
    return nullptr;
}
