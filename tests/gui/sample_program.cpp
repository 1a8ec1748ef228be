/*
 * Runs a small MDI program whose windows show in their titles what reached them. RunSampleProgram
 * hands a factory to WinMain; the application it makes builds the frame, sets the shortcut keys
 * and runs the message loop until the frame closes. Menu, toolbar and keys use the same command
 * numbers, and the toolbar passes its commands on to the frame's menu handler. Documents are
 * created on the heap and delete themselves when their window is destroyed, while the frame owns
 * its menu, bars and buttons.
 */
#include "gui/sample_program.h"

#include "core/containers/value_array.h"
#include "core/logging/exceptions.h"
#include "graphics/gui_font.h"
#include "graphics/memory_surface.h"
#include "gui/application/accelerator.h"
#include "gui/application/gui_application.h"
#include "gui/application/program_entry.h"
#include "gui/default_font.h"
#include "gui/frame/mdi_child_window.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/mdi_frame_window.h"
#include "gui/frame/status_bar.h"
#include "gui/menus/gui_menu.h"
#include "gui/menus/menu_owner.h"
#include "gui/surfaces/back_buffer.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/toolbar/bitmap_button.h"
#include "gui/toolbar/gui_toolbar.h"
#include "gui/toolbar/toolbar_owner.h"
#include "platform/menus.h"
#include "platform/window.h"

namespace {

// Writes what happened to it into its title, where tests read it.
class SampleDocument : public MDIChildWindow, DoubleBufferOwner {
public:
    SampleDocument(MDIFrameWindow* frame, const String& name)
        : MDIChildWindow(frame, name, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                         kNormal, true, kHorizontalBar | kVerticalBar),
          DoubleBufferOwner(*this, true), name_(name) {}

    // Draws the whole client area each time, whatever part of it needs painting.
    void OnPaint(WindowPaintSurface& window) override {
        const RECT client = GetClientRectangle();
        BufferedSurface surface(*GetBackBuffer(client.right, client.bottom), window,
                                window.GetPaintRect());
        surface.FillRect(client, GuiColors::White);
        for (int stave = 0; stave < 4; ++stave)
            for (int line = 0; line < 5; ++line) {
                const int y = 50 + stave * 80 + line * 8;
                surface.FillRect(RECT{30, y, client.right - 30, y + 1}, GuiColors::Black);
            }
        surface.DrawString(30, 30, name_, GetDefaultGuiFont(), GuiColors::Black);
    }
    // The lines end 30 before the right edge, so a new width changes the picture everywhere and
    // not just in the strip that was uncovered.
    void OnSize(int, int) override { Invalidate(); }
    void OnMouseDown(int button, KeyCode, int, int) override {
        // With the capture, moves outside the window still arrive until the button is released, so
        // a drag can report a negative x.
        CaptureMouse();
        Tell(u"down ", button);
    }
    void OnMouseMove(int, KeyCode, int x, int) override {
        if (HasCapture()) Tell(u"drag ", x);
    }
    bool OnMouseWheel(KeyCode, int amount, int, int) override {
        Tell(u"wheel ", amount);
        return true;
    }
    void OnMouseUp(int button, KeyCode, int, int) override {
        ReleaseMouse();
        Tell(u"up ", button);
    }
    void OnMouseDoubleClick(int button, KeyCode, int, int) override { Tell(u"double ", button); }
    bool OnKeyDown(KeyCode key, int) override {
        // Escape puts the bare name back, which gives a test a clean start before its next input.
        if (key.GetKey() == VK_ESCAPE)
            SetText(name_);
        else if (key.GetKey() > VK_MENU)
            SetText(GetText() + u' ' + key.ToString());
        return true;
    }
    // Open keeps no pointer to the document, so it has to free itself here. It must therefore be
    // made with new, and nothing may touch it after this call.
    void OnDestroyed() override { delete this; }

private:
    void Tell(const WChar* what, int value) { SetText(GetText() + u' ' + what + String(value)); }

    String name_;
};

// Paints the four pictures of a button, each a 12 by 12 square on paper of 24 by 22. The third has
// grey ink whatever the colour given.
ButtonPictures PaintButton(GuiColor colour) {
    const auto paint = [](GuiColor paper, GuiColor ink) {
        const MemorySurface surface(24, 22);
        auto& canvas = const_cast<MemorySurface&>(surface);
        canvas.FillRect(RECT{0, 0, 24, 22}, paper);
        canvas.FillRect(RECT{6, 5, 18, 17}, ink);
        return surface.GetBitmap();
    };
    return {paint(0xD9D9D9, colour), paint(0xA0A0A0, colour), paint(0xD9D9D9, 0xB0B0B0),
            paint(0xF0F0F0, colour)};
}

class SampleFrame : public MDIFrameWindow, public MenuOwner, public ToolbarOwner {
public:
    SampleFrame() : MDIFrameWindow(u"Sample"), menu_(false), bar_(this, 2), status_(this) {
        BuildMenu();
        // Position 3, counted from 0, is the Window menu that BuildMenu adds last. A change to the
        // order of the menus must change this number too.
        SetFrameMenu(&menu_, 3);
        const std::pair<int, GuiColor> buttons[] = {
            {kSampleNew, 0x2060C0}, {kSampleTile, 0x208040}, {kSampleThrow, 0xC03020}};
        for (const auto& [command, colour] : buttons) {
            // buttons_ owns the buttons and the bar gets plain pointers. As buttons_ is declared
            // after bar_, the buttons are destroyed while the bar still exists.
            buttons_.push_back(std::make_unique<BitmapButton>(
                &bar_, nullptr, command, 0, 0, BitmapButton::kPush, PaintButton(colour)));
            buttons_.back()->SetText(u"Runs command " + String(command));
            buttons_.back()->SetToolTip(false);
            bar_.AddControl(buttons_.back().get());
            if (command == kSampleNew) bar_.AddSeparator();
        }
        bar_.SetHeights(28, 28);
        bar_.SetOwner(this);
        SetToolbar(&bar_);
        TVArray<int> edges(3);
        edges[0] = 200;
        edges[1] = 400;
        // The parts end at 200 and 400; -1 lets the last one reach to the right end of the bar.
        edges[2] = -1;
        status_.SetParts(edges);
        status_.SetText(0, u"Ready");
        status_.SetText(1, u"Bar 1 of 12");
        SetStatusBar(&status_);
        Open();
        Open();
    }

    // The number counts on and is not given back: after Sonata 3 was closed, the next document is
    // Sonata 4.
    void Open() { new SampleDocument(this, u"Sonata " + String(++documents_)); }

    // The bars are laid out first because their heights decide what is left for the documents.
    // With a toolbar of 30 and a status bar of 20, a height of 600 leaves 550, starting at 30.
    void OnSize(int width, int height) override {
        LayoutBars(width, height);
        const int top = bar_.GetHeight();
        GetClient()->SetBounds(0, top, width, height - top - status_.GetHeight());
    }

    void OnCommandLineReceived(const String& commandLine) override { SetText(commandLine); }

    // Answers true for a command it knows and false for others. The menu argument is not used,
    // which lets the toolbar share this method.
    bool MenuCommand(GuiMenu*, int command) override {
        switch (command) {
        case kSampleNew:
            Open();
            return true;
        case kSampleClose:
            // There is no active window once the last document is closed; the command then does
            // nothing but still counts as handled.
            if (const HWND active = GetClient()->GetActive()) SendMessage(active, WM_CLOSE, 0, 0);
            return true;
        case kSampleQuit:
            SendMessage(GetHandle(), WM_CLOSE, 0, 0);
            return true;
        case kSampleThrow:
            // Leaves the handler by an exception on purpose, to show that the message loop
            // survives it.
            throw Exception(u"The score is out of tune.");
        case kSampleFullScreen:
            SetFullScreen(!IsFullScreen());
            return true;
        case kSampleTile:
            GetClient()->TileVertically();
            return true;
        }
        return false;
    }
    bool ToolbarCommand(GuiToolbar*, int command, bool) override {
        return MenuCommand(&menu_, command);
    }

private:
    using Items = std::initializer_list<std::pair<int, const WChar*>>;
    // Appends a popup at the right end of the menu bar, which takes over its ownership. An item
    // without text becomes a separator, and its command number is ignored.
    void AddMenu(const WChar* title, Items items) {
        auto popup = std::make_unique<GuiMenu>(true);
        for (const auto& [command, text] : items) {
            if (text)
                popup->AppendItem(command, text);
            else
                popup->AppendSeparator();
        }
        menu_.InsertPopup(menu_.ItemCount(), std::move(popup), title);
    }
    void BuildMenu() {
        menu_.SetOwner(this);
        // The text behind the tab is just a label. Ctrl+N and Ctrl+U work through the table in
        // Run, whereas Ctrl+F4 has no entry there.
        AddMenu(u"&File", {{kSampleNew, u"&New\tCtrl+N"},
                           {kSampleClose, u"&Close\tCtrl+F4"},
                           {0, nullptr},
                           {kSampleQuit, u"&Quit"}});
        AddMenu(u"&Edit", {{kSampleThrow, u"&Tune"}});
        AddMenu(u"&View", {{kSampleFullScreen, u"&Full screen\tCtrl+U"}});
        AddMenu(u"&Window", {{kSampleTile, u"&Tile"}});
    }

    GuiMenu menu_;
    GuiToolbar bar_;
    std::vector<std::unique_ptr<BitmapButton>> buttons_;
    StatusBar status_;
    int documents_ = 0;
};

class SampleApplication : public GuiApplication {
public:
    SampleApplication()
        : GuiApplication({u"Vellomar Software", u"Sample", u"Sample", u"Sample 1", u"Sample 1"}) {}

    void Run() override {
        SampleFrame frame;
        const ACCEL keys[] = {{FVIRTKEY | FCONTROL, 'N', kSampleNew},
                              {FVIRTKEY | FCONTROL, 'U', kSampleFullScreen}};
        const HACCEL table = CreateAcceleratorTable(keys, 2);
        const Accelerator accelerator(table);
        SetAccelerator(&accelerator, &frame);
        frame.Show();
        RunMessageLoop();
        // Both the accelerator and the frame are local to this method, so the application must let
        // go of them before they and the key table are destroyed.
        SetAccelerator(nullptr, nullptr);
        DestroyAcceleratorTable(table);
    }
    // A second copy ends at once and passes its command line to the first, where it arrives in the
    // frame's OnCommandLineReceived.
    bool AllowMultipleCopies() override { return false; }
};

} // namespace

int RunSampleProgram(int argumentCount, char** arguments) {
    ProgramParts parts;
    parts.createApplication = []() -> std::unique_ptr<GuiApplication> {
        return std::make_unique<SampleApplication>();
    };
    return WinMain(argumentCount, arguments, parts);
}
