/*
 * Builds MusicXML text by plain concatenation, so that a test can state a score in a few chained
 * calls. Part has to come before its measures, because it opens the element they are written into;
 * a later Part closes the one before it, and Get closes the last. The free functions make notes as
 * text to be passed to Measure. Nothing is escaped, so callers hand in valid XML.
 */
#pragma once

#include <string>

// Writes small MusicXML files: parts of measures, with a crotchet of 12 divisions.
class MusicXMLText {
public:
    // What stands before the parts.
    MusicXMLText& Header(const std::string& elements) {
        header_ += elements;
        return *this;
    }
    MusicXMLText& Part(const std::string& name) {
        const std::string id = "P" + std::to_string(++parts_);
        list_ += "<score-part id='" + id + "'><part-name>" + name + "</part-name></score-part>";
        music_ += (parts_ > 1 ? "</part>" : "") + ("<part id='" + id + "'>");
        // Numbers start again at 1, which is also what gives the first measure of each part its
        // divisions.
        measures_ = 0;
        return *this;
    }
    MusicXMLText& Measure(const std::string& elements) {
        const std::string number = std::to_string(++measures_);
        std::string content = elements;
        if (measures_ == 1) {
            const std::string attributes = "<attributes>";
            // Searching from position 0 only tests the start. Without attributes an empty element
            // is put in front, so the insertion below has a place: "<note>" becomes
            // "<attributes><divisions>12</divisions></attributes><note>".
            if (content.rfind(attributes, 0) != 0) content = attributes + "</attributes>" + content;
            content.insert(attributes.size(), "<divisions>12</divisions>");
        }
        music_ += "<measure number='" + number + "'>" + content + "</measure>";
        return *this;
    }

    std::string Get(const std::string& type = "") const {
        return "<?xml version='1.0' encoding='UTF-8'?>" + type + "<score-partwise>" + header_ +
               "<part-list>" + list_ + "</part-list>" + music_ + "</part></score-partwise>";
    }

private:
    std::string header_;
    std::string list_;
    std::string music_;
    int parts_ = 0;
    int measures_ = 0;
};

// "C4", "Bb3", "F#5"; "r" is a rest.
inline std::string WriteNote(const std::string& pitch, const std::string& type, int duration,
                             const std::string& more = "") {
    std::string text = "<note>";
    // The length tells whether there is an accidental: "C4" has none, and in "F#5" any middle
    // character but 'b' raises the note. The octave is a single digit.
    if (pitch == "r")
        text += "<rest/>";
    else
        text += "<pitch><step>" + pitch.substr(0, 1) + "</step>" +
                (pitch.size() < 3  ? ""
                 : pitch[1] == 'b' ? "<alter>-1</alter>"
                                   : "<alter>1</alter>") +
                "<octave>" + pitch.back() + "</octave></pitch>";
    return text + "<duration>" + std::to_string(duration) + "</duration><type>" + type + "</type>" +
           more + "</note>";
}

// MusicXML wants the voice between duration and type, so the note must already hold a type.
inline std::string InVoice(int voice, std::string note) {
    return note.insert(note.find("<type>"), "<voice>" + std::to_string(voice) + "</voice>");
}

// With the note before it.
inline std::string InChord(std::string note) {
    return note.insert(std::string("<note>").size(), "<chord/>");
}
