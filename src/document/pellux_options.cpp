/*
 * Keeps the properties as named children of one tree, which goes into the score as a single text
 * and comes back from it whole.
 */
#include "document/pellux_options.h"

#include "core/text/text.h"
#include "core/tree/tree_node_reader.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <random>

static constexpr const WChar* kInstruments = u"Instruments";

void PelluxOptions::SetFlag(const WChar* name, bool on) {
    data_.SetChild(std::make_unique<TreeNode>(name, on));
}

void PelluxOptions::SetStave(const WChar* name, int32_t stave) {
    data_.SetChild(std::make_unique<TreeNode>(name, stave));
}

StringList PelluxOptions::GetInstruments() const {
    StringList names;
    // This is null until instruments have been set, and the loop then ends at once, so the answer
    // is an empty list.
    const TreeNode* const list = data_.FindChild(kInstruments);
    for (int i = 0; list && i < list->ChildCount(); ++i)
        names.Append(list->GetChild(i)->Value());
    return names;
}

void PelluxOptions::SetInstruments(const StringList& names) {
    auto list = std::make_unique<TreeNode>(kInstruments);
    for (int i = 0; i < names.Count(); ++i)
        list->AddChild(u"Instrument", names[i]);
    // The tree takes ownership here, so the list has to be filled before.
    data_.SetChild(std::move(list));
}

String PelluxOptions::InitScoreGUID() {
    static constexpr char digits[] = "0123456789abcdef";
    static constexpr char form[] = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx"; // a random identifier
    std::random_device random;
    String guid;
    // Only an x is replaced, by the digit that four random bits choose: 27 & 15 is 11, which gives
    // b. Hyphens, the 4 and the 8 are copied.
    for (const char* place = form; *place; ++place)
        guid += static_cast<WChar>(*place == 'x' ? digits[random() & 15] : *place);
    data_.SetChild(std::make_unique<TreeNode>(kScoreGuid, guid));
    return guid;
}

void PelluxOptions::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"Data", data_.WriteToString());
}

void PelluxOptions::Read(ScoreInStream& stream) {
    String text;
    stream.Text(u"Data", text);
    const std::unique_ptr<TreeNode> data = ReadTreeNodeFromString(text);
    // Text that yields no tree leaves an empty one, so no property from before the call remains.
    data_ = data ? *data : TreeNode();
}
