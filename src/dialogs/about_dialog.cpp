/*
 * Shows a picture with the version line painted over it, in a dialog as large as the picture. The
 * control made in BuildControls fills the client area, so it hands its clicks to the dialog. A
 * click with whichever button, or a command, ends the dialog with true.
 */
#include "dialogs/about_dialog.h"

#include "core/resources/resource_number.h"
#include "graphics/gui_bitmap.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/gdi.h"

namespace {

constexpr int kPicture = 12;

// It refers to the dialog and the picture without owning them, so both must outlive it; the line
// is its own copy.
class AboutBitmapControl : public CustomControl {
public:
    AboutBitmapControl(AboutDialog& dialog, const GuiBitmap& picture, const String& line, int width,
                       int height)
        : CustomControl(&dialog, String(), kPicture, 0, 0, width, height), dialog_(dialog),
          picture_(picture), line_(line) {}

    void OnPaint(WindowPaintSurface& surface) override {
        constexpr int left = 5, aboveEdge = 20, fontSize = 10;
        const RECT client = GetClientRectangle();
        surface.DrawBitmap(picture_, 0, 0, 0, 0, client.right, client.bottom);
        FontSpec spec;
        spec.faceName = u"Verdana";
        spec.size = fontSize;
        surface.SetTextAlign(TA_LEFT | TA_TOP);
        // The text hangs from its top edge, so in a client area 300 high it begins at 280.
        surface.DrawString(left, client.bottom - aboveEdge, line_, GuiFont(spec), GuiColors::White);
    }
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override {
        dialog_.OnMouseDown(button, modifiers, x, y);
    }

private:
    AboutDialog& dialog_;
    const GuiBitmap& picture_;
    const String line_;
};

} // namespace

AboutDialog::AboutDialog(GuiWindow* parent, const String& versionLine)
    : GuiDialog(ResId(130_dialog), parent), versionLine_(versionLine) {}

AboutDialog::~AboutDialog() = default;

// Without a button, nothing else would hear the keys.
bool AboutDialog::OnInitDialog() {
    GuiDialog::OnInitDialog();
    picture_->SetFocus();
    // By the convention of WM_INITDIALOG, false says that the focus has been set here and should
    // stay.
    return false;
}

void AboutDialog::BuildControls() {
    const GuiBitmap& picture = GetCachedBitmap(ResId(503_picture));
    int width = 0, height = 0;
    picture.GetSize(width, height);
    // The size has to be set before the dialog is centred, or it would be centred by its former
    // size.
    SetClientSize(width, height);
    picture_ = std::make_unique<AboutBitmapControl>(*this, picture, versionLine_, width, height);
    CentreOnParent();
}

// Return and Esc come as buttons that it doesn't have.
bool AboutDialog::OnCommand(int, int, HWND) {
    EndModal(true);
    return false;
}

void AboutDialog::OnMouseDown(int, KeyCode, int, int) {
    EndModal(true);
}
