/*
 * Runs a whole application around one maximized view of a sample score. RunViewProgram stores the
 * counts and gives WinMain a factory; the application made by it builds the frame, whose
 * constructor turns the counts into a score, and then runs the message loop.
 */
#include "view/view_program.h"

#include "gui/application/gui_application.h"
#include "gui/application/program_entry.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/mdi_frame_window.h"
#include "view/plain_view_owner.h"
#include "view/sample_score.h"

namespace {

// Set before WinMain is called: the factory captures nothing and the frame takes no arguments, so
// the counts reach it from here.
int staveCount = 0;
int barCount = 0;

class ViewFrame : public MDIFrameWindow {
public:
    ViewFrame() : MDIFrameWindow(u"Views"), owner_(MakeSampleScore(staveCount, barCount)) {
        ScoreView::Settings settings;
        settings.isMaximized = true;
        new ScoreView(this, owner_, owner_, settings);
    }
    void OnSize(int width, int height) override { GetClient()->SetBounds(0, 0, width, height); }

private:
    PlainViewOwner owner_;
};

class ViewApplication : public GuiApplication {
public:
    ViewApplication()
        : GuiApplication({u"Vellomar Software", u"Views", u"Views", u"Views 1", u"Views 1"}) {}
    void Run() override {
        ViewFrame frame;
        frame.Show();
        RunMessageLoop();
    }
};

} // namespace

int RunViewProgram(int staves, int bars) {
    staveCount = staves;
    barCount = bars;
    char name[] = "views";
    char* arguments[] = {name};
    ProgramParts parts;
    parts.createApplication = []() -> std::unique_ptr<GuiApplication> {
        return std::make_unique<ViewApplication>();
    };
    return WinMain(1, arguments, parts);
}
