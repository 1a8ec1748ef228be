/*
 * Keeps the outputs and inputs of this machine and matches what was decided about them with what
 * the source lists now. Read rebuilds the state from the settings, and CheckAgainstDevices
 * compares it again later; both go through Refresh, which moves entries between outputs_ and
 * absent_. The entries themselves are moved, never copied, so a pointer to one, such as standIn_,
 * holds until Clear. Write stores both lists, so a device that is unplugged keeps its settings.
 */
#include "sounds/midi_equipment.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "sounds/midi_device_type.h"
#include "texts/sounds.h"

#include <algorithm>

namespace {

constexpr int kLatencyOfLiveInput = 100; // ms, from which on it is felt

// The set of sounds of that name, else the one for any device.
const MIDIDeviceType* FindTypeOrDefault(const String& name) {
    const MIDIDeviceType* const type = GetMIDIDeviceTypes().Find(name);
    if (type) return type;
    // Refresh passes an empty name for a device without a type, and that is no error. Only a name
    // that no set bears is logged. The result is null when there is no default set either.
    if (name.IsNotEmpty())
        LogErrorf(u"%s", ResId(Texts::NoSuchSoundSet).GetString().Replace(u"%1", name));
    return GetMIDIDeviceTypes().GetDefault();
}

// The port is left out on purpose, since the same device can turn up at another port. Kind is
// compared too, because outputs of different kinds can share a model.
bool IsSameOutput(const MIDIEquipment& a, const MIDIEquipment& b) {
    return a.kind == b.kind && a.model == b.model;
}

} // namespace

String MIDIEquipment::GetTypeName() const {
    return type ? type->name : String();
}

// 99 ms still passes and 100 ms doesn't; a sampler is refused whatever its latency.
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
    // Reads as (audible || empty) ? audible : first. In an empty list audible is null, so that is
    // what comes back.
    return audible || outputs_.empty() ? audible : outputs_[0].get();
}

MIDIEquipment* EquipmentList::FindPort(int32_t portId) const {
    const auto found = std::find_if(outputs_.begin(), outputs_.end(),
                                    [&](const auto& output) { return output->portId == portId; });
    return found == outputs_.end() ? nullptr : found->get();
}

void EquipmentList::Clear() {
    outputs_.clear();
    absent_.clear();
    // It points into outputs_, whose entries have just been destroyed, so it has to go with them.
    standIn_ = nullptr;
    inputs_.clear();
    storedInputs_.clear();
    hasNewDevice_ = false;
    input_.reset();
}

void EquipmentList::Read(const TreeNode* configuration, EquipmentSource& source) {
    Clear();
    const TreeNode* const outputs = TreeNode::FindChild(configuration, u"OutputEquipment");
    if (outputs) {
        ReadOutputs(*outputs);
        // Must come before CheckAgainstDevices: its Refresh adds unknown devices to outputs_, and
        // after that Knows finds every one of them.
        hasNewDevice_ = std::ranges::any_of(source.ListOutputs(), [&](const auto& device) {
            return device.kind == MIDIEquipment::Kind::Port && !device.isOfProgram &&
                   !Knows(device);
        });
        CheckAgainstDevices(source); // stored ports may be others by now
    } else {
        Refresh(source);
        MakeFirstAudible();
    }
    const TreeNode* const input = TreeNode::FindChild(configuration, u"InputModel");
    if (input) input_ = input->Value();
    RefreshInputs(source);
    const TreeNode* const inputs = TreeNode::FindChild(configuration, u"InputEquipment");
    // Needs the inputs_ that RefreshInputs has just filled. Settings without a list of inputs are
    // not compared, so their inputs don't count as new.
    if (inputs) CompareInputs(*inputs);
}

void EquipmentList::CompareInputs(const TreeNode& stored) {
    TreeNodeIterator children(stored);
    while (const TreeNode* const child = children.Next())
        storedInputs_.push_back(child->GetString(u"Model"));
    // Or-ed in, so that a new output found before by Read isn't forgotten.
    hasNewDevice_ |= std::ranges::any_of(inputs_, [&](const MIDIInputEquipment& input) {
        return !input.isOfProgram &&
               std::ranges::find(storedInputs_, input.model) == storedInputs_.end();
    });
}

bool EquipmentList::HasNews() const {
    // An empty model means that no input is wanted, so nothing is lacking then.
    const bool lacksInput = input_ && input_->IsNotEmpty() && GetInputPort() < 0;
    return hasNewDevice_ || standIn_ || lacksInput;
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
        // A stored 5000 becomes 1000, a negative latency 0.
        output->latency = std::clamp(child->GetInt(u"Latency"), 0, MIDIEquipment::kMostLatency);
        outputs_.push_back(std::move(output));
    }
}

int EquipmentList::GetInputPort() const {
    // Until a model is chosen the first input counts; a chosen one that is away gives -1 and isn't
    // replaced by another.
    if (!input_) return inputs_.empty() ? -1 : inputs_.front().portId;
    const auto found = std::find_if(inputs_.begin(), inputs_.end(),
                                    [&](const auto& input) { return input.model == *input_; });
    return found == inputs_.end() ? -1 : found->portId;
}

void EquipmentList::Write(TreeNode& configuration) const {
    TreeNode& outputs = *configuration.AddChild(u"OutputEquipment");
    const auto write = [&](const std::unique_ptr<MIDIEquipment>& output) {
        TreeNode& node = *outputs.AddChild(String());
        node.AddChild(u"Model", output->model);
        node.AddChild(u"Type", output->GetTypeName());
        node.AddChild(u"Audible", output->isAudible && output.get() != standIn_);
        node.AddChild(u"PortId", output->portId);
        node.AddChild(u"UserCanChangeBNandPN", output->canChangeSounds);
        node.AddChild(u"Latency", output->latency);
        node.AddChild(u"OutputType", static_cast<int32_t>(output->kind));
    };
    std::for_each(outputs_.begin(), outputs_.end(), write);
    // These keep the port they had last; Refresh gives them the current one when they return.
    std::for_each(absent_.begin(), absent_.end(), write);
    configuration.AddChild(u"InputPort", int32_t{GetInputPort()});
    if (input_) configuration.AddChild(u"InputModel", *input_);
    TreeNode& inputs = *configuration.AddChild(u"InputEquipment");
    const auto writeInput = [&](const String& model, int32_t portId) {
        TreeNode& node = *inputs.AddChild(String());
        node.AddChild(u"Model", model);
        node.AddChild(u"PortId", portId);
    };
    for (const MIDIInputEquipment& input : inputs_)
        writeInput(input.model, input.portId);
    // Models known from earlier but not connected now are kept with port -1, so that CompareInputs
    // doesn't take them for new when they come back.
    for (const String& model : storedInputs_)
        if (std::ranges::find(inputs_, model, &MIDIInputEquipment::model) == inputs_.end())
            writeInput(model, -1);
}

void EquipmentList::Refresh(EquipmentSource& source) {
    Outputs before = std::move(outputs_);
    // Connected outputs stay in front of the absent ones, so they are matched first.
    std::move(absent_.begin(), absent_.end(), std::back_inserter(before));
    Outputs outputs;
    for (MIDIEquipment& device : source.ListOutputs()) {
        const auto known = std::find_if(before.begin(), before.end(), [&](const auto& output) {
            // An entry that was taken is null from then on. Two devices of the same model thus get
            // an entry each: the first listed takes the first, the second the next.
            return output && IsSameOutput(*output, device);
        });
        // Only the port and the label come from the device; type, audibility, latency and the
        // right to change sounds stay as decided.
        if (known != before.end()) {
            (*known)->portId = device.portId;
            (*known)->label = device.label;
            outputs.push_back(std::move(*known));
            continue;
        }
        if (!device.type) device.type = FindTypeOrDefault(String());
        outputs.push_back(std::make_unique<MIDIEquipment>(std::move(device)));
    }
    outputs_ = std::move(outputs);
    // What is left and not null matched no device; it becomes the new absent_.
    std::erase(before, nullptr);
    absent_ = std::move(before);
}

// On a fresh machine a score is heard at once: through the first output that is no sampler, which
// has to load its sounds first.
void EquipmentList::MakeFirstAudible() {
    // Does nothing when some output is audible already, so it never overrides a choice.
    if (FindFirstAudible()) return;
    const auto first = std::find_if(outputs_.begin(), outputs_.end(), [](const auto& output) {
        return output->kind != MIDIEquipment::Kind::Sampler && output->portId >= 0;
    });
    if (first != outputs_.end()) (*first)->isAudible = true;
}

bool EquipmentList::Knows(const MIDIEquipment& device) const {
    // Looks at connected outputs only. A device that returns from absent_ therefore counts as a
    // change in CheckAgainstDevices.
    return std::ranges::any_of(outputs_,
                               [&](const auto& output) { return IsSameOutput(*output, device); });
}

bool EquipmentList::CheckAgainstDevices(EquipmentSource& source) {
    const std::vector<MIDIEquipment> devices = source.ListOutputs();
    // Taken before Refresh, which would make both sides equal. The sizes show a device that has
    // gone, Knows one that has come; ports that only changed places show in neither.
    const bool hasChanged =
        devices.size() != outputs_.size() ||
        !std::ranges::all_of(devices, [&](const auto& device) { return Knows(device); });
    const bool wasHeard = FindFirstAudible();
    if (standIn_) standIn_->isAudible = false;
    Refresh(source);
    const bool isMissed = wasHeard && !FindFirstAudible();
    if (isMissed) MakeFirstAudible();
    standIn_ = isMissed ? FindFirstAudible() : nullptr;
    return hasChanged;
}
