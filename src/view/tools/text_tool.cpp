/*
 * Creates an empty text in the tool's style and hands it to the text editor of the current view. A
 * click comes in through OnScoreClick, which searches for the place itself; the selection comes in
 * through Place, with the place already found. Both may then move the place to another bar in
 * HangOnFirstBar and end in Create, where MakeText picks the kind of item. The style is known only
 * by its id and looked up anew in each step, so the entry points must find it before the helpers
 * behind them dereference it.
 */
#include "view/tools/text_tool.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/score.h"
#include "layout/page.h"
#include "layout/system.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "texts/application.h"
#include "texts/editing.h"
#include "view/edit/item_snap.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

TextTool::TextTool(const PartSelection& part, ScoreViewOwner& owner, const Score& score,
                   const StyleId& style)
    : Tool(part, owner, Command::None, &score, ResId(Texts::Text).GetString()), owner_(owner),
      style_(style) {
    // UseTool drops an invalid tool without a word, so this message is what tells the user why
    // nothing happens.
    if (FindStyle()) return;
    ShowMessage(Texts::NoSuchTextStyle);
    SetInvalid();
}

// No pointer to the style is kept, since it may be deleted while the tool waits for a click.
// HangOnFirstBar, StandsAtClick, Create and MakeText use the result unchecked and rely on the
// check in FindPlace or Place.
TextStyle* TextTool::FindStyle() const {
    return GetScore()->GetMusic().GetHouseStyle().TextStyles().Find(style_);
}

String TextTool::GetPrompt(const Score*) const {
    return ResId(Texts::ClickToPlaceText).GetString();
}

// Texts above a stave belong to the one below them, and the other way round.
static Reach ReachOf(const TextStyle& style) {
    switch (style.GetSnapType()) {
    case TextStyle::Snap::AboveStave:
    case TextStyle::Snap::OverStaveHeight:
        return Reach::OwnOnly;
    case TextStyle::Snap::BelowStave:
    case TextStyle::Snap::UnderStaveHeight:
        return Reach::ToNext;
    default:
        return Reach::Middle;
    }
}

static bool IsLyrics(const TextStyle& style) {
    return style.HasFlag(TextStyle::LyricVerse);
}

// "D.C. al Fine" ends where its bar does.
static bool StandsAtBarEnd(const TextStyle& style) {
    return !style.IsStaffText() && !style.HasFlag(TextStyle::PageAligned) &&
           style.GetAlignment() == TextStyle::Align::Right;
}

// A time signature for one stave begins its bar.
static bool StandsAtBarStart(const TextStyle& style) {
    return style.IsStaffText() && style.HasFlag(TextStyle::TimeSignatureText);
}

static Snap SnapOf(const TextStyle& style) {
    // The bar start is tested before the lyrics, in the same order as in MakeText, so that a style
    // with both flags snaps to the place where its item will stand.
    if (StandsAtBarStart(style)) return Snap::TimeSignature;
    return IsLyrics(style) ? Snap::Lyric : Snap::Symbol;
}

std::optional<FoundPlace> TextTool::FindPlace(const ToolClick& click) const {
    const TextStyle* const style = FindStyle();
    // OnScoreClick takes this for a click beside the staves and stops, which keeps its own use of
    // FindStyle behind it from meeting null.
    if (!style) return std::nullopt;
    return PlaceFinder(click.page)
        .Find({.x = click.x,
               .y = click.y,
               .snap = SnapOf(*style),
               .voices = GetVoiceMask(),
               .reach = ReachOf(*style)});
}

void TextTool::OnScoreClick(const ToolClick& click, ToolResult&) {
    if (click.score.GetMusic().GetNumStaves() == 0) return ShowMessage(Texts::ScoreHasNoStaves);
    std::optional<FoundPlace> place = FindPlace(click);
    if (!place) return ShowMessage(Texts::ClickOnStave);
    // This has to come while the place still names the bar that was clicked, as the next step may
    // put another bar in its stead.
    if (!FindStyle()->IsStaffText()) CountFromFirstStave(click.page, *place);
    HangOnFirstBar(click.page, *place);
    Create({click.part, click.score, *place, GetVoiceMask(), true});
}

void TextTool::Place(const ToolTarget& target, ToolResult&) {
    const TextStyle* const style = FindStyle();
    if (!style) return;
    // Only a text for one stave needs a stave to exist: Create asks the music for it by its
    // number. Texts for the system go on the system stave.
    const bool hasStave = !style->IsStaffText() || target.score.GetMusic().GetNumStaves() > 0;
    if (!hasStave) return ShowMessage(Texts::ScoreHasNoStaves);
    // The target is constant, and its bar and position may change below, so a copy goes on to
    // Create. Its isClick stays as the caller set it.
    ToolTarget place(target);
    const Page* const page = target.score.GetPages().GetPageForBar(target.part, place.place.bar);
    if (page) HangOnFirstBar(*page, place.place);
    Create(place);
}

// Texts of the page hang on its first bar, titles on that of the song that begins there; some
// others on that of their system.
void TextTool::HangOnFirstBar(const Page& page, FoundPlace& place) const {
    // On a page that begins with bar 9, take a place in a system that begins with bar 13. A
    // page-aligned text that does not snap to the top or bottom of the page goes to bar 13. One
    // that does goes to bar 9, unless it is a title and that system is behind a break: then it
    // goes to bar 13 too.
    const TextStyle& style = *FindStyle();
    const bool isOnPage = style.GetSnapType() == TextStyle::Snap::PageTop ||
                          style.GetSnapType() == TextStyle::Snap::PageBottom;
    if (style.IsStaffText() || (!isOnPage && !style.HasFlag(TextStyle::PageAligned))) return;
    const System* const system = page.FindSystemOfBar(place.bar);
    const bool isOnSystem =
        system && (!isOnPage || (IsTitle(style) && page.IsBehindBreak(*system)));
    const int first = isOnSystem ? system->GetFirstBar() : page.GetFirstBar();
    // A position counts within its own bar and means nothing in another, so it starts again at 0.
    // A text that is already in the first bar keeps its position.
    if (first != place.bar) place.position = 0;
    place.bar = first;
}

// Verses have a line of their own.
bool TextTool::StandsAtClick(const ToolTarget& target) const {
    const TextStyle& style = *FindStyle();
    if (!target.isClick || IsLyrics(style) || StandsAtBarStart(style) || style.IsForFootnotes())
        return false;
    // A text for the system follows the click only if HeightOfSystemText gives a height for it.
    // Without one the text takes the offsets of its style, and MakeText stores 0 as its height.
    return style.IsStaffText() ||
           (!style.HasFlag(TextStyle::PageAligned) &&
            HeightOfSystemText(style, target.score.GetMusic(), target.place, target.part));
}

void TextTool::Create(const ToolTarget& target) {
    ScoreView* const view = owner_.GetCurrentView();
    if (!view) return;
    Music& music = target.score.GetMusic();
    const TextStyle& style = *FindStyle();
    const FoundPlace& place = target.place;
    // The cast gives both branches the common base type, so that the code below treats the system
    // stave like any other.
    StaveBase& stave = style.IsStaffText() ? static_cast<StaveBase&>(music.GetStaveAt(place.stave))
                                           : music.GetSystemStave();
    std::shared_ptr<Item> text = MakeText(target, *stave.GetBarAt(place.bar));
    if (!text) return ShowMessage(Texts::SelectNoteOrStartInput); // a syllable needs one
    // Only a click carries distances that the user chose; at the selection the style decides where
    // the text stands relative to its place.
    const auto offsets =
        StandsAtClick(target) ? ScoreViewText::Offsets::OfItem : ScoreViewText::Offsets::OfStyle;
    // The text goes over to the editor here and must not be used afterwards. Where the editor does
    // not open, the user gets a message instead.
    const bool isOpen =
        view->GetTextEditor().EditNew(std::move(text), stave, place.bar, offsets, target.voices);
    if (!isOpen) ShowMessage(Texts::ClickOnStave); // title pages show no music
}

// PlaceOfSelection asks for this when a barline is selected. A text at the bar end stays in the
// bar before that barline, while null sends the text to the bar behind it. The item only answers
// that question; MakeText makes the one that is edited.
std::shared_ptr<Item> TextTool::CreateItem() {
    TextStyle* const style = FindStyle();
    if (!style || !StandsAtBarEnd(*style)) return nullptr;
    return std::make_shared<SystemTextItem>(kBarEnd, StyledString(String(), style), 0, 0);
}

// Null when there is no note for a syllable.
std::shared_ptr<Item> TextTool::MakeText(const ToolTarget& target, const Bar& bar) const {
    Music& music = target.score.GetMusic();
    TextStyle* const style = FindStyle();
    const StyledString words(String(), style, &music.GetTextSource());
    const int16_t position = target.place.position;
    const auto dx = static_cast<int16_t>(target.place.dx);
    const auto dy = static_cast<int16_t>(target.place.dy);
    if (!style->IsStaffText()) {
        const bool isAtEnd = StandsAtBarEnd(*style);
        // A text at the bar end gives up both the position and the sideways distance of the click,
        // so that it stays at the barline wherever in the bar the click fell.
        auto text = std::make_shared<SystemTextItem>(
            isAtEnd ? kBarEnd : position, words, isAtEnd ? int16_t{0} : dx,
            HeightOfSystemText(*style, music, target.place, target.part).value_or(0));
        // Below a system it stands once, and not below each of its sections.
        if (StandsAtClick(target) && dy < 0)
            for (int section = 1; section < SystemItemPositions::kBelowSystem; ++section)
                text->Positions().SetShown(*text, section, false,
                                           BarEditContext(EditContext(), bar.GetIndex()));
        return text;
    }
    if (StandsAtBarStart(*style)) return std::make_shared<Text>(kBarStart, words);
    if (!IsLyrics(*style)) {
        // Dynamics and techniques are for all who play from the stave.
        const uint8_t voices = style->HasFlag(TextStyle::Plays) ? kAllVoices : target.voices;
        // Unlike texts for the system, this one takes dx and dy as they are in the place.
        return std::make_shared<Text>(position, words, voices, dx, dy);
    }

    const NoteRest* const note = bar.FindNoteRestItem(position, target.voices);
    // Create turns this null into the message that asks for a note. A rest counts as no note,
    // since it has nothing to sing.
    if (!note || note->IsRest()) return nullptr;
    // Where each voice has words of its own, they go to the line of its others.
    const LyricItem* const others = FindWordsOf(bar.GetStave(), *style, target.voices);
    // The syllable takes the position of the note that was found and not that of the target. Its
    // height is that of the other words found for these voices, or 0 when it is the first.
    auto syllable = std::make_shared<LyricItem>(
        note->Position(), words, 0,
        music.GetHouseStyle().LineStyles().Find(StyleIds::LineStaffLyric),
        others ? others->GetDy(PartSelection()) : int16_t{0});
    // With the same voices as those words the syllable joins their line instead of starting one of
    // its own.
    if (others) syllable->StoreVoices(others->Voices());
    return syllable;
}
