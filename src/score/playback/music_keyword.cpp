#include "score/playback/music_keyword.h"

#include "score/housestyle/swing_stream.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr const WChar* kKindNames[] = {
    u"VolumeKeyword",          u"DeltaVolumeKeyword",   u"LengthScaleKeyword",
    u"TempoKeyword",           u"DeltaTempoKeyword",    u"PatchKeyword",
    u"MetronomeKeyword",       u"PressureKeyword",      u"RubatoKeyword",
    u"SwingKeyword",           u"RitardKeyword",        u"NamedPatchKeyword",
    u"RepeatBehaviourKeyword", u"ControlChangeKeyword", u"None"};

} // namespace

String KeywordKindName(MusicKeyword::Category category) {
    const size_t index = static_cast<size_t>(category);
    return index < std::size(kKindNames) ? String(kKindNames[index]) : String();
}

MusicKeyword::Category KeywordKindFromName(const String& name) {
    const auto found = std::find_if(std::begin(kKindNames), std::end(kKindNames),
                                    [&](const WChar* kind) { return name == kind; });
    return static_cast<MusicKeyword::Category>(found - std::begin(kKindNames));
}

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
        return stream.Text(u"Instrument", self.instrument);
    case Category::RepeatBehaviour:
    case Category::ControlChange: // both in the later values
    case Category::None:
    case Category::Unknown:
        return;
    }
}

template <typename Stream, typename Self>
void MusicKeyword::LaterValues(Stream& stream, Self& self) {
    stream.SizedSection([&] {
        if (self.category == Category::RepeatBehaviour)
            stream.UInt8(u"RepeatBehaviourIndex", self.repeatBehaviour);
        if (self.category == Category::ControlChange && stream.IsFrom(27, 22)) {
            stream.UInt8(u"Controller", self.controller);
            stream.UInt8(u"ControlValue", self.controlValue);
        }
    });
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
        if (keyword) {
            keyword->Read(stream);
            keywords.push_back(std::move(keyword));
        } else if (!stream.IsTreeNodeMode()) {
            stream.ThrowCorrupted(); // where the next one starts cannot be known
        }
        stream.EndObject();
    });
}
