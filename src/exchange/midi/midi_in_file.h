#pragma once

#include "core/logging/exceptions.h"
#include "core/text/text.h"
#include "core/text/text_buffer.h"
#include "sounds/midi_message.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

class DiskFile;

class MIDIFileException : public Exception {
public:
    using Exception::Exception;
};

// An event of a MIDI file. Its data lie in the file that it was read from.
struct MIDIFileEvent {
    enum class Kind : uint8_t { Channel, SystemExclusive, Escape, Meta };
    // Numbers of meta events.
    enum Meta : uint8_t {
        Text = 1,
        Copyright = 2,
        TrackName = 3,
        Lyric = 5,
        Marker = 6,
        Port = 0x21,
        EndOfTrack = 0x2f,
        Tempo = 0x51,
        SMPTEOffset = 0x54,
        TimeSignature = 0x58,
        KeySignature = 0x59,
        SequencerSpecific = 0x7f,
    };

    int64_t ticks = 0; // from the start of the track
    Kind kind = Kind::Channel;
    uint8_t meta = 0;
    ShortMessage message = 0; // of a channel
    std::string_view data;    // of the others
    bool isOfSetUp = false;   // it stood in a bar before the music, which was cut

    bool IsMeta(uint8_t type) const { return kind == Kind::Meta && meta == type; }
    uint8_t GetByte(size_t index) const { return static_cast<uint8_t>(data[index]); }
    // Code pages are those of core/text/code_page.h.
    static constexpr int kUtf8OrWestern = -1;
    String GetText(int codePage = kUtf8OrWestern) const;
    bool StartsWith(std::initializer_list<uint8_t> bytes) const;
};

struct MIDIChunk {
    enum class Type { Track, XFInformation, XFKaraoke };
    Type type;
    std::vector<MIDIFileEvent> events; // by time
};

// A standard MIDI file, read whole. What is damaged is left out, as far as the rest makes sense.
class MIDIInFile {
public:
    static bool IsMIDIFile(const DiskFile& file);
    // Throws a MIDIFileException when the file is none, or nothing can be made of it.
    explicit MIDIInFile(const DiskFile& file);

    const String& GetName() const { return name_; }     // of the file, without extension
    int GetFormat() const { return format_; }           // 0: all channels in one track
    bool IsInRealTime() const { return isInRealTime_; } // whatever tempi it tells
    const std::vector<MIDIChunk>& GetChunks() const { return chunks_; }
    bool IsWellFormed() const { return isWellFormed_; }
    bool HasXFChunk() const;
    size_t GetEventCount() const;

    static constexpr int kUsualTempo = 120; // crotchets a minute, unless a file tells another
    // Ticks as positions of a score, 256 to a crotchet.
    int64_t ToPosition(int64_t ticks) const;
    int64_t ToTicks(int64_t position) const;
    // The rest moves to the start; what was before it happens there, too.
    void CutStart(int64_t ticks);

private:
    struct ChunkPlace {
        MIDIChunk::Type type;
        size_t start; // of its data
        size_t end;
    };

    size_t ReadHeader();
    std::vector<ChunkPlace> FindChunks(size_t from);
    std::vector<MIDIFileEvent> ReadEvents(const ChunkPlace& place);
    void CloseGaps();

    std::unique_ptr<TextBuffer> bytes_; // events point into it
    std::string_view file_;
    String name_;
    int format_ = 0;
    int64_t ticksPerQuarter_ = 0;
    bool isInRealTime_ = false;
    bool isWellFormed_ = true;
    std::vector<MIDIChunk> chunks_;
};
