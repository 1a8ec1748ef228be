#pragma once

class GuiWindow;
class MIDISetupHost;

// What scores are heard on. Its changes hold at once, so it has no Cancel. True: staves may need
// other sounds now.
bool ShowMIDIEquipmentDialog(GuiWindow& owner, MIDISetupHost& host);
