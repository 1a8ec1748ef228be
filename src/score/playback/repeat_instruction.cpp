/*
 * Works out which instruction to repeat a system text or symbol gives. ReadRepeatInstruction
 * answers symbols from their repeat marker, and hands texts to ReadWords if their style allows it.
 * ReadWords compares them with the system keywords of the score by means of FindEndOfWords, which
 * overlooks blanks. IsJump builds on the result.
 */
#include "score/playback/repeat_instruction.h"

#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/repeat_marker.h"
#include "score/text/system_text_item.h"

// For the words "d.c." in "d. c. al fine" from 0, the blank at 2 is skipped and the result is 5,
// just behind the second dot.
int FindEndOfWords(const String& text, int start, const String& words) {
    int at = start;
    for (int i = 0; i < words.Length(); ++i) {
        if (words.At(i) == u' ') continue;
        // A blank at the start itself is not skipped, so a match begins exactly where the caller
        // asked.
        while (at > start && text.At(at) == u' ')
            ++at;
        if (text.At(at) != words.At(i)) return -1;
        ++at;
    }
    return at;
}

namespace {

RepeatBehaviour ReadWords(const KeywordList& words, const String& text, String& name) {
    const String folded = text.ToLower();
    const MusicKeyword* best = nullptr;
    int start = folded.Length(); // of the first word, and of those that begin there the longest
    int end = 0;
    for (const auto& word : words) {
        const auto* entry = As<MusicKeyword>(word);
        if (!entry || entry->category != MusicKeyword::Category::RepeatBehaviour) continue;
        if (entry->IsRegExp()) {
            // A pattern counts only while nothing else was found. It leaves start and end alone,
            // so a plain word later in the list can still replace it.
            if (!best && entry->MatchesRegExp(text, false)) best = entry;
            continue;
        }
        const String& wanted = entry->GetFoldedText();
        if (wanted.IsEmpty()) continue;
        int found = 0;
        int after = -1;
        // Places behind the best start are not tried, since an earlier word wins. In "d.c. al
        // fine" both "d.c." and the full phrase begin at 0, but the phrase ends at 12 instead of 4
        // and is taken.
        while (found <= start && (after = FindEndOfWords(folded, found, wanted)) < 0)
            ++found;
        if (after < 0 || (found == start && after <= end)) continue;
        // A letter directly before or behind means the find is part of a longer word: "fine" does
        // not count in "finely".
        const bool isWord = !(found > 0 && IsLetterChar(folded.At(found - 1))) &&
                            !(IsLetterChar(wanted.Last()) && IsLetterChar(folded.At(after)));
        if (!isWord) continue;
        best = entry;
        start = found;
        end = after;
    }
    // Numbers from None upwards are turned away before the cast, and the caller's name stays
    // untouched.
    if (!best || best->repeatBehaviour >= static_cast<uint8_t>(RepeatBehaviour::None))
        return RepeatBehaviour::None;
    // The name comes out in lower case: with the keyword "go to", "Go to A" gives "a". After a
    // pattern, end is still 0 and the name is the whole text.
    name = folded.Mid(end).Trimmed();
    const auto behaviour = static_cast<RepeatBehaviour>(best->repeatBehaviour);
    // "Da Capo al Coda" is a "Da Capo" with an aim.
    const bool leadsToCoda = folded.Find(u"coda") >= 0 && folded.Find(u"fine") < 0;
    if (leadsToCoda && behaviour == RepeatBehaviour::DaCapoAlFine)
        return RepeatBehaviour::DaCapoAlCoda;
    if (leadsToCoda && behaviour == RepeatBehaviour::DalSegnoAlFine)
        return RepeatBehaviour::DalSegnoAlCoda;
    return behaviour;
}

// The kind is asked first: a jump marker means "to coda" whatever its type. Among the others, each
// type but Coda counts as a segno.
RepeatBehaviour ReadSymbol(const Item& symbol) {
    const RepeatMarker* const marker = symbol.GetRepeatMarker();
    if (!marker) return RepeatBehaviour::None;
    if (marker->kind == RepeatMarker::Jump) return RepeatBehaviour::ToCoda;
    return marker->type == RepeatMarker::Coda ? RepeatBehaviour::Coda : RepeatBehaviour::Segno;
}

} // namespace

bool CanSayRepeats(const SystemTextItem& text) {
    const TextStyle* const style = text.GetTextStyle();
    return style &&
           (style->GetId() == StyleIds::TextSystemRepeat || style->HasFlag(TextStyle::Plays));
}

bool IsRepeatPlace(RepeatBehaviour behaviour) {
    return behaviour == RepeatBehaviour::Coda || behaviour == RepeatBehaviour::Segno ||
           behaviour == RepeatBehaviour::Mark;
}

RepeatBehaviour ReadRepeatInstruction(const Item& item, const Music& music, String& name) {
    if (item.TypeId() == TypeCode::SystemSymbolItem) return ReadSymbol(item);
    const auto* text = As<SystemTextItem>(item);
    if (!text || !CanSayRepeats(*text)) return RepeatBehaviour::None;
    return ReadWords(music.GetPlaybackData().systemKeywords,
                     text->GetStyledString().GetPlainText(PartSelection()), name);
}

// Fine is a jump too, as it is an instruction but no place that others lead to.
bool IsJump(const Item& item, const Music& music) {
    String name;
    const RepeatBehaviour behaviour = ReadRepeatInstruction(item, music, name);
    return behaviour != RepeatBehaviour::None && !IsRepeatPlace(behaviour);
}

bool WaitsForBarline(const Item& jump) {
    const auto* const text = As<SystemTextItem>(jump);
    return !text || text->BindsToBarEnd();
}
