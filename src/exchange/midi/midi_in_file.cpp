/*
 * Reads a whole MIDI file into memory and turns it into chunks of timed events, keeping what it
 * can of a damaged one. The constructor runs its steps in a fixed order: the header gives the
 * ticks of a crotchet and the place where chunks begin, the chunks are located, each is read into
 * events, and at last overlong silences are closed, which needs the events of all chunks. Events
 * hold views of the file's bytes, not copies. Damage that can be passed over clears isWellFormed_;
 * a bad header, or a file without any known chunk, throws a MIDIFileException.
 */
#include "exchange/midi/midi_in_file.h"

#include "core/files/disk_file.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/code_page.h"
#include "texts/midi_files.h"

#include <algorithm>
#include <cctype>
#include <optional>

namespace {

constexpr size_t kChunkHeader = 8;
constexpr size_t kRIFFHeader = 20; // in front of the MIDI file, in some files

// Reads on from a place, and never beyond the end.
class ByteReader {
public:
    // The position must not lie beyond the end, or GetRest would wrap round to a huge number.
    ByteReader(std::string_view bytes, size_t position) : bytes_(bytes), position_(position) {}

    size_t GetPosition() const { return position_; }
    size_t GetRest() const { return bytes_.size() - position_; }
    bool HasFailed() const { return hasFailed_; }

    // Beyond the end this gives zero and sets hasFailed_, which stays set. So callers can read
    // several values in a row and ask HasFailed once after them.
    uint8_t Byte() {
        if (position_ >= bytes_.size()) return hasFailed_ = true, 0;
        return static_cast<uint8_t>(bytes_[position_++]);
    }
    // The highest byte comes first: 00 00 01 e0 gives 480.
    uint32_t Number(int byteCount) {
        uint32_t value = 0;
        for (int i = 0; i < byteCount; ++i)
            value = value << 8 | Byte();
        return value;
    }
    // Seven bits a byte; the last byte has no top bit.
    uint32_t VariableLength() {
        // The limit keeps damaged bytes with all their top bits set from running on. 0x81 0x48
        // gives 1 * 128 + 72 = 200.
        constexpr int kMostBytes = 4;
        uint32_t value = 0;
        for (int i = 0; i < kMostBytes; ++i) {
            const uint8_t byte = Byte();
            value = value << 7 | (byte & 0x7f);
            if (!(byte & 0x80)) break;
        }
        return value;
    }
    // The count is compared with the rest before position_ moves, so a damaged length gives an
    // empty view and skips nothing.
    std::string_view Data(size_t count) {
        if (count > GetRest()) return hasFailed_ = true, std::string_view();
        position_ += count;
        return bytes_.substr(position_ - count, count);
    }

private:
    std::string_view bytes_;
    size_t position_;
    bool hasFailed_ = false;
};

struct ChunkName {
    std::string_view name;
    MIDIChunk::Type type;
};
constexpr ChunkName kChunkNames[] = {{"MTrk", MIDIChunk::Type::Track},
                                     {"XFIH", MIDIChunk::Type::XFInformation},
                                     {"XFKM", MIDIChunk::Type::XFKaraoke}};

const ChunkName* FindChunkName(std::string_view bytes) {
    const auto* const found = std::ranges::find_if(
        kChunkNames, [&](const ChunkName& each) { return bytes.starts_with(each.name); });
    return found == std::end(kChunkNames) ? nullptr : found;
}

int CountDataBytes(uint8_t status) {
    // Bits 4 to 6 of the status are the index: 0xc0 gives 4, thus one data byte. Everything from
    // 0xf0 up shares the last entry and takes none.
    constexpr int kCounts[] = {2, 2, 2, 2, 1, 1, 2, 0}; // from 0x80 up
    return kCounts[status >> 4 & 7];
}

} // namespace

String MIDIFileEvent::GetText(int codePage) const {
    const std::string_view text = data.substr(0, data.find('\0')); // a zero ends it
    return DecodeText(text.data(), static_cast<int>(text.size()), codePage);
}

// Compared as unsigned bytes: where char is signed, 0xf0 in the data would be negative and equal
// nothing.
bool MIDIFileEvent::StartsWith(std::initializer_list<uint8_t> bytes) const {
    return data.size() >= bytes.size() &&
           std::equal(bytes.begin(), bytes.end(), data.begin(),
                      [](uint8_t a, char b) { return a == static_cast<uint8_t>(b); });
}

// Gives the file from its MThd on, or nothing. The view reaches to the end of the file, which lets
// ReadHeader work out where it starts.
static std::string_view FindHeader(std::string_view file) {
    if (file.starts_with("RIFF")) file.remove_prefix(std::min(file.size(), kRIFFHeader));
    return file.starts_with("MThd") ? file : std::string_view();
}

// Looks only at the start of the file, though all of it is read. The constructor can still throw
// for a file that passes here.
bool MIDIInFile::IsMIDIFile(const DiskFile& file) {
    TextBuffer bytes;
    return ReadFileBytes(file.GetPath(), bytes) &&
           !FindHeader({bytes.Chars(), bytes.Length()}).empty();
}

MIDIInFile::MIDIInFile(const DiskFile& file)
    : bytes_(std::make_unique<TextBuffer>()), name_(file.GetNameWithoutExtension()) {
    if (!ReadFileBytes(file.GetPath(), *bytes_))
        throw MIDIFileException(String(ResId(Texts::CannotReadMIDIFile)) + u" " + file.GetPath());
    // From here on the buffer must not change: file_ and the data of all events are views of it.
    file_ = {bytes_->Chars(), bytes_->Length()};
    const size_t start = ReadHeader();
    for (const ChunkPlace& place : FindChunks(start))
        chunks_.push_back({place.type, ReadEvents(place)});
    // After this there is at least one chunk, so GetChunks()[0] exists. It may still hold no
    // events.
    if (chunks_.empty()) throw MIDIFileException(ResId(Texts::DamagedMIDIChunks));
    CloseGaps();
}

size_t MIDIInFile::ReadHeader() {
    const std::string_view header = FindHeader(file_);
    if (header.empty()) throw MIDIFileException(ResId(Texts::IsNoMIDIFile));
    // 20 behind a RIFF header, otherwise 0.
    const size_t start = file_.size() - header.size();
    ByteReader reader(file_, start + 4);
    const uint32_t length = reader.Number(4);
    format_ = static_cast<int>(reader.Number(2));
    const uint32_t tracks = reader.Number(2);
    const uint32_t division = reader.Number(2);
    constexpr uint32_t kHeaderLength = 6;
    // Asked before the other checks, as numbers beyond the end read as zero and would be reported
    // as a wrong length or as missing tracks.
    if (reader.HasFailed()) throw MIDIFileException(ResId(Texts::MIDIFileEndsEarly));
    if (length != kHeaderLength) throw MIDIFileException(ResId(Texts::DamagedMIDIChunks));
    // The count is used for nothing else; FindChunks goes by what is really there.
    if (tracks == 0) throw MIDIFileException(ResId(Texts::NoMIDITracks));
    if (format_ > 1) throw MIDIFileException(ResId(Texts::MIDIFormatNotSupported));

    constexpr uint32_t kTimeCode = 0x8000; // frames a second, and ticks a frame
    if (division & kTimeCode) {
        isInRealTime_ = true;
        // The high byte is the negative number of frames. In 0xe728 it is 231, so 25 frames of 40
        // ticks make 1000 ticks a second, and 1000 * 60 / 120 = 500 to a crotchet.
        const int frames = 256 - static_cast<int>(division >> 8);
        ticksPerQuarter_ = frames * static_cast<int>(division & 0xff) * 60 / kUsualTempo;
    } else {
        ticksPerQuarter_ = division;
    }
    // ToPosition divides by this number.
    if (ticksPerQuarter_ == 0) throw MIDIFileException(ResId(Texts::InvalidMIDITiming));
    return reader.GetPosition();
}

// Files may hold chunks for other programs.
static bool IsChunk(std::string_view file, size_t at) {
    constexpr size_t kNameLength = 4;
    // The first test keeps the subtraction in the second from wrapping round.
    if (at > file.size() || file.size() - at < kChunkHeader) return false;
    const auto isLetter = [](char each) { return std::isalnum(static_cast<uint8_t>(each)) != 0; };
    return std::ranges::all_of(file.substr(at, kNameLength), isLetter) &&
           ByteReader(file, at + kNameLength).Number(4) <= file.size() - at - kChunkHeader;
}

// Lengths are followed as long as they lead to another chunk, or to the end. Behind a damaged one
// the next chunk is searched for by its name.
std::vector<MIDIInFile::ChunkPlace> MIDIInFile::FindChunks(size_t from) {
    const auto findNext = [&](size_t at) {
        while (at < file_.size() && !FindChunkName(file_.substr(at)))
            ++at;
        return at;
    };
    std::vector<ChunkPlace> places;
    // Each turn moves on by at least one byte, so the loop ends whatever the lengths say.
    for (size_t at = from; at + kChunkHeader <= file_.size();) {
        const ChunkName* const name = FindChunkName(file_.substr(at));
        const size_t start = at + kChunkHeader;
        size_t end = start + ByteReader(file_, at + 4).Number(4);
        // Unknown chunks with a plausible name and length are stepped over and do not count as
        // damage. A known one whose length leads nowhere is kept, up to the next known name or the
        // end of the file.
        const bool leadsOn =
            (name || IsChunk(file_, at)) &&
            (end == file_.size() ||
             (end < file_.size() && (FindChunkName(file_.substr(end)) || IsChunk(file_, end))));
        if (!leadsOn) {
            isWellFormed_ = false;
            // Behind a known name the search starts after the chunk's header, or it would find the
            // same chunk again.
            end = findNext(name ? start : at + 1);
        }
        if (name) places.push_back({name->type, start, end});
        at = end;
    }
    return places;
}

std::vector<MIDIFileEvent> MIDIInFile::ReadEvents(const ChunkPlace& place) {
    std::vector<MIDIFileEvent> events;
    // The view is cut at the end of the chunk, so that a damaged length cannot reach into the next
    // one, while positions still count from the start of the file.
    ByteReader reader(file_.substr(0, place.end), place.start);
    int64_t ticks = 0;
    // Data bytes that come before any status are taken for notes.
    uint8_t running = kNoteOn;
    while (reader.GetRest() > 0) {
        ticks += reader.VariableLength();
        MIDIFileEvent event;
        event.ticks = ticks;
        const uint8_t first = reader.Byte();
        if (first == 0xff) {
            event.kind = MIDIFileEvent::Kind::Meta;
            event.meta = reader.Byte();
        } else if (first == 0xf0 || first == 0xf7) {
            event.kind =
                first == 0xf0 ? MIDIFileEvent::Kind::SystemExclusive : MIDIFileEvent::Kind::Escape;
        }
        if (event.kind != MIDIFileEvent::Kind::Channel) {
            event.data = reader.Data(reader.VariableLength());
        } else {
            const bool hasStatus = first & 0x80;
            const uint8_t status = hasStatus ? first : running;
            // Higher statuses leave the running one alone, so channel messages after them can
            // still go without their own.
            if (status < 0xf0) running = status;
            const int count = CountDataBytes(status);
            uint32_t data[2] = {};
            // Without a status, the byte already read is the first data byte: after 0x90, the
            // bytes 0x3c 0x40 give the message 0x403c90.
            for (int i = 0; i < count; ++i)
                data[i] = (i == 0 && !hasStatus ? first : reader.Byte()) & 0x7f;
            event.message = status | data[0] << 8 | data[1] << 16;
        }
        // An event that is cut off is dropped; those before it stay.
        if (reader.HasFailed()) break;
        events.push_back(event);
        if (event.IsMeta(MIDIFileEvent::EndOfTrack)) return events;
    }
    // Reached only when no end of track was found.
    isWellFormed_ = false;
    return events;
}

// A damaged time can put the rest of a track behind thousands of empty bars. No music is silent for
// hours: such a gap is left out, but for what is over whole bars of four crotchets, as the beats
// behind it mostly are right.
void MIDIInFile::CloseGaps() {
    constexpr int64_t kLongestSilence = 2 * 60 * 120; // crotchets: two hours, at 120 a minute
    // The zero lets silence before the first note count as a gap, and gives max a value in a file
    // without notes.
    std::vector<int64_t> times{0};
    for (const MIDIChunk& chunk : chunks_)
        for (const MIDIFileEvent& event : chunk.events)
            if (event.kind == MIDIFileEvent::Kind::Channel) times.push_back(event.ticks);
    const int64_t lastPlayed = std::ranges::max(times);
    for (const MIDIChunk& chunk : chunks_) // signs behind it have bars, too
        for (const MIDIFileEvent& event : chunk.events)
            if (event.ticks > lastPlayed && !event.IsMeta(MIDIFileEvent::EndOfTrack))
                times.push_back(event.ticks);
    const int64_t longest = kLongestSilence * ticksPerQuarter_;
    // No gap can be longer than the last time itself.
    if (std::ranges::max(times) <= longest) return;

    struct Gap {
        int64_t end;
        int64_t shift; // of what follows, with the gaps before
    };
    std::vector<Gap> gaps;
    std::ranges::sort(times);
    int64_t shift = 0;
    for (size_t i = 1; i < times.size(); ++i) {
        const int64_t silence = times[i] - times[i - 1];
        if (silence <= longest) continue;
        // With 480 ticks to a crotchet the limit is 6912000. Silence of 7000000 ticks from the
        // start loses 3645 bars of 1920, or 6998400, and the note behind it comes to tick 1600.
        shift += silence - silence % (4 * ticksPerQuarter_);
        gaps.push_back({times[i], shift});
    }
    if (gaps.empty()) return;
    isWellFormed_ = false;
    for (MIDIChunk& chunk : chunks_)
        for (MIDIFileEvent& event : chunk.events) {
            // Finds the first gap that ends after the event. The one before it holds the sum of
            // all shifts so far, so a single subtraction is enough. An event right at the end of a
            // gap moves with the music behind it.
            const auto next = std::ranges::upper_bound(gaps, event.ticks, {}, &Gap::end);
            if (next != gaps.begin()) event.ticks -= std::prev(next)->shift;
            // What else stands in a gap moves to its end.
            if (next != gaps.end()) event.ticks = std::min(event.ticks, next->end - next->shift);
        }
}

bool MIDIInFile::HasXFChunk() const {
    return std::ranges::any_of(
        chunks_, [](const MIDIChunk& chunk) { return chunk.type != MIDIChunk::Type::Track; });
}

size_t MIDIInFile::GetEventCount() const {
    size_t count = 0;
    for (const MIDIChunk& chunk : chunks_)
        count += chunk.events.size();
    return count;
}

// Half the divisor is added to round to the nearest tick.
int64_t MIDIInFile::ToTicks(int64_t position) const {
    return (position * ticksPerQuarter_ + 128) / 256;
}

void MIDIInFile::CutStart(int64_t ticks) {
    for (MIDIChunk& chunk : chunks_)
        for (MIDIFileEvent& event : chunk.events) {
            // Must be set before the ticks change. An event right at the cut belongs to the music.
            event.isOfSetUp = event.ticks < ticks;
            event.ticks = std::max(event.ticks - ticks, int64_t{0});
        }
}

// With 480 ticks to a crotchet, 120 ticks give (30720 + 240) / 480, which is 64, a semiquaver.
int64_t MIDIInFile::ToPosition(int64_t ticks) const {
    return (ticks * 256 + ticksPerQuarter_ / 2) / ticksPerQuarter_;
}
