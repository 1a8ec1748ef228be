#include "components/sound_sets.h"

#include "components/vellomar_component_manager.h"
#include "core/errors.h"
#include "core/res_id.h"
#include "core/resource.h"
#include "core/resource_number.h"
#include "core/tree_node.h"
#include "sounds/midi_device_type.h"

namespace {

void Load(const TreeNode* tree, const String& component) {
    try {
        if (!tree) throw MIDIDeviceTypeException(String());
        auto type = std::make_unique<MIDIDeviceType>(*tree, component);
        if (!GetMIDIDeviceTypes().Find(type->name)) GetMIDIDeviceTypes().Add(std::move(type));
    } catch (const MIDIDeviceTypeException& error) {
        LogErrorf(u"Sound set \"%s\" cannot be used. %s", component, error.GetMessage());
    }
}

} // namespace

void LoadSoundSets() {
    LoadDefaultDrumNotes(LoadTreeNodeResource(ResId(152_tree)).get());
    GetMIDIDeviceTypes().Clear();
    VellomarComponentManager sets(ComponentKind::Sounds);
    sets.Rescan();
    for (const ComponentName& name : sets.ListComponents())
        Load(sets.LoadComponentTree(name).get(), name.name);
    if (!GetMIDIDeviceTypes().GetDefault())
        Load(LoadTreeNodeResource(ResId(151_tree)).get(), String());
}
