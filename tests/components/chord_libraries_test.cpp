#include "components/chord_library_settings.h"
#include "components/vlm_chord_generator.h"
#include "core/resource.h"
#include "score/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/music.h"
#include "support/program_resources.h"
#include "support/test_application.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

struct Application : TestApplication {
    Application() { UseProgramResources(); }
};

class ChordLibraries : public testing::Test {
protected:
    ~ChordLibraries() override { GetChordLibrarySettings() = {}; }

    StaveType& GetType(const WChar* id) {
        return *music.GetHouseStyle().StaveTypes().Find(StyleId(id));
    }
    std::string FirstShape(const ChordName& chord) {
        VlmChordGenerator generator(music);
        const GuitarFrameList& found = generator.Generate(chord, guitar);
        std::string text;
        for (int string = 0; !found.IsEmpty() && string < found[0].GetNumStrings(); ++string) {
            const int fret = found[0].GetStringFret(string);
            text += fret < 0 ? "x" : std::to_string(fret);
        }
        return text;
    }

    const Application application;
    struct EmptyScore : Music {
        EmptyScore() { BuildEmptyScore(*this, 1, 1); }
    } music;
    StaveType& guitar = GetType(u"stafftype.tab.6.guitar");
    const ChordName c{0, 0, 0};
};

TEST_F(ChordLibraries, TheDefaultOneHoldsWhatGuitaristsPlay) {
    EXPECT_EQ(FirstShape(c), "x32010");
    EXPECT_EQ(FirstShape({7, 0, 7}), "133211");
    EXPECT_EQ(FirstShape({0, 0, 6}), "032010");                // C/E
    EXPECT_EQ(FirstShape({4, 12, 4}), FirstShape({5, 12, 5})); // D sharp and E flat
    EXPECT_EQ(FirstShape({0, 42, 0}), FirstShape({0, 37, 0})); // C(#5) and C+
    VlmChordGenerator generator(music);
    EXPECT_EQ(generator.Generate({4, 12, 4}, guitar)[0].GetChordNameText(), u"D#7");
}

TEST_F(ChordLibraries, UsersKeepTheirOwnDiagrams) {
    GuitarFrame frame(&guitar, c, music.GetHouseStyle());
    frame.SetString(5, {static_cast<uint8_t>(128 + 16), FrameString::Played});
    frame.SetCustomChordName(u"High C");
    ChordDiagramLibrary library;
    library.SetName(u"Mine");
    library.Add(frame);
    library.Add(frame);
    ASSERT_TRUE(library.Save());

    ChordDiagramLibrary read;
    read.Load(u"Mine" + LoadResString()); // as it is listed
    GuitarFrameList found;
    const HouseStyle& house = music.GetHouseStyle();
    read.FindDiagrams(c, guitar, house, ChordDiagramLibrary::Respell::No, found);
    ASSERT_EQ(found.Count(), 1);
    EXPECT_TRUE(found[0].LooksLike(frame));
    read.FindDiagrams(c, GetType(u"stafftype.tab.4.bass.guitar"), house,
                      ChordDiagramLibrary::Respell::No, found);
    EXPECT_EQ(found.Count(), 1);

    GetChordLibrarySettings() = {.showDefault = false, .showLib = true, .libName = u"Mine"};
    EXPECT_EQ(FirstShape(c), "xxxxx8");
    read.Remove(frame);
    ASSERT_TRUE(read.Save());
    EXPECT_EQ(FirstShape(c), "");

    EXPECT_TRUE(read.Delete(u"Mine"));
    EXPECT_TRUE(read.IsDefault());
    EXPECT_TRUE(ChordDiagramLibrary().ListLibraries().empty());
}

TEST_F(ChordLibraries, NobodyChangesTheDefaultOne) {
    ChordDiagramLibrary library;
    library.LoadDefault();
    library.Add(GuitarFrame(&guitar, c, music.GetHouseStyle()));
    EXPECT_FALSE(library.Save());
    EXPECT_FALSE(library.Delete(ChordDiagramLibrary::GetDefaultName()));
}

TEST_F(ChordLibraries, DiagramsOfTheScoreComeFirst) {
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    auto frame = std::make_shared<GuitarFrame>(&guitar, c, music.GetHouseStyle());
    frame->SetString(0, {static_cast<uint8_t>(80 + 16), FrameString::Played});
    bar.AddItem(frame);
    EXPECT_EQ(FirstShape(c), "8xxxxx");
}

} // namespace
