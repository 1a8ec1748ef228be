#pragma once

// What a score's print settings and a printer tell each other.
struct DevicePrintSettings {
    bool hasOrientation = false;
    bool isLandscape = false;
    int paperCode = 0;  // 0: not set
    int paperWidth = 0; // 0.1 mm as the page is turned, 0: not set
    int paperLength = 0;
    int copies = 1;
    bool collates = false;
    bool programCollates = false; // the printer cannot
    int programCopies = 1;        // that the program prints itself
    bool usesDefaultPrinter = false;
    bool isTwoSided = false;
};

// What the print dialog asked for, once it was used to choose a printer.
struct PrintDialogOptions {
    bool isUsed = false;
    int copies = 0;
    bool usesDefaultPrinter = false;
    bool cannotPrintToFile = false;
};
