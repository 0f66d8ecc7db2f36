// The language of the story's scripts. Each statement hands itself to the compiler while it is read; no tree is
// walked afterwards. After a change, run tools/story_grammar.sh and commit what it writes.
grammar NLang;

@parser::preinclude {
#include "story/lang/compiler.h"
}

@parser::members {
public:
    // Whoever runs the parser sets it before.
    NLangCompiler* Compiler = nullptr;

protected:
    NLangCompiler& at(antlr4::ParserRuleContext* statement) {
        Compiler->SetLine(static_cast<int>(statement->getStart()->getLine()));
        return *Compiler;
    }
    static std::string text(antlr4::Token* token) { return token ? token->getText() : std::string(); }
    static std::string text(antlr4::ParserRuleContext* rule) { return rule ? rule->getText() : std::string(); }
    static std::string strip(antlr4::Token* token) { return NLUtil::Strip(text(token)); }
    // A missing number is the default; one that can't be read is reported.
    static float number(antlr4::ParserRuleContext* rule, float missing = NLangCompiler::NoNumber) {
        return rule ? NLangCompiler::ParseF(rule->getText(), missing) : missing;
    }

public:
}

prog: cmd+ EOF;

cmd: (hide | hideall | showall | hidedialog | showdialog | show | remove | say | move | look | confirm | execute
      | camera | uservar | addtask | userselect | goto_label | fake | label | message | fix | place | moveobj
      | removeobj | showl | showr | char_command | nl | func1 | func2 | func3 | func4 | func5 | func6 | func7
      | func8 | assign | declare_function | call_function)
     (NEWLINE+ | EOF | ';');

nl: NEWLINE;

// Things of the farm
place: PLACE obj=PARAM x=PARAM y=PARAM layer=PARAM
    { at($ctx).AddPlaceObjectCommand({text($obj), text($x), text($y), text($layer)}); };
moveobj: MOVE obj=PARAM state=PARAM duration=PARAM
    { at($ctx).AddMoveObjectCommand({text($obj), text($state), text($duration)}); };
message: MESSAGE header=STRING msg=STRING button=STRING coins=number?
    { at($ctx).AddMessageCommand(strip($header), strip($msg), strip($button), text($ctx->coins)); };

// Flow
fake: FAKE;
goto_label: GOTO_LABEL l=(VAR | VAR_V) { at($ctx).AddGotoCommand(text($l)); };
label: l=LABEL { at($ctx).AddLabelCommand(text($l)); };
addtask: ADD_TASK group=VAR task=VAR { at($ctx).AddAddTaskCommand(strip($group), strip($task)); };

// The stage
hideall: HIDE_ALL duration=FLOAT?
    { at($ctx).AddHideNovelCommand($duration ? NLangCompiler::ParseF(text($duration), 0) : 0); };
showall: SHOW_ALL duration=FLOAT?
    { at($ctx).AddShowNovelCommand($duration ? NLangCompiler::ParseF(text($duration), 0) : 1); };
hidedialog: HIDE_DIALOG { at($ctx).AddHideDialogCommand(1); };
showdialog: SHOW_DIALOG { at($ctx).AddShowDialogCommand(1); };
hide: HIDE name=CHAR { at($ctx).AddHideCommand(text($name)); };
show: SHOW_CHAR name=CHAR impression=VAR x=number y=number scale=number duration=number flip=VAR?
    { at($ctx).AddShowCommand(text($name), text($impression), {number($ctx->x), number($ctx->y)},
                              number($ctx->scale), number($ctx->duration, 1), strip($flip)); };
showl: SHOWL_CHAR name=CHAR impression=VAR duration=number?
    { at($ctx).AddShowCommand(text($name), text($impression), number($ctx->duration), false); };
showr: SHOWR_CHAR name=CHAR impression=VAR duration=number?
    { at($ctx).AddShowCommand(text($name), text($impression), number($ctx->duration), true); };
remove: REMOVE_CHAR name=CHAR { at($ctx).AddRemoveCommand(text($name)); };
say: name=CHAR SAY_CHAR line=STRING { at($ctx).AddSayCommand(text($name), strip($line)); };
char_command: name=CHAR x=VAR y=(PATH | VAR | INT | FLOAT | STRING)?
    { at($ctx).AddCharExecCommand(text($name), text($x)); };
move: MOVE name=CHAR x=number y=number duration=number
    { at($ctx).AddMoveCharCommand(text($name), {number($ctx->x), number($ctx->y)}, number($ctx->duration)); };
look: name=CHAR LOOK impression=VAR flip=VAR? duration=number?
    { at($ctx).AddImpressionCharCommand(text($name), text($impression), strip($flip), number($ctx->duration)); };
camera: CAMERA x=number y=number zoom=number speed=number
    { at($ctx).AddRollCameraCommand({number($ctx->x), number($ctx->y)}, number($ctx->zoom)); };

fix: RUNTASK FIX_TOKEN obj=PARAM image=PARAM x=PARAM y=PARAM scale=PARAM
    { at($ctx).AddFixCommand({text($obj), text($image), text($x), text($y), text($scale)}); };
removeobj: RUNTASK REMOVE_CHAR obj=PARAM x=PARAM y=PARAM scale=PARAM
    { at($ctx).AddFixCommand({text($obj), text($x), text($y), text($scale)}); };

// Words of the compiler's own: those with named parameters, and those with one value or none.
func8: EXECUTE x=PARAM y=PARAM z=PARAM t=PARAM k=PARAM f=PARAM l=PARAM o=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z), strip($t), strip($k),
                                                       strip($f), strip($l), strip($o)}); };
func7: EXECUTE x=PARAM y=PARAM z=PARAM t=PARAM k=PARAM f=PARAM l=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z), strip($t), strip($k),
                                                       strip($f), strip($l)}); };
func6: EXECUTE x=PARAM y=PARAM z=PARAM t=PARAM k=PARAM f=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z), strip($t), strip($k),
                                                       strip($f)}); };
func5: EXECUTE x=PARAM y=PARAM z=PARAM t=PARAM k=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z), strip($t), strip($k)}); };
func4: EXECUTE x=PARAM y=PARAM z=PARAM t=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z), strip($t)}); };
func3: EXECUTE x=PARAM y=PARAM z=PARAM
    { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y), strip($z)}); };
func2: EXECUTE x=PARAM y=PARAM { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x), strip($y)}); };
func1: EXECUTE x=PARAM { at($ctx).AddExecuteParamCommand(text($EXECUTE), {strip($x)}); };
execute: EXECUTE x=(PATH | VAR_V | VAR | INT | FLOAT | STRING)?
    { at($ctx).AddExecuteCommand(text($EXECUTE), strip($x)); };

// Questions to the player
userselect: USER_SELECT var=VAR header=STRING p1=PARAM p2=PARAM
    { at($ctx).AddShowUserChoicePopupCommand(text($var), strip($header), text($p1), text($p2)); };
uservar: USER_VAR pname=VAR header=STRING button=STRING
    { at($ctx).AddShowUserVariablePopupCommand(text($pname), strip($header), strip($button)); };
confirm: CONFIRM button=STRING { at($ctx).AddShowConfirmationPopupCommand(strip($button)); };

// Variables and functions
assign: VAR_V EQ v=(PATH | VAR_V | VAR | INT | FLOAT | STRING)
    { at($ctx).AddAssignVarCommand(strip($VAR_V), strip($v)); };
call_function: CALL_F name=VAR
    (a=(PATH | VAR_V | VAR | INT | FLOAT | STRING)
     (b=(PATH | VAR_V | VAR | INT | FLOAT | STRING)
      (c=(PATH | VAR_V | VAR | INT | FLOAT | STRING)
       (d=(PATH | VAR_V | VAR | INT | FLOAT | STRING)
        e=(PATH | VAR_V | VAR | INT | FLOAT | STRING)?)?)?)?)?
    { at($ctx).CallFunction(strip($name), {strip($a), strip($b), strip($c), strip($d), strip($e)}); };
declare_function: DECLARE_F name=VAR (a=VAR (b=VAR (c=VAR (d=VAR e=VAR?)?)?)?)?
    { at($ctx).DeclareFunction(strip($name), {strip($a), strip($b), strip($c), strip($d), strip($e)}); };

number: VAR_V | INT | FLOAT;

// Of equally long matches the first one here counts.
CALL_F: 'call' | '@call' | '@@call';
DECLARE_F: 'function' | '@function' | '@@function';
EQ: '=';
EXECUTE: '@@' NAME;
CAMERA: '@cam';
USER_SELECT: 'userselect';
USER_VAR: 'uservar';
CONFIRM: 'confirm';
PLACE: 'place';
MOVE: 'move';
MESSAGE: 'message';
FAKE: '@@@fake';
GOTO_LABEL: 'goto';
ADD_TASK: 'addtask';
HIDE_ALL: 'hideall';
SHOW_ALL: 'showall';
HIDE_DIALOG: 'hidedialog';
SHOW_DIALOG: 'showdialog';
HIDE: 'hide';
RUNTASK: 'runtask';
LABEL: NAME BLANK* ':';
LOOK: 'look';
SAY_CHAR: 'say';
SHOW_CHAR: 'show';
SHOWL_CHAR: 'showl';
SHOWR_CHAR: 'showr';
REMOVE_CHAR: 'remove';
FIX_TOKEN: 'fix';
PARAM: NAME BLANK* ':' BLANK* (NAME | DECIMAL | WHOLE | QUOTED | '$' NAME);
CHAR: '@' NAME;
PATH: (NAME '/')+ NAME;
VAR_V: '$' NAME;
VAR: NAME;
INT: WHOLE;
FLOAT: DECIMAL;
STRING: QUOTED;
NEWLINE: [\n\r?];
DOT: '.';
WS: BLANK+ -> channel(HIDDEN);
LINE_COMMENT: '//' .*? '\n' -> channel(HIDDEN);

fragment NAME: [A-Za-z_] [A-Za-z0-9_]*;
fragment WHOLE: [+\-]? [0-9]+;
fragment DECIMAL: [+\-]? ([0-9]+ '.' [0-9]* | '.' [0-9]+);
fragment QUOTED: '"' ('\\"' | ~[\n\r])*? '"';
fragment BLANK: [ \t\f];
