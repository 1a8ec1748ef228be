/*
 * Checks which chord diagrams are offered and which of them comes first. VlmChordGenerator gathers
 * them from the score and from the libraries that the settings name; FirstShape turns its first
 * answer into a short text that the tests compare. ChordDiagramLibrary is also used directly, to
 * see that libraries can be saved, read and deleted and that the default one stays as it is.
 */
#include "components/chord_library_settings.h"
#include "components/vlm_chord_generator.h"
#include "core/resources/resource.h"
#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/music.h"
#include "support/program_resources.h"
#include "support/test_application.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

struct Application : TestApplication {
    Application() { UseProgramResources(); }
};

class ChordLibraries : public testing::Test {
protected:
    // The fixture is new for each test but the settings belong to the whole program, so a library
    // chosen by one test would reach the next.
    ~ChordLibraries() override { GetChordLibrarySettings() = {}; }

    // The result of Find is dereferenced at once, so the id has to be one that the house style
    // has.
    StaveType& GetType(const WChar* id) {
        return *music.GetHouseStyle().StaveTypes().Find(StyleId(id));
    }
    std::string FirstShape(const ChordName& chord) { return FirstShape(chord, guitar); }
    // Writes one sign for each string from string 0 up: x for a string that isn't played,
    // otherwise its fret. C gives x32010, and no diagram at all gives an empty text. Frets from 10
    // up take two digits.
    std::string FirstShape(const ChordName& chord, StaveType& type) {
        VlmChordGenerator generator(music);
        const GuitarFrameList& found = generator.Generate(chord, type);
        std::string text;
        for (int string = 0; !found.IsEmpty() && string < found[0].GetNumStrings(); ++string) {
            const int fret = found[0].GetStringFret(string);
            text += fret < 0 ? "x" : std::to_string(fret);
        }
        return text;
    }

    // Members are built in this order and destroyed in reverse: the application has to be there
    // before the score and go after it.
    const Application application;
    struct EmptyScore : Music {
        EmptyScore() { BuildEmptyScore(*this, 1, 1); }
    } music;
    // Refers into the house style of the score, so it must be declared after it.
    StaveType& guitar = GetType(u"stafftype.tab.6.guitar");
    // Root, kind and bass. Roots count spellings and not keys of the piano: D sharp is 4, E flat
    // 5, E 6 and F 7. Without another bass the root is repeated, so F is {7, 0, 7}.
    const ChordName c{0, 0, 0};
};

TEST_F(ChordLibraries, TheDefaultOneHoldsWhatGuitaristsPlay) {
    EXPECT_EQ(FirstShape(c), "x32010");
    EXPECT_EQ(FirstShape({7, 0, 7}), "133211");
    EXPECT_EQ(FirstShape({0, 0, 6}), "032010");                // C/E
    EXPECT_EQ(FirstShape({4, 12, 4}), FirstShape({5, 12, 5})); // D sharp and E flat
    EXPECT_EQ(FirstShape({0, 42, 0}), FirstShape({0, 37, 0})); // C(#5) and C+
    VlmChordGenerator generator(music);
    // The shape is shared with E flat, but the diagram bears the name that was asked for.
    EXPECT_EQ(generator.Generate({4, 12, 4}, guitar)[0].GetChordNameText(), u"D#7");
}

TEST_F(ChordLibraries, SongbooksHaveTheFirstShape) {
    // Only the first diagram counts, so another shape of the same chord that moves ahead of these
    // fails the test, even if it is playable.
    const struct {
        const WChar* chord;
        const char* shape;
    } onGuitar[] = {
        {u"C", "x32010"},     {u"D", "xx0232"},     {u"E", "022100"},   {u"F", "133211"},
        {u"G", "320003"},     {u"A", "x02220"},     {u"Bb", "x13331"},  {u"B", "x24442"},
        {u"Ab", "466544"},    {u"Am", "x02210"},    {u"Bm", "x24432"},  {u"Cm", "x35543"},
        {u"Dm", "xx0231"},    {u"Em", "022000"},    {u"F#m", "244222"}, {u"Gm", "355333"},
        {u"C7", "x32310"},    {u"D7", "xx0212"},    {u"E7", "020100"},  {u"G7", "320001"},
        {u"A7", "x02020"},    {u"B7", "x21202"},    {u"Am7", "x02010"}, {u"Cmaj7", "x32000"},
        {u"Esus4", "022200"}, {u"Cadd9", "x32030"}, {u"C9", "x32333"},  {u"Bdim", "x2343x"},
    };
    for (const auto& each : onGuitar)
        EXPECT_EQ(FirstShape(ChordName(String(each.chord))), each.shape);
    const struct {
        const WChar* chord;
        const char* shape;
    } onUkulele[] = {{u"C", "0003"},  {u"F", "2010"},  {u"G", "0232"},  {u"Am", "2000"},
                     {u"Dm", "2210"}, {u"Em", "0432"}, {u"G7", "0212"}, {u"D", "2220"},
                     {u"A", "2100"},  {u"C7", "0001"}};
    // The same chord names now give four signs, one for each string of this type.
    StaveType& ukulele = GetType(u"stafftype.tab.4.ukulele");
    for (const auto& each : onUkulele)
        EXPECT_EQ(FirstShape(ChordName(String(each.chord)), ukulele), each.shape);
}

TEST_F(ChordLibraries, UsersKeepTheirOwnDiagrams) {
    GuitarFrame frame(&guitar, c, music.GetHouseStyle());
    // The pitch rises by 2 for each fret. 128 is the open string 5, and 16 more make fret 8, which
    // FirstShape writes as xxxxx8.
    frame.SetString(5, {static_cast<uint8_t>(128 + 16), FrameString::Played});
    frame.SetCustomChordName(u"High C");
    ChordDiagramLibrary library;
    library.SetName(u"Mine");
    library.Add(frame);
    // The same diagram once more: below it is still found only once.
    library.Add(frame);
    ASSERT_TRUE(library.Save());

    ChordDiagramLibrary read;
    read.Load(u"Mine" + LoadResString()); // as it is listed
    GuitarFrameList found;
    const HouseStyle& house = music.GetHouseStyle();
    read.FindDiagrams(c, guitar, house, ChordDiagramLibrary::Respell::No, found);
    ASSERT_EQ(found.Count(), 1);
    EXPECT_TRUE(found[0].LooksLike(frame));
    // The list is handed over with its one entry. A bass has no use for a diagram of six strings,
    // so nothing is added and the count stays 1.
    read.FindDiagrams(c, GetType(u"stafftype.tab.4.bass.guitar"), house,
                      ChordDiagramLibrary::Respell::No, found);
    EXPECT_EQ(found.Count(), 1);

    // Without the default library the one named here is the only source, as the score has no
    // diagrams.
    GetChordLibrarySettings() = {.showDefault = false, .showLib = true, .libName = u"Mine"};
    EXPECT_EQ(FirstShape(c), "xxxxx8");
    read.Remove(frame);
    // The generator knows the library by its name alone, so a removal reaches it only after Save.
    ASSERT_TRUE(read.Save());
    EXPECT_EQ(FirstShape(c), "");

    EXPECT_TRUE(read.Delete(u"Mine"));
    // An object whose library was deleted falls back to the default one.
    EXPECT_TRUE(read.IsDefault());
    EXPECT_TRUE(ChordDiagramLibrary().ListLibraries().empty());
}

// Whoever copies or renames one has to know.
TEST_F(ChordLibraries, TellWhetherTheyCanBeRead) {
    ChordDiagramLibrary library;
    library.SetName(u"Jazz");
    ASSERT_TRUE(library.Save());
    EXPECT_TRUE(library.Load(u"Jazz")); // though it is empty
    VellomarComponentManager files(ComponentKind::ChordShapes);
    // The library is stored as a component of this kind; the scan follows Save, so that the new
    // file is on the list.
    files.Rescan();
    const std::filesystem::path path = files.GetFile(String(u"Jazz")).GetPathString().Chars();
    // One byte less is enough to make the file unreadable, which Load must report, unlike an empty
    // library.
    std::filesystem::resize_file(path, std::filesystem::file_size(path) - 1);
    EXPECT_FALSE(library.Load(u"Jazz"));
    // A library that cannot be read can still be removed.
    EXPECT_TRUE(library.Delete(u"Jazz"));
}

TEST_F(ChordLibraries, NobodyChangesTheDefaultOne) {
    ChordDiagramLibrary library;
    library.LoadDefault();
    // Adding changes only the object in memory; the refusal comes when it is to be saved.
    library.Add(GuitarFrame(&guitar, c, music.GetHouseStyle()));
    EXPECT_FALSE(library.Save());
    EXPECT_FALSE(library.Delete(ChordDiagramLibrary::GetDefaultName()));
}

TEST_F(ChordLibraries, DiagramsOfTheScoreComeFirst) {
    Bar& bar = *music.GetStaveAt(0).GetBarAt(1);
    auto frame = std::make_shared<GuitarFrame>(&guitar, c, music.GetHouseStyle());
    // 80 is the open string 0, and 16 more are 8 frets at 2 each: 8xxxxx. Without this frame the
    // default library would answer x32010.
    frame->SetString(0, {static_cast<uint8_t>(80 + 16), FrameString::Played});
    bar.AddItem(frame);
    EXPECT_EQ(FirstShape(c), "8xxxxx");
}

} // namespace
