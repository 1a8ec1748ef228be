#pragma once

#include <vector>

class System;
struct LayoutSource;

// The bars of a system between which the stave lines go on: all of them, unless it is split.
struct SystemRun {
    int firstBar;
    int lastBar;
    int left; // of the stave lines, on the page
    int right;
};
std::vector<SystemRun> GetRuns(const System& system, const LayoutSource& source);
