#include "document/paper_sizes.h"

#include "core/resource_number.h"

#include <initializer_list>

namespace PaperSizeTable {

namespace {

struct Row {
    float width;
    float height;
    float margin;
    int code;
    int name;
};

constexpr Row kRows[kCount] = {
    {215.9f, 279.4f, 15, 1, 2701_text},  {279.4f, 431.8f, 21, 3, 2704_text},
    {149, 210, 15, 11, 2715_text},       {176, 250, 15, 13, 2702_text},
    {210, 297, 15, 9, 2700_text},        {250, 353, 21, 12, 2705_text},
    {297, 420, 21, 8, 2703_text},        {127, 177.8f, 15, 6, 2716_text},
    {139.7f, 215.9f, 15, 6, 2706_text},  {146.05f, 209.55f, 15, 1, 2707_text},
    {171.45f, 266.7f, 15, 1, 2708_text}, {184.15f, 266.7f, 15, 7, 2709_text},
    {215, 275, 15, 15, 2710_text},       {228.6f, 304.8f, 15, 3, 2711_text},
    {215.9f, 330.2f, 15, 14, 2712_text}, {215.9f, 355.6f, 15, 5, 2713_text},
    {241.3f, 317.5f, 19, 16, 2717_text}, {254, 330.2f, 19, 16, 2718_text},
    {210, 297, 15, 9, 2714_text},
};

} // namespace

int FindCode(int paperCode) {
    for (int row = 0; row < kCount; ++row)
        if (kRows[row].code == paperCode) return row;
    return -1;
}

int CodeOf(int row) {
    return kRows[row].code;
}

int NameOf(int row) {
    return kRows[row].name;
}

Page Get(int row, bool landscape) {
    const Row& paper = kRows[row];
    const float margin = paper.margin;
    return {landscape ? paper.height : paper.width,
            landscape ? paper.width : paper.height,
            {margin, margin, margin, margin}};
}

int FindRow(float width, float height, bool exchanged) {
    for (int row = 0; row < kCount; ++row) {
        const Page page = Get(row, exchanged);
        if (page.width == width && page.height == height) return row;
    }
    return -1;
}

int PaperCodeFor(float width, float height, bool& landscape) {
    for (const bool exchanged : {false, true}) {
        const int row = FindRow(width, height, exchanged);
        if (row < 0) continue;
        landscape = exchanged;
        return kRows[row].code;
    }
    landscape = false;
    return kLetterCode;
}

} // namespace PaperSizeTable
