#!/bin/bash
# Writes the parser of the story's language anew from its grammar. Needs the Debian package antlr4; the build doesn't.
set -euo pipefail
cd "$(dirname "$0")/../src/story/lang"
antlr4 -Dlanguage=Cpp -no-listener -no-visitor -package Novel::NLang -o generated NLang.g4
rm -f generated/*.interp generated/*.tokens
