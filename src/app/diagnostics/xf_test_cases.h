/*
 * Declares three CppUnit fixtures for reading XF data: song information, lyric markup and chord
 * names. A test method runs only if it is also named in the suite macros at the top of its class,
 * so a new one needs both entries.
 */
#pragma once

#include <cppunit/TestFixture.h>
#include <cppunit/extensions/HelperMacros.h>

// What the editor reads in XF MIDI files.

class XFInfoTest : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(XFInfoTest);
    CPPUNIT_TEST(TestCreateHeader);
    CPPUNIT_TEST(TestSetLanguageCode);
    CPPUNIT_TEST_SUITE_END();

    void TestCreateHeader();
    void TestSetLanguageCode();
};

class XFStringHandlerTest : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(XFStringHandlerTest);
    CPPUNIT_TEST(TestRemoveBetweenBrackets);
    CPPUNIT_TEST(TestBracketize);
    CPPUNIT_TEST(TestRemoveControlCharacters);
    CPPUNIT_TEST_SUITE_END();

    void TestRemoveBetweenBrackets();
    void TestBracketize();
    void TestRemoveControlCharacters();
};

class XFChordTableTest : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(XFChordTableTest);
    CPPUNIT_TEST(TestFindChordRoot);
    CPPUNIT_TEST_SUITE_END();

    void TestFindChordRoot();
};
