#pragma once

class DialogOwner;
class OpenScore;
class ScoreView;

// What scores leave for others: house styles and manuscript paper.
class HouseStyleFiles {
public:
    explicit HouseStyleFiles(DialogOwner& dialogs) : dialogs_(dialogs) {}

    void Import(ScoreView& view);
    void Export(ScoreView& view);
    void SaveAsPaper(const OpenScore& score);

private:
    DialogOwner& dialogs_;
};
