#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

class TreeNode;

// The file from which the built-in synthesiser takes its sounds. Without a path it finds one
// itself.
struct SoundFontSetting {
    void Read(const TreeNode* configuration);
    void Write(TreeNode& configuration) const;

    String path;
    String name; // as shown
};

// How the built-in synthesiser renders them.
struct RenderingProperties {
    void Read(const TreeNode* configuration);
    void Write(TreeNode& configuration) const;

    int32_t sampleRate = 44100;
    bool reverb = true;
    bool disableSmoothing = false;

    bool operator==(const RenderingProperties&) const = default;
};

SoundFontSetting& GetSoundFontSetting();
RenderingProperties& GetRenderingProperties();
