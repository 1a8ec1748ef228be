/*
 * Lets the user mark a rectangle on a page and puts what is drawn there on the clipboard as a
 * picture. Starting the tool turns a selected passage into the rectangle, which the view's mouse
 * editor holds; copying reads it from there. Copying cuts it to one page, converts page units to
 * dots, paints the page on white and hands the picture over. Heights grow upwards: the top of a
 * rectangle is its larger value.
 */
#include "view/commands/picture_commands.h"

#include "document/score.h"
#include "document/score_data_cache.h"
#include "graphics/smoothing.h"
#include "gui/clipboard.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/geometry/view_transform.h"
#include "view/painting/page_picture.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/graphic_selection_tool.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMmPerInch = 25.4;
constexpr uint32_t kSmoothing =
    SmoothsDiagonalLines | SmoothsPolygons | SmoothsCurves | SmoothsAllText | SmoothsTextLikeSystem;

constexpr int kRoomForSigns = 96; // above and below a passage, in 1/32 spaces

// All of it, or what stands on its first system when it goes on to another page.
ScoreRect GetPassageArea(const ScoreGeometry& geometry) {
    const ScoreRect start = geometry.GetSelectionRect(ScoreGeometry::SelectionStart);
    const ScoreRect whole = geometry.GetSelectionRect(ScoreGeometry::WholeSelection);
    const ScoreRect page = geometry.GetPageRect(geometry.GetPageAtX(start.CentreX()));
    // A passage that leaves the page of its start is cut down to that start, as copying takes one
    // page only. The margin of 96 units is 3 spaces: a top at 1000 goes up to 1096, a bottom at
    // 400 down to 304.
    ScoreRect area = page.Contains(whole) ? whole : start;
    area.top += kRoomForSigns;
    area.bottom -= kRoomForSigns;
    return area;
}

} // namespace

// A passage that is selected becomes the rectangle.
void StartGraphicSelection(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange()) {
        // Measured from the selection, so this has to come before the passage is cleared.
        const ScoreRect area = GetPassageArea(view.GetGeometry());
        selection.Clear(view.BeginEdit(Texts::Deselect));
        view.GetMouseEditor().SetGraphicRectangle(area);
    }
    const EditContext edit(view.GetPart(), nullptr);
    owner.SetTool(std::make_unique<GraphicSelectionTool>(view.GetPart(), owner), edit);
    view.RepaintFeedback();
}

bool HasGraphicSelection(ScoreView& view) {
    const Tool* const tool = view.GetOwner().GetTool();
    return tool && tool->ShowsGraphicRectangle() &&
           view.GetMouseEditor().GetGraphicRectangle().IsValid();
}

void CopyGraphicSelection(ScoreView& view) {
    const BusyCursor busy;
    const ScoreGeometry& geometry = view.GetGeometry();
    const ScoreRect drawn = view.GetMouseEditor().GetGraphicRectangle().GetArea();
    const int index = geometry.GetPageAtX(drawn.CentreX());
    const Page* const page = view.GetPage(index);
    const ScoreRect sheet = geometry.GetPageRect(index);
    // What hangs over the edge of the sheet is cut off: from 5500 to 6400 on a sheet that ends at
    // 6000, 500 units remain. With no overlap the width or height is zero or less, which is
    // refused below.
    const ScoreRect area = {std::max(drawn.left, sheet.left), std::min(drawn.top, sheet.top),
                            std::min(drawn.right, sheet.right),
                            std::max(drawn.bottom, sheet.bottom)};
    if (!page || area.Width() <= 0 || area.Height() <= 0)
        return view.ShowTextMessage(Texts::NoMusicThere);

    const MusicOptions& rules = view.GetMusic().GetEngravingRules();
    const PartSelection& part = view.GetPart();
    const ViewOptions& options = view.GetOwner().GetViewOptions();
    // 254 dots per inch are 10 per mm. A page 200 mm and 8000 units wide then gets 10 * 200 / 8000
    // = 0.25 dots per unit.
    const double dotsPerMm = options.copiedDotsPerInch / kMmPerInch;
    const double dotsPerUnit = dotsPerMm * rules.GetPageWmm(part) / rules.GetPageW(part.part);
    const auto zoom = static_cast<float>(dotsPerUnit * ViewTransform::kUnitsPerPixel);
    // Both rectangles move by the same amount, which puts the lower left corner of the sheet at
    // the origin.
    PagePicture picture(sheet.MovedBy(-sheet.left, -sheet.bottom),
                        area.MovedBy(-sheet.left, -sheet.bottom), zoom);
    if (!picture.IsUsable()) return view.ShowTextMessage(Texts::CannotCopyPicture);
    picture.GetPaper().FillRect(RECT{0, 0, picture.GetWidth(), picture.GetHeight()},
                                GuiColors::White);

    ScoreDataCache times(view.GetScore());
    const uint32_t flags = options.copiesInBlack ? PrintPainting : PrintPainting | PaintsOwnColours;
    MusicPainter painter(part, flags, options);
    painter.SetTextQuality(kSmoothing);
    painter.AttachMusic(&view.GetMusic());
    painter.SetTimes(&times);
    DrawnRegionList regions;
    picture.DrawPage(*page, painter, regions);
    // Dots per metre: 10 per mm become 10000.
    const auto density = static_cast<int>(std::lround(dotsPerMm * 1000));
    if (!Clipboard(&view).CopyPicture(picture.GetSurface(), density))
        return view.ShowTextMessage(Texts::CannotCopyPicture);
    // The copy has worked by now, so this message is a hint and not a refusal.
    if (!Clipboard::IsPictureShared()) view.ShowTextMessage(Texts::PictureNeedsXclip);
}
