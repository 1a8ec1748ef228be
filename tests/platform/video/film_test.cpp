/*
 * Checks films made for the test, whose grey tells which second a picture belongs to. SecondOf
 * draws a picture into a small bitmap and turns one pixel back into a second. WaitForSecond and
 * CatchesUp poll a film with it until the expected second appears or their time runs out. The
 * tests compare this with the time sought or with the film's running clock, and also try files
 * that can't be played.
 */
#include "platform/video.h"

#include "core/text/utf16_string.h"
#include "platform/gdi.h"
#include "support/film_file.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include <sys/stat.h>

namespace {

using Clock = std::chrono::steady_clock;

// Creates the folder before each test and removes it with all its files afterwards, also when an
// expectation failed.
class FilmTest : public testing::Test {
protected:
    FilmTest() : folder(std::filesystem::path(testing::TempDir()) / "film_test") {
        std::filesystem::create_directories(folder);
    }
    ~FilmTest() override { std::filesystem::remove_all(folder); }

    String Make(const std::string& name) const {
        MakeFilm(folder / name);
        return String::FromUtf8((folder / name).c_str());
    }

    std::filesystem::path folder;
};

// The second that a picture shows.
int SecondOf(const platform::FilmPicture& picture) {
    const HDC dc = CreateCompatibleDC(nullptr);
    BITMAPINFO info{};
    // The negative height puts the top row first; 32 bits a pixel need no palette.
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), 8, -8, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(dc, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    SelectObject(dc, bitmap);
    picture.Draw(dc, {0, 0, 8, 8});
    // The lowest byte of a COLORREF is red, and in a grey all three parts are equal.
    const int grey = GetPixel(dc, 4, 4) & 0xFF;
    // The context goes first, because a bitmap can't be deleted while it is selected into one.
    DeleteDC(dc);
    DeleteObject(bitmap);
    return SecondOfGrey(grey);
}

// The second that the film shows in the end; pictures on the way there don't count.
int WaitForSecond(platform::Film& film, int second) {
    const auto end = Clock::now() + std::chrono::seconds(20);
    int shown = -1;
    while (Clock::now() < end) {
        // Asked before the picture is taken. In the other order the film could finish in between,
        // and an older picture would pass for the last one.
        const bool isBusy = film.IsBusy();
        if (const auto picture = film.TakePicture()) shown = SecondOf(*picture);
        if (!isBusy && shown == second) return shown;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return shown;
}

// Whether its pictures reach its clock, which is more than a second ahead of them.
bool CatchesUp(platform::Film& film) {
    const auto end = Clock::now() + std::chrono::seconds(2);
    while (Clock::now() < end) {
        const auto picture = film.TakePicture();
        // Compares whole seconds: with the clock at 4.9, a picture of second 4 has caught up.
        if (picture && SecondOf(*picture) == static_cast<int>(film.GetPosition())) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return false;
}

} // namespace

TEST_F(FilmTest, ShowsThePictureOfATime) {
    for (const char* const name : {"film.mp4", "film.webm", "film.mov"}) {
        const auto film = platform::Film::Open(Make(name).Chars());
        ASSERT_TRUE(film) << name;
        EXPECT_EQ(film->GetSize().cx, 160);
        EXPECT_EQ(film->GetSize().cy, 120);
        EXPECT_NEAR(film->GetLength(), 10, 0.1);
        for (const double time : {7.5, 2.5, 4.2, 0.0, 10.0}) {
            film->Seek(1, 1); // what is overtaken is left out
            film->Seek(time, 1);
            // The last picture belongs to second 9, so seeking to 10.0 expects min(10, 9) = 9,
            // while 4.2 expects 4.
            const int second = std::min(static_cast<int>(time), 9);
            EXPECT_EQ(WaitForSecond(*film, second), second) << name;
        }
    }
}

TEST_F(FilmTest, KeepsInStepWithItsClock) {
    const auto film = platform::Film::Open(Make("film.mp4").Chars());
    ASSERT_TRUE(film);
    // Leaves the pictures at second 1, so that they have ground to make up when the clock starts
    // at 3.8.
    film->Seek(1, 1);
    const auto start = Clock::now();
    film->Run(3.8);
    EXPECT_TRUE(CatchesUp(*film));
    const std::chrono::duration<double> played = Clock::now() - start;
    // The clock must have followed real time from 3.8 even while the pictures lagged behind.
    EXPECT_NEAR(film->GetPosition(), 3.8 + played.count(), 0.2);
    film->Run(7.5);
    EXPECT_TRUE(CatchesUp(*film));
    film->Pause();
}

TEST_F(FilmTest, OpensNothingButFilms) {
    Make("film.mp4");
    std::filesystem::resize_file(folder / "film.mp4", 5000);
    std::ofstream(folder / "text.mp4") << "This is a text.";
    // Opening a pipe for reading normally waits for a writer, so a plain open would hang here
    // rather than fail.
    ASSERT_EQ(mkfifo((folder / "pipe.mp4").c_str(), 0600), 0); // nobody writes
    for (const char* const name : {"film.mp4", "text.mp4", "missing.mp4", "pipe.mp4"})
        EXPECT_FALSE(platform::Film::Open(String::FromUtf8((folder / name).c_str()).Chars()))
            << name;
}
