#pragma once

#include "core/text/text.h"
#include "document/import/page_setup.h"
#include "document/time_text.h"
#include "score/options/renotation_options.h"

class TreeNode;

// What the user wants of scores that are made of MIDI files.
struct MIDIImportOptions {
    void Load(const TreeNode& section); // without stored options they stay
    void Store(TreeNode& section) const;

    bool useThisSoundSet = true; // to tell instruments by their sounds
    String soundSet = u"General MIDI";
    bool oneStavePerTrack = false;
    bool keepTrackNames = true;
    bool keepTrackOrder = false; // else the order of orchestra scores
    bool markersAsHitPoints = true;
    bool frameRateFromFile = true;
    int32_t frameRate = 0; // a TimecodeFrameType, else
    bool keepPortNumbers = false;
    bool showMetronomeMarks = true;
    // These messages become texts that playback sends again.
    bool keepProgramsAndBanks = true;
    bool keepControllers = true;
    bool keepOtherMessages = true;
    String scoreTemplate; // the paper of the new score; empty: the blank one
    bool importAsTab = false;
    int32_t playDevice = 0; // the output's place among all

    RenotationOptions notation; // also of recordings

    PageSetup page; // not stored

    bool operator==(const MIDIImportOptions&) const = default;
};
