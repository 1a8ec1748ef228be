/*
 * Sorts marker names into those that name a section and others, and puts the former into the
 * score. A single capital letter becomes a rehearsal mark item, a longer name or a number becomes
 * system text in the style of such marks. lastLetter_ links the calls, so that each letter is
 * compared with the one before it.
 */
#include "exchange/midi/section_marks.h"

#include "core/text/text_functions.h"
#include "document/import/score_texts.h"
#include "score/bars/bar.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"

#include <algorithm>

namespace {

constexpr const WChar* kSections[] = {
    u"intro",   u"introduction", u"verse",     u"prechorus", u"pre-chorus", u"chorus", u"refrain",
    u"bridge",  u"middle",       u"interlude", u"solo",      u"vamp",       u"head",   u"shout",
    u"break",   u"breakdown",    u"hook",      u"tag",       u"outro",      u"ending", u"coda",
    u"strophe", u"vers",         u"couplet",   u"trio",      u"theme",      u"part",   u"section"};

bool IsNumber(const String& word) {
    constexpr int kLongest = 3;
    for (int i = 0; i < word.Length(); ++i)
        if (!IsDigitChar(word.At(i))) return false;
    return word.IsNotEmpty() && word.Length() <= kLongest;
}

// "B", "AA", "C2".
bool IsMark(const String& word) {
    const WChar first = word.At(0);
    if (first < u'A' || first > u'Z') return false;
    const String rest = word.Mid(1);
    // "AA" repeats its letter and "C2" ends in a number, so both are marks; "AB" and "C1234" are
    // not.
    return rest.IsEmpty() || rest == String(first) || IsNumber(rest);
}

bool IsSection(const String& name) {
    constexpr int kMostWords = 3;
    StringList words;
    SplitText(name, u" ", words, true);
    if (words.IsEmpty() || words.Count() > kMostWords) return false;
    if (words.Count() == 1 && (IsMark(name) || IsNumber(name))) return true;
    // The first word has to match whole: "Verse 2" passes, but "Verse2" is one unknown word.
    const String first = words[0].ToLower();
    return std::ranges::any_of(kSections, [&](const WChar* section) { return first == section; });
}

} // namespace

bool SectionMarks::Add(const String& name, const BarPlace& place) {
    const String plain = name.Trimmed();
    if (!IsSection(plain)) return false;
    if (plain.Length() > 1 || IsNumber(plain)) {
        AddSystemText(music_, place, StyleIds::TextSystemRehearsalmarks, plain);
        return true;
    }
    // One character that is no number can only be A to Z here, so this is 0 to 25. "B" after "A"
    // counts as the next letter, "C" after "A" doesn't; the -1 at the start lets a first "A"
    // count.
    const int letter = plain.At(0) - u'A';
    music_.GetSystemStave().GetBarAt(place.bar)->AddItem(
        std::make_shared<RehearsalMark>(place.position, letter, letter == lastLetter_ + 1));
    lastLetter_ = letter;
    return true;
}
