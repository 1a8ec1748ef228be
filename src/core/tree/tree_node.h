#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/containers/small_object_pool.h"
#include "core/text/utf16_string.h"

class TreeNodeVisitor;

struct TreePoint {
    int32_t x = 0;
    int32_t y = 0;
    bool operator==(const TreePoint&) const = default;
};

struct TreeRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    bool operator==(const TreeRect&) const = default;
};

// The unit of every data and configuration file: a label, a value and the children it owns.
// Values are texts: integers in decimal, booleans as "True" and "False", reals with six decimals.
class TreeNode : public PooledObject {
public:
    using Point = TreePoint;
    using Rect = TreeRect;

    TreeNode();
    explicit TreeNode(const String& label);
    TreeNode(const String& label, const String& value);
    TreeNode(const String& label, const WChar* value);
    TreeNode(const String& label, bool value);
    TreeNode(const String& label, int32_t value);
    TreeNode(const String& label, uint32_t value);
    TreeNode(const String& label, int64_t value);
    TreeNode(const String& label, double value);
    // Any other pointer would become "True".
    TreeNode(const String& label, const void* value) = delete;
    TreeNode(const TreeNode& other);
    TreeNode& operator=(const TreeNode& other);
    ~TreeNode();

    const String& Label() const { return label_; }
    const String& Value() const { return value_; }
    void SetLabel(const String& label);
    void SetValue(const String& value) { value_ = value; }
    void SetInt(int32_t value);
    void SetLong(int32_t value) { SetInt(value); }
    void SetInt64(int64_t value);
    void SetBool(bool value);
    void SetReal(double value);
    void SetPoint16(Point value);                          // "48,-3"
    void SetInt16Array(const std::vector<int16_t>& value); // "(3) [1 2 3]"
    void SetBytes(const void* bytes, size_t count);        // two hexadecimal digits a byte

    // What cannot be read as a number is 0; "True" in any case and "1" are true.
    int32_t ValueAsInt() const;
    int64_t ValueAsInt64() const;
    bool ValueAsBool() const;
    float ValueAsFloat() const;
    Point ValueAsPoint16() const;
    std::vector<int16_t> ValueAsInt16Array() const;
    std::vector<uint8_t> ValueAsBytes() const;

    // Takes the child over and answers it. A node never goes below itself: then the answer is null
    // and the caller still owns what it offered.
    TreeNode* AddChild(std::unique_ptr<TreeNode>&& child);
    TreeNode* InsertChild(int index, std::unique_ptr<TreeNode>&& child);
    // AddChild(u"Version", 2): makes the child from a label and perhaps a value.
    template <class... Value>
    TreeNode* AddChild(const String& label, const Value&... value) {
        return AddChild(std::make_unique<TreeNode>(label, value...));
    }
    TreeNode* AddPoint(const String& label, Point point);
    TreeNode* AddRect(const String& label, const Rect& rect);
    // The first child of the same label takes the new node's value and children; without one, the
    // new node is appended. Answers the child that now holds them.
    TreeNode* SetChild(std::unique_ptr<TreeNode>&& child);
    // Replaces the children by copies of the other node's.
    void CopyChildren(const TreeNode& other);
    void DeleteChild(TreeNode* child);
    void DeleteChildren();

    TreeNode* Parent() const { return parent_; }
    int ChildCount() const;
    TreeNode* GetChild(int index) const;      // null out of range
    TreeNode* FindChild(TextRef label) const; // the first, null when there is none
    TreeNode* FindChildWithValue(TextRef label, TextRef value) const;

    // The value of the first child with that label, or the fallback when there is none.
    String GetString(TextRef label, const String& fallback = String::Empty()) const;
    int32_t GetInt(TextRef label, int32_t fallback = 0) const;
    int32_t GetLong(TextRef label, int32_t fallback = 0) const { return GetInt(label, fallback); }
    int64_t GetInt64(TextRef label, int64_t fallback = 0) const;
    bool GetBool(TextRef label, bool fallback = false) const;
    float GetFloat(TextRef label, float fallback = 0) const;
    Point GetPoint(TextRef label, Point fallback = {}) const;
    Rect GetRect(TextRef label, const Rect& fallback = {}) const;

    // The same for a node that may be null: then every answer is the fallback.
    static TreeNode* FindChild(const TreeNode* node, TextRef label);
    static String GetString(const TreeNode* node, TextRef label, const String& fallback);
    static int32_t GetInt(const TreeNode* node, TextRef label, int32_t fallback);
    static int32_t GetLong(const TreeNode* node, TextRef label, int32_t fallback);
    static bool GetBool(const TreeNode* node, TextRef label, bool fallback);
    static float GetFloat(const TreeNode* node, TextRef label, float fallback);

    // Walks this node (with a null parent, at depth 0) and everything below it.
    void Accept(TreeNodeVisitor& visitor);

    // The node with its value and children in the text form of data files.
    String WriteToString() const;
    String ToText() const { return WriteToString(); }

    // Labels, values and children in order.
    bool operator==(const TreeNode& other) const;

private:
    struct Children;

    void AcceptBelow(TreeNodeVisitor& visitor, TreeNode* parent, int depth);
    void TakeChildren(TreeNode& other);
    bool IsOrIsBelow(const TreeNode* node) const;

    String label_;
    String value_;
    TreeNode* parent_ = nullptr;
    std::unique_ptr<Children> children_; // none before the first child
};

// Walks the children in order; of a null node there are none.
class TreeNodeIterator {
public:
    explicit TreeNodeIterator(const TreeNode* node) : node_(node) {}
    explicit TreeNodeIterator(const TreeNode& node) : node_(&node) {}
    TreeNode* Next() { return node_ ? node_->GetChild(next_++) : nullptr; } // null after the last
    void Reset() { next_ = 0; }

private:
    const TreeNode* node_;
    int next_ = 0;
};

class TreeNodeVisitor {
public:
    virtual ~TreeNodeVisitor() = default;
    // True to go on to the children.
    virtual bool Visit(TreeNode& node, TreeNode* parent, int depth) = 0;
    virtual void Leave(TreeNode& node, TreeNode* parent, int depth) = 0;
};
