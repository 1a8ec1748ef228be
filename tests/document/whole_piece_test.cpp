// Bars come and go, and the rest of the piece stays as it was: what is heard, what is in force,
// which notes lines begin and end at, and the order of the repeats. SEED, ROUNDS and SCORE in the
// environment make other runs.
#include "core/files/disk_file.h"
#include "document/noticed_music.h"
#include "document/score.h"
#include "document/score_file.h"
#include "playback/order/performance_order.h"
#include "playback/render/midi_renderer.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/passage_filler.h"
#include "score/edits/item_placer.h"
#include "score/edits/selection_editor.h"
#include "score/edits/whole_bars.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lines/line_kinds.h"
#include "score/lines/lines_over_bars.h"
#include "score/lines/repeat_time_line.h"
#include "score/lines/slur.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_state.h"
#include "score/text/system_text_item.h"
#include "score/undo/edit_history.h"
#include "support/score_text.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <set>

namespace {

// Makes random edits to a piece and checks after each one that the bars outside the edit are as
// they were. The test adds repeats and long lines, takes a Piece with LookAt, and then in each
// round lets EditOnce pick an edit, takes a second Piece and hands both to Compare. An edit
// returns a Change that tells what it was allowed to alter. Bars and lines are followed by their
// address, so bar numbers may shift. A rewrite for a new time has a check of its own, in which
// DescribeMusic, DescribeStave and AddSounds turn the music into text before and after.
struct Sound {
    int32_t start;
    // Moves on with each tied note that joins the sound.
    int32_t end;
    int voice;
    int pitch;
    // Belongs to the last note that joined, so it tells whether the sound can still go on.
    bool isTied;
    auto operator<=>(const Sound&) const = default;
};

// Notes that are tied are one sound.
void AddSounds(const NoteRest& chord, int32_t start, int32_t end, std::vector<Sound>& sounds) {
    // Chords have to come in order of time, because a note can only join a sound that is already
    // in the list. Two tied notes, 0 to 256 and 256 to 512, become one sound from 0 to 512. A
    // grace note never continues a sound, but a tied one ends where it starts, so the main note at
    // the same time can continue it.
    for (const Note& note : chord.Notes()) {
        const auto before = std::ranges::find_if(sounds, [&](const Sound& one) {
            return one.isTied && one.end == start && one.voice == chord.Voices() &&
                   one.pitch == note.Chrom2() && !chord.IsGraceNote();
        });
        if (before == sounds.end()) {
            sounds.push_back({start, end, chord.Voices(), note.Chrom2(), note.IsTied()});
        } else {
            before->end = end;
            // Without this a chain of three tied notes would stop at the second one, or a later
            // note of the same pitch would join a sound that is over.
            before->isTied = note.IsTied();
        }
    }
}

// Only a chord that starts exactly at this time counts. A rest there, a note that merely sounds
// on, or a time outside the bars gives false.
bool IsNoteAt(const StaveBase& stave, int32_t time) {
    const BarPlace place = stave.GetMusic().PositionToBar(time);
    const Bar* const bar = stave.GetBarAt(place.bar);
    return bar && std::ranges::any_of(bar->Items(), [&](const Item* item) {
               const auto* const chord = dynamic_cast<const NoteRest*>(item);
               return chord && chord->Position() == place.position && chord->HasNotes();
           });
}

// What is heard and what else stands in some bars, by its time from the first one.
std::string DescribeStave(const StaveBase& stave, int firstBar, int endBar) {
    // Takes the bars from firstBar up to but not including endBar. Times are counted from the
    // start of firstBar, so the text doesn't depend on what comes before, nor on where the
    // barlines in between fall.
    const Music& music = stave.GetMusic();
    const int32_t start = music.GetBarStartPosition(firstBar);
    const int32_t end = music.GetBarStartPosition(endBar);
    std::vector<Sound> sounds;
    // Sorts by text and keeps duplicates. Two descriptions are therefore equal when the same
    // things stand at the same times, whichever bar holds them and in whatever order.
    std::multiset<std::string> lines;
    for (int i = firstBar; i < endBar; ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        const int32_t barStart = bar.GetStartPosition() - start;
        for (const Item* const item : bar.Items()) {
            const int type = item->TypeId();
            const int32_t at = ResolveBarPosition(item->Position(), barStart, bar.GetLength());
            // The last bar can be longer than its music, and what ends it goes along.
            const bool endsMusic = i == endBar - 1 && item->Position() == kBarEnd;
            // Bar rests, tuplets, endings and time signatures are left out below, so new bars may
            // have others without a difference in the text. A rest comes in here too, but it has
            // no notes to add.
            if (type == TypeCode::NoteRest) {
                const auto& chord = static_cast<const NoteRest&>(*item);
                AddSounds(chord, at,
                          chord.IsGraceNote() ? at : barStart + bar.GetNoteRestEnd(chord), sounds);
            } else if (type != TypeCode::BarRest && type != TypeCode::Tuplet &&
                       type != TypeCode::RepeatTimeLine && type != TypeCode::TimeSignature &&
                       !endsMusic) {
                const auto* const line = dynamic_cast<const Line*>(item);
                const int32_t to = at + (line ? line->GetDuration() : 0);
                const bool endsOnNote = line && EndsOnNote(*line);
                // A line that ends on a note needs that note inside the bars, while another may
                // end right at their end. With 2048 units of music, a line to 2048 that ends on a
                // note gives 2048 + 1 > 2048 and is "beyond"; one that doesn't is written with its
                // 2048.
                const bool goesOn = to + endsOnNote > end - start;
                if (endsOnNote && !IsNoteAt(stave, start + to)) continue; // it was deleted
                lines.insert(std::to_string(at) + " to " +
                             (goesOn ? "beyond" : std::to_string(to)) + ' ' +
                             Utf8Buffer(TextRef(item->TypeName())).Chars());
            }
        }
    }
    // Comes after the loop over the bars, because a tie over a barline can still move the end of a
    // sound.
    for (const Sound& sound : sounds)
        lines.insert(std::to_string(sound.start) + " to " + std::to_string(sound.end) + " voice " +
                     std::to_string(sound.voice) + " pitch " + std::to_string(sound.pitch) +
                     (sound.isTied ? " tied" : ""));
    std::string text;
    for (const std::string& line : lines)
        text += line + "\n";
    return text;
}

std::string DescribeMusic(const Music& music, int firstBar) {
    // Looked up at each call, since the same music can take another number of bars: four bars of
    // 4/4 are eight of 2/4.
    const int endBar = music.GetSystemStave().GetNextTimeSignatureBar(firstBar);
    std::string text;
    for (int i = Music::kSystemStaveNumber; i < music.GetNumStaves(); ++i)
        text += "stave " + std::to_string(i) + "\n" +
                DescribeStave(music.GetStave(i), firstBar, endBar);
    return text;
}

// What an edit may change besides the bars that come and go.
struct Change {
    std::string name;
    // Kept by address and not by number, because the edit that follows may move the bars.
    std::set<BarId> touched = {}; // bars with other contents
    bool changesSigns = false;    // a clef, key or time was meant to change
    bool changesOrder = false;    // repeats were in the bars
};

// The parameter is the name of an example score without its extension. SCORE takes the place of
// the parameter, so with it each instance of the test loads the same file.
class WholePiece : public testing::TestWithParam<const char*> {
protected:
    WholePiece() {
        const char* const name = std::getenv("SCORE");
        // The path is relative, so the tests have to run from the directory that has the data
        // folder.
        const std::string path =
            std::string("data/Example Scores/") + (name ? name : GetParam()) + ".vlm";
        ScoreInFile in{DiskFile(String::FromUtf8(path.c_str()))};
        score = std::make_unique<Score>(in);
    }
    Music& GetMusic() { return score->GetMusic(); }
    // Gives 0 to count - 1, and count must not be zero. The numbers of mt19937 are laid down by
    // the standard but the results of its distributions are not, so a plain remainder lets a seed
    // give the same picks with every library.
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    // Repeats with two endings, and lines over several bars, so that there is something to break.
    void AddLines() {
        Music& music = GetMusic();
        const ScopedEdit edit(music, u"Lines");
        ItemPlacer placer(music, edit);
        // The length is in bars and stops at the end of the piece. In a piece of 20 bars, a line
        // of 4 from bar 19 ends at min(23, 21) = 21, the end of bar 20. A line that would start
        // after the last bar is not added; the barlines below are placed without this check.
        const auto addLine = [&](StaveBase& stave, int bar, int length, auto line) {
            const int end = std::min(bar + length, music.GetNumBars() + 1);
            line->SetDurationRaw(music.GetBarStartPosition(end) - music.GetBarStartPosition(bar));
            if (end > bar) placer.Add(stave, bar, line);
        };
        SystemStave& system = music.GetSystemStave();
        const StyleTable<LineStyle>& styles = music.GetHouseStyle().LineStyles();
        placer.Add(system, 3, std::make_shared<SpecialBarline>(BarlineType::StartRepeat, 0));
        placer.Add(system, 6, std::make_shared<SpecialBarline>(BarlineType::EndRepeat, 0));
        // The house style has the endings, so each candidate is built just to ask it which passes
        // it is for. The first match is added; when there is none, the piece goes without that
        // ending.
        const auto addEnding = [&](int bar, int length, uint8_t passes) {
            for (const auto& style : styles) {
                const auto ending = std::make_shared<RepeatTimeLine>(0, 0, style.get());
                const bool isIt = style->Category == LineCategory::RepeatTimeLine &&
                                  ending->GetRepeatMarker() && ending->PlayTimes() == passes;
                if (isIt) return addLine(system, bar, length, ending);
            }
        };
        // The first ending covers bars 5 and 6, up to the second one in bar 7.
        addEnding(5, 2, 1);
        addEnding(7, 1, 2);
        for (int i = 0; i < music.GetNumStaves(); ++i) {
            addLine(music.GetStaveAt(i), 2 + i, 4, std::make_shared<PedalLine>(0, 1));
            addLine(music.GetStaveAt(i), 4 + i, 3, std::make_shared<OctavaLine>(0, 1));
        }
    }

    Change EditOnce() {
        // Spans the whole edit, whatever it consists of, because the test takes it back with a
        // single Undo.
        const ScopedEdit edit(GetMusic(), u"Edit");
        // Clearing, copying a passage on one stave and changing a sign have two chances in nine
        // each, the edits of whole bars one each.
        switch (Pick(9)) {
        case 0:
            return Create(edit);
        case 1:
            return Delete(edit, true);
        case 2:
        case 3:
            return Delete(edit, false);
        case 4:
            return CopyAndPaste(edit, true);
        case 5:
        case 6:
            return CopyAndPaste(edit, false);
        default:
            return ChangeSign(edit);
        }
    }

    void Compare(const Piece& before, const Piece& after, const Change& change) {
        const std::set<BarId> now(after.bars.begin(), after.bars.end());
        const std::set<BarId> old(before.bars.begin(), before.bars.end());
        // Bars that were created or deleted have nothing to be compared with. A bar that is
        // replaced by a new object counts as one of each.
        const auto isKept = [&](BarId bar) { return now.contains(bar) && old.contains(bar); };
        const auto neighbours = FindNeighbours(before, after, change);
        for (size_t i = 0; i < after.bars.size(); ++i) {
            const BarId bar = after.bars[i];
            if (!isKept(bar) || change.touched.contains(bar)) continue;
            SCOPED_TRACE("bar " + std::to_string(i + 1));
            // A new time goes on over empty bars.
            const size_t from = before.sounds.contains(bar) ? 0 : before.inForce.at(bar).find('|');
            if (!change.changesSigns) {
                EXPECT_EQ(before.inForce.at(bar).substr(from),
                          after.inForce.at(bar).substr(after.inForce.at(bar).size() -
                                                       before.inForce.at(bar).size() + from));
            }
            // Holds for changes of signs too: a new clef or key must not alter what is heard.
            EXPECT_EQ(SoundsOf(before, bar, neighbours), SoundsOf(after, bar, neighbours));
        }
        for (const auto& [line, ends] : before.lines) {
            // A line that lost a bar or lies over a touched one may change or go. The others must
            // still be the same objects, as they are looked up by address; an equal copy would
            // count as gone.
            const bool isWhole = std::ranges::all_of(
                ends.bars, [&](BarId bar) { return isKept(bar) && !change.touched.contains(bar); });
            if (!isWhole || !ends.first) continue;
            const auto same = after.lines.find(line);
            if (same == after.lines.end()) {
                ADD_FAILURE() << ends.name << " is gone";
                continue;
            }
            // New bars between two endings belong to the second one.
            if (line->TypeId() != TypeCode::RepeatTimeLine) {
                EXPECT_EQ(ends.first, same->second.first) << ends.name;
            }
            EXPECT_EQ(ends.last, same->second.last) << ends.name;
        }
        // Both orders are told in the numbers that the bars have after the edit. If a new bar
        // comes third among A, B and C, then A B C A before and A B new C A after both give 1 2 4
        // 1.
        const auto keptOrder = [&](const Piece& piece) {
            std::vector<long> order;
            for (const BarId bar : piece.order)
                if (isKept(bar))
                    order.push_back(std::ranges::find(after.bars, bar) - after.bars.begin() + 1);
            return order;
        };
        // An empty order on either side has nothing to compare.
        if (!change.changesOrder && !before.order.empty() && !after.order.empty()) {
            EXPECT_EQ(keptOrder(before), keptOrder(after));
        }
        EXPECT_EQ(before.head, after.head);
        EXPECT_LE(before.headGap, after.headGap); // what moves upwards gets room there
    }

    std::unique_ptr<Score> score;
    // Seeded at the start of the test, before the first Pick.
    std::mt19937 random_;

private:
    static std::set<BarId> FindNeighbours(const Piece& before, const Piece& after,
                                          const Change& change) {
        // Finds the bars that now follow another bar than before, or follow one with other
        // contents. When C goes from A B C D, B is followed by D instead of C, so D is a
        // neighbour. When a new bar comes between A and B, both it and B are.
        std::set<BarId> neighbours;
        // The first bar follows nothing, so the loop below can't find it when the bars before it
        // were deleted.
        if (before.bars.front() != after.bars.front()) neighbours.insert(after.bars.front());
        // Gives null for the last bar and for one that isn't in the piece. The null may end up in
        // the set, where it matches no bar.
        const auto follow = [](const Piece& piece, BarId bar) {
            const auto found = std::ranges::find(piece.bars, bar);
            return found == piece.bars.end() || found + 1 == piece.bars.end() ? nullptr : found[1];
        };
        for (const BarId bar : after.bars)
            if (follow(before, bar) != follow(after, bar) || change.touched.contains(bar))
                neighbours.insert(follow(after, bar));
        return neighbours;
    }
    // Notes that were tied to one in another bar may sound now, and those that are may not.
    static std::vector<std::string> SoundsOf(const Piece& piece, BarId bar,
                                             const std::set<BarId>& neighbours) {
        const auto found = piece.sounds.find(bar);
        if (found == piece.sounds.end()) return {};
        // A copy, since the same Piece is compared again for other bars.
        std::vector<std::string> sounds = found->second;
        // Each text begins with its time in the bar, so "0 " picks just the notes at its start,
        // the only ones that a tie from the bar before can reach.
        if (neighbours.contains(bar))
            std::erase_if(sounds, [](const std::string& note) { return note.starts_with("0 "); });
        return sounds;
    }

    void Touch(Change& change, int first, int last) {
        // Has to be called before the edit, while the numbers still mean the old bars. The end is
        // cut off at the last bar, because a paste can go on beyond it.
        for (int bar = first; bar <= std::min(last, GetMusic().GetNumBars()); ++bar)
            change.touched.insert(&GetMusic().GetScoreBar(bar));
    }
    bool HasRepeats(int first, int last) {
        for (int bar = first; bar <= std::min(last, GetMusic().GetNumBars()); ++bar) {
            // Repeats stand on the system stave, as barlines, endings or words, so the other
            // staves needn't be searched.
            for (const Item* const item : GetMusic().GetSystemStave().GetBarAt(bar)->Items()) {
                const auto* const text = dynamic_cast<const SystemTextItem*>(item);
                const bool isInstruction =
                    text && text->GetTextStyle()->GetId() == StyleIds::TextSystemRepeat;
                if (item->GetRepeatMarker() || isInstruction) return true;
            }
        }
        return false;
    }
    SelectionRange PickPassage(bool ofSystem) {
        const int first = 1 + Pick(GetMusic().GetNumBars());
        // One to three bars, fewer at the end: from bar 9 of 10, a pick of 2 gives min(11, 10) =
        // 10.
        const int last = std::min(first + Pick(3), GetMusic().GetNumBars());
        const int stave = ofSystem ? Music::kSystemStaveNumber : Pick(GetMusic().GetNumStaves());
        const int lastStave = ofSystem ? GetMusic().GetNumStaves() - 1 : stave;
        return SelectionRange(stave, first, kBarStart, lastStave, last, kBarEnd);
    }
    static std::string NameOf(const char* what, const SelectionRange& range) {
        return what + (" stave " + std::to_string(range.Staves().First())) + " bars " +
               std::to_string(range.GetStartBar()) + "-" + std::to_string(range.GetEndBar());
    }

    Change Create(const EditContext& edit) {
        // One more than the last bar is a choice too, and adds the bars at the end. No bar is
        // marked as touched, so the old ones must all stay as they were.
        const int bar = 1 + Pick(GetMusic().GetNumBars() + 1);
        const int count = 1 + Pick(3);
        InsertWholeBars(GetMusic(), bar, count, 1024, edit);
        return {.name = "create " + std::to_string(count) + " at " + std::to_string(bar)};
    }
    Change Delete(const EditContext& edit, bool wholeBars) {
        const SelectionRange range = PickPassage(wholeBars);
        // The range is asked for repeats before anything is deleted, as they couldn't be found
        // afterwards.
        const int first = range.GetStartBar();
        Change change{.name = NameOf(wholeBars ? "delete" : "clear", range),
                      .changesOrder = HasRepeats(first, range.GetEndBar())};
        // Cleared bars stay in the piece with other contents. Deleted ones are gone, and Compare
        // leaves them out by itself.
        if (!wholeBars) Touch(change, first, range.GetEndBar());
        // Keeps the piece from running out of bars over many rounds: at most three go at a time,
        // so at least nine are left. The Change returned here allows nothing, so Compare then
        // expects no difference at all.
        if (wholeBars && GetMusic().GetNumBars() < 12) return {.name = "nothing"};
        GetMusic().GetSelectionList().SelectRange(range, edit);
        SelectionEditor(GetMusic(), edit).Delete();
        return change;
    }
    Change CopyAndPaste(const EditContext& edit, bool wholeBars) {
        Music& music = GetMusic();
        const SelectionRange range = PickPassage(wholeBars);
        const int bar = 1 + Pick(music.GetNumBars());
        const int stave = wholeBars ? 0 : Pick(music.GetNumStaves());
        // Endings that are copied alone lead nowhere.
        if (wholeBars && HasRepeats(range.GetStartBar(), range.GetEndBar()))
            return {.name = "nothing"};
        Change change{.name = NameOf("copy", range) + " to stave " + std::to_string(stave) +
                              " bar " + std::to_string(bar)};
        music.GetSelectionList().SelectRange(range, edit);
        CopiedMusic copied;
        if (!CopySelection(music, edit, copied)) return {.name = "nothing"};
        music.GetSelectionList().Clear(edit);
        // Whole bars come in as new ones between the others, so no old bar may change. A passage
        // on one stave goes into the bars that are there.
        if (!wholeBars) {
            const int32_t end =
                music.GetBarStartPosition(bar) + copied.GetEnd() - copied.GetStart();
            // The end itself belongs to the next bar. For 2048 units pasted at 4096 the end is
            // 6144, and 6143 still lies in the last bar that gets notes.
            Touch(change, bar, music.PositionToBar(end - 1).bar);
        }
        Paster(music, edit).Paste(copied, {stave, bar, 0, false});
        return change;
    }
    Change Rewrite(int bar, std::shared_ptr<TimeSignature> time, const EditContext& edit) {
        const std::string name = "new bars from " + std::to_string(bar);
        // Must be taken before ChangeTime. When that returns false there is nothing to compare
        // here, and Compare does the rest.
        const std::string before = DescribeMusic(GetMusic(), bar);
        if (ChangeTime(GetMusic(), bar, std::move(time), edit)) {
            EXPECT_EQ(before, DescribeMusic(GetMusic(), bar)) << name;
        }
        return {.name = name, .changesSigns = true, .changesOrder = true};
    }
    Change ChangeSign(const EditContext& edit) {
        Music& music = GetMusic();
        HouseStyle& house = music.GetHouseStyle();
        const int bar = 1 + Pick(music.GetNumBars());
        // The start of the bar or a place inside it, because a sign that comes later leaves the
        // beginning of its bar as it was.
        const auto position = static_cast<int16_t>(Pick(2) * 256);
        Stave& stave = music.GetStaveAt(Pick(music.GetNumStaves()));
        ItemPlacer placer(music, edit);
        const std::string place =
            " at bar " + std::to_string(bar) + ", " + std::to_string(position);
        switch (Pick(4)) {
        case 0:
            placer.Add(
                stave, bar,
                std::make_shared<Clef>(
                    house.ClefStyles().Find(Pick(2) ? StyleIds::ClefBass : StyleIds::ClefTreble),
                    position));
            return {.name = "clef" + place, .changesSigns = true};
        case 1:
            // From -4 to 4, with 0 among them.
            placer.Add(stave, bar, std::make_shared<KeySignature>(Pick(9) - 4, true, position));
            return {.name = "key" + place, .changesSigns = true};
        case 2:
            placer.Add(stave, bar,
                       std::make_shared<Transposition>(Pick(2) ? TransposingInterval{-1, -4}
                                                               : TransposingInterval{},
                                                       TransposingInterval{}, position));
            return {.name = "instrument" + place, .changesSigns = true};
        default: {
            // From 2/4 to 6/4. Half of the time the music is written into new bars for it;
            // otherwise only the sign is placed and the bars keep their notes.
            auto time = std::make_shared<TimeSignature>(2 + Pick(5), 4);
            if (Pick(2)) return Rewrite(bar, std::move(time), edit);
            placer.Add(music.GetSystemStave(), bar, std::move(time));
            return {.name = "time" + place, .changesSigns = true};
        }
        }
    }
};

TEST_P(WholePiece, StaysAsItWasWhereItIsNotEdited) {
    const char* const seed = std::getenv("SEED");
    const char* const rounds = std::getenv("ROUNDS");
    // Without SEED each run makes the same edits, so a failure can be repeated.
    random_.seed(seed ? std::atoi(seed) : 1);
    AddLines();
    EditHistory& history = GetMusic().GetHistory();
    Piece before = LookAt(GetMusic());
    // Counts down and stops at the first failure, since later rounds would start from a piece that
    // is already wrong. The number in the trace is therefore the rounds left, this one included.
    for (int round = rounds ? std::atoi(rounds) : 6; round > 0 && !HasFailure(); --round) {
        const std::string dump = DumpScore(GetMusic());
        const int steps = history.UndoSteps().GetCount();
        const Change change = EditOnce();
        SCOPED_TRACE(std::to_string(round) + ": " + change.name);
        // TELL in the environment prints each edit, also when it succeeds.
        if (std::getenv("TELL")) std::puts((std::to_string(round) + ": " + change.name).c_str());
        Piece after = LookAt(GetMusic());
        Compare(before, after, change);
        // An edit that did nothing leaves no step, and Undo would take back the one of an earlier
        // round.
        if (history.UndoSteps().GetCount() > steps) {
            const std::string edited = DumpScore(GetMusic());
            history.Undo();
            // Compares with == inside EXPECT_TRUE, so that a failure doesn't print two dumps of
            // the whole piece.
            EXPECT_TRUE(dump == DumpScore(GetMusic())) << "undo";
            // Also needed for the next round, which goes on from the edited piece.
            history.Redo();
            EXPECT_TRUE(edited == DumpScore(GetMusic())) << "redo";
        }
        // Looked at again instead of taking over after, because a Piece holds addresses and undo
        // and redo come in between.
        before = LookAt(GetMusic());
    }
}

INSTANTIATE_TEST_SUITE_P(Examples, WholePiece,
                         testing::Values("Album Leaf", "Chorale", "Invention", "Lead Sheet",
                                         "Piano Sonata", "Song", "String Quartet"));

} // namespace
