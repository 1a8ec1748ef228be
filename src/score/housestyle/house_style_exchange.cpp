/*
 * Writes a score's house style as one object of named sections, and reads such an object into
 * another score. ImportHouseStyle marks what may change, prepares the stream and runs the
 * importer, which takes the sections in the order in which WriteHouseStyle puts them. A section is
 * read even when it isn't wanted; the choice, the merge mode and the edit's part decide only what
 * reaches the score. Identifier changes and symbol places found on the way go to the stream before
 * later sections are read.
 */
#include "score/housestyle/house_style_exchange.h"

#include "score/bars/changed_bars.h"
#include "score/chords/custom_chord_name.h"
#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_lists.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/options/music_options.h"
#include "score/options/option_streams.h"
#include "score/playback/keyword_edits.h"
#include "score/playback/playback_data.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

// Reads the sections in their order in the file, and takes over the chosen ones.
class Importer {
public:
    Importer(ScoreInStream& stream, Music& music, const HouseStyleImport& import,
             const EditContext& edit)
        : stream_(stream), music_(music), house_(music.GetHouseStyle()), import_(import),
          edit_(edit), isFullScore_(edit.part == kFullScore),
          takesRules_(import.mode != MergeMode::AddCompulsory) {}

    // The order must match WriteHouseStyle. A stream of version 1 ends after the keywords; version
    // 2 has the spacing too, and from version 3 on the chord names follow. Pens are merged
    // whenever the engraving rules are wanted, even if they weren't chosen themselves.
    void Run(int version) {
        Table(u"TextStyles", house_.TextStyles(), import_.textStyles);
        Symbols();
        Table(u"ClefStyles", house_.ClefStyles(), import_.clefs);
        Table(u"LineStyles", house_.LineStyles(), import_.lines);
        NoteStyles();
        Table(u"PenStyles", house_.PenStyles(), import_.pens || import_.engravingRules);
        EngravingRules();
        StaveTypes();
        Keywords(u"SystemKeywordList", music_.GetPlaybackData().systemKeywords);
        Keywords(u"StaveKeywordList", music_.GetPlaybackData().staveKeywords);
        if (version >= kWithSpacing) Spacing();
        if (version >= kWithChordNames) ChordNames();
    }

private:
    static constexpr int kWithSpacing = 2;
    static constexpr int kWithChordNames = 3;

    // A tree may hold some of the sections only.
    bool Has(const WChar* key) const { return !stream_.IsTreeNodeMode() || stream_.HasKey(key); }

    // The list goes into a table of its own first, so the score's table changes only through the
    // merge. Without a merge, because the table isn't wanted or the edit is for a part, the stream
    // still learns what the users' entries are called here.
    template <typename Entry>
    void Table(const WChar* key, StyleTable<Entry>& table, bool isWanted) {
        StyleTable<Entry> read;
        ReadStyleList(stream_, key, read);
        stream_.AddStyleIdChanges(isWanted && isFullScore_
                                      ? MergeStyles(table, read, import_.mode, edit_)
                                      : FindUsersStyles(table, read));
    }

    // The places are indexed by position in the source. Without a merge the stream gets none.
    void Symbols() {
        SymbolList read;
        stream_.Records(u"Symbols", read);
        if (import_.symbols && isFullScore_)
            stream_.SetSymbolPlaces(
                MergeSymbols(house_, read, import_.mode == MergeMode::Replace, edit_));
    }

    void NoteStyles() {
        HouseStyle::NoteStyleList read;
        stream_.Records(u"NoteStyles", read);
        if (import_.noteStyles && isFullScore_)
            MergeNoteStyles(house_, read, import_.mode == MergeMode::Replace, edit_);
    }

    // Comes after the note styles. Unlike Table, it looks nothing up when the stave types aren't
    // merged.
    void StaveTypes() {
        StyleTable<StaveType> read;
        ReadStyleList(stream_, u"StaveTypes", read);
        if (!import_.staveTypes || !isFullScore_) return;
        stream_.AddStyleIdChanges(MergeStyles(house_.StaveTypes(), read, import_.mode, edit_));
    }

    // Reading goes into a copy: the section is consumed in any case, and the score's own rules
    // change in one step at the end. The text styles were merged at the start of Run, so
    // identifiers are checked against the table as it is after that.
    void EngravingRules() {
        if (!Has(u"Options")) return;
        MusicOptions& rules = music_.GetEngravingRules();
        MusicOptions changed = rules;
        ImportOptions(stream_, u"Options", changed, edit_);
        if (!import_.engravingRules || !takesRules_) return;
        changed.ValidateTextStyleIds(house_.TextStyles());
        rules.ReplaceAll(changed, edit_);
    }

    // There is no test for the full score here, as the edit tells for which part the values are
    // read and set.
    void Spacing() {
        if (!Has(u"SpacingTable")) return;
        SpacingTable changed = house_.Spacing();
        ImportOptions(stream_, u"SpacingTable", changed, edit_);
        if (import_.spacing && takesRules_)
            house_.Spacing().SetValues(changed.GetValues(edit_), edit_);
    }

    // Serves both the system's and the staves' list. With AddNew the merge is told not to replace.
    void Keywords(const WChar* key, KeywordList& list) {
        KeywordList read;
        ReadKeywords(stream_, key, read);
        if (import_.keywords && takesRules_ && isFullScore_)
            MergeKeywords(list, read, import_.mode == MergeMode::Replace, edit_);
    }

    // The list is handed over whole, for AddNew just as for Replace.
    void ChordNames() {
        std::vector<CustomChordName> read;
        stream_.Records(u"CustomChordNames", read);
        if (import_.chordNames && takesRules_ && isFullScore_)
            SetCustomChordNames(music_, std::move(read), edit_);
    }

    // References only: the importer must not outlive the call that made it.
    ScoreInStream& stream_;
    Music& music_;
    HouseStyle& house_;
    const HouseStyleImport& import_;
    const EditContext& edit_;
    // False for a part. Then only engraving rules and spacing can change, since the rest is shared
    // with the other parts.
    const bool isFullScore_;
    // With AddCompulsory, rules, spacing, keywords and chord names are read but not taken over,
    // even if chosen.
    const bool takesRules_;
};

} // namespace

// MissingStyles has turned the pens on and set AddCompulsory, so both have to be set again after
// it.
HouseStyleImport HouseStyleImport::Everything() {
    HouseStyleImport all = MissingStyles();
    all.engravingRules = all.keywords = all.spacing = all.chordNames = all.partAppearance = true;
    all.pens = false; // they come with the rules, and stay with them
    all.mode = MergeMode::Replace;
    return all;
}

HouseStyleImport HouseStyleImport::MissingStyles() {
    HouseStyleImport styles;
    styles.textStyles = styles.symbols = styles.clefs = styles.lines = true;
    styles.noteStyles = styles.pens = styles.staveTypes = true;
    styles.mode = MergeMode::AddCompulsory;
    return styles;
}

// The order of the lines matters, as each builds on the one before: stave types alone bring in
// note styles, these bring in symbols, and those bring in text styles.
void HouseStyleImport::AddDependencies() {
    noteStyles |= staveTypes;
    symbols |= lines || clefs || noteStyles;
    textStyles |= symbols;
}

// The version isn't written here, though ImportHouseStyle needs it as an argument. Importer::Run
// reads the sections one after another, so a section that is added or moved here has to be added
// or moved there too.
void WriteHouseStyle(ScoreOutStream& stream, const Music& music) {
    const HouseStyle& house = music.GetHouseStyle();
    music.InstallWritingContext(stream);
    stream.NameNoteheads(house);
    stream.BeginObject(TypeCode::Music);
    stream.Records(u"TextStyles", house.TextStyles());
    stream.Records(u"Symbols", house.Symbols());
    stream.Records(u"ClefStyles", house.ClefStyles());
    stream.Records(u"LineStyles", house.LineStyles());
    stream.Records(u"NoteStyles", house.NoteStyles());
    stream.Records(u"PenStyles", house.PenStyles());
    stream.Record(u"Options", music.GetEngravingRules());
    stream.Records(u"StaveTypes", house.StaveTypes());
    WriteKeywords(stream, u"SystemKeywordList", music.GetPlaybackData().systemKeywords);
    WriteKeywords(stream, u"StaveKeywordList", music.GetPlaybackData().staveKeywords);
    stream.Record(u"SpacingTable", house.Spacing());
    stream.Records(u"CustomChordNames", music.GetExtras().chordNames);
    stream.EndObject();
}

// The changes are marked before reading and regardless of what was chosen. The stream has to know
// its music and how references are given before the first entry is read.
void ImportHouseStyle(ScoreInStream& stream, int version, Music& music,
                      const HouseStyleImport& import, const EditContext& edit) {
    edit.Changes().SetHouseStyleChanged(true);
    edit.Changes().SetTextStylesChanged(true);
    edit.Changes().SetSpacingChanged(true);
    edit.Changes().RedrawAllStaves();
    stream.SetMusic(&music);
    stream.SetReferencesByName();
    stream.BeginObject(TypeCode::Music);
    Importer(stream, music, import, edit).Run(version);
    stream.EndObject();
}
