#pragma once

#include "document/guide_staves.h"
#include "exchange/midi/midi_file_writer.h"

class Score;

// As the first page shows it, else as the score knows it.
String FindSongTitle(const Music& music);

// Writes a score as an XF MIDI file, for keyboards that show words and chords while they play: all
// in one track, after a bar that only sets up the instruments. A chunk of its own can tell how the
// song is notated.
class XFMIDIFileWriter : public MIDIFileWriter {
public:
    struct Options {
        bool isWhole = true; // else as much as the score says
        bool hasNotation = false;
        PlaybackPreferences playback{};
    };
    XFMIDIFileWriter(Score& score, const Options& options);

    // There is no file when the score says that nothing is to be written.
    void WriteXFFile(const DiskFile& file);
    bool HasWritten() const { return fileName_.IsNotEmpty(); }
    // What was written, and what is doubtful about its repeats.
    String GetExportReport() const;

protected:
    void WriteStart() override {}
    void AddSigns(const PerformanceOrderEntry& span, int32_t barStart,
                  std::vector<MIDIEvent>& events) const override;
    void WriteEvents(std::vector<MIDIEvent>& events) override;
    std::string MakeMoreChunks() const override;

private:
    static constexpr int kAll = -1;
    static constexpr int kNothing = -2;

    int FindRange() const;
    void WriteSetUp(const std::vector<MIDIEvent>& events);
    void WriteHeaders();
    void WriteGuides();
    void WriteChannelNames();
    void WriteLyric(MIDIEvent& event);
    void WriteText(MetaType type, const String& text, int codePage);
    void WriteData(std::vector<uint8_t> bytes);
    void WriteSystemExclusive(std::vector<uint8_t> bytes, int32_t time);

    Score& score_;
    GuideStaves guides_;
    int sungStave_;
    int textPage_; // code pages
    int lyricPage_;
    int range_ = kAll; // how many entries of the order
    bool hasNotation_;
    double tempo_ = 100; // the last one
    String lyrics_;
    String fileName_; // empty while nothing is written
};
