/*
 * Fills placeholders in an HTML template, writes the page to the temporary folder and compares
 * what the file holds, then checks which names are fit for the web and how one is made from a
 * title.
 */
#include "exchange/web/web_page.h"

#include "core/files/disk_file.h"
#include "core/files/text_files.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <filesystem>

TEST(WebPage, ShowsValuesAsTheyAre) {
    WebPage page("<h1>$TITLE$</h1><title>$TITLE$</title>$COMPOSER$");
    // The value holds a placeholder of its own, which has to stay plain text, and a character
    // beyond 16 bits, which takes a surrogate pair.
    page.Fill(u"$TITLE$", u"Tom & Jerry <live> $COMPOSER$ \U0001D11E");
    const DiskFile file(
        String::FromUtf8((std::filesystem::temp_directory_path() / "Web Page Test.htm").c_str()));
    ASSERT_TRUE(page.Write(file));
    const String shown = u"Tom &amp; Jerry &lt;live&gt; $COMPOSER$ \U0001D11E";
    EXPECT_EQ(ReadTextFileToString(file),
              u"<h1>" + shown + u"</h1><title>" + shown + u"</title>$COMPOSER$");
}

// Whatever letters it is written in.
TEST(WebPage, KeepsTheBytesOfItsTemplate) {
    // The byte E9 before a space is not valid UTF-8, so decoding the template and encoding it
    // again would not keep it.
    WebPage page("<p>caf\xe9 $TITLE$\r\n</p>");
    page.Fill(u"$TITLE$", u"Tide");
    const std::string path = std::filesystem::temp_directory_path() / "Web Page Bytes.htm";
    ASSERT_TRUE(page.Write(DiskFile(String::FromUtf8(path.c_str()))));
    EXPECT_EQ(ReadFile(path), "<p>caf\xe9 Tide\r\n</p>");
}

TEST(WebPage, KnowsNamesForTheWeb) {
    for (const WChar* const name : {u"", u"my-Song_2.(a)"})
        EXPECT_TRUE(WebPage::IsWebSafeName(name));
    for (const WChar* const name : {u"a b", u"a&b", u"f\u00fcr", u"a#", u"a@"})
        EXPECT_FALSE(WebPage::IsWebSafeName(name));
}

TEST(WebPage, OffersANameThatTheWebTakes) {
    // Unfit characters are dropped. The last title leaves just a hyphen and brackets, which are
    // allowed but make no name, so it becomes score as well.
    const struct {
        const WChar* title;
        const WChar* name;
    } cases[] = {{u"my Song #2", u"mySong2"},
                 {u"\u041F\u0435\u0441\u043D\u044F", u"score"},
                 {u"\u6B4C - (\u6625)", u"score"}};
    for (const auto& each : cases)
        EXPECT_EQ(WebPage::MakeWebSafeName(each.title), each.name);
}
