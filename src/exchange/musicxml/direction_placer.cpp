/*
 * Turns a direction into items for a measure in two passes. ReadType first sorts the contents into
 * a Direction, and ReadDirection then decides what the words belong to: a coda sign, a repeat
 * mark, dashes or a tempo, in that order. Each step removes the words that it uses, so the order
 * decides who gets them. Words that are left become items of their own, and at the end all items
 * get the staff and voice of the direction.
 */
#include "exchange/musicxml/direction_placer.h"

#include "exchange/musicxml/nodes/dashes_node.h"
#include "exchange/musicxml/nodes/dynamic_node.h"
#include "exchange/musicxml/nodes/octave_shift_node.h"
#include "exchange/musicxml/nodes/pedal_node.h"
#include "exchange/musicxml/nodes/rehearsal_mark_node.h"
#include "exchange/musicxml/nodes/repeat_mark_node.h"
#include "exchange/musicxml/nodes/tempo_node.h"
#include "exchange/musicxml/nodes/wedge_node.h"
#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "playback/words/default_words.h"

#include <algorithm>

namespace {

// Tempi and words wait until all is there.
struct Direction {
    MeasureItems others;
    std::vector<std::unique_ptr<WordsNode>> words;
    // There is one place for the whole direction, so a later mark that can be read replaces an
    // earlier one.
    std::unique_ptr<TempoNode> metronomeMark;
    std::unique_ptr<TempoNode> soundingTempo;
    std::unique_ptr<DashesNode> dashes;
};

void ReadType(const XMLNode& type, const XMLNode* sound, TextSide side, Direction& direction) {
    // Starts empty for each direction-type, so words in different ones stay separate.
    WordsNode* first = nullptr; // later ones go on with its text
    for (const auto& child : type.GetChildren()) {
        if (child->Is(u"words")) {
            if (first) {
                first->AddWords(*child);
                continue;
            }
            direction.words.push_back(std::make_unique<WordsNode>(*child, side));
            // Stays valid when the vector grows, as the node itself doesn't move.
            first = direction.words.back().get();
        } else if (child->Is(u"wedge")) {
            direction.others.push_back(std::make_unique<WedgeNode>(*child, side));
        } else if (child->Is(u"dashes")) {
            direction.dashes = std::make_unique<DashesNode>(*child);
        } else if (child->Is(u"octave-shift")) {
            direction.others.push_back(std::make_unique<OctaveShiftNode>(*child));
        } else if (child->Is(u"pedal")) {
            for (auto& pedal : PedalNode::Read(*child))
                direction.others.push_back(std::move(pedal));
        } else if (child->Is(u"rehearsal")) {
            direction.others.push_back(std::make_unique<RehearsalMarkNode>(*child));
        } else if (child->Is(u"metronome")) {
            if (auto mark = TempoNode::Read(*child)) direction.metronomeMark = std::move(mark);
        } else if (child->Is(u"dynamics")) {
            for (auto& dynamic : ReadDynamics(*child, side))
                direction.others.push_back(std::move(dynamic));
        } else if (auto sign = RepeatMarkNode::ReadSign(*child, sound)) {
            direction.others.push_back(std::move(sign));
        }
    }
}

// The sign says "To Coda" by itself.
void JoinCodaWithWords(Direction& direction) {
    for (const auto& item : direction.others) {
        auto* const mark = dynamic_cast<RepeatMarkNode*>(item.get());
        if (!mark || !mark->ShowsCoda()) continue;
        // The words are compared without case or outer spaces. The first coda sign takes all that
        // match, so a second sign finds none.
        const auto removed = std::erase_if(direction.words, [](const auto& words) {
            const String text = words->GetText().Trimmed().ToLower();
            return text == u"to coda" || text == u"to";
        });
        if (removed > 0) mark->MakeLeadToCoda();
    }
}

} // namespace

MeasureItems ReadDynamics(const XMLNode& dynamics, TextSide side) {
    MeasureItems items;
    // The name of the element is the dynamic itself, as "mf". That doesn't hold for
    // other-dynamics, which is left out.
    for (const auto& child : dynamics.GetChildren())
        if (!child->Is(u"other-dynamics"))
            items.push_back(std::make_unique<DynamicNode>(child->GetName(), side));
    return items;
}

MeasureItems ReadDirection(const XMLNode& element) {
    Direction direction;
    const XMLNode* const sound = element.Find(u"sound");
    for (const auto& child : element.GetChildren())
        if (child->Is(u"direction-type")) ReadType(*child, sound, GetPlacement(element), direction);
    if (sound) direction.soundingTempo = TempoNode::Read(*sound);
    // Comes before words are read as repeat marks, so that "To Coda" beside its sign goes into the
    // sign and can't become a second mark.
    JoinCodaWithWords(direction);
    // Words that make a repeat mark are replaced by it; the others stay for the steps below.
    std::erase_if(direction.words, [&](const auto& words) {
        auto mark = RepeatMarkNode::ReadWords(*words, sound);
        if (!mark) return false;
        direction.others.push_back(std::move(mark));
        return true;
    });
    // Looked up only now, so that marks made from words count as well as signs.
    const bool hasSign = std::ranges::any_of(direction.others, [](const auto& item) {
        return dynamic_cast<const RepeatMarkNode*>(item.get()) != nullptr;
    });
    if (sound && !hasSign && !direction.words.empty()) // "Coda" alone leads nobody there
        if (auto sign = RepeatMarkNode::MakeSign(*sound))
            direction.others.push_back(std::move(sign));
    if (direction.dashes) {
        // Dashes are offered the last words before the tempo is, and these are removed only if the
        // dashes take them.
        if (!direction.words.empty() && direction.dashes->TakeWords(*direction.words.back()))
            direction.words.pop_back();
        direction.others.push_back(std::move(direction.dashes));
    }
    // A metronome mark that is shown goes before the tempo of the sound element, which is then
    // dropped.
    std::unique_ptr<TempoNode> tempo = direction.metronomeMark ? std::move(direction.metronomeMark)
                                                               : std::move(direction.soundingTempo);
    // The tempo gets the last words still left; earlier ones go through the loop below.
    if (tempo && !direction.words.empty()) {
        tempo->SetWords(std::move(direction.words.back()));
        direction.words.pop_back();
    }
    MeasureItems items = std::move(direction.others);
    for (auto& words : direction.words) {
        // Words such as these get a tempo node of their own, even if another tempo has already
        // taken its words.
        if (TellsTempo(words->GetText()))
            items.push_back(TempoNode::OfWords(std::move(words)));
        else
            items.push_back(std::move(words));
    }
    if (tempo) items.push_back(std::move(tempo));
    for (const auto& item : items) {
        // A missing staff, 0 or a negative number all become staff 1.
        item->staff = std::max(element.GetIntOf(u"staff", 1), 1);
        item->voice = element.GetIntOf(u"voice", 1);
    }
    return items;
}
