#pragma once

class DialogOwner;
class DiskFile;
class FileChooser;
class Score;
class ScoreView;

// Puts the music of a score file behind that of an open score, with its styles.
class ScoreAppender {
public:
    ScoreAppender(DialogOwner& dialogs, FileChooser& chooser)
        : dialogs_(dialogs), chooser_(chooser) {}

    void AskForScore(ScoreView& view);

private:
    void Append(ScoreView& view, const DiskFile& file);
    bool AskAboutInstruments(const ScoreView& view, const Score& other);

    DialogOwner& dialogs_;
    FileChooser& chooser_;
};
