/*
 * Gathers what the XF events of a MIDI file say about its song, and turns marked-up words into
 * plain ones and back. The constructor passes events to Read, which fills the fields from the
 * headers, and to ReadHands. Later calls work on those fields: the language flags choose the code
 * page, and ReadWords and AddTitles take the markup out. A file of another format than 0 leaves
 * the fields as they begin.
 */
#include "exchange/midi/xf_info.h"

#include "document/import/score_texts.h"
#include "document/pellux_options.h"
#include "score/bars/bar_position.h"
#include "score/music.h"

#include <algorithm>

namespace {

constexpr int kWestern = 0; // code pages
constexpr int kJapanese = 2;

// The texts between colons.
std::vector<String> SplitAt(const String& text, WChar separator) {
    std::vector<String> pieces;
    // An empty last piece counts, so that fields keep their places: "a:b:" gives "a", "b" and "",
    // and an empty text gives one empty piece.
    for (int from = 0; from <= text.Length();) {
        const int found = text.FindFirst(separator, from);
        const int end = found < 0 ? text.Length() : found;
        pieces.push_back(text.Mid(from, end - from));
        from = end + 1;
    }
    return pieces;
}

String GetField(const std::vector<String>& fields, size_t index) {
    return index < fields.size() ? fields[index] : String();
}

String GetMarks(bool keepsSlashes) {
    return keepsSlashes ? u"^%<>" : u"^%<>/";
}

} // namespace

String RemoveXFMarkup(const String& text, bool keepsSlashes) {
    const String marks = GetMarks(keepsSlashes);
    String plain;
    // Brackets go with what is in them, up to the end of the text when none closes. "&x" and "&w"
    // stand for a real "(", "&s" for ")", and a backslash makes the mark behind it a plain
    // character. So "a(b)&xc&s\/d/" becomes "a(c)/d" when slashes are marks.
    for (int i = 0; i < text.Length(); ++i) {
        const WChar unit = text.At(i);
        const WChar next = text.At(i + 1);
        if (unit == u'(') {
            const int end = text.FindFirst(u')', i);
            i = end < 0 ? text.Length() : end;
        } else if (unit == u'&' && (next == u'x' || next == u'w' || next == u's')) {
            plain += next == u's' ? u')' : u'(';
            ++i;
        } else if (unit == u'\\' && marks.FindFirst(next) >= 0 && i + 1 < text.Length()) {
            plain += next;
            ++i;
        } else if (marks.FindFirst(unit) < 0) {
            plain += unit;
        }
    }
    return plain;
}

String AddXFMarkup(const String& text, bool keepsSlashes) {
    const String marks = GetMarks(keepsSlashes);
    String marked;
    // Undone by RemoveXFMarkup if both get the same keepsSlashes: with slashes as marks, "(a/b)"
    // becomes "&xa\/b&s".
    for (const WChar unit : text) {
        if (unit == u'(' || unit == u')') {
            marked += unit == u'(' ? u"&x" : u"&s";
            continue;
        }
        if (marks.FindFirst(unit) >= 0) marked += u'\\';
        marked += unit;
    }
    return marked;
}

XFInfo::XFInfo(const MIDIInFile& file) {
    if (file.GetFormat() != 0) return;
    for (const MIDIChunk& chunk : file.GetChunks()) {
        const bool isTold = chunk.type != MIDIChunk::Type::Track;
        // If there is an XF chunk, the track of notes is asked for the hands alone, below.
        if (!isTold && file.HasXFChunk()) continue;
        for (const MIDIFileEvent& event : chunk.events)
            Read(event);
    }
    // Hands are told among the notes, wherever the rest is.
    for (const MIDIFileEvent& event : file.GetChunks()[0].events)
        if (event.IsMeta(MIDIFileEvent::SequencerSpecific)) ReadHands(event);
}

int XFInfo::GetCodePage() const {
    return hasJapaneseText_ || hasJapaneseLyrics_ ? kJapanese : kWestern;
}

int XFInfo::GetMelodyChannel() const {
    return channels_.melody.empty() ? XFChannels::kNone : channels_.melody[0];
}

bool XFInfo::IsHeader(const MIDIFileEvent& event) {
    return event.StartsWith({'X', 'F', 'h', 'd'}) || event.StartsWith({'X', 'F', 'l', 'n'}) ||
           event.StartsWith({'$', 'L', 'y', 'r', 'c'});
}

void XFInfo::Read(const MIDIFileEvent& event) {
    if (event.kind != MIDIFileEvent::Kind::Meta) return;
    if (event.StartsWith({0x43, 0x7B, 0x00, 'X', 'F', '0', '2'})) isPresent_ = true;
    if (event.StartsWith({'$', 'L', 'y', 'r', 'c'})) return ReadLyricTrack(event);
    // The fields of both headers come in a fixed order.
    if (event.StartsWith({'X', 'F', 'h', 'd'})) {
        // Field 0 is the name of the header itself. Authors found here only fill gaps, while those
        // of "XFln" overwrite, so the latter win in whichever order the events come.
        constexpr size_t kComposer = 7;
        isPresent_ = true;
        const std::vector<String> fields = SplitAt(event.GetText(kWestern), u':');
        if (composer_.IsEmpty()) composer_ = GetField(fields, kComposer);
        if (lyricist_.IsEmpty()) lyricist_ = GetField(fields, kComposer + 1);
    } else if (event.StartsWith({'X', 'F', 'l', 'n'})) {
        isPresent_ = true;
        // The language has to be known before the other fields can be decoded. So the text is
        // split twice: first in the western page for this field, then in the page that GetCodePage
        // chooses by the flag.
        hasJapaneseText_ = GetField(SplitAt(event.GetText(kWestern), u':'), 1) == u"JP";
        const std::vector<String> fields = SplitAt(event.GetText(GetCodePage()), u':');
        title_ = GetField(fields, 2);
        if (GetField(fields, 3).IsNotEmpty()) composer_ = GetField(fields, 3);
        if (GetField(fields, 4).IsNotEmpty()) lyricist_ = GetField(fields, 4);
    }
}

// "$Lyrc:4,12:240:L1": channels, offset and language.
void XFInfo::ReadLyricTrack(const MIDIFileEvent& event) {
    isPresent_ = true;
    const std::vector<String> fields = SplitAt(event.GetText(kWestern), u':');
    hasJapaneseLyrics_ = GetField(fields, 3) == u"JP";
    if (GetField(fields, 1).IsEmpty()) return;
    // A later header replaces the channels of an earlier one, but one without channels leaves
    // them.
    channels_.melody.clear();
    for (const String& number : SplitAt(GetField(fields, 1), u',')) {
        const int channel = number.ToInt(); // from 1 on
        // "4,12" gives channels 3 and 11. Numbers out of range are dropped, so the list may stay
        // empty.
        if (channel > 0 && channel <= XFChannels::kCount) channels_.melody.push_back(channel - 1);
    }
}

void XFInfo::ReadHands(const MIDIFileEvent& event) {
    constexpr size_t kLength = 5;
    if (!event.StartsWith({0x43, 0x7B, 0x0C}) || event.data.size() < kLength) return;
    const auto read = [&](size_t index) {
        // The file counts from 1, so 1 gives channel 0 and 0 gives none. Bytes from 0x80 on are
        // negative here and give none, too.
        const int channel = static_cast<int8_t>(event.GetByte(index)) - 1;
        return channel >= 0 && channel < XFChannels::kCount ? channel : XFChannels::kNone;
    };
    channels_.rightHand = read(3);
    channels_.leftHand = read(4);
}

String XFInfo::ReadWords(const MIDIFileEvent& event) const {
    constexpr WChar kWideBlank = 0x3000;
    if (!isPresent_) return event.GetText();
    return RemoveXFMarkup(event.GetText(GetCodePage()), false).RemoveChar(kWideBlank);
}

// It is left only when nothing sounds in it.
int64_t XFInfo::FindSetUpLength(const MIDIInFile& file) {
    int64_t barLength = kWholeNote;
    bool hasSignature = false;
    for (const MIDIFileEvent& event : file.GetChunks()[0].events) {
        if (event.IsMeta(MIDIFileEvent::TimeSignature) && event.data.size() >= 2 && !hasSignature) {
            // The second byte is a power of two: 6/8 comes as 6 and 3, and six whole notes shifted
            // by 3 make three quarters of one. Without a signature before the first note, the bar
            // is a whole note long.
            barLength =
                int64_t{event.GetByte(0)} * kWholeNote >> std::min<int>(event.GetByte(1), 7);
            hasSignature = true;
        }
        const bool isNote =
            event.kind == MIDIFileEvent::Kind::Channel && (event.message & 0xF0) == kNoteOn;
        if (!isNote) continue;
        const int64_t length = file.ToTicks(barLength);
        // The first note decides: one that falls right on the end of the bar still leaves it free.
        return event.ticks >= length ? length : 0;
    }
    return 0;
}

void XFInfo::KeepLanguage(PelluxOptions& options) const {
    // XFMIDIFileWriter chooses its code pages by these flags.
    options.SetFlag(PelluxOptions::kJapaneseText, hasJapaneseText_);
    options.SetFlag(PelluxOptions::kJapaneseLyrics, hasJapaneseLyrics_);
}

bool XFInfo::AddTitles(Music& music) const {
    const auto add = [&](MusicSummary::Field field, const StyleId& style, const String& words,
                         bool keepsSlashes) {
        AddSummaryText(music, field, style, MakeFieldReadable(RemoveXFMarkup(words, keepsSlashes)));
    };
    // Slashes are marks in a title but plain characters in the names of authors, as
    // XFMIDIFileWriter::WriteHeaders writes them.
    add(MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle, title_, false);
    add(MusicSummary::Composer, StyleIds::TextSystemPageAlignedComposer, composer_, true);
    add(MusicSummary::Lyricist, StyleIds::TextSystemPageAlignedLyricist, lyricist_, true);
    return title_.IsNotEmpty();
}
