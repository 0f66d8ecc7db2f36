#pragma once

#include "engine/base/type_builder.h"

// The fields that scene data gives to every kind of text.
#define TEXT_FIELDS                                  \
    FIELD_AS(text_, "text");                         \
    FIELD_AS(font_, "font");                         \
    FIELD_AS(fontSize_, "fontSize");                 \
    FIELD_AS(fontStyle_, "fontStyle");               \
    FIELD_AS(isAutoSized_, "autoSized");             \
    FIELD_AS(minFontSize_, "minFontSize");           \
    FIELD_AS(maxFontSize_, "maxFontSize");           \
    FIELD_AS(align_, "align");                       \
    FIELD_AS(row_, "row");                           \
    FIELD_AS(wraps_, "wraps");                       \
    FIELD_AS(characterSpacing_, "characterSpacing"); \
    FIELD_AS(lineSpacing_, "lineSpacing");           \
    FIELD_AS(isRightToLeft_, "rightToLeft");         \
    FIELD_AS(cornerColors_, "cornerColors");         \
    FIELD_AS(sprites_, "sprites")
