/*
 * Holds the catalogue of known instruments and searches it by name, kind or stave count.
 * LoadDefaultInstruments fills the list of GetDefaultInstruments in the order of the data; the
 * list of GetScoreInstruments is filled elsewhere, while ensembles are read, and can share the
 * same entries. Searches walk a list from its start and return the first hit, so the order of
 * entries decides between equal candidates. The looser searches switch useNativeNames of an entry
 * for a moment to see its names in the other language, then put it back. SetUseNativeNames has to
 * come before loading, since each entry takes its own copy of the flag.
 */
#include "score/instruments/default_instrument_list.h"

#include "core/tree/tree_node.h"

#include <algorithm>

namespace {

bool useNativeNames = false;

// Names of the first versions, and where to look for them now.
constexpr struct {
    // FindByOldName compares this as a whole, brackets included, so "Banjo" and "Banjo [tab]" need
    // rows of their own.
    const WChar* oldName;
    // Must be the identifying name of an entry, not one shown to the user, because FindByName
    // looks for it. Several old names may lead to one entry: the old banjo tunings share "Banjo
    // [notation]" and differ only in their tablature.
    const WChar* name;
} kOldNames[] = {
    {u"Brass", u"Brass [treble staff]"},
    {u"Drums [drum set]", u"Drum Set"},
    {u"Dulcimer", u"Dulcimer [notation]"},
    {u"Horn [no key signature]", u"Horn in F"},
    {u"Guitar", u"Classical Gtr [notation]"},
    {u"Guitar [tab]", u"Classical Gtr Standard tuning (no rhythms) [tab]"},
    {u"12-string Guitar", u"12-string Gtr [notation]"},
    {u"12-string Guitar [tab]", u"12-string Gtr Standard tuning (no rhythms) [tab]"},
    {u"Acoustic Guitar", u"Acoustic Gtr [notation]"},
    {u"Acoustic Guitar [tab]", u"Acoustic Gtr Standard tuning (no rhythms) [tab]"},
    {u"12-string Acoustic Guitar", u"12-string Gtr [notation]"},
    {u"12-string Acoustic Guitar [tab]", u"12-string Gtr Standard tuning (no rhythms) [tab]"},
    {u"Electric guitar", u"Electric Gtr [notation]"},
    {u"Electric guitar [tab]", u"Electric Gtr Standard tuning (no rhythms) [tab]"},
    {u"12-string Electric guitar", u"12-string Gtr [notation]"},
    {u"12-string Electric guitar [tab]", u"12-string Gtr Standard tuning (no rhythms) [tab]"},
    {u"Acoustic Bass", u"4-string Bass Guitar"},
    {u"Acoustic Bass [tab]", u"4-string Bass Guitar [tab]"},
    {u"Bass guitar", u"4-string Bass Guitar"},
    {u"Bass guitar [tab]", u"4-string Bass Guitar [tab]"},
    {u"Fretless Bass Guitar", u"Fretless Bass Guitar [notation]"},
    {u"Electric Bass", u"4-string Bass Guitar"},
    {u"Electric Bass [tab]", u"4-string Bass Guitar [tab]"},
    {u"5-string Electric Bass", u"5-string Bass Guitar"},
    {u"5-string Electric Bass [tab]", u"5-string Bass Guitar [tab]"},
    {u"6-string Electric Bass", u"6-string Bass Guitar"},
    {u"6-string Electric Bass [tab]", u"6-string Bass Guitar [tab]"},
    {u"Fretless Electric Bass", u"Fretless Bass Guitar [notation]"},
    {u"Fretless Electric Bass [tab]", u"Fretless Bass guitar [tab]"},
    {u"5-string Fretless Electric Bass", u"5-string Fretless Bass Guitar"},
    {u"5-string Fretless Electric Bass [tab]", u"5-string Fretless Bass Guitar [tab]"},
    {u"6-string Fretless Electric Bass", u"6-string Fretless Bass Guitar"},
    {u"6-string Fretless Electric Bass [tab]", u"6-string Fretless Bass Guitar [tab]"},
    {u"Banjo", u"Banjo [notation]"},
    {u"Banjo [tab]", u"Banjo (gDGBD tuning) [tab]"},
    {u"Banjo [Standard C]", u"Banjo [notation]"},
    {u"Banjo [Standard C tab]", u"Banjo (gCGCD tuning) [tab]"},
    {u"Banjo [G tuning]", u"Banjo [notation]"},
    {u"Banjo [G tuning tab]", u"Banjo (gDGBD tuning) [tab]"},
    {u"Banjo [Two C tuning]", u"Banjo [notation]"},
    {u"Banjo [Two C tuning tab]", u"Banjo (gCGCD tuning) [tab]"},
    {u"Banjo [G modal]", u"Banjo [notation]"},
    {u"Banjo [G modal tab]", u"Banjo (gDGCD tuning) [tab]"},
    {u"Banjo [D tuning]", u"Banjo [notation]"},
    {u"Banjo [D tuning tab]", u"Banjo (eDADE tuning) [tab]"},
    {u"Tenor Banjo", u"Tenor Banjo [notation]"},
    {u"Hawaiian Steel Guitar [tab]", u"6-string Hawaiian Steel Guitar [tab]"},
    {u"Lute", u"Lute [notation]"},
    {u"Mandolin", u"Mandolin [notation]"},
    {u"Sitar", u"Sitar [notation]"},
    {u"Keyboard", u"Keyboards"},
};

// Cuts at the first colon: in "Staff 1:Violin" it is at index 7, so the text from index 8,
// "Violin", remains. A name that ends with its first colon stays whole, as otherwise nothing would
// be left to search for.
String AfterColon(const String& name) {
    const int colon = name.FindFirst(u':');
    return colon < 0 || colon == name.Length() - 1 ? name : name.Mid(colon + 1);
}

bool EndsWithNoCase(const String& text, const String& end) {
    // An empty end would fit every text, so an entry with an empty name would match whatever is
    // searched for. The length test keeps the start passed to Mid from being negative.
    if (end.IsEmpty() || end.Length() > text.Length()) return false;
    return text.Mid(text.Length() - end.Length()).EqualsNoCase(end);
}

bool StartsWithNoCase(const String& text, const String& start) {
    // An empty start is refused for the same reason as an empty end above.
    return start.IsNotEmpty() && text.First(start.Length()).EqualsNoCase(start);
}

// Tests an entry under its names of both languages, first those that it shows.
template <typename Test>
bool TestBothLanguages(DefaultInstrument& entry, Test test) {
    if (test(entry)) return true;
    // The name getters read this flag, so switching it lets the same test see the other language.
    // Entries are shared with the rest of the program, so the flag has to be back before
    // returning, whatever the result.
    entry.useNativeNames = !entry.useNativeNames;
    const bool result = test(entry);
    entry.useNativeNames = !entry.useNativeNames;
    return result;
}

// True when one of the entry's names equals the wanted name or its base, in either case of
// letters. It sees one language; TestBothLanguages calls it again for the other.
bool IsNamed(const DefaultInstrument& entry, const String& name, const String& base) {
    const auto equals = [&](const String& candidate) {
        // Entries may lack a name, and without this test an empty one would equal an empty base.
        return candidate.IsNotEmpty() &&
               (candidate.EqualsNoCase(name) || candidate.EqualsNoCase(base));
    };
    return equals(entry.GetName()) || equals(entry.GetFullName()) || equals(entry.GetShortName()) ||
           equals(entry.GetBaseName()) || equals(entry.GetPlainFullName());
}

// The looser test of FindBestMatch: the wanted text may have more in front, so "Solo Violin" fits
// an entry named "Violin". The direction matters: the entry's name is the end, never the wanted
// text.
bool EndsLike(const DefaultInstrument& entry, const String& name, const String& base) {
    return EndsWithNoCase(name, entry.GetName()) || EndsWithNoCase(name, entry.GetFullName()) ||
           EndsWithNoCase(name, entry.GetBaseName()) || EndsWithNoCase(base, entry.GetName()) ||
           EndsWithNoCase(base, entry.GetPlainFullName()) ||
           EndsWithNoCase(base, entry.GetPlainBaseName());
}

// In lower case, without marks and without the player's number.
String KeyOfImportedName(const String& name) {
    // Digits go first and blanks after them: "Violin 2" becomes "violin 2", then "violin " and at
    // last "violin". A name of digits alone ends up empty, which the caller has to handle.
    const String plain = name.ToLower().RemoveChar(u'~');
    int end = plain.Length();
    while (end > 0 && plain.At(end - 1) >= u'0' && plain.At(end - 1) <= u'9')
        --end;
    return plain.First(end).Trimmed();
}

} // namespace

// The pointer returned still belongs to the list. Defining the template here is enough because the
// calls to it are in this file.
template <typename Test>
DefaultInstrument* DefaultInstrumentList::FindIf(Test test) const {
    const auto found = std::find_if(entries_.begin(), entries_.end(),
                                    [&](const auto& entry) { return test(*entry); });
    return found == entries_.end() ? nullptr : found->get();
}

// Compares names, not addresses, and reads the entry, which therefore must not be null. A result
// of 0 can mean the first entry as well as none.
int DefaultInstrumentList::IndexOf(const DefaultInstrument* entry) const {
    // An importer can have changed a copy for its music.
    const auto found = std::ranges::find_if(
        entries_, [&](const auto& kept) { return kept->GetName() == entry->GetName(); });
    return found == entries_.end() ? 0 : static_cast<int>(found - entries_.begin());
}

// The identifying name has to match completely, including brackets and "~" marks; shown names do
// not count.
DefaultInstrument* DefaultInstrumentList::FindByName(const String& name) const {
    const String wanted = AfterColon(name);
    return FindIf([&](const auto& entry) { return entry.GetName() == wanted; });
}

// For names whose marks are already gone: "Clarinet in Bb" finds the entry "Clarinet in B~b",
// which FindByName would miss.
DefaultInstrument* DefaultInstrumentList::FindByCleanName(const String& name) const {
    const String wanted = AfterColon(name);
    return FindIf(
        [&](const auto& entry) { return CleanInstrumentName(entry.GetName()) == wanted; });
}

// The new name is looked up in the full catalogue, whichever list this is called on. The result is
// null when no row fits, and also when the catalogue lacks the new name.
DefaultInstrument* DefaultInstrumentList::FindByOldName(const String& name) const {
    for (const auto& row : kOldNames)
        if (name == row.oldName) return GetDefaultInstruments().FindByName(row.name);
    return nullptr;
}

DefaultInstrument* DefaultInstrumentList::FindBestMatch(const String& name) const {
    const String base = BaseInstrumentName(CleanInstrumentName(name));
    // The test is the outer loop, so a whole match anywhere in the list beats a match at the end
    // in an earlier entry. Swapping the loops would let an entry "Bass" near the start win over a
    // later "Double Bass" when the latter is wanted.
    for (const auto matches : {IsNamed, EndsLike})
        for (const auto& entry : entries_) {
            const auto test = [&](const auto& tested) { return matches(tested, name, base); };
            if (TestBothLanguages(*entry, test)) return entry.get();
        }
    return nullptr;
}

// Tries each strategy on all entries in both languages before it goes on to a looser one, so a
// weak match never hides an exact one. Within a strategy, native names come first, then plain
// ones, then the order of the list.
DefaultInstrument* DefaultInstrumentList::FindForImportedName(const String& name,
                                                              bool useShortNames) const {
    const String key = KeyOfImportedName(name);
    if (key.IsEmpty()) return nullptr; // only a number
    // Exact names first, then names at the end, then common instruments that start like it.
    enum Strategy { Equal, AtEnd, CommonStart, Strategies };
    // The direction turns round between the last two strategies. At the end, the key is the longer
    // text: "solo violin" ends with "violin". At the start, the candidate is: "clarinet in bb"
    // starts with "clar".
    const auto isLike = [&](const String& candidate, int strategy) {
        const String plain = candidate.ToLower().RemoveChar(u'~');
        if (strategy == Equal) return plain == key;
        return strategy == AtEnd ? EndsWithNoCase(key, plain) : StartsWithNoCase(plain, key);
    };
    for (int strategy = Equal; strategy < Strategies; ++strategy) {
        for (bool native : {true, false}) {
            for (const auto& entry : entries_) {
                // A short key such as "b" starts many names; keeping to common instruments stops
                // it from picking a rare one.
                if (strategy == CommonStart && !entry->isCommon) continue;
                const bool kept = entry->useNativeNames;
                entry->useNativeNames = native;
                // These are copied while the flag is switched, so the flag can be restored before
                // the comparisons and the early return.
                const String shown = useShortNames ? entry->GetShortName() : entry->GetFullName();
                const String base = entry->GetBaseName();
                entry->useNativeNames = kept;
                if (isLike(entry->GetName(), strategy) || isLike(shown, strategy) ||
                    isLike(base, strategy))
                    return entry.get();
            }
        }
    }
    return nullptr;
}

DefaultInstrument* DefaultInstrumentList::GetFirstOfKind(DefaultInstrument::Kind kind) const {
    return FindIf([&](const auto& entry) { return entry.kind == kind; });
}

// Builds the entry's name: 1 gives "Percussion [1 line]", 5 gives "Percussion [5 lines]". Other
// counts are refused, and a catalogue without that entry gives null too.
DefaultInstrument* DefaultInstrumentList::GetPercussionForLines(int lines) const {
    if (lines < 1 || lines > 5) return nullptr;
    return FindByName(u"Percussion [" + String(lines) + (lines == 1 ? u" line]" : u" lines]"));
}

// For more than one stave, the piano is preferred, then the first entry with exactly two staves,
// even if more are asked for. Without either, or for a single stave, it falls back to the unnamed
// treble entry, which can be null.
DefaultInstrument* DefaultInstrumentList::GetDefaultForStaveCount(int staves) const {
    if (staves > 1) {
        if (DefaultInstrument* const piano = FindByName(u"Piano")) return piano;
        DefaultInstrument* const any =
            FindIf([](const auto& entry) { return entry.numStaves == 2; });
        if (any) return any;
    }
    return GetFirstOfKind(DefaultInstrument::Kind::UnnamedTreble);
}

// Writes dialogName only when it returns true, so a caller's earlier value survives a miss. A kind
// that the catalogue lacks is passed over.
bool DefaultInstrumentList::GetUnnamedDialogName(const String& name, String& dialogName) const {
    using Kind = DefaultInstrument::Kind;
    for (Kind kind : {Kind::UnnamedTreble, Kind::UnnamedBass, Kind::UnnamedDrum}) {
        const DefaultInstrument* const entry = GetFirstOfKind(kind);
        if (!entry || entry->GetName() != name) continue;
        dialogName = entry->GetDialogName();
        return true;
    }
    return false;
}

// Built at the first call, so code that runs early can use it, though it is empty until the
// catalogue is loaded.
DefaultInstrumentList& GetDefaultInstruments() {
    static DefaultInstrumentList list;
    return list;
}

DefaultInstrumentList& GetScoreInstruments() {
    static DefaultInstrumentList list;
    return list;
}

void SetUseNativeNames(bool on) {
    useNativeNames = on;
}

// Appends to what is there; a caller that loads again has to clear the list first, as
// LoadInstrumentsAndEnsembles does. Without an "Instruments" node nothing is added.
void LoadDefaultInstruments(const TreeNode* root) {
    const TreeNode* const entries = TreeNode::FindChild(root, u"Instruments");
    for (int i = 0; entries && i < entries->ChildCount(); ++i) {
        auto entry = std::make_shared<DefaultInstrument>(*entries->GetChild(i));
        entry->useNativeNames = useNativeNames;
        GetDefaultInstruments().Append(std::move(entry));
    }
}
