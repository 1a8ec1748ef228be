#pragma once

// For those who look for faults: with the diagnostics option "TestsAtStartup" the editor tries out
// its data and some of its functions when it has started. "Tests.log" tells how that went.
void RunStartupTests();
