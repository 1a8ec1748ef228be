/*
 * Turns texts and lyrics into effects by looking up their plain words. MakeTextEffects serves the
 * texts of a stave with the stave dictionary: effects of matched words come first, then a slope
 * such as "cresc.", then raw messages. MakeSystemTextEffects uses the system dictionary for tempo,
 * swing and rubato, and lets the first text of a later song reset the playing before anything
 * else. Tempo words are weighed against metronome marks at the same place, so the result does not
 * depend on the order of writing.
 */
#include "playback/items/text_playback.h"

#include "playback/effects/dynamic_effects.h"
#include "playback/effects/length_effects.h"
#include "playback/effects/message_effects.h"
#include "playback/effects/play_set.h"
#include "playback/effects/tempo_effects.h"
#include "playback/items/next_dynamic.h"
#include "playback/render/midi_renderer.h"
#include "playback/words/played_text.h"
#include "playback/words/technique_words.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/text_style.h"
#include "score/lines/hairpin.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/playback/metronome_mark.h"
#include "score/playback/playback_dictionary.h"
#include "score/playback/volume_slope.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

namespace {

using Category = MusicKeyword::Category;

// "cresc." leads to the next dynamic. A hairpin says the same, and says it better.
void AddSlopeEffect(const Text& text, const String& plain, StavePlayState& state,
                    const MIDIRenderer& renderer, PlaySet& effects) {
    constexpr int change = Hairpin::kUsualChange; // where it leads nowhere
    constexpr int usualLength = 4 * kWholeNote;   // of one that no dynamic ends
    constexpr int longest = 32 * kWholeNote;
    const int slope = FindVolumeSlope(plain);
    const auto isHairpin = [](const auto& effect) {
        return dynamic_cast<const HairpinVelocityEffect*>(effect.get()) != nullptr;
    };
    // The hairpin is looked for among the effects already active, so it must have been started
    // before this text is handled.
    if (slope == 0 || std::ranges::any_of(state.GetActiveEffects(), isHairpin)) return;
    // The next slope closes the room, since a dynamic behind it belongs to that one. With a
    // hairpin after 2 whole notes and a dynamic after 3, no goal is found and the slope lasts 2.
    // With a dynamic after 6 and no slope before it, it lasts 6; with nothing ahead, 4.
    const int room = FindNextSlope(text, longest);
    const auto next = FindNextDynamic(text, room, renderer);
    const int length = next ? next->distance : std::min(room, usualLength);
    if (length <= 0) return;
    std::optional<HairpinVelocityEffect::Goal> goal;
    if (next) goal = {next->distance, next->volume};
    effects.Add<HairpinVelocityEffect>(length, true, slope * change, text.Voices(), goal);
}

MIDIPatch PatchOf(const MusicKeyword& word) {
    // Program 0 without a bank is how a word says that it names no sound, so program 0 can only be
    // chosen together with a bank.
    if (word.bank == MusicKeyword::kNoBank && word.program == 0) return MIDIPatch::None();
    // The bank is one number of two bytes: 258 gives 1 for the high byte and 2 for the low one.
    return {.program = word.program,
            .bankHigh = static_cast<uint8_t>(word.bank >> 8),
            .bankLow = static_cast<uint8_t>(word.bank)};
}

// A second value of -1 marks a message that has only one.
TextMessage Message(TextMessage::Kind kind, int first, int second = -1) {
    return {.kind = kind, .first = first, .second = second};
}

// "arco" brings the stave's own sound back, whatever it was. Other words end one technique alone.
void AddPatchEffect(const MusicKeyword& word, PlaySet& effects) {
    const MIDIPatch patch = PatchOf(word);
    // Only a word without a patch can end a technique. The lambda tests that for each row, so a
    // word with a patch finds none and goes on as a plain change of sound.
    const auto end = std::ranges::find_if(GetTechniqueEnds(), [&](const TechniqueWord& row) {
        return !patch.defined && word.GetFoldedText() == row.text;
    });
    // Two cases meet here: words that end no technique, and the one that ends pizzicato. The
    // latter has an undefined patch, which is what asks for the stave's own sound.
    if (end == GetTechniqueEnds().end() || end->technique == Technique::Pizzicato)
        effects.Add<PatchChangeEffect>(patch);
    else
        effects.Add<TechniqueEndEffect>(end->technique);
}

// Volumes, accents and lengths hold for the voices of the text; patches and messages are added
// without voices. Categories not listed, such as tempo, do nothing in the text of a stave.
void AddWordEffect(const MusicKeyword& word, uint8_t voices, PlaySet& effects) {
    switch (word.category) {
    case Category::Volume:
        effects.Add<VelocityEffect>(VelocityEffect::Mode::Absolute, word.volume, voices);
        break;
    case Category::VolumeChange:
        if (word.isInstantaneous)
            effects.Add<AccentEffect>(word.volumeChange, voices);
        else
            effects.Add<VelocityEffect>(VelocityEffect::Mode::Relative, word.volumeChange, voices);
        break;
    case Category::LengthScale:
        effects.Add<VoiceNoteLengthEffect>(word.lengthScale, voices);
        break;
    case Category::Patch:
        AddPatchEffect(word, effects);
        break;
    case Category::NamedPatch:
        effects.Add<NamedPatchChangeEffect>(word.instrument);
        break;
    case Category::Pressure:
        effects.Add<TextMessageEffect>(Message(TextMessage::Kind::ChannelPressure, word.pressure));
        break;
    case Category::ControlChange:
        effects.Add<TextMessageEffect>(
            Message(TextMessage::Kind::Controller, word.controller, word.controlValue));
        break;
    default:
        break;
    }
}

void AddMetronomeEffect(const MusicKeyword& word, const String& text, int position,
                        PlaySet& effects) {
    // A match without a position gives no place to read the mark from.
    if (position < 0) return;
    const auto mark = ReadMetronomeMark(text, position, word);
    if (!mark) return;
    effects.Add<TempoEffect>(
        mark->isRelative ? TempoEffect::Kind::Percent : TempoEffect::Kind::Absolute, mark->tempo);
}

} // namespace

void MakeTextEffects(const Item& item, StavePlayState& state, MIDIRenderer& renderer,
                     PlaySet& effects) {
    const auto& text = static_cast<const Text&>(item);
    const String plain = text.GetStyledString().GetPlainText(PartSelection());
    // Messages of sample libraries are hidden, in whatever style.
    const bool isMessage = item.IsHiddenInScore() && plain.At(0) == u'~';
    // Hidden messages are let through although they do not count as played text; chord symbols are
    // kept out in either case.
    if (text.IsChordSymbol() || (!IsPlayed(text) && !isMessage)) return;

    const auto& words = renderer.GetStaveWords().FindMatches(plain);
    for (const PlaybackDictionary::Match& match : words)
        AddWordEffect(*match.word, item.Voices(), effects);
    const auto isSlope = [](const auto& match) { return FindVolumeSlope(match.word->GetText()); };
    if (std::ranges::none_of(words, isSlope)) // else the user has given it another meaning
        AddSlopeEffect(text, plain, state, renderer, effects);
    // "~N24,1 O24,1" touches a key: of one moment, releases would come first.
    constexpr int touch = 2;
    // Keys that this text has pressed and not yet released.
    std::set<int> pressed;
    for (const TextMessage& message : ReadTextMessages(plain)) {
        if (message.kind == TextMessage::Kind::NoteOn) pressed.insert(message.first);
        // Erasing tells whether the key was pressed earlier in the same text, and forgets it. In
        // the example above, the release of 24 comes 2 ticks later; a release alone, or a second
        // one, goes out at once.
        const bool isTouch =
            message.kind == TextMessage::Kind::NoteOff && pressed.erase(message.first) > 0;
        effects.Add<TextMessageEffect>(message, isTouch ? touch : 0);
    }
}

// Every pass through a repeat sings the next verse. Words of no verse are sung each time.
static bool IsSungOnPass(const LyricItem& lyric, int pass) {
    const TextStyle* const style = lyric.GetTextStyle();
    // The order matters: the place in this array, counted from 1, is the pass on which the verse
    // is sung. The third style sounds on pass 3 alone.
    const StyleId verses[] = {
        StyleIds::TextStaffSpaceHypenLyricsVerse1, StyleIds::TextStaffSpaceHypenLyricsVerse2,
        StyleIds::TextStaffSpaceHypenLyricsVerse3, StyleIds::TextStaffSpaceHypenLyricsVerse4,
        StyleIds::TextStaffSpaceHypenLyricsVerse5};
    // A lyric without a style looks up a default id. What is not found here counts as words of no
    // verse.
    const auto verse = std::ranges::find(verses, style ? style->GetId() : StyleId());
    return verse == std::end(verses) || verse - verses + 1 == pass;
}

void MakeLyricEffect(const Item& item, StavePlayState&, MIDIRenderer& renderer, PlaySet& effects) {
    // Lyrics matter only to a written file; other purposes get none.
    if (renderer.GetPurpose() != MIDIRenderer::Purpose::File) return;
    const auto& lyric = static_cast<const LyricItem&>(item);
    if (!IsSungOnPass(lyric, renderer.GetSpan().pass)) return;
    // Players that show words have plain letters.
    String text = lyric.GetStyledString()
                      .GetPlainText(PartSelection())
                      .Replace(u'\u2019', u'\'')
                      .Replace(u'\u201c', u'"')
                      .Replace(u'\u201d', u'"')
                      .Replace(u'\u00a0', u' ');
    if (text.Trimmed().IsEmpty()) return;
    // Syllables are sent one by one, so the space at the end of a word is what keeps it apart from
    // the next. It is added after the test for empty text, which it would otherwise defeat.
    if (lyric.GetSyllableType() == LyricItem::Syllable::EndOfWord) text += u" ";
    effects.Add<LyricEffect>(text);
}

// By the words that the score itself knows.
static bool SetsTempo(const Text& text, MIDIRenderer& renderer) {
    const String plain = text.GetStyledString().GetPlainText(PartSelection());
    const auto isTempo = [](const auto& match) {
        const Category category = match.word->category;
        return category == Category::Tempo || category == Category::TempoChange ||
               category == Category::Metronome;
    };
    return IsPlayed(text) &&
           std::ranges::any_of(renderer.GetSystemWords().FindMatches(plain), isTempo);
}

// The next song of a score has titles of its own. Without a word that means a tempo it is as fast
// as alone. Its first text sees to that.
static void BeginSong(const Text& text, MIDIRenderer& renderer, PlaySet& effects) {
    const Music& music = renderer.GetMusic();
    const Bar& bar = *text.GetBar();
    const int index = bar.GetIndex();
    const auto isAtStart = [](const Item* item) {
        // Items can stand before the barline with a negative position; they belong to the start as
        // well.
        return item->TypeId() == TypeCode::SystemTextItem && item->Position() <= 0;
    };
    // Only the first text at the start acts, so a title and a subtitle begin the song once. The
    // result of the search is dereferenced without a test: the text itself must be a system text
    // at the start of its bar, as the caller sees to. The first song needs no reset.
    if (index <= 1 || *std::ranges::find_if(bar.Items(), isAtStart) != &text) return;
    if (!BeginsSong(music, index)) return;
    effects.Add<SongStartEffect>();
    const auto setsTempo = [&](const Item* item) {
        return isAtStart(item) && SetsTempo(static_cast<const Text&>(*item), renderer);
    };
    // Any text at the start can supply the tempo, not just this one; only if none does is the
    // first tempo set again.
    if (std::ranges::none_of(bar.Items(), setsTempo))
        effects.Add<TempoEffect>(TempoEffect::Kind::Absolute, MeterPlayState::kFirstTempo);
}

// "q = 90" is exact, "q = e" is not.
static bool HasMetronomeMark(const Text& text, bool isExact, MIDIRenderer& renderer) {
    const String plain = text.GetStyledString().GetPlainText(PartSelection());
    const auto isMark = [&](const PlaybackDictionary::Match& match) {
        const MusicKeyword& word = *match.word;
        if (word.category != Category::Metronome || match.position < 0) return false;
        const auto mark = ReadMetronomeMark(plain, match.position, word);
        // With `isExact`, a relative mark does not count, as it tells no speed by itself.
        return mark && !(isExact && mark->isRelative);
    };
    return IsPlayed(text) &&
           std::ranges::any_of(renderer.GetSystemWords().FindMatches(plain), isMark);
}

// "Allegro" beside a mark that says how fast, in whatever order they were written.
static bool IsBesideMetronomeMark(const Text& text, bool isExact, MIDIRenderer& renderer) {
    // The text itself is among the items, so a tempo word and a mark in one text count as beside
    // each other.
    return std::ranges::any_of(text.GetBar()->Items(), [&](const Item* item) {
        const bool isThere =
            std::max<int>(item->Position(), 0) == std::max<int>(text.Position(), 0);
        return isThere && item->TypeId() == TypeCode::SystemTextItem &&
               HasMetronomeMark(static_cast<const Text&>(*item), isExact, renderer);
    });
}

void MakeSystemTextEffects(const Item& item, MeterPlayState&, MIDIRenderer& renderer,
                           PlaySet& effects) {
    const auto& text = static_cast<const Text&>(item);
    // Comes before the test for played text, because a title that is not played can still begin a
    // song.
    if (text.Position() <= 0) BeginSong(text, renderer, effects);
    if (!IsPlayed(text)) return;
    const String plain = text.GetStyledString().GetPlainText(PartSelection());
    bool hasTempo = false; // "Allegro grazioso": the first word tells it
    for (const auto& [word, position] : renderer.GetSystemWords().FindMatches(plain)) {
        switch (word->category) {
        case Category::Tempo:
            // The flag is set even when a mark overrules the word, so a second tempo word cannot
            // step in. Here any mark will do, a relative one too.
            if (!std::exchange(hasTempo, true) && !IsBesideMetronomeMark(text, false, renderer))
                effects.Add<TempoEffect>(TempoEffect::Kind::Absolute, word->crotchetsPerMinute);
            break;
        case Category::TempoChange:
            // Only an exact mark overrules a change of tempo. Beside "q = e" the change still
            // counts, since that mark gives no speed of its own.
            if (IsBesideMetronomeMark(text, true, renderer)) break;
            if (word->tempoChange == MusicKeyword::kBackToLastMark)
                effects.Add<TempoEffect>(TempoEffect::Kind::LastMarked);
            else if (word->tempoChange == MusicKeyword::kBackToFirstMark)
                effects.Add<TempoEffect>(TempoEffect::Kind::First);
            else
                effects.Add<TempoEffect>(TempoEffect::Kind::Percent, word->tempoChange);
            break;
        case Category::Metronome:
            AddMetronomeEffect(*word, plain, position, effects);
            break;
        case Category::Swing:
            effects.Add<SwingEffect>(
                renderer.GetMusic().GetHouseStyle().SwingPatterns().Find(word->swing));
            break;
        case Category::Rubato:
            // A length of 0 or less means that the word has none, and a whole note is used.
            effects.Add<RubatoEffect>(word->rubatoLength > 0 ? word->rubatoLength : kWholeNote);
            break;
        case Category::Ritard:
            // The duration is given in crotchets: 4 becomes four times kQuarterNote in ticks.
            effects.Add<StepRitardEffect>(word->duration * kQuarterNote, word->tempoPercent);
            break;
        default:
            break;
        }
    }
    for (const TextMessage& message : ReadTextMessages(plain))
        effects.Add<TextMessageEffect>(message);
}
