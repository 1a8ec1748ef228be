/*
 * Keeps the diagrams of a tree in a list, draws them beside their numbers and writes them back as
 * a tree. An entry's index is at once its row, the number drawn and the number by which others
 * refer to it, so entries that have no frame are kept too.
 */
#include "dialogs/chords/guitar_frames_list_control.h"

#include "core/tree/tree_node.h"
#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"

namespace {

constexpr int kScale = 4; // 1/32 spaces a pixel
constexpr int kMargin = 16;
constexpr int kNumberWidth = 160;
constexpr int kUsualStrings = 6;

} // namespace

GuitarFramesListControl::GuitarFramesListControl(EventWindow* dialog,
                                                 ListViewControlCallback* callback, int id,
                                                 Music& music, const TreeNode* frames)
    : StyleListControl(dialog, callback, id, music, kScale) {
    // A virtual call from the base constructor cannot reach the OnMeasureItem of this class, so
    // the rows are measured here, before the first is inserted.
    MeasureRowsAgain();
    for (int i = 0; frames && i < frames->ChildCount(); ++i) {
        const TreeNode& node = *frames->GetChild(i);
        Entry entry{std::make_unique<TreeNode>(node),
                    GuitarFrame::FromTreeNode(node, music.GetHouseStyle())};
        if (entry.frame) entry.frame->SetDrawStandardSize(true);
        entries_.push_back(std::move(entry));
        InsertItem(i, 0);
    }
}

GuitarFramesListControl::~GuitarFramesListControl() = default;

std::unique_ptr<TreeNode> GuitarFramesListControl::Write() const {
    auto frames = std::make_unique<TreeNode>(u"GuitarFrames"_s);
    // An entry without a frame is written as a copy of the node it was read from, so nothing of it
    // is lost and later numbers stay the same.
    for (const Entry& entry : entries_)
        frames->AddChild(entry.frame ? entry.frame->ToTreeNode()
                                     : std::make_unique<TreeNode>(*entry.node));
    return frames;
}

void GuitarFramesListControl::RemoveSelected() {
    const int selected = GetSelectedIndex();
    if (selected < 0) return;
    // Later entries move down by one number. Whoever stores such numbers has to adjust them.
    entries_.erase(entries_.begin() + selected);
    ClearItems();
    for (int i = 0; i < GetFrameCount(); ++i)
        InsertItem(i, 0);
}

void GuitarFramesListControl::OnMeasureItem(int, int&, int& height) {
    const FrameMeasures measures(GetMusic().GetEngravingRules(), kUsualStrings, true);
    height = (measures.HeightAbove(true, false) + 2 * kMargin) / kScale;
}

void GuitarFramesListControl::DrawEntry(MusicPainter& painter, int row, int width, int height) {
    const Entry& entry = entries_[static_cast<size_t>(row)];
    const TextStyle* const style =
        GetMusic().GetHouseStyle().TextStyles().Find(StyleIds::TextStaffSpaceFretnumbers);
    if (style)
        painter.DrawString({kMargin, height / 2}, String(row), painter.GetStyleFont(*style), 0);
    // The diagram is centred in what the number leaves free: for a width of 800, (160 + 800) / 2 =
    // 480.
    if (entry.frame)
        entry.frame->DrawFrame(
            painter, {(kNumberWidth + width) / 2, kMargin - GuitarFrame::kGridAbovePoint});
}
