
// Generated from NLang.g4 by ANTLR 4.7.2

#pragma once


#include "antlr4-runtime.h"


namespace Novel::NLang {


// Cuts a script's characters into the tokens that NLangParser reads. The tables behind it are
// static and shared by all its instances; an instance adds the interpreter made in the
// constructor.
class  NLangLexer : public antlr4::Lexer {
public:
  // These numbers index the name tables and are also bit positions in the parser's token sets, so
  // they must agree with NLangParser's own. The largest is 41, which fits a 64-bit set.
  enum {
    T__0 = 1, CALL_F = 2, DECLARE_F = 3, EQ = 4, EXECUTE = 5, CAMERA = 6, 
    USER_SELECT = 7, USER_VAR = 8, CONFIRM = 9, PLACE = 10, MOVE = 11, MESSAGE = 12, 
    FAKE = 13, GOTO_LABEL = 14, ADD_TASK = 15, HIDE_ALL = 16, SHOW_ALL = 17, 
    HIDE_DIALOG = 18, SHOW_DIALOG = 19, HIDE = 20, RUNTASK = 21, LABEL = 22, 
    LOOK = 23, SAY_CHAR = 24, SHOW_CHAR = 25, SHOWL_CHAR = 26, SHOWR_CHAR = 27, 
    REMOVE_CHAR = 28, FIX_TOKEN = 29, PARAM = 30, CHAR = 31, PATH = 32, 
    VAR_V = 33, VAR = 34, INT = 35, FLOAT = 36, STRING = 37, NEWLINE = 38, 
    DOT = 39, WS = 40, LINE_COMMENT = 41
  };

  NLangLexer(antlr4::CharStream *input);
  ~NLangLexer();

  virtual std::string getGrammarFileName() const override;
  virtual const std::vector<std::string>& getRuleNames() const override;

  virtual const std::vector<std::string>& getChannelNames() const override;
  virtual const std::vector<std::string>& getModeNames() const override;
  virtual const std::vector<std::string>& getTokenNames() const override; // deprecated, use vocabulary instead
  virtual antlr4::dfa::Vocabulary& getVocabulary() const override;

  virtual const std::vector<uint16_t> getSerializedATN() const override;
  virtual const antlr4::atn::ATN& getATN() const override;

private:
  // Filled while lexing and shared, so one lexer profits from what another has worked out.
  static std::vector<antlr4::dfa::DFA> _decisionToDFA;
  static antlr4::atn::PredictionContextCache _sharedContextCache;
  static std::vector<std::string> _ruleNames;
  static std::vector<std::string> _tokenNames;
  static std::vector<std::string> _channelNames;
  static std::vector<std::string> _modeNames;

  static std::vector<std::string> _literalNames;
  static std::vector<std::string> _symbolicNames;
  static antlr4::dfa::Vocabulary _vocabulary;
  static antlr4::atn::ATN _atn;
  // The source from which _atn is made.
  static std::vector<uint16_t> _serializedATN;


  // Individual action functions triggered by action() above.

  // Individual semantic predicate functions triggered by sempred() above.

  struct Initializer {
    // Runs once, as the constructor of _init, and prepares the shared tables before main() begins.
    Initializer();
  };
  static Initializer _init;
};

}  // namespace Novel::NLang
