/*
 * Tests the sample player from the dealing out of its slots up to the sound that is heard. Slot
 * tables and allocations are tried on their own with small lists of programs; the fixture adds a
 * loaded manager and makes the sampler the only audible output. Tests that look up slots or send
 * notes for staves prepare the score first. Sound is judged by its samples, live or from a WAV
 * file, and as it takes time to load and to fade, these tests wait or try again.
 */
#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/system/dynamic_library.h"
#include "core/text/os_text.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "midi/export/audio_export.h"
#include "midi/fake_devices.h"
#include "midi/sampler/sampler_manager.h"
#include "midi/sampler/sampler_sound_allocation.h"
#include "midi/system/system_equipment.h"
#include "platform/synth/heard_synthesiser.h"
#include "playback/order/performance_order.h"
#include "playback/states/traced_bars.h"
#include "sampler/slot_values.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"
#include "support/read_file.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <set>
#include <thread>

namespace {

constexpr MIDIPatch Sound(int program) {
    return {.program = static_cast<uint8_t>(program)};
}

std::vector<MIDIPatch> Sounds(const std::vector<int>& programs) {
    std::vector<MIDIPatch> sounds;
    for (const int program : programs)
        sounds.push_back(Sound(program));
    return sounds;
}

// Remembers which sound it was told to load into which slot.
class Loader : public SlotLoader {
public:
    // Only real loads end up here, so a test can tell a sound that was kept from one that was
    // loaded again.
    bool LoadSlot(int slot, const MIDIPatch& sound) override {
        loaded.push_back({slot, sound.program});
        return true;
    }
    void EraseSlot(int slot) override { erased.push_back(slot); }

    std::vector<std::pair<int, int>> loaded;
    std::vector<int> erased;
};

// The path is relative, so the tests have to run from the folder that holds data.
std::unique_ptr<MIDIDeviceType> ReadPlayerSounds() {
    const std::string bytes = ReadFile("data/Sounds/Sampler.set");
    return std::make_unique<MIDIDeviceType>(*ReadTreeNodeFromBytes(bytes.data(), bytes.size()));
}

// Takes 16-bit samples after a plain 44-byte WAV header. A file of 49 bytes gives two samples, as
// the odd byte is dropped, and one shorter than the header gives none.
std::vector<int16_t> ReadSamples(const DiskFile& file) {
    constexpr size_t kHeader = 44;
    const std::string bytes = ReadFile(OsText(TextRef(file.GetPath())).Chars());
    std::vector<int16_t> samples(bytes.size() < kHeader ? 0 : (bytes.size() - kHeader) / 2);
    if (!samples.empty()) std::memcpy(samples.data(), bytes.data() + kHeader, 2 * samples.size());
    return samples;
}

// A machine with a synthesiser port and the sample player, which alone is heard.
class SamplerTest : public testing::Test {
protected:
    void SetUp() override {
        GetMIDIDeviceTypes().Add(ReadPlayerSounds());
        MIDISys::Set(std::make_unique<FakeDevices>(1, [] { return 0; }));
        manager_.Load(nullptr);
        ASSERT_EQ(manager_.GetStatus(), SamplerManager::Status::Loaded);
        SystemEquipment machine;
        GetEquipment().Refresh(machine);
        // With the synthesiser silenced, FindFirstAudible returns the sampler, which the tests
        // below rely on.
        for (const auto& output : GetEquipment().GetOutputs())
            output->isAudible = output->kind == MIDIEquipment::Kind::Sampler;
    }
    void TearDown() override {
        // Outputs refer to device types, so they are cleared before the types go.
        GetEquipment().Clear();
        GetMIDIDeviceTypes().Clear();
    }

    // The order and the traces are gone when this returns; later calls that look up a slot or send
    // a note rest on what the manager worked out here.
    void Prepare(const Music& music) {
        TracedBars traces(music);
        traces.Update();
        manager_.PrepareSounds(music, PerformanceOrder(music, true), traces, {});
    }

    // Stands before the manager, which takes it in its constructor: members are made in the order
    // of their declaration.
    const PlaybackPreferences preferences_;
    SamplerManager manager_{preferences_};
};

} // namespace

TEST(SamplerSlots, KeepWhatIsWanted) {
    // In the first case 2 and 1 keep slots 1 and 0, and only 3 is loaded, into the free slot 2. In
    // the second, 5 finds both slots taken and is given slot 0, where 3 has just been loaded. The
    // third shows that a sound wanted twice takes two slots, and the last that a table without
    // slots still answers 0 and loads nothing.
    struct {
        std::vector<int> before; // in slots 0 and up
        int slots;
        std::vector<int> wanted;
        std::vector<int> assigned;
        std::vector<std::pair<int, int>> loaded;
    } const cases[] = {
        {{1, 2}, 4, {2, 3, 1}, {1, 2, 0}, {{2, 3}}},
        {{1, 2}, 2, {3, 4, 5}, {0, 1, 0}, {{0, 3}, {1, 4}}}, // no room for the last one
        {{1}, 2, {1, 1}, {0, 1}, {{1, 1}}},
        {{}, 0, {1}, {0}, {}},
    };
    for (const auto& each : cases) {
        Loader loader;
        SamplerSlotTable table(loader, each.slots);
        for (const int program : each.before)
            table.SlotFor(Sound(program));
        // Forgets the loads that filled the slots beforehand, so that only those of AssignSounds
        // are compared.
        loader.loaded.clear();
        EXPECT_EQ(table.AssignSounds(Sounds(each.wanted)), each.assigned);
        EXPECT_EQ(loader.loaded, each.loaded);
    }
}

TEST(SamplerSlots, MakeRoomInTheFirst) {
    Loader loader;
    SamplerSlotTable table(loader, 2);
    EXPECT_EQ(table.SlotFor(Sound(1)), 0);
    EXPECT_EQ(table.SlotFor(Sound(2)), 1);
    EXPECT_EQ(table.SlotFor(Sound(2)), 1);
    EXPECT_EQ(table.SlotFor(Sound(3)), 0);
    EXPECT_EQ(loader.erased, std::vector<int>{0});
    table.SetSlotCount(2);
    EXPECT_FALSE(table.IsSlotFree(1));
    table.SetSlotCount(0);
    // Unlike AssignSounds, which gives 0 for a table without slots, SlotFor says that there is
    // none.
    EXPECT_EQ(table.SlotFor(Sound(3)), SamplerSlotTable::kNoSlot);
}

// Programs 0 to 7 are pianos, 40 to 47 strings.
TEST(SamplerSoundAllocation, LetsTheLeastImportantGiveWay) {
    const std::unique_ptr<MIDIDeviceType> type = ReadPlayerSounds();
    // Merging stays within a family. In the second case stave 0 keeps program 1, while 2 and 3
    // become 0, which makes two sounds. The fourth case ends with three sounds for two slots, so a
    // caller can't take the limit as a promise.
    struct {
        std::vector<int> programs; // of staves 0 and up
        std::vector<int> priorities;
        int slots;
        std::vector<int> sounds;
    } const cases[] = {
        {{1, 2, 41}, {}, 2, {0, 41}},          // the family's first sound stands for both
        {{1, 2, 3}, {1, 0, 0}, 2, {0, 1}},     // the most important one keeps its own
        {{1, 41, 1}, {}, 2, {1, 41}},          // equal ones lose nothing
        {{1, 41, 73}, {}, 2, {1, 41, 73}},     // one of each family stays
        {{1, 2, 3}, {20000, 9999, 0}, 1, {0}}, // however important
    };
    for (const auto& each : cases) {
        std::vector<SoundRequest> requests;
        for (const int program : each.programs)
            requests.push_back({0, static_cast<int32_t>(requests.size()), Sound(program)});
        SamplerSoundAllocation allocation(requests, *type, each.priorities);
        allocation.ReduceToSlots(each.slots);
        std::vector<int> sounds;
        size_t heard = 0;
        for (const auto& entry : allocation.ListSounds()) {
            sounds.push_back(entry.sound.program);
            heard += entry.requests.size();
        }
        EXPECT_EQ(sounds, each.sounds);
        // Sounds may be merged, but no request may get lost on the way.
        EXPECT_EQ(heard, requests.size());
    }
    // The list can be empty even though there is a request, so callers must not take an entry for
    // granted.
    EXPECT_TRUE(SamplerSoundAllocation({{0, 0, {1, 5, 5}}}, *type, {}).ListSounds().empty());
}

TEST_F(SamplerTest, IsCalledByItsSounds) {
    const MIDIEquipment& sampler = *GetEquipment().FindFirstAudible();
    EXPECT_EQ(sampler.model, String(u"Sampler Player")); // as scores know it
    EXPECT_EQ(sampler.GetShownName(), String(u"Sampler"));
    EXPECT_EQ(sampler.GetTypeName(), String(u"Sampler"));
}

// The staves of a score keep the sounds that were chosen from another set, when it is here.
TEST_F(SamplerTest, TakesTheSetThatAScoreWasWrittenFor) {
    GetMIDIDeviceTypes().Add(std::make_unique<MIDIDeviceType>(u"GPO Strings"));
    MIDIEquipment& sampler = *GetEquipment().FindFirstAudible();
    struct {
        String wanted;
        bool isAudible;
        String taken;
    } const cases[] = {
        {u"GPO Brass", true, u"Sampler"}, // not here
        {u"GPO Strings", false, u"Sampler"},
        {u"GPO Strings", true, u"GPO Strings"},
        {u"Sampler", true, u"GPO Strings"}, // only these come with a score
    };
    // The sampler isn't reset between the cases. The third one switches it to the strings, and the
    // fourth shows that a score with the plain set doesn't switch it back.
    for (const auto& each : cases) {
        ScoreSketch score(1);
        SetDefaultConnections(score.music);
        MIDIConnection& connection = *score.music.GetPlaybackData().connections.front();
        connection.DeviceTypeName = each.wanted;
        sampler.isAudible = each.isAudible;
        manager_.OnScoreOpened(score.music);
        EXPECT_EQ(sampler.GetTypeName(), each.taken);
        EXPECT_EQ(HasChangedDeviceTypes(score.music), each.wanted != each.taken);
    }
}

TEST_F(SamplerTest, TheFullEditionHasItsOwnSet) {
    MIDIEquipment& sampler = *GetEquipment().FindFirstAudible();
    struct {
        String before;
        String edition;
        String after;
    } const cases[] = {
        {u"Sampler Silver", u"Sampler Silver", u"Sampler Silver"},
        {u"Sampler Silver", u"Sampler Gold", u"Sampler Gold"},
        {u"Sampler", u"Sampler Gold", u"Sampler"},
    };
    for (const WChar* const name : {u"Sampler Silver", u"Sampler Gold"})
        GetMIDIDeviceTypes().Add(std::make_unique<MIDIDeviceType>(name));
    for (const auto& each : cases) {
        sampler.type = GetMIDIDeviceTypes().Find(each.before);
        // Silver gives way to Gold when that edition is chosen, but a player with the plain set
        // keeps it.
        SamplerManager::SelectEdition(each.edition);
        EXPECT_EQ(sampler.GetTypeName(), each.after);
    }
}

// Its changes are kept by the numbers of the sounds, which are others in another set.
TEST_F(SamplerTest, ChangedSoundsGoWithTheirSet) {
    ScoreSketch score(1);
    SamplerCustomSounds& sounds = score.music.GetPlaybackData().samplerSounds;
    sounds.SetParam(40, 0, 5000);
    SamplerManager::UseSoundsOf(score.music);
    EXPECT_EQ(sounds.Sounds().size(), 1);
    GetMIDIDeviceTypes().Add(std::make_unique<MIDIDeviceType>(u"GPO Strings"));
    GetEquipment().FindFirstAudible()->type = GetMIDIDeviceTypes().Find(u"GPO Strings");
    SamplerManager::UseSoundsOf(score.music);
    EXPECT_TRUE(sounds.Sounds().empty());
}

TEST_F(SamplerTest, AnOrchestraFillsItsSlots) {
    constexpr int kFamilies = 8, kSoundsOfEach = 5, kFamilySize = 8;
    ScoreSketch score(kFamilies * kSoundsOfEach);
    score.AddBars(1);
    // Five staves take the first five programs of each family: stave 7 gets 7 / 5 * 8 + 7 % 5 =
    // 10.
    for (int i = 0; i < score.music.GetNumStaves(); ++i)
        score.music.GetStaveAt(i).GetChannel().SetMIDIPatch(
            Sound(i / kSoundsOfEach * kFamilySize + i % kSoundsOfEach), EditContext());

    for (const int limit : {SamplerOptions::kAllSlots, kFamilies}) {
        SamplerOptions options;
        options.maxSlots = limit;
        // The slots are dealt out in Prepare, so the limit has to be set before it.
        manager_.SetOptions(options);
        Prepare(score.music);
        std::set<int> slots;
        for (int i = 0; i < score.music.GetNumStaves(); ++i) {
            const SoundRequest sound{0, i, score.music.GetStaveAt(i).GetChannel().GetMIDIPatch()};
            slots.insert(manager_.FindSlot(sound));
            // With one slot for each family, stave 7 plays in slot 7 / 5 = 1 with the rest of its
            // family.
            if (limit == kFamilies) {
                EXPECT_EQ(manager_.FindSlot(sound), i / kSoundsOfEach);
            }
            EXPECT_TRUE(manager_.SendForStaveSound(PackMessage(kNoteOn, 60, 80), sound)) << i;
        }
        EXPECT_EQ(slots.size(), limit == kFamilies ? kFamilies : kFamilies * kSoundsOfEach);
    }
    // Ends the notes, which were begun for all staves and never let go.
    manager_.Silence();
}

TEST_F(SamplerTest, ImportantStavesKeepTheirSounds) {
    SamplerOptions options;
    options.maxSlots = 3; // two, and the click
    manager_.SetOptions(options);
    // Two slots are left for three pianos, so two staves fall back to program 0, the grand piano,
    // and the important one keeps its own: program 1 for stave 0, program 3 for stave 2.
    for (const int important : {0, 2}) {
        ScoreSketch score(3);
        score.AddBars(1);
        for (int i = 0; i < 3; ++i) // pianos
            score.music.GetStaveAt(i).GetChannel().SetMIDIPatch(Sound(i + 1), EditContext());
        score.music.GetStaveAt(important).GetChannel().SetPriority(SoundPriority::High,
                                                                   EditContext());
        Prepare(score.music);
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(manager_.GetSoundNameOfStave(score.music, i),
                      String(i != important   ? u"Acoustic Grand Piano"
                             : important == 0 ? u"Bright Acoustic Piano"
                                              : u"Honky-tonk Piano"));
    }
}

// Also for keyboards, before anything is played again.
TEST_F(SamplerTest, ReverbEndsWithItsOption) {
    ScoreSketch score(1);
    score.AddBars(1);
    Prepare(score.music);
    // Asks the library itself, so the test sees the value that has reached the slot and not one
    // that the manager remembers.
    const DynamicLibrary module(DiskFile(DiskFolder::GetProgramFolder(), u"VlmLib.dll"));
    const auto getParameter = reinterpret_cast<int32_t (*)(uint32_t, int32_t, int32_t)>(
        module.GetEntryPoint("SamplerLibGetSlotParam"));
    const auto getReverb = [&] { return getParameter(1, 0, kSlotReverb); };
    constexpr int kReverb = 91;
    manager_.SendToChannel(PackMessage(kControlChange, kReverb, 127));
    EXPECT_GT(getReverb(), 0);
    SamplerOptions options;
    options.usesReverb = false;
    manager_.SetOptions(options);
    // SetOptions alone has to take the reverb away: nothing is prepared or sent in between.
    EXPECT_EQ(getReverb(), 0);
}

// Who turns a knob of the player finds it so the next time, and in the mixer.
TEST_F(SamplerTest, ScoresKeepWhatIsChangedInThePlayer) {
    constexpr int kViolin = 40, kOfSound = 17;
    ScoreSketch score(2);
    score.AddBars(1);
    score.music.GetPlaybackData().options.SetAverageReverb(64, EditContext());
    StaveChannel& channel = score.music.GetStaveAt(1).GetChannel();
    channel.SetMIDIPatch(Sound(kViolin), EditContext());
    Prepare(score.music);
    const int slot = manager_.FindSlotOfStave(score.music, 1);
    ASSERT_GE(slot, 0);
    // Values come in the units of the slot and are turned back into those of the mixer. Rounding
    // can shift them a little, hence the tolerances below.
    for (const auto& [parameter, value] : {std::pair<int, int>{kSlotVolume, ToSlotVolume(64)},
                                           {kSlotPan, kFullSlotValue},
                                           {kSlotReverb, ToSlotReverb(32, 100)},
                                           {kOfSound, 5000}})
        EXPECT_TRUE(manager_.StoreSlotChange(score.music, slot, parameter, value)) << parameter;
    EXPECT_NEAR(channel.GetVolume(), 64, 1);
    EXPECT_EQ(channel.GetPan(), 100);
    // A reverb of 32 is half the average of 64 set above, which makes a distance of about 50.
    EXPECT_NEAR(channel.GetDistance(), 50, 3);
    const auto changed = score.music.GetPlaybackData().samplerSounds.GetChangedParams(kViolin);
    // Parameter 17 belongs to the sound and not to the stave, so it is stored under program 40,
    // where it has number 4.
    EXPECT_EQ(changed, (std::vector<std::pair<size_t, int32_t>>{{4, 5000}}));
    EXPECT_EQ(score.music.GetStaveAt(0).GetChannel().GetPan(), 0);
    EXPECT_FALSE(manager_.StoreSlotChange(score.music, 63, kSlotPan, 0)); // nobody plays there
}

TEST_F(SamplerTest, AUnisonLastsUntilBothHaveEnded) {
    constexpr int kOrgan = 19;
    ScoreSketch score(2);
    score.AddBars(1);
    for (const int stave : {0, 1})
        score.music.GetStaveAt(stave).GetChannel().SetMIDIPatch(Sound(kOrgan), EditContext());
    Prepare(score.music);
    const SoundRequest first{0, 0, Sound(kOrgan)}, second{0, 1, Sound(kOrgan)};
    ASSERT_EQ(manager_.FindSlot(first), manager_.FindSlot(second));

    std::atomic<bool> isLoud = false;
    auto& synthesiser = platform::HeardSynthesiser::Get();
    // Each frame holds two samples, so there are 2 * count of them. Each block overwrites the
    // answer for the one before.
    synthesiser.SetListener([&](const int16_t* frames, int count) {
        isLoud = std::any_of(frames, frames + 2 * count, [](int sample) { return sample > 500; });
    });
    const auto becomes = [&](bool loud) {
        // Gives up after 200 * 50 ms, which is ten seconds.
        for (int i = 0; i < 200 && isLoud != loud; ++i) // until the font is there, or the echo gone
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return isLoud == loud;
    };
    for (const SoundRequest& stave : {first, second})
        manager_.SendForStaveSound(PackMessage(kNoteOn, 60, 100), stave);
    EXPECT_TRUE(becomes(true));
    manager_.SendForStaveSound(PackMessage(kNoteOff, 60), first);
    // Leaves time for the note to die away, in case the first release had ended it for both.
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    EXPECT_TRUE(isLoud);
    manager_.SendForStaveSound(PackMessage(kNoteOff, 60), second);
    EXPECT_TRUE(becomes(false));
    // The listener refers to a local variable, so it must be gone before the test returns.
    synthesiser.SetListener(nullptr);
}

// Both staves are on one channel. The second one, which rests, has a sound that dies away at once.
TEST_F(SamplerTest, FilesHaveItsSoundsToo) {
    constexpr int kOrgan = 19, kWoodblock = 115;
    ScoreSketch score(2);
    score.Write(0, 1, 1, "c5/1");
    for (const int stave : {0, 1})
        score.music.GetStaveAt(stave).GetChannel().SetMIDIPatch(
            Sound(stave == 0 ? kOrgan : kWoodblock), EditContext());
    const DiskFile file = DiskFile::CreateTemporary(u"wav");
    AudioExportOptions options;
    options.synthesiser.soundFont = u"/usr/share/sounds/sf2/TimGM6mb.sf2";
    // Without time for fading, the second half of the file still lies within the whole note.
    options.letsNotesFade = false;
    ASSERT_TRUE(
        ExportAudio(score.music, PerformanceOrder(score.music, true), file.GetPath(), options));

    const std::vector<int16_t> samples = ReadSamples(file);
    file.Delete();
    const auto middle = samples.begin() + static_cast<ptrdiff_t>(samples.size() / 2);
    // If the woodblock's program had replaced the organ's on their shared channel, the second half
    // would be nearly silent.
    EXPECT_GT(*std::max_element(middle, samples.end()), 500);
}

// A sound file tells whether anything is heard.
TEST(SamplerLibrary, RecordsWhatSounds) {
    SamplerLibrary library(DiskFile(DiskFolder::GetProgramFolder(), u"VlmLib.dll"));
    ASSERT_TRUE(library.ResolveEntryPoints());
    // The library has to be taken through its steps in order: entry points, instance, sound, note.
    // The calls here that come too early return false.
    EXPECT_FALSE(library.LoadSlot(0, 1)); // not open yet
    ASSERT_TRUE(library.OpenInstance(nullptr));
    EXPECT_FALSE(library.PlayMidi({0, kNoteOn, 60, 100})); // no sound yet
    EXPECT_FALSE(library.LoadSlot(library.GetSlotCount(), 1));
    EXPECT_TRUE(library.LoadSlotEx(3, 74, u"0"));

    // Records a single note into a temporary file and tells whether a sample differs from zero.
    // The samples are read only after StopRecord.
    const auto record = [&](int velocity) {
        const DiskFile file = DiskFile::CreateTemporary(u"wav");
        EXPECT_TRUE(library.PrepareRecord(file.GetPath()));
        EXPECT_TRUE(library.StartRecord());
        library.PlayMidi({3, kNoteOn, 72, static_cast<uint8_t>(velocity)});
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        EXPECT_TRUE(library.StopRecord());
        const std::vector<int16_t> samples = ReadSamples(file);
        file.Delete();
        return std::any_of(samples.begin(), samples.end(), [](int sample) { return sample != 0; });
    };
    // A note-on with velocity 0 is a note-off in MIDI, so the file must hold silence.
    EXPECT_FALSE(record(0));
    bool isHeard = false; // once the sounds have been read from the disk
    for (int attempt = 0; attempt < 50 && !isHeard; ++attempt)
        isHeard = record(100);
    EXPECT_TRUE(isHeard);
}
