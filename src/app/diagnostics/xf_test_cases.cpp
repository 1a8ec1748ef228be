/*
 * Tests how XF data in MIDI files are read: the lyric header with its channels and language, the
 * markup in lyric texts, and the names of chord roots. The header tests build a tiny MIDI file on
 * disk and read it back through MIDIInFile and XFInfo, so they cover the file reader too. The
 * others compare plain results of RemoveXFMarkup and XFChordTables.
 */
#include "app/diagnostics/xf_test_cases.h"

#include "core/files/disk_file.h"
#include "core/text/os_text.h"
#include "exchange/midi/midi_in_file.h"
#include "exchange/midi/xf_info.h"
#include "score/chords/xf_chord_tables.h"

#include <fstream>

namespace {

constexpr WChar kHiraganaA = 0x3042;
constexpr std::string_view kSyllable = "\x82\xA0"; // the same in the Japanese code page

// A song without notes: the header of its lyric track, and a syllable.
MIDIInFile MakeSong(std::string_view header) {
    // Each event is a zero delta time, the meta marker FF, the type and the length. The length is
    // a single byte, so the data must stay below 128 bytes.
    const auto makeEvent = [](char type, std::string_view data) {
        return std::string{'\0', '\xFF', type, static_cast<char>(data.size())} + std::string(data);
    };
    const std::string track = makeEvent(MIDIFileEvent::Text, header) +
                              makeEvent(MIDIFileEvent::Lyric, kSyllable) +
                              makeEvent(MIDIFileEvent::EndOfTrack, {});
    // The explicit 21 is needed because the text contains zero bytes. It ends after three of the
    // four bytes of the track length; the track size written below is the fourth. The header
    // "$Lyrc:4,12:240:JP" gives 21 + 6 + 4 = 31 bytes of track.
    constexpr std::string_view fileHeader("MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0", 21);
    const DiskFile file = DiskFile::CreateTemporary(u"mid");
    // The stream is a temporary that closes at the end of this statement, so the bytes are on disk
    // before the file is read.
    std::ofstream(OsText(file.GetPathString()).Chars(), std::ios::binary)
        << fileHeader << static_cast<char>(track.size()) << track;
    MIDIInFile song(file);
    file.Delete();
    return song;
}

String ReadSyllable(std::string_view header) {
    const MIDIInFile song = MakeSong(header);
    // Event 0 is the header text, event 1 the syllable.
    return XFInfo(song).ReadWords(song.GetChunks()[0].events[1]);
}

} // namespace

void XFInfoTest::TestCreateHeader() {
    // The header counts channels from 1, the result from 0: "4,12" becomes 3 and 11.
    const std::vector<int> melody{3, 11};
    CPPUNIT_ASSERT(XFInfo(MakeSong("$Lyrc:4,12:240:JP")).GetChannels().melody == melody);
    CPPUNIT_ASSERT(XFInfo(MakeSong("$Lyrc:::JP")).GetChannels().melody.empty());
    CPPUNIT_ASSERT(ReadSyllable("$Lyrc:::JP") == String(kHiraganaA)); // empty fields count
}

void XFInfoTest::TestSetLanguageCode() {
    CPPUNIT_ASSERT(ReadSyllable("$Lyrc:4,12:240:JP") == String(kHiraganaA));
    // The bytes are the same as above, so only the language code can make the difference.
    CPPUNIT_ASSERT(ReadSyllable("$Lyrc:4,12:240:L1") != String(kHiraganaA));
}

void XFStringHandlerTest::TestRemoveBetweenBrackets() {
    CPPUNIT_ASSERT(RemoveXFMarkup(u"You shouldn't see the following text: "
                                  u"(if you do then it doesn't work)",
                                  false) == u"You shouldn't see the following text: ");
}

void XFStringHandlerTest::TestBracketize() {
    // Brackets that come from &x, &w and &s must survive, although brackets typed as such are
    // removed with their contents, as the test above shows.
    CPPUNIT_ASSERT(RemoveXFMarkup(u"This is a test string &x for brackets &s. But we also want to "
                                  u"test whether it can have &w lyrics &s as well.",
                                  false) ==
                   u"This is a test string ( for brackets ). But we also "
                   u"want to test whether it can have ( lyrics ) as well.");
}

void XFStringHandlerTest::TestRemoveControlCharacters() {
    // Only the sign itself goes. The spaces on both sides stay, hence the double space after
    // SPACE.
    CPPUNIT_ASSERT(RemoveXFMarkup(u"SPACE ^ is not visible. Neither is RETURN /, LINE FEED %, PAGE "
                                  u"BREAK < or TAB >",
                                  false) == u"SPACE  is not visible. Neither is RETURN , LINE FEED "
                                            u", PAGE BREAK  or TAB ");
    // After a backslash the sign is kept and the backslash goes.
    CPPUNIT_ASSERT(RemoveXFMarkup(u"\\^ is SPACE, \\/ is RETURN, \\% is LINE FEED, \\< is PAGE "
                                  u"BREAK, \\> is TAB",
                                  false) == u"^ is SPACE, / is RETURN, % is LINE FEED, < is PAGE "
                                            u"BREAK, > is TAB");
}

void XFChordTableTest::TestFindChordRoot() {
    // Note 0 stands for no root and has an empty name; 1 to 7 run from C to B.
    constexpr const WChar* names[] = {u"", u"C", u"D", u"E", u"F", u"G", u"A", u"B"};
    for (int note = 0; note < 8; ++note)
        CPPUNIT_ASSERT(XFChordTables().GetRootName(note) == names[note]);
}
