#include "document/file_clipboard.h"

#include "core/disk_folder.h"
#include "document/score_file.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/house_style_merge.h"
#include "score/housestyle/line_style.h"
#include "score/item.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/style_mapper.h"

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

void FileClipboard::Store(const CopiedMusic& copied, const Music& from) {
    GetFolder().EnsureExists();
    ScoreOutFile stream(GetFile());
    from.InstallWritingContext(stream);
    stream.Bool(u"IsPassage", copied.isPassage);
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

CopiedMusic FileClipboard::Load(Music& to, const EditContext& edit) const {
    CopiedMusic copied;
    Music from; // what the items refer to, until they have found the like in the score
    ScoreInFile stream(GetFile());
    stream.SetMusic(&from);
    stream.Bool(u"IsPassage", copied.isPassage);
    if (copied.isPassage) {
        copied.range.Read(stream);
        stream.Int32Array(u"OriginalStaveNums", copied.staves);
    }
    from.GetHouseStyle().Read(stream);
    stream.Records(u"GraphicDataList", from.GetExtras().graphics);
    stream.List(u"Entries", [&](int32_t) { copied.entries.emplace_back().Read(stream); });

    HouseStyle& house = to.GetHouseStyle();
    const HouseStyle& source = from.GetHouseStyle();
    const StyleMapper mapper(from, to);
    MergeStyles(house.TextStyles(), source.TextStyles(), MergeMode::AddNew, edit);
    for (const auto& line : source.LineStyles())
        line->RemapStyles(mapper);
    MergeStyles(house.LineStyles(), source.LineStyles(), MergeMode::AddNew, edit);
    for (PasteSelection& entry : copied.entries)
        entry.item->RemapStyles(mapper);
    return copied;
}
