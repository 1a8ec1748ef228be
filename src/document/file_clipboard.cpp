/*
 * Passes copied music through one file in the application data folder. Store writes the items
 * together with the house style and the graphics they refer to. Load reads these into a temporary
 * Music, brings the styles in use over to the target score and points the items at them. Both go
 * through the fields in the same order, so a change to one needs the same change in the other.
 */
#include "document/file_clipboard.h"

#include "core/files/disk_folder.h"
#include "document/score.h"
#include "document/score_file.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/style_transfer.h"
#include "score/items/item.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/note_rest.h"

namespace {

DiskFolder GetFolder() {
    return DiskFolder(DiskFolder::GetSpecialFolder(SpecialFolder::ApplicationData),
                      u"Vellomar Software");
}

DiskFile GetFile() {
    return DiskFile(GetFolder(), u"Clipboard");
}

} // namespace

FileClipboard& FileClipboard::Get() {
    static FileClipboard clipboard;
    return clipboard;
}

void FileClipboard::Store(const CopiedMusic& copied, const Score& score) {
    const Music& from = score.GetMusic();
    GetFolder().EnsureExists();
    ScoreOutForm form;
    form.isForNow = true;
    ScoreOutFile stream(GetFile(), form);
    from.InstallWritingContext(stream);
    // Lets Load tell whether the music returns to the score it came from.
    for (int32_t number : score.GetIdentity())
        stream.Int32(u"Identity", number);
    stream.Bool(u"IsPassage", copied.isPassage);
    // Range and staves are in the file only for a passage, so the flag comes before them and Load
    // branches on it too.
    if (copied.isPassage) {
        copied.range.Write(stream);
        stream.Int32Array(u"OriginalStaveNums", copied.staves);
    }
    from.GetHouseStyle().Serialize(stream);
    stream.Records(u"GraphicDataList", GetUsedGraphics(from.GetExtras().graphics));
    stream.List(u"Entries", copied.entries,
                [&](const PasteSelection& entry) { entry.Write(stream); });
    stream.Close();
    hasContents_ = true;
}

CopiedMusic FileClipboard::Load(const Score& score, const EditContext& edit) const {
    Music& to = score.GetMusic();
    Music from; // what the items refer to, until they have found the like in the score
    CopiedMusic copied;
    ScoreInFile stream(GetFile());
    stream.SetMusic(&from);
    Score::Identity identity;
    for (int32_t& number : identity)
        stream.Int32(u"Identity", number);
    const ScoreInStream::PartIdMap noParts;
    // Part numbers belong to one score. For music from another one the map is empty, so that none
    // of them is taken for a part of this score.
    if (identity != score.GetIdentity()) stream.SetPartIdMap(&noParts);
    stream.Bool(u"IsPassage", copied.isPassage);
    if (copied.isPassage) {
        copied.range.Read(stream);
        stream.Int32Array(u"OriginalStaveNums", copied.staves);
    }
    from.GetHouseStyle().Read(stream);
    stream.Records(u"GraphicDataList", from.GetExtras().graphics);
    stream.List(u"Entries", [&](int32_t) { copied.entries.emplace_back().Read(stream); });

    // Notes know their heads by number: those in use are counted here.
    const auto& noteheads = from.GetHouseStyle().NoteStyles();
    for (const PasteSelection& entry : copied.entries) {
        const auto* chord = As<NoteRest>(entry.item);
        if (!chord) continue;
        // A number beyond the list has no style to count and is passed over.
        for (const Note& note : chord->Notes())
            if (note.NoteStyle() < static_cast<int>(noteheads.size()))
                noteheads[note.NoteStyle()]->AddUse();
    }
    // Needs the counts from above, as it takes only styles in use. The mapper comes after it, when
    // the score has the styles that the items will be mapped to.
    TransferStyles(from, to, StylesToTransfer::Used, edit);
    const StyleMapper mapper(from, to);
    // The temporary Music ends with this method, so no item may go on referring to its styles.
    for (PasteSelection& entry : copied.entries)
        entry.item->RemapStyles(mapper);
    return copied;
}
