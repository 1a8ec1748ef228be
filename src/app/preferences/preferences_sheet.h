#pragma once

class VellomarMainWindow;

// Lets the user change the preferences. It opens on the page that was seen last. False: cancelled.
bool ShowPreferencesSheet(VellomarMainWindow& window);
