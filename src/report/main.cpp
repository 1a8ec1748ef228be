#include "report/debug_run.h"
#include "report/dump_mode.h"

#include <cstring>
#include <string>
#include <vector>

#include <strings.h>

// With -d it writes the dump of an editor that has crashed; else it watches the program that the
// rest of the command line starts.
int main(int argumentCount, char** arguments) {
    if (argumentCount > 1 && strncasecmp(arguments[1], "-d", 2) == 0)
        WriteDumpFromSharedBlock();
    else
        RunProgramUnderDebugger({arguments + 1, arguments + argumentCount});
    return 0;
}
