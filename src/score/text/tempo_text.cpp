#include "score/text/tempo_text.h"

#include "score/housestyle/style_id.h"
#include "score/housestyle/text_style.h"

bool SaysTempo(const TextStyle* style) {
    return style && (style->GetId() == StyleIds::TextSystemTempo ||
                     style->GetId() == StyleIds::TextSystemMetronome);
}
