/*
 * Tells from the first word about loudness in a text whether the volume rises, 1, or falls, -1,
 * with 0 for neither.
 */
#include "score/playback/volume_slope.h"

#include "core/text/chars.h"
#include "core/text/text.h"

int FindVolumeSlope(const String& text) {
    constexpr struct {
        const WChar* word; // they can go on: "crescendo"
        int slope;
    } words[] = {{u"cresc", 1}, {u"decresc", -1}, {u"dim", -1}};
    const String folded = text.ToLower();
    for (int i = 0; i < folded.Length(); ++i) {
        // Only beginnings of words count; otherwise "cresc" would also be found inside a longer
        // word.
        if (i > 0 && IsLetterChar(folded.At(i - 1))) continue;
        for (const auto& [word, slope] : words)
            if (folded.Mid(i).StartsWith(word)) return slope;
    }
    return 0;
}
