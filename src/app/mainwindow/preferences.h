#pragma once

#include "commands/command.h"
#include "core/text/text.h"
#include "document/import/midi_import_options.h"
#include "document/score_update_options.h"
#include "graphics/gui_color.h"
#include "playback/playback_preferences.h"
#include "score/notes/fret_preferences.h"
#include "score/painting/view_options.h"
#include "sounds/keyboard_preferences.h"
#include "view/scroll_behaviour.h"

#include <cstdint>
#include <vector>

class TreeNode;

// What users choose once for all scores. Options that other parts of the editor hold themselves,
// such as units and those for printing, are read and stored with them.
struct Preferences {
    static constexpr uint32_t kLeastUndoActions = 22500;
    // Of pictures for other programs, in dots to the inch.
    static constexpr double kLeastResolution = 72;
    static constexpr double kMostResolution = 2400;

    void Load(const TreeNode& section); // what is missing keeps its value
    void Store(TreeNode& section) const;

    // Tells the parts of the editor that hold such options themselves.
    void Apply() const;

    // The options that commands switch, as they are for a view of a part or of the full score.
    bool* FindOption(int command, bool isPart); // null: it switches none
    struct Option {
        int command;
        bool isOn;
    };
    std::vector<Option> GetOptions(bool isPart) const;
    // Those that choose how notes are coloured, by NoteColours.
    static constexpr int kNoteColourCommands[] = {Command::NoNoteColours, Command::NotesOutOfRange,
                                                  Command::PitchSpectrum, Command::VoiceColours};

    // Scores
    String defaultManuscript; // the paper of new scores
    uint32_t maxUndoActions = 90000;
    bool openAtDefaultZoom = false;
    int defaultZoomType = 0; // ZoomSetting::Mode
    // Whether to ask for other sounds when a score comes from another machine, and what was
    // answered last.
    bool warnAboutIncompatibleDevices = true;
    bool resetSoundsWhenIncompatible = true;
    float defaultZoomFactor = 1;
    FretPreferences frets;
    ScoreUpdateOptions updates; // of scores from older versions

    // Saving
    bool autoSaveEnabled = true;
    int autoSaveInterval = 10; // minutes
    int backupNum = 40;
    bool askIfOpenTabAfterExport = true;
    bool webConnectionWarning = true;
    bool openTabAfterExport = true;
    bool warnOnSavingOldFormat = true;

    // The start
    bool startupSound = true;
    bool welcomeDialog = true;
    bool equipmentShownAtStart = true; // the MIDI devices, once
    bool doUpdateCheck = true;
    int64_t timeOfLastUpdateCheck; // seconds; at first the moment of the first start
    uint32_t nextTip = 0;

    // Views
    ViewOptions view; // what painters, views and tools know of them
    ScoreScrollBehaviour scrolling;
    GuiColor lastChosenColour = GuiColors::Black; // of objects
    bool toolbarVisible = true;
    bool showScrollbars = false;
    bool openPartsInNewWindow = false;

    // Tool windows
    bool translucentWindows = true;
    int translucentWindowsPercent = 10; // of what is below them that shows
    bool translucentWindowsExcludeVideo = true;

    // Sounds
    PlaybackPreferences playback;
    KeyboardPreferences keyboard;
    MIDIImportOptions midi; // how files and recordings become scores

    Preferences();
};
