#pragma once

#include "interpreter/sk_rvalue.h"

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

// The parse tree of a method.

// The numbers are what a skStatementStepper hears of statements.
enum class skNodeKind : uint8_t {
    Empty = 0,
    If = 4,
    While = 5,
    Return = 6,
    Assign = 7,
    Call = 8,
    Reference = 9,
    Literal = 10,
    Not = 12,
    Negate = 19,
    Switch = 29,
    ForEach = 32,
    For = 35,
    Chain = 36, // operators with their operands
};

enum class skOperator : uint8_t {
    And,
    Or,
    Less,
    Greater,
    LessOrEqual,
    GreaterOrEqual,
    Equal,
    NotEqual,
    Add,
    Subtract,
    Multiply,
    Divide,
    Remainder,
    Concatenate,
};

struct skNode {
    skNode(skNodeKind ofKind, int atLine) : line(atLine), kind(ofKind) {}
    virtual ~skNode() = default;

    const int line; // where it begins, from 0
    const skNodeKind kind;
};
using skNodePtr = std::unique_ptr<skNode>;
using skNodeList = std::vector<skNodePtr>;

// A name as it is written, and what it can mean before any variable is looked at.
struct skName {
    enum Word : uint8_t { kPlain, kTrue, kFalse, kNull, kSelf, kExpanded /* begins with "@" */ };

    String text;
    int slot = -1; // its number among the method's names
    Word word = kPlain;

    static Word WordOf(const String& text);
};

struct skNamePart {
    skName name;
    std::optional<skNodeList> arguments; // none: not called
    skNodePtr index;
};

// a.b(1).c[2]:d
struct skReference : skNode {
    explicit skReference(int atLine) : skNode(skNodeKind::Reference, atLine) {}

    std::vector<skNamePart> parts;
    String qualifier;
};

struct skLiteralNode : skNode {
    skLiteralNode(int atLine, skRValue ofValue)
        : skNode(skNodeKind::Literal, atLine), value(std::move(ofValue)) {}

    const skRValue value;
};

struct skUnaryNode : skNode {
    using skNode::skNode;

    skNodePtr operand;
};

// Operators that are applied one after the other, from the left. A list, because a text may have
// thousands of them.
struct skChainNode : skNode {
    explicit skChainNode(int atLine) : skNode(skNodeKind::Chain, atLine) {}

    struct Step {
        skOperator operation;
        skNodePtr right;
    };
    skNodePtr first;
    std::vector<Step> steps;
};

struct skIfNode : skNode {
    explicit skIfNode(int atLine) : skNode(skNodeKind::If, atLine) {}

    skNodePtr condition;
    skNodeList thenBlock;
    std::optional<skNodeList> elseBlock;
};

struct skWhileNode : skNode {
    explicit skWhileNode(int atLine) : skNode(skNodeKind::While, atLine) {}

    skNodePtr condition;
    skNodeList body;
};

struct skReturnNode : skNode {
    explicit skReturnNode(int atLine) : skNode(skNodeKind::Return, atLine) {}

    skNodePtr value;
};

struct skAssignNode : skNode {
    explicit skAssignNode(int atLine) : skNode(skNodeKind::Assign, atLine) {}

    std::unique_ptr<skReference> target;
    skNodePtr value;
};

struct skCallStatement : skNode {
    explicit skCallStatement(int atLine) : skNode(skNodeKind::Call, atLine) {}

    std::unique_ptr<skReference> call;
};

struct skSwitchNode : skNode {
    explicit skSwitchNode(int atLine) : skNode(skNodeKind::Switch, atLine) {}

    struct Case {
        skNodePtr value;
        skNodeList body;
    };
    skNodePtr value;
    std::vector<Case> cases;
    std::optional<skNodeList> defaultBlock;
};

struct skForEachNode : skNode {
    explicit skForEachNode(int atLine) : skNode(skNodeKind::ForEach, atLine) {}

    skName variable;
    String type; // empty: whatever the collection gives
    skNodePtr collection;
    skNodeList body;
};

struct skForNode : skNode {
    explicit skForNode(int atLine) : skNode(skNodeKind::For, atLine) {}

    skName variable;
    skNodePtr start;
    skNodePtr end;
    skNodePtr step; // none: 1
    skNodeList body;
};

struct skMethodNode {
    std::vector<skName> parameters;
    skNodeList body;
    std::unordered_map<String, int> slots; // of all names in it

    skName NameOf(const String& text) const;
};
