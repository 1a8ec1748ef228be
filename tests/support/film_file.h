#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// Makes ten seconds of film, 160 x 120, with a tone. Its grey tells the second.
inline void MakeFilm(const std::filesystem::path& file) {
    const std::string command =
        "ffmpeg -nostdin -v error -y -f lavfi -i \"nullsrc=s=160x120:r=25:d=10,"
        "geq=lum='16+20*floor(T)':cb=128:cr=128\" -f lavfi -i sine=d=10 -pix_fmt yuv420p '" +
        file.string() + "'";
    ASSERT_EQ(std::system(command.c_str()), 0);
}

// The second that a grey of such a film stands for.
constexpr int SecondOfGrey(int grey) {
    return (grey + 11) * 219 / 255 / 20;
}
