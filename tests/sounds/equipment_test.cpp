/*
 * Checks how the list of MIDI equipment follows the devices of a computer, and how scores get
 * connections, sounds and channels from it. A Machine plays the computer with a given row of
 * devices, and an EquipmentList reads it, is written to a tree and is read again against another
 * Machine. The later tests go on to a score: they register device types, read the equipment and
 * then let the staves be assigned. Device types and default instruments are global, so the
 * registry has to be filled before the equipment is read, and the tests empty what they filled.
 */
#include "core/tree/tree_node.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/instrument.h"
#include "score/instruments/stave_channel.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// Reports the same names as outputs and as inputs, with the place in the row as the port. Changing
// the order thus acts like plugging devices in elsewhere.
class Machine : public EquipmentSource {
public:
    explicit Machine(std::vector<String> models) : models_(std::move(models)) {}
    std::vector<MIDIEquipment> ListOutputs() override {
        std::vector<MIDIEquipment> outputs;
        for (const String& model : models_) {
            MIDIEquipment output;
            output.portId = static_cast<int32_t>(outputs.size());
            output.model = model;
            // The type is looked up at the time of the call, so a test has to register its types
            // before it reads the list.
            output.type = GetMIDIDeviceTypes().Find(model);
            outputs.push_back(output);
        }
        return outputs;
    }
    std::vector<MIDIInputEquipment> ListInputs() override {
        std::vector<MIDIInputEquipment> inputs;
        for (const String& model : models_)
            inputs.push_back({static_cast<int32_t>(inputs.size()), model});
        return inputs;
    }

private:
    std::vector<String> models_;
};

} // namespace

TEST(MIDIEquipment, FollowsDevicesThatChangePlaces) {
    EquipmentList list;
    Machine before({u"A", u"B"});
    // Null stands for a computer on which nothing has been stored yet.
    list.Read(nullptr, before);
    EXPECT_EQ(list.FindFirstAudible()->model, String(u"A")); // a fresh machine is heard
    list.GetOutputs()[0]->isAudible = false;
    list.GetOutputs()[1]->isAudible = true;

    TreeNode stored(u"Configuration");
    list.Write(stored);
    // The same devices in the other order, so B now has port 0. The choice has to follow the name
    // and not the port.
    Machine after({u"B", u"A"});
    EquipmentList later;
    later.Read(&stored, after);
    EXPECT_EQ(later.FindFirstAudible()->model, String(u"B"));
    EXPECT_EQ(later.FindFirstAudible()->portId, 0);

    Machine grown({u"C", u"B", u"A"});
    // True means that the devices have changed. The list was read from this very row, so the first
    // check finds nothing, while the row with C in front moves B to port 1.
    EXPECT_FALSE(later.CheckAgainstDevices(after));
    EXPECT_TRUE(later.CheckAgainstDevices(grown));
    EXPECT_EQ(later.FindFirstAudible()->portId, 1);
}

TEST(MIDIEquipment, RemembersDevicesThatAreAway) {
    Machine both({u"A", u"B"}), first({u"A"});
    EquipmentList list;
    list.Read(nullptr, both);
    list.GetOutputs()[0]->isAudible = false;
    list.GetOutputs()[1]->isAudible = true;
    // A setting besides the choice itself, to show that all of B's entry survives its absence.
    list.GetOutputs()[1]->latency = 7;
    EXPECT_TRUE(list.CheckAgainstDevices(first));
    EXPECT_EQ(list.FindFirstAudible()->model, String(u"A")); // rather than silence

    TreeNode stored(u"Configuration");
    // Written while B is away. The stored tree still has to hold B, or the choice would be lost by
    // closing the program at the wrong time.
    list.Write(stored);
    EquipmentList later;
    later.Read(&stored, first);
    // Only present devices are listed, although B is remembered.
    EXPECT_EQ(later.GetOutputs().size(), 1u);
    EXPECT_TRUE(later.CheckAgainstDevices(both));
    // A was heard only in place of B. Once B is back the old choice counts again, with its latency
    // of 7.
    EXPECT_EQ(later.FindFirstAudible()->model, String(u"B"));
    EXPECT_EQ(later.FindFirstAudible()->latency, 7);
}

TEST(MIDIEquipment, ListensToTheChosenInputWheneverItIsThere) {
    Machine both({u"A", u"B"}), first({u"A"}), none({});
    EquipmentList list;
    list.Read(nullptr, none);
    // -1 means that there is no input to listen to.
    EXPECT_EQ(list.GetInputPort(), -1);
    list.RefreshInputs(both);
    EXPECT_EQ(list.GetInputPort(), 0); // nobody has chosen yet
    list.ChooseInput(u"B");

    TreeNode stored(u"Configuration");
    list.Write(stored);
    EquipmentList later;
    later.Read(&stored, first);
    // B was chosen and is away. Unlike outputs, which fall back to another device, the input stays
    // empty and does not turn to A.
    EXPECT_EQ(later.GetInputPort(), -1);
    later.RefreshInputs(both);
    EXPECT_EQ(later.GetInputPort(), 1);
}

TEST(MIDIEquipment, TellsOfNewDevicesAndOfChosenOnesThatAreMissing) {
    Machine both({u"A", u"B"}), first({u"A"}), second({u"B"});
    // Stores the list as it stands with the inputs of one machine and reads it again on another,
    // as if the program were closed and opened in between. The list is changed on the way, so each
    // call below starts from what the one before has left.
    const auto hasNews = [](EquipmentList& list, Machine& before, Machine& now) {
        TreeNode stored(u"Configuration");
        list.RefreshInputs(before);
        list.Write(stored);
        list.Read(&stored, now);
        return list.HasNews();
    };
    EquipmentList list;
    list.Read(nullptr, first);
    EXPECT_FALSE(list.HasNews());
    EXPECT_FALSE(hasNews(list, first, first));
    EXPECT_TRUE(hasNews(list, first, both));
    EXPECT_FALSE(hasNews(list, both, first)); // A is chosen
    // B was away but had been stored, so its return is no news, while its first appearance two
    // lines above was.
    EXPECT_FALSE(hasNews(list, first, both)); // B was known
    EXPECT_TRUE(hasNews(list, both, second));
    list.Read(nullptr, both);
    // With B audible as well, the loss of A does not silence the outputs. What is left to report
    // is the chosen input, and the last check shows that nothing is reported once that choice is
    // gone.
    list.GetOutputs()[1]->isAudible = true;
    list.ChooseInput(u"A");
    EXPECT_TRUE(hasNews(list, both, second)); // the keyboard alone
    list.ChooseInput(String());
    EXPECT_FALSE(hasNews(list, both, second));
}

TEST(MIDIEquipment, ScoresOfOtherMachinesPlayOnWhatIsHere) {
    auto& types = GetMIDIDeviceTypes();
    MIDIDeviceType& beta = types.Add(std::make_unique<MIDIDeviceType>(u"Beta"));
    beta.EditPatches().push_back(
        std::make_unique<MIDINamedPatch>(MIDIPatch{73, 0, 0, true}, u"Flute"));
    // Gives the flute as the sound for staves that find none of their own.
    beta.SetDefaultPatch(beta.GetPatches()[0].get());

    Music music;
    BuildEmptyScore(music, 2, 1);
    auto alpha = std::make_shared<MIDIConnection>();
    // The score comes with a connection to a device that this computer lacks, as if it had been
    // made on another one.
    alpha->Model = alpha->DeviceTypeName = u"Alpha";
    music.GetPlaybackData().connections = {alpha};

    Machine machine({u"Beta"});
    EquipmentList list;
    list.Read(nullptr, machine);
    const StaveChannel& channel = music.GetStaveAt(0).GetChannel();
    // Playback already turns to Beta before anything in the score has changed. The next check
    // tells that the score still names the other type.
    EXPECT_EQ(FindEquipment(music, channel, list)->model, String(u"Beta"));
    EXPECT_TRUE(HasChangedDeviceTypes(music, list));

    // Afterwards the score fits the equipment, and the stave has taken the default patch of Beta,
    // program 73.
    ReassignMIDIConnections(music, ChooseSounds::WhereNeeded, EditContext(), list);
    EXPECT_FALSE(HasChangedDeviceTypes(music, list));
    EXPECT_EQ(channel.GetMIDIPatch().program, 73);

    // One that is bought later can be chosen as soon as it is heard.
    Machine larger({u"Beta", u"Gamma"});
    list.CheckAgainstDevices(larger);
    const MIDIConnectionList& connections = music.GetPlaybackData().connections;
    // Gamma is present but silent, so it gets no connection yet.
    AddNewConnections(music, list);
    EXPECT_EQ(connections.size(), 1U);
    list.GetOutputs()[1]->isAudible = true;
    // Called twice to show that a device which already has its connection does not get a second
    // one.
    AddNewConnections(music, list);
    AddNewConnections(music, list);
    ASSERT_EQ(connections.size(), 2U);
    EXPECT_EQ(connections[1]->Model, String(u"Gamma"));
    // The registry is shared by the whole program, so it is emptied for the tests that follow.
    types.Clear();
}

// The connection of a silent device leads to another one today, but not to that which was chosen.
TEST(MIDIEquipment, StavesHaveTheConnectionOfTheirOwnDevice) {
    auto& types = GetMIDIDeviceTypes();
    types.Add(std::make_unique<MIDIDeviceType>(u"Synth"));
    types.Add(std::make_unique<MIDIDeviceType>(u"Sampler"));
    types.Add(std::make_unique<MIDIDeviceType>(u"Module"));
    Machine machine({u"Synth", u"Sampler", u"Module"});
    EquipmentList list;
    list.Read(nullptr, machine);
    // Synth is heard from the start as the first device, and Module now as well. Sampler between
    // them stays silent.
    list.GetOutputs()[2]->isAudible = true;

    Music music;
    BuildEmptyScore(music, 1, 1);
    constexpr int module = 2;
    PreferOutput(music, module, list);
    const auto getModel = [&] {
        // A stave may have a negative connection number. It is read as 0 here, so that it cannot
        // index before the list.
        const int connection = music.GetStaveAt(0).GetChannel().GetConnection();
        return music.GetPlaybackData().connections[std::max(connection, 0)]->Model;
    };
    EXPECT_EQ(getModel(), String(u"Module"));
    EXPECT_FALSE(HasChangedDeviceTypes(music, list));
    // Giving out the sounds anew everywhere must not lead the staves back to Synth, the first
    // device that is heard.
    ReassignMIDIConnections(music, ChooseSounds::Everywhere, EditContext(), list);
    EXPECT_EQ(getModel(), String(u"Module"));
    types.Clear();
}

// What the catalogue has on two staves only has no entry of its own on one.
TEST(MIDIEquipment, NewSoundsAreFoundByNameOrStayAsTheyAre) {
    constexpr int harp = 46, whistle = 78;
    auto& types = GetMIDIDeviceTypes();
    MIDIDeviceType& type = types.Add(std::make_unique<MIDIDeviceType>(u"Beta"));
    // The patches get the indices 0, 1 and 2 for the programs 0, 46 and 78, and the best sounds
    // below refer to them by index.
    for (const int program : {0, harp, whistle})
        type.EditPatches().push_back(std::make_unique<MIDINamedPatch>(
            MIDIPatch{.program = static_cast<uint8_t>(program)}, String(program)));
    type.EditBestSounds().push_back({u" [treble staff]", {type.GetPatches()[0].get()}});
    type.EditBestSounds().push_back({u"Harp", {type.GetPatches()[1].get()}});
    // Program 0 is what a stave would get if the search gave up, so it differs from both expected
    // results.
    type.SetDefaultPatch(type.GetPatches()[0].get());
    DefaultInstrumentList& catalogue = GetDefaultInstruments();
    TreeNode anyStave(u"Instrument", u" [treble staff]");
    anyStave.AddChild(u"NOT_REAL", u"NOT_REAL");
    const auto plain = std::make_shared<DefaultInstrument>(anyStave);
    catalogue.Append(plain);
    catalogue.Append(std::make_shared<DefaultInstrument>(TreeNode(u"Instrument", u"Harp")));
    Machine machine({u"Beta"});
    EquipmentList list;
    list.Read(nullptr, machine);

    Music music;
    BuildEmptyScore(music, 2, 1);
    const EditContext edit;
    SetDefaultConnections(music, list);
    // Both start from the same catalogue entry, so that only the names they are given next can
    // tell them apart.
    Instrument players[] = {Instrument(music, *plain), Instrument(music, *plain)};
    players[0].SetName(Instrument::FullName, u"Harp 1", edit);
    players[1].SetName(Instrument::FullName, u"Whistle", edit);
    for (int i = 0; i < 2; ++i) {
        players[i].AppendStave(music.GetStaveAt(i), edit);
        // Both staves begin with 78. The harp therefore has to change, and the whistle shows that
        // its sound was left alone.
        music.GetStaveAt(i).GetChannel().SetMIDIPatch({.program = whistle}, edit);
    }
    ReassignMIDIConnections(music, ChooseSounds::Everywhere, edit, list);
    // Harp 1 is found under Harp in spite of its number. Whistle has no entry, so it keeps 78 and
    // does not fall to the default 0.
    EXPECT_EQ(music.GetStaveAt(0).GetChannel().GetMIDIPatch().program, harp);
    EXPECT_EQ(music.GetStaveAt(1).GetChannel().GetMIDIPatch().program, whistle);
    catalogue.Clear();
    types.Clear();
}

TEST(MIDIEquipment, StavesWithOneSoundShareAChannelBeforeOthersDo) {
    // MIDI has 16 channels, so 18 staves cannot have one each and some have to share.
    constexpr int staves = 18, saxophones = 5;
    auto& types = GetMIDIDeviceTypes();
    MIDIDeviceType& type = types.Add(std::make_unique<MIDIDeviceType>(u"Beta"));
    for (int i = 0; i < staves; ++i) {
        type.EditPatches().push_back(std::make_unique<MIDINamedPatch>(
            MIDIPatch{.program = static_cast<uint8_t>(i)}, u"Sound " + String(i)));
        // Sounds are filed under their number as text, which is also the name of the instruments
        // made below.
        type.EditBestSounds().push_back({String(i), {type.GetPatches()[i].get()}});
    }
    Machine machine({u"Beta"});
    EquipmentList list;
    list.Read(nullptr, machine);

    Music music;
    BuildEmptyScore(music, staves, 1);
    const EditContext edit;
    std::vector<std::unique_ptr<Instrument>> instruments;
    for (int i = 0; i < staves; ++i) {
        // Staves 0 to 4 all get the entry 4, the others their own number up to 17. That makes 14
        // different sounds, which fit into the channels if the first five staves share one.
        const TreeNode entry(u"Instrument", String(std::max(i, saxophones - 1)));
        instruments.push_back(std::make_unique<Instrument>(music, DefaultInstrument(entry)));
        instruments[i]->AppendStave(music.GetStaveAt(i), edit);
    }
    ReassignMIDIConnections(music, ChooseSounds::Everywhere, edit, list);
    std::map<int, int> programs;
    for (const auto& stave : music.Staves()) {
        const StaveChannel& channel = stave->GetChannel();
        const int program = channel.GetMIDIPatch().program;
        // try_emplace keeps the program of the first stave on a channel and gives it back for each
        // later one. A stave with another program on the same channel therefore fails.
        EXPECT_EQ(programs.try_emplace(channel.GetChannelNumber(), program).first->second, program);
    }
    types.Clear();
}

TEST(MIDIEquipment, BothHandsOfAPianoShareItsPedal) {
    auto& types = GetMIDIDeviceTypes();
    MIDIDeviceType& type = types.Add(std::make_unique<MIDIDeviceType>(u"Beta"));
    type.EditPatches().push_back(std::make_unique<MIDINamedPatch>(MIDIPatch{}, u"Piano"));
    type.EditBestSounds().push_back({u"Piano", {type.GetPatches()[0].get()}});
    Machine machine({u"Beta"});
    EquipmentList list;
    list.Read(nullptr, machine);

    Music music;
    BuildEmptyScore(music, 4, 1);
    const EditContext edit;
    const DefaultInstrument piano(TreeNode(u"Instrument", u"Piano"));
    // Two pianos with the same sound, so that the sound alone does not tell which staves belong
    // together. Dividing by 2 gives staves 0 and 1 to the first and 2 and 3 to the second.
    Instrument pianos[] = {Instrument(music, piano), Instrument(music, piano)};
    for (int i = 0; i < 4; ++i)
        pianos[i / 2].AppendStave(music.GetStaveAt(i), edit);
    std::vector<Stave*> staves;
    for (const auto& stave : music.Staves())
        staves.push_back(stave.get());
    // The staves of one piano share a channel, but the two pianos must not, or the pedal of one
    // would hold the notes of the other.
    const auto expectShared = [&] {
        const auto channelOf = [&](int stave) {
            return staves[static_cast<size_t>(stave)]->GetChannel().GetChannelNumber();
        };
        EXPECT_EQ(channelOf(0), channelOf(1));
        EXPECT_EQ(channelOf(2), channelOf(3));
        EXPECT_NE(channelOf(1), channelOf(2));
    };
    ReassignMIDIConnections(music, ChooseSounds::Everywhere, edit, list);
    expectShared();
    // As they come from the dialog for instruments.
    for (Stave* const stave : staves)
        stave->GetChannel().SetChannelNumber(0, edit);
    // The staves now stand on channel 0 together, so the pianos have to be parted anew, and not
    // just left as the first assignment had them.
    AssignBestPatches(music, staves, edit, list);
    expectShared();
    types.Clear();
}
