#pragma once

class Bracket;
class Instrument;
class MusicPainter;
class Stave;
class StyledString;
class System;
struct LayoutSource;
struct StaveLayout;

// Draws what stands at the left of a system: the barline that joins its staves, brackets and
// braces, and the names of the instruments.
class SystemStartPainter {
public:
    SystemStartPainter(const System& system, const LayoutSource& source, MusicPainter& painter);
    ~SystemStartPainter();

    void DrawBarline();
    void DrawBrackets();
    void DrawNames();

private:
    // The staves that a bracket holds together in this system.
    struct Span {
        int top;
        int bottom;
    };

    void GoTo(const Stave& stave);
    void DrawBracketsAt(int x, int bar);
    void DrawBracket(const Bracket& bracket, const Span& span, int x);
    void DrawBrace(const Bracket& bracket, const Span& span, int right);
    void DrawSubBracket(const Bracket& bracket, const Span& span, int x);
    void DrawName(const Instrument& instrument);
    bool ShowsBracket(const Stave& stave, int bar) const;
    bool IsBlank(const Stave& stave) const;

    template <typename Visit>
    void VisitStarts(Visit visit);

    const System& system_;
    const LayoutSource& source_;
    MusicPainter& painter_;
};
