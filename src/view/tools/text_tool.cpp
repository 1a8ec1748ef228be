#include "view/tools/text_tool.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/score.h"
#include "layout/page.h"
#include "layout/system.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/stave.h"
#include "score/system_stave.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

TextTool::TextTool(const PartSelection& part, ScoreViewOwner& owner, const Score& score,
                   const StyleId& style)
    : Tool(part, owner, kCommand, &score, ResId(18034_text).GetString()), owner_(owner),
      style_(style) {
    if (FindStyle()) return;
    ShowMessage(4271_text);
    SetInvalid();
}

TextStyle* TextTool::FindStyle() const {
    return GetScore()->GetMusic().GetHouseStyle().TextStyles().Find(style_);
}

String TextTool::GetPrompt(const Score*) const {
    return ResId(4506_text).GetString();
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

std::optional<FoundPlace> TextTool::FindPlace(const ToolClick& click) const {
    const TextStyle* const style = FindStyle();
    if (!style) return std::nullopt;
    return PlaceFinder(click.page)
        .Find({.x = click.x,
               .y = click.y,
               .snap = Snap::Symbol,
               .voices = GetVoiceMask(),
               .reach = ReachOf(*style)});
}

void TextTool::OnScoreClick(const ToolClick& click, ToolResult&) {
    if (click.score.GetMusic().GetNumStaves() == 0) return ShowMessage(12122_text);
    std::optional<FoundPlace> place = FindPlace(click);
    if (!place) return;
    if (!FindStyle()->IsStaffText()) place->bar = GetBarOfSystemText(click, place->bar);
    Create({click.part, click.score, *place, GetVoiceMask(), true});
}

void TextTool::Place(const ToolTarget& target, ToolResult&) {
    if (FindStyle()) Create(target);
}

// Titles hang on the first bar of their page, some others on that of their system.
int TextTool::GetBarOfSystemText(const ToolClick& click, int clicked) const {
    const TextStyle& style = *FindStyle();
    const bool isOnPage = style.GetSnapType() == TextStyle::Snap::PageTop ||
                          style.GetSnapType() == TextStyle::Snap::PageBottom;
    if (isOnPage) return click.page.GetFirstBar();
    const System* const system =
        style.HasFlag(TextStyle::PageAligned) ? click.page.FindSystemOfBar(clicked) : nullptr;
    return system ? system->GetFirstBar() : clicked;
}

void TextTool::Create(const ToolTarget& target) {
    ScoreView* const view = owner_.GetCurrentView();
    if (!view) return;
    Music& music = target.score.GetMusic();
    TextStyle* const style = FindStyle();
    const StyledString words(String(), style, &music.GetTextSource());
    const FoundPlace& place = target.place;
    const auto dx = static_cast<int16_t>(place.dx);
    const auto dy = static_cast<int16_t>(place.dy);
    std::shared_ptr<Item> text;
    if (style->IsStaffText())
        text = std::make_shared<Text>(place.position, words, target.voices, dx, dy);
    else
        text = std::make_shared<SystemTextItem>(place.position, words, dx, dy);
    StaveBase& stave = style->IsStaffText() ? static_cast<StaveBase&>(music.GetStaveAt(place.stave))
                                            : music.GetSystemStave();
    // Texts of the whole system stand in several places, none of them where the click was.
    const bool isAtClick = target.isClick && style->IsStaffText();
    view->GetTextEditor().EditNew(std::move(text), stave, place.bar,
                                  isAtClick ? ScoreViewText::Offsets::OfItem
                                            : ScoreViewText::Offsets::OfStyle);
}
