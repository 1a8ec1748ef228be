/*
 * Lets a gtest test work a score view as a user would and check the outcome as text. The
 * constructor hands a score to the owner and opens a view on it in a frame. Helpers turn bars and
 * drawn items into pixel points, feed these and key codes to the view's handlers, and read the
 * score back through Bar, Selected and CountSteps. Click, Drag and Key call the view directly,
 * while Drive goes through the message queue.
 */
#pragma once

#include "gui/application/gui_framework.h"
#include "gui/application/gui_timer.h"
#include "platform/display/control_commands.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "score/bars/bar_editor.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/real_texts.h"
#include "support/score_text.h"
#include "view/editing_owner.h"
#include "view/geometry/score_geometry.h"
#include "view/sample_score.h"
#include "view/score_view.h"
#include "view/view_frame.h"

#include <gtest/gtest.h>

#include <cstdlib>

// Empty 4/4 bars of a treble stave in a window, with mouse and keyboard.
class EditingTest : public testing::Test {
protected:
    // MakeScore is evaluated before the delegated constructor begins, when texts, framework and
    // the other members do not exist yet, so it has to stay static and do without them.
    explicit EditingTest(int staves = 1, int bars = 8) : EditingTest(MakeScore(staves, bars)) {}
    explicit EditingTest(std::unique_ptr<Score> score) : owner(std::move(score)) {
        frame.SetSize(760, 420); // smaller pictures are drawn faster
        ScoreView::Settings settings;
        settings.isMaximized = true;
        view = new ScoreView(&frame, owner, owner, settings);
        owner.SetCurrentView(*view);
        Paint();
    }
    static std::unique_ptr<Score> MakeScore(int staves, int bars) {
        std::unique_ptr<Score> score = MakeSampleScore(staves, bars);
        Music& music = score->GetMusic();
        const EditContext building;
        for (const auto& stave : music.Staves())
            for (int bar = 1; bar <= bars; ++bar)
                BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), building)
                    .ClearVoices(true, true, kAllVoices);
        // Clearing the voices changes what the bars hold, so they are spaced anew from the start
        // of bar 1 to past the end of the last; PointAt reads its x from the result.
        Respacer(music, building).ResetRange({1, 0}, {bars, kPastBarEnd});
        return score;
    }

    void Paint() { UpdateWindow(view->GetHandle()); }
    std::string Bar(int bar, int stave = 0) {
        return BarText(*music.GetStaveAt(stave).GetBarAt(bar));
    }
    std::string Selected() {
        return Utf8Buffer(TextRef(music.GetSelectionList().Describe())).Chars();
    }

    // --- The mouse: at a position of a bar, so many half spaces above the middle of the stave ---

    POINT PointAt(int bar, int position, int halfSpaces, int stave = 0) {
        const ScoreGeometry& geometry = view->GetGeometry();
        constexpr int halfNotehead = 20;
        constexpr int halfSpace = 16;
        const int page = geometry.GetPageRect(geometry.GetPageIndexOfBar(bar)).left;
        const int x =
            music.GetScoreBar(bar).GetXForPosition(kFullScore, position, true) + halfNotehead;
        // y grows upwards in score units, 32 to a space: halfSpaces 4 adds 64 and lands on the top
        // line of a five-line stave, -4 on the bottom one.
        const int y = geometry.GetStaveCentreY(stave, bar) + halfSpaces * halfSpace;
        return view->GetViewTransform().ScoreToPixel({page + x, y});
    }
    // The middle of something that is drawn.
    POINT PointOn(const Editable& item) {
        Paint();
        const auto [page, region] = view->FindRegionOf(item);
        // An item without a region gives {-1, -1}, which Click would still send on, so a test has
        // to make sure that the item is drawn.
        if (!region) return {-1, -1};
        return view->GetViewTransform().ScoreToPixel(
            {page->x + (region->left + region->right) / 2, (region->top + region->bottom) / 2});
    }
    POINT PointOnRestOfBar(int bar) {
        return PointOn(*music.GetStaveAt(0).GetBarAt(bar)->FindItem(TypeCode::BarRest, 0, 0));
    }
    void Click(POINT at, int button = kLeftButton, KeyCode keys = KeyCode()) {
        view->OnMouseDown(button, keys, at.x, at.y);
        view->OnMouseUp(button, keys, at.x, at.y);
    }
    // Slow drags move things, quick ones do not.
    void Drag(POINT from, POINT to, KeyCode keys = KeyCode(), int milliseconds = 0) {
        view->OnMouseDown(kLeftButton, keys, from.x, from.y);
        if (milliseconds > 0) SleepMs(milliseconds);
        const POINT middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
        view->OnMouseMove(kLeftButton, keys, middle.x, middle.y);
        view->OnMouseMove(kLeftButton, keys, to.x, to.y);
        view->OnMouseUp(kLeftButton, keys, to.x, to.y);
    }
    int CountSteps() const { return music.GetHistory().UndoSteps().GetCount(); }
    void Key(uint32_t key) { view->OnKeyDown(KeyCode(key), 1); }
    // The characters serve as key codes unchanged, so letters must be capitals: "N5C" presses N, 5
    // and C, but 'c' is the code of a number pad key and '.' that of VK_DELETE.
    void Type(const char* letters) {
        for (const char* letter = letters; *letter; ++letter)
            Key(static_cast<uint32_t>(*letter));
    }
    // As a user does: the keys go where the focus is.
    void Drive(std::initializer_list<const char*> commands) {
        for (const char* command : commands) {
            platform::RunCommand(command);
            MSG message;
            // Empties the queue without waiting, so that one command's messages are handled before
            // the next command runs.
            while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
        }
    }
    void SavePicture(const char* name) {
        Paint();
        if (const char* const folder = std::getenv("PICTURES"))
            platform::RunCommand(std::string("png ") + folder + "/" + name + ".png");
    }

    const RealTexts texts;
    struct Framework {
        Framework() { StartGuiFramework(); }
    } framework;
    // Must stay above frame and music: music is bound to its score, and the view, which was given
    // this owner, goes with frame while the owner still lives.
    EditingOwner owner;
    ViewFrame frame; // goes first, with the view
    Music& music = owner.GetMusic();
    ScoreView* view = nullptr;
};
