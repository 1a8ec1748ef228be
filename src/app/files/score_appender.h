#pragma once

class DiskFile;
class FileChooser;
class Score;
class ScoreView;
class VellomarMainWindow;

// Puts the music of a score file behind that of an open score, with its styles.
class ScoreAppender {
public:
    ScoreAppender(VellomarMainWindow& window, FileChooser& chooser)
        : window_(window), chooser_(chooser) {}

    void AskForScore(ScoreView& view);

private:
    void Append(ScoreView& view, const DiskFile& file);
    bool AskAboutInstruments(const ScoreView& view, const Score& other);

    VellomarMainWindow& window_;
    FileChooser& chooser_;
};
