#pragma once

// The program's entry starts the framework before the application object exists, and stops it after
// that is gone. Starting twice does no harm.
void StartGuiFramework();
void StopGuiFramework();
