#pragma once

#include "core/text/text.h"

#include <vector>

class DefaultInstrument;
class TreeNode;

// Instruments family by family in the order of a score: what users choose from when they add
// instruments.
struct Ensemble {
    struct Family {
        String name;
        std::vector<const DefaultInstrument*> instruments;
    };

    String name;
    std::vector<Family> families;
    // What is selected at first; both can be empty.
    String selectedFamily;
    String selectedInstrument;

    const Family* FindFamilyOf(const DefaultInstrument& instrument) const;
};

// Null only when there are no ensembles: an unknown index or name stands for the first one.
const Ensemble* GetEnsemble(size_t index);
const Ensemble* FindEnsemble(const String& name);
size_t GetEnsembleCount();
// Its place over all families; -1 when the ensemble lacks it, or is unknown.
int GetInstrumentOrder(const String& ensemble, const DefaultInstrument* instrument);

// Reads the catalogue and the ensembles, in place of what was there; the program does it once at
// its start.
void LoadInstrumentsAndEnsembles(const TreeNode* ensembles, const TreeNode* instruments);
