#pragma once

class OpenScore;
class ScoreView;
class VellomarMainWindow;

// What scores leave for others: house styles and manuscript paper.
class HouseStyleFiles {
public:
    explicit HouseStyleFiles(VellomarMainWindow& window) : window_(window) {}

    void Import(ScoreView& view);
    void Export(ScoreView& view);
    void SaveAsPaper(const OpenScore& score);

private:
    VellomarMainWindow& window_;
};
