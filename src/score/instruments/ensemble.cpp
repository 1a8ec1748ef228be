/*
 * Reads the ensembles from a tree of categories, ensembles, families and members, and answers
 * which instruments each one offers and in what order. The catalogue is loaded first, because
 * members are names that ReadFamily looks up in it. Reading also builds the list of
 * GetScoreInstruments as a side effect. Families hold plain pointers to entries that the
 * instrument lists own, so ensembles and lists have to be replaced together.
 */
#include "score/instruments/ensemble.h"

#include "core/tree/tree_node.h"
#include "score/instruments/default_instrument_list.h"

#include <algorithm>

namespace {

// A place for instruments that nobody has chosen yet; it is offered elsewhere.
constexpr const WChar* kSoloInstrument = u"Solo (real)";

// Pointers that GetEnsemble and FindEnsemble return lead into this vector, so the next load makes
// them invalid.
std::vector<Ensemble>& Ensembles() {
    static std::vector<Ensemble> ensembles;
    return ensembles;
}

template <typename Visit>
void VisitChildren(const TreeNode* node, Visit visit) {
    for (int i = 0; node && i < node->ChildCount(); ++i)
        visit(*node->GetChild(i));
}

// Besides returning the family, it sets the ensemble's first selection; if several members are
// marked, the last one read wins. Names that the catalogue does not know are skipped.
Ensemble::Family ReadFamily(const TreeNode& node, Ensemble& ensemble) {
    Ensemble::Family family;
    family.name = node.Value();
    VisitChildren(&node, [&](const TreeNode& member) {
        DefaultInstrument* const entry = GetDefaultInstruments().FindByName(member.Value());
        if (!entry) return;
        const TreeNode* const selected = member.FindChild(u"SelectedByDefault");
        entry->selectedByDefault = selected && selected->Value() == u"True";
        const auto& inOrder = GetScoreInstruments().GetEntries();
        const auto isEntry = [entry](const auto& known) { return known.get() == entry; };
        // An instrument can be in many ensembles, and its first mention fixes its place. This
        // comes before the filter below, so obsolete entries get a place in score order although
        // no family offers them.
        if (std::none_of(inOrder.begin(), inOrder.end(), isEntry)) {
            const auto& all = GetDefaultInstruments().GetEntries();
            GetScoreInstruments().Append(*std::find_if(all.begin(), all.end(), isEntry));
        }
        const bool isOffered = entry->isReal || entry->kind != DefaultInstrument::Kind::None;
        if (!isOffered || entry->isObsolete || entry->GetName() == kSoloInstrument) return;
        family.instruments.push_back(entry);
        if (!entry->selectedByDefault) return;
        ensemble.selectedFamily = family.name;
        ensemble.selectedInstrument = entry->GetName();
    });
    return family;
}

} // namespace

// Compares addresses, so a copy of an entry is not found, unlike in GetInstrumentOrder, which
// compares names.
const Ensemble::Family* Ensemble::FindFamilyOf(const DefaultInstrument& instrument) const {
    const auto found = std::find_if(families.begin(), families.end(), [&](const Family& family) {
        return std::find(family.instruments.begin(), family.instruments.end(), &instrument) !=
               family.instruments.end();
    });
    return found == families.end() ? nullptr : &*found;
}

size_t GetEnsembleCount() {
    return Ensembles().size();
}

const Ensemble* GetEnsemble(size_t index) {
    if (Ensembles().empty()) return nullptr;
    return &Ensembles()[index < Ensembles().size() ? index : 0];
}

const Ensemble* FindEnsemble(const String& name) {
    for (const Ensemble& ensemble : Ensembles())
        if (ensemble.name == name) return &ensemble;
    return GetEnsemble(0);
}

int GetInstrumentOrder(const String& ensemble, const DefaultInstrument* instrument) {
    if (!instrument || ensemble.IsEmpty()) return -1;
    const Ensemble* const found = FindEnsemble(ensemble);
    // FindEnsemble answers an unknown name with the first ensemble, whose order would be wrong
    // here.
    if (!found || found->name != ensemble) return -1;
    int order = 0;
    for (const Ensemble::Family& family : found->families) {
        for (const DefaultInstrument* entry : family.instruments) {
            if (entry->GetName() == instrument->GetName()) return order;
            // Counting goes on across families: after a family of three, the second instrument of
            // the next one has order 4.
            ++order;
        }
    }
    return -1;
}

void LoadInstrumentsAndEnsembles(const TreeNode* ensembles, const TreeNode* instruments) {
    // Checked before anything is cleared, so a missing tree leaves the old data intact.
    if (!ensembles || !instruments) return;
    // Ensembles go first, as their families point to entries that clearing the lists may destroy.
    Ensembles().clear();
    GetScoreInstruments().Clear();
    GetDefaultInstruments().Clear();
    LoadDefaultInstruments(instruments);
    VisitChildren(ensembles, [](const TreeNode& category) {
        VisitChildren(&category, [&](const TreeNode& node) {
            Ensemble ensemble;
            ensemble.name = node.Value();
            VisitChildren(&node, [&](const TreeNode& family) {
                ensemble.families.push_back(ReadFamily(family, ensemble));
            });
            Ensembles().push_back(std::move(ensemble));
        });
    });
}
