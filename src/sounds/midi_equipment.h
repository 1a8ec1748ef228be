#pragma once

#include "core/text/text.h"

#include <memory>
#include <optional>
#include <vector>

class MIDIDeviceType;
class TreeNode;

// An output of this machine, and what its owner decided about it. It is known by its model.
struct MIDIEquipment {
    enum class Kind : int32_t { Port = 0, Sampler = 1, Mapper = 5 }; // as stored

    int32_t portId = -1; // its position among the outputs of the MIDI system; -1: there are none
    String model;
    const MIDIDeviceType* type = nullptr; // whose sounds it has
    bool isAudible = false;
    bool canChangeSounds = true; // the user may choose banks and programs
    static constexpr int kMostLatency = 1000;
    int32_t latency = 0;         // ms
    Kind kind = Kind::Port;

    String label{};           // as lists show it, if not by its model
    bool isOfProgram = false; // this one, or another that may come and go

    String GetShownName() const { return label.IsEmpty() ? model : label; }
    String GetTypeName() const;
    // Notes that are played on a keyboard would come too late, or not at all.
    bool CanPlayLiveInput() const;
};

struct MIDIInputEquipment {
    int32_t portId = 0;
    String model;
    bool isOfProgram = false;
};

// Lists what is connected now, in the order of the ports. Null errors are fine: a machine without
// any.
class EquipmentSource {
public:
    virtual ~EquipmentSource() = default;
    virtual std::vector<MIDIEquipment> ListOutputs() = 0;
    virtual std::vector<MIDIInputEquipment> ListInputs() = 0;
};

// The outputs and inputs that the program knows.
class EquipmentList {
public:
    using Outputs = std::vector<std::unique_ptr<MIDIEquipment>>;
    const Outputs& GetOutputs() const { return outputs_; }
    const std::vector<MIDIInputEquipment>& GetInputs() const { return inputs_; }

    MIDIEquipment* FindFirstAudible() const; // null when nothing is
    MIDIEquipment* FindDefault() const;      // else any; null in an empty list
    MIDIEquipment* FindPort(int32_t portId) const;
    // Since the settings were stored, a device has been added, or what was chosen is missing.
    bool HasNews() const;

    // The input that is listened to: the first one until somebody chooses, and the chosen one
    // whenever it is connected. -1: none.
    int GetInputPort() const;
    void ChooseInput(const String& model) { input_ = model; } // empty: none

    // From the "Configuration" of the settings, which can be null; what it lacks is asked of the
    // machine.
    void Read(const TreeNode* configuration, EquipmentSource& source);
    void Write(TreeNode& configuration) const;

    // Takes over what is connected now. Outputs keep what was decided about them, also those that
    // come back later.
    void Refresh(EquipmentSource& source);
    // The same when something has come or gone; false when nothing has. Ports that only changed
    // places are followed.
    bool CheckAgainstDevices(EquipmentSource& source);
    void RefreshInputs(EquipmentSource& source) { inputs_ = source.ListInputs(); }
    void Clear();

private:
    void ReadOutputs(const TreeNode& node);
    void CompareInputs(const TreeNode& stored);
    bool Knows(const MIDIEquipment& device) const;
    void MakeFirstAudible();

    Outputs outputs_;
    Outputs absent_; // known ones that are not connected; they come back as they were
    MIDIEquipment* standIn_ = nullptr; // audible as long as the chosen ones are away
    std::vector<MIDIInputEquipment> inputs_;
    std::vector<String> storedInputs_; // models, also of those that are not connected
    bool hasNewDevice_ = false;
    std::optional<String> input_; // its model, once chosen
};
EquipmentList& GetEquipment();
