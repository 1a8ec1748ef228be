/*
 * Reads chords, rehearsal marks and fingerings out of the events of a MIDI file and puts them into
 * the music. Events are recognised by their first bytes, and their ticks go through the file's
 * ToPosition and then FindPlace to a bar and a position in it. Chords come from the chunk that the
 * caller gives, the other two from the file's first chunk. Chords and marks are placed as they are
 * met, but fingerings are gathered first, because each finger is an event of its own.
 */
#include "exchange/midi/xf_signs.h"

#include "document/import/score_texts.h"
#include "document/import/xf_channels.h"
#include "score/bars/bar.h"
#include "score/chords/chord_name.h"
#include "score/chords/note_spelling.h"
#include "score/chords/xf_chord_tables.h"
#include "score/edits/item_state.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/symbols/rehearsal_mark.h"
#include "score/text/text_item.h"
#include "score/text/text_style_change.h"

#include <algorithm>
#include <map>

namespace {

// Needs a test of its own: its low four bits are 15, so the test for note 0 would let it through
// as a bass.
constexpr int kSameBass = 0x7F;

// The low four bits are the note and the bits above them the accidental: 0x25 gives note 5 and
// accidental 2, before the spelling is simplified.
struct XFNote {
    explicit XFNote(int byte) : note(byte & 15), accidental(byte >> 4) {
        SimplifyXFSpelling(accidental, note);
    }
    int GetSpelling() const {
        // FromNote gets the note counted from 0 and the accidental as twice its distance from
        // natural, so one step below natural is -2.
        return NoteSpelling::FromNote(note - 1, 2 * (accidental - kXFNatural));
    }

    int note; // from 1 for C
    int accidental;
};

// In the characters of Japanese chord fonts.
String MakeJapaneseChord(const XFNote& root, int type, const XFNote& bass, bool hasBass) {
    const XFChordTables tables(true);
    const String name = tables.GetRootName(root.note) + tables.GetAccidentalName(root.accidental) +
                        tables.GetTypeSuffix(type);
    // The bass is written only when it is one of its own; otherwise it is a copy of the root.
    return hasBass ? name + u"/" + tables.GetBassName(bass.note) +
                         tables.GetAccidentalName(bass.accidental)
                   : name;
}

// Bytes 0 to 2 are the prefix that IsChord checks, then come root, type and bass. An empty result
// means that there is nothing to show, and AddChords passes over it.
String MakeChord(const MIDIFileEvent& event, bool isJapanese) {
    constexpr size_t kLength = 6;
    if (event.data.size() < kLength) return {};
    const int type = event.GetByte(4);
    // Tested before the root, so that "N.C." is shown even if the root byte holds no note.
    if (type == kXFNoChord) return u"N.C.";
    // Notes count from 1, so 0 is no root and can't be spelled.
    if ((event.GetByte(3) & 15) == 0) return {};
    const XFNote root(event.GetByte(3));
    const bool hasBass = event.GetByte(5) != kSameBass && (event.GetByte(5) & 15) != 0;
    // Without a bass the root stands in, and ChordName gets the same spelling twice.
    const XFNote bass(hasBass ? event.GetByte(5) : event.GetByte(3));
    if (isJapanese) return MakeJapaneseChord(root, type, bass, hasBass);
    return ChordName(root.GetSpelling(), XFChordTypeToQuality(type), bass.GetSpelling()).GetText();
}

// What comes after the last bar lands on that bar's last position: if the next bar would start at
// 4096, position 5000 becomes 4095. The limit is applied in 64 bits, before the cast, so a very
// late event can't wrap around.
BarPlace FindPlace(const Music& music, int64_t position) {
    const int64_t end = music.GetBarStartPosition(music.GetNumBars() + 1) - 1;
    return music.PositionToBar(static_cast<int32_t>(std::min(position, end)));
}

} // namespace

bool XFSigns::IsChord(const MIDIFileEvent& event) {
    // Says nothing about the length; MakeChord checks that before it reads further bytes.
    return event.IsMeta(MIDIFileEvent::SequencerSpecific) && event.StartsWith({0x43, 0x7B, 0x01});
}

bool XFSigns::IsRehearsalMark(const MIDIFileEvent& event) {
    constexpr int kMark = 8;
    // The size is tested before byte 4 is read, as the prefix proves only three bytes.
    return event.IsMeta(MIDIFileEvent::SequencerSpecific) && event.StartsWith({0x43, 0x7B, 0x03}) &&
           event.data.size() > 4 && event.GetByte(4) == kMark;
}

// Files name what sounds. Symbols are stored as the full score shows them, which may be transposed
// for the player.
void XFSigns::AddChords(const MIDIChunk& chunk, Stave& stave, bool areJapanese) const {
    if (areJapanese)
        music_.GetHouseStyle()
            .TextStyles()
            .Find(StyleIds::TextStaffSpaceChordsymbol)
            ->SetFontName(XFChordTables::kJapaneseFont);
    const bool isTransposed = music_.GetEngravingRules().GetTransposingScore(kFullScore);
    for (const MIDIFileEvent& event : chunk.events) {
        const String name = IsChord(event) ? MakeChord(event, areJapanese) : String();
        // Covers both events that aren't chords and chords without a root.
        if (name.IsEmpty()) continue;
        const BarPlace place = FindPlace(music_, file_.ToPosition(event.ticks));
        Text& symbol = AddStaveText(stave, place, StyleIds::TextStaffSpaceChordsymbol, name);
        // The state is asked for at the symbol itself, so the symbol has to be in the stave before
        // it can be moved. The distances are negated to get from what sounds to what is written:
        // -1 and -2 move it by 1 and 2.
        const StaveState state = GetStateAt(symbol, PartSelection());
        symbol.MoveVertically(static_cast<int16_t>(-state.GetTranspositionDiatonic(isTransposed)),
                              static_cast<int16_t>(-state.GetTranspositionChromatic(isTransposed)),
                              BarEditContext(EditContext(), place.bar));
    }
}

void XFSigns::AddRehearsalMarks() const {
    constexpr int kMarkStyle = 2;
    for (const MIDIFileEvent& event : file_.GetChunks()[0].events) {
        if (!IsRehearsalMark(event)) continue;
        const BarPlace place = FindPlace(music_, file_.ToPosition(event.ticks));
        // Set inside the loop, so a file without marks leaves the style as it was.
        music_.GetEngravingRules().SetRehearsalMarksStyle(kMarkStyle, EditContext());
        music_.GetSystemStave().GetBarAt(place.bar)->AddItem(
            std::make_shared<RehearsalMark>(place.position));
    }
}

// Fingers of one hand that come together stand above each other.
void XFSigns::AddFingerings(int leftChannel, const FindStaves& findStaves) const {
    constexpr int kLeftHand = 8;
    constexpr size_t kLength = 6;
    // The default comparison lets this be part of a map key: by channel first, then by hand.
    struct Hand {
        int channel;
        bool isLeft;
        auto operator<=>(const Hand&) const = default;
    };
    // Events with the same position, channel and hand fall under one key and become one text.
    std::map<std::pair<int64_t, Hand>, std::vector<int>> chords;
    for (const MIDIFileEvent& event : file_.GetChunks()[0].events) {
        if (!event.StartsWith({0x43, 0x7B, 0x05}) || event.data.size() < kLength) continue;
        const bool isLeft = event.GetByte(5) & kLeftHand;
        // A left hand uses the channel given for it, if there is one; otherwise the event's own
        // channel counts, as for the right hand.
        const bool hasOwnChannel = isLeft && leftChannel != XFChannels::kNone;
        const int channel = hasOwnChannel ? leftChannel : event.GetByte(3);
        // Bit 3 is the hand and the three bits below it the finger: 0x0B is finger 3 of the left
        // hand.
        chords[{file_.ToPosition(event.ticks), {channel, isLeft}}].push_back(event.GetByte(5) & 7);
    }
    for (auto& [place, fingers] : chords) {
        const auto& [position, hand] = place;
        const std::vector<Stave*>& staves = findStaves(hand.channel);
        if (staves.empty()) continue;
        // The first line of the text is the top one. Fingers 1, 3 and 5 read 5, 3, 1 downwards for
        // the right hand and 1, 3, 5 for the left, so the thumb is at the bottom or at the top.
        std::ranges::sort(fingers);
        if (!hand.isLeft) std::ranges::reverse(fingers);
        String text;
        for (const int finger : fingers)
            text += (text.IsEmpty() ? String() : NewLineChange().GetCode()) + String(finger);
        // With several staves the left hand gets the lowest and the right hand the top one; with
        // one stave both are the same.
        Stave& stave = hand.isLeft ? *staves.back() : *staves.front();
        const BarPlace where = FindPlace(music_, position);
        Text& fingering = AddStaveText(stave, where, StyleIds::TextStaffSpaceFingering, text);
        constexpr float kBelow = -1.2F; // times as far as above
        // The offset is read after the text is in its stave and then turned round: 40 becomes -48.
        if (hand.isLeft)
            fingering.SetDy(
                static_cast<int16_t>(kBelow * static_cast<float>(fingering.GetDy(PartSelection()))),
                BarEditContext(EditContext(), where.bar));
    }
}
