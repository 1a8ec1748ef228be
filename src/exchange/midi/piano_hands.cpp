/*
 * Decides whether two channels are the two hands of one keyboard player and joins them if so.
 * Names are compared without their words for hands; then sound, port, channel and range have to
 * agree with that too. The first test that fails leaves the channels apart.
 */
#include "exchange/midi/piano_hands.h"

#include "score/playback/drum_channel.h"

#include <cstdlib>

namespace {

// Longer words come before the shorter ones they begin with: if "right" came first, "Right hand
// piano" would leave "hand piano".
constexpr const WChar* kHands[] = {u"right hand", u"left hand", u"r.h.",  u"l.h.",
                                   u"rh",         u"lh",        u"right", u"left",
                                   u"treble",     u"bass",      u"upper", u"lower"};

String TrimSigns(String name) {
    const String signs = u" -,:()[]";
    while (name.IsNotEmpty() && signs.FindFirst(name.Last()) >= 0)
        name = name.First(name.Length() - 1);
    while (name.IsNotEmpty() && signs.FindFirst(name.At(0)) >= 0)
        name = name.Mid(1);
    return name;
}

// "Piano (left hand)" is "Piano".
String NameWithoutHand(const String& name) {
    // Trimming first takes the closing bracket off, so "Piano (left hand" ends with the word.
    // Cutting that leaves "Piano (", and trimming again gives "Piano".
    const String plain = TrimSigns(name);
    const String lower = plain.ToLower();
    for (const WChar* const hand : kHands) {
        const String word = hand;
        if (lower == word) return {};
        const int rest = plain.Length() - word.Length();
        if (lower.EndsWith(u" " + word) || lower.EndsWith(u"(" + word))
            return TrimSigns(plain.First(rest));
        if (lower.StartsWith(word + u" "))
            return TrimSigns(plain.Mid(static_cast<unsigned>(word.Length())));
    }
    return plain;
}

} // namespace

std::optional<ChannelInfo> JoinHands(const ChannelInfo& first, const ChannelInfo& second,
                                     bool areAlone) {
    constexpr int kFourth = 10; // quarter tones
    const bool isUnnamed = first.name.IsEmpty() && second.name.IsEmpty();
    const String name = NameWithoutHand(first.name);
    // Names that are only hands, such as "Treble" and "Bass", both become empty and match.
    if (isUnnamed ? !areAlone : name != NameWithoutHand(second.name)) return std::nullopt;
    if (!first.SoundsLike(second) || first.port != second.port) return std::nullopt;
    if (first.channel == kDrumChannel || second.channel == kDrumChannel) return std::nullopt;
    if (!first.IsForOneHand() || !second.IsForOneHand()) return std::nullopt;
    if (std::abs(first.GetMeanPitch() - second.GetMeanPitch()) < kFourth) return std::nullopt;
    ChannelInfo both = first;
    both.Join(second);
    both.name = name;
    return both;
}
