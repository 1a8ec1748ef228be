#pragma once

#include "platform/types.h"

class GuiWindow;
class SamplerManager;
class NotAgainMessages;
class OpenScore;
class PartsHost;
struct PlaybackPreferences;
class ScoreView;
class ScoreViewOwner;
class TransportHost;
class VellomarMainWindowCallback;
class VellomarToolWindow;
class VideoClip;

// What tool windows want of the main window.
class ToolWindowHost {
public:
    virtual GuiWindow& GetFrame() = 0;
    virtual ScoreViewOwner& GetViewOwner() = 0; // what views know of it
    virtual TransportHost& GetTransport() = 0;
    virtual SamplerManager& GetSamplePlayer() const = 0;
    virtual PlaybackPreferences& GetPlaybackPreferences() = 0;
    virtual PartsHost& GetPartsHost() = 0;
    virtual NotAgainMessages& GetNotAgainMessages() = 0;
    virtual bool CarriesOut(int command) const = 0; // somebody does
    virtual OpenScore* FindScore(const ScoreView& view) const = 0;
    virtual VideoClip* GetFilm(const OpenScore& score) const = 0; // null: it has none
    virtual RECT GetToolWindowArea() const = 0; // on the screen: windows stand at its edges
    virtual void AddObserver(VellomarMainWindowCallback& observer) = 0;
    virtual void RemoveObserver(VellomarMainWindowCallback& observer) = 0;

    // Shows it, or no longer, as the user wants it from now on.
    virtual void ShowToolWindow(VellomarToolWindow& window) = 0;
    virtual void HideToolWindow(VellomarToolWindow& window) = 0;
    virtual bool AreToolWindowsHidden() const = 0; // all of them, by the user

protected:
    ~ToolWindowHost() = default;
};
