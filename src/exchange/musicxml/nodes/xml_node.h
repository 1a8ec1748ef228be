#pragma once

#include "core/text/text.h"

#include <memory>
#include <vector>

// An element of an XML file, with its text and the elements in it.
class XMLNode {
public:
    using Children = std::vector<std::unique_ptr<XMLNode>>;

    explicit XMLNode(const String& name) : name_(name) {}

    const String& GetName() const { return name_; }
    bool Is(TextRef name) const { return name_.Equals(name); }
    // Pieces between other elements count as one.
    const String& GetText() const { return text_; }
    void AppendText(TextRef text) { text_ += text; }

    // Empty for one that it doesn't have.
    String GetAttribute(TextRef name) const;
    void AddAttribute(const String& name, const String& value) {
        attributes_.push_back({name, value});
    }

    void CopyAttributes(const XMLNode& other) { attributes_ = other.attributes_; }

    std::unique_ptr<XMLNode> Copy() const;
    const Children& GetChildren() const { return children_; }
    void AddChild(std::unique_ptr<XMLNode> child) { children_.push_back(std::move(child)); }
    // The first of that name; null when there is none.
    const XMLNode* Find(TextRef name) const;
    bool Has(TextRef name) const { return Find(name) != nullptr; }
    int Count(TextRef name) const;
    // What the first child of that name says.
    String GetTextOf(TextRef name) const;
    int GetIntOf(TextRef name, int missing = 0) const;
    float GetFloatOf(TextRef name, float missing = 0) const;

private:
    struct Attribute {
        String name;
        String value;
    };

    String name_;
    String text_;
    std::vector<Attribute> attributes_;
    Children children_;
};
