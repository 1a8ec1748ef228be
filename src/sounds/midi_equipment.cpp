#include "sounds/midi_equipment.h"

#include "core/errors.h"
#include "core/res_id.h"
#include "core/resource_number.h"
#include "core/tree_node.h"
#include "sounds/midi_device_type.h"

#include <algorithm>

namespace {

constexpr int kLatencyOfLiveInput = 100; // ms, from which on it is felt

// The set of sounds of that name, else the one for any device.
const MIDIDeviceType* FindTypeOrDefault(const String& name) {
    const MIDIDeviceType* const type = GetMIDIDeviceTypes().Find(name);
    if (type) return type;
    if (name.IsNotEmpty()) LogErrorf(u"%s", ResId(1769_text).GetString().Replace(u"%1", name));
    return GetMIDIDeviceTypes().GetDefault();
}

bool IsSameOutput(const MIDIEquipment& a, const MIDIEquipment& b) {
    return a.kind == b.kind && a.model == b.model;
}

} // namespace

String MIDIEquipment::GetTypeName() const {
    return type ? type->name : String();
}

bool MIDIEquipment::CanPlayLiveInput() const {
    return latency < kLatencyOfLiveInput && kind != Kind::Sampler;
}

EquipmentList& GetEquipment() {
    static EquipmentList list;
    return list;
}

MIDIEquipment* EquipmentList::FindFirstAudible() const {
    const auto found = std::find_if(outputs_.begin(), outputs_.end(),
                                    [](const auto& output) { return output->isAudible; });
    return found == outputs_.end() ? nullptr : found->get();
}

MIDIEquipment* EquipmentList::FindDefault() const {
    MIDIEquipment* const audible = FindFirstAudible();
    return audible || outputs_.empty() ? audible : outputs_[0].get();
}

MIDIEquipment* EquipmentList::FindPort(int32_t portId) const {
    const auto found = std::find_if(outputs_.begin(), outputs_.end(),
                                    [&](const auto& output) { return output->portId == portId; });
    return found == outputs_.end() ? nullptr : found->get();
}

void EquipmentList::Clear() {
    outputs_.clear();
    inputs_.clear();
}

void EquipmentList::Read(const TreeNode* configuration, EquipmentSource& source) {
    Clear();
    const TreeNode* const outputs = TreeNode::FindChild(configuration, u"OutputEquipment");
    if (outputs) {
        ReadOutputs(*outputs);
        CheckAgainstDevices(source); // stored ports may be others by now
    } else {
        Refresh(source);
        MakeFirstAudible();
    }
    const TreeNode* const inputs = TreeNode::FindChild(configuration, u"InputEquipment");
    if (inputs)
        ReadInputs(*inputs);
    else
        inputs_ = source.ListInputs();
}

void EquipmentList::ReadOutputs(const TreeNode& node) {
    TreeNodeIterator children(node);
    while (const TreeNode* const child = children.Next()) {
        auto output = std::make_unique<MIDIEquipment>();
        output->model = child->GetString(u"Model");
        output->type = FindTypeOrDefault(child->GetString(u"Type"));
        output->isAudible = child->GetBool(u"Audible", true);
        output->canChangeSounds = child->GetBool(u"UserCanChangeBNandPN", true);
        output->kind = static_cast<MIDIEquipment::Kind>(
            child->GetInt(u"OutputType", static_cast<int32_t>(MIDIEquipment::Kind::Mapper)));
        output->portId = child->GetInt(u"PortId");
        output->latency = child->GetInt(u"Latency");
        outputs_.push_back(std::move(output));
    }
}

void EquipmentList::ReadInputs(const TreeNode& node) {
    TreeNodeIterator children(node);
    while (const TreeNode* const child = children.Next())
        inputs_.push_back({child->GetInt(u"PortId"), child->GetString(u"Model")});
}

void EquipmentList::Write(TreeNode& configuration) const {
    TreeNode& outputs = *configuration.AddChild(u"OutputEquipment");
    for (const auto& output : outputs_) {
        TreeNode& node = *outputs.AddChild(String());
        node.AddChild(u"Model", output->model);
        node.AddChild(u"Type", output->GetTypeName());
        node.AddChild(u"Audible", output->isAudible);
        node.AddChild(u"PortId", output->portId);
        node.AddChild(u"UserCanChangeBNandPN", output->canChangeSounds);
        node.AddChild(u"Latency", output->latency);
        node.AddChild(u"OutputType", static_cast<int32_t>(output->kind));
    }
    TreeNode& inputs = *configuration.AddChild(u"InputEquipment");
    for (const MIDIInputEquipment& input : inputs_) {
        TreeNode& node = *inputs.AddChild(String());
        node.AddChild(u"Model", input.model);
        node.AddChild(u"PortId", input.portId);
    }
}

void EquipmentList::Refresh(EquipmentSource& source) {
    Outputs outputs;
    for (MIDIEquipment& device : source.ListOutputs()) {
        const auto known = std::find_if(outputs_.begin(), outputs_.end(), [&](const auto& output) {
            return output && IsSameOutput(*output, device);
        });
        if (known != outputs_.end()) {
            (*known)->portId = device.portId;
            outputs.push_back(std::move(*known));
            continue;
        }
        if (!device.type) device.type = FindTypeOrDefault(String());
        outputs.push_back(std::make_unique<MIDIEquipment>(std::move(device)));
    }
    outputs_ = std::move(outputs);
}

// On a fresh machine a score is heard at once: through the first output that is no sampler, which
// has to load its sounds first.
void EquipmentList::MakeFirstAudible() {
    if (FindFirstAudible()) return;
    const auto first = std::find_if(outputs_.begin(), outputs_.end(), [](const auto& output) {
        return output->kind != MIDIEquipment::Kind::Sampler;
    });
    if (first != outputs_.end()) (*first)->isAudible = true;
}

bool EquipmentList::CheckAgainstDevices(EquipmentSource& source) {
    const std::vector<MIDIEquipment> devices = source.ListOutputs();
    const auto isKnown = [&](const MIDIEquipment& device) {
        return std::any_of(outputs_.begin(), outputs_.end(),
                           [&](const auto& output) { return IsSameOutput(*output, device); });
    };
    const bool hasChanged =
        devices.size() != outputs_.size() || !std::all_of(devices.begin(), devices.end(), isKnown);
    Refresh(source);
    return hasChanged;
}
