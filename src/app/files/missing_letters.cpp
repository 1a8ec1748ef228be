/*
 * Turns the characters that could not be drawn into one message that names their scripts and the
 * font packages that have them. TellMissingLetters takes the characters, FindScript finds the
 * table entry for each, and AddOnce builds the two comma-separated lists. Scripts that were named
 * are remembered for the rest of the program's run, so later calls bring up just the new ones.
 */
#include "app/files/missing_letters.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "gui/dialogs/not_again_messages.h"
#include "platform/font_files.h"
#include "texts/files.h"

#include <algorithm>
#include <iterator>

namespace {

struct Script {
    char32_t first;
    char32_t last;
    ResId name;
    const WChar* package; // whose fonts have it
};
constexpr const WChar* kMostScripts = u"fonts-noto-core";
constexpr const WChar* kEastAsia = u"fonts-noto-cjk";

const Script& FindScript(char32_t character) {
    static const ResId hebrew(11328_text), arabic(11329_text), indian(11330_text), thai(11331_text),
        korean(11332_text), japanese(11333_text), chinese(11334_text), other(11335_text);
    // The ranges must stay sorted by their last character and must not overlap, since the binary
    // search relies on it.
    static const Script scripts[] = {
        {0x0590, 0x05FF, hebrew, kMostScripts}, {0x0600, 0x08FF, arabic, kMostScripts},
        {0x0900, 0x0DFF, indian, kMostScripts}, {0x0E00, 0x0E7F, thai, kMostScripts},
        {0x0E80, 0x109F, indian, kMostScripts}, {0x1100, 0x11FF, korean, kEastAsia},
        {0x1780, 0x17FF, indian, kMostScripts}, {0x2E80, 0x2FFF, chinese, kEastAsia},
        {0x3000, 0x30FF, japanese, kEastAsia},  {0x3130, 0x318F, korean, kEastAsia},
        {0x3400, 0x9FFF, chinese, kEastAsia},   {0xAC00, 0xD7FF, korean, kEastAsia},
        {0xF900, 0xFAFF, chinese, kEastAsia},   {0xFB1D, 0xFB4F, hebrew, kMostScripts},
        {0xFB50, 0xFDFF, arabic, kMostScripts}, {0xFE70, 0xFEFF, arabic, kMostScripts},
        {0x20000, 0x3FFFF, chinese, kEastAsia},
    };
    static const Script unknown{0, 0, other, kMostScripts};
    // Finds the first range that ends at or after the character, which may still start behind it.
    // For 0x3131 that is 0x3130 to 0x318F, a hit; 0x3110 gets the same range but lies before its
    // start and so counts as unknown.
    const Script* const script = std::ranges::lower_bound(scripts, character, {}, &Script::last);
    return script != std::end(scripts) && character >= script->first ? *script : unknown;
}

void AddOnce(String& list, const String& text) {
    if (list.Contains(text)) return;
    if (list.IsNotEmpty()) list += u", ";
    list += text;
}

} // namespace

void TellMissingLetters(NotAgainMessages& messages) {
    static String told;
    String scripts;
    String packages;
    for (const char32_t character : TakeMissingCharacters()) {
        const Script& script = FindScript(character);
        if (told.Contains(script.name.GetString())) continue;
        AddOnce(scripts, script.name.GetString());
        AddOnce(packages, script.package);
    }
    if (scripts.IsEmpty()) return;
    AddOnce(told, scripts);
    messages.ShowNotAgainMessage(String(ResId(Texts::NoFontHasTheseLetters), scripts, packages),
                                 scripts);
}
