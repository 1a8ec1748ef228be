/*
 * Shows a keypad of command buttons with a row of pages above it and a row of voices below, and
 * reports clicks to its listener without changing any state itself. The owner answers through
 * SetPage, SetButtonState and ShowVoiceFlags, which store the state and redraw what it touches.
 * Arrange turns the page into the list buttons_, which painting, clicks and tips all share, so a
 * button is found exactly where it is drawn.
 */
#include "toolwindows/tool_palette_control.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "graphics/graphic_surface.h"
#include "graphics/gui_bitmap.h"
#include "gui/default_font.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/rectangles.h"
#include "score/bars/bar_position.h"
#include "texts/tool_windows.h"

#include <algorithm>

namespace {

constexpr int kCell = 28; // pixels
constexpr int kPictureSize = 28;

// The numbers of pictures: that of the command and one of these.
constexpr int kPicturesUp = 6000;
constexpr int kPicturesDown = 8000;

constexpr GuiColor kFace = 0xEEEEEE;
constexpr GuiColor kPressedFace = 0xB4C9E2;
constexpr GuiColor kEdge = 0xA8A8A8;
constexpr GuiColor kInk = 0x353D48;

// Where the buttons of a page lie, in cells.
struct Cell {
    int button;
    int column;
    int row;
    int height = 1;
};
// Together they fill four columns and five rows without gaps: buttons 14 and 15 are two rows high,
// so the cells below them, in column 3 of rows 3 and 5, have no entry of their own.
constexpr Cell kCells[] = {{16, 0, 1}, {11, 1, 1}, {12, 2, 1},    {13, 3, 1}, {7, 0, 2},
                           {8, 1, 2},  {9, 2, 2},  {14, 3, 2, 2}, {4, 0, 3},  {5, 1, 3},
                           {6, 2, 3},  {1, 0, 4},  {2, 1, 4},     {3, 2, 4},  {15, 3, 4, 2},
                           {0, 0, 5},  {17, 1, 5}, {10, 2, 5}};
constexpr int kVoiceRow = 6;
constexpr int kInRow = 5; // pages, and voices with all of them

// The narrow buttons of the first and last row.
RECT NarrowCell(int index, int row) {
    // Both edges come from the same division, so neighbours meet without gap or overlap when the
    // width isn't a multiple of five: 112 pixels would give edges at 0, 22, 44, 67, 89 and 112.
    return {index * ToolPaletteControl::kWidth / kInRow, row * kCell,
            (index + 1) * ToolPaletteControl::kWidth / kInRow, (row + 1) * kCell};
}

bool IsPage(int command) {
    return command >= Command::KeypadPage1 && command <= Command::KeypadPage5;
}
// Relies on the commands being numbered in a row, with the one for all voices directly before that
// of voice 1; LabelOf and IsDown count on it too.
bool IsVoice(int command) {
    return command >= Command::AllVoicesButton && command <= Command::Voice4Button;
}

// Empty: the button has a picture.
String LabelOf(int command) {
    if (IsPage(command)) return String(command - Command::KeypadPage1 + 1);
    if (command == Command::AllVoicesButton) return ResId(Texts::AllVoices).GetString();
    return IsVoice(command) ? String(command - Command::AllVoicesButton) : String();
}

} // namespace

ToolPaletteControl::ToolPaletteControl(EventWindow* parent, ToolPaletteControlCallback& listener,
                                       int id)
    : CustomControl(parent, String(), id, 0, 0, kWidth, kHeight), listener_(listener) {
    Arrange();
    SetToolTip(true);
}

// Must run after each change of page_, which decides the commands of the middle cells. It refills
// buttons_, so pointers from FindButton don't outlast it.
void ToolPaletteControl::Arrange() {
    buttons_.clear();
    for (int i = 0; i < KeypadPages::kPages; ++i)
        buttons_.push_back({Command::KeypadPage1 + i, NarrowCell(i, 0)});
    for (const Cell& cell : kCells)
        buttons_.push_back({KeypadPages::GetCommand(page_, cell.button),
                            {cell.column * kCell, cell.row * kCell, (cell.column + 1) * kCell,
                             (cell.row + cell.height) * kCell}});
    for (int i = 0; i < kInRow; ++i) // all of them stand behind the fourth
        buttons_.push_back({i < 4 ? Command::Voice1Button + i : Command::AllVoicesButton,
                            NarrowCell(i, kVoiceRow)});
}

void ToolPaletteControl::SetPage(int page) {
    if (page == page_) return;
    page_ = page;
    Arrange();
    Invalidate();
}

// --- States ---

bool ToolPaletteControl::IsDown(int command) const {
    // Page and voice buttons follow page_ and voices_; what SetButtonState stores counts for the
    // others alone.
    if (IsPage(command)) return command - Command::KeypadPage1 == page_;
    // Has to come before IsVoice, which includes this command: the shift below would be by a
    // negative number.
    if (command == Command::AllVoicesButton) return voices_ == kAllVoices;
    // Bit 0 is voice 1: with flags 5, voices 1 and 3 are down.
    if (IsVoice(command)) return voices_ >> (command - Command::Voice1Button) & 1;
    return down_.contains(command);
}

void ToolPaletteControl::SetButtonState(int command, bool isDown) {
    if (down_.contains(command) == isDown) return;
    if (isDown)
        down_.insert(command);
    else
        down_.erase(command);
    // The command may be on another page; then its state is just kept in down_ and shows once
    // SetPage brings the button up.
    for (const Button& button : buttons_)
        if (button.command == command) Redraw(button.place, false);
}

void ToolPaletteControl::ShowVoiceFlags(uint8_t voices) {
    if (voices == voices_) return;
    voices_ = voices;
    // The whole row, since the button for all voices depends on the same flags.
    Redraw({0, kVoiceRow * kCell, kWidth, kHeight}, false);
}

// --- Painting ---

void ToolPaletteControl::DrawButton(GraphicSurface& surface, const Button& button) {
    const RECT& place = button.place;
    const bool isDown = IsDown(button.command);
    const int middle = (place.left + place.right) / 2;
    const int height = (place.top + place.bottom) / 2;
    surface.FillRect(place, isDown ? kPressedFace : kFace);
    const String label = LabelOf(button.command);
    if (label.IsNotEmpty()) {
        const GuiFont& font = GetDefaultGuiFont();
        const TextExtent extent = font.MeasureString(surface, label);
        surface.DrawString(middle - extent.width / 2, height + extent.height / 2, label, font,
                           kInk);
    } else if (button.command != Command::None) {
        // A command numbered 120 would take picture 6120 when up and 8120 when down. Cells with
        // Command::None get neither picture nor label, just the face.
        surface.DrawBitmap(
            GetCachedBitmap(ResId(button.command + (isDown ? kPicturesDown : kPicturesUp))),
            middle - kPictureSize / 2, height - kPictureSize / 2, 0, 0, kPictureSize, kPictureSize);
    }
    // Right and lower edges suffice, as the neighbours to the left and above draw theirs; lines
    // between buttons stay one pixel wide.
    surface.FillRect(RECT{place.right - 1, place.top, place.right, place.bottom}, kEdge);
    surface.FillRect(RECT{place.left, place.bottom - 1, place.right, place.bottom}, kEdge);
}

void ToolPaletteControl::OnPaint(WindowPaintSurface& surface) {
    for (const Button& button : buttons_)
        DrawButton(surface, button);
}

// --- The mouse ---

const ToolPaletteControl::Button* ToolPaletteControl::FindButton(POINT at) const {
    const auto found = std::find_if(buttons_.begin(), buttons_.end(), [&](const Button& each) {
        return platform::Contains(each.place, at);
    });
    // Cells without a command count as empty space, so they give neither clicks nor tips.
    return found == buttons_.end() || found->command == Command::None ? nullptr : &*found;
}

void ToolPaletteControl::OnMouseDown(int button, KeyCode, int x, int y) {
    const Button* const found = button == kLeftButton ? FindButton({x, y}) : nullptr;
    // The listener may change the page during this call, which refills buttons_, so found must not
    // be used after it.
    if (found) listener_.PaletteButtonUsed(found->command);
}

// The second of two quick clicks counts too.
void ToolPaletteControl::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

String ToolPaletteControl::GetToolTipText(POINT client) {
    const Button* const found = FindButton(client);
    return found ? listener_.GetPaletteTip(found->command) : String();
}
