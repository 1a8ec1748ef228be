/*
 * Saves the words of the playback dictionary and reads them back. Writing and reading run through
 * the same two templates, Values and LaterValues, so the order of the fields is laid down once for
 * both directions. The category goes first, as a name, because it decides which fields follow.
 * Read therefore sets the category before it asks for values, and ReadKeywords picks the class by
 * type code before it lets the new object read itself.
 */
#include "score/playback/music_keyword.h"

#include "score/housestyle/swing_stream.h"
#include "score/instruments/default_instrument_list.h"

#include <algorithm>
#include <iterator>

namespace {

// The place of a name is the number of its category, so this table must keep the order of the
// enum, from Volume at 0 to None at 14. Unknown, 15, has no name and equals the size of the table.
constexpr const WChar* kKindNames[] = {
    u"VolumeKeyword",          u"DeltaVolumeKeyword",   u"LengthScaleKeyword",
    u"TempoKeyword",           u"DeltaTempoKeyword",    u"PatchKeyword",
    u"MetronomeKeyword",       u"PressureKeyword",      u"RubatoKeyword",
    u"SwingKeyword",           u"RitardKeyword",        u"NamedPatchKeyword",
    u"RepeatBehaviourKeyword", u"ControlChangeKeyword", u"None"};

} // namespace

String KeywordKindName(MusicKeyword::Category category) {
    const size_t index = static_cast<size_t>(category);
    // Unknown gives an empty text. A negative number becomes a huge one as size_t and fails the
    // same test.
    return index < std::size(kKindNames) ? String(kKindNames[index]) : String();
}

MusicKeyword::Category KeywordKindFromName(const String& name) {
    const auto found = std::find_if(std::begin(kKindNames), std::end(kKindNames),
                                    [&](const WChar* kind) { return name == kind; });
    // With no match the distance is 15, which is Unknown. This holds only while Unknown comes
    // right after the last named category.
    return static_cast<MusicKeyword::Category>(found - std::begin(kKindNames));
}

// Earlier versions knew some sounds by other names.
static String FindSoundName(const String& name, const ScoreInStream& stream) {
    if (stream.IsFrom(27, 15)) return name;
    if (stream.IsFrom(27, 8)) return name == u"Solo [treble staff]" ? String(u"Solo") : name;
    // Before 27.8 the exact name is tried first and the clean name second. A name that neither
    // finds stays as it is.
    const DefaultInstrumentList& instruments = GetDefaultInstruments();
    const DefaultInstrument* const same = instruments.FindByName(name);
    const DefaultInstrument* const found = same ? same : instruments.FindByCleanName(name);
    return found ? found->GetName() : name;
}

// Once it stood before the later values.
static bool HasEarlyRepeatBehaviour(const ScoreStreamBase& stream) {
    // From 8.20 up to, but not including, 8.32. LaterValues takes over at 8.32, so the index is
    // never handled twice.
    return stream.IsFrom(8, 20) && !stream.IsFrom(8, 32);
}

// Self is const when writing and mutable when reading. Only the fields of the current category are
// touched; when reading, the others keep what the object held before.
template <typename Stream, typename Self>
void MusicKeyword::Values(Stream& stream, Self& self) {
    switch (self.category) {
    case Category::Volume:
        return stream.UInt8(u"Volume", self.volume);
    case Category::VolumeChange:
        stream.Int8(u"DeltaVolume", self.volumeChange);
        return stream.Bool(u"Instantaneous", self.isInstantaneous);
    case Category::LengthScale:
        return stream.UInt8(u"LengthScale", self.lengthScale);
    case Category::Tempo:
        return stream.Float(u"CrotchetsPerMinute", self.crotchetsPerMinute);
    case Category::TempoChange:
        return stream.UInt8(u"DeltaTempo", self.tempoChange);
    case Category::Patch:
        stream.Int16(u"Bank", self.bank);
        return stream.UInt8(u"Program", self.program);
    case Category::Metronome:
        return stream.Int16(u"BeatLength", self.beatLength);
    case Category::Pressure:
        return stream.UInt8(u"Pressure", self.pressure);
    case Category::Rubato:
        return stream.Int16(u"RubatoLength", self.rubatoLength);
    case Category::Swing:
        return SwingId(stream, u"SwingPatternId", u"SwingPatternType", self.swing);
    case Category::Ritard:
        stream.UInt8(u"TempoPercent", self.tempoPercent);
        return stream.UInt8(u"Duration", self.duration);
    case Category::NamedPatch:
        if (stream.IsFrom(5, 7)) stream.Text(u"Instrument", self.instrument);
        return;
    case Category::RepeatBehaviour:
        if (HasEarlyRepeatBehaviour(stream))
            stream.UInt8(u"RepeatBehaviourIndex", self.repeatBehaviour);
        return;
    case Category::ControlChange: // in the later values
    case Category::None:
    case Category::Unknown:
        return;
    }
}

template <typename Stream, typename Self>
void MusicKeyword::LaterValues(Stream& stream, Self& self) {
    const auto values = [&] {
        if (self.category == Category::RepeatBehaviour && stream.IsFrom(8, 32))
            stream.UInt8(u"RepeatBehaviourIndex", self.repeatBehaviour);
        // Also in scores for older versions, which don't know them: they come back.
        if (self.category == Category::ControlChange) {
            stream.UInt8(u"Controller", self.controller);
            stream.UInt8(u"ControlValue", self.controlValue);
        }
    };
    // Chosen at compile time: a stream type with a LaterSection that takes this lambda uses it,
    // any other uses a sized section.
    if constexpr (requires { stream.LaterSection(values); })
        stream.LaterSection(values);
    else
        stream.SizedSection(values);
}

void MusicKeyword::Serialize(ScoreOutStream& stream) const {
    Keyword::Serialize(stream);
    stream.Text(u"Category", KeywordKindName(category));
    Values(stream, *this);
    LaterValues(stream, *this);
}

void MusicKeyword::Read(ScoreInStream& stream) {
    Keyword::Read(stream);
    String kind;
    stream.Text(u"Category", kind);
    category = KeywordKindFromName(kind);
    Values(stream, *this);
    // Must come after Values, which reads the instrument, and needs the stream for the version
    // that wrote the name.
    instrument = FindSoundName(instrument, stream);
    LaterValues(stream, *this);
}

void WriteKeywords(ScoreOutStream& stream, const WChar* key, const KeywordList& keywords) {
    stream.Records(key, keywords);
}

void ReadKeywords(ScoreInStream& stream, const WChar* key, KeywordList& keywords) {
    keywords.clear();
    stream.List(key, [&](int32_t) {
        std::unique_ptr<Keyword> keyword;
        switch (stream.ReadObjectType()) {
        case TypeCode::MIDIKeyword:
            keyword = std::make_unique<MIDIKeyword>();
            break;
        case TypeCode::MusicKeyword:
            keyword = std::make_unique<MusicKeyword>();
            break;
        }
        // An unknown type leaves the pointer empty. In tree mode the entry is passed over and
        // EndObject still closes it, so the list goes on with the next one.
        if (keyword) {
            keyword->Read(stream);
            keywords.push_back(std::move(keyword));
        } else if (!stream.IsTreeNodeMode()) {
            stream.ThrowCorrupted(); // where the next one starts cannot be known
        }
        stream.EndObject();
    });
}
