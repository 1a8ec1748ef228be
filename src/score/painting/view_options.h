#pragma once

// What the user has chosen to see besides the music itself. For all scores; the editor keeps it in
// the preferences.
struct ViewOptions {
    bool hiddenObjects = false;
    bool pageMargins = false;
    bool partPositionsInScores = false;
    bool partPositionsInParts = true;
};

inline ViewOptions& GetViewOptions() {
    static ViewOptions options;
    return options;
}
