/*
 * Keeps the changed parameters of sampler sounds and moves them to and from streams. The sounds
 * stay sorted by number, which lets Place find them by binary search and SetParam insert new ones
 * without sorting again. The number of parameters is stored once for the whole collection, so each
 * sound must be built with that size before it is read.
 */
#include "score/playback/sampler_sounds.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

constexpr uint32_t kMostParams = 4096; // in any file that is not damaged

} // namespace

// The loop runs over the parameters the object already has; no count is written with a single
// sound.
template <typename Stream, typename Self>
void SamplerCustomSound::Fields(Stream& stream, Self& self) {
    stream.UInt32(u"SoundNum", self.SoundNum);
    for (auto& param : self.Params) {
        stream.Bool(u"Changed", param.isChanged);
        stream.Int32(u"Value", param.value);
    }
    stream.SizedSection([] {});
}

void SamplerCustomSound::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void SamplerCustomSound::Read(ScoreInStream& stream) {
    Fields(stream, *this);
}

// Gives the sound with this number or, if there is none, the place where it must be inserted to
// keep the order.
auto SamplerCustomSounds::Place(uint32_t soundNumber) {
    return std::lower_bound(
        sounds_.begin(), sounds_.end(), soundNumber,
        [](const SamplerCustomSound& sound, uint32_t number) { return sound.SoundNum < number; });
}

void SamplerCustomSounds::SetParam(uint32_t soundNumber, size_t param, int32_t value) {
    auto sound = Place(soundNumber);
    // Inserting can move the whole vector, so the iterator it returns replaces the old one.
    if (sound == sounds_.end() || sound->SoundNum != soundNumber)
        sound = sounds_.insert(sound, SamplerCustomSound(paramCount_, soundNumber));
    if (param < sound->Params.size()) sound->Params[param] = {true, value};
}

std::vector<std::pair<size_t, int32_t>>
SamplerCustomSounds::GetChangedParams(uint32_t soundNumber) const {
    std::vector<std::pair<size_t, int32_t>> changed;
    for (const SamplerCustomSound& sound : sounds_) {
        if (sound.SoundNum != soundNumber) continue;
        for (size_t i = 0; i < sound.Params.size(); ++i)
            if (sound.Params[i].isChanged) changed.emplace_back(i, sound.Params[i].value);
        break;
    }
    return changed;
}

void SamplerCustomSounds::UseLibrary(const String& name) {
    // While no library is noted, the sounds are kept and pass to the one now named.
    if (collectionName_.IsNotEmpty() && collectionName_ != name) sounds_.clear();
    collectionName_ = name;
}

void SamplerCustomSounds::Serialize(ScoreOutStream& stream) const {
    stream.UInt32(u"NumParams", paramCount_);
    stream.Text(u"CollectionName", collectionName_);
    stream.UInt32(u"NumSounds", sounds_.size());
    for (const SamplerCustomSound& sound : sounds_)
        stream.Record(u"SamplerCustomSound", sound);
    stream.SizedSection([] {});
}

void SamplerCustomSounds::Read(ScoreInStream& stream) {
    stream.UInt32(u"NumParams", paramCount_);
    stream.Text(u"CollectionName", collectionName_);
    uint32_t count = 0;
    stream.UInt32(u"NumSounds", count);
    // Checked before the loop, because every sound allocates this many parameters.
    if (paramCount_ > kMostParams) stream.ThrowCorrupted();
    sounds_.clear();
    // A tree has only the first: it holds them all under one name.
    for (uint32_t i = 0; i < count && !stream.IsReadingStopped(); ++i) {
        sounds_.emplace_back(paramCount_);
        stream.Record(u"SamplerCustomSound", sounds_.back());
        if (stream.IsTreeNodeMode()) break;
    }
    stream.SizedSection([] {});
    // Only after reading, since the stream holds the smaller number. With 8 parameters, 8 are read
    // for each sound, and then four unchanged ones are added to reach 12.
    if (paramCount_ >= kFewestParams) return;
    paramCount_ = kFewestParams;
    for (SamplerCustomSound& sound : sounds_)
        sound.Params.resize(kFewestParams);
}
