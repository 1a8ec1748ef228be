/*
 * Writes a score as a MIDI file of one track, with a set-up bar before the music. The constructor
 * settles the guide staves, code pages and range, and WriteXFFile writes unless the range is
 * nothing. WriteEvents lets WriteSetUp write headers, guides, resets and opening settings, then
 * writes the other events behind them. MakeMoreChunks adds the notation on the same time scale.
 * The tempo, lyrics and file name are kept on the way, so GetExportReport has to come after
 * writing.
 */
#include "exchange/midi/xf_midi_file_writer.h"

#include "core/files/disk_file.h"
#include "core/text/code_page.h"
#include "document/score.h"
#include "exchange/midi/midi_file_format.h"
#include "exchange/midi/notation/lsf_converter.h"
#include "exchange/midi/notation/lsf_timeline.h"
#include "exchange/midi/repeat_structure_report.h"
#include "exchange/midi/xf_info.h"
#include "score/bars/bar.h"
#include "score/chords/chord_symbol_parser.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/housestyle/text_style.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/options/music_options.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"
#include "score/text/chord_symbol_transposer.h"
#include "score/text/system_text_item.h"

#include <algorithm>

namespace {

constexpr int kResolution = 256; // that of scores, so no time is rounded
constexpr int kWestern = 0;      // code pages
constexpr int kJapanese = 2;
constexpr const WChar* kProgrammer = u"Created by Vellomar Pellux";

int GetCodePage(Score& score, const WChar* flag) {
    return score.GetPelluxOptions().GetFlag(flag) ? kJapanese : kWestern;
}

String GetLanguage(int codePage) {
    return codePage == kJapanese ? u"JP" : u"L1";
}

// Colons part the fields of a header.
String MakeField(const String& text, bool keepsSlashes = true) {
    // A colon in the text would begin a new field for the reader: "Act 2: Night" gives ":Act 2,
    // Night".
    return u":" + AddXFMarkup(text, keepsSlashes).Replace(u':', u',');
}

// What stands at the start of the music and can as well be told before it.
bool IsForSetUp(const MIDIEvent& event) {
    // WriteSetUp writes what passes here and WriteEvents skips it, so both have to use this same
    // test, or events would be lost or doubled. At time 0 or before, programs and controllers
    // pass, but notes don't.
    if (event.time > 0) return false;
    if (event.kind == EventKind::Meta)
        return event.metaType == MetaType::Tempo || event.metaType == MetaType::KeySignature;
    const int status = event.message & 0xf0;
    return event.kind != EventKind::Channel || (status != kNoteOn && status != kNoteOff);
}

MIDIEvent MakeData(std::vector<uint8_t> bytes, int stave, int32_t time) {
    MIDIEvent event(time, stave, 0);
    event.SetSequencerSpecific(std::move(bytes));
    return event;
}

// The frets of six strings, the last one first.
std::vector<uint8_t> MakeDiagram(const GuitarFrame& frame) {
    constexpr int kStrings = 6;
    constexpr uint8_t kNotPlayed = 0x7F;
    std::vector<uint8_t> bytes{0x43, 0x7B, 0x12, 0x20};
    // Goes from index 5 down to 0, two bytes for each string. A frame of four strings has none at
    // 5 and 4, so its diagram opens with two that are marked as not played.
    for (int i = kStrings - 1; i >= 0; --i) {
        const int fret = i < frame.GetNumStrings() ? frame.GetStringFret(i) : -1;
        bytes.push_back(fret < 0 ? kNotPlayed : static_cast<uint8_t>(fret));
        bytes.push_back(0);
    }
    return bytes;
}

// Symbols are stored as the full score shows them, which may be transposed for the player.
String GetSoundingChord(const Text& symbol, const MusicOptions& rules) {
    const StaveState state = GetStateAt(symbol, PartSelection());
    const bool isTransposed = rules.GetTransposingScore(kFullScore);
    // A copy, so that the symbol in the score keeps its words.
    StyledString words(symbol.GetStyledString());
    words.SetText(TransposeChordSymbol(words, state.GetTranspositionDiatonic(isTransposed),
                                       state.GetTranspositionChromatic(isTransposed)));
    return words.GetPlainText(PartSelection(), true);
}

// What is typed on the page in a text style of the system, and not taken from what the score knows
// about itself.
String FindPageText(const Music& music, const StyleId& style) {
    for (const auto& bar : music.GetSystemStave().Bars())
        for (const Item* const item : bar->Items()) {
            const auto* words = As<SystemTextItem>(item);
            if (!words) continue;
            const StyledString& text = words->GetStyledString();
            const bool isOfStyle = text.GetTextStyle() && text.GetTextStyle()->GetId() == style;
            if (isOfStyle && !text.HasWildcards(PartSelection(), true))
                return text.GetPlainText(PartSelection());
        }
    return String();
}

} // namespace

// As the first page shows it, else as the score knows it.
static String FindText(const Music& music, const StyleId& style, MusicSummary::Field field) {
    const String shown = FindPageText(music, style);
    return shown.IsNotEmpty() ? shown : music.GetMusicSummary().Get(field, PartSelection());
}

String FindSongTitle(const Music& music) {
    return FindText(music, StyleIds::TextSystemPageAlignedTitle, MusicSummary::Title);
}

XFMIDIFileWriter::XFMIDIFileWriter(Score& score, const Options& options)
    : MIDIFileWriter(score.GetMusic(), options.playback, kResolution, Tracks::One), score_(score),
      guides_(GetGuideStaves(score.GetPelluxOptions(), score.GetMusic())),
      sungStave_(FindSungStave(score.GetMusic(), guides_.melody)),
      textPage_(GetCodePage(score, PelluxOptions::kJapaneseText)),
      lyricPage_(GetCodePage(score, PelluxOptions::kJapaneseLyrics)),
      hasNotation_(options.hasNotation) {
    // The other methods take a negative number for no stave.
    for (int* const stave : {&guides_.melody, &guides_.rightHand, &guides_.leftHand})
        if (*stave >= GetMusic().GetNumStaves()) *stave = -1; // it was deleted
    if (!options.isWhole) range_ = FindRange();
    // At least one entry is written and at most those there are: 500 asked of 120 gives 120.
    // range_ keeps the 500, which WriteSetUp stores in the file.
    if (range_ >= 0) SetEntryCount(std::clamp(range_, 1, GetOrder().GetCount()));
}

int XFMIDIFileWriter::FindRange() const {
    enum Mode { All, Nothing, ToBar, Entries };
    const PelluxOptions& options = score_.GetPelluxOptions();
    // The stored number is compared with the places of the enumerators, so these must keep their
    // order. An unknown number exports nothing.
    switch (options.GetNumber(PelluxOptions::kExportRangeMode)) {
    case All:
        return kAll;
    case ToBar: {
        const int found = GetOrder().Find(options.GetNumber(PelluxOptions::kExportBar));
        return found < 0 ? kNothing : found;
    }
    case Entries:
        // WriteSetUp has two bytes for the range.
        return std::clamp(options.GetNumber(PelluxOptions::kExportEntries), 0, 0xFFFF);
    default:
        return kNothing;
    }
}

void XFMIDIFileWriter::WriteXFFile(const DiskFile& file) {
    if (range_ == kNothing) return;
    Write(file);
    // While this is empty, the report says that nothing was written.
    fileName_ = file.GetName();
}

// --- The bar before the music -----------------------------------------------------------------

void XFMIDIFileWriter::WriteText(MetaType type, const String& text, int codePage) {
    MIDIEvent event(0, -1, 0);
    event.SetText(type, text, codePage);
    WriteEvent(event);
}

void XFMIDIFileWriter::WriteData(std::vector<uint8_t> bytes) {
    WriteEvent(MakeData(std::move(bytes), -1, 0));
}

void XFMIDIFileWriter::WriteSystemExclusive(std::vector<uint8_t> bytes, int32_t time) {
    MIDIEvent event(time, -1, 0);
    event.SetSystemExclusive(false, std::move(bytes));
    WriteEvent(event);
}

void XFMIDIFileWriter::WriteHeaders() {
    const auto get = [&](MusicSummary::Field field) {
        return MakeField(GetMusic().GetMusicSummary().Get(field, PartSelection()));
    };
    // Both headers end with these fields. The leading colon makes the composer field 7 of "XFhd"
    // and field 3 of "XFln", which is where XFInfo::Read looks for it.
    const String authors = get(MusicSummary::Composer) + get(MusicSummary::Lyricist) +
                           get(MusicSummary::Arranger) + get(MusicSummary::Artist) +
                           MakeField(kProgrammer);
    const String instrument =
        guides_.melody < 0
            ? String()
            : String(GetMusic().GetStaveAt(guides_.melody).GetChannel().GetMIDIPatch().program + 1);
    // Date, country, category and beat are not told, nor are the kind of voice and keywords.
    WriteText(MetaType::Text, u"XFhd:::::" + instrument + u":" + authors + u":", kWestern);

    const String title = FindSongTitle(GetMusic());
    // Slashes are escaped in the title and not in the authors, the same choice as in
    // XFInfo::AddTitles; otherwise a slash in a title would be lost on reading.
    WriteText(MetaType::Text, u"XFln:" + GetLanguage(textPage_) + MakeField(title, false) + authors,
              textPage_);
    if (title.IsNotEmpty()) WriteText(MetaType::TrackName, title, textPage_);
    const String rights =
        FindText(GetMusic(), StyleIds::TextSystemPageAlignedCopyright, MusicSummary::Copyright);
    if (rights.IsNotEmpty())
        WriteText(MetaType::Rights, rights.Replace(u"\u00a9", u"(C)"), textPage_);
}

void XFMIDIFileWriter::WriteGuides() {
    const auto getChannel = [&](int stave) { // from 1; 0 for none
        return stave < 0 ? 0 : GetMusic().GetStaveAt(stave).GetChannel().GetChannelNumber() + 1;
    };
    // A melody on channel 3 with western lyrics gives "$Lyrc:4:0:L1". Without a melody the field
    // is empty, and XFInfo::ReadLyricTrack leaves its channels alone.
    const int melody = getChannel(guides_.melody);
    WriteText(MetaType::CuePoint,
              u"$Lyrc:" + (melody ? String(melody) : String()) + u":0:" + GetLanguage(lyricPage_),
              kWestern);
    WriteText(MetaType::CuePoint, u"&s", kWestern);
    const int right = getChannel(guides_.rightHand);
    const int left = getChannel(guides_.leftHand);
    // One known hand is enough. The other is written as 0, which XFInfo::ReadHands reads as none.
    if (guides_.useHands && (right || left))
        WriteData({0x43, 0x7B, 0x0C, static_cast<uint8_t>(right), static_cast<uint8_t>(left)});
}

void XFMIDIFileWriter::WriteChannelNames() {
    for (const auto& instrument : GetMusic().GetInstruments().GetInstruments()) {
        const String name =
            instrument->GetNameText(Instrument::FullName, {}).GetPlainText(PartSelection());
        for (const Stave* const stave : instrument->GetStaves()) {
            if (IsSilent(GetMusic().GetStaveNumber(*stave)) || name.IsEmpty()) continue;
            // The prefix has to come before the name: in a MIDI file it tells which channel the
            // meta events behind it are for.
            MIDIEvent channel(0, -1, 0);
            channel.SetChannelPrefix(stave->GetChannel().GetChannelNumber());
            WriteEvent(channel);
            WriteText(MetaType::InstrumentName, name, textPage_);
        }
    }
}

// Devices need time between their resets and the sounds of the instruments.
void XFMIDIFileWriter::WriteSetUp(const std::vector<MIDIEvent>& events) {
    const int length = GetMusic().GetTimeSignatureInForce(1).GetMeter().GetBarLength();
    // Offsets divide the bar: headers at 0, resets at 0 and a quarter, instrument settings from
    // the middle, the music behind it. With 256 ticks to a crotchet, 4/4 gives 0, 256, 512 and
    // 1024, and GetUpbeatOffset is added to the last.
    SetOffset(0);
    WriteMeter();
    for (const MIDIEvent& event : events)
        if (event.kind == EventKind::Meta && IsForSetUp(event)) WriteEvent(event);

    // XFInfo::Read knows such a file by the first seven of these bytes.
    WriteData({0x43, 0x7B, 0x00, 'X', 'F', '0', '2', 0x00, 0x11});
    WriteHeaders();
    WriteGuides();
    // A first bar of another length than its time signature asks for counts as an upbeat.
    const bool hasUpbeat = GetMusic().GetNumBars() > 0 && GetMusic().GetBarLength(1) != length;
    WriteData({0x43, 0x73, 0x0A, 0x00, 0x07, static_cast<uint8_t>(hasUpbeat ? 0xFE : 0xFF)});
    WriteData({0x43, 0x7B, 0x10, 0x20, 0x00, 0x00, 0x40, 0x3B, 0x37, 0x32, 0x2D, 0x28});
    WriteData({0x43, 0x01, 0x53, 0x43, 0x30, 0x31, 0x00, 0x00});
    const String identifier = score_.GetPelluxOptions().GetScoreGuid();
    if (identifier.IsNotEmpty()) {
        std::vector<uint8_t> bytes{0x43, 0x7B, 0x22, 0x01};
        for (const WChar unit : identifier)
            bytes.push_back(static_cast<uint8_t>(unit));
        WriteData(std::move(bytes));
    }
    // High byte first: a range of 300 gives 0x01 and 0x2C.
    if (range_ != kAll)
        WriteData({0x43, 0x7B, 0x23, 0x00, static_cast<uint8_t>(range_ >> 8),
                   static_cast<uint8_t>(range_)});
    WriteChannelNames();

    WriteSystemExclusive({0x7E, 0x7F, 0x09, 0x01, 0xF7}, 0);                            // GM
    WriteSystemExclusive({0x43, 0x10, 0x4C, 0x00, 0x00, 0x7E, 0x00, 0xF7}, length / 4); // XG
    // Resets put programs and controllers back to their defaults, so settings sent before them
    // would be lost.
    SetOffset(length / 2);
    for (const MIDIEvent& event : events)
        if (event.kind != EventKind::Meta && IsForSetUp(event)) WriteEvent(event);
    // Stays in force for the events that WriteEvents writes next.
    SetOffset(length + GetUpbeatOffset());
}

// --- The music --------------------------------------------------------------------------------

void XFMIDIFileWriter::AddSigns(const PerformanceOrderEntry& span, int32_t barStart,
                                std::vector<MIDIEvent>& events) const {
    const int length = GetMusic().GetBarLength(span.bar);
    for (int stave = 0; stave < GetMusic().GetNumStaves(); ++stave) {
        for (const Item* const item : GetMusic().GetStaveAt(stave).GetBarAt(span.bar)->Items()) {
            // Takes positions from firstNew up to, but not including, end. Where the span runs to
            // the end of the bar, that limit falls away, so a chord right on the closing bar line
            // isn't lost.
            const bool isPlayed = item->Position() >= span.firstNew &&
                                  (item->Position() < span.end || span.end == kBarEnd) &&
                                  item->PlaysOnPass(span.pass);
            if (!isPlayed) continue;
            // Items may lie outside their bar: with a length of 1024, -20 becomes 0 and 1100
            // becomes 1024.
            const int32_t time = barStart + std::clamp<int>(item->Position(), 0, length);
            const auto addChord = [&](const String& name, bool isJapanese = false) {
                std::vector<uint8_t> bytes = ChordSymbolParser(name, isJapanese).GetXFData();
                if (!bytes.empty()) events.push_back(MakeData(std::move(bytes), stave, time));
            };
            if (item->TypeId() == TypeCode::Text) {
                const auto& text = static_cast<const Text&>(*item);
                if (text.IsChordSymbol())
                    addChord(GetSoundingChord(text, GetMusic().GetEngravingRules()),
                             text.GetTextStyle()->GetFontName() == XFChordTables::kJapaneseFont);
            } else if (const auto* frame = As<GuitarFrame>(item)) {
                // A frame gives a chord and then a diagram at the same time. The diagram is added
                // even if the name yields no chord data.
                addChord(frame->GetChordNameText());
                events.push_back(MakeData(MakeDiagram(*frame), stave, time));
            }
        }
    }
}

// One voice is sung along: those of a choir would fall into each other's words.
void XFMIDIFileWriter::WriteLyric(MIDIEvent& event) {
    if (event.staveIndex != sungStave_) return;
    const String text = event.GetText();
    const String word = text.Trimmed();
    // The report gets the words without markup, with a new line where a sentence ends. The file
    // gets them escaped, slashes too, as XFInfo::ReadWords would drop a bare one.
    lyrics_ += text;
    if (String(u".?!;").FindFirst(word.Last()) >= 0) lyrics_ += u'\n';
    event.SetText(MetaType::Lyric, AddXFMarkup(text, false), lyricPage_);
    WriteEvent(event);
}

void XFMIDIFileWriter::WriteEvents(std::vector<MIDIEvent>& events) {
    WriteSetUp(events);
    for (MIDIEvent& event : events) {
        // Comes before set-up events are skipped, so that the opening tempo counts. The value is
        // in microseconds for a crotchet: 500000 gives 120. Each tempo replaces the one before, so
        // the report uses the last.
        if (event.metaType == MetaType::Tempo && event.GetValue() > 0)
            tempo_ = 60e6 / static_cast<double>(event.GetValue());
        if (IsForSetUp(event)) continue;
        event.time = std::max(event.time, 0); // nothing sounds in the bar before the music
        if (event.metaType == MetaType::Lyric)
            WriteLyric(event);
        else
            WriteEvent(event);
    }
}

// --- The notation -----------------------------------------------------------------------------

static std::string MakeTrack(const std::vector<LSFTimeline::Message>& messages) {
    static_assert(kResolution == 256, "positions are the ticks of the file");
    std::string bytes;
    int32_t time = 0;
    for (const LSFTimeline::Message& message : messages) {
        // Stores the ticks since the message before: times 0, 256 and 256 give 0, 256 and 0.
        // Messages have to be in order of time, as a negative difference would turn into a huge
        // unsigned one.
        bytes += MakeMIDILength(static_cast<uint64_t>(message.time - time)) + message.bytes;
        time = message.time;
    }
    return MakeMIDIChunk("MTrk", bytes);
}

// A MIDI file inside the file: a track for what concerns all, and one for every stave.
std::string XFMIDIFileWriter::MakeMoreChunks() const {
    if (!hasNotation_) return {};
    const std::span<const PerformanceOrderEntry> order(GetOrder().Entries().data(),
                                                       static_cast<size_t>(GetEntryCount()));
    // Repeats lead back, so the last entry needn't have the highest bar: the order 1, 2, 3, 2
    // needs notation up to bar 3, and Convert gets 4. There has to be at least one entry.
    const int lastBar = std::ranges::max(order, {}, &PerformanceOrderEntry::bar).bar;
    const LSFScore notation = LSFConverter(GetMusic(), textPage_).Convert(lastBar + 1);
    // The same bar length and upbeat offset as in the last SetOffset of WriteSetUp; with others
    // the notation would not line up with the notes.
    const LSFTimeline timeline(
        notation, GetMusic(), order,
        {GetMusic().GetTimeSignatureInForce(1).GetMeter().GetBarLength(), GetUpbeatOffset()});
    std::string tracks = MakeTrack(timeline.MakeSystemTrack());
    for (const LSFStave& stave : notation.staves)
        if (stave.isExported) tracks += MakeTrack(timeline.MakeStaveTrack(stave));
    // Has to match the tracks made above: one for each exported stave and the system track.
    const auto trackCount = static_cast<size_t>(notation.CountExportedStaves()) + 1;
    return MakeMIDIChunk("XFSM", MakeMIDIHeader(1, trackCount, kResolution) + tracks);
}

// --- The report -------------------------------------------------------------------------------

String XFMIDIFileWriter::GetExportReport() const {
    RepeatStructureReport repeats(GetMusic(), GetOrder());
    repeats.Check();
    if (fileName_.IsEmpty()) return repeats.GetText() + u"Nothing was written\n";
    const auto first = GetOrder().Entries().begin();
    // A bar counts as often as it is played; entries without a bar number above 0 don't.
    const auto bars = std::count_if(first, first + GetEntryCount(),
                                    [](const auto& entry) { return entry.bar > 0; });
    constexpr int kBeats = 4;
    constexpr int kMinute = 60;
    // An estimate with four beats to a bar, whatever the meter, and a single tempo: 32 bars at 120
    // make 7680 / 120 = 64 seconds.
    const int seconds = static_cast<int>(static_cast<double>(bars * kBeats * kMinute) / tempo_);
    return repeats.GetText() + u"Written to " + fileName_ + u"\n" + String(static_cast<int>(bars)) +
           u" bars exported, approx " + String(seconds / kMinute) + u":" +
           String(seconds % kMinute) + u" at " + String(static_cast<int>(tempo_)) + u" bpm \n\n" +
           lyrics_;
}
