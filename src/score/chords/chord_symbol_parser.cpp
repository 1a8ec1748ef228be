/*
 * Splits a chord symbol from the front: first the root, then a bass behind a slash, and what is
 * left is the suffix. The suffix is looked up whole in the XF tables; only an unknown one is cut
 * into tokens, whose qualities lead to the nearest type. GetXFData packs the result into the bytes
 * of a MIDI meta event.
 */
#include "score/chords/chord_symbol_parser.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr uint8_t kXFChordHead[] = {0x43, 0x7B, 0x01}; // the maker, XF, a chord's name
constexpr uint8_t kXFNone = 0x7F;
constexpr WChar kNoChordSign = 0xB5; // "N.C." in the chord fonts
constexpr WChar kFlatSign = 0x266D;
constexpr WChar kSharpSign = 0x266F;

// A suffix is read from its start, one of these after the other. The order tells: "maj7" is no
// "maj", and "m7" no "ma".
struct QualityToken {
    const WChar* text;
    uint32_t quality;
    // May be taken out of the middle of a suffix; what stands around it is joined.
    bool isAnywhere = false;
};

constexpr QualityToken kQualityTokens[] = {
    {u"Maj7", kMajorSeventh},
    {u"maj7", kMajorSeventh},
    {u"ma7", kMajorSeventh},
    {u"Maj", kMajorThird},
    {u"maj", kMajorThird},
    {u"ma", kMajorThird},
    {u",", kMajorThird},
    {u"min", kMinorThird},
    {u"m", kMinorThird},
    {u"aug", kAugmentedFifth},
    {u"+", kAugmentedFifth},
    {u"&", kAugmentedFifth},
    {u"^", kAugmentedFifth},
    {u"#5", kAugmentedFifth},
    {u"dim", kDiminished},
    {u"\u00BA", kDiminished},
    {u"7", kMinorSeventh},
    {u"6", kSixth},
    {u"#9", kSharpNinth},
    {u"9", kNinth},
    {u"(9)", kNinth, true},
    {u"add9", kNinth, true},
    {u"'9", kNinth, true},
    {u"sus2", kAddedSecond},
    {u"add2", kAddedSecond, true},
    {u"sus", kSuspendedFourth},
    {u"b5", kFlatFifth},
    {u"\u00D8", kFlatFifth},
    {u"11", kEleventh},
    {u"[11]", kEleventh},
    {u"add13", kThirteenth},
    {u"b13", kFlatThirteenth},
    {u"(", 0},
    {u")", 0},
    {u"[", 0},
    {u"]", 0},
};
constexpr int kMostTokens = 10; // in one suffix

bool RemoveToken(String& text, const QualityToken& token) {
    const int at = token.isAnywhere ? text.Find(token.text) : text.StartsWith(token.text) ? 0 : -1;
    if (at < 0) return false;
    text = text.First(at) + text.Mid(at + WStrLength(token.text));
    return true;
}

uint32_t QualitiesOf(String suffix) {
    uint32_t qualities = 0;
    for (int count = 0; count < kMostTokens && suffix.IsNotEmpty(); ++count) {
        // Each round starts from the top of the table, and a match cuts its own text out of the
        // suffix: "m7b5" gives "m", then "7", then "b5".
        const auto token =
            std::find_if(std::begin(kQualityTokens), std::end(kQualityTokens),
                         [&](const QualityToken& each) { return RemoveToken(suffix, each); });
        // Unreadable from here on; the qualities found so far still count.
        if (token == std::end(kQualityTokens)) break;
        qualities |= token->quality;
    }
    // Also for an empty suffix or bare brackets.
    return qualities ? qualities : static_cast<uint32_t>(kMajorThird);
}

} // namespace

ChordSymbolParser::ChordSymbolParser(const String& text, bool isJapanese)
    : isJapanese_(isJapanese) {
    Parse(text.RemoveWhiteSpace());
}

void ChordSymbolParser::Parse(String text) {
    if (ParseNoChord(text)) return;

    // `text` is source and target at once, which works because ParseNote assigns `rest` last.
    // Without a root nothing is cut off, and the text as a whole goes on.
    isRootFound_ = ParseNote(text, root_, text);
    // Set before ParseBass, which changes bass_ only when it finds a note.
    bass_ = root_;
    ParseBass(text);
    suffix_ = text;

    const int type = isJapanese_ ? XFChordTables(true).FindTypeOfSuffix(suffix_)
                                 : XFChordTables::TypeOfSuffix(suffix_);
    type_ = type >= 0 ? type : XFChordTables::NearestType(QualitiesOf(suffix_));
}

bool ChordSymbolParser::ParseNoChord(const String& text) {
    if (text != u"N.C." && text != u"NC" && text.At(0) != kNoChordSign) return false;
    // A note is needed even here, because GetXFData gives nothing without one.
    root_.note = bass_.note = 1;
    type_ = kXFNoChord;
    return true;
}

// Not every slash has a bass behind it: "C6/9/E".
void ChordSymbolParser::ParseBass(String& text) {
    String rest;
    // In "6/9/E" the first slash is followed by 9, which is no note, so the second one counts: the
    // suffix is "6/9", the bass E.
    for (int slash = 0; slash < text.Length(); ++slash)
        if (text.At(slash) == u'/' && ParseNote(text.Mid(slash + 1), bass_, rest)) {
            text = text.First(slash);
            return;
        }
}

// Without a note at its start `rest` stays.
bool ChordSymbolParser::ParseNote(const String& text, Note& note, String& rest) const {
    constexpr int notes[] = {6, 7, 1, 2, 3, 4, 5}; // A to G
    const WChar first = text.At(0);
    // Lower case letters count as well: "bb7" is B flat with "7" left.
    const WChar letter = first >= u'a' ? static_cast<WChar>(first - u'a' + u'A') : first;
    if (letter < u'A' || letter > u'G') return false;

    const WChar second = text.At(1);
    note.note = notes[letter - u'A'];
    const bool isFlat = second == u'b' || second == kFlatSign || (isJapanese_ && second == u'*');
    const bool isSharp = second == u'#' || second == kSharpSign;
    note.accidental = isFlat ? kXFFlat : isSharp ? kXFSharp : kXFNatural;
    rest = text.Mid(note.accidental == kXFNatural ? 1 : 2);
    return true;
}

std::vector<uint8_t> ChordSymbolParser::GetXFData() const {
    if (!root_.note) return {};
    std::vector<uint8_t> data(std::begin(kXFChordHead), std::end(kXFChordHead));
    // A bass equal to the root is written as none.
    data.insert(data.end(), {root_.GetXFByte(), static_cast<uint8_t>(type_),
                             bass_ == root_ ? kXFNone : bass_.GetXFByte(), kXFNone});
    return data;
}

String ChordSymbolParser::Note::GetText() const {
    const XFChordTables names;
    return names.GetRootName(note) + names.GetAccidentalName(accidental);
}

bool IsXFChordData(const std::vector<uint8_t>& data) {
    // The size comes first, so that a short event isn't read past its end. What follows the head
    // is not looked at.
    return data.size() >= std::size(kXFChordHead) &&
           std::equal(std::begin(kXFChordHead), std::end(kXFChordHead), data.begin());
}
