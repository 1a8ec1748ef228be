#include "exchange/musicxml/articulation_marks.h"

#include "exchange/musicxml/nodes/xml_node.h"

namespace {

constexpr uint16_t kStaccato = 1 << 1;
constexpr uint16_t kStaccatissimo = 1 << 2;
constexpr uint16_t kTenuto = 1 << 4;
constexpr uint16_t kAccent = 1 << 5;
constexpr uint16_t kMarcato = 1 << 6;
constexpr uint16_t kPause = 1 << 13;

constexpr struct {
    const WChar* name;
    uint16_t marks;
} kArticulations[] = {
    {u"accent", kAccent},
    {u"strong-accent", kMarcato},
    {u"staccato", kStaccato},
    {u"tenuto", kTenuto},
    {u"detached-legato", kStaccato | kTenuto},
    {u"staccatissimo", kStaccatissimo},
    {u"spiccato", kStaccato},
};

} // namespace

uint16_t ReadArticulations(const XMLNode& notations) {
    uint16_t marks = notations.Has(u"fermata") ? kPause : 0;
    if (const XMLNode* const articulations = notations.Find(u"articulations"))
        for (const auto& each : kArticulations)
            if (articulations->Has(each.name)) marks |= each.marks;
    return marks;
}

int GetPauseOfBar(uint16_t marks) {
    constexpr int kOrdinaryPause = 2;
    return marks & kPause ? kOrdinaryPause : 0;
}
