#pragma once

#include "core/text/text.h"
#include "document/import/xf_channels.h"
#include "exchange/midi/midi_in_file.h"

class Music;
class PelluxOptions;

// What XF MIDI files say about their song: its authors and language, and which channels are sung
// and played by which hand.
class XFInfo {
public:
    explicit XFInfo(const MIDIInFile& file);

    bool IsPresent() const { return isPresent_; }
    const XFChannels& GetChannels() const { return channels_; }
    int GetMelodyChannel() const; // XFChannels::kNone when it is not told
    // Words in the notation of such files, as they are to be read.
    String ReadWords(const MIDIFileEvent& event) const;

    static bool IsHeader(const MIDIFileEvent& event); // a text that is not for people
    // Such files begin with a bar that only sets up the instruments: its length, in ticks.
    static int64_t FindSetUpLength(const MIDIInFile& file);
    // So that the song can be written again.
    void KeepLanguage(PelluxOptions& options) const;
    // Whether there was a title.
    bool AddTitles(Music& music) const;

private:
    void Read(const MIDIFileEvent& event);
    void ReadLyricTrack(const MIDIFileEvent& event);
    void ReadHands(const MIDIFileEvent& event);
    int GetCodePage() const;

    bool isPresent_ = false;
    bool hasJapaneseText_ = false;
    bool hasJapaneseLyrics_ = false;
    XFChannels channels_;
    String title_;
    String composer_;
    String lyricist_;
};

// Without readings in brackets and marks for where lines and pages end. Slashes are marks, too,
// unless they are kept.
String RemoveXFMarkup(const String& text, bool keepsSlashes);
// Text that is read as it stands.
String AddXFMarkup(const String& text, bool keepsSlashes);
