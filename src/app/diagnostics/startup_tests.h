#pragma once

class ScoreFolders;
class VellomarMainWindow;

// For those who look for faults: with the diagnostics option "TestsAtStartup" the editor tries out
// its data and some of its functions when it has started, and the checks that scores in the folder
// "Diagnostics", among the user's scores, carry in themselves. "Tests.log" tells how that went.
void RunStartupTests(VellomarMainWindow& window, const ScoreFolders& folders);
