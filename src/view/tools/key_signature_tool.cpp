/*
 * Adds a key signature and, where it is wanted, a double barline at the same place. The key goes
 * into the clicked stave, the barline into the system stave. The barline is left out for a key of
 * one stave, at the start of a song, where a special barline stands already, and while a part is
 * being edited.
 */
#include "view/tools/key_signature_tool.h"

#include "commands/command.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/edits/item_placer.h"
#include "score/music.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"
#include "texts/placing.h"

static constexpr PlacingToolTraits kTraits{Command::KeySignature, Texts::KeySignature,
                                           Texts::ClickToPlaceKeySignature, Texts::AddKeySignature,
                                           Snap::Clef};

// A final barline or a repeat stays what it is.
static bool EndsWithBarline(const Music& music, const BarPlace& place) {
    // The start of a bar and the end of the one before are the same barline: for bar 5, position
    // 0, the search is at kBarEnd of bar 4.
    const bool isBarStart = place.position == 0;
    const Bar& bar = *music.GetSystemStave().GetBarAt(place.bar - isBarStart);
    const int16_t position = isBarStart ? kBarEnd : place.position;
    return bar.FindItem(TypeCode::SpecialBarline, position, position) != nullptr;
}

KeySignatureTool::KeySignatureTool(const PartSelection& part, ToolOwner& owner, const Key& key)
    : PlacingTool(part, owner, nullptr, kTraits), key_(key) {}

PlacingTool::Placed KeySignatureTool::PlaceItem(const ToolTarget& target, const EditContext& edit) {
    Music& music = target.score.GetMusic();
    BarPlace place = GetPlaceAfterNote(target, edit);
    // The tests below and EndsWithBarline know the start of a bar only as 0.
    if (place.position == kBarStart) place.position = 0;
    Add(target, GetStave(target), place.bar,
        std::make_shared<KeySignature>(key_.sharps, key_.isMajor, place.position,
                                       key_.isForOneStave, target.part),
        edit);
    // The key that a song begins with has no barline of its own before it.
    const bool isFirst = place.bar == 0 || (place.position == 0 && IsFirstBar(music, place.bar));
    // isFirst is tested before EndsWithBarline, which would otherwise look for a bar before bar 0.
    const bool hasBarline =
        key_.hasDoubleBarline && !key_.isForOneStave && !isFirst && !EndsWithBarline(music, place);
    if (hasBarline && target.part.part == kFullScore)
        ItemPlacer(music, edit)
            .Add(music.GetSystemStave(), place.bar,
                 std::make_shared<SpecialBarline>(BarlineType::Double, place.position));
    return {};
}
