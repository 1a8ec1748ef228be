/*
 * Fills the global list of MIDI device types from the sound set components, in the order of their
 * component names. Their trees are turned into device types by MakeSoundSet, which logs failures
 * and gives null, and Add drops nulls and names already present. If no default device came out of
 * this, the built-in set is offered as well.
 */
#include "components/sound_sets.h"

#include "components/vellomar_component_manager.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/resources/resource.h"
#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "sounds/midi_device_type.h"

namespace {

std::unique_ptr<MIDIDeviceType> MakeSoundSet(const TreeNode* tree, const String& component) {
    try {
        // A missing tree takes the same way as a damaged one, so both are logged.
        if (!tree) throw MIDIDeviceTypeException(String());
        return std::make_unique<MIDIDeviceType>(*tree, component);
    } catch (const MIDIDeviceTypeException& error) {
        LogErrorf(u"Sound set \"%s\" cannot be used. %s", component, error.GetMessage());
        return nullptr;
    }
}

// The first of a name hides the others.
void Add(std::unique_ptr<MIDIDeviceType> set) {
    if (set && !GetMIDIDeviceTypes().Find(set->name)) GetMIDIDeviceTypes().Add(std::move(set));
}

} // namespace

std::unique_ptr<MIDIDeviceType> ReadSoundSet(const VellomarComponentManager& sets,
                                             const String& component) {
    TreeNodeForm form = TreeNodeForm::Text8;
    const std::unique_ptr<TreeNode> tree = sets.LoadComponentTree(component, &form);
    auto set = MakeSoundSet(tree.get(), component);
    if (set) set->isStoredAsText = !IsTyped(form);
    return set;
}

bool LoadSoundSets() {
    LoadDefaultDrumNotes(LoadTreeNodeResource(ResId(152_tree)).get());
    // Emptied first, as Add would otherwise keep the sets of an earlier call.
    GetMIDIDeviceTypes().Clear();
    VellomarComponentManager sets(ComponentKind::Sounds);
    sets.Rescan();
    for (const ComponentName& name : sets.ListComponents())
        Add(ReadSoundSet(sets, name.name));
    if (GetMIDIDeviceTypes().GetDefault()) return true;
    Add(MakeSoundSet(LoadTreeNodeResource(ResId(151_tree)).get(), String()));
    return false;
}
