#pragma once

#include "interpreter/sk_nodes.h"
#include "interpreter/sk_scanner.h"

// Makes the parse tree of a method's text. Operators have three levels: "not" and the minus before
// a value take only what follows them; then come all signs, from the left, so that 1 + 2 * 3 is 9;
// then the words, from the left.
class skParser {
public:
    // The name stands in the errors.
    skParser(const String& methodName, const String& source);

    // Throws skParseException.
    std::unique_ptr<skMethodNode> Parse();

private:
    class Nesting;

    [[noreturn]] void Fail(const String& explanation) const;
    // What was expected where something else stands.
    [[noreturn]] void FailWithout(const String& missing) const;
    String DescribeToken() const;
    bool Take(skToken token);
    bool TakeSign(WChar sign);
    void ExpectWordOf(skToken keyword, const String& word);
    void ExpectSign(WChar sign);
    String ExpectWord(const String& meaning);
    skName MakeName(const String& text);

    void ParseParameters();
    skNodeList ParseBlock();
    skNodePtr ParseStatement();
    skNodePtr ParseIf(int line);
    skNodePtr ParseWhile(int line);
    skNodePtr ParseSwitch(int line);
    skNodePtr ParseFor(int line);
    skNodePtr ParseForEach(int line);
    skNodePtr ParseReturn(int line);
    skNodePtr ParseAssignmentOrCall(int line);

    std::unique_ptr<skReference> ParseReference(const String& meaning);
    skNamePart ParsePart(const String& meaning);
    skNodeList ParseArguments();
    skNodePtr ParseInBrackets();
    skNodePtr ParseExpression();
    skNodePtr ParseSignLevel();
    skNodePtr ParseOperand();
    skNodePtr ParseUnary(skNodeKind kind);
    skNodePtr ParseLiteral(skRValue value);
    bool TakeWordOperator(skOperator& operation);
    bool TakeSignOperator(skOperator& operation);

    const String methodName_;
    skScanner scanner_;
    std::unique_ptr<skMethodNode> method_;
    int nesting_ = 0;
};
