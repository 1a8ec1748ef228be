/*
 * Takes an export of a score's sound from the first question to the written file. A refusal at any
 * of the questions ends it. Playback is stopped, then length and size are worked out for the
 * dialog, whose answers are kept in the score's audioExport for the next time. MayWrite comes
 * after that, as it needs the chosen file, and then the audio is rendered under a progress dialog.
 */
#include "app/playback/audio_export_command.h"

#include "app/mainwindow/dialog_owner.h"
#include "app/playback/vellomar_main_window_play.h"
#include "core/files/disk_folder.h"
#include "core/logging/exceptions.h"
#include "dialogs/files/save_audio_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "document/time_text.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/dialogs/progress_dialog.h"
#include "midi/export/audio_export.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/sound_settings.h"
#include "texts/audio_export.h"
#include "texts/commands.h"
#include "texts/files.h"

#include <algorithm>

namespace {

constexpr int kFrameSize = 4; // bytes, of 16-bit stereo

AudioExportOptions GetOptions(const PlaybackPreferences& playback, bool letsNotesFade) {
    const RenderingProperties& rendering = GetRenderingProperties();
    const String& font = GetSoundFontSetting().path;
    AudioExportOptions options;
    // The setting says whether smoothing is disabled and the synthesiser wants to know whether it
    // is on, hence the negation.
    options.synthesiser = {std::u16string(font.begin(), font.end()), rendering.sampleRate,
                           rendering.reverb, !rendering.disableSmoothing};
    options.playback = playback;
    options.letsNotesFade = letsNotesFade;
    return options;
}

// Beside the score, or in the folder of scores.
DiskFile GetDefaultFile(const OpenScore& score, const DiskFolder& scores) {
    const DiskFile file = score.GetFile();
    const DiskFolder folder = file.IsSet() ? file.GetParent() : scores;
    const String name = file.IsSet() ? file.GetNameWithoutExtension() : score.GetTitle();
    DiskFile sound(folder, name, u"wav");
    // A title can hold characters that a file name must not have, so the name is made legal before
    // it is proposed.
    sound.MakeLegalName();
    return sound;
}

// The folder is there afterwards, and nothing is lost that the user wants to keep.
bool MayWrite(const DiskFile& file, int64_t size, DialogOwner& dialogs) {
    // The folder comes first, because the questions about an old file and about free space make
    // sense only once it is there.
    const DiskFolder folder = file.GetParent();
    if (!folder.Exists()) {
        if (!dialogs.AskYesNo(folder.GetPath() + ResId(Texts::DoesNotExistCreateIt).GetString()))
            return false;
        if (!folder.EnsureExists()) {
            dialogs.ShowMessage(String(ResId(Texts::CannotCreate), folder.GetPath()));
            return false;
        }
    }
    if (file.Exists() && !dialogs.AskYesNo(ResId(Texts::ReplaceExistingOne))) return false;
    // The room must be greater than the size, not equal to it. The bytes of a file about to be
    // replaced are not counted as free.
    if (folder.GetFreeSpace() > size) return true;
    dialogs.ShowMessage(ResId(Texts::NotEnoughRoomInFolder));
    return false;
}

} // namespace

void ExportAudioOf(OpenScore& score, VellomarMainWindowPlay& play, const DiskFolder& scores,
                   DialogOwner& dialogs) {
    if (!dialogs.GetNotAgainMessages().AskYesNoNotAgain(ResId(Texts::SoundsAsItPlaysNow))) return;
    const PlayPosition& line = score.GetCurrentPosition()->position;
    // Bar 2 or later as played, or any place after the beginning of bar 1, is late; at the very
    // beginning the user is not asked.
    const bool startsLate = line.playedBar > 1 || (line.playedBar == 1 && line.position > 0);
    if (startsLate && !dialogs.AskYesNo(ResId(Texts::ExportsFromTheStart))) return;
    // Stops only after both questions, so that refusing one of them lets the music play on.
    play.Stop();

    ScoreDataCache& times = *score.GetScoreDataCache();
    const int speed = score.GetMusic().GetPlaybackData().options.GetPlaybackTempoPercent();
    // The tempo percentage stretches the time: 60 seconds at 50 percent last 120. The lower limit
    // of 1 keeps a speed of 0 from dividing by zero.
    const int64_t duration = times.Duration() * 100 / std::max(speed, 1);
    const int seconds = static_cast<int>((duration + kTimePerSecond / 2) / kTimePerSecond);
    // Half a second was added above to round to whole seconds, and one more second is allowed for
    // here: 120 seconds at a rate of 44100 give 121 * 44100 * 4 = 21344400 bytes. Counting in 64
    // bits keeps long scores from overflowing.
    const int64_t size = int64_t{seconds + 1} * GetRenderingProperties().sampleRate * kFrameSize;

    // A reference into the score, so what is assigned below is remembered there. A score without a
    // file yet starts with fading notes switched on; later the last answer is proposed.
    Score::AudioExport& settings = score.GetScore().audioExport;
    const bool isFirstTime = !settings.file.IsSet();
    const DiskFile proposed = isFirstTime ? GetDefaultFile(score, scores) : settings.file;
    SaveAudioDialog dialog(&dialogs.GetDialogParent(),
                           {proposed, isFirstTime || settings.quality != 0}, size, seconds);
    if (!dialog.DoModal()) return;
    settings.file = dialog.GetSettings().file;
    settings.quality = dialog.GetSettings().letsNotesFade;
    // The choices are already stored at this point, so a refusal here still has them proposed the
    // next time.
    if (!MayWrite(settings.file, size, dialogs)) return;

    ProgressDialog progress(&dialogs.GetDialogParent(), ResId(Texts::ExportAudio),
                            ProgressDialog::Cancelling::AtOnce);
    try {
        ExportAudio(score.GetMusic(), times.GetOrder(), settings.file.GetPath(),
                    GetOptions(play.GetPlaybackPreferences(), dialog.GetSettings().letsNotesFade),
                    &progress);
    } catch (const Exception& error) {
        dialogs.ShowMessage(error.GetMessage());
    }
}
