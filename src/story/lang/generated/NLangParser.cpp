
// Generated from NLang.g4 by ANTLR 4.7.2


#include "story/lang/compiler.h"



#include "NLangParser.h"


using namespace antlrcpp;
using namespace Novel::NLang;
using namespace antlr4;

// The parser has a simulator of its own, but hands it the static network, decision tables and
// cache. What one parser has learned about a decision is therefore there for the next one, and
// parsing a second script tends to be faster.
NLangParser::NLangParser(TokenStream *input) : Parser(input) {
  _interpreter = new atn::ParserATNSimulator(this, _atn, _decisionToDFA, _sharedContextCache);
}

// The simulator was made with new in the constructor and is owned by this parser. The tables it
// refers to are static and stay.
NLangParser::~NLangParser() {
  delete _interpreter;
}

std::string NLangParser::getGrammarFileName() const {
  return "NLang.g4";
}

// Indexed by what getRuleIndex() of a context returns: ProgContext, for instance, has RuleProg and
// finds "prog" there.
const std::vector<std::string>& NLangParser::getRuleNames() const {
  return _ruleNames;
}

// Turns token types into readable names, as used in messages about syntax errors.
dfa::Vocabulary& NLangParser::getVocabulary() const {
  return _vocabulary;
}


//----------------- ProgContext ------------------------------------------------------------------

NLangParser::ProgContext::ProgContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Gives the token node at the end of the script, or null when parsing broke off before it was
// matched.
tree::TerminalNode* NLangParser::ProgContext::EOF() {
  return getToken(NLangParser::EOF, 0);
}

// Collects the commands from the children into a new vector, in the order of the script. The nodes
// still belong to the parser, so they mustn't be deleted or used after it is gone.
std::vector<NLangParser::CmdContext *> NLangParser::ProgContext::cmd() {
  return getRuleContexts<NLangParser::CmdContext>();
}

// The command at position i, counted from 0, or null beyond the last one.
NLangParser::CmdContext* NLangParser::ProgContext::cmd(size_t i) {
  return getRuleContext<NLangParser::CmdContext>(i);
}


// Ties the node to its rule; the parser's name table and the network's list of rules are indexed
// by this number.
size_t NLangParser::ProgContext::getRuleIndex() const {
  return NLangParser::RuleProg;
}


// The entry point: one or more commands, then the end of the input. The commands are handed to the
// builder while they are being parsed, so when this returns the program is already built, and the
// returned tree is needed merely by those who want to look at it. An error in one command doesn't
// undo those before it.
NLangParser::ProgContext* NLangParser::prog() {
  // The tracker owns the context, here and in the rules below, and frees it with the parser or
  // when the parser is reset. The state passed along remembers where the rule was called from,
  // which error recovery needs to know what may follow.
  ProgContext *_localctx = _tracker.createInstance<ProgContext>(_ctx, getState());
  enterRule(_localctx, 0, NLangParser::RuleProg);
  size_t _la = 0;

  // Goes back to the calling rule's context however this method ends, even by an exception that
  // the catch below doesn't take. Without it the parser would go on inside the wrong rule.
  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    // The state number tells the error strategy where in the grammar the parser stands. It must be
    // set before each match, sync or prediction, or messages and recovery would refer to an
    // earlier place.
    setState(85); 
    // Lets the error strategy look at the next token before a decision. It may drop a stray one or
    // report it, which is why the lookahead is read after this call and not before.
    _errHandler->sync(this);
    _la = _input->LA(1);
    // Goes round at least once, so a script without any command is an error. The condition below
    // lists the tokens a command may begin with; say, look and fix aren't among them, since they
    // stand second, after a character's name or after runtask.
    do {
      setState(84);
      cmd();
      setState(87); 
      _errHandler->sync(this);
      // Read again for the condition below. A type must be under 64 before it may be used as a
      // shift; the end of the input has a very large type, so it fails that first test and ends
      // the loop. CHAR, 31, passes it and is then looked for as bit 31.
      _la = _input->LA(1);
    } while ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::CALL_F)
      | (1ULL << NLangParser::DECLARE_F)
      | (1ULL << NLangParser::EXECUTE)
      | (1ULL << NLangParser::CAMERA)
      | (1ULL << NLangParser::USER_SELECT)
      | (1ULL << NLangParser::USER_VAR)
      | (1ULL << NLangParser::CONFIRM)
      | (1ULL << NLangParser::PLACE)
      | (1ULL << NLangParser::MOVE)
      | (1ULL << NLangParser::MESSAGE)
      | (1ULL << NLangParser::FAKE)
      | (1ULL << NLangParser::GOTO_LABEL)
      | (1ULL << NLangParser::ADD_TASK)
      | (1ULL << NLangParser::HIDE_ALL)
      | (1ULL << NLangParser::SHOW_ALL)
      | (1ULL << NLangParser::HIDE_DIALOG)
      | (1ULL << NLangParser::SHOW_DIALOG)
      | (1ULL << NLangParser::HIDE)
      | (1ULL << NLangParser::RUNTASK)
      | (1ULL << NLangParser::LABEL)
      | (1ULL << NLangParser::SHOW_CHAR)
      | (1ULL << NLangParser::SHOWL_CHAR)
      | (1ULL << NLangParser::SHOWR_CHAR)
      | (1ULL << NLangParser::REMOVE_CHAR)
      | (1ULL << NLangParser::CHAR)
      | (1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::NEWLINE))) != 0));
    setState(89);
    // A last command may have matched the end of the input as its terminator already. That does no
    // harm, because matching it doesn't move the stream past it.
    match(NLangParser::EOF);
   
  }
  catch (RecognitionException &e) {
    // All rules fail in this manner: report, remember, recover. The exception never leaves the
    // method, so the caller goes on as if the rule had been read.
    _errHandler->reportError(this, e);
    // Kept in the node, so that whoever walks the tree can tell a broken rule from a complete one.
    _localctx->exception = std::current_exception();
    // Skips tokens until one that can follow in a rule still open. Thus a bad command costs little
    // more than itself, and the loop above can go on with the next.
    _errHandler->recover(this, _localctx->exception);
  }

  // Given back after an error, too. Its fields are then set just up to the token that failed.
  return _localctx;
}

//----------------- CmdContext ------------------------------------------------------------------

NLangParser::CmdContext::CmdContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// At most one of these rule accessors gives a node, for cmd() reads a single rule and then a
// terminator. The others return null, so testing them one after another tells which kind of
// command it is.
NLangParser::HideContext* NLangParser::CmdContext::hide() {
  return getRuleContext<NLangParser::HideContext>(0);
}

NLangParser::HideallContext* NLangParser::CmdContext::hideall() {
  return getRuleContext<NLangParser::HideallContext>(0);
}

NLangParser::ShowallContext* NLangParser::CmdContext::showall() {
  return getRuleContext<NLangParser::ShowallContext>(0);
}

NLangParser::HidedialogContext* NLangParser::CmdContext::hidedialog() {
  return getRuleContext<NLangParser::HidedialogContext>(0);
}

NLangParser::ShowdialogContext* NLangParser::CmdContext::showdialog() {
  return getRuleContext<NLangParser::ShowdialogContext>(0);
}

NLangParser::ShowContext* NLangParser::CmdContext::show() {
  return getRuleContext<NLangParser::ShowContext>(0);
}

NLangParser::RemoveContext* NLangParser::CmdContext::remove() {
  return getRuleContext<NLangParser::RemoveContext>(0);
}

// The speaker's name comes first here, so say shares its beginning with look and char_command: the
// token after CHAR tells them apart.
NLangParser::SayContext* NLangParser::CmdContext::say() {
  return getRuleContext<NLangParser::SayContext>(0);
}

// Moves a character. It begins with the same word as moveobj; a CHAR after it leads here and a
// PARAM leads there.
NLangParser::MoveContext* NLangParser::CmdContext::move() {
  return getRuleContext<NLangParser::MoveContext>(0);
}

NLangParser::LookContext* NLangParser::CmdContext::look() {
  return getRuleContext<NLangParser::LookContext>(0);
}

NLangParser::ConfirmContext* NLangParser::CmdContext::confirm() {
  return getRuleContext<NLangParser::ConfirmContext>(0);
}

// The form with one free value or none. Calls with PARAM tokens are found under func1 to func8.
NLangParser::ExecuteContext* NLangParser::CmdContext::execute() {
  return getRuleContext<NLangParser::ExecuteContext>(0);
}

NLangParser::CameraContext* NLangParser::CmdContext::camera() {
  return getRuleContext<NLangParser::CameraContext>(0);
}

NLangParser::UservarContext* NLangParser::CmdContext::uservar() {
  return getRuleContext<NLangParser::UservarContext>(0);
}

NLangParser::AddtaskContext* NLangParser::CmdContext::addtask() {
  return getRuleContext<NLangParser::AddtaskContext>(0);
}

NLangParser::UserselectContext* NLangParser::CmdContext::userselect() {
  return getRuleContext<NLangParser::UserselectContext>(0);
}

NLangParser::Goto_labelContext* NLangParser::CmdContext::goto_label() {
  return getRuleContext<NLangParser::Goto_labelContext>(0);
}

NLangParser::FakeContext* NLangParser::CmdContext::fake() {
  return getRuleContext<NLangParser::FakeContext>(0);
}

NLangParser::LabelContext* NLangParser::CmdContext::label() {
  return getRuleContext<NLangParser::LabelContext>(0);
}

NLangParser::MessageContext* NLangParser::CmdContext::message() {
  return getRuleContext<NLangParser::MessageContext>(0);
}

// Begins with the token RUNTASK, like removeobj. What follows it, FIX_TOKEN or REMOVE_CHAR,
// decides between the two.
NLangParser::FixContext* NLangParser::CmdContext::fix() {
  return getRuleContext<NLangParser::FixContext>(0);
}

NLangParser::PlaceContext* NLangParser::CmdContext::place() {
  return getRuleContext<NLangParser::PlaceContext>(0);
}

// Moves a thing, not a character, and takes PARAM tokens where move takes numbers.
NLangParser::MoveobjContext* NLangParser::CmdContext::moveobj() {
  return getRuleContext<NLangParser::MoveobjContext>(0);
}

// Not to be confused with remove, which begins with REMOVE_CHAR and takes a character.
NLangParser::RemoveobjContext* NLangParser::CmdContext::removeobj() {
  return getRuleContext<NLangParser::RemoveobjContext>(0);
}

NLangParser::ShowlContext* NLangParser::CmdContext::showl() {
  return getRuleContext<NLangParser::ShowlContext>(0);
}

NLangParser::ShowrContext* NLangParser::CmdContext::showr() {
  return getRuleContext<NLangParser::ShowrContext>(0);
}

// The loosest of the forms that begin with a character's name: any VAR may follow it, where say
// and look ask for their own words.
NLangParser::Char_commandContext* NLangParser::CmdContext::char_command() {
  return getRuleContext<NLangParser::Char_commandContext>(0);
}

// An empty line counts as a command of its own, which is why newlines may stand where a command
// could begin.
NLangParser::NlContext* NLangParser::CmdContext::nl() {
  return getRuleContext<NLangParser::NlContext>(0);
}

// func1 to func8 differ in nothing but the number of their PARAM tokens, and the name tells that
// number.
NLangParser::Func1Context* NLangParser::CmdContext::func1() {
  return getRuleContext<NLangParser::Func1Context>(0);
}

NLangParser::Func2Context* NLangParser::CmdContext::func2() {
  return getRuleContext<NLangParser::Func2Context>(0);
}

NLangParser::Func3Context* NLangParser::CmdContext::func3() {
  return getRuleContext<NLangParser::Func3Context>(0);
}

NLangParser::Func4Context* NLangParser::CmdContext::func4() {
  return getRuleContext<NLangParser::Func4Context>(0);
}

NLangParser::Func5Context* NLangParser::CmdContext::func5() {
  return getRuleContext<NLangParser::Func5Context>(0);
}

NLangParser::Func6Context* NLangParser::CmdContext::func6() {
  return getRuleContext<NLangParser::Func6Context>(0);
}

NLangParser::Func7Context* NLangParser::CmdContext::func7() {
  return getRuleContext<NLangParser::Func7Context>(0);
}

NLangParser::Func8Context* NLangParser::CmdContext::func8() {
  return getRuleContext<NLangParser::Func8Context>(0);
}

// The one command that begins with a variable, VAR_V.
NLangParser::AssignContext* NLangParser::CmdContext::assign() {
  return getRuleContext<NLangParser::AssignContext>(0);
}

NLangParser::Declare_functionContext* NLangParser::CmdContext::declare_function() {
  return getRuleContext<NLangParser::Declare_functionContext>(0);
}

NLangParser::Call_functionContext* NLangParser::CmdContext::call_function() {
  return getRuleContext<NLangParser::Call_functionContext>(0);
}

// Set when the command was ended by the end of the script and not by a newline or a semicolon.
tree::TerminalNode* NLangParser::CmdContext::EOF() {
  return getToken(NLangParser::EOF, 0);
}

// The newlines that ended the command, which may be several. The newline of an empty line isn't
// among them, for it belongs to the NlContext child.
std::vector<tree::TerminalNode *> NLangParser::CmdContext::NEWLINE() {
  return getTokens(NLangParser::NEWLINE);
}

tree::TerminalNode* NLangParser::CmdContext::NEWLINE(size_t i) {
  return getToken(NLangParser::NEWLINE, i);
}


size_t NLangParser::CmdContext::getRuleIndex() const {
  return NLangParser::RuleCmd;
}


// One command and what ends it. The first part picks one of 39 rules, and that rule calls the
// builder by itself; the second part takes newlines, the end of the script or a semicolon. As the
// builder is called before the terminator is seen, a command followed by rubbish has been added
// all the same.
NLangParser::CmdContext* NLangParser::cmd() {
  CmdContext *_localctx = _tracker.createInstance<CmdContext>(_ctx, getState());
  enterRule(_localctx, 2, NLangParser::RuleCmd);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    size_t alt;
    enterOuterAlt(_localctx, 1);
    setState(130);
    _errHandler->sync(this);
    // Looks ahead as far as it must to tell the alternatives apart; one token isn't enough, since
    // eight func rules and execute share the same first one. If several fit, the lowest number
    // wins. If none does it throws, and the catch below takes over.
    switch (getInterpreter<atn::ParserATNSimulator>()->adaptivePredict(_input, 1, _ctx)) {
    case 1: {
      setState(91);
      hide();
      break;
    }

    case 2: {
      setState(92);
      hideall();
      break;
    }

    case 3: {
      setState(93);
      showall();
      break;
    }

    case 4: {
      setState(94);
      hidedialog();
      break;
    }

    case 5: {
      setState(95);
      showdialog();
      break;
    }

    case 6: {
      setState(96);
      show();
      break;
    }

    case 7: {
      setState(97);
      remove();
      break;
    }

    // CHAR, then SAY_CHAR. The second token settles it.
    case 8: {
      setState(98);
      say();
      break;
    }

    // MOVE, then CHAR. With PARAM after MOVE it is alternative 23.
    case 9: {
      setState(99);
      move();
      break;
    }

    // CHAR, then LOOK, against alternative 8 with SAY_CHAR and 27 with a VAR in the second place.
    case 10: {
      setState(100);
      look();
      break;
    }

    case 11: {
      setState(101);
      confirm();
      break;
    }

    // EXECUTE with no PARAM after it: either the terminator comes next or a single other value.
    case 12: {
      setState(102);
      execute();
      break;
    }

    // The camera word has a token of its own, so it isn't read as EXECUTE and needs no PARAM.
    case 13: {
      setState(103);
      camera();
      break;
    }

    case 14: {
      setState(104);
      uservar();
      break;
    }

    case 15: {
      setState(105);
      addtask();
      break;
    }

    case 16: {
      setState(106);
      userselect();
      break;
    }

    case 17: {
      setState(107);
      goto_label();
      break;
    }

    case 18: {
      setState(108);
      fake();
      break;
    }

    case 19: {
      setState(109);
      label();
      break;
    }

    case 20: {
      setState(110);
      message();
      break;
    }

    // RUNTASK, then FIX_TOKEN. With REMOVE_CHAR in the second place it is alternative 24.
    case 21: {
      setState(111);
      fix();
      break;
    }

    case 22: {
      setState(112);
      place();
      break;
    }

    // MOVE, then PARAM, the counterpart of alternative 9.
    case 23: {
      setState(113);
      moveobj();
      break;
    }

    case 24: {
      setState(114);
      removeobj();
      break;
    }

    case 25: {
      setState(115);
      showl();
      break;
    }

    case 26: {
      setState(116);
      showr();
      break;
    }

    // CHAR, then VAR. The value after it may be missing, so this can be as short as two tokens.
    case 27: {
      setState(117);
      char_command();
      break;
    }

    // Reads the newline of an empty line. Like the other alternatives it is followed by the
    // terminator below.
    case 28: {
      setState(118);
      nl();
      break;
    }

    // From here to alternative 36 the number of PARAM tokens after EXECUTE decides, from one to
    // eight. The prediction has to read all of them up to the terminator before it can choose:
    // three lead to alternative 31.
    case 29: {
      setState(119);
      func1();
      break;
    }

    case 30: {
      setState(120);
      func2();
      break;
    }

    case 31: {
      setState(121);
      func3();
      break;
    }

    case 32: {
      setState(122);
      func4();
      break;
    }

    case 33: {
      setState(123);
      func5();
      break;
    }

    case 34: {
      setState(124);
      func6();
      break;
    }

    case 35: {
      setState(125);
      func7();
      break;
    }

    case 36: {
      setState(126);
      func8();
      break;
    }

    // VAR_V can't begin any other command, so one token is enough here.
    case 37: {
      setState(127);
      assign();
      break;
    }

    case 38: {
      setState(128);
      declare_function();
      break;
    }

    case 39: {
      setState(129);
      call_function();
      break;
    }

    }
    // The command proper has been read and handed on; from here on it is about its end.
    setState(139);
    _errHandler->sync(this);
    // One token is enough to tell the three terminators apart, so no prediction is needed.
    switch (_input->LA(1)) {
      case NLangParser::NEWLINE: {
        setState(133); 
        _errHandler->sync(this);
        // The switch has already seen a newline, so the first round can go ahead without asking
        // the predictor.
        alt = 1;
        do {
          switch (alt) {
            case 1: {
                  setState(132);
                  match(NLangParser::NEWLINE);
                  break;
                }

          default:
            // Reached when the prediction gave neither "one more" nor "stop", which means that the
            // following tokens fit nowhere.
            throw NoViableAltException(this);
          }
          setState(135); 
          _errHandler->sync(this);
          // Alternative 1 takes one more newline and 2 stops. A further newline could also begin
          // an empty command; the lower number wins in such a case, so a run of newlines goes to
          // the command before it and doesn't become empty commands.
          alt = getInterpreter<atn::ParserATNSimulator>()->adaptivePredict(_input, 2, _ctx);
        } while (alt != 2 && alt != atn::ATN::INVALID_ALT_NUMBER);
        break;
      }

      // Allows a last line without a newline at its end.
      case NLangParser::EOF: {
        setState(137);
        match(NLangParser::EOF);
        break;
      }

      // The semicolon, by which several commands can stand on one line. Unlike newlines just one
      // is taken, so a second one in a row isn't part of this terminator.
      case NLangParser::T__0: {
        setState(138);
        match(NLangParser::T__0);
        break;
      }

    default:
      // Anything else after a complete command is an error, for instance one argument too many.
      // The catch below skips to a place where parsing can go on.
      throw NoViableAltException(this);
    }
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- NlContext ------------------------------------------------------------------

NLangParser::NlContext::NlContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The single newline of which the rule consists.
tree::TerminalNode* NLangParser::NlContext::NEWLINE() {
  return getToken(NLangParser::NEWLINE, 0);
}


size_t NLangParser::NlContext::getRuleIndex() const {
  return NLangParser::RuleNl;
}


// Accepts an empty line. There is no builder call in it, so it leaves no trace in the program,
// only a node in the tree.
NLangParser::NlContext* NLangParser::nl() {
  NlContext *_localctx = _tracker.createInstance<NlContext>(_ctx, getState());
  enterRule(_localctx, 4, NLangParser::RuleNl);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(141);
    match(NLangParser::NEWLINE);
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- PlaceContext ------------------------------------------------------------------

NLangParser::PlaceContext::PlaceContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The word that begins the command, or null if the rule failed before it.
tree::TerminalNode* NLangParser::PlaceContext::PLACE() {
  return getToken(NLangParser::PLACE, 0);
}

// In the order of the script: the object, its x, its y and its layer. After a failed parse there
// may be fewer than four.
std::vector<tree::TerminalNode *> NLangParser::PlaceContext::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 is the object, 1 and 2 are its coordinates and 3 is its layer; the named fields of the context
// hold the same tokens.
tree::TerminalNode* NLangParser::PlaceContext::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::PlaceContext::getRuleIndex() const {
  return NLangParser::RulePlace;
}


// Puts an object somewhere: the word "place" and exactly four PARAM tokens. They aren't looked
// into here, so a number that is none doesn't count as a syntax error.
NLangParser::PlaceContext* NLangParser::place() {
  PlaceContext *_localctx = _tracker.createInstance<PlaceContext>(_ctx, getState());
  enterRule(_localctx, 6, NLangParser::RulePlace);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(143);
    match(NLangParser::PLACE);
    setState(144);
    // Matched tokens are stored in the context one by one, so after an error the fields before it
    // are set and those after it aren't. match() may also repair a single missing or surplus token
    // without throwing; the rule then goes on and the builder is still called.
    dynamic_cast<PlaceContext *>(_localctx)->obj = match(NLangParser::PARAM);
    setState(145);
    dynamic_cast<PlaceContext *>(_localctx)->x = match(NLangParser::PARAM);
    setState(146);
    dynamic_cast<PlaceContext *>(_localctx)->y = match(NLangParser::PARAM);
    setState(147);
    dynamic_cast<PlaceContext *>(_localctx)->layer = match(NLangParser::PARAM);
     // Reached when all four were matched or repaired. They are passed as texts in one list,
     // coordinates and layer included, so turning them into numbers is left to the builder.
     at(_localctx).AddPlaceObjectCommand({text(dynamic_cast<PlaceContext *>(_localctx)->obj), text(dynamic_cast<PlaceContext *>(_localctx)->x), text(dynamic_cast<PlaceContext *>(_localctx)->y), text(dynamic_cast<PlaceContext *>(_localctx)->layer)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- MoveobjContext ------------------------------------------------------------------

NLangParser::MoveobjContext::MoveobjContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The same token type begins MoveContext, so its presence alone doesn't tell what is being moved.
tree::TerminalNode* NLangParser::MoveobjContext::MOVE() {
  return getToken(NLangParser::MOVE, 0);
}

std::vector<tree::TerminalNode *> NLangParser::MoveobjContext::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 is the object, 1 the state and 2 the duration.
tree::TerminalNode* NLangParser::MoveobjContext::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::MoveobjContext::getRuleIndex() const {
  return NLangParser::RuleMoveobj;
}


// Takes a thing, a state and a duration, all as PARAM tokens. The prediction in cmd() has seen a
// PARAM after the word, so the match below for the first of them normally holds.
NLangParser::MoveobjContext* NLangParser::moveobj() {
  MoveobjContext *_localctx = _tracker.createInstance<MoveobjContext>(_ctx, getState());
  enterRule(_localctx, 8, NLangParser::RuleMoveobj);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(150);
    match(NLangParser::MOVE);
    setState(151);
    dynamic_cast<MoveobjContext *>(_localctx)->obj = match(NLangParser::PARAM);
    setState(152);
    // The second parameter is kept as a state and not as a coordinate; this is where the rule
    // differs most from move, which has x and y.
    dynamic_cast<MoveobjContext *>(_localctx)->state = match(NLangParser::PARAM);
    setState(153);
    dynamic_cast<MoveobjContext *>(_localctx)->duration = match(NLangParser::PARAM);
     // Three texts in the order of the script. The list carries no names, so the builder relies on
     // this order.
     at(_localctx).AddMoveObjectCommand({text(dynamic_cast<MoveobjContext *>(_localctx)->obj), text(dynamic_cast<MoveobjContext *>(_localctx)->state), text(dynamic_cast<MoveobjContext *>(_localctx)->duration)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- MessageContext ------------------------------------------------------------------

NLangParser::MessageContext::MessageContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::MessageContext::MESSAGE() {
  return getToken(NLangParser::MESSAGE, 0);
}

// Header, text and button, in this order. All three are needed, so a complete rule has three.
std::vector<tree::TerminalNode *> NLangParser::MessageContext::STRING() {
  return getTokens(NLangParser::STRING);
}

// 0 is the header, 1 the message and 2 the button's label.
tree::TerminalNode* NLangParser::MessageContext::STRING(size_t i) {
  return getToken(NLangParser::STRING, i);
}

// The number of coins, or null when the script gave none.
NLangParser::NumberContext* NLangParser::MessageContext::number() {
  return getRuleContext<NLangParser::NumberContext>(0);
}


size_t NLangParser::MessageContext::getRuleIndex() const {
  return NLangParser::RuleMessage;
}


// Shows a message: three strings and, if wanted, a number of coins at the end. Writing message "A"
// "B" "C" is complete; a number or variable after it sets coins.
NLangParser::MessageContext* NLangParser::message() {
  MessageContext *_localctx = _tracker.createInstance<MessageContext>(_ctx, getState());
  enterRule(_localctx, 10, NLangParser::RuleMessage);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(156);
    match(NLangParser::MESSAGE);
    setState(157);
    dynamic_cast<MessageContext *>(_localctx)->header = match(NLangParser::STRING);
    setState(158);
    dynamic_cast<MessageContext *>(_localctx)->msg = match(NLangParser::STRING);
    setState(159);
    dynamic_cast<MessageContext *>(_localctx)->button = match(NLangParser::STRING);
    // From here on the rule may already be complete, so the next token decides whether there is a
    // number to read.
    setState(161);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // True for a variable, an INT or a FLOAT, the three tokens that the rule number accepts.
    // Anything else is left for cmd(), which expects a terminator there.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT))) != 0)) {
      setState(160);
      // The result is a context and not a token, since number is a rule of its own. It belongs to
      // this node as a child, and coins merely points to it.
      dynamic_cast<MessageContext *>(_localctx)->coins = number();
    }
     // The three strings go through strip(), while the coins are passed as text. Without a number,
     // coins is unset and is handed over like that.
     at(_localctx).AddMessageCommand(strip(dynamic_cast<MessageContext *>(_localctx)->header), strip(dynamic_cast<MessageContext *>(_localctx)->msg), strip(dynamic_cast<MessageContext *>(_localctx)->button), text(_localctx->coins)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- FakeContext ------------------------------------------------------------------

NLangParser::FakeContext::FakeContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The one token of the rule; there are no arguments to ask for.
tree::TerminalNode* NLangParser::FakeContext::FAKE() {
  return getToken(NLangParser::FAKE, 0);
}


size_t NLangParser::FakeContext::getRuleIndex() const {
  return NLangParser::RuleFake;
}


// Accepts the word "@@@fake" and stops there. Having no builder call, it adds nothing to the
// program while parsing.
NLangParser::FakeContext* NLangParser::fake() {
  FakeContext *_localctx = _tracker.createInstance<FakeContext>(_ctx, getState());
  enterRule(_localctx, 12, NLangParser::RuleFake);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(165);
    match(NLangParser::FAKE);
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Goto_labelContext ------------------------------------------------------------------

NLangParser::Goto_labelContext::Goto_labelContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Goto_labelContext::GOTO_LABEL() {
  return getToken(NLangParser::GOTO_LABEL, 0);
}

// Set when the target is a plain name. Either this or VAR_V() gives a node, never both.
tree::TerminalNode* NLangParser::Goto_labelContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

// Set when the target is a variable.
tree::TerminalNode* NLangParser::Goto_labelContext::VAR_V() {
  return getToken(NLangParser::VAR_V, 0);
}


size_t NLangParser::Goto_labelContext::getRuleIndex() const {
  return NLangParser::RuleGoto_label;
}


// A jump to a label that is written as a name or as a variable. No check is made here that such a
// label exists; that can't be known while the script is still being read, since a jump may lead
// forward.
NLangParser::Goto_labelContext* NLangParser::goto_label() {
  Goto_labelContext *_localctx = _tracker.createInstance<Goto_labelContext>(_ctx, getState());
  enterRule(_localctx, 14, NLangParser::RuleGoto_label);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(167);
    match(NLangParser::GOTO_LABEL);
    setState(168);
    // The token is remembered before it is known to fit, because consuming it below moves the
    // stream on.
    dynamic_cast<Goto_labelContext *>(_localctx)->l = _input->LT(1);
    _la = _input->LA(1);
    // With one of two types allowed, match() can't be used, as it takes a single type. The three
    // steps of match() are therefore written out: test, repair or report, consume.
    if (!(_la == NLangParser::VAR_V

    || _la == NLangParser::VAR)) {
      // Either a surplus token is dropped or a missing one is made up, and the field is replaced
      // by the token to go on with. If neither works this throws.
      dynamic_cast<Goto_labelContext *>(_localctx)->l = _errHandler->recoverInline(this);
    }
    else {
      // Tells the error strategy that parsing is on firm ground again, so the next error will be
      // reported and not held back as a consequence of an earlier one.
      _errHandler->reportMatch(this);
      consume();
    }
     // The builder gets the text for both kinds of target. GotoCommand() resolves one that begins
     // with "$" when the jump is made.
     at(_localctx).AddGotoCommand(text(dynamic_cast<Goto_labelContext *>(_localctx)->l)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- LabelContext ------------------------------------------------------------------

NLangParser::LabelContext::LabelContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Holds the label together with whatever marks it as one in the script, for it is a single token.
tree::TerminalNode* NLangParser::LabelContext::LABEL() {
  return getToken(NLangParser::LABEL, 0);
}


size_t NLangParser::LabelContext::getRuleIndex() const {
  return NLangParser::RuleLabel;
}


// A place to jump to, one token long. The name isn't split from its mark here.
NLangParser::LabelContext* NLangParser::label() {
  LabelContext *_localctx = _tracker.createInstance<LabelContext>(_ctx, getState());
  enterRule(_localctx, 16, NLangParser::RuleLabel);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(171);
    dynamic_cast<LabelContext *>(_localctx)->l = match(NLangParser::LABEL);
     // The whole text of the token is passed on. LabelCommand() removes the colons at its end, so
     // that a goto can use the bare name.
     at(_localctx).AddLabelCommand(text(dynamic_cast<LabelContext *>(_localctx)->l)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- AddtaskContext ------------------------------------------------------------------

NLangParser::AddtaskContext::AddtaskContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The word that begins the command.
tree::TerminalNode* NLangParser::AddtaskContext::ADD_TASK() {
  return getToken(NLangParser::ADD_TASK, 0);
}

std::vector<tree::TerminalNode *> NLangParser::AddtaskContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the group and 1 the task within it.
tree::TerminalNode* NLangParser::AddtaskContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}


size_t NLangParser::AddtaskContext::getRuleIndex() const {
  return NLangParser::RuleAddtask;
}


// Adds a task: two plain names, group first. Both are VAR tokens, so neither a quoted string nor a
// variable can stand here.
NLangParser::AddtaskContext* NLangParser::addtask() {
  AddtaskContext *_localctx = _tracker.createInstance<AddtaskContext>(_ctx, getState());
  enterRule(_localctx, 18, NLangParser::RuleAddtask);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(174);
    match(NLangParser::ADD_TASK);
    setState(175);
    dynamic_cast<AddtaskContext *>(_localctx)->group = match(NLangParser::VAR);
    setState(176);
    dynamic_cast<AddtaskContext *>(_localctx)->task = match(NLangParser::VAR);
     // Both names go through strip(), in the same order in which AddTaskCommand() takes them.
     at(_localctx).AddAddTaskCommand(strip(dynamic_cast<AddtaskContext *>(_localctx)->group), strip(dynamic_cast<AddtaskContext *>(_localctx)->task)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- HideallContext ------------------------------------------------------------------

NLangParser::HideallContext::HideallContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::HideallContext::HIDE_ALL() {
  return getToken(NLangParser::HIDE_ALL, 0);
}

// The duration, or null when it was left out.
tree::TerminalNode* NLangParser::HideallContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}


size_t NLangParser::HideallContext::getRuleIndex() const {
  return NLangParser::RuleHideall;
}


// Hides the whole novel, at once or over a time. Only a FLOAT is taken as the duration: an INT or
// a variable isn't read here and then stands where cmd() expects a terminator.
NLangParser::HideallContext* NLangParser::hideall() {
  HideallContext *_localctx = _tracker.createInstance<HideallContext>(_ctx, getState());
  enterRule(_localctx, 20, NLangParser::RuleHideall);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(179);
    match(NLangParser::HIDE_ALL);
    setState(181);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // A single type is possible, so it is compared directly and no set of bits is needed.
    if (_la == NLangParser::FLOAT) {
      setState(180);
      dynamic_cast<HideallContext *>(_localctx)->duration = match(NLangParser::FLOAT);
    }
     // Without a duration it is 0, so the novel is hidden without a transition. The field has to
     // be tested first, because there is no token to take a text from. With a FLOAT of 0.5 the
     // text "0.5" goes to ParseF().
     at(_localctx).AddHideNovelCommand(dynamic_cast<HideallContext *>(_localctx)->duration ? NLangCompiler::ParseF(text(dynamic_cast<HideallContext *>(_localctx)->duration), 0) : 0); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ShowallContext ------------------------------------------------------------------

NLangParser::ShowallContext::ShowallContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::ShowallContext::SHOW_ALL() {
  return getToken(NLangParser::SHOW_ALL, 0);
}

// Null when the script leaves the duration to the default of the rule.
tree::TerminalNode* NLangParser::ShowallContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}


size_t NLangParser::ShowallContext::getRuleIndex() const {
  return NLangParser::RuleShowall;
}


// The counterpart of hideall(), of the same shape but with another default.
NLangParser::ShowallContext* NLangParser::showall() {
  ShowallContext *_localctx = _tracker.createInstance<ShowallContext>(_ctx, getState());
  enterRule(_localctx, 22, NLangParser::RuleShowall);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(185);
    match(NLangParser::SHOW_ALL);
    setState(187);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // Tested after sync(), so a token that was dropped there isn't mistaken for the duration.
    if (_la == NLangParser::FLOAT) {
      setState(186);
      dynamic_cast<ShowallContext *>(_localctx)->duration = match(NLangParser::FLOAT);
    }
     // Without a duration it is 1 here and not 0 as in hideall(). The 0 given to ParseF() belongs
     // to the other branch and has nothing to do with a missing duration.
     at(_localctx).AddShowNovelCommand(dynamic_cast<ShowallContext *>(_localctx)->duration ? NLangCompiler::ParseF(text(dynamic_cast<ShowallContext *>(_localctx)->duration), 0) : 1); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- HidedialogContext ------------------------------------------------------------------

NLangParser::HidedialogContext::HidedialogContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Stands alone; the context has nothing else to offer.
tree::TerminalNode* NLangParser::HidedialogContext::HIDE_DIALOG() {
  return getToken(NLangParser::HIDE_DIALOG, 0);
}


size_t NLangParser::HidedialogContext::getRuleIndex() const {
  return NLangParser::RuleHidedialog;
}


// Hides the dialog and leaves the rest of the novel alone. There is no argument in the grammar for
// how long it takes.
NLangParser::HidedialogContext* NLangParser::hidedialog() {
  HidedialogContext *_localctx = _tracker.createInstance<HidedialogContext>(_ctx, getState());
  enterRule(_localctx, 24, NLangParser::RuleHidedialog);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(191);
    match(NLangParser::HIDE_DIALOG);
     // The 1 is fixed here, so a script can't change it.
     at(_localctx).AddHideDialogCommand(1); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ShowdialogContext ------------------------------------------------------------------

NLangParser::ShowdialogContext::ShowdialogContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Null only if the rule failed at its first token.
tree::TerminalNode* NLangParser::ShowdialogContext::SHOW_DIALOG() {
  return getToken(NLangParser::SHOW_DIALOG, 0);
}


size_t NLangParser::ShowdialogContext::getRuleIndex() const {
  return NLangParser::RuleShowdialog;
}


// Shows the dialog again, the reverse of hidedialog() and just as free of arguments.
NLangParser::ShowdialogContext* NLangParser::showdialog() {
  ShowdialogContext *_localctx = _tracker.createInstance<ShowdialogContext>(_ctx, getState());
  enterRule(_localctx, 26, NLangParser::RuleShowdialog);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(194);
    match(NLangParser::SHOW_DIALOG);
     // The same fixed 1 as for hiding, so both ways are treated alike. Change them together if
     // they shall stay so.
     at(_localctx).AddShowDialogCommand(1); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- HideContext ------------------------------------------------------------------

NLangParser::HideContext::HideContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::HideContext::HIDE() {
  return getToken(NLangParser::HIDE, 0);
}

// The character to be hidden.
tree::TerminalNode* NLangParser::HideContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}


size_t NLangParser::HideContext::getRuleIndex() const {
  return NLangParser::RuleHide;
}


// Hides a single character, where hideall() hides everything. The name has to be a CHAR token; a
// plain VAR in its place is a syntax error.
NLangParser::HideContext* NLangParser::hide() {
  HideContext *_localctx = _tracker.createInstance<HideContext>(_ctx, getState());
  enterRule(_localctx, 28, NLangParser::RuleHide);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(197);
    match(NLangParser::HIDE);
    setState(198);
    dynamic_cast<HideContext *>(_localctx)->name = match(NLangParser::CHAR);
     // The name is passed as it stands in the script, by text() and not by strip().
     at(_localctx).AddHideCommand(text(dynamic_cast<HideContext *>(_localctx)->name)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ShowContext ------------------------------------------------------------------

NLangParser::ShowContext::ShowContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::ShowContext::SHOW_CHAR() {
  return getToken(NLangParser::SHOW_CHAR, 0);
}

// The character who is to appear.
tree::TerminalNode* NLangParser::ShowContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

// One or two names: the impression and, if it was written, the flip.
std::vector<tree::TerminalNode *> NLangParser::ShowContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the impression and 1 the flip, which is null when it was left out.
tree::TerminalNode* NLangParser::ShowContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}

std::vector<NLangParser::NumberContext *> NLangParser::ShowContext::number() {
  return getRuleContexts<NLangParser::NumberContext>();
}

// 0 and 1 are the coordinates, 2 is the scale and 3 the duration. The rule needs all four.
NLangParser::NumberContext* NLangParser::ShowContext::number(size_t i) {
  return getRuleContext<NLangParser::NumberContext>(i);
}


size_t NLangParser::ShowContext::getRuleIndex() const {
  return NLangParser::RuleShow;
}


// Shows a character at a given place. After the name and the impression come four numbers, none of
// which can be left out, and at last an optional word for the flip. showl() and showr() are the
// short forms without coordinates.
NLangParser::ShowContext* NLangParser::show() {
  ShowContext *_localctx = _tracker.createInstance<ShowContext>(_ctx, getState());
  enterRule(_localctx, 30, NLangParser::RuleShow);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(201);
    match(NLangParser::SHOW_CHAR);
    setState(202);
    dynamic_cast<ShowContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(203);
    dynamic_cast<ShowContext *>(_localctx)->impression = match(NLangParser::VAR);
    setState(204);
    // number() without arguments reads the next token as a number and returns its context. The
    // number() with a context in its brackets, further down, is a different function that gives
    // the value.
    dynamic_cast<ShowContext *>(_localctx)->x = number();
    setState(205);
    dynamic_cast<ShowContext *>(_localctx)->y = number();
    setState(206);
    dynamic_cast<ShowContext *>(_localctx)->scale = number();
    setState(207);
    dynamic_cast<ShowContext *>(_localctx)->duration = number();
    setState(209);
    // Only the flip is left, and it is optional, so the next token has to be looked at.
    _errHandler->sync(this);

    _la = _input->LA(1);
    if (_la == NLangParser::VAR) {
      setState(208);
      dynamic_cast<ShowContext *>(_localctx)->flip = match(NLangParser::VAR);
    }
     // The coordinates are put together as one place. The duration is converted with 1 as a second
     // argument, which place and scale don't have. An unset flip is passed on through strip() like
     // a set one.
     at(_localctx).AddShowCommand(text(dynamic_cast<ShowContext *>(_localctx)->name), text(dynamic_cast<ShowContext *>(_localctx)->impression), {number(_localctx->x), number(_localctx->y)},
                                  number(_localctx->scale), number(_localctx->duration, 1), strip(dynamic_cast<ShowContext *>(_localctx)->flip)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ShowlContext ------------------------------------------------------------------

NLangParser::ShowlContext::ShowlContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::ShowlContext::SHOWL_CHAR() {
  return getToken(NLangParser::SHOWL_CHAR, 0);
}

// The character who is to appear on this side.
tree::TerminalNode* NLangParser::ShowlContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

// The impression. The rule has a single VAR, so no index is needed as in ShowContext.
tree::TerminalNode* NLangParser::ShowlContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

// The duration, or null if there is none.
NLangParser::NumberContext* NLangParser::ShowlContext::number() {
  return getRuleContext<NLangParser::NumberContext>(0);
}


size_t NLangParser::ShowlContext::getRuleIndex() const {
  return NLangParser::RuleShowl;
}


// Shows a character without saying where in numbers: name, impression and perhaps a duration. It
// has the same shape as showr(), so a change to one usually belongs in the other.
NLangParser::ShowlContext* NLangParser::showl() {
  ShowlContext *_localctx = _tracker.createInstance<ShowlContext>(_ctx, getState());
  enterRule(_localctx, 32, NLangParser::RuleShowl);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(213);
    match(NLangParser::SHOWL_CHAR);
    setState(214);
    dynamic_cast<ShowlContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(215);
    dynamic_cast<ShowlContext *>(_localctx)->impression = match(NLangParser::VAR);
    // Name and impression have been read; whatever comes next is a duration or the end of the
    // command.
    setState(217);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // The tokens that can begin a number. With VAR_V among them a duration can be taken from a
    // variable, unlike in hideall().
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT))) != 0)) {
      setState(216);
      dynamic_cast<ShowlContext *>(_localctx)->duration = number();
    }
     // The same builder method as in show(), in another overload without place and scale. The
     // false at the end is what tells this side from the one of showr().
     at(_localctx).AddShowCommand(text(dynamic_cast<ShowlContext *>(_localctx)->name), text(dynamic_cast<ShowlContext *>(_localctx)->impression), number(_localctx->duration), false); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ShowrContext ------------------------------------------------------------------

NLangParser::ShowrContext::ShowrContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The first token, which alone leads cmd() here.
tree::TerminalNode* NLangParser::ShowrContext::SHOWR_CHAR() {
  return getToken(NLangParser::SHOWR_CHAR, 0);
}

tree::TerminalNode* NLangParser::ShowrContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

// The impression to be shown; the rule has no further VAR, as there is no flip.
tree::TerminalNode* NLangParser::ShowrContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

// Null when no duration was written.
NLangParser::NumberContext* NLangParser::ShowrContext::number() {
  return getRuleContext<NLangParser::NumberContext>(0);
}


size_t NLangParser::ShowrContext::getRuleIndex() const {
  return NLangParser::RuleShowr;
}


// Differs from showl() in its first word and in the last argument of its builder call.
NLangParser::ShowrContext* NLangParser::showr() {
  ShowrContext *_localctx = _tracker.createInstance<ShowrContext>(_ctx, getState());
  enterRule(_localctx, 34, NLangParser::RuleShowr);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(221);
    match(NLangParser::SHOWR_CHAR);
    setState(222);
    dynamic_cast<ShowrContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(223);
    dynamic_cast<ShowrContext *>(_localctx)->impression = match(NLangParser::VAR);
    setState(225);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // When this is false the rule is complete, and duration stays unset.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT))) != 0)) {
      setState(224);
      dynamic_cast<ShowrContext *>(_localctx)->duration = number();
    }
     // True stands for this side. An unset duration goes into number() as it is, so the default is
     // chosen there.
     at(_localctx).AddShowCommand(text(dynamic_cast<ShowrContext *>(_localctx)->name), text(dynamic_cast<ShowrContext *>(_localctx)->impression), number(_localctx->duration), true); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- RemoveContext ------------------------------------------------------------------

NLangParser::RemoveContext::RemoveContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The same token type also stands second in RemoveobjContext, where it follows RUNTASK.
tree::TerminalNode* NLangParser::RemoveContext::REMOVE_CHAR() {
  return getToken(NLangParser::REMOVE_CHAR, 0);
}

// The character to be removed.
tree::TerminalNode* NLangParser::RemoveContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}


size_t NLangParser::RemoveContext::getRuleIndex() const {
  return NLangParser::RuleRemove;
}


// Takes a character off the stage. The token for the word also occurs in removeobj(), but there
// after RUNTASK, so the first token of the command already separates them.
NLangParser::RemoveContext* NLangParser::remove() {
  RemoveContext *_localctx = _tracker.createInstance<RemoveContext>(_ctx, getState());
  enterRule(_localctx, 36, NLangParser::RuleRemove);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(229);
    match(NLangParser::REMOVE_CHAR);
    setState(230);
    dynamic_cast<RemoveContext *>(_localctx)->name = match(NLangParser::CHAR);
     // Just the name is needed, so there is neither a duration nor a place.
     at(_localctx).AddRemoveCommand(text(dynamic_cast<RemoveContext *>(_localctx)->name)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- SayContext ------------------------------------------------------------------

NLangParser::SayContext::SayContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Stands in the middle of the command, between the speaker and the line.
tree::TerminalNode* NLangParser::SayContext::SAY_CHAR() {
  return getToken(NLangParser::SAY_CHAR, 0);
}

// The speaker.
tree::TerminalNode* NLangParser::SayContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

// What is said, still with its quotation marks, for this is the raw token.
tree::TerminalNode* NLangParser::SayContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}


size_t NLangParser::SayContext::getRuleIndex() const {
  return NLangParser::RuleSay;
}


// A line of dialogue in the order of a stage play: the speaker, the word "say" and the text in
// quotation marks. It is reached through a prediction over two tokens, since other commands begin
// with a character, too.
NLangParser::SayContext* NLangParser::say() {
  SayContext *_localctx = _tracker.createInstance<SayContext>(_ctx, getState());
  enterRule(_localctx, 38, NLangParser::RuleSay);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(233);
    dynamic_cast<SayContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(234);
    // This word isn't stored in a field, as it tells nothing that the rule doesn't.
    match(NLangParser::SAY_CHAR);
    setState(235);
    dynamic_cast<SayContext *>(_localctx)->line = match(NLangParser::STRING);
     // The name stays as written and the line goes through strip(). The two must not be swapped,
     // since both are plain texts to the builder.
     at(_localctx).AddSayCommand(text(dynamic_cast<SayContext *>(_localctx)->name), strip(dynamic_cast<SayContext *>(_localctx)->line)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Char_commandContext ------------------------------------------------------------------

NLangParser::Char_commandContext::Char_commandContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The character who is told to do something.
tree::TerminalNode* NLangParser::Char_commandContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

std::vector<tree::TerminalNode *> NLangParser::Char_commandContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the word after the character's name. 1 exists if the value after it is a VAR, too; for a
// value of another type ask the accessor of that type.
tree::TerminalNode* NLangParser::Char_commandContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}

// The five accessors from VAR to STRING reflect the types that are possible after the command's
// word. Of PATH, INT, FLOAT and STRING at most one gives a node.
tree::TerminalNode* NLangParser::Char_commandContext::PATH() {
  return getToken(NLangParser::PATH, 0);
}

tree::TerminalNode* NLangParser::Char_commandContext::INT() {
  return getToken(NLangParser::INT, 0);
}

tree::TerminalNode* NLangParser::Char_commandContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}

tree::TerminalNode* NLangParser::Char_commandContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}


size_t NLangParser::Char_commandContext::getRuleIndex() const {
  return NLangParser::RuleChar_command;
}


// A free command to a character: the name, a word and perhaps one value. It catches what is
// neither say nor look, so an unknown word passes the grammar and is left to the builder to
// recognize.
NLangParser::Char_commandContext* NLangParser::char_command() {
  Char_commandContext *_localctx = _tracker.createInstance<Char_commandContext>(_ctx, getState());
  enterRule(_localctx, 40, NLangParser::RuleChar_command);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(238);
    dynamic_cast<Char_commandContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(239);
    // Any VAR is taken here, and the parser doesn't compare it with a list of known words.
    dynamic_cast<Char_commandContext *>(_localctx)->x = match(NLangParser::VAR);
    setState(241);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // Values of five types may follow. VAR_V isn't one of them, although execute() takes it.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::PATH)
      | (1ULL << NLangParser::VAR)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT)
      | (1ULL << NLangParser::STRING))) != 0)) {
      setState(240);
      dynamic_cast<Char_commandContext *>(_localctx)->y = _input->LT(1);
      _la = _input->LA(1);
      // The same set as just before, and nothing has been consumed in between, so the test holds
      // whenever this line is reached by way of the one above.
      if (!((((_la & ~ 0x3fULL) == 0) &&
        ((1ULL << _la) & ((1ULL << NLangParser::PATH)
        | (1ULL << NLangParser::VAR)
        | (1ULL << NLangParser::INT)
        | (1ULL << NLangParser::FLOAT)
        | (1ULL << NLangParser::STRING))) != 0))) {
        dynamic_cast<Char_commandContext *>(_localctx)->y = _errHandler->recoverInline(this);
      }
      else {
        _errHandler->reportMatch(this);
        consume();
      }
    }
     // Name and word are passed as texts, the character first.
     at(_localctx).AddCharExecCommand(text(dynamic_cast<Char_commandContext *>(_localctx)->name), text(dynamic_cast<Char_commandContext *>(_localctx)->x)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- MoveContext ------------------------------------------------------------------

NLangParser::MoveContext::MoveContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Shared with MoveobjContext as the first token; here a CHAR follows it.
tree::TerminalNode* NLangParser::MoveContext::MOVE() {
  return getToken(NLangParser::MOVE, 0);
}

tree::TerminalNode* NLangParser::MoveContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

std::vector<NLangParser::NumberContext *> NLangParser::MoveContext::number() {
  return getRuleContexts<NLangParser::NumberContext>();
}

// 0 is x, 1 is y and 2 is the duration.
NLangParser::NumberContext* NLangParser::MoveContext::number(size_t i) {
  return getRuleContext<NLangParser::NumberContext>(i);
}


size_t NLangParser::MoveContext::getRuleIndex() const {
  return NLangParser::RuleMove;
}


// Moves a character to a place within a time. The three numbers are all required, and each of them
// may be a variable, since they are read by number().
NLangParser::MoveContext* NLangParser::move() {
  MoveContext *_localctx = _tracker.createInstance<MoveContext>(_ctx, getState());
  enterRule(_localctx, 42, NLangParser::RuleMove);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(245);
    match(NLangParser::MOVE);
    setState(246);
    dynamic_cast<MoveContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(247);
    // From here the three calls consume one token each. Their order alone gives the numbers their
    // meaning.
    dynamic_cast<MoveContext *>(_localctx)->x = number();
    setState(248);
    dynamic_cast<MoveContext *>(_localctx)->y = number();
    setState(249);
    dynamic_cast<MoveContext *>(_localctx)->duration = number();
     // x and y become one place and the duration stays apart. Contexts are passed to number(), not
     // tokens, as each number is a node of its own.
     at(_localctx).AddMoveCharCommand(text(dynamic_cast<MoveContext *>(_localctx)->name), {number(_localctx->x), number(_localctx->y)}, number(_localctx->duration)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- LookContext ------------------------------------------------------------------

NLangParser::LookContext::LookContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Second in the command, after the character's name.
tree::TerminalNode* NLangParser::LookContext::LOOK() {
  return getToken(NLangParser::LOOK, 0);
}

// The character whose expression changes.
tree::TerminalNode* NLangParser::LookContext::CHAR() {
  return getToken(NLangParser::CHAR, 0);
}

std::vector<tree::TerminalNode *> NLangParser::LookContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the impression and 1 the flip, or null without one.
tree::TerminalNode* NLangParser::LookContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}

// The duration, or null. It can be there without a flip.
NLangParser::NumberContext* NLangParser::LookContext::number() {
  return getRuleContext<NLangParser::NumberContext>(0);
}


size_t NLangParser::LookContext::getRuleIndex() const {
  return NLangParser::RuleLook;
}


// Changes the expression of a character: name, the word "look", the impression, then a flip and a
// duration that may each be left out. They are told apart by type, so a duration can follow the
// impression directly, but a flip after the duration isn't accepted.
NLangParser::LookContext* NLangParser::look() {
  LookContext *_localctx = _tracker.createInstance<LookContext>(_ctx, getState());
  enterRule(_localctx, 44, NLangParser::RuleLook);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(252);
    dynamic_cast<LookContext *>(_localctx)->name = match(NLangParser::CHAR);
    setState(253);
    match(NLangParser::LOOK);
    setState(254);
    dynamic_cast<LookContext *>(_localctx)->impression = match(NLangParser::VAR);
    // First of two decisions. It is made on the type alone: a VAR here is the flip.
    setState(256);
    _errHandler->sync(this);

    _la = _input->LA(1);
    if (_la == NLangParser::VAR) {
      setState(255);
      dynamic_cast<LookContext *>(_localctx)->flip = match(NLangParser::VAR);
    }
    // The second decision is made whether or not there was a flip, which is why it isn't nested in
    // the first as the arguments of call_function() are.
    setState(259);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // VAR_V, INT or FLOAT. A variable in this place is a duration and never a flip, since the flip
    // has to be a plain VAR.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT))) != 0)) {
      setState(258);
      dynamic_cast<LookContext *>(_localctx)->duration = number();
    }
     // The flip goes through strip() and the duration through number(). Either may be unset, so
     // all four arguments are passed in each case.
     at(_localctx).AddImpressionCharCommand(text(dynamic_cast<LookContext *>(_localctx)->name), text(dynamic_cast<LookContext *>(_localctx)->impression), strip(dynamic_cast<LookContext *>(_localctx)->flip), number(_localctx->duration)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- CameraContext ------------------------------------------------------------------

NLangParser::CameraContext::CameraContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The camera's own word, spelled "@cam".
tree::TerminalNode* NLangParser::CameraContext::CAMERA() {
  return getToken(NLangParser::CAMERA, 0);
}

std::vector<NLangParser::NumberContext *> NLangParser::CameraContext::number() {
  return getRuleContexts<NLangParser::NumberContext>();
}

// 0 and 1 are the place, 2 is the zoom and 3 the speed.
NLangParser::NumberContext* NLangParser::CameraContext::number(size_t i) {
  return getRuleContext<NLangParser::NumberContext>(i);
}


size_t NLangParser::CameraContext::getRuleIndex() const {
  return NLangParser::RuleCamera;
}


// Moves the camera to coordinates. All four numbers must be there for the rule to match, and each
// can also be a variable.
NLangParser::CameraContext* NLangParser::camera() {
  CameraContext *_localctx = _tracker.createInstance<CameraContext>(_ctx, getState());
  enterRule(_localctx, 46, NLangParser::RuleCamera);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(263);
    match(NLangParser::CAMERA);
    setState(264);
    // The four calls to number() create four children of this node, in the order of the script.
    dynamic_cast<CameraContext *>(_localctx)->x = number();
    setState(265);
    dynamic_cast<CameraContext *>(_localctx)->y = number();
    setState(266);
    dynamic_cast<CameraContext *>(_localctx)->zoom = number();
    setState(267);
    dynamic_cast<CameraContext *>(_localctx)->speed = number();
     // The first two numbers form the place, the third is the zoom. These are the two things
     // RollCameraCommand() takes.
     at(_localctx).AddRollCameraCommand({number(_localctx->x), number(_localctx->y)}, number(_localctx->zoom)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- FixContext ------------------------------------------------------------------

NLangParser::FixContext::FixContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// First in the command, but it doesn't mean here what it means in a script that runs a task: the
// word after it decides.
tree::TerminalNode* NLangParser::FixContext::RUNTASK() {
  return getToken(NLangParser::RUNTASK, 0);
}

// The word that makes it a repair.
tree::TerminalNode* NLangParser::FixContext::FIX_TOKEN() {
  return getToken(NLangParser::FIX_TOKEN, 0);
}

std::vector<tree::TerminalNode *> NLangParser::FixContext::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 is the object, 1 the image, 2 and 3 are the place and 4 is the scale.
tree::TerminalNode* NLangParser::FixContext::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::FixContext::getRuleIndex() const {
  return NLangParser::RuleFix;
}


// A repair: two fixed words, then five PARAM tokens. The parser insists on their number but not on
// their content.
NLangParser::FixContext* NLangParser::fix() {
  FixContext *_localctx = _tracker.createInstance<FixContext>(_ctx, getState());
  enterRule(_localctx, 48, NLangParser::RuleFix);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(270);
    match(NLangParser::RUNTASK);
    setState(271);
    // Needed for the choice between this rule and removeobj(), which cmd() has made by looking at
    // this token.
    match(NLangParser::FIX_TOKEN);
    setState(272);
    dynamic_cast<FixContext *>(_localctx)->obj = match(NLangParser::PARAM);
    setState(273);
    // The image is what removeobj() doesn't have; the other four parameters are the same there.
    dynamic_cast<FixContext *>(_localctx)->image = match(NLangParser::PARAM);
    setState(274);
    dynamic_cast<FixContext *>(_localctx)->x = match(NLangParser::PARAM);
    setState(275);
    dynamic_cast<FixContext *>(_localctx)->y = match(NLangParser::PARAM);
    setState(276);
    dynamic_cast<FixContext *>(_localctx)->scale = match(NLangParser::PARAM);
     // Five texts in one list. removeobj() calls the same builder method with four, so the length
     // of the list is the visible difference between the two.
     at(_localctx).AddFixCommand({text(dynamic_cast<FixContext *>(_localctx)->obj), text(dynamic_cast<FixContext *>(_localctx)->image), text(dynamic_cast<FixContext *>(_localctx)->x), text(dynamic_cast<FixContext *>(_localctx)->y), text(dynamic_cast<FixContext *>(_localctx)->scale)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- RemoveobjContext ------------------------------------------------------------------

NLangParser::RemoveobjContext::RemoveobjContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The same beginning as in FixContext.
tree::TerminalNode* NLangParser::RemoveobjContext::RUNTASK() {
  return getToken(NLangParser::RUNTASK, 0);
}

// The second word. In RemoveContext this token type stands first.
tree::TerminalNode* NLangParser::RemoveobjContext::REMOVE_CHAR() {
  return getToken(NLangParser::REMOVE_CHAR, 0);
}

std::vector<tree::TerminalNode *> NLangParser::RemoveobjContext::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 is the object, 1 and 2 are the place and 3 is the scale. The indexes after the object are
// lower by one than in FixContext, as no image stands between.
tree::TerminalNode* NLangParser::RemoveobjContext::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::RemoveobjContext::getRuleIndex() const {
  return NLangParser::RuleRemoveobj;
}


// Removes a thing from the farm's scenery: two fixed words and four PARAM tokens, the shape of
// fix() without an image.
NLangParser::RemoveobjContext* NLangParser::removeobj() {
  RemoveobjContext *_localctx = _tracker.createInstance<RemoveobjContext>(_ctx, getState());
  enterRule(_localctx, 50, NLangParser::RuleRemoveobj);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(279);
    match(NLangParser::RUNTASK);
    setState(280);
    match(NLangParser::REMOVE_CHAR);
    setState(281);
    dynamic_cast<RemoveobjContext *>(_localctx)->obj = match(NLangParser::PARAM);
    setState(282);
    dynamic_cast<RemoveobjContext *>(_localctx)->x = match(NLangParser::PARAM);
    setState(283);
    dynamic_cast<RemoveobjContext *>(_localctx)->y = match(NLangParser::PARAM);
    setState(284);
    dynamic_cast<RemoveobjContext *>(_localctx)->scale = match(NLangParser::PARAM);
     // Removing is passed on as a kind of repair, through the same method as in fix(). Whoever
     // changes that method must keep lists of four and of five in mind.
     at(_localctx).AddFixCommand({text(dynamic_cast<RemoveobjContext *>(_localctx)->obj), text(dynamic_cast<RemoveobjContext *>(_localctx)->x), text(dynamic_cast<RemoveobjContext *>(_localctx)->y), text(dynamic_cast<RemoveobjContext *>(_localctx)->scale)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func8Context ------------------------------------------------------------------

NLangParser::Func8Context::Func8Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The token that names what is to be called.
tree::TerminalNode* NLangParser::Func8Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

std::vector<tree::TerminalNode *> NLangParser::Func8Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Parameters count from 0 to 7, in the order of the script.
tree::TerminalNode* NLangParser::Func8Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func8Context::getRuleIndex() const {
  return NLangParser::RuleFunc8;
}


// A call with eight parameters, the most the grammar knows. Nine fit none of the func rules, so
// they end in the error handling of cmd(). Supporting more means another rule in the grammar and
// with it new tables, not just another method here.
NLangParser::Func8Context* NLangParser::func8() {
  Func8Context *_localctx = _tracker.createInstance<Func8Context>(_ctx, getState());
  enterRule(_localctx, 52, NLangParser::RuleFunc8);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(287);
    // Unlike the keywords elsewhere this token is kept, because its text says which command is
    // called. One token type stands for many names.
    dynamic_cast<Func8Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(288);
    dynamic_cast<Func8Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(289);
    dynamic_cast<Func8Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(290);
    dynamic_cast<Func8Context *>(_localctx)->z = match(NLangParser::PARAM);
    setState(291);
    dynamic_cast<Func8Context *>(_localctx)->t = match(NLangParser::PARAM);
    setState(292);
    dynamic_cast<Func8Context *>(_localctx)->k = match(NLangParser::PARAM);
    setState(293);
    dynamic_cast<Func8Context *>(_localctx)->f = match(NLangParser::PARAM);
    setState(294);
    dynamic_cast<Func8Context *>(_localctx)->l = match(NLangParser::PARAM);
    setState(295);
    dynamic_cast<Func8Context *>(_localctx)->o = match(NLangParser::PARAM);
     // The name is passed by text() and the parameters by strip(), as one list in the order of the
     // script. The list's length is all that differs between the calls made by func1() to func8().
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func8Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func8Context *>(_localctx)->x), strip(dynamic_cast<Func8Context *>(_localctx)->y), strip(dynamic_cast<Func8Context *>(_localctx)->z), strip(dynamic_cast<Func8Context *>(_localctx)->t), strip(dynamic_cast<Func8Context *>(_localctx)->k),
                                                           strip(dynamic_cast<Func8Context *>(_localctx)->f), strip(dynamic_cast<Func8Context *>(_localctx)->l), strip(dynamic_cast<Func8Context *>(_localctx)->o)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func7Context ------------------------------------------------------------------

NLangParser::Func7Context::Func7Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The called name, as a node; the context's executeToken points to the same token.
tree::TerminalNode* NLangParser::Func7Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

std::vector<tree::TerminalNode *> NLangParser::Func7Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Valid from 0 to 6; null beyond.
tree::TerminalNode* NLangParser::Func7Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func7Context::getRuleIndex() const {
  return NLangParser::RuleFunc7;
}


// Seven parameters. It is a rule of its own because each parameter has its own field, and a rule
// that repeats would need a list instead.
NLangParser::Func7Context* NLangParser::func7() {
  Func7Context *_localctx = _tracker.createInstance<Func7Context>(_ctx, getState());
  enterRule(_localctx, 54, NLangParser::RuleFunc7);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(298);
    dynamic_cast<Func7Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(299);
    dynamic_cast<Func7Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(300);
    dynamic_cast<Func7Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(301);
    dynamic_cast<Func7Context *>(_localctx)->z = match(NLangParser::PARAM);
    setState(302);
    dynamic_cast<Func7Context *>(_localctx)->t = match(NLangParser::PARAM);
    setState(303);
    dynamic_cast<Func7Context *>(_localctx)->k = match(NLangParser::PARAM);
    setState(304);
    dynamic_cast<Func7Context *>(_localctx)->f = match(NLangParser::PARAM);
    setState(305);
    dynamic_cast<Func7Context *>(_localctx)->l = match(NLangParser::PARAM);
     // Seven values; a missing eighth isn't filled up, so the receiver sees how many were written.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func7Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func7Context *>(_localctx)->x), strip(dynamic_cast<Func7Context *>(_localctx)->y), strip(dynamic_cast<Func7Context *>(_localctx)->z), strip(dynamic_cast<Func7Context *>(_localctx)->t), strip(dynamic_cast<Func7Context *>(_localctx)->k),
                                                           strip(dynamic_cast<Func7Context *>(_localctx)->f), strip(dynamic_cast<Func7Context *>(_localctx)->l)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func6Context ------------------------------------------------------------------

NLangParser::Func6Context::Func6Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Null if even the name couldn't be matched.
tree::TerminalNode* NLangParser::Func6Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

std::vector<tree::TerminalNode *> NLangParser::Func6Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Valid from 0 to 5.
tree::TerminalNode* NLangParser::Func6Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func6Context::getRuleIndex() const {
  return NLangParser::RuleFunc6;
}


// Six parameters. By the time this is called the prediction has counted them, so the matches below
// don't have to decide anything.
NLangParser::Func6Context* NLangParser::func6() {
  Func6Context *_localctx = _tracker.createInstance<Func6Context>(_ctx, getState());
  enterRule(_localctx, 56, NLangParser::RuleFunc6);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(308);
    dynamic_cast<Func6Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(309);
    dynamic_cast<Func6Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(310);
    dynamic_cast<Func6Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(311);
    dynamic_cast<Func6Context *>(_localctx)->z = match(NLangParser::PARAM);
    setState(312);
    dynamic_cast<Func6Context *>(_localctx)->t = match(NLangParser::PARAM);
    setState(313);
    dynamic_cast<Func6Context *>(_localctx)->k = match(NLangParser::PARAM);
    setState(314);
    dynamic_cast<Func6Context *>(_localctx)->f = match(NLangParser::PARAM);
     // The same builder method as for the other lengths, so whatever is true of one length there
     // holds for all.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func6Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func6Context *>(_localctx)->x), strip(dynamic_cast<Func6Context *>(_localctx)->y), strip(dynamic_cast<Func6Context *>(_localctx)->z), strip(dynamic_cast<Func6Context *>(_localctx)->t), strip(dynamic_cast<Func6Context *>(_localctx)->k),
                                                           strip(dynamic_cast<Func6Context *>(_localctx)->f)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func5Context ------------------------------------------------------------------

NLangParser::Func5Context::Func5Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Func5Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// All parameters in the order of the script. This vector is the easiest way to treat the func
// contexts alike, whatever their length.
std::vector<tree::TerminalNode *> NLangParser::Func5Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Valid from 0 to 4.
tree::TerminalNode* NLangParser::Func5Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func5Context::getRuleIndex() const {
  return NLangParser::RuleFunc5;
}


// Five parameters. A failure in the midst of them leaves the method through the catch, and then no
// call with fewer parameters is added in its place.
NLangParser::Func5Context* NLangParser::func5() {
  Func5Context *_localctx = _tracker.createInstance<Func5Context>(_ctx, getState());
  enterRule(_localctx, 58, NLangParser::RuleFunc5);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(317);
    dynamic_cast<Func5Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(318);
    dynamic_cast<Func5Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(319);
    dynamic_cast<Func5Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(320);
    dynamic_cast<Func5Context *>(_localctx)->z = match(NLangParser::PARAM);
    setState(321);
    dynamic_cast<Func5Context *>(_localctx)->t = match(NLangParser::PARAM);
    setState(322);
    dynamic_cast<Func5Context *>(_localctx)->k = match(NLangParser::PARAM);
     // Parameters aren't split into name and value here; each goes on as one text.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func5Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func5Context *>(_localctx)->x), strip(dynamic_cast<Func5Context *>(_localctx)->y), strip(dynamic_cast<Func5Context *>(_localctx)->z), strip(dynamic_cast<Func5Context *>(_localctx)->t), strip(dynamic_cast<Func5Context *>(_localctx)->k)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func4Context ------------------------------------------------------------------

NLangParser::Func4Context::Func4Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Func4Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// Four nodes after a complete parse.
std::vector<tree::TerminalNode *> NLangParser::Func4Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Valid from 0 to 3.
tree::TerminalNode* NLangParser::Func4Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func4Context::getRuleIndex() const {
  return NLangParser::RuleFunc4;
}


// Four parameters. place() takes four, too, but has a word of its own, while here the name is
// open.
NLangParser::Func4Context* NLangParser::func4() {
  Func4Context *_localctx = _tracker.createInstance<Func4Context>(_ctx, getState());
  enterRule(_localctx, 60, NLangParser::RuleFunc4);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(325);
    dynamic_cast<Func4Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(326);
    dynamic_cast<Func4Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(327);
    dynamic_cast<Func4Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(328);
    dynamic_cast<Func4Context *>(_localctx)->z = match(NLangParser::PARAM);
    setState(329);
    dynamic_cast<Func4Context *>(_localctx)->t = match(NLangParser::PARAM);
     // Order matters in the list, for the fields have no meaning of their own beyond their
     // position.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func4Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func4Context *>(_localctx)->x), strip(dynamic_cast<Func4Context *>(_localctx)->y), strip(dynamic_cast<Func4Context *>(_localctx)->z), strip(dynamic_cast<Func4Context *>(_localctx)->t)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func3Context ------------------------------------------------------------------

NLangParser::Func3Context::Func3Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Func3Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// Three nodes after a complete parse.
std::vector<tree::TerminalNode *> NLangParser::Func3Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// Valid from 0 to 2.
tree::TerminalNode* NLangParser::Func3Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func3Context::getRuleIndex() const {
  return NLangParser::RuleFunc3;
}


// Three parameters. A script line such as the named call "state" with obj, state and duration has
// this many, if each is written as one PARAM.
NLangParser::Func3Context* NLangParser::func3() {
  Func3Context *_localctx = _tracker.createInstance<Func3Context>(_ctx, getState());
  enterRule(_localctx, 62, NLangParser::RuleFunc3);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(332);
    dynamic_cast<Func3Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(333);
    dynamic_cast<Func3Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(334);
    dynamic_cast<Func3Context *>(_localctx)->y = match(NLangParser::PARAM);
    setState(335);
    dynamic_cast<Func3Context *>(_localctx)->z = match(NLangParser::PARAM);
     // The builder is called while the parser is still inside the rule, so the context's start is
     // known but its stop isn't set yet.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func3Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func3Context *>(_localctx)->x), strip(dynamic_cast<Func3Context *>(_localctx)->y), strip(dynamic_cast<Func3Context *>(_localctx)->z)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func2Context ------------------------------------------------------------------

NLangParser::Func2Context::Func2Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Func2Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// Two nodes after a complete parse.
std::vector<tree::TerminalNode *> NLangParser::Func2Context::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 or 1; null otherwise.
tree::TerminalNode* NLangParser::Func2Context::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::Func2Context::getRuleIndex() const {
  return NLangParser::RuleFunc2;
}


// Two parameters. It is the shortest form for which the order of the list can matter.
NLangParser::Func2Context* NLangParser::func2() {
  Func2Context *_localctx = _tracker.createInstance<Func2Context>(_ctx, getState());
  enterRule(_localctx, 64, NLangParser::RuleFunc2);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(338);
    dynamic_cast<Func2Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(339);
    dynamic_cast<Func2Context *>(_localctx)->x = match(NLangParser::PARAM);
    setState(340);
    dynamic_cast<Func2Context *>(_localctx)->y = match(NLangParser::PARAM);
     // Both values are evaluated into the list before the builder is entered, so it never sees a
     // half filled one.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func2Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func2Context *>(_localctx)->x), strip(dynamic_cast<Func2Context *>(_localctx)->y)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Func1Context ------------------------------------------------------------------

NLangParser::Func1Context::Func1Context(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

tree::TerminalNode* NLangParser::Func1Context::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// The one parameter. With a single PARAM in the rule the accessor needs no index, unlike those of
// func2 to func8.
tree::TerminalNode* NLangParser::Func1Context::PARAM() {
  return getToken(NLangParser::PARAM, 0);
}


size_t NLangParser::Func1Context::getRuleIndex() const {
  return NLangParser::RuleFunc1;
}


// One parameter. It differs from execute() with one value by the type of the token: PARAM leads
// here, and a name, number, string, path or variable leads there.
NLangParser::Func1Context* NLangParser::func1() {
  Func1Context *_localctx = _tracker.createInstance<Func1Context>(_ctx, getState());
  enterRule(_localctx, 66, NLangParser::RuleFunc1);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(343);
    dynamic_cast<Func1Context *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(344);
    dynamic_cast<Func1Context *>(_localctx)->x = match(NLangParser::PARAM);
     // A list with a single entry, so that the builder needn't treat this length apart.
     at(_localctx).AddExecuteParamCommand(text(dynamic_cast<Func1Context *>(_localctx)->executeToken), {strip(dynamic_cast<Func1Context *>(_localctx)->x)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ExecuteContext ------------------------------------------------------------------

NLangParser::ExecuteContext::ExecuteContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The name of what is called. The same token type begins the func rules.
tree::TerminalNode* NLangParser::ExecuteContext::EXECUTE() {
  return getToken(NLangParser::EXECUTE, 0);
}

// Of the six accessors from here to STRING() at most one gives a node, the one for the type of the
// value. All give null when the command stands without a value.
tree::TerminalNode* NLangParser::ExecuteContext::PATH() {
  return getToken(NLangParser::PATH, 0);
}

tree::TerminalNode* NLangParser::ExecuteContext::VAR_V() {
  return getToken(NLangParser::VAR_V, 0);
}

tree::TerminalNode* NLangParser::ExecuteContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

tree::TerminalNode* NLangParser::ExecuteContext::INT() {
  return getToken(NLangParser::INT, 0);
}

tree::TerminalNode* NLangParser::ExecuteContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}

tree::TerminalNode* NLangParser::ExecuteContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}


size_t NLangParser::ExecuteContext::getRuleIndex() const {
  return NLangParser::RuleExecute;
}


// Calls a command by its name with one plain value or none. This is the form for the words that
// take a single argument, as opposed to the calls with named parameters.
NLangParser::ExecuteContext* NLangParser::execute() {
  ExecuteContext *_localctx = _tracker.createInstance<ExecuteContext>(_ctx, getState());
  enterRule(_localctx, 68, NLangParser::RuleExecute);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(347);
    // The text of this token is the command's name, so it is kept for the builder.
    dynamic_cast<ExecuteContext *>(_localctx)->executeToken = match(NLangParser::EXECUTE);
    setState(349);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // Six types are possible, and PARAM isn't one of them, for it belongs to the func rules.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::PATH)
      | (1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::VAR)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT)
      | (1ULL << NLangParser::STRING))) != 0)) {
      setState(348);
      // Remembered before it is consumed, in the manner of goto_label().
      dynamic_cast<ExecuteContext *>(_localctx)->x = _input->LT(1);
      _la = _input->LA(1);
      if (!((((_la & ~ 0x3fULL) == 0) &&
        ((1ULL << _la) & ((1ULL << NLangParser::PATH)
        | (1ULL << NLangParser::VAR_V)
        | (1ULL << NLangParser::VAR)
        | (1ULL << NLangParser::INT)
        | (1ULL << NLangParser::FLOAT)
        | (1ULL << NLangParser::STRING))) != 0))) {
        dynamic_cast<ExecuteContext *>(_localctx)->x = _errHandler->recoverInline(this);
      }
      else {
        // Clears the error state before the token is consumed, as match() would do.
        _errHandler->reportMatch(this);
        consume();
      }
    }
     // Called with and without a value. In the latter case the field for it is unset and is passed
     // on through strip() as it is.
     at(_localctx).AddExecuteCommand(text(dynamic_cast<ExecuteContext *>(_localctx)->executeToken), strip(dynamic_cast<ExecuteContext *>(_localctx)->x)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- UserselectContext ------------------------------------------------------------------

NLangParser::UserselectContext::UserselectContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The word that opens the question to the player.
tree::TerminalNode* NLangParser::UserselectContext::USER_SELECT() {
  return getToken(NLangParser::USER_SELECT, 0);
}

// The variable that belongs to the choice.
tree::TerminalNode* NLangParser::UserselectContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

// The header above the answers.
tree::TerminalNode* NLangParser::UserselectContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}

std::vector<tree::TerminalNode *> NLangParser::UserselectContext::PARAM() {
  return getTokens(NLangParser::PARAM);
}

// 0 is the first answer and 1 the second.
tree::TerminalNode* NLangParser::UserselectContext::PARAM(size_t i) {
  return getToken(NLangParser::PARAM, i);
}


size_t NLangParser::UserselectContext::getRuleIndex() const {
  return NLangParser::RuleUserselect;
}


// Asks the player to choose between two answers. The grammar fixes their number at two, so both
// PARAM tokens have to be there. The variable comes first as a plain name, without the mark that
// would make it a VAR_V.
NLangParser::UserselectContext* NLangParser::userselect() {
  UserselectContext *_localctx = _tracker.createInstance<UserselectContext>(_ctx, getState());
  enterRule(_localctx, 70, NLangParser::RuleUserselect);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(353);
    match(NLangParser::USER_SELECT);
    setState(354);
    dynamic_cast<UserselectContext *>(_localctx)->var = match(NLangParser::VAR);
    setState(355);
    dynamic_cast<UserselectContext *>(_localctx)->header = match(NLangParser::STRING);
    setState(356);
    dynamic_cast<UserselectContext *>(_localctx)->p1 = match(NLangParser::PARAM);
    setState(357);
    dynamic_cast<UserselectContext *>(_localctx)->p2 = match(NLangParser::PARAM);
     // The header is the one argument that goes through strip(), for it alone is a quoted string.
     // Variable and answers are passed as text.
     at(_localctx).AddShowUserChoicePopupCommand(text(dynamic_cast<UserselectContext *>(_localctx)->var), strip(dynamic_cast<UserselectContext *>(_localctx)->header), text(dynamic_cast<UserselectContext *>(_localctx)->p1), text(dynamic_cast<UserselectContext *>(_localctx)->p2)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- UservarContext ------------------------------------------------------------------

NLangParser::UservarContext::UservarContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The word that opens the input.
tree::TerminalNode* NLangParser::UservarContext::USER_VAR() {
  return getToken(NLangParser::USER_VAR, 0);
}

// The name under which the player's input belongs.
tree::TerminalNode* NLangParser::UservarContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

std::vector<tree::TerminalNode *> NLangParser::UservarContext::STRING() {
  return getTokens(NLangParser::STRING);
}

// 0 is the header and 1 the label of the button.
tree::TerminalNode* NLangParser::UservarContext::STRING(size_t i) {
  return getToken(NLangParser::STRING, i);
}


size_t NLangParser::UservarContext::getRuleIndex() const {
  return NLangParser::RuleUservar;
}


// Asks the player for a text and names the variable it is for. Header and button are both required
// strings, so the popup can't be left without a label by omission.
NLangParser::UservarContext* NLangParser::uservar() {
  UservarContext *_localctx = _tracker.createInstance<UservarContext>(_ctx, getState());
  enterRule(_localctx, 72, NLangParser::RuleUservar);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(360);
    match(NLangParser::USER_VAR);
    setState(361);
    // The variable's name is a plain VAR, as in userselect().
    dynamic_cast<UservarContext *>(_localctx)->pname = match(NLangParser::VAR);
    setState(362);
    dynamic_cast<UservarContext *>(_localctx)->header = match(NLangParser::STRING);
    setState(363);
    dynamic_cast<UservarContext *>(_localctx)->button = match(NLangParser::STRING);
     // The name goes on as text and the two strings through strip(), in the order of the script.
     at(_localctx).AddShowUserVariablePopupCommand(text(dynamic_cast<UservarContext *>(_localctx)->pname), strip(dynamic_cast<UservarContext *>(_localctx)->header), strip(dynamic_cast<UservarContext *>(_localctx)->button)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- ConfirmContext ------------------------------------------------------------------

NLangParser::ConfirmContext::ConfirmContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The word that opens the confirmation.
tree::TerminalNode* NLangParser::ConfirmContext::CONFIRM() {
  return getToken(NLangParser::CONFIRM, 0);
}

// The label of the button, the only thing that can be set.
tree::TerminalNode* NLangParser::ConfirmContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}


size_t NLangParser::ConfirmContext::getRuleIndex() const {
  return NLangParser::RuleConfirm;
}


// Shows a popup with a single button whose label is required. There is neither a variable nor a
// second answer, so it waits for consent rather than for a choice.
NLangParser::ConfirmContext* NLangParser::confirm() {
  ConfirmContext *_localctx = _tracker.createInstance<ConfirmContext>(_ctx, getState());
  enterRule(_localctx, 74, NLangParser::RuleConfirm);

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(366);
    match(NLangParser::CONFIRM);
    setState(367);
    dynamic_cast<ConfirmContext *>(_localctx)->button = match(NLangParser::STRING);
     // The label goes through strip(), like the other quoted strings.
     at(_localctx).AddShowConfirmationPopupCommand(strip(dynamic_cast<ConfirmContext *>(_localctx)->button)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- AssignContext ------------------------------------------------------------------

NLangParser::AssignContext::AssignContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// One or two: the variable that is set and, if the value is a variable as well, that one.
std::vector<tree::TerminalNode *> NLangParser::AssignContext::VAR_V() {
  return getTokens(NLangParser::VAR_V);
}

// 0 is the target and 1 the source, which is null unless one variable is copied into another.
tree::TerminalNode* NLangParser::AssignContext::VAR_V(size_t i) {
  return getToken(NLangParser::VAR_V, i);
}

// The equals sign between the two sides.
tree::TerminalNode* NLangParser::AssignContext::EQ() {
  return getToken(NLangParser::EQ, 0);
}

// One of the possible types of the value, as are the four accessors after it. If none of these
// five gives a node the value is a variable, to be found as VAR_V(1).
tree::TerminalNode* NLangParser::AssignContext::PATH() {
  return getToken(NLangParser::PATH, 0);
}

tree::TerminalNode* NLangParser::AssignContext::VAR() {
  return getToken(NLangParser::VAR, 0);
}

tree::TerminalNode* NLangParser::AssignContext::INT() {
  return getToken(NLangParser::INT, 0);
}

tree::TerminalNode* NLangParser::AssignContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}

tree::TerminalNode* NLangParser::AssignContext::STRING() {
  return getToken(NLangParser::STRING, 0);
}


size_t NLangParser::AssignContext::getRuleIndex() const {
  return NLangParser::RuleAssign;
}


// Sets a variable to a value. The target has to be a VAR_V, and the value can be any of the six
// types that execute() takes, a variable included. It is required: there is no form that clears a
// variable by leaving the right side empty.
NLangParser::AssignContext* NLangParser::assign() {
  AssignContext *_localctx = _tracker.createInstance<AssignContext>(_ctx, getState());
  enterRule(_localctx, 76, NLangParser::RuleAssign);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(370);
    // The target is kept in a field of its own, so that it can't be mixed up with a variable on
    // the right side.
    dynamic_cast<AssignContext *>(_localctx)->var_vToken = match(NLangParser::VAR_V);
    setState(371);
    match(NLangParser::EQ);
    setState(372);
    dynamic_cast<AssignContext *>(_localctx)->v = _input->LT(1);
    _la = _input->LA(1);
    // No earlier test guards this place, in contrast to the optional values in execute(), so a
    // wrong or missing token does get here.
    if (!((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::PATH)
      | (1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::VAR)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT)
      | (1ULL << NLangParser::STRING))) != 0))) {
      // On success the value is the token found or made up by the error strategy, and the
      // assignment is still added; otherwise this throws and nothing is.
      dynamic_cast<AssignContext *>(_localctx)->v = _errHandler->recoverInline(this);
    }
    else {
      _errHandler->reportMatch(this);
      consume();
    }
     // Both sides go through strip(). Whether the right side names a variable isn't decided here;
     // AssignVarCommand() sees that from a leading "$".
     at(_localctx).AddAssignVarCommand(strip(dynamic_cast<AssignContext *>(_localctx)->var_vToken), strip(dynamic_cast<AssignContext *>(_localctx)->v)); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Call_functionContext ------------------------------------------------------------------

NLangParser::Call_functionContext::Call_functionContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The token that announces a call of a function declared in a script.
tree::TerminalNode* NLangParser::Call_functionContext::CALL_F() {
  return getToken(NLangParser::CALL_F, 0);
}

std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the function's name. Higher indexes are arguments that are plain names, counted without
// those of other types.
tree::TerminalNode* NLangParser::Call_functionContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}

// Arguments that are paths. This accessor and those for the other types each see their own type
// only, so they don't tell an argument's position; the fields of the context do.
std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::PATH() {
  return getTokens(NLangParser::PATH);
}

tree::TerminalNode* NLangParser::Call_functionContext::PATH(size_t i) {
  return getToken(NLangParser::PATH, i);
}

// Arguments that are variables. They are nodes with the variable's written name, not with its
// value.
std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::VAR_V() {
  return getTokens(NLangParser::VAR_V);
}

tree::TerminalNode* NLangParser::Call_functionContext::VAR_V(size_t i) {
  return getToken(NLangParser::VAR_V, i);
}

std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::INT() {
  return getTokens(NLangParser::INT);
}

tree::TerminalNode* NLangParser::Call_functionContext::INT(size_t i) {
  return getToken(NLangParser::INT, i);
}

std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::FLOAT() {
  return getTokens(NLangParser::FLOAT);
}

tree::TerminalNode* NLangParser::Call_functionContext::FLOAT(size_t i) {
  return getToken(NLangParser::FLOAT, i);
}

// Arguments in quotation marks.
std::vector<tree::TerminalNode *> NLangParser::Call_functionContext::STRING() {
  return getTokens(NLangParser::STRING);
}

tree::TerminalNode* NLangParser::Call_functionContext::STRING(size_t i) {
  return getToken(NLangParser::STRING, i);
}


size_t NLangParser::Call_functionContext::getRuleIndex() const {
  return NLangParser::RuleCall_function;
}


// Calls a function of a script with up to five arguments. The optional arguments are nested, each
// within the one before, because a second can't exist without a first. A sixth isn't read here and
// meets the terminator check in cmd() instead. Whether the function exists is checked when the
// call is run, in FunctionCall.
NLangParser::Call_functionContext* NLangParser::call_function() {
  Call_functionContext *_localctx = _tracker.createInstance<Call_functionContext>(_ctx, getState());
  enterRule(_localctx, 78, NLangParser::RuleCall_function);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(375);
    match(NLangParser::CALL_F);
    setState(376);
    // Required, and always a plain name. An argument that is also a plain name can't be taken for
    // it, since this one comes first.
    dynamic_cast<Call_functionContext *>(_localctx)->name = match(NLangParser::VAR);
    setState(390);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // Does the first argument exist? If not, all five fields stay unset and control goes straight
    // to the builder call.
    if ((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::PATH)
      | (1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::VAR)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT)
      | (1ULL << NLangParser::STRING))) != 0)) {
      setState(377);
      // Holds the token while the set is tested a second time, as in execute().
      dynamic_cast<Call_functionContext *>(_localctx)->a = _input->LT(1);
      _la = _input->LA(1);
      if (!((((_la & ~ 0x3fULL) == 0) &&
        ((1ULL << _la) & ((1ULL << NLangParser::PATH)
        | (1ULL << NLangParser::VAR_V)
        | (1ULL << NLangParser::VAR)
        | (1ULL << NLangParser::INT)
        | (1ULL << NLangParser::FLOAT)
        | (1ULL << NLangParser::STRING))) != 0))) {
        dynamic_cast<Call_functionContext *>(_localctx)->a = _errHandler->recoverInline(this);
      }
      else {
        _errHandler->reportMatch(this);
        consume();
      }
      // After the first argument the question is asked again, one level deeper, and so on up to
      // the fifth.
      setState(388);
      _errHandler->sync(this);

      _la = _input->LA(1);
      // The same six types are possible in each position, so one argument's type doesn't restrict
      // the next.
      if ((((_la & ~ 0x3fULL) == 0) &&
        ((1ULL << _la) & ((1ULL << NLangParser::PATH)
        | (1ULL << NLangParser::VAR_V)
        | (1ULL << NLangParser::VAR)
        | (1ULL << NLangParser::INT)
        | (1ULL << NLangParser::FLOAT)
        | (1ULL << NLangParser::STRING))) != 0)) {
        setState(378);
        dynamic_cast<Call_functionContext *>(_localctx)->b = _input->LT(1);
        _la = _input->LA(1);
        if (!((((_la & ~ 0x3fULL) == 0) &&
          ((1ULL << _la) & ((1ULL << NLangParser::PATH)
          | (1ULL << NLangParser::VAR_V)
          | (1ULL << NLangParser::VAR)
          | (1ULL << NLangParser::INT)
          | (1ULL << NLangParser::FLOAT)
          | (1ULL << NLangParser::STRING))) != 0))) {
          dynamic_cast<Call_functionContext *>(_localctx)->b = _errHandler->recoverInline(this);
        }
        else {
          _errHandler->reportMatch(this);
          consume();
        }
        setState(386);
        _errHandler->sync(this);

        _la = _input->LA(1);
        // Reached with two arguments read. When this fails the two outer levels end, too, since
        // nothing follows the nested blocks but the builder call.
        if ((((_la & ~ 0x3fULL) == 0) &&
          ((1ULL << _la) & ((1ULL << NLangParser::PATH)
          | (1ULL << NLangParser::VAR_V)
          | (1ULL << NLangParser::VAR)
          | (1ULL << NLangParser::INT)
          | (1ULL << NLangParser::FLOAT)
          | (1ULL << NLangParser::STRING))) != 0)) {
          setState(379);
          dynamic_cast<Call_functionContext *>(_localctx)->c = _input->LT(1);
          _la = _input->LA(1);
          if (!((((_la & ~ 0x3fULL) == 0) &&
            ((1ULL << _la) & ((1ULL << NLangParser::PATH)
            | (1ULL << NLangParser::VAR_V)
            | (1ULL << NLangParser::VAR)
            | (1ULL << NLangParser::INT)
            | (1ULL << NLangParser::FLOAT)
            | (1ULL << NLangParser::STRING))) != 0))) {
            dynamic_cast<Call_functionContext *>(_localctx)->c = _errHandler->recoverInline(this);
          }
          else {
            _errHandler->reportMatch(this);
            consume();
          }
          setState(384);
          _errHandler->sync(this);

          _la = _input->LA(1);
          // With three read, a fourth is looked for. The state differs from level to level, so an
          // error message names what can follow at this very point.
          if ((((_la & ~ 0x3fULL) == 0) &&
            ((1ULL << _la) & ((1ULL << NLangParser::PATH)
            | (1ULL << NLangParser::VAR_V)
            | (1ULL << NLangParser::VAR)
            | (1ULL << NLangParser::INT)
            | (1ULL << NLangParser::FLOAT)
            | (1ULL << NLangParser::STRING))) != 0)) {
            setState(380);
            dynamic_cast<Call_functionContext *>(_localctx)->d = _input->LT(1);
            _la = _input->LA(1);
            if (!((((_la & ~ 0x3fULL) == 0) &&
              ((1ULL << _la) & ((1ULL << NLangParser::PATH)
              | (1ULL << NLangParser::VAR_V)
              | (1ULL << NLangParser::VAR)
              | (1ULL << NLangParser::INT)
              | (1ULL << NLangParser::FLOAT)
              | (1ULL << NLangParser::STRING))) != 0))) {
              dynamic_cast<Call_functionContext *>(_localctx)->d = _errHandler->recoverInline(this);
            }
            else {
              _errHandler->reportMatch(this);
              consume();
            }
            setState(382);
            _errHandler->sync(this);

            _la = _input->LA(1);
            // The innermost level, for the fifth and last argument. There is no decision after it.
            if ((((_la & ~ 0x3fULL) == 0) &&
              ((1ULL << _la) & ((1ULL << NLangParser::PATH)
              | (1ULL << NLangParser::VAR_V)
              | (1ULL << NLangParser::VAR)
              | (1ULL << NLangParser::INT)
              | (1ULL << NLangParser::FLOAT)
              | (1ULL << NLangParser::STRING))) != 0)) {
              setState(381);
              dynamic_cast<Call_functionContext *>(_localctx)->e = _input->LT(1);
              _la = _input->LA(1);
              if (!((((_la & ~ 0x3fULL) == 0) &&
                ((1ULL << _la) & ((1ULL << NLangParser::PATH)
                | (1ULL << NLangParser::VAR_V)
                | (1ULL << NLangParser::VAR)
                | (1ULL << NLangParser::INT)
                | (1ULL << NLangParser::FLOAT)
                | (1ULL << NLangParser::STRING))) != 0))) {
                // The token was tested on entering this level, so the way through consume() is the
                // usual one.
                dynamic_cast<Call_functionContext *>(_localctx)->e = _errHandler->recoverInline(this);
              }
              else {
                _errHandler->reportMatch(this);
                consume();
              }
            }
          }
        }
      }
    }
     // Five values are passed in any case. With two arguments the last three come from unset
     // fields, so the list's length doesn't tell how many were written.
     at(_localctx).CallFunction(strip(dynamic_cast<Call_functionContext *>(_localctx)->name), {strip(dynamic_cast<Call_functionContext *>(_localctx)->a), strip(dynamic_cast<Call_functionContext *>(_localctx)->b), strip(dynamic_cast<Call_functionContext *>(_localctx)->c), strip(dynamic_cast<Call_functionContext *>(_localctx)->d), strip(dynamic_cast<Call_functionContext *>(_localctx)->e)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- Declare_functionContext ------------------------------------------------------------------

NLangParser::Declare_functionContext::Declare_functionContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// The token that announces a declaration.
tree::TerminalNode* NLangParser::Declare_functionContext::DECLARE_F() {
  return getToken(NLangParser::DECLARE_F, 0);
}

// The function's name and its parameters in one vector, the name first.
std::vector<tree::TerminalNode *> NLangParser::Declare_functionContext::VAR() {
  return getTokens(NLangParser::VAR);
}

// 0 is the name, 1 to 5 are the parameters. Since all are VAR tokens the index does give the
// position here, unlike in Call_functionContext.
tree::TerminalNode* NLangParser::Declare_functionContext::VAR(size_t i) {
  return getToken(NLangParser::VAR, i);
}


size_t NLangParser::Declare_functionContext::getRuleIndex() const {
  return NLangParser::RuleDeclare_function;
}


// Declares a function with up to five named parameters, as many as a call can pass. The rule
// covers the head alone: the commands of the function are read by later rounds of prog(), and what
// belongs to it is for the builder to keep track of.
NLangParser::Declare_functionContext* NLangParser::declare_function() {
  Declare_functionContext *_localctx = _tracker.createInstance<Declare_functionContext>(_ctx, getState());
  enterRule(_localctx, 80, NLangParser::RuleDeclare_function);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(394);
    match(NLangParser::DECLARE_F);
    setState(395);
    // The name by which calls find the function.
    dynamic_cast<Declare_functionContext *>(_localctx)->name = match(NLangParser::VAR);
    setState(409);
    _errHandler->sync(this);

    _la = _input->LA(1);
    // One type is possible, so a plain comparison does what takes a set of bits in
    // call_function(). Values such as numbers can't be parameters of a declaration.
    if (_la == NLangParser::VAR) {
      setState(396);
      dynamic_cast<Declare_functionContext *>(_localctx)->a = match(NLangParser::VAR);
      // From here on the levels are nested as in call_function(): the first missing parameter ends
      // the list.
      setState(407);
      _errHandler->sync(this);

      _la = _input->LA(1);
      if (_la == NLangParser::VAR) {
        setState(397);
        dynamic_cast<Declare_functionContext *>(_localctx)->b = match(NLangParser::VAR);
        setState(405);
        _errHandler->sync(this);

        _la = _input->LA(1);
        if (_la == NLangParser::VAR) {
          setState(398);
          dynamic_cast<Declare_functionContext *>(_localctx)->c = match(NLangParser::VAR);
          setState(403);
          _errHandler->sync(this);

          _la = _input->LA(1);
          // Three parameters have been read at this point.
          if (_la == NLangParser::VAR) {
            setState(399);
            dynamic_cast<Declare_functionContext *>(_localctx)->d = match(NLangParser::VAR);
            setState(401);
            _errHandler->sync(this);

            _la = _input->LA(1);
            // The last possible parameter. A sixth name is left over and makes cmd() complain
            // about a missing terminator.
            if (_la == NLangParser::VAR) {
              setState(400);
              dynamic_cast<Declare_functionContext *>(_localctx)->e = match(NLangParser::VAR);
            }
          }
        }
      }
    }
     // Like a call, a declaration passes five entries whatever was written, so the positions of
     // names and values agree: the second parameter takes the second argument.
     at(_localctx).DeclareFunction(strip(dynamic_cast<Declare_functionContext *>(_localctx)->name), {strip(dynamic_cast<Declare_functionContext *>(_localctx)->a), strip(dynamic_cast<Declare_functionContext *>(_localctx)->b), strip(dynamic_cast<Declare_functionContext *>(_localctx)->c), strip(dynamic_cast<Declare_functionContext *>(_localctx)->d), strip(dynamic_cast<Declare_functionContext *>(_localctx)->e)}); 
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

//----------------- NumberContext ------------------------------------------------------------------

NLangParser::NumberContext::NumberContext(ParserRuleContext *parent, size_t invokingState)
  : ParserRuleContext(parent, invokingState) {
}

// Set when the number is given by a variable.
tree::TerminalNode* NLangParser::NumberContext::VAR_V() {
  return getToken(NLangParser::VAR_V, 0);
}

// Set for a whole number.
tree::TerminalNode* NLangParser::NumberContext::INT() {
  return getToken(NLangParser::INT, 0);
}

// Set for a FLOAT. One of the three accessors gives a node after a good parse, which tells how the
// number was written.
tree::TerminalNode* NLangParser::NumberContext::FLOAT() {
  return getToken(NLangParser::FLOAT, 0);
}


size_t NLangParser::NumberContext::getRuleIndex() const {
  return NLangParser::RuleNumber;
}


// A number or a variable that stands for one. It calls no builder method; the rules that use it
// keep the returned context and ask for its value in their own call. message(), show(), showl(),
// showr(), move(), look() and camera() read their numbers through it.
NLangParser::NumberContext* NLangParser::number() {
  NumberContext *_localctx = _tracker.createInstance<NumberContext>(_ctx, getState());
  enterRule(_localctx, 82, NLangParser::RuleNumber);
  size_t _la = 0;

  auto onExit = finally([=] {
    exitRule();
  });
  try {
    enterOuterAlt(_localctx, 1);
    setState(413);
    _la = _input->LA(1);
    if (!((((_la & ~ 0x3fULL) == 0) &&
      ((1ULL << _la) & ((1ULL << NLangParser::VAR_V)
      | (1ULL << NLangParser::INT)
      | (1ULL << NLangParser::FLOAT))) != 0))) {
    // The token found isn't kept in a field here, so the result is dropped. The text of the number
    // is reached through the context instead.
    _errHandler->recoverInline(this);
    }
    else {
      // As in goto_label(), the success is reported before the token is consumed.
      _errHandler->reportMatch(this);
      consume();
    }
   
  }
  catch (RecognitionException &e) {
    _errHandler->reportError(this, e);
    _localctx->exception = std::current_exception();
    _errHandler->recover(this, _localctx->exception);
  }

  return _localctx;
}

// Static vars and initialization.
std::vector<dfa::DFA> NLangParser::_decisionToDFA;
// Prediction contexts that are equal are shared through this cache, by all parsers, which keeps
// the decision tables small.
atn::PredictionContextCache NLangParser::_sharedContextCache;

// We own the ATN which in turn owns the ATN states.
atn::ATN NLangParser::_atn;
// Filled by the initializer below and read by the deserializer. It has to be there before a parser
// is made.
std::vector<uint16_t> NLangParser::_serializedATN;

// In the order of the rule indexes, so "prog" is 0 and "number" is 41. The order must not be
// changed by itself, since contexts and tables refer to these positions.
std::vector<std::string> NLangParser::_ruleNames = {
  "prog", "cmd", "nl", "place", "moveobj", "message", "fake", "goto_label", 
  "label", "addtask", "hideall", "showall", "hidedialog", "showdialog", 
  "hide", "show", "showl", "showr", "remove", "say", "char_command", "move", 
  "look", "camera", "fix", "removeobj", "func8", "func7", "func6", "func5", 
  "func4", "func3", "func2", "func1", "execute", "userselect", "uservar", 
  "confirm", "assign", "call_function", "declare_function", "number"
};

// Indexed by token type, with the spelling of those tokens that have a fixed one: 4 is "'='" and 6
// is "'@cam'". The quotation marks are part of the name as shown in messages. Types that can be
// spelled in many ways have no entry of use here and are found in the next table.
std::vector<std::string> NLangParser::_literalNames = {
  "", "';'", "", "", "'='", "", "'@cam'", "'userselect'", "'uservar'", "'confirm'", 
  "'place'", "'move'", "'message'", "'@@@fake'", "'goto'", "'addtask'", 
  "'hideall'", "'showall'", "'hidedialog'", "'showdialog'", "'hide'", "'runtask'", 
  "", "'look'", "'say'", "'show'", "'showl'", "'showr'", "'remove'", "'fix'", 
  "", "", "", "", "", "", "", "", "", "'.'"
};

// Also indexed by token type: 5 is "EXECUTE" and 34 is "VAR". The semicolon, type 1, has no
// symbolic name, as the grammar uses it only literally.
std::vector<std::string> NLangParser::_symbolicNames = {
  "", "", "CALL_F", "DECLARE_F", "EQ", "EXECUTE", "CAMERA", "USER_SELECT", 
  "USER_VAR", "CONFIRM", "PLACE", "MOVE", "MESSAGE", "FAKE", "GOTO_LABEL", 
  "ADD_TASK", "HIDE_ALL", "SHOW_ALL", "HIDE_DIALOG", "SHOW_DIALOG", "HIDE", 
  "RUNTASK", "LABEL", "LOOK", "SAY_CHAR", "SHOW_CHAR", "SHOWL_CHAR", "SHOWR_CHAR", 
  "REMOVE_CHAR", "FIX_TOKEN", "PARAM", "CHAR", "PATH", "VAR_V", "VAR", "INT", 
  "FLOAT", "STRING", "NEWLINE", "DOT", "WS", "LINE_COMMENT"
};

// Built from the two tables above, so it must be defined after them: objects in one file are
// initialized in the order of their definitions.
dfa::Vocabulary NLangParser::_vocabulary(_literalNames, _symbolicNames);

// Has to stand before _init, whose constructor appends to it.
std::vector<std::string> NLangParser::_tokenNames;

// Prepares the static tables once, while the program starts. All parsers use what is made here, so
// nothing in it depends on an instance.
NLangParser::Initializer::Initializer() {
	// One name for each token type. The table of symbolic names is the one to count by, as it
	// reaches up to the highest type, 41, while that of the spellings ends at 39.
	for (size_t i = 0; i < _symbolicNames.size(); ++i) {
		// The spelling is preferred and the symbolic name is the fallback: type 6 becomes
		// "'@cam'", while type 5 has no spelling and becomes "EXECUTE".
		std::string name = _vocabulary.getLiteralName(i);
		if (name.empty()) {
			name = _vocabulary.getSymbolicName(i);
		}

		if (name.empty()) {
			// Type 0 is no valid token and has neither name. An entry is added nevertheless, so
			// that the index goes on being the token type.
			_tokenNames.push_back("<INVALID>");
		} else {
      _tokenNames.push_back(name);
    }
	}

  // The grammar in the form in which the runtime loads it. The state numbers, rule indexes and
  // token types used in the methods above refer to it, so table and code belong together and
  // neither can be edited alone.
  _serializedATN = {
    0x3, 0x608b, 0xa72a, 0x8133, 0xb9ed, 0x417c, 0x3be7, 0x7786, 0x5964, 
    0x3, 0x2b, 0x1a2, 0x4, 0x2, 0x9, 0x2, 0x4, 0x3, 0x9, 0x3, 0x4, 0x4, 
    0x9, 0x4, 0x4, 0x5, 0x9, 0x5, 0x4, 0x6, 0x9, 0x6, 0x4, 0x7, 0x9, 0x7, 
    0x4, 0x8, 0x9, 0x8, 0x4, 0x9, 0x9, 0x9, 0x4, 0xa, 0x9, 0xa, 0x4, 0xb, 
    0x9, 0xb, 0x4, 0xc, 0x9, 0xc, 0x4, 0xd, 0x9, 0xd, 0x4, 0xe, 0x9, 0xe, 
    0x4, 0xf, 0x9, 0xf, 0x4, 0x10, 0x9, 0x10, 0x4, 0x11, 0x9, 0x11, 0x4, 
    0x12, 0x9, 0x12, 0x4, 0x13, 0x9, 0x13, 0x4, 0x14, 0x9, 0x14, 0x4, 0x15, 
    0x9, 0x15, 0x4, 0x16, 0x9, 0x16, 0x4, 0x17, 0x9, 0x17, 0x4, 0x18, 0x9, 
    0x18, 0x4, 0x19, 0x9, 0x19, 0x4, 0x1a, 0x9, 0x1a, 0x4, 0x1b, 0x9, 0x1b, 
    0x4, 0x1c, 0x9, 0x1c, 0x4, 0x1d, 0x9, 0x1d, 0x4, 0x1e, 0x9, 0x1e, 0x4, 
    0x1f, 0x9, 0x1f, 0x4, 0x20, 0x9, 0x20, 0x4, 0x21, 0x9, 0x21, 0x4, 0x22, 
    0x9, 0x22, 0x4, 0x23, 0x9, 0x23, 0x4, 0x24, 0x9, 0x24, 0x4, 0x25, 0x9, 
    0x25, 0x4, 0x26, 0x9, 0x26, 0x4, 0x27, 0x9, 0x27, 0x4, 0x28, 0x9, 0x28, 
    0x4, 0x29, 0x9, 0x29, 0x4, 0x2a, 0x9, 0x2a, 0x4, 0x2b, 0x9, 0x2b, 0x3, 
    0x2, 0x6, 0x2, 0x58, 0xa, 0x2, 0xd, 0x2, 0xe, 0x2, 0x59, 0x3, 0x2, 0x3, 
    0x2, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 
    0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 
    0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 
    0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 
    0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 
    0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x3, 0x5, 0x3, 0x85, 0xa, 0x3, 
    0x3, 0x3, 0x6, 0x3, 0x88, 0xa, 0x3, 0xd, 0x3, 0xe, 0x3, 0x89, 0x3, 0x3, 
    0x3, 0x3, 0x5, 0x3, 0x8e, 0xa, 0x3, 0x3, 0x4, 0x3, 0x4, 0x3, 0x5, 0x3, 
    0x5, 0x3, 0x5, 0x3, 0x5, 0x3, 0x5, 0x3, 0x5, 0x3, 0x5, 0x3, 0x6, 0x3, 
    0x6, 0x3, 0x6, 0x3, 0x6, 0x3, 0x6, 0x3, 0x6, 0x3, 0x7, 0x3, 0x7, 0x3, 
    0x7, 0x3, 0x7, 0x3, 0x7, 0x5, 0x7, 0xa4, 0xa, 0x7, 0x3, 0x7, 0x3, 0x7, 
    0x3, 0x8, 0x3, 0x8, 0x3, 0x9, 0x3, 0x9, 0x3, 0x9, 0x3, 0x9, 0x3, 0xa, 
    0x3, 0xa, 0x3, 0xa, 0x3, 0xb, 0x3, 0xb, 0x3, 0xb, 0x3, 0xb, 0x3, 0xb, 
    0x3, 0xc, 0x3, 0xc, 0x5, 0xc, 0xb8, 0xa, 0xc, 0x3, 0xc, 0x3, 0xc, 0x3, 
    0xd, 0x3, 0xd, 0x5, 0xd, 0xbe, 0xa, 0xd, 0x3, 0xd, 0x3, 0xd, 0x3, 0xe, 
    0x3, 0xe, 0x3, 0xe, 0x3, 0xf, 0x3, 0xf, 0x3, 0xf, 0x3, 0x10, 0x3, 0x10, 
    0x3, 0x10, 0x3, 0x10, 0x3, 0x11, 0x3, 0x11, 0x3, 0x11, 0x3, 0x11, 0x3, 
    0x11, 0x3, 0x11, 0x3, 0x11, 0x3, 0x11, 0x5, 0x11, 0xd4, 0xa, 0x11, 0x3, 
    0x11, 0x3, 0x11, 0x3, 0x12, 0x3, 0x12, 0x3, 0x12, 0x3, 0x12, 0x5, 0x12, 
    0xdc, 0xa, 0x12, 0x3, 0x12, 0x3, 0x12, 0x3, 0x13, 0x3, 0x13, 0x3, 0x13, 
    0x3, 0x13, 0x5, 0x13, 0xe4, 0xa, 0x13, 0x3, 0x13, 0x3, 0x13, 0x3, 0x14, 
    0x3, 0x14, 0x3, 0x14, 0x3, 0x14, 0x3, 0x15, 0x3, 0x15, 0x3, 0x15, 0x3, 
    0x15, 0x3, 0x15, 0x3, 0x16, 0x3, 0x16, 0x3, 0x16, 0x5, 0x16, 0xf4, 0xa, 
    0x16, 0x3, 0x16, 0x3, 0x16, 0x3, 0x17, 0x3, 0x17, 0x3, 0x17, 0x3, 0x17, 
    0x3, 0x17, 0x3, 0x17, 0x3, 0x17, 0x3, 0x18, 0x3, 0x18, 0x3, 0x18, 0x3, 
    0x18, 0x5, 0x18, 0x103, 0xa, 0x18, 0x3, 0x18, 0x5, 0x18, 0x106, 0xa, 
    0x18, 0x3, 0x18, 0x3, 0x18, 0x3, 0x19, 0x3, 0x19, 0x3, 0x19, 0x3, 0x19, 
    0x3, 0x19, 0x3, 0x19, 0x3, 0x19, 0x3, 0x1a, 0x3, 0x1a, 0x3, 0x1a, 0x3, 
    0x1a, 0x3, 0x1a, 0x3, 0x1a, 0x3, 0x1a, 0x3, 0x1a, 0x3, 0x1a, 0x3, 0x1b, 
    0x3, 0x1b, 0x3, 0x1b, 0x3, 0x1b, 0x3, 0x1b, 0x3, 0x1b, 0x3, 0x1b, 0x3, 
    0x1b, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 
    0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1c, 0x3, 0x1d, 0x3, 
    0x1d, 0x3, 0x1d, 0x3, 0x1d, 0x3, 0x1d, 0x3, 0x1d, 0x3, 0x1d, 0x3, 0x1d, 
    0x3, 0x1d, 0x3, 0x1d, 0x3, 0x1e, 0x3, 0x1e, 0x3, 0x1e, 0x3, 0x1e, 0x3, 
    0x1e, 0x3, 0x1e, 0x3, 0x1e, 0x3, 0x1e, 0x3, 0x1e, 0x3, 0x1f, 0x3, 0x1f, 
    0x3, 0x1f, 0x3, 0x1f, 0x3, 0x1f, 0x3, 0x1f, 0x3, 0x1f, 0x3, 0x1f, 0x3, 
    0x20, 0x3, 0x20, 0x3, 0x20, 0x3, 0x20, 0x3, 0x20, 0x3, 0x20, 0x3, 0x20, 
    0x3, 0x21, 0x3, 0x21, 0x3, 0x21, 0x3, 0x21, 0x3, 0x21, 0x3, 0x21, 0x3, 
    0x22, 0x3, 0x22, 0x3, 0x22, 0x3, 0x22, 0x3, 0x22, 0x3, 0x23, 0x3, 0x23, 
    0x3, 0x23, 0x3, 0x23, 0x3, 0x24, 0x3, 0x24, 0x5, 0x24, 0x160, 0xa, 0x24, 
    0x3, 0x24, 0x3, 0x24, 0x3, 0x25, 0x3, 0x25, 0x3, 0x25, 0x3, 0x25, 0x3, 
    0x25, 0x3, 0x25, 0x3, 0x25, 0x3, 0x26, 0x3, 0x26, 0x3, 0x26, 0x3, 0x26, 
    0x3, 0x26, 0x3, 0x26, 0x3, 0x27, 0x3, 0x27, 0x3, 0x27, 0x3, 0x27, 0x3, 
    0x28, 0x3, 0x28, 0x3, 0x28, 0x3, 0x28, 0x3, 0x28, 0x3, 0x29, 0x3, 0x29, 
    0x3, 0x29, 0x3, 0x29, 0x3, 0x29, 0x3, 0x29, 0x3, 0x29, 0x5, 0x29, 0x181, 
    0xa, 0x29, 0x5, 0x29, 0x183, 0xa, 0x29, 0x5, 0x29, 0x185, 0xa, 0x29, 
    0x5, 0x29, 0x187, 0xa, 0x29, 0x5, 0x29, 0x189, 0xa, 0x29, 0x3, 0x29, 
    0x3, 0x29, 0x3, 0x2a, 0x3, 0x2a, 0x3, 0x2a, 0x3, 0x2a, 0x3, 0x2a, 0x3, 
    0x2a, 0x3, 0x2a, 0x5, 0x2a, 0x194, 0xa, 0x2a, 0x5, 0x2a, 0x196, 0xa, 
    0x2a, 0x5, 0x2a, 0x198, 0xa, 0x2a, 0x5, 0x2a, 0x19a, 0xa, 0x2a, 0x5, 
    0x2a, 0x19c, 0xa, 0x2a, 0x3, 0x2a, 0x3, 0x2a, 0x3, 0x2b, 0x3, 0x2b, 
    0x3, 0x2b, 0x2, 0x2, 0x2c, 0x2, 0x4, 0x6, 0x8, 0xa, 0xc, 0xe, 0x10, 
    0x12, 0x14, 0x16, 0x18, 0x1a, 0x1c, 0x1e, 0x20, 0x22, 0x24, 0x26, 0x28, 
    0x2a, 0x2c, 0x2e, 0x30, 0x32, 0x34, 0x36, 0x38, 0x3a, 0x3c, 0x3e, 0x40, 
    0x42, 0x44, 0x46, 0x48, 0x4a, 0x4c, 0x4e, 0x50, 0x52, 0x54, 0x2, 0x6, 
    0x3, 0x2, 0x23, 0x24, 0x4, 0x2, 0x22, 0x22, 0x24, 0x27, 0x3, 0x2, 0x22, 
    0x27, 0x4, 0x2, 0x23, 0x23, 0x25, 0x26, 0x2, 0x1b5, 0x2, 0x57, 0x3, 
    0x2, 0x2, 0x2, 0x4, 0x84, 0x3, 0x2, 0x2, 0x2, 0x6, 0x8f, 0x3, 0x2, 0x2, 
    0x2, 0x8, 0x91, 0x3, 0x2, 0x2, 0x2, 0xa, 0x98, 0x3, 0x2, 0x2, 0x2, 0xc, 
    0x9e, 0x3, 0x2, 0x2, 0x2, 0xe, 0xa7, 0x3, 0x2, 0x2, 0x2, 0x10, 0xa9, 
    0x3, 0x2, 0x2, 0x2, 0x12, 0xad, 0x3, 0x2, 0x2, 0x2, 0x14, 0xb0, 0x3, 
    0x2, 0x2, 0x2, 0x16, 0xb5, 0x3, 0x2, 0x2, 0x2, 0x18, 0xbb, 0x3, 0x2, 
    0x2, 0x2, 0x1a, 0xc1, 0x3, 0x2, 0x2, 0x2, 0x1c, 0xc4, 0x3, 0x2, 0x2, 
    0x2, 0x1e, 0xc7, 0x3, 0x2, 0x2, 0x2, 0x20, 0xcb, 0x3, 0x2, 0x2, 0x2, 
    0x22, 0xd7, 0x3, 0x2, 0x2, 0x2, 0x24, 0xdf, 0x3, 0x2, 0x2, 0x2, 0x26, 
    0xe7, 0x3, 0x2, 0x2, 0x2, 0x28, 0xeb, 0x3, 0x2, 0x2, 0x2, 0x2a, 0xf0, 
    0x3, 0x2, 0x2, 0x2, 0x2c, 0xf7, 0x3, 0x2, 0x2, 0x2, 0x2e, 0xfe, 0x3, 
    0x2, 0x2, 0x2, 0x30, 0x109, 0x3, 0x2, 0x2, 0x2, 0x32, 0x110, 0x3, 0x2, 
    0x2, 0x2, 0x34, 0x119, 0x3, 0x2, 0x2, 0x2, 0x36, 0x121, 0x3, 0x2, 0x2, 
    0x2, 0x38, 0x12c, 0x3, 0x2, 0x2, 0x2, 0x3a, 0x136, 0x3, 0x2, 0x2, 0x2, 
    0x3c, 0x13f, 0x3, 0x2, 0x2, 0x2, 0x3e, 0x147, 0x3, 0x2, 0x2, 0x2, 0x40, 
    0x14e, 0x3, 0x2, 0x2, 0x2, 0x42, 0x154, 0x3, 0x2, 0x2, 0x2, 0x44, 0x159, 
    0x3, 0x2, 0x2, 0x2, 0x46, 0x15d, 0x3, 0x2, 0x2, 0x2, 0x48, 0x163, 0x3, 
    0x2, 0x2, 0x2, 0x4a, 0x16a, 0x3, 0x2, 0x2, 0x2, 0x4c, 0x170, 0x3, 0x2, 
    0x2, 0x2, 0x4e, 0x174, 0x3, 0x2, 0x2, 0x2, 0x50, 0x179, 0x3, 0x2, 0x2, 
    0x2, 0x52, 0x18c, 0x3, 0x2, 0x2, 0x2, 0x54, 0x19f, 0x3, 0x2, 0x2, 0x2, 
    0x56, 0x58, 0x5, 0x4, 0x3, 0x2, 0x57, 0x56, 0x3, 0x2, 0x2, 0x2, 0x58, 
    0x59, 0x3, 0x2, 0x2, 0x2, 0x59, 0x57, 0x3, 0x2, 0x2, 0x2, 0x59, 0x5a, 
    0x3, 0x2, 0x2, 0x2, 0x5a, 0x5b, 0x3, 0x2, 0x2, 0x2, 0x5b, 0x5c, 0x7, 
    0x2, 0x2, 0x3, 0x5c, 0x3, 0x3, 0x2, 0x2, 0x2, 0x5d, 0x85, 0x5, 0x1e, 
    0x10, 0x2, 0x5e, 0x85, 0x5, 0x16, 0xc, 0x2, 0x5f, 0x85, 0x5, 0x18, 0xd, 
    0x2, 0x60, 0x85, 0x5, 0x1a, 0xe, 0x2, 0x61, 0x85, 0x5, 0x1c, 0xf, 0x2, 
    0x62, 0x85, 0x5, 0x20, 0x11, 0x2, 0x63, 0x85, 0x5, 0x26, 0x14, 0x2, 
    0x64, 0x85, 0x5, 0x28, 0x15, 0x2, 0x65, 0x85, 0x5, 0x2c, 0x17, 0x2, 
    0x66, 0x85, 0x5, 0x2e, 0x18, 0x2, 0x67, 0x85, 0x5, 0x4c, 0x27, 0x2, 
    0x68, 0x85, 0x5, 0x46, 0x24, 0x2, 0x69, 0x85, 0x5, 0x30, 0x19, 0x2, 
    0x6a, 0x85, 0x5, 0x4a, 0x26, 0x2, 0x6b, 0x85, 0x5, 0x14, 0xb, 0x2, 0x6c, 
    0x85, 0x5, 0x48, 0x25, 0x2, 0x6d, 0x85, 0x5, 0x10, 0x9, 0x2, 0x6e, 0x85, 
    0x5, 0xe, 0x8, 0x2, 0x6f, 0x85, 0x5, 0x12, 0xa, 0x2, 0x70, 0x85, 0x5, 
    0xc, 0x7, 0x2, 0x71, 0x85, 0x5, 0x32, 0x1a, 0x2, 0x72, 0x85, 0x5, 0x8, 
    0x5, 0x2, 0x73, 0x85, 0x5, 0xa, 0x6, 0x2, 0x74, 0x85, 0x5, 0x34, 0x1b, 
    0x2, 0x75, 0x85, 0x5, 0x22, 0x12, 0x2, 0x76, 0x85, 0x5, 0x24, 0x13, 
    0x2, 0x77, 0x85, 0x5, 0x2a, 0x16, 0x2, 0x78, 0x85, 0x5, 0x6, 0x4, 0x2, 
    0x79, 0x85, 0x5, 0x44, 0x23, 0x2, 0x7a, 0x85, 0x5, 0x42, 0x22, 0x2, 
    0x7b, 0x85, 0x5, 0x40, 0x21, 0x2, 0x7c, 0x85, 0x5, 0x3e, 0x20, 0x2, 
    0x7d, 0x85, 0x5, 0x3c, 0x1f, 0x2, 0x7e, 0x85, 0x5, 0x3a, 0x1e, 0x2, 
    0x7f, 0x85, 0x5, 0x38, 0x1d, 0x2, 0x80, 0x85, 0x5, 0x36, 0x1c, 0x2, 
    0x81, 0x85, 0x5, 0x4e, 0x28, 0x2, 0x82, 0x85, 0x5, 0x52, 0x2a, 0x2, 
    0x83, 0x85, 0x5, 0x50, 0x29, 0x2, 0x84, 0x5d, 0x3, 0x2, 0x2, 0x2, 0x84, 
    0x5e, 0x3, 0x2, 0x2, 0x2, 0x84, 0x5f, 0x3, 0x2, 0x2, 0x2, 0x84, 0x60, 
    0x3, 0x2, 0x2, 0x2, 0x84, 0x61, 0x3, 0x2, 0x2, 0x2, 0x84, 0x62, 0x3, 
    0x2, 0x2, 0x2, 0x84, 0x63, 0x3, 0x2, 0x2, 0x2, 0x84, 0x64, 0x3, 0x2, 
    0x2, 0x2, 0x84, 0x65, 0x3, 0x2, 0x2, 0x2, 0x84, 0x66, 0x3, 0x2, 0x2, 
    0x2, 0x84, 0x67, 0x3, 0x2, 0x2, 0x2, 0x84, 0x68, 0x3, 0x2, 0x2, 0x2, 
    0x84, 0x69, 0x3, 0x2, 0x2, 0x2, 0x84, 0x6a, 0x3, 0x2, 0x2, 0x2, 0x84, 
    0x6b, 0x3, 0x2, 0x2, 0x2, 0x84, 0x6c, 0x3, 0x2, 0x2, 0x2, 0x84, 0x6d, 
    0x3, 0x2, 0x2, 0x2, 0x84, 0x6e, 0x3, 0x2, 0x2, 0x2, 0x84, 0x6f, 0x3, 
    0x2, 0x2, 0x2, 0x84, 0x70, 0x3, 0x2, 0x2, 0x2, 0x84, 0x71, 0x3, 0x2, 
    0x2, 0x2, 0x84, 0x72, 0x3, 0x2, 0x2, 0x2, 0x84, 0x73, 0x3, 0x2, 0x2, 
    0x2, 0x84, 0x74, 0x3, 0x2, 0x2, 0x2, 0x84, 0x75, 0x3, 0x2, 0x2, 0x2, 
    0x84, 0x76, 0x3, 0x2, 0x2, 0x2, 0x84, 0x77, 0x3, 0x2, 0x2, 0x2, 0x84, 
    0x78, 0x3, 0x2, 0x2, 0x2, 0x84, 0x79, 0x3, 0x2, 0x2, 0x2, 0x84, 0x7a, 
    0x3, 0x2, 0x2, 0x2, 0x84, 0x7b, 0x3, 0x2, 0x2, 0x2, 0x84, 0x7c, 0x3, 
    0x2, 0x2, 0x2, 0x84, 0x7d, 0x3, 0x2, 0x2, 0x2, 0x84, 0x7e, 0x3, 0x2, 
    0x2, 0x2, 0x84, 0x7f, 0x3, 0x2, 0x2, 0x2, 0x84, 0x80, 0x3, 0x2, 0x2, 
    0x2, 0x84, 0x81, 0x3, 0x2, 0x2, 0x2, 0x84, 0x82, 0x3, 0x2, 0x2, 0x2, 
    0x84, 0x83, 0x3, 0x2, 0x2, 0x2, 0x85, 0x8d, 0x3, 0x2, 0x2, 0x2, 0x86, 
    0x88, 0x7, 0x28, 0x2, 0x2, 0x87, 0x86, 0x3, 0x2, 0x2, 0x2, 0x88, 0x89, 
    0x3, 0x2, 0x2, 0x2, 0x89, 0x87, 0x3, 0x2, 0x2, 0x2, 0x89, 0x8a, 0x3, 
    0x2, 0x2, 0x2, 0x8a, 0x8e, 0x3, 0x2, 0x2, 0x2, 0x8b, 0x8e, 0x7, 0x2, 
    0x2, 0x3, 0x8c, 0x8e, 0x7, 0x3, 0x2, 0x2, 0x8d, 0x87, 0x3, 0x2, 0x2, 
    0x2, 0x8d, 0x8b, 0x3, 0x2, 0x2, 0x2, 0x8d, 0x8c, 0x3, 0x2, 0x2, 0x2, 
    0x8e, 0x5, 0x3, 0x2, 0x2, 0x2, 0x8f, 0x90, 0x7, 0x28, 0x2, 0x2, 0x90, 
    0x7, 0x3, 0x2, 0x2, 0x2, 0x91, 0x92, 0x7, 0xc, 0x2, 0x2, 0x92, 0x93, 
    0x7, 0x20, 0x2, 0x2, 0x93, 0x94, 0x7, 0x20, 0x2, 0x2, 0x94, 0x95, 0x7, 
    0x20, 0x2, 0x2, 0x95, 0x96, 0x7, 0x20, 0x2, 0x2, 0x96, 0x97, 0x8, 0x5, 
    0x1, 0x2, 0x97, 0x9, 0x3, 0x2, 0x2, 0x2, 0x98, 0x99, 0x7, 0xd, 0x2, 
    0x2, 0x99, 0x9a, 0x7, 0x20, 0x2, 0x2, 0x9a, 0x9b, 0x7, 0x20, 0x2, 0x2, 
    0x9b, 0x9c, 0x7, 0x20, 0x2, 0x2, 0x9c, 0x9d, 0x8, 0x6, 0x1, 0x2, 0x9d, 
    0xb, 0x3, 0x2, 0x2, 0x2, 0x9e, 0x9f, 0x7, 0xe, 0x2, 0x2, 0x9f, 0xa0, 
    0x7, 0x27, 0x2, 0x2, 0xa0, 0xa1, 0x7, 0x27, 0x2, 0x2, 0xa1, 0xa3, 0x7, 
    0x27, 0x2, 0x2, 0xa2, 0xa4, 0x5, 0x54, 0x2b, 0x2, 0xa3, 0xa2, 0x3, 0x2, 
    0x2, 0x2, 0xa3, 0xa4, 0x3, 0x2, 0x2, 0x2, 0xa4, 0xa5, 0x3, 0x2, 0x2, 
    0x2, 0xa5, 0xa6, 0x8, 0x7, 0x1, 0x2, 0xa6, 0xd, 0x3, 0x2, 0x2, 0x2, 
    0xa7, 0xa8, 0x7, 0xf, 0x2, 0x2, 0xa8, 0xf, 0x3, 0x2, 0x2, 0x2, 0xa9, 
    0xaa, 0x7, 0x10, 0x2, 0x2, 0xaa, 0xab, 0x9, 0x2, 0x2, 0x2, 0xab, 0xac, 
    0x8, 0x9, 0x1, 0x2, 0xac, 0x11, 0x3, 0x2, 0x2, 0x2, 0xad, 0xae, 0x7, 
    0x18, 0x2, 0x2, 0xae, 0xaf, 0x8, 0xa, 0x1, 0x2, 0xaf, 0x13, 0x3, 0x2, 
    0x2, 0x2, 0xb0, 0xb1, 0x7, 0x11, 0x2, 0x2, 0xb1, 0xb2, 0x7, 0x24, 0x2, 
    0x2, 0xb2, 0xb3, 0x7, 0x24, 0x2, 0x2, 0xb3, 0xb4, 0x8, 0xb, 0x1, 0x2, 
    0xb4, 0x15, 0x3, 0x2, 0x2, 0x2, 0xb5, 0xb7, 0x7, 0x12, 0x2, 0x2, 0xb6, 
    0xb8, 0x7, 0x26, 0x2, 0x2, 0xb7, 0xb6, 0x3, 0x2, 0x2, 0x2, 0xb7, 0xb8, 
    0x3, 0x2, 0x2, 0x2, 0xb8, 0xb9, 0x3, 0x2, 0x2, 0x2, 0xb9, 0xba, 0x8, 
    0xc, 0x1, 0x2, 0xba, 0x17, 0x3, 0x2, 0x2, 0x2, 0xbb, 0xbd, 0x7, 0x13, 
    0x2, 0x2, 0xbc, 0xbe, 0x7, 0x26, 0x2, 0x2, 0xbd, 0xbc, 0x3, 0x2, 0x2, 
    0x2, 0xbd, 0xbe, 0x3, 0x2, 0x2, 0x2, 0xbe, 0xbf, 0x3, 0x2, 0x2, 0x2, 
    0xbf, 0xc0, 0x8, 0xd, 0x1, 0x2, 0xc0, 0x19, 0x3, 0x2, 0x2, 0x2, 0xc1, 
    0xc2, 0x7, 0x14, 0x2, 0x2, 0xc2, 0xc3, 0x8, 0xe, 0x1, 0x2, 0xc3, 0x1b, 
    0x3, 0x2, 0x2, 0x2, 0xc4, 0xc5, 0x7, 0x15, 0x2, 0x2, 0xc5, 0xc6, 0x8, 
    0xf, 0x1, 0x2, 0xc6, 0x1d, 0x3, 0x2, 0x2, 0x2, 0xc7, 0xc8, 0x7, 0x16, 
    0x2, 0x2, 0xc8, 0xc9, 0x7, 0x21, 0x2, 0x2, 0xc9, 0xca, 0x8, 0x10, 0x1, 
    0x2, 0xca, 0x1f, 0x3, 0x2, 0x2, 0x2, 0xcb, 0xcc, 0x7, 0x1b, 0x2, 0x2, 
    0xcc, 0xcd, 0x7, 0x21, 0x2, 0x2, 0xcd, 0xce, 0x7, 0x24, 0x2, 0x2, 0xce, 
    0xcf, 0x5, 0x54, 0x2b, 0x2, 0xcf, 0xd0, 0x5, 0x54, 0x2b, 0x2, 0xd0, 
    0xd1, 0x5, 0x54, 0x2b, 0x2, 0xd1, 0xd3, 0x5, 0x54, 0x2b, 0x2, 0xd2, 
    0xd4, 0x7, 0x24, 0x2, 0x2, 0xd3, 0xd2, 0x3, 0x2, 0x2, 0x2, 0xd3, 0xd4, 
    0x3, 0x2, 0x2, 0x2, 0xd4, 0xd5, 0x3, 0x2, 0x2, 0x2, 0xd5, 0xd6, 0x8, 
    0x11, 0x1, 0x2, 0xd6, 0x21, 0x3, 0x2, 0x2, 0x2, 0xd7, 0xd8, 0x7, 0x1c, 
    0x2, 0x2, 0xd8, 0xd9, 0x7, 0x21, 0x2, 0x2, 0xd9, 0xdb, 0x7, 0x24, 0x2, 
    0x2, 0xda, 0xdc, 0x5, 0x54, 0x2b, 0x2, 0xdb, 0xda, 0x3, 0x2, 0x2, 0x2, 
    0xdb, 0xdc, 0x3, 0x2, 0x2, 0x2, 0xdc, 0xdd, 0x3, 0x2, 0x2, 0x2, 0xdd, 
    0xde, 0x8, 0x12, 0x1, 0x2, 0xde, 0x23, 0x3, 0x2, 0x2, 0x2, 0xdf, 0xe0, 
    0x7, 0x1d, 0x2, 0x2, 0xe0, 0xe1, 0x7, 0x21, 0x2, 0x2, 0xe1, 0xe3, 0x7, 
    0x24, 0x2, 0x2, 0xe2, 0xe4, 0x5, 0x54, 0x2b, 0x2, 0xe3, 0xe2, 0x3, 0x2, 
    0x2, 0x2, 0xe3, 0xe4, 0x3, 0x2, 0x2, 0x2, 0xe4, 0xe5, 0x3, 0x2, 0x2, 
    0x2, 0xe5, 0xe6, 0x8, 0x13, 0x1, 0x2, 0xe6, 0x25, 0x3, 0x2, 0x2, 0x2, 
    0xe7, 0xe8, 0x7, 0x1e, 0x2, 0x2, 0xe8, 0xe9, 0x7, 0x21, 0x2, 0x2, 0xe9, 
    0xea, 0x8, 0x14, 0x1, 0x2, 0xea, 0x27, 0x3, 0x2, 0x2, 0x2, 0xeb, 0xec, 
    0x7, 0x21, 0x2, 0x2, 0xec, 0xed, 0x7, 0x1a, 0x2, 0x2, 0xed, 0xee, 0x7, 
    0x27, 0x2, 0x2, 0xee, 0xef, 0x8, 0x15, 0x1, 0x2, 0xef, 0x29, 0x3, 0x2, 
    0x2, 0x2, 0xf0, 0xf1, 0x7, 0x21, 0x2, 0x2, 0xf1, 0xf3, 0x7, 0x24, 0x2, 
    0x2, 0xf2, 0xf4, 0x9, 0x3, 0x2, 0x2, 0xf3, 0xf2, 0x3, 0x2, 0x2, 0x2, 
    0xf3, 0xf4, 0x3, 0x2, 0x2, 0x2, 0xf4, 0xf5, 0x3, 0x2, 0x2, 0x2, 0xf5, 
    0xf6, 0x8, 0x16, 0x1, 0x2, 0xf6, 0x2b, 0x3, 0x2, 0x2, 0x2, 0xf7, 0xf8, 
    0x7, 0xd, 0x2, 0x2, 0xf8, 0xf9, 0x7, 0x21, 0x2, 0x2, 0xf9, 0xfa, 0x5, 
    0x54, 0x2b, 0x2, 0xfa, 0xfb, 0x5, 0x54, 0x2b, 0x2, 0xfb, 0xfc, 0x5, 
    0x54, 0x2b, 0x2, 0xfc, 0xfd, 0x8, 0x17, 0x1, 0x2, 0xfd, 0x2d, 0x3, 0x2, 
    0x2, 0x2, 0xfe, 0xff, 0x7, 0x21, 0x2, 0x2, 0xff, 0x100, 0x7, 0x19, 0x2, 
    0x2, 0x100, 0x102, 0x7, 0x24, 0x2, 0x2, 0x101, 0x103, 0x7, 0x24, 0x2, 
    0x2, 0x102, 0x101, 0x3, 0x2, 0x2, 0x2, 0x102, 0x103, 0x3, 0x2, 0x2, 
    0x2, 0x103, 0x105, 0x3, 0x2, 0x2, 0x2, 0x104, 0x106, 0x5, 0x54, 0x2b, 
    0x2, 0x105, 0x104, 0x3, 0x2, 0x2, 0x2, 0x105, 0x106, 0x3, 0x2, 0x2, 
    0x2, 0x106, 0x107, 0x3, 0x2, 0x2, 0x2, 0x107, 0x108, 0x8, 0x18, 0x1, 
    0x2, 0x108, 0x2f, 0x3, 0x2, 0x2, 0x2, 0x109, 0x10a, 0x7, 0x8, 0x2, 0x2, 
    0x10a, 0x10b, 0x5, 0x54, 0x2b, 0x2, 0x10b, 0x10c, 0x5, 0x54, 0x2b, 0x2, 
    0x10c, 0x10d, 0x5, 0x54, 0x2b, 0x2, 0x10d, 0x10e, 0x5, 0x54, 0x2b, 0x2, 
    0x10e, 0x10f, 0x8, 0x19, 0x1, 0x2, 0x10f, 0x31, 0x3, 0x2, 0x2, 0x2, 
    0x110, 0x111, 0x7, 0x17, 0x2, 0x2, 0x111, 0x112, 0x7, 0x1f, 0x2, 0x2, 
    0x112, 0x113, 0x7, 0x20, 0x2, 0x2, 0x113, 0x114, 0x7, 0x20, 0x2, 0x2, 
    0x114, 0x115, 0x7, 0x20, 0x2, 0x2, 0x115, 0x116, 0x7, 0x20, 0x2, 0x2, 
    0x116, 0x117, 0x7, 0x20, 0x2, 0x2, 0x117, 0x118, 0x8, 0x1a, 0x1, 0x2, 
    0x118, 0x33, 0x3, 0x2, 0x2, 0x2, 0x119, 0x11a, 0x7, 0x17, 0x2, 0x2, 
    0x11a, 0x11b, 0x7, 0x1e, 0x2, 0x2, 0x11b, 0x11c, 0x7, 0x20, 0x2, 0x2, 
    0x11c, 0x11d, 0x7, 0x20, 0x2, 0x2, 0x11d, 0x11e, 0x7, 0x20, 0x2, 0x2, 
    0x11e, 0x11f, 0x7, 0x20, 0x2, 0x2, 0x11f, 0x120, 0x8, 0x1b, 0x1, 0x2, 
    0x120, 0x35, 0x3, 0x2, 0x2, 0x2, 0x121, 0x122, 0x7, 0x7, 0x2, 0x2, 0x122, 
    0x123, 0x7, 0x20, 0x2, 0x2, 0x123, 0x124, 0x7, 0x20, 0x2, 0x2, 0x124, 
    0x125, 0x7, 0x20, 0x2, 0x2, 0x125, 0x126, 0x7, 0x20, 0x2, 0x2, 0x126, 
    0x127, 0x7, 0x20, 0x2, 0x2, 0x127, 0x128, 0x7, 0x20, 0x2, 0x2, 0x128, 
    0x129, 0x7, 0x20, 0x2, 0x2, 0x129, 0x12a, 0x7, 0x20, 0x2, 0x2, 0x12a, 
    0x12b, 0x8, 0x1c, 0x1, 0x2, 0x12b, 0x37, 0x3, 0x2, 0x2, 0x2, 0x12c, 
    0x12d, 0x7, 0x7, 0x2, 0x2, 0x12d, 0x12e, 0x7, 0x20, 0x2, 0x2, 0x12e, 
    0x12f, 0x7, 0x20, 0x2, 0x2, 0x12f, 0x130, 0x7, 0x20, 0x2, 0x2, 0x130, 
    0x131, 0x7, 0x20, 0x2, 0x2, 0x131, 0x132, 0x7, 0x20, 0x2, 0x2, 0x132, 
    0x133, 0x7, 0x20, 0x2, 0x2, 0x133, 0x134, 0x7, 0x20, 0x2, 0x2, 0x134, 
    0x135, 0x8, 0x1d, 0x1, 0x2, 0x135, 0x39, 0x3, 0x2, 0x2, 0x2, 0x136, 
    0x137, 0x7, 0x7, 0x2, 0x2, 0x137, 0x138, 0x7, 0x20, 0x2, 0x2, 0x138, 
    0x139, 0x7, 0x20, 0x2, 0x2, 0x139, 0x13a, 0x7, 0x20, 0x2, 0x2, 0x13a, 
    0x13b, 0x7, 0x20, 0x2, 0x2, 0x13b, 0x13c, 0x7, 0x20, 0x2, 0x2, 0x13c, 
    0x13d, 0x7, 0x20, 0x2, 0x2, 0x13d, 0x13e, 0x8, 0x1e, 0x1, 0x2, 0x13e, 
    0x3b, 0x3, 0x2, 0x2, 0x2, 0x13f, 0x140, 0x7, 0x7, 0x2, 0x2, 0x140, 0x141, 
    0x7, 0x20, 0x2, 0x2, 0x141, 0x142, 0x7, 0x20, 0x2, 0x2, 0x142, 0x143, 
    0x7, 0x20, 0x2, 0x2, 0x143, 0x144, 0x7, 0x20, 0x2, 0x2, 0x144, 0x145, 
    0x7, 0x20, 0x2, 0x2, 0x145, 0x146, 0x8, 0x1f, 0x1, 0x2, 0x146, 0x3d, 
    0x3, 0x2, 0x2, 0x2, 0x147, 0x148, 0x7, 0x7, 0x2, 0x2, 0x148, 0x149, 
    0x7, 0x20, 0x2, 0x2, 0x149, 0x14a, 0x7, 0x20, 0x2, 0x2, 0x14a, 0x14b, 
    0x7, 0x20, 0x2, 0x2, 0x14b, 0x14c, 0x7, 0x20, 0x2, 0x2, 0x14c, 0x14d, 
    0x8, 0x20, 0x1, 0x2, 0x14d, 0x3f, 0x3, 0x2, 0x2, 0x2, 0x14e, 0x14f, 
    0x7, 0x7, 0x2, 0x2, 0x14f, 0x150, 0x7, 0x20, 0x2, 0x2, 0x150, 0x151, 
    0x7, 0x20, 0x2, 0x2, 0x151, 0x152, 0x7, 0x20, 0x2, 0x2, 0x152, 0x153, 
    0x8, 0x21, 0x1, 0x2, 0x153, 0x41, 0x3, 0x2, 0x2, 0x2, 0x154, 0x155, 
    0x7, 0x7, 0x2, 0x2, 0x155, 0x156, 0x7, 0x20, 0x2, 0x2, 0x156, 0x157, 
    0x7, 0x20, 0x2, 0x2, 0x157, 0x158, 0x8, 0x22, 0x1, 0x2, 0x158, 0x43, 
    0x3, 0x2, 0x2, 0x2, 0x159, 0x15a, 0x7, 0x7, 0x2, 0x2, 0x15a, 0x15b, 
    0x7, 0x20, 0x2, 0x2, 0x15b, 0x15c, 0x8, 0x23, 0x1, 0x2, 0x15c, 0x45, 
    0x3, 0x2, 0x2, 0x2, 0x15d, 0x15f, 0x7, 0x7, 0x2, 0x2, 0x15e, 0x160, 
    0x9, 0x4, 0x2, 0x2, 0x15f, 0x15e, 0x3, 0x2, 0x2, 0x2, 0x15f, 0x160, 
    0x3, 0x2, 0x2, 0x2, 0x160, 0x161, 0x3, 0x2, 0x2, 0x2, 0x161, 0x162, 
    0x8, 0x24, 0x1, 0x2, 0x162, 0x47, 0x3, 0x2, 0x2, 0x2, 0x163, 0x164, 
    0x7, 0x9, 0x2, 0x2, 0x164, 0x165, 0x7, 0x24, 0x2, 0x2, 0x165, 0x166, 
    0x7, 0x27, 0x2, 0x2, 0x166, 0x167, 0x7, 0x20, 0x2, 0x2, 0x167, 0x168, 
    0x7, 0x20, 0x2, 0x2, 0x168, 0x169, 0x8, 0x25, 0x1, 0x2, 0x169, 0x49, 
    0x3, 0x2, 0x2, 0x2, 0x16a, 0x16b, 0x7, 0xa, 0x2, 0x2, 0x16b, 0x16c, 
    0x7, 0x24, 0x2, 0x2, 0x16c, 0x16d, 0x7, 0x27, 0x2, 0x2, 0x16d, 0x16e, 
    0x7, 0x27, 0x2, 0x2, 0x16e, 0x16f, 0x8, 0x26, 0x1, 0x2, 0x16f, 0x4b, 
    0x3, 0x2, 0x2, 0x2, 0x170, 0x171, 0x7, 0xb, 0x2, 0x2, 0x171, 0x172, 
    0x7, 0x27, 0x2, 0x2, 0x172, 0x173, 0x8, 0x27, 0x1, 0x2, 0x173, 0x4d, 
    0x3, 0x2, 0x2, 0x2, 0x174, 0x175, 0x7, 0x23, 0x2, 0x2, 0x175, 0x176, 
    0x7, 0x6, 0x2, 0x2, 0x176, 0x177, 0x9, 0x4, 0x2, 0x2, 0x177, 0x178, 
    0x8, 0x28, 0x1, 0x2, 0x178, 0x4f, 0x3, 0x2, 0x2, 0x2, 0x179, 0x17a, 
    0x7, 0x4, 0x2, 0x2, 0x17a, 0x188, 0x7, 0x24, 0x2, 0x2, 0x17b, 0x186, 
    0x9, 0x4, 0x2, 0x2, 0x17c, 0x184, 0x9, 0x4, 0x2, 0x2, 0x17d, 0x182, 
    0x9, 0x4, 0x2, 0x2, 0x17e, 0x180, 0x9, 0x4, 0x2, 0x2, 0x17f, 0x181, 
    0x9, 0x4, 0x2, 0x2, 0x180, 0x17f, 0x3, 0x2, 0x2, 0x2, 0x180, 0x181, 
    0x3, 0x2, 0x2, 0x2, 0x181, 0x183, 0x3, 0x2, 0x2, 0x2, 0x182, 0x17e, 
    0x3, 0x2, 0x2, 0x2, 0x182, 0x183, 0x3, 0x2, 0x2, 0x2, 0x183, 0x185, 
    0x3, 0x2, 0x2, 0x2, 0x184, 0x17d, 0x3, 0x2, 0x2, 0x2, 0x184, 0x185, 
    0x3, 0x2, 0x2, 0x2, 0x185, 0x187, 0x3, 0x2, 0x2, 0x2, 0x186, 0x17c, 
    0x3, 0x2, 0x2, 0x2, 0x186, 0x187, 0x3, 0x2, 0x2, 0x2, 0x187, 0x189, 
    0x3, 0x2, 0x2, 0x2, 0x188, 0x17b, 0x3, 0x2, 0x2, 0x2, 0x188, 0x189, 
    0x3, 0x2, 0x2, 0x2, 0x189, 0x18a, 0x3, 0x2, 0x2, 0x2, 0x18a, 0x18b, 
    0x8, 0x29, 0x1, 0x2, 0x18b, 0x51, 0x3, 0x2, 0x2, 0x2, 0x18c, 0x18d, 
    0x7, 0x5, 0x2, 0x2, 0x18d, 0x19b, 0x7, 0x24, 0x2, 0x2, 0x18e, 0x199, 
    0x7, 0x24, 0x2, 0x2, 0x18f, 0x197, 0x7, 0x24, 0x2, 0x2, 0x190, 0x195, 
    0x7, 0x24, 0x2, 0x2, 0x191, 0x193, 0x7, 0x24, 0x2, 0x2, 0x192, 0x194, 
    0x7, 0x24, 0x2, 0x2, 0x193, 0x192, 0x3, 0x2, 0x2, 0x2, 0x193, 0x194, 
    0x3, 0x2, 0x2, 0x2, 0x194, 0x196, 0x3, 0x2, 0x2, 0x2, 0x195, 0x191, 
    0x3, 0x2, 0x2, 0x2, 0x195, 0x196, 0x3, 0x2, 0x2, 0x2, 0x196, 0x198, 
    0x3, 0x2, 0x2, 0x2, 0x197, 0x190, 0x3, 0x2, 0x2, 0x2, 0x197, 0x198, 
    0x3, 0x2, 0x2, 0x2, 0x198, 0x19a, 0x3, 0x2, 0x2, 0x2, 0x199, 0x18f, 
    0x3, 0x2, 0x2, 0x2, 0x199, 0x19a, 0x3, 0x2, 0x2, 0x2, 0x19a, 0x19c, 
    0x3, 0x2, 0x2, 0x2, 0x19b, 0x18e, 0x3, 0x2, 0x2, 0x2, 0x19b, 0x19c, 
    0x3, 0x2, 0x2, 0x2, 0x19c, 0x19d, 0x3, 0x2, 0x2, 0x2, 0x19d, 0x19e, 
    0x8, 0x2a, 0x1, 0x2, 0x19e, 0x53, 0x3, 0x2, 0x2, 0x2, 0x19f, 0x1a0, 
    0x9, 0x5, 0x2, 0x2, 0x1a0, 0x55, 0x3, 0x2, 0x2, 0x2, 0x1a, 0x59, 0x84, 
    0x89, 0x8d, 0xa3, 0xb7, 0xbd, 0xd3, 0xdb, 0xe3, 0xf3, 0x102, 0x105, 
    0x15f, 0x180, 0x182, 0x184, 0x186, 0x188, 0x193, 0x195, 0x197, 0x199, 
    0x19b, 
  };

  atn::ATNDeserializer deserializer;
  // Must come before the decisions are counted below, since they are known only once the network
  // has been built.
  _atn = deserializer.deserialize(_serializedATN);

  // A decision is a place where the parser has to choose, such as an optional argument or the
  // alternatives of cmd().
  size_t count = _atn.getNumberOfDecisions();
  // Space for all of them at once, so that the tables aren't moved about while they are added.
  _decisionToDFA.reserve(count);
  for (size_t i = 0; i < count; i++) { 
    // The table for decision i goes to position i, because adaptivePredict() looks it up by that
    // number: 1 for the alternatives in cmd(), 2 for its loop over newlines. It starts out without
    // experience and is filled while scripts are parsed.
    _decisionToDFA.emplace_back(_atn.getDecisionState(i), i);
  }
}

// Defined last on purpose: its constructor uses the name tables, the vocabulary and the containers
// above, and they have to be constructed by then. Moved further up, it would work on objects that
// don't exist yet.
NLangParser::Initializer NLangParser::_init;
