/*
 * Holds the settings of the built-in synthesiser, shared by the whole program through two
 * accessors. Each type reads and writes a child node of its own under the configuration.
 */
#include "sounds/sound_settings.h"

#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "texts/sounds.h"

void SoundFontSetting::Read(const TreeNode* configuration) {
    const TreeNode* const node = TreeNode::FindChild(configuration, u"SoundFont");
    path = TreeNode::GetString(node, u"Path", String());
    // The name falls back to a text from the resources, so there is something to show when none is
    // stored.
    name = TreeNode::GetString(node, u"Name", ResId(Texts::GeneralMIDI).GetString());
}

void SoundFontSetting::Write(TreeNode& configuration) const {
    TreeNode& node = *configuration.AddChild(u"SoundFont");
    node.AddChild(u"Path", path);
    node.AddChild(u"Name", name);
}

void RenderingProperties::Read(const TreeNode* configuration) {
    // A fresh object supplies the fallbacks, so the default values stand in one place only, the
    // initialisers in the class.
    const RenderingProperties usual;
    const TreeNode* const node = TreeNode::FindChild(configuration, u"RenderingProperties");
    sampleRate = TreeNode::GetInt(node, u"SampleRate", usual.sampleRate);
    reverb = TreeNode::GetBool(node, u"Reverb", usual.reverb);
    if (node) disableSmoothing = node->GetBool(u"DisableSmoothing", usual.disableSmoothing);
}

void RenderingProperties::Write(TreeNode& configuration) const {
    TreeNode& node = *configuration.AddChild(u"RenderingProperties");
    node.AddChild(u"SampleRate", sampleRate);
    node.AddChild(u"Reverb", reverb);
    node.AddChild(u"DisableSmoothing", disableSmoothing);
}

// Created at the first call and kept until the program ends. Callers get the object itself, so a
// change is seen by all of them; until Read is called both strings are empty.
SoundFontSetting& GetSoundFontSetting() {
    static SoundFontSetting setting;
    return setting;
}

RenderingProperties& GetRenderingProperties() {
    static RenderingProperties properties;
    return properties;
}
