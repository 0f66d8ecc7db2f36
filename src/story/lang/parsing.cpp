/*
 * Runs the generated lexer and parser over a script, with the compiler hung on the parser, and
 * turns an exception that gets out into a text.
 */
#include "story/lang/parsing.h"

#include "story/lang/generated/NLangLexer.h"
#include "story/lang/generated/NLangParser.h"

namespace Novel::NLang {

namespace {

std::string describe(const std::exception& error, NLangCompiler& compiler) {
    const std::string message = std::string("Parse failed : ") + error.what();
    try {
        std::rethrow_if_nested(error);
    } catch (const antlr4::NoViableAltException& inner) {
        const antlr4::Token* start = inner.getStartToken();
        // The compiler is told the line too, not just the caller by the text.
        compiler.SetLine(static_cast<int>(start->getLine()));
        return "Line: " + std::to_string(start->getLine()) + ", Text:" + start->getText();
    } catch (const std::exception& inner) {
        return message + "\n" + inner.what();
    }
    return message;
}

}  // namespace

std::string Parse(const std::string& source, NLangCompiler& compiler, bool isStrict) {
    antlr4::ANTLRInputStream input(source);
    NLangLexer lexer(&input);
    antlr4::CommonTokenStream tokens(&lexer);
    NLangParser parser(&tokens);
    parser.Compiler = &compiler;
    if (isStrict) {
        // BailErrorStrategy throws at the first syntax error and nests the real cause in its
        // exception, which is why describe() unwraps it.
        parser.setErrorHandler(std::make_shared<antlr4::BailErrorStrategy>());
        // SLL is faster than full LL prediction, but may refuse input that LL would accept.
        parser.getInterpreter<antlr4::atn::ParserATNSimulator>()->setPredictionMode(
            antlr4::atn::PredictionMode::SLL);
    }
    try {
        parser.prog();
        return {};
    } catch (const std::exception& error) {
        return describe(error, compiler);  // which names tokens, so these must still be there
    }
}

}  // namespace Novel::NLang
