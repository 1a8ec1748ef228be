/*
 * Turns typed chord symbols into numbers for root, type and bass, and those numbers back into
 * text. Parse has ChordSymbolParser split the text and looks the pieces up in ChordTypeTable,
 * which also supplies the words that GetText joins. Moving a chord changes root and bass but not
 * the type, whose intervals count from the root.
 */
#include "score/chords/chord_name.h"

#include "score/chords/chord_symbol_parser.h"
#include "score/chords/chord_type_table.h"
#include "score/chords/note_spelling.h"

#include <algorithm>

namespace {

// -1 for a text that names no note.
int FindNote(const String& name) {
    constexpr struct {
        const WChar* name;
        const WChar* respelt;
    } respellings[] = {{u"Fb", u"E"}, {u"Cb", u"B"}, {u"E#", u"F"}, {u"B#", u"C"}};

    const StringList& names = ChordTypeTable::Get().GetNoteNames();
    const auto found = std::find(names.begin(), names.end(), name);
    if (found != names.end()) return static_cast<int>(found - names.begin());
    // Reached only when the table lacks the name itself. No replacement is in turn a name of this
    // list, so the call goes one level deep: "Cb" looks for "B" and ends there.
    for (const auto& each : respellings)
        if (name.Equals(each.name)) return FindNote(each.respelt);
    return -1;
}

String NameOf(int spelling) {
    const StringList& names = ChordTypeTable::Get().GetNoteNames();
    return spelling >= 0 && spelling < names.Count() ? names[spelling] : String();
}

} // namespace

int ChordName::GetRootPitchClass() const {
    return NoteSpelling::GetPitchClass(root_);
}

int ChordName::GetBassPitchClass() const {
    return NoteSpelling::GetPitchClass(bass_);
}

String ChordName::GetText() const {
    return GetTextWithSuffix(ChordTypeTable::Get().GetSuffix(quality_));
}

String ChordName::GetTextWithSuffix(const String& suffix) const {
    if (!IsValid()) return {};
    const String bass = bass_ == root_ ? String() : NameOf(bass_);
    return NameOf(root_) + suffix + (bass.IsEmpty() ? bass : u"/"_s + bass);
}

String ChordName::Parse(const String& text) {
    const ChordSymbolParser parser(text);
    const int root = parser.IsRootFound() ? FindNote(parser.GetRoot().GetText()) : -1;
    isRootRecognised_ = root >= 0;
    // An unknown root becomes spelling 0, so that the chord stays usable; isRootRecognised_ tells
    // that it was a guess.
    root_ = std::max(root, 0);
    const int bass = FindNote(parser.GetBass().GetText());
    bass_ = bass >= 0 ? bass : root_;

    quality_ = ChordTypeTable::Get().FindBySuffix(parser.GetSuffix());
    isQualityRecognised_ = quality_ >= 0;
    // An unknown suffix falls back on the XF type that the parser found or approximated.
    if (!isQualityRecognised_) quality_ = XFChordTypeToQuality(parser.GetXFType());
    return parser.GetSuffix();
}

void ChordName::Transpose(int steps, int quarterTones) {
    if (root_ >= 0) root_ = NoteSpelling::Transpose(root_, steps, quarterTones);
    if (bass_ >= 0) bass_ = NoteSpelling::Transpose(bass_, steps, quarterTones);
}

void ChordName::MoveWithinKey(int steps, int sharps) {
    if (root_ >= 0) root_ = NoteSpelling::MoveWithinKey(root_, steps, sharps);
    if (bass_ >= 0) bass_ = NoteSpelling::MoveWithinKey(bass_, steps, sharps);
}
