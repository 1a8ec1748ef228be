#pragma once

#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class ScoreContext;
class ScoreFocusPolicy;
class ScoreGeometry;
class String;
class ViewTransform;
struct ScoreRect;
struct ScoreScrollBehaviour;
struct ViewAppearance;

// A window that shows a score or one of its parts, as those know it who ask where things are or
// move what it shows.
class ScoreLayoutView {
public:
    virtual ~ScoreLayoutView() = default;

    virtual ScoreContext& GetScoreContext() const = 0;
    virtual const PartSelection& GetPart() const = 0;
    virtual ScoreGeometry& GetGeometry() const = 0;

    // What the window shows. Only focus policies change it.
    virtual const ViewTransform& GetViewTransform() const = 0;
    virtual void SetViewTransform(const ViewTransform& transform) = 0;
    // Lets the policy move the view, once.
    virtual void SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) = 0;
    virtual const ScoreScrollBehaviour& GetScrollBehaviour() const = 0;
    // What tool windows would cover if the view showed that part of the score.
    virtual std::vector<ScoreRect> GetObscuredAreas(const ScoreRect& visible) const = 0;

    // Of the window: "Sonata - Flute", with a star when there is something to save.
    virtual void SetCaption(const String& caption, bool isModified) = 0;
    virtual void SetAppearance(const ViewAppearance& appearance) = 0;
    virtual void Refresh() = 0;
};
