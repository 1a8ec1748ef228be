#include "core/tree/tree_node.h"

#include <algorithm>
#include <unordered_map>

namespace {

// From this many children on, finding one by its label uses a table.
constexpr size_t kChildrenForIndex = 16;

constexpr String kTrue = u"True"_s;
constexpr String kFalse = u"False"_s;

// The next number of a text of several: skips what stands before it. False at the end.
bool ReadNumber(const WChar*& unit, int16_t& number) {
    while (*unit && *unit != '-' && !IsDigitChar(*unit))
        ++unit;
    if (!*unit) return false;
    const bool negative = *unit == '-';
    unsigned value = 0; // wraps, as the stored 16 bits do
    for (unit += negative; IsDigitChar(*unit); ++unit)
        value = value * 10 + (*unit - u'0');
    number = static_cast<int16_t>(negative ? -value : value);
    return true;
}

int HexDigit(WChar unit) {
    if (IsDigitChar(unit)) return unit - u'0';
    const int letter = unit | 0x20;
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

} // namespace

struct TreeNode::Children : PooledObject {
    std::vector<std::unique_ptr<TreeNode>> nodes;
    // The first child of each label; made by the first search, dropped by every change.
    std::unique_ptr<std::unordered_map<String, TreeNode*>> index;

    TreeNode* Find(TextRef label) {
        if (nodes.size() < kChildrenForIndex) {
            for (const auto& node : nodes)
                if (node->label_.Equals(label)) return node.get();
            return nullptr;
        }
        if (!index) {
            index = std::make_unique<std::unordered_map<String, TreeNode*>>(nodes.size());
            for (const auto& node : nodes)
                index->emplace(node->label_, node.get());
        }
        const auto found = index->find(String(label));
        return found == index->end() ? nullptr : found->second;
    }
};

TreeNode::TreeNode() = default;
TreeNode::TreeNode(const String& label) : label_(label) {}
TreeNode::TreeNode(const String& label, const String& value) : label_(label), value_(value) {}
TreeNode::TreeNode(const String& label, const WChar* value) : label_(label), value_(value) {}
TreeNode::TreeNode(const String& label, bool value) : label_(label) {
    SetBool(value);
}
TreeNode::TreeNode(const String& label, int32_t value) : label_(label) {
    SetInt(value);
}
TreeNode::TreeNode(const String& label, uint32_t value) : label_(label) {
    SetInt64(value);
}
TreeNode::TreeNode(const String& label, int64_t value) : label_(label) {
    SetInt64(value);
}
TreeNode::TreeNode(const String& label, double value) : label_(label) {
    SetReal(value);
}

TreeNode::TreeNode(const TreeNode& other) : label_(other.label_), value_(other.value_) {
    CopyChildren(other);
}

TreeNode& TreeNode::operator=(const TreeNode& other) {
    if (this == &other) return *this;
    TreeNode copy(other); // first, because the other may lie below this node
    SetLabel(copy.label_);
    value_ = copy.value_;
    TakeChildren(copy);
    return *this;
}

TreeNode::~TreeNode() = default;

void TreeNode::SetLabel(const String& label) {
    label_ = label;
    if (parent_) parent_->children_->index.reset();
}

void TreeNode::SetInt(int32_t value) {
    value_ = String(value);
}
void TreeNode::SetInt64(int64_t value) {
    value_ = String(value);
}
void TreeNode::SetBool(bool value) {
    value_ = value ? kTrue : kFalse;
}
void TreeNode::SetReal(double value) {
    value_ = String(value, 6, false);
}
void TreeNode::SetPoint16(Point value) {
    value_ = String(value.x) + u"," + String(value.y);
}

void TreeNode::SetInt16Array(const std::vector<int16_t>& value) {
    String text = u"(" + String(static_cast<int>(value.size())) + u") [";
    for (size_t i = 0; i < value.size(); ++i) {
        if (i) text += u' ';
        text += String(value[i]);
    }
    value_ = text + u']';
}

void TreeNode::SetBytes(const void* bytes, size_t count) {
    constexpr WChar kDigits[] = u"0123456789ABCDEF";
    String text;
    text.Reserve(static_cast<int>(count * 2));
    for (const uint8_t* byte = static_cast<const uint8_t*>(bytes); count--; ++byte) {
        text += kDigits[*byte >> 4];
        text += kDigits[*byte & 15];
    }
    value_ = text;
}

int32_t TreeNode::ValueAsInt() const {
    return value_.ToInt();
}
int64_t TreeNode::ValueAsInt64() const {
    return value_.ToInt64();
}
bool TreeNode::ValueAsBool() const {
    return value_ == u"1" || value_.EqualsNoCase(kTrue);
}
float TreeNode::ValueAsFloat() const {
    return value_.ToFloat();
}

TreeNode::Point TreeNode::ValueAsPoint16() const {
    const WChar* unit = value_.Chars();
    int16_t x = 0;
    int16_t y = 0;
    if (ReadNumber(unit, x)) ReadNumber(unit, y);
    return {x, y};
}

std::vector<int16_t> TreeNode::ValueAsInt16Array() const {
    std::vector<int16_t> numbers;
    const int open = value_.FindFirst(u'['); // what stands before it is the count
    if (open < 0) return numbers;
    const WChar* unit = value_.Chars() + open;
    for (int16_t number; ReadNumber(unit, number);)
        numbers.push_back(number);
    return numbers;
}

std::vector<uint8_t> TreeNode::ValueAsBytes() const {
    std::vector<uint8_t> bytes;
    for (const WChar* unit = value_.Chars(); HexDigit(unit[0]) >= 0 && HexDigit(unit[1]) >= 0;
         unit += 2)
        bytes.push_back(static_cast<uint8_t>(HexDigit(unit[0]) << 4 | HexDigit(unit[1])));
    return bytes;
}

bool TreeNode::IsOrIsBelow(const TreeNode* node) const {
    const TreeNode* above = this;
    while (above && above != node)
        above = above->parent_;
    return above;
}

TreeNode* TreeNode::AddChild(std::unique_ptr<TreeNode>&& child) {
    return InsertChild(ChildCount(), std::move(child));
}

TreeNode* TreeNode::InsertChild(int index, std::unique_ptr<TreeNode>&& child) {
    if (!child || (child->children_ && IsOrIsBelow(child.get())) || child.get() == this)
        return nullptr;
    if (!children_) children_ = std::make_unique<Children>();
    child->parent_ = this;
    auto& nodes = children_->nodes;
    const int place = std::clamp(index, 0, ChildCount());
    auto& labels = children_->index;
    if (labels && place == ChildCount())
        labels->emplace(child->label_, child.get()); // a table that grows stays as it is
    else
        labels.reset();
    return nodes.insert(nodes.begin() + place, std::move(child))->get();
}

TreeNode* TreeNode::AddPoint(const String& label, Point point) {
    TreeNode* node = AddChild(label);
    node->AddChild(u"X", point.x);
    node->AddChild(u"Y", point.y);
    return node;
}

TreeNode* TreeNode::AddRect(const String& label, const Rect& rect) {
    TreeNode* node = AddChild(label);
    node->AddPoint(u"TopLeft", {rect.left, rect.top});
    node->AddPoint(u"BottomRight", {rect.right, rect.bottom});
    return node;
}

TreeNode* TreeNode::SetChild(std::unique_ptr<TreeNode>&& child) {
    if (!child || IsOrIsBelow(child.get())) return nullptr;
    TreeNode* present = FindChild(child->label_);
    if (!present) return AddChild(std::move(child));
    present->value_ = child->value_;
    present->TakeChildren(*child);
    child.reset();
    return present;
}

void TreeNode::TakeChildren(TreeNode& other) {
    children_ = std::move(other.children_);
    if (children_)
        for (const auto& node : children_->nodes)
            node->parent_ = this;
}

void TreeNode::CopyChildren(const TreeNode& other) {
    std::unique_ptr<Children> copies;
    if (other.ChildCount()) {
        copies = std::make_unique<Children>();
        copies->nodes.reserve(other.children_->nodes.size());
        for (const auto& node : other.children_->nodes) {
            copies->nodes.push_back(std::make_unique<TreeNode>(*node));
            copies->nodes.back()->parent_ = this;
        }
    }
    children_ = std::move(copies);
}

void TreeNode::DeleteChild(TreeNode* child) {
    if (!child || child->parent_ != this) return;
    auto& nodes = children_->nodes;
    children_->index.reset();
    nodes.erase(std::find_if(nodes.begin(), nodes.end(),
                             [child](const auto& node) { return node.get() == child; }));
}

void TreeNode::DeleteChildren() {
    children_.reset();
}

int TreeNode::ChildCount() const {
    return children_ ? static_cast<int>(children_->nodes.size()) : 0;
}

TreeNode* TreeNode::GetChild(int index) const {
    return index >= 0 && index < ChildCount() ? children_->nodes[index].get() : nullptr;
}

TreeNode* TreeNode::FindChild(TextRef label) const {
    return children_ ? children_->Find(label) : nullptr;
}

TreeNode* TreeNode::FindChildWithValue(TextRef label, TextRef value) const {
    TreeNodeIterator children(this);
    while (TreeNode* child = children.Next())
        if (child->label_.Equals(label) && child->value_.Equals(value)) return child;
    return nullptr;
}

String TreeNode::GetString(TextRef label, const String& fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? child->value_ : fallback;
}

int32_t TreeNode::GetInt(TextRef label, int32_t fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? child->ValueAsInt() : fallback;
}

int64_t TreeNode::GetInt64(TextRef label, int64_t fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? child->ValueAsInt64() : fallback;
}

bool TreeNode::GetBool(TextRef label, bool fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? child->ValueAsBool() : fallback;
}

float TreeNode::GetFloat(TextRef label, float fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? child->ValueAsFloat() : fallback;
}

TreeNode::Point TreeNode::GetPoint(TextRef label, Point fallback) const {
    const TreeNode* child = FindChild(label);
    return child ? Point{child->GetInt(u"X"), child->GetInt(u"Y")} : fallback;
}

TreeNode::Rect TreeNode::GetRect(TextRef label, const Rect& fallback) const {
    const TreeNode* child = FindChild(label);
    if (!child) return fallback;
    const Point topLeft = child->GetPoint(u"TopLeft");
    const Point bottomRight = child->GetPoint(u"BottomRight");
    return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}

TreeNode* TreeNode::FindChild(const TreeNode* node, TextRef label) {
    return node ? node->FindChild(label) : nullptr;
}

String TreeNode::GetString(const TreeNode* node, TextRef label, const String& fallback) {
    return node ? node->GetString(label, fallback) : fallback;
}

int32_t TreeNode::GetInt(const TreeNode* node, TextRef label, int32_t fallback) {
    return node ? node->GetInt(label, fallback) : fallback;
}

int32_t TreeNode::GetLong(const TreeNode* node, TextRef label, int32_t fallback) {
    return GetInt(node, label, fallback);
}

bool TreeNode::GetBool(const TreeNode* node, TextRef label, bool fallback) {
    return node ? node->GetBool(label, fallback) : fallback;
}

float TreeNode::GetFloat(const TreeNode* node, TextRef label, float fallback) {
    return node ? node->GetFloat(label, fallback) : fallback;
}

void TreeNode::Accept(TreeNodeVisitor& visitor) {
    AcceptBelow(visitor, nullptr, 0);
}

void TreeNode::AcceptBelow(TreeNodeVisitor& visitor, TreeNode* parent, int depth) {
    if (visitor.Visit(*this, parent, depth))
        for (int i = 0; i < ChildCount(); ++i)
            GetChild(i)->AcceptBelow(visitor, this, depth + 1);
    visitor.Leave(*this, parent, depth);
}

bool TreeNode::operator==(const TreeNode& other) const {
    if (label_ != other.label_ || value_ != other.value_ || ChildCount() != other.ChildCount())
        return false;
    for (int i = 0; i < ChildCount(); ++i)
        if (!(*GetChild(i) == *other.GetChild(i))) return false;
    return true;
}
