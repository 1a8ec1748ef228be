/*
 * Gathers the pages that suit one score into a tabbed sheet and runs it modally. The pages take a
 * pointer to the sheet, so the sheet is built first, with its page list still empty, and the list
 * is filled before DoModal. The list holds bare pointers to pages that live in ShowScoreProperties
 * itself.
 */
#include "dialogs/properties/properties_dialog.h"

#include "core/files/disk_folder.h"
#include "dialogs/properties/file_properties.h"
#include "dialogs/properties/guide_track_properties.h"
#include "dialogs/properties/information_properties.h"
#include "dialogs/properties/pellux_properties.h"
#include "document/score.h"
#include "document/score_context.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "platform/base.h"
#include "score/music.h"
#include "texts/document.h"
#include "view/score_view.h"

#include <optional>

namespace {

// Texts and dialogs that only some editors come with.
class ResourceModule {
public:
    explicit ResourceModule(const WChar* name)
        : handle_(LoadLibrary(
              DiskFile(DiskFolder(DiskFolder::GetProgramFolder(), u"Resources"), name, u"dll")
                  .GetPathString()
                  .Chars())) {}
    ~ResourceModule() {
        if (handle_) FreeLibrary(handle_);
    }
    // A copy would free the same handle a second time.
    ResourceModule(const ResourceModule&) = delete;
    ResourceModule& operator=(const ResourceModule&) = delete;

    HMODULE GetHandle() const { return handle_; } // null when there is none

private:
    HMODULE handle_;
};

} // namespace

void ShowScoreProperties(ScoreView& view) {
    const ScoreContext& context = view.GetScoreContext();
    Score& score = context.GetScore();
    // Declared before the sheet and the pages, so it is destroyed after them: the module stays
    // loaded as long as a page may use its resources.
    const ResourceModule guideTracks(u"YamahaXFResources");

    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&view, ResId(Texts::ScoreProperties).GetString(), pages);
    InformationProperties information(&sheet, view.GetMusic(), view.GetPart());
    pages.push_back(&information);
    // The optional keeps the page alive until DoModal has returned, though it is made inside the
    // condition.
    std::optional<FileProperties> file;
    if (const DiskFile* const saved = context.GetSavedFile())
        pages.push_back(&file.emplace(&sheet, score, *saved));
    PelluxProperties web(&sheet, score);
    pages.push_back(&web);
    std::optional<YamahaPelluxProperties> tracks;
    if (guideTracks.GetHandle())
        pages.push_back(&tracks.emplace(&sheet, score, guideTracks.GetHandle()));
    sheet.DoModal();
}
