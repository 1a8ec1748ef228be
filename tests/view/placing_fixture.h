/*
 * Gives tests a score with eight crotchets in bars 1 and 2, and ways to select in it, send
 * commands to the view and read back what changed. The constructor enters the music by mouse and
 * keys, so these must work before a test built on it can pass. Lines, barlines and breaks are read
 * as short strings that can be compared whole.
 */
#pragma once

#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/lines/line.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "view/commands/score_view_commands.h"
#include "view/editing_fixture.h"

// Two bars of crotchets, C to C, and empty ones after them.
class PlacingTest : public EditingTest {
protected:
    PlacingTest() {
        // The click is at 512, yet the notes begin at 0, as the bar is still empty. The first N
        // starts note input and the last one ends it.
        Click(PointAt(1, 512, 0));
        Type("N5CDEFGABCN");
        Key(VK_ESCAPE);
    }
    // "bar position length", of lines with the selected end.
    std::string Lines() {
        std::string lines;
        // The system stave comes last, so its lines follow those of stave 0. Two spaces part the
        // entries, as in "1 256 256  1 512 256", and no lines give an empty string.
        for (int stave : {0, Music::kSystemStaveNumber}) {
            for (int bar = 0; bar <= music.GetNumBars(); ++bar) {
                for (const Item* item : music.GetStave(stave).GetBarAt(bar)->Items()) {
                    if (!item->IsLine()) continue;
                    if (!lines.empty()) lines += "  ";
                    lines += std::to_string(bar) + " " + std::to_string(item->Position()) + " " +
                             std::to_string(static_cast<const Line*>(item)->GetDuration());
                }
            }
        }
        return lines;
    }
    // Both ends are on stave 0. Positions may be kBarStart and kBarEnd, to take whole bars.
    void SelectNotes(int fromBar, int from, int toBar, int to) {
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectRange(SelectionRange(0, fromBar, from, 0, toBar, to), edit);
    }
    // "bar position type", of barlines that are no ordinary ones.
    std::string Barlines() {
        std::string lines;
        for (int bar = 0; bar <= music.GetNumBars(); ++bar) {
            for (const Item* item : music.GetSystemStave().GetBarAt(bar)->Items()) {
                if (item->TypeId() != TypeCode::SpecialBarline) continue;
                const auto type = static_cast<const SpecialBarline*>(item)->GetBarlineType();
                // Type 0 at the start of bar 4 gives "4 start 0".
                const char* const place = item->Position() == kBarEnd     ? " end "
                                          : item->Position() == kBarStart ? " start "
                                                                          : " inside ";
                if (!lines.empty()) lines += "  ";
                lines += std::to_string(bar) + place + std::to_string(static_cast<int>(type));
            }
        }
        return lines;
    }
    // What the user chose for the ends of bars 1 to 8, as the numbers of BarBreak.
    std::string Breaks() {
        std::string breaks;
        // Nothing parts the numbers, so with one digit each the character at index 2 belongs to
        // bar 3.
        for (int bar = 1; bar <= music.GetNumBars(); ++bar)
            breaks +=
                std::to_string(static_cast<int>(music.GetScoreBar(bar).GetOwnBreak(kFullScore)));
        return breaks;
    }
    void SelectBarline(int bar) {
        const ScopedEdit edit(music, u"Select");
        SystemStave& stave = music.GetSystemStave();
        music.GetSelectionList().SelectItem(stave, *stave.GetBarAt(bar), music.GetScoreBar(bar), 0,
                                            edit);
    }
    const System& FirstSystem() { return view->GetPage(0)->GetSystem(0); }
    // Goes straight to the view, without asking its owner.
    bool Do(int command) { return DoViewCommand(*view, command); }
};
