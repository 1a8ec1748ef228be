/*
 * Builds the text of a tempo from words, from pieces of a metronome mark, or from both. Read fills
 * the pieces and OfWords the words; SetWords and TakeWords pass the ownership of words in and out.
 * CreateItem writes the words first, then the pieces, with a change to the music font for each
 * note sign.
 */
#include "exchange/musicxml/nodes/tempo_node.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/words_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "exchange/musicxml/note_value_names.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/text/score_text_source.h"
#include "score/text/system_text_item.h"
#include "score/text/text_style_change.h"

namespace {

constexpr float kSize = 72; // in 1/32 spaces

// The letters of the music font, from the demisemiquaver to the breve.
constexpr WChar kNoteLetters[] = u"yxeqhwW";
// What FindNoteValue gives for the first letter, so 8 leads to index 3, the "q".
constexpr int kFirstLetterValue = 5;

} // namespace

TempoNode::TempoNode() = default;
TempoNode::~TempoNode() = default;

std::unique_ptr<TempoNode> TempoNode::Read(const XMLNode& element) {
    std::unique_ptr<TempoNode> node(new TempoNode());
    if (element.Is(u"metronome")) {
        node->AddMetronomeMark(element);
        if (node->pieces_.empty())
            return nullptr; // as for a swing sign, which none of them can show
        return node;
    }
    // Other elements get 0 and so leave by the same test as a sound without a tempo.
    const int tempo = element.Is(u"sound") ? element.GetAttribute(u"tempo").Trimmed().ToInt() : 0;
    if (tempo <= 0) return nullptr;
    // The tempo of a sound counts crotchets, so the note is fixed: 90 becomes "q = 90".
    node->pieces_ = {{u"q", true}, {u" = " + String(tempo), false}};
    return node;
}

std::unique_ptr<TempoNode> TempoNode::OfWords(std::unique_ptr<WordsNode> words) {
    std::unique_ptr<TempoNode> node(new TempoNode());
    node->SetWords(std::move(words));
    return node;
}

// "q. = 60", "q = h"
void TempoNode::AddMetronomeMark(const XMLNode& element) {
    bool isFirst = true;
    for (const auto& child : element.GetChildren()) {
        if (child->Is(u"beat-unit")) {
            // A second beat unit means that two note values are equal, so the sign goes between
            // them.
            if (!isFirst) pieces_.push_back({u" = ", false});
            isFirst = false;
            // Values outside the seven letters fail the range test below and become plain text
            // instead of a note sign.
            const int letter = FindNoteValue(child->GetText()) - kFirstLetterValue;
            const bool hasLetter = letter >= 0 && letter < WStrLength(kNoteLetters);
            pieces_.push_back({hasLetter ? String(kNoteLetters[letter])
                                         : EscapeFileText(child->GetText()), // spelled out
                               hasLetter});
        } else if (child->Is(u"beat-unit-dot") && !pieces_.empty()) {
            // Joins the piece before it, so that the dot of "q." is set in the same font as its
            // note.
            pieces_.back().text += u'.';
        } else if (child->Is(u"per-minute")) {
            pieces_.push_back({u" = " + EscapeFileText(child->GetText()), false});
        }
    }
    // An empty mark gets no parentheses: Read takes empty pieces as the sign that there is nothing
    // to show.
    if (pieces_.empty() || element.GetAttribute(u"parentheses") != u"yes") return;
    pieces_.insert(pieces_.begin(), {u"(", false});
    pieces_.push_back({u")", false});
}

void TempoNode::SetWords(std::unique_ptr<WordsNode> words) {
    words_ = std::move(words);
}

std::unique_ptr<WordsNode> TempoNode::TakeWords() {
    if (!words_) return nullptr;
    // The words get the place of the tempo, so that they stand where it stood. Afterwards words_
    // is null.
    words_->position = position;
    words_->staff = staff;
    words_->voice = voice;
    words_->voiceIndex = voiceIndex;
    return std::move(words_);
}

std::shared_ptr<Item> TempoNode::CreateItem(ItemTarget& target) const {
    const Music& music = target.music;
    const ScoreTextSource& source = music.GetTextSource();
    StyledString text(String(), music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemTempo),
                      &source);
    if (words_) {
        words_->AppendTo(text);
        // Words alone leave before the size and weight are changed, and so keep those of the tempo
        // style.
        if (pieces_.empty()) return std::make_shared<SystemTextItem>(position, text);
        if (text.GetPlainText(PartSelection()).Last() != u' ') text.AppendText(u" ");
    }
    text.AppendStyleChange(SizeChange(kSize));
    // The last run of words may have left bold on; the metronome mark is not to inherit it.
    text.AppendStyleChange(StyleToggleChange(TextToggle::Bold, false));
    for (const Piece& piece : pieces_) {
        if (piece.isNote) {
            text.AppendFontCodes(source.GetMusicTextFont());
            text.AppendText(piece.text);
            // Leaves the music font, or a following " = 60" would be set in it too. Size and
            // weight are then set again as before the loop.
            text.AppendStyleChange(DefaultFontChange());
            text.AppendStyleChange(SizeChange(kSize));
            text.AppendStyleChange(StyleToggleChange(TextToggle::Bold, false));
        } else {
            text.AppendText(piece.text);
        }
    }
    return std::make_shared<SystemTextItem>(position, text);
}
