/*
 * Shows tree nodes to scripts as objects whose members are the node's children, found by label in
 * a hash and by position in an array. Objects for nodes of one tree share it, so a write through
 * one is seen by the others, and any of them keeps the whole tree alive. The tree lists these
 * objects in shown_, so that Store can give those below an overwritten node copies of their own
 * first.
 */
#include "interpreter/tree_node_executable.h"

#include "core/tree/tree_node.h"
#include "core/tree/tree_node_form.h"
#include "interpreter/sk_rvalue_array.h"

#include <algorithm>

namespace {

// A missing place is filled with children up to the index, so this bounds what one index can add;
// 999999 is the last one taken.
constexpr int kLongestArray = 1000000;

int DepthOf(const TreeNode& node) {
    int depth = 0;
    for (const TreeNode* above = node.Parent(); above; above = above->Parent())
        ++depth;
    return depth;
}

int LevelsBelow(const TreeNode& node) {
    int levels = 0;
    TreeNodeIterator children(node);
    while (const TreeNode* child = children.Next())
        levels = std::max(levels, 1 + LevelsBelow(*child));
    return levels;
}

// A node doesn't count as below itself.
bool IsBelow(const TreeNode& node, const TreeNode& above) {
    const TreeNode* parent = node.Parent();
    while (parent && parent != &above)
        parent = parent->Parent();
    return parent != nullptr;
}

} // namespace

class TreeNodeExecutableIterator : public skExecutableIterator {
public:
    explicit TreeNodeExecutableIterator(const TreeNodeExecutable& data) : data_(data) {}

    bool Next(skRValue& value) override {
        // Looked up by position on each call, so children added at the end during the loop are
        // reached too.
        TreeNode* const child = data_.GetNode().GetChild(next_);
        if (!child) return false;
        ++next_;
        value = data_.Element(*child);
        return true;
    }

private:
    // An object of its own, not a reference: it keeps the tree alive and stands in shown_ like the
    // others.
    const TreeNodeExecutable data_;
    int next_ = 0;
};

TreeNodeExecutable::Tree::Tree(std::unique_ptr<TreeNode> root) : root_(std::move(root)) {}

TreeNodeExecutable::Tree::~Tree() = default;

void TreeNodeExecutable::Tree::ReleaseBelow(const TreeNode& node) {
    if (!node.ChildCount()) return;
    // Collected first, because KeepOwnCopy takes entries out of shown_, which the loop is walking
    // through.
    std::vector<TreeNodeExecutable*> released;
    for (TreeNodeExecutable* data : shown_)
        if (IsBelow(data->GetNode(), node)) released.push_back(data);
    for (TreeNodeExecutable* data : released)
        data->KeepOwnCopy();
}

TreeNodeExecutable::TreeNodeExecutable(std::unique_ptr<TreeNode> node, bool isHash)
    : tree_(std::make_shared<Tree>(std::move(node))), node_(&tree_->GetRoot()), isHash_(isHash) {
    tree_->shown_.push_back(this);
}

TreeNodeExecutable::TreeNodeExecutable(std::shared_ptr<Tree> tree, TreeNode& node, bool isHash)
    : tree_(std::move(tree)), node_(&node), isHash_(isHash) {
    tree_->shown_.push_back(this);
}

// Goes through the constructor that enters the object in shown_, which a default copy would not
// do.
TreeNodeExecutable::TreeNodeExecutable(const TreeNodeExecutable& other)
    : TreeNodeExecutable(other.tree_, *other.node_, other.isHash_) {}

TreeNodeExecutable::~TreeNodeExecutable() {
    // Most are short-lived: the newest go first.
    auto& shown = tree_->shown_;
    // The last entry fills the gap, so nothing is shifted and the list keeps no order.
    const auto found = std::find(shown.rbegin(), shown.rend(), this);
    *found = shown.back();
    shown.pop_back();
}

TreeNodeExecutable* TreeNodeExecutable::From(skExecutable* object) {
    return object && object->GetObjectKind() == kObjectKind
               ? dynamic_cast<TreeNodeExecutable*>(object)
               : nullptr;
}

// The node is copied while the old tree still holds it, and the entry leaves the old list before
// tree_ changes, since that may free the old tree. Later writes through this object no longer
// reach the old tree.
void TreeNodeExecutable::KeepOwnCopy() {
    auto copy = std::make_shared<Tree>(std::make_unique<TreeNode>(*node_));
    std::erase(tree_->shown_, this);
    tree_ = std::move(copy);
    node_ = &tree_->GetRoot();
    tree_->shown_.push_back(this);
}

int32_t TreeNodeExecutable::ToInteger() const {
    return node_->ValueAsInt();
}

bool TreeNodeExecutable::ToBool() const {
    return node_->ValueAsBool();
}

WChar TreeNodeExecutable::ToChar() const {
    return node_->Value().At(0);
}

String TreeNodeExecutable::ToString() const {
    return node_->Value();
}

float TreeNodeExecutable::ToFloat() const {
    return node_->ValueAsFloat();
}

skRValue TreeNodeExecutable::Element(TreeNode& child) const {
    return skRValue(std::make_unique<TreeNodeExecutable>(tree_, child, isHash_));
}

// Adds the child when it is missing. Null means that the node is at the greatest depth already;
// children that exist are still found there.
TreeNode* TreeNodeExecutable::MakeChild(const String& label) const {
    if (TreeNode* const child = node_->FindChild(label)) return child;
    return DepthOf(*node_) < kMaxTreeDepth ? node_->AddChild(label) : nullptr;
}

TreeNode* TreeNodeExecutable::MakeMember(const skRValue& index) const {
    if (isHash_) return MakeChild(index.ToString());
    const int place = index.ToInteger();
    if (place < 0 || place >= kLongestArray) return nullptr;
    if (place >= node_->ChildCount() && DepthOf(*node_) >= kMaxTreeDepth) return nullptr;
    // Fills up with children without a label: index 3 on a node with one child adds three.
    while (node_->ChildCount() <= place)
        node_->AddChild(String());
    return node_->GetChild(place);
}

// A plain value changes only the child's text and leaves its children; a tree value brings its
// children and its text.
bool TreeNodeExecutable::Store(TreeNode* child, const skRValue& value) const {
    if (!child) return false;
    const TreeNodeExecutable* const data = From(value.GetObject());
    if (!data) {
        child->SetValue(value.ToString());
        return true;
    }
    if (&data->GetNode() == child) return true;
    // The deepest new node counts: a child at depth 3 that takes a tree with 2 levels below its
    // root reaches depth 5.
    if (DepthOf(*child) + LevelsBelow(data->GetNode()) > kMaxTreeDepth) return false;
    const TreeNode copy = data->GetNode(); // first: it may lie below the child, or around it
    // Has to come before CopyChildren, while the nodes below the child can still be copied for the
    // objects that show them.
    tree_->ReleaseBelow(*child);
    child->CopyChildren(copy);
    child->SetValue(copy.Value());
    return true;
}

bool TreeNodeExecutable::SetAttribute(const String& name, const String&, const skRValue& value) {
    return Store(MakeChild(name), value);
}

bool TreeNodeExecutable::SetArrayMember(const skRValue& index, const String&,
                                        const skRValue& value) {
    return Store(MakeMember(index), value);
}

bool TreeNodeExecutable::GetAttribute(const String& name, const String&, skRValue& value) {
    // These two names win over children with the same label, which can't be read as attributes.
    if (name == u"NumChildren") {
        value = node_->ChildCount();
        return true;
    }
    if (name == u"Label") {
        value = node_->Label();
        return true;
    }
    // Reading a missing name adds the child, so that the element handed out can be written to.
    TreeNode* const child = MakeChild(name);
    if (child) value = Element(*child);
    return child != nullptr;
}

bool TreeNodeExecutable::GetArrayMember(const skRValue& index, const String&, skRValue& value) {
    // A hash is only searched here, and a missing label gives a null object. An array grows up to
    // the index, and fails where MakeMember refuses it.
    TreeNode* const child = isHash_ ? node_->FindChild(index.ToString()) : MakeMember(index);
    if (!child && !isHash_) return false;
    value = child ? Element(*child) : NullObject();
    return true;
}

bool TreeNodeExecutable::CallMethod(const String& name, const skRValueArray& arguments,
                                    skRValue& result) {
    if (name != u"WriteToString") return VellomarExecutable::CallMethod(name, arguments, result);
    result = node_->WriteToString();
    return true;
}

// Only the texts count: nodes with different children or labels are equal when their values are.
bool TreeNodeExecutable::Equals(const skExecutable& other) const {
    return other.ToString() == node_->Value();
}

std::unique_ptr<skExecutableIterator> TreeNodeExecutable::CreateIterator() {
    return std::make_unique<TreeNodeExecutableIterator>(*this);
}
