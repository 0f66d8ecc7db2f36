
// Generated from NLang.g4 by ANTLR 4.7.2

#pragma once


#include "story/lang/compiler.h"


#include "antlr4-runtime.h"


namespace Novel::NLang {


// Parses a line-based script language into a tree of context objects by recursive descent. A
// caller builds the parser on a token stream, sets Compiler and calls prog(); each rule method
// matches its tokens, calls the methods of its sub-rules and returns the context it filled. The
// labelled fields of a context keep the matched tokens or sub-rules, and the protected helpers
// turn them into strings and floats and give access to the compiler with the current line set. The
// grammar tables are static, so all instances share them, while the token stream, the tree and
// Compiler belong to one instance.
class  NLangParser : public antlr4::Parser {
public:
  // Token types as the token stream must deliver them: the parser compares these numbers and not
  // the text, so the lexer has to use the same numbering. They start at 1 because ANTLR keeps 0
  // for an invalid token, and EOF has its own value outside this list. The serialized grammar
  // table refers to the same numbers, so a change here alone would make the prediction disagree
  // with the token stream.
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

  // Rule numbers run from 0 to 41 without gaps because they serve as indexes into the rule names
  // and the rule start states of the ATN. getRuleIndex() of each context returns the matching one.
  // Adding a rule in the middle of the grammar shifts all later numbers, so they should not be
  // stored outside the program.
  enum {
    RuleProg = 0, RuleCmd = 1, RuleNl = 2, RulePlace = 3, RuleMoveobj = 4, 
    RuleMessage = 5, RuleFake = 6, RuleGoto_label = 7, RuleLabel = 8, RuleAddtask = 9, 
    RuleHideall = 10, RuleShowall = 11, RuleHidedialog = 12, RuleShowdialog = 13, 
    RuleHide = 14, RuleShow = 15, RuleShowl = 16, RuleShowr = 17, RuleRemove = 18, 
    RuleSay = 19, RuleChar_command = 20, RuleMove = 21, RuleLook = 22, RuleCamera = 23, 
    RuleFix = 24, RuleRemoveobj = 25, RuleFunc8 = 26, RuleFunc7 = 27, RuleFunc6 = 28, 
    RuleFunc5 = 29, RuleFunc4 = 30, RuleFunc3 = 31, RuleFunc2 = 32, RuleFunc1 = 33, 
    RuleExecute = 34, RuleUserselect = 35, RuleUservar = 36, RuleConfirm = 37, 
    RuleAssign = 38, RuleCall_function = 39, RuleDeclare_function = 40, 
    RuleNumber = 41
  };

  // The stream is borrowed, not owned. It has to outlive the parser and any use of the tree, since
  // the contexts point at tokens that the stream holds.
  NLangParser(antlr4::TokenStream *input);
  // The contexts returned by the rule methods are owned by the parser and go away with it, so
  // whatever is needed from the tree has to be taken out before this runs.
  ~NLangParser();

  virtual std::string getGrammarFileName() const override;
  // Returns the one static ATN that all instances use for prediction; it is ready once the static
  // initializer has run.
  virtual const antlr4::atn::ATN& getATN() const override { return _atn; };
  virtual const std::vector<std::string>& getTokenNames() const override { return _tokenNames; }; // deprecated: use vocabulary instead.
  virtual const std::vector<std::string>& getRuleNames() const override;
  virtual antlr4::dfa::Vocabulary& getVocabulary() const override;


  public:
      // Whoever runs the parser sets it before.
      NLangCompiler* Compiler = nullptr;

  protected:
      NLangCompiler& at(antlr4::ParserRuleContext* statement) {
          Compiler->SetLine(static_cast<int>(statement->getStart()->getLine()));
          return *Compiler;
      }
      // A label stays null when its token was not matched, so null becomes an empty string and
      // callers need no test of their own. The result can't tell a token that is absent from one
      // with empty text.
      static std::string text(antlr4::Token* token) { return token ? token->getText() : std::string(); }
      // The text of a rule is the text of all tokens below it joined together, without anything
      // the lexer skipped or sent to a hidden channel.
      static std::string text(antlr4::ParserRuleContext* rule) { return rule ? rule->getText() : std::string(); }
      // Goes through text() first, so a null token reaches Strip as an empty string.
      static std::string strip(antlr4::Token* token) { return NLUtil::Strip(text(token)); }
      // A missing number is the default; one that can't be read is reported.
      static float number(antlr4::ParserRuleContext* rule, float missing = NLangCompiler::NoNumber) {
          // This helper needs an argument, which keeps it apart from the rule method number() that
          // parses input. A null rule gives the default without calling ParseF; otherwise the
          // default is passed along as ParseF's second argument. A NumberContext can also hold a
          // VAR_V, and then the text of that token goes to ParseF just like the digits of an INT
          // or FLOAT.
          return rule ? NLangCompiler::ParseF(rule->getText(), missing) : missing;
      }

  public:


  // Declared ahead because the contexts name each other before they are defined: CmdContext, for
  // one, returns pointers to nearly all the classes below it. Pointers to incomplete types are
  // enough for that.
  class ProgContext;
  class CmdContext;
  class NlContext;
  class PlaceContext;
  class MoveobjContext;
  class MessageContext;
  class FakeContext;
  class Goto_labelContext;
  class LabelContext;
  class AddtaskContext;
  class HideallContext;
  class ShowallContext;
  class HidedialogContext;
  class ShowdialogContext;
  class HideContext;
  class ShowContext;
  class ShowlContext;
  class ShowrContext;
  class RemoveContext;
  class SayContext;
  class Char_commandContext;
  class MoveContext;
  class LookContext;
  class CameraContext;
  class FixContext;
  class RemoveobjContext;
  class Func8Context;
  class Func7Context;
  class Func6Context;
  class Func5Context;
  class Func4Context;
  class Func3Context;
  class Func2Context;
  class Func1Context;
  class ExecuteContext;
  class UserselectContext;
  class UservarContext;
  class ConfirmContext;
  class AssignContext;
  class Call_functionContext;
  class Declare_functionContext;
  class NumberContext; 

  // Root of the tree, with one CmdContext child for each statement. The list form of cmd()
  // searches the children and builds a new vector on every call, so a loop should keep the result;
  // the indexed form returns null when there is no such child.
  class  ProgContext : public antlr4::ParserRuleContext {
  public:
    // The parent and the ATN state of the caller link the context into the chain of active rules.
    // Prediction follows this chain when the tokens alone don't settle which alternative to take.
    ProgContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EOF();
    std::vector<CmdContext *> cmd();
    CmdContext* cmd(size_t i);

   
  };

  // The rule to start from, as no other context has a ProgContext child. It consumes the stream,
  // so parsing again needs a reset or a new stream. By default a syntax error goes to the error
  // listeners and parsing recovers and continues, so a returned tree doesn't prove that the input
  // was correct; getNumberOfSyntaxErrors() tells that.
  ProgContext* prog();

  // One statement of any kind. Each accessor looks for a child of its own type and returns null if
  // there is none, so the kind of statement is found by seeing which accessor gives a child.
  class  CmdContext : public antlr4::ParserRuleContext {
  public:
    CmdContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    HideContext *hide();
    HideallContext *hideall();
    ShowallContext *showall();
    HidedialogContext *hidedialog();
    ShowdialogContext *showdialog();
    ShowContext *show();
    RemoveContext *remove();
    SayContext *say();
    MoveContext *move();
    LookContext *look();
    ConfirmContext *confirm();
    ExecuteContext *execute();
    CameraContext *camera();
    UservarContext *uservar();
    AddtaskContext *addtask();
    UserselectContext *userselect();
    Goto_labelContext *goto_label();
    FakeContext *fake();
    LabelContext *label();
    MessageContext *message();
    FixContext *fix();
    PlaceContext *place();
    MoveobjContext *moveobj();
    RemoveobjContext *removeobj();
    ShowlContext *showl();
    ShowrContext *showr();
    Char_commandContext *char_command();
    NlContext *nl();
    Func1Context *func1();
    Func2Context *func2();
    Func3Context *func3();
    Func4Context *func4();
    Func5Context *func5();
    Func6Context *func6();
    Func7Context *func7();
    Func8Context *func8();
    AssignContext *assign();
    Declare_functionContext *declare_function();
    Call_functionContext *call_function();
    // Both prog and cmd can match EOF. That works because the ANTLR parser does not move past EOF
    // when it matches it, so the token is still there for the enclosing rule.
    antlr4::tree::TerminalNode *EOF();
    // A list, since one statement can take in several line breaks.
    std::vector<antlr4::tree::TerminalNode *> NEWLINE();
    antlr4::tree::TerminalNode* NEWLINE(size_t i);

   
  };

  // The keyword alone does not always choose the alternative: MOVE occurs in both move and
  // moveobj, RUNTASK in fix and removeobj, and EXECUTE in execute and func1 to func8. The parser
  // then looks further ahead, at the type and number of the arguments. If several alternatives
  // still fit, ANTLR takes the one that comes first in the grammar, so their order matters there.
  CmdContext* cmd();

  // A line break standing as a statement of its own, which lets blank lines pass through cmd like
  // any other statement.
  class  NlContext : public antlr4::ParserRuleContext {
  public:
    NlContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *NEWLINE();

   
  };

  NlContext* nl();

  class  PlaceContext : public antlr4::ParserRuleContext {
  public:
    // Labels point at the same tokens as the PARAM() nodes but are told apart by role and not by
    // index. They are null until matched, and stay null if error recovery leaves the rule early.
    // All four are raw PARAM tokens, so the grammar doesn't check that x, y or layer is numeric;
    // that is left to whoever converts the text.
    antlr4::Token *obj = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *layer = nullptr;;
    PlaceContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *PLACE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  PlaceContext* place();

  // Shares the MOVE keyword with MoveContext. Here the arguments are PARAM tokens, there a CHAR
  // and number rules, and this difference decides between the two.
  class  MoveobjContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *obj = nullptr;;
    antlr4::Token *state = nullptr;;
    antlr4::Token *duration = nullptr;;
    MoveobjContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *MOVE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  MoveobjContext* moveobj();

  class  MessageContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *header = nullptr;;
    antlr4::Token *msg = nullptr;;
    antlr4::Token *button = nullptr;;
    // A sub-rule and not a token, so it goes through number() or the rule overload of text(). The
    // number() accessor below finds the same node.
    NLangParser::NumberContext *coins = nullptr;;
    MessageContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *MESSAGE();
    std::vector<antlr4::tree::TerminalNode *> STRING();
    antlr4::tree::TerminalNode* STRING(size_t i);
    NumberContext *number();

   
  };

  MessageContext* message();

  // Has no labels, because the keyword is the whole content of the statement.
  class  FakeContext : public antlr4::ParserRuleContext {
  public:
    FakeContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *FAKE();

   
  };

  FakeContext* fake();

  class  Goto_labelContext : public antlr4::ParserRuleContext {
  public:
    // Filled from either a VAR or a VAR_V. The token type, or which of the two accessors is not
    // null, tells them apart.
    antlr4::Token *l = nullptr;;
    Goto_labelContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *GOTO_LABEL();
    antlr4::tree::TerminalNode *VAR();
    antlr4::tree::TerminalNode *VAR_V();

   
  };

  Goto_labelContext* goto_label();

  class  LabelContext : public antlr4::ParserRuleContext {
  public:
    // Can only be the LABEL token, so its text is the full lexeme, including any marks the lexer
    // takes as part of it. In Goto_labelContext the field of the same name comes from other token
    // types.
    antlr4::Token *l = nullptr;;
    LabelContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *LABEL();

   
  };

  LabelContext* label();

  // Both arguments are VAR tokens, so only their position separates group from task; swapping them
  // in a script still parses.
  class  AddtaskContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *group = nullptr;;
    antlr4::Token *task = nullptr;;
    AddtaskContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *ADD_TASK();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);

   
  };

  AddtaskContext* addtask();

  class  HideallContext : public antlr4::ParserRuleContext {
  public:
    // A FLOAT token and not a number rule, so neither an INT nor a VAR_V is accepted here. It also
    // can't be passed to number(), which takes a rule; its text comes from the token overload of
    // text().
    antlr4::Token *duration = nullptr;;
    HideallContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *HIDE_ALL();
    antlr4::tree::TerminalNode *FLOAT();

   
  };

  HideallContext* hideall();

  class  ShowallContext : public antlr4::ParserRuleContext {
  public:
    // Limited to a FLOAT token in the same way as in HideallContext.
    antlr4::Token *duration = nullptr;;
    ShowallContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SHOW_ALL();
    antlr4::tree::TerminalNode *FLOAT();

   
  };

  ShowallContext* showall();

  class  HidedialogContext : public antlr4::ParserRuleContext {
  public:
    HidedialogContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *HIDE_DIALOG();

   
  };

  HidedialogContext* hidedialog();

  class  ShowdialogContext : public antlr4::ParserRuleContext {
  public:
    ShowdialogContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SHOW_DIALOG();

   
  };

  ShowdialogContext* showdialog();

  class  HideContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    HideContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *HIDE();
    antlr4::tree::TerminalNode *CHAR();

   
  };

  HideContext* hide();

  // The numbers should be read by label and not by index, because number(i) counts only those
  // present. With x, y and duration matched but no scale, number(2) is the duration and the scale
  // label is null. The same holds for VAR(i), which covers both impression and flip.
  class  ShowContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *impression = nullptr;;
    // A null label of this type turns into the default value when passed to the number() helper.
    NLangParser::NumberContext *x = nullptr;;
    NLangParser::NumberContext *y = nullptr;;
    NLangParser::NumberContext *scale = nullptr;;
    NLangParser::NumberContext *duration = nullptr;;
    antlr4::Token *flip = nullptr;;
    ShowContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SHOW_CHAR();
    antlr4::tree::TerminalNode *CHAR();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);
    std::vector<NumberContext *> number();
    NumberContext* number(size_t i);

   
  };

  ShowContext* show();

  // Takes no coordinates, scale or flip, so its single number can only be the duration.
  class  ShowlContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *impression = nullptr;;
    NLangParser::NumberContext *duration = nullptr;;
    ShowlContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SHOWL_CHAR();
    antlr4::tree::TerminalNode *CHAR();
    antlr4::tree::TerminalNode *VAR();
    NumberContext *number();

   
  };

  ShowlContext* showl();

  // Same shape as ShowlContext under another keyword. They are separate types, so a change to the
  // arguments of one has to be repeated in the other.
  class  ShowrContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *impression = nullptr;;
    NLangParser::NumberContext *duration = nullptr;;
    ShowrContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SHOWR_CHAR();
    antlr4::tree::TerminalNode *CHAR();
    antlr4::tree::TerminalNode *VAR();
    NumberContext *number();

   
  };

  ShowrContext* showr();

  // REMOVE_CHAR also occurs in RemoveobjContext, where it comes together with RUNTASK.
  class  RemoveContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    RemoveContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *REMOVE_CHAR();
    antlr4::tree::TerminalNode *CHAR();

   
  };

  RemoveContext* remove();

  class  SayContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    // The STRING token of the statement, not a line number; the source line is taken from the
    // start token in at().
    antlr4::Token *line = nullptr;;
    SayContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *SAY_CHAR();
    antlr4::tree::TerminalNode *CHAR();
    antlr4::tree::TerminalNode *STRING();

   
  };

  SayContext* say();

  // The one statement here, apart from assignments and plain line breaks, that has no keyword
  // token: the CHAR token itself identifies it.
  class  Char_commandContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    // VAR has a list accessor while PATH, INT, FLOAT and STRING have single ones. So both x and y
    // can be a VAR, but the other types occur at most once in a statement.
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    Char_commandContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *CHAR();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);
    antlr4::tree::TerminalNode *PATH();
    antlr4::tree::TerminalNode *INT();
    antlr4::tree::TerminalNode *FLOAT();
    antlr4::tree::TerminalNode *STRING();

   
  };

  Char_commandContext* char_command();

  // The counterpart of MoveobjContext for a CHAR. Its three values are number rules, so each may
  // be an INT, a FLOAT or a VAR_V.
  class  MoveContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    NLangParser::NumberContext *x = nullptr;;
    NLangParser::NumberContext *y = nullptr;;
    NLangParser::NumberContext *duration = nullptr;;
    MoveContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *MOVE();
    antlr4::tree::TerminalNode *CHAR();
    std::vector<NumberContext *> number();
    NumberContext* number(size_t i);

   
  };

  MoveContext* move();

  // impression and flip are both VAR tokens, so the labels are the way to know which one was given
  // when VAR() has a single entry.
  class  LookContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *impression = nullptr;;
    antlr4::Token *flip = nullptr;;
    NLangParser::NumberContext *duration = nullptr;;
    LookContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *LOOK();
    antlr4::tree::TerminalNode *CHAR();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);
    NumberContext *number();

   
  };

  LookContext* look();

  // All four arguments are number rules and nothing but their position tells them apart.
  class  CameraContext : public antlr4::ParserRuleContext {
  public:
    NLangParser::NumberContext *x = nullptr;;
    NLangParser::NumberContext *y = nullptr;;
    NLangParser::NumberContext *zoom = nullptr;;
    NLangParser::NumberContext *speed = nullptr;;
    CameraContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *CAMERA();
    std::vector<NumberContext *> number();
    NumberContext* number(size_t i);

   
  };

  CameraContext* camera();

  // Recognised by two keywords, RUNTASK and FIX_TOKEN. The arguments are plain PARAM tokens, so
  // numeric ones are not checked by the grammar.
  class  FixContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *obj = nullptr;;
    antlr4::Token *image = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *scale = nullptr;;
    FixContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *RUNTASK();
    antlr4::tree::TerminalNode *FIX_TOKEN();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  FixContext* fix();

  // Begins like FixContext with RUNTASK, and REMOVE_CHAR in place of FIX_TOKEN makes the
  // difference.
  class  RemoveobjContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *obj = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *scale = nullptr;;
    RemoveobjContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *RUNTASK();
    antlr4::tree::TerminalNode *REMOVE_CHAR();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  RemoveobjContext* removeobj();

  // The largest of eight rules that differ only in how many PARAM tokens go with EXECUTE. Three
  // PARAMs give func3 with x, y and z set; eight give this one with every label set. The parser
  // has to look across the arguments to count them before it can choose.
  class  Func8Context : public antlr4::ParserRuleContext {
  public:
    // Label that ANTLR makes by itself when the grammar refers to the EXECUTE token without naming
    // it. It is the same token that EXECUTE() wraps.
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    antlr4::Token *t = nullptr;;
    antlr4::Token *k = nullptr;;
    antlr4::Token *f = nullptr;;
    antlr4::Token *l = nullptr;;
    antlr4::Token *o = nullptr;;
    Func8Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func8Context* func8();

  // Same label order as Func8Context without the last one. The funcN contexts have no common base
  // class beyond ParserRuleContext, so code for one doesn't accept another.
  class  Func7Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    antlr4::Token *t = nullptr;;
    antlr4::Token *k = nullptr;;
    antlr4::Token *f = nullptr;;
    antlr4::Token *l = nullptr;;
    Func7Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func7Context* func7();

  class  Func6Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    antlr4::Token *t = nullptr;;
    antlr4::Token *k = nullptr;;
    antlr4::Token *f = nullptr;;
    Func6Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func6Context* func6();

  // A fixed count: five PARAM tokens fill x, y, z, t and k, and a sixth makes the statement a
  // func6.
  class  Func5Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    antlr4::Token *t = nullptr;;
    antlr4::Token *k = nullptr;;
    Func5Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func5Context* func5();

  class  Func4Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    antlr4::Token *t = nullptr;;
    Func4Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func4Context* func4();

  // Three PARAM tokens, in label order x, y, z.
  class  Func3Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    antlr4::Token *z = nullptr;;
    Func3Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func3Context* func3();

  class  Func2Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    antlr4::Token *y = nullptr;;
    Func2Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  Func2Context* func2();

  // With a single argument PARAM() returns one node and not a list, unlike in the larger funcN
  // contexts.
  class  Func1Context : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    antlr4::Token *x = nullptr;;
    Func1Context(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    antlr4::tree::TerminalNode *PARAM();

   
  };

  Func1Context* func1();

  class  ExecuteContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *executeToken = nullptr;;
    // One argument of six possible token types, none of them PARAM. That is what separates this
    // rule from func1, which also has one argument. The token's type has to be looked at if a
    // STRING and a VAR are to be treated differently.
    antlr4::Token *x = nullptr;;
    ExecuteContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *EXECUTE();
    antlr4::tree::TerminalNode *PATH();
    antlr4::tree::TerminalNode *VAR_V();
    antlr4::tree::TerminalNode *VAR();
    antlr4::tree::TerminalNode *INT();
    antlr4::tree::TerminalNode *FLOAT();
    antlr4::tree::TerminalNode *STRING();

   
  };

  ExecuteContext* execute();

  // Mixes three token types: the variable is a VAR, the header a STRING, and p1 and p2 are PARAM
  // tokens.
  class  UserselectContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *var = nullptr;;
    antlr4::Token *header = nullptr;;
    antlr4::Token *p1 = nullptr;;
    antlr4::Token *p2 = nullptr;;
    UserselectContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *USER_SELECT();
    antlr4::tree::TerminalNode *VAR();
    antlr4::tree::TerminalNode *STRING();
    std::vector<antlr4::tree::TerminalNode *> PARAM();
    antlr4::tree::TerminalNode* PARAM(size_t i);

   
  };

  UserselectContext* userselect();

  // header and button are both STRING tokens, so the label and not the type says which is which.
  class  UservarContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *pname = nullptr;;
    antlr4::Token *header = nullptr;;
    antlr4::Token *button = nullptr;;
    UservarContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *USER_VAR();
    antlr4::tree::TerminalNode *VAR();
    std::vector<antlr4::tree::TerminalNode *> STRING();
    antlr4::tree::TerminalNode* STRING(size_t i);

   
  };

  UservarContext* uservar();

  class  ConfirmContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *button = nullptr;;
    ConfirmContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *CONFIRM();
    antlr4::tree::TerminalNode *STRING();

   
  };

  ConfirmContext* confirm();

  class  AssignContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *var_vToken = nullptr;;
    // The assigned value, which may itself be a VAR_V. That is why VAR_V() is a list: it has two
    // entries when one variable is assigned to another, and one when the value is, say, an INT.
    antlr4::Token *v = nullptr;;
    AssignContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    std::vector<antlr4::tree::TerminalNode *> VAR_V();
    antlr4::tree::TerminalNode* VAR_V(size_t i);
    antlr4::tree::TerminalNode *EQ();
    antlr4::tree::TerminalNode *PATH();
    antlr4::tree::TerminalNode *VAR();
    antlr4::tree::TerminalNode *INT();
    antlr4::tree::TerminalNode *FLOAT();
    antlr4::tree::TerminalNode *STRING();

   
  };

  AssignContext* assign();

  // Has labels for up to five arguments, a to e; an unused one stays null and text() makes it an
  // empty string. The typed lists lose the order between types: for the arguments INT, STRING,
  // INT, the INT() list has two entries and does not show that a STRING stood between them. The
  // labels keep that order.
  class  Call_functionContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *a = nullptr;;
    antlr4::Token *b = nullptr;;
    antlr4::Token *c = nullptr;;
    antlr4::Token *d = nullptr;;
    antlr4::Token *e = nullptr;;
    Call_functionContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *CALL_F();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);
    std::vector<antlr4::tree::TerminalNode *> PATH();
    antlr4::tree::TerminalNode* PATH(size_t i);
    std::vector<antlr4::tree::TerminalNode *> VAR_V();
    antlr4::tree::TerminalNode* VAR_V(size_t i);
    std::vector<antlr4::tree::TerminalNode *> INT();
    antlr4::tree::TerminalNode* INT(size_t i);
    std::vector<antlr4::tree::TerminalNode *> FLOAT();
    antlr4::tree::TerminalNode* FLOAT(size_t i);
    std::vector<antlr4::tree::TerminalNode *> STRING();
    antlr4::tree::TerminalNode* STRING(size_t i);

   
  };

  Call_functionContext* call_function();

  // Accepts only VAR tokens, for the name as well as for a to e, where a call may pass values of
  // other types. VAR() therefore includes the name: a declaration with two parameters has three
  // entries. The limit of five matches Call_functionContext, so raising it means changing both
  // rules in the grammar.
  class  Declare_functionContext : public antlr4::ParserRuleContext {
  public:
    antlr4::Token *name = nullptr;;
    antlr4::Token *a = nullptr;;
    antlr4::Token *b = nullptr;;
    antlr4::Token *c = nullptr;;
    antlr4::Token *d = nullptr;;
    antlr4::Token *e = nullptr;;
    Declare_functionContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *DECLARE_F();
    std::vector<antlr4::tree::TerminalNode *> VAR();
    antlr4::tree::TerminalNode* VAR(size_t i);

   
  };

  Declare_functionContext* declare_function();

  // Matches one token, so in a correct parse exactly one of the three accessors is not null.
  class  NumberContext : public antlr4::ParserRuleContext {
  public:
    NumberContext(antlr4::ParserRuleContext *parent, size_t invokingState);
    virtual size_t getRuleIndex() const override;
    antlr4::tree::TerminalNode *VAR_V();
    antlr4::tree::TerminalNode *INT();
    antlr4::tree::TerminalNode *FLOAT();

   
  };

  // Shares its name with the static helper that converts a context to a float; without arguments
  // it consumes input.
  NumberContext* number();


private:
  // One DFA for each decision in the grammar, filled while parsing. Being static, it lets later
  // parsers reuse what earlier ones worked out, so the first parse is usually the slowest.
  static std::vector<antlr4::dfa::DFA> _decisionToDFA;
  // Prediction contexts shared between the DFAs of all instances, so equal ones are stored once.
  static antlr4::atn::PredictionContextCache _sharedContextCache;
  static std::vector<std::string> _ruleNames;
  // Kept only for getTokenNames(); names are otherwise looked up in the vocabulary.
  static std::vector<std::string> _tokenNames;

  // Both lists are indexed by token type and feed _vocabulary. A token has a literal name only if
  // the grammar defines it as fixed text.
  static std::vector<std::string> _literalNames;
  static std::vector<std::string> _symbolicNames;
  static antlr4::dfa::Vocabulary _vocabulary;
  // Built from _serializedATN, so the serialized data must be filled in first.
  static antlr4::atn::ATN _atn;
  static std::vector<uint16_t> _serializedATN;


  // Does the one-time setup of the static tables in its constructor, so no caller has to start it.
  struct Initializer {
    Initializer();
  };
  // Its construction runs the setup before the first normal use. The tables it fills have to be
  // constructed earlier, and that follows the order of the definitions in the source file, not of
  // these declarations. A parser created by a static object in another source file could come
  // before it.
  static Initializer _init;
};

}  // namespace Novel::NLang
