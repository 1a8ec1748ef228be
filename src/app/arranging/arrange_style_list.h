#pragma once

#include "arranging/arrange_style.h"
#include "components/vellomar_component_manager.h"

#include <memory>
#include <vector>

// The arrange styles of the user and of the editor, and the one that was chosen last.
class ArrangeStyleList {
public:
    explicit ArrangeStyleList(NotAgainMessages& messages);

    const std::vector<std::unique_ptr<ArrangeStyle>>& GetAll() const { return styles_; }
    // Null: there are none.
    ArrangeStyle* GetCurrent() const;
    void Select(const ArrangeStyle& style);

    bool IsOfUser(const ArrangeStyle& style) const { return files_.IsUserComponent(style.name); }
    // Asks whether one that comes with the editor shall be copied first.
    bool MayChange(const ArrangeStyle& style) { return files_.MakeUserComponent(style.name); }
    // These answer false when nothing was written, or deleted.
    bool Save(const ArrangeStyle& style);
    bool Add(ArrangeStyle style); // becomes the current one; one of its name is replaced after a question
    bool Delete(const ArrangeStyle& style);

private:
    void Load();

    VellomarComponentManager files_;
    std::vector<std::unique_ptr<ArrangeStyle>> styles_; // by name
};
