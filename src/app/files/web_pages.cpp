/*
 * Exports a score with a web page around it, made by replacing keys such as $FILENAME$ in a
 * template. Export asks for the template and the page's name, and Write takes them as arguments;
 * both read the template first, then save the score beside the page, and let Finish fill in and
 * write the page last. So an unusable template stops the work before anything is saved, and no
 * page is written for a score that couldn't be. Preview goes its own way: it copies the viewer's
 * files to a temporary folder and opens the page there.
 */
#include "app/files/web_pages.h"

#include "app/application/installation.h"
#include "app/files/file_chooser.h"
#include "app/files/open_outside.h"
#include "app/files/score_saver.h"
#include "app/mainwindow/dialog_owner.h"
#include "components/vellomar_component_manager.h"
#include "core/files/text_files.h"
#include "core/resources/res_id.h"
#include "core/text/os_text.h"
#include "core/text/text_buffer.h"
#include "dialogs/files/choose_html_template_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "exchange/web/web_page.h"
#include "gui/dialogs/message_check_dialog.h"
#include "gui/dialogs/not_again_messages.h"
#include "midi/sampler/sampler_manager.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "score/options/score_options.h"
#include "texts/commands.h"
#include "texts/document.h"
#include "texts/web_pages.h"

#include <stdlib.h>

namespace {

// Around the score the viewer has a frame and its controls.
constexpr int kFrameWidth = 4;
constexpr int kFrameHeight = 47;

// Page and score share folder and name and differ in the extension alone. Finish works the score's
// name out again from the page, so both have to go through this function.
DiskFile GetScoreBeside(const DiskFile& page) {
    return DiskFile(page.GetParent(), page.GetNameWithoutExtension(), ResId(Texts::ScoreExtension));
}

WebPage ReadPage(const DiskFile& file) {
    TextBuffer bytes;
    ReadFileBytes(file.GetPath(), bytes);
    return WebPage({bytes.Chars(), bytes.Length()});
}

// Nobody else can put anything there.
DiskFolder MakePrivateFolder() {
    const String pattern = DiskFolder::GetTemporaryFolder().GetPathString() + u"/vellomar-XXXXXX";
    // mkdtemp writes the final name over the six X's, so it needs a buffer of its own that can be
    // changed. It makes the folder for the current user only; on failure an unset folder is
    // returned.
    std::string path = Utf8Buffer(TextRef(pattern)).Chars();
    return mkdtemp(path.data()) ? DiskFolder(String::FromUtf8(path.c_str())) : DiskFolder();
}

} // namespace

// Asks until the name is fit for the web or the user cancels, which gives a file that isn't set.
DiskFile WebPages::AskForPage(const OpenScore& score) {
    const FileDialogTypeList types{{ResId(Texts::WebPageFiles).GetString(),
                                    {ResId(Texts::WebPageExtension)},
                                    {ResId(Texts::WebPageFileCode)},
                                    true,
                                    false}};
    const DiskFolder folder =
        score.IsUntitled() ? chooser_.GetFolder() : score.GetFile().GetParent();
    DiskFile file(folder, WebPage::MakeWebSafeName(score.GetTitle()),
                  ResId(Texts::WebPageExtension));
    while (true) {
        file = chooser_.AskForTarget(ResId(Texts::ExportWebPage), file, types).file;
        if (!file.IsSet()) return file;
        // Blanks are dropped before the test: "my song" becomes "mysong" and needs no second
        // question.
        const String name = file.GetNameWithoutExtension().RemoveChar(u' ');
        file = DiskFile(file.GetParent(), name, ResId(Texts::WebPageExtension));
        if (WebPage::IsWebSafeName(name)) return file;
        dialogs_.ShowMessage(ResId(Texts::WebNameNeedsSimpleSigns));
    }
}

// Without a name only the score is wanted. False, after a message, when it is of no use.
bool WebPages::ReadTemplate(const String& name, WebPage& page) {
    // The page stays empty here, and the callers test the name again before they call Finish.
    if (name.IsEmpty()) return true;
    VellomarComponentManager components(ComponentKind::WebTemplates);
    components.Rescan();
    page = ReadPage(components.GetFile(name));
    if (page.IsEmpty())
        dialogs_.ShowMessage(ResId(Texts::CannotUseTemplate).GetString() + name);
    else if (!page.Has(u"$FILENAME$"))
        dialogs_.ShowMessage(ResId(Texts::TemplateLacksFileName));
    else
        return true;
    return false;
}

// What the score doesn't say is left out. The user hears of it once for a page, and can have heard
// enough of that.
void WebPages::FillCredits(WebPage& page, const OpenScore& score) {
    const MusicSummary& summary = score.GetMusic().GetMusicSummary();
    String empty;
    for (const WebPage::CreditKey& each : WebPage::kCreditKeys) {
        // Keys that the template doesn't use are skipped, so the user isn't told about fields that
        // wouldn't show anyway.
        if (!page.Has(each.key)) continue;
        const String value =
            summary.Get(static_cast<MusicSummary::Field>(each.field), PartSelection());
        // The key goes into the list for the message, but is still filled below with the empty
        // value, so that it doesn't stay visible on the page.
        if (value.IsEmpty()) empty += (empty.IsEmpty() ? u""_s : u", "_s) + each.key;
        page.Fill(each.key, value);
    }
    if (empty.IsEmpty() || !tellsOfEmptyFields_) return;
    MessageCheckDialog dialog(&dialogs_.GetDialogParent(), ResId(Texts::EmptyField),
                              ResId(Texts::ScoreHasNothingFor).GetString() + empty);
    dialog.DoModal();
    // Holds for later pages as well, as long as this object lives.
    tellsOfEmptyFields_ = dialog.KeepShowing();
}

// Its own file is saved as always; another one is not replaced without asking.
bool WebPages::SaveScoreBeside(OpenScore& score, const DiskFile& file) {
    // An untitled score doesn't own its file yet, so it takes the way of a copy, with the question
    // before replacing.
    if (!score.IsUntitled() && score.GetFile() == file) return saver_.SaveOpenScore(score);
    if (file.Exists() && !dialogs_.AskYesNo({ResId(Texts::ReplaceScoreInFolder), file.GetName()}))
        return false;
    return saver_.SaveCopy(score, file);
}

void WebPages::Export(OpenScore& score) {
    if (SamplerManager::IsUsedBy(score.GetMusic()))
        dialogs_.GetNotAgainMessages().ShowNotAgainMessage(ResId(Texts::ReadersHearViewerSounds));
    ChooseHTMLTemplateDialog dialog(&dialogs_.GetDialogParent(), score.GetScore());
    if (!dialog.DoModal()) return;
    // Set only when it differs, so that an unchanged choice doesn't touch the score's options.
    if (score.GetScore().GetScoreOptions().GetGlobalSnap() != dialog.SnapsToPage())
        score.GetScore().GetScoreOptions().SetGlobalSnap(dialog.SnapsToPage());
    const String& name = dialog.GetTemplateName();
    WebPage page{{}};
    if (!ReadTemplate(name, page)) return;
    const DiskFile file = AskForPage(score);
    // Without a template name the work ends with the saved score.
    if (file.IsSet() && SaveScoreBeside(score, GetScoreBeside(file)) && !name.IsEmpty())
        Finish(page, score, file, dialog.GetSize().width, dialog.GetSize().height);
}

bool WebPages::Write(OpenScore& score, const DiskFile& file, const String& templateName, int width,
                     int height) {
    WebPage page{{}};
    if (!ReadTemplate(templateName, page)) return false;
    const DiskFile scoreFile = GetScoreBeside(file);
    // Exporting beside the score's own file is a normal save. Anything else is a copy, which
    // leaves the score with its file and its unsaved changes.
    const bool isOwn = !score.IsUntitled() && score.GetFile() == scoreFile;
    // The order matters: both targets are checked before the folder is made, and the folder has to
    // exist before the score is written into it.
    const bool isSaved = saver_.MayReplace(file) &&
                         saver_.MayReplace(scoreFile, isOwn ? &score : nullptr) &&
                         file.GetParent().EnsureExists() &&
                         (isOwn ? saver_.SaveOpenScore(score) : saver_.SaveCopy(score, scoreFile));
    return isSaved && (templateName.IsEmpty() ||
                       Finish(page, score,
                              DiskFile(file.GetParent(), file.GetNameWithoutExtension(),
                                       ResId(Texts::WebPageExtension)),
                              width, height));
}

bool WebPages::Finish(WebPage& page, const OpenScore& score, const DiskFile& file, int width,
                      int height) {
    const DiskFile scoreFile = GetScoreBeside(file);
    page.Fill(u"$FILENAME$", scoreFile.GetName());
    page.Fill(u"$PATHNAME$", scoreFile.GetPathString());
    FillCredits(page, score);
    // The sizes passed in are those of the score's picture, so the frame is added here: 600 by 800
    // gives 604 by 847.
    page.Fill(u"$WIDTH$", String(width + kFrameWidth));
    page.Fill(u"$HEIGHT$", String(height + kFrameHeight));
    if (page.Write(file)) return true;
    dialogs_.ShowMessage(ResId(Texts::CannotWriteWebPage));
    return false;
}

void WebPages::Preview(const OpenScore& score) {
    if (score.GetScore().IsModified())
        return dialogs_.ShowMessage(ResId(Texts::SaveBeforePublishing));
    const String pageName = u"local.html";
    const DiskFolder templates(Installation::GetResourcesFolder(), u"vellomarmusic");
    const DiskFolder folder = MakePrivateFolder();
    if (!folder.IsSet()) return dialogs_.ShowMessage(ResId(Texts::CannotWriteWebPage));
    DiskFile shown;
    // The other files are copied under their own names, so that the page finds them beside it.
    // Only the page itself is read and filled in.
    for (const DiskFile& file : templates.ListFiles()) {
        const DiskFile copy(folder, file.GetName());
        if (file.GetName() != pageName) {
            file.CopyTo(copy);
            continue;
        }
        WebPage page = ReadPage(file);
        const MusicSummary& summary = score.GetMusic().GetMusicSummary();
        for (const WebPage::CreditKey& each : WebPage::kCreditKeys)
            page.Fill(each.key,
                      summary.Get(static_cast<MusicSummary::Field>(each.field), PartSelection()));
        // Unlike in FillCredits, empty fields are filled without a word to the user.
        if (!page.Write(copy)) return dialogs_.ShowMessage(ResId(Texts::CannotWriteWebPage));
        shown = copy;
    }
    // Opened after the loop, when the files that the page may need have been copied too; without a
    // page in the resources nothing opens.
    if (shown.IsSet()) OpenOutside(shown.GetPathString(), dialogs_);
}
