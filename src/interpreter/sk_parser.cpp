/*
 * Builds a method's tree by recursive descent, looking one token ahead. A parse method starts at
 * the scanner's current token and leaves the token after its construct current; where a keyword or
 * "(" opens the construct, the caller has often taken it. Blocks lead back to statements and
 * brackets back to expressions, and Nesting bounds that recursion. Names get slot numbers in
 * method_ as they are met, so the order of parsing fixes the numbering. The first mistake throws
 * and ends the parse.
 */
#include "interpreter/sk_parser.h"

#include "interpreter/sk_parse_exception.h"

namespace {

// Brackets and blocks inside each other: each costs stack, here and when the method runs.
constexpr int kDeepestNesting = 1000;

constexpr String kValue = u"A value"_s;
constexpr String kName = u"A name"_s;
constexpr String kStatement = u"A statement"_s;

// The first operator wraps the left operand in a chain, later ones append to it: 1 + 2 * 3 becomes
// 1 with the steps (+, 2) and (*, 3). A left side that is a chain already, even one from brackets,
// is extended, which keeps its meaning because steps go from the left. A right side in brackets
// stays a node of its own, as in 2 * (1 + 3).
void AddStep(skNodePtr& left, skOperator operation, skNodePtr right) {
    if (left->kind != skNodeKind::Chain) {
        auto chain = std::make_unique<skChainNode>(left->line);
        chain->first = std::move(left);
        left = std::move(chain);
    }
    static_cast<skChainNode&>(*left).steps.push_back({operation, std::move(right)});
}

} // namespace

// Holds one level for as long as it lives. Blocks, expressions and unary operators take one each,
// so return ((1)); adds three: the expression and its two brackets. Level 1000 still passes, the
// next one fails.
class skParser::Nesting {
public:
    explicit Nesting(skParser& parser) : parser_(parser) {
        if (++parser_.nesting_ > kDeepestNesting)
            parser_.Fail(u"Too many brackets or blocks stand inside each other."_s);
    }
    ~Nesting() { --parser_.nesting_; }
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

private:
    skParser& parser_;
};

skParser::skParser(const String& methodName, const String& source)
    : methodName_(methodName), scanner_(source) {}

std::unique_ptr<skMethodNode> skParser::Parse() {
    method_ = std::make_unique<skMethodNode>();
    scanner_.Advance();
    // An opening bracket at the start means parameters and one block; without it the text is a
    // bare row of statements.
    if (TakeSign(u'(')) {
        ParseParameters();
        method_->body = ParseBlock();
        if (scanner_.GetToken() != skToken::End)
            Fail(u"Nothing may follow the last \"}\" of a method."_s);
        return std::move(method_);
    }
    // Runs at least once, so a text without statements fails.
    do
        method_->body.push_back(ParseStatement());
    while (scanner_.GetToken() != skToken::End);
    return std::move(method_);
}

void skParser::Fail(const String& explanation) const {
    skCompileErrorList errors;
    // The line is where reading has come to, not where the statement began. An open quotation mark
    // swallows the rest of the text, so whatever is missing after it is only a consequence, and
    // the mark is named instead.
    errors.push_back({scanner_.GetLineOfEnd(), methodName_, scanner_.GetText(), u"Parse error"_s,
                      scanner_.IsTextOpen() ? u"A quotation mark is missing."_s : explanation});
    throw skParseException(errors);
}

void skParser::FailWithout(const String& missing) const {
    Fail(missing + u" is missing before " + DescribeToken() + u'.');
}

String skParser::DescribeToken() const {
    switch (scanner_.GetToken()) {
    case skToken::End:
        return u"the end"_s;
    case skToken::Text:
    case skToken::Character:
        return u"a text"_s;
    case skToken::Sign:
        return u'"' + String(scanner_.GetSign()) + u'"';
    default:
        return u'"' + scanner_.GetText() + u'"';
    }
}

// Moves on only when the token matches, so after false the caller can test the same token for
// another form.
bool skParser::Take(skToken token) {
    if (scanner_.GetToken() != token) return false;
    scanner_.Advance();
    return true;
}

bool skParser::TakeSign(WChar sign) {
    if (!scanner_.IsSign(sign)) return false;
    scanner_.Advance();
    return true;
}

void skParser::ExpectWordOf(skToken keyword, const String& word) {
    if (!Take(keyword)) FailWithout(u'"' + word + u'"');
}

void skParser::ExpectSign(WChar sign) {
    if (!TakeSign(sign)) FailWithout(u'"' + String(sign) + u'"');
}

// The meaning says what the word would be there.
String skParser::ExpectWord(const String& meaning) {
    // Copied before Take, since Advance clears the scanner's text. Keywords have tokens of their
    // own, so a word such as step can't be a name.
    const String word = scanner_.GetText();
    if (!Take(skToken::Identifier)) FailWithout(meaning);
    return word;
}

skName skParser::MakeName(const String& text) {
    // A new name gets the next number, a known one keeps its own: a, b, a gives 0, 1, 0.
    // Parameters are read before the body and so have the lowest numbers. Names after a dot take
    // slots too.
    const int next = static_cast<int>(method_->slots.size());
    const auto [known, isNew] = method_->slots.try_emplace(text, next);
    // The text of the first: names that share a buffer are compared at once, and hashed once.
    return {known->first, known->second, skName::WordOf(text)};
}

void skParser::ParseParameters() {
    if (TakeSign(u')')) return;
    do
        method_->parameters.push_back(MakeName(ExpectWord(kName)));
    while (TakeSign(u','));
    ExpectSign(u')');
}

skNodeList skParser::ParseBlock() {
    const Nesting nesting(*this);
    ExpectSign(u'{');
    skNodeList statements;
    // A block needs a statement: {} fails, {;} does nothing. At the end of the text ParseStatement
    // fails, so a missing "}" can't keep the loop running.
    do
        statements.push_back(ParseStatement());
    while (!scanner_.IsSign(u'}'));
    ExpectSign(u'}');
    return statements;
}

skNodePtr skParser::ParseStatement() {
    // Read before the keyword is taken, so that the node has the line on which its statement
    // begins.
    const int line = scanner_.GetLine();
    if (TakeSign(u';')) return std::make_unique<skNode>(skNodeKind::Empty, line);
    if (Take(skToken::If)) return ParseIf(line);
    if (Take(skToken::While)) return ParseWhile(line);
    if (Take(skToken::Switch)) return ParseSwitch(line);
    if (Take(skToken::For)) return Take(skToken::Each) ? ParseForEach(line) : ParseFor(line);
    if (Take(skToken::Return)) return ParseReturn(line);
    return ParseAssignmentOrCall(line);
}

skNodePtr skParser::ParseIf(int line) {
    auto node = std::make_unique<skIfNode>(line);
    node->condition = ParseInBrackets();
    node->thenBlock = ParseBlock();
    if (Take(skToken::Else)) node->elseBlock = ParseBlock();
    return node;
}

skNodePtr skParser::ParseWhile(int line) {
    auto node = std::make_unique<skWhileNode>(line);
    node->condition = ParseInBrackets();
    node->body = ParseBlock();
    return node;
}

skNodePtr skParser::ParseSwitch(int line) {
    auto node = std::make_unique<skSwitchNode>(line);
    node->value = ParseInBrackets();
    ExpectSign(u'{');
    while (Take(skToken::Case)) {
        skNodePtr value = ParseExpression();
        node->cases.push_back({std::move(value), ParseBlock()});
    }
    // After this block only "}" is accepted, so a case behind the default fails.
    if (Take(skToken::Default)) node->defaultBlock = ParseBlock();
    ExpectSign(u'}');
    return node;
}

skNodePtr skParser::ParseForEach(int line) {
    auto node = std::make_unique<skForEachNode>(line);
    String variable = ExpectWord(kName);
    // A second word makes the first a type: for each Item x in list has the type Item and the
    // variable x. The keyword "in" is no identifier, so one look decides. MakeName waits until
    // then, so that a type takes no slot.
    if (scanner_.GetToken() == skToken::Identifier) {
        node->type = variable;
        variable = ExpectWord(kName);
    }
    node->variable = MakeName(variable);
    ExpectWordOf(skToken::In, u"in"_s);
    node->collection = ParseExpression();
    node->body = ParseBlock();
    return node;
}

skNodePtr skParser::ParseFor(int line) {
    auto node = std::make_unique<skForNode>(line);
    node->variable = MakeName(ExpectWord(kName));
    ExpectSign(u'=');
    node->start = ParseExpression();
    ExpectWordOf(skToken::To, u"to"_s);
    node->end = ParseExpression();
    if (Take(skToken::Step)) node->step = ParseExpression();
    node->body = ParseBlock();
    return node;
}

skNodePtr skParser::ParseReturn(int line) {
    auto node = std::make_unique<skReturnNode>(line);
    node->value = ParseExpression();
    ExpectSign(u';');
    return node;
}

skNodePtr skParser::ParseAssignmentOrCall(int line) {
    std::unique_ptr<skReference> reference = ParseReference(kStatement);
    // The last part decides: a.b(1); is a call, a(1).b = 2; sets b. Empty brackets count as
    // arguments, so a(); is a call as well.
    const skNamePart& last = reference->parts.back();
    if (last.arguments) {
        if (last.index) Fail(u"An element of an answer can't be set."_s);
        ExpectSign(u';');
        auto node = std::make_unique<skCallStatement>(line);
        node->call = std::move(reference);
        return node;
    }
    if (TakeSign(u':')) reference->qualifier = ExpectWord(kName);
    ExpectSign(u'=');
    auto node = std::make_unique<skAssignNode>(line);
    node->target = std::move(reference);
    node->value = ParseExpression();
    ExpectSign(u';');
    return node;
}

std::unique_ptr<skReference> skParser::ParseReference(const String& meaning) {
    auto reference = std::make_unique<skReference>(scanner_.GetLine());
    reference->parts.push_back(ParsePart(meaning));
    while (TakeSign(u'.'))
        reference->parts.push_back(ParsePart(kName));
    return reference;
}

skNamePart skParser::ParsePart(const String& meaning) {
    skNamePart part;
    part.name = MakeName(ExpectWord(meaning));
    // Arguments come first, then one index, as in a(1)[2]. Another index needs another name
    // between: a[1].b[2] passes, a[1][2] fails.
    if (TakeSign(u'(')) part.arguments = ParseArguments();
    if (TakeSign(u'[')) {
        part.index = ParseExpression();
        ExpectSign(u']');
        if (scanner_.IsSign(u'['))
            Fail(u"A name takes one index: keep the element, and take the next index of that."_s);
    }
    return part;
}

skNodeList skParser::ParseArguments() {
    skNodeList arguments;
    if (TakeSign(u')')) return arguments;
    TakeSign(u','); // one may stand before the first
    // So f(,1) has one argument. After a comma that follows a value another value must come: f(1,)
    // fails.
    do
        arguments.push_back(ParseExpression());
    while (TakeSign(u','));
    ExpectSign(u')');
    return arguments;
}

skNodePtr skParser::ParseInBrackets() {
    ExpectSign(u'(');
    skNodePtr expression = ParseExpression();
    ExpectSign(u')');
    return expression;
}

// The loosest level: each side is a whole row of sign operators, so a + 1 lt b * 2 compares the
// sum with the product. Among the words only their order counts: a or b and c is (a or b) and c.
skNodePtr skParser::ParseExpression() {
    const Nesting nesting(*this);
    skNodePtr left = ParseSignLevel();
    skOperator operation;
    while (TakeWordOperator(operation))
        AddStep(left, operation, ParseSignLevel());
    return left;
}

// Comparison signs share this level with arithmetic. So a < b + 1 adds 1 to the answer of a < b,
// while a lt b + 1 compares a with the sum.
skNodePtr skParser::ParseSignLevel() {
    skNodePtr left = ParseOperand();
    skOperator operation;
    while (TakeSignOperator(operation))
        AddStep(left, operation, ParseOperand());
    return left;
}

skNodePtr skParser::ParseOperand() {
    switch (scanner_.GetToken()) {
    case skToken::Not:
        // Takes a single operand, so not a = b compares "not a" with b.
        return ParseUnary(skNodeKind::Not);
    case skToken::Text:
        return ParseLiteral(scanner_.GetText());
    case skToken::Integer:
        return ParseLiteral(scanner_.GetText().ToInt());
    case skToken::Real:
        return ParseLiteral(static_cast<float>(scanner_.GetText().ToDouble()));
    case skToken::Character:
        return ParseLiteral(scanner_.GetCharacter());
    default:
        break;
    }
    if (scanner_.IsSign(u'-')) return ParseUnary(skNodeKind::Negate);
    if (scanner_.IsSign(u'(')) return ParseInBrackets();
    // Reached at the second sign of a == b, after the first was taken as the operator.
    if (scanner_.IsSign(u'=')) Fail(u"Values are compared with a single \"=\"."_s);
    std::unique_ptr<skReference> reference = ParseReference(kValue);
    if (TakeSign(u':')) reference->qualifier = ExpectWord(kName);
    return reference;
}

skNodePtr skParser::ParseUnary(skNodeKind kind) {
    // Counted here too, since a row such as - - - 1 recurses through ParseOperand without passing
    // ParseExpression.
    const Nesting nesting(*this);
    auto node = std::make_unique<skUnaryNode>(kind, scanner_.GetLine());
    scanner_.Advance();
    node->operand = ParseOperand();
    return node;
}

// The value is built before the call, because Advance clears the scanner's text and sign that it
// comes from.
skNodePtr skParser::ParseLiteral(skRValue value) {
    const int line = scanner_.GetLine();
    scanner_.Advance();
    return std::make_unique<skLiteralNode>(line, std::move(value));
}

bool skParser::TakeWordOperator(skOperator& operation) {
    switch (scanner_.GetToken()) {
    case skToken::And:
        operation = skOperator::And;
        break;
    case skToken::Or:
        operation = skOperator::Or;
        break;
    case skToken::Less:
        operation = skOperator::Less;
        break;
    case skToken::Greater:
        operation = skOperator::Greater;
        break;
    case skToken::LessOrEqual:
        operation = skOperator::LessOrEqual;
        break;
    case skToken::GreaterOrEqual:
        operation = skOperator::GreaterOrEqual;
        break;
    default:
        return false;
    }
    scanner_.Advance();
    return true;
}

bool skParser::TakeSignOperator(skOperator& operation) {
    if (scanner_.GetToken() != skToken::Sign) return false;
    // Kept for the tests below, because Advance replaces the scanner's sign.
    const WChar sign = scanner_.GetSign();
    switch (sign) {
    case u'+':
        operation = skOperator::Add;
        break;
    case u'-':
        operation = skOperator::Subtract;
        break;
    case u'*':
        operation = skOperator::Multiply;
        break;
    case u'/':
        operation = skOperator::Divide;
        break;
    case u'%':
        operation = skOperator::Remainder;
        break;
    case u'&':
    case u'#':
        operation = skOperator::Concatenate;
        break;
    case u'=':
        operation = skOperator::Equal;
        break;
    case u'<':
        operation = skOperator::Less;
        break;
    case u'>':
        operation = skOperator::Greater;
        break;
    case u'!':
        operation = skOperator::NotEqual;
        break;
    default:
        return false;
    }
    scanner_.Advance();
    // The scanner gives single signs, so operators of two are joined here, and a blank between
    // them doesn't matter: a < = b reads as a <= b. A "!" without "=" fails.
    if (sign == u'!') {
        ExpectSign(u'=');
    } else if (sign == u'<' && TakeSign(u'=')) {
        operation = skOperator::LessOrEqual;
    } else if (sign == u'>' && TakeSign(u'=')) {
        operation = skOperator::GreaterOrEqual;
    }
    return true;
}
