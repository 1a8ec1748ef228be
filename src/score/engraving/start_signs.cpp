#include "score/engraving/start_signs.h"

#include "score/bar.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/signatures/barline_shape.h"
#include "score/signatures/special_barline.h"
#include "score/system_stave.h"

#include <algorithm>

int GetRoomOfStartSigns(const Music& music, const PartSelection& part, int bar) {
    constexpr int afterTime = 24;
    const Bar& signs = *music.GetSystemStave().GetBarAt(bar);
    const int time = signs.FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd) ? afterTime : 0;
    // Other barlines stand at the end of a bar.
    const bool isRepeated = signs.FindItem(TypeCode::SpecialBarline, kBarStart, kBarStart);
    return isRepeated ? time + BarlinePens(music, part).GetWidth(BarlineType::StartRepeat) : time;
}

int GetStartOfKey(const MusicOptions& rules, int staveLeft, int startOfBars) {
    return std::min(staveLeft + rules.GetPreInitClefW() + rules.GetInitClefW(), startOfBars);
}
