/*
 * Reads titles and people out of the header into plain strings, then writes them to the summary
 * and the system texts of the score. Everything is read before anything is added, because the
 * place of artists and arrangers depends on whether a composer was found.
 */
#include "exchange/musicxml/score_information.h"

#include "document/import/score_texts.h"
#include "exchange/musicxml/nodes/xml_node.h"

#include "score/edit_context.h"

#include <array>

namespace {

struct Titles {
    String title;
    String subtitle;
};

// Title and subtitle fill up in turn, so the order of the steps decides what goes where. A work
// title "Suite", a movement title "Gigue" and a movement number "3" give "Suite" and "3 Gigue".
Titles ReadTitles(const XMLNode& header) {
    Titles titles;
    const XMLNode* const work = header.Find(u"work");
    if (work) titles.title = work->GetTextOf(u"work-title");
    if (header.Has(u"movement-title"))
        (titles.title.IsEmpty() ? titles.title : titles.subtitle) =
            header.GetTextOf(u"movement-title");
    // The number of the work takes the subtitle only while that is free. Otherwise it goes behind
    // the title, so this must come after the movement title has been placed.
    if (work && work->Has(u"work-number")) {
        const String number = work->GetTextOf(u"work-number");
        if (titles.subtitle.IsEmpty())
            titles.subtitle = number;
        else
            titles.title += u" " + number;
    }
    // Last, since it goes in front of whatever the subtitle holds by now, even the number of the
    // work.
    if (header.Has(u"movement-number")) {
        const String number = header.GetTextOf(u"movement-number");
        titles.subtitle = titles.subtitle.IsEmpty() ? number : number + u" " + titles.subtitle;
    }
    return titles;
}

void Join(String& text, const String& more, const WChar* between) {
    if (text.IsNotEmpty()) text += between;
    text += more;
}

using Fields = std::array<String, MusicSummary::FieldCount>;

// Poets and lyricists share a field, and several people of one kind are joined by commas in the
// order of the file. Creators of other types, or of none, are left out.
Fields ReadPeople(const XMLNode& header) {
    constexpr struct {
        const WChar* type;
        MusicSummary::Field field;
    } creators[] = {{u"composer", MusicSummary::Composer},
                    {u"poet", MusicSummary::Lyricist},
                    {u"lyricist", MusicSummary::Lyricist},
                    {u"arranger", MusicSummary::Arranger},
                    {u"artist", MusicSummary::Artist}};
    Fields fields;
    const XMLNode* const identification = header.Find(u"identification");
    if (!identification) return fields;
    for (const auto& child : identification->GetChildren()) {
        if (child->Is(u"rights")) Join(fields[MusicSummary::Copyright], child->GetText(), u" ");
        if (!child->Is(u"creator")) continue;
        const String type = child->GetAttribute(u"type");
        for (const auto& creator : creators)
            if (type.Equals(creator.type)) Join(fields[creator.field], child->GetText(), u", ");
    }
    // Only once all parts are joined, so that each field is converted a single time.
    for (String& field : fields)
        field = MakeFieldReadable(field);
    return fields;
}

} // namespace

void AddScoreInformation(Music& music, const XMLNode& header) {
    const Titles titles = ReadTitles(header);
    const Fields people = ReadPeople(header);
    const auto add = [&](MusicSummary::Field field, const StyleId& style) {
        AddSummaryText(music, field, style, people[field]);
    };
    // For the summary alone: the person gets no text on the page.
    const auto keep = [&](MusicSummary::Field field) {
        if (people[field].IsNotEmpty()) KeepSummary(music, field, people[field]);
    };
    // Others stand in the composer's place when there is none.
    const bool hasComposer = people[MusicSummary::Composer].IsNotEmpty();
    add(MusicSummary::Composer, StyleIds::TextSystemPageAlignedComposer);
    add(MusicSummary::Lyricist, StyleIds::TextSystemPageAlignedLyricist);
    for (const MusicSummary::Field field : {MusicSummary::Artist, MusicSummary::Arranger})
        if (hasComposer)
            keep(field);
        else
            add(field, StyleIds::TextSystemPageAlignedComposer);
    add(MusicSummary::Copyright, StyleIds::TextSystemPageAlignedCopyright);
    AddSummaryText(music, MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle,
                   MakeFieldReadable(titles.title));
    // Unlike the title, this becomes a text without a summary field, and an empty one adds
    // nothing.
    if (titles.subtitle.IsNotEmpty())
        AddSystemText(music, {1, 0}, StyleIds::TextSystemPageAlignedSubtitle,
                      EscapeFileText(titles.subtitle));
}
