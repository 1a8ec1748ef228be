/*
 * Turns a number of sharps, with flats as negative numbers, into the name of its major or minor
 * key and back.
 */
#include "scripting/names/key_names.h"

#include "core/resources/res_id.h"
#include "core/text/utf16_string.h"
#include "score/signatures/keys.h"
#include "texts/scripting.h"

#include <iterator>

namespace {

// From seven flats to seven sharps.
constexpr const WChar* kMajorKeys[] = {u"Cb", u"Gb", u"Db", u"Ab", u"Eb", u"Bb", u"F", u"C",
                                       u"G",  u"D",  u"A",  u"E",  u"B",  u"F#", u"C#"};
// Lined up with the major keys, so one index names both keys of a signature: index 7 is C major
// and A minor.
constexpr const WChar* kMinorKeys[] = {u"Ab", u"Eb", u"Bb", u"F",  u"C",  u"G",  u"D", u"A",
                                       u"E",  u"B",  u"F#", u"C#", u"G#", u"D#", u"A#"};

} // namespace

String KeyName(int sharps, bool isMajor) {
    if (sharps < -kMostSharps || sharps > kMostSharps) return ResId(Texts::NoKey);
    // The sum moves -7 to index 0: -3 becomes 4, which is "Eb" in major and "C" in minor.
    return (isMajor ? kMajorKeys : kMinorKeys)[sharps + kMostSharps];
}

int KeyNameToSharps(const String& name, bool isMajor) {
    const auto& keys = isMajor ? kMajorKeys : kMinorKeys;
    for (int i = 0; i < static_cast<int>(std::size(keys)); ++i)
        if (name == keys[i]) return i - kMostSharps;
    // Compared with the same resource text that KeyName returns, so its answer for an open key can
    // be read back.
    return name == String(ResId(Texts::NoKey)) ? kOpenKey : 0;
}
