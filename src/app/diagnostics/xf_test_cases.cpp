#include "app/diagnostics/xf_test_cases.h"

#include "score/chords/xf_chord_tables.h"

void XFChordTableTest::TestFindChordRoot() {
    constexpr const WChar* names[] = {u"", u"C", u"D", u"E", u"F", u"G", u"A", u"B"};
    for (int note = 0; note < 8; ++note)
        CPPUNIT_ASSERT(XFChordTables().GetRootName(note) == names[note]);
}
