#pragma once

#include <functional>
#include <string_view>

#include "sound.h"

// A pitch in hertz and a length in seconds.
using Instrument = std::function<Sound(double pitch, double length)>;

// Notes with their lengths in beats: "G4 B4:2 -:0.5 C3+E3+G3". A dash is silence, a plus joins notes to a
// chord, a bar line is only for the eye. `hold` tells how much longer than written notes ring.
Sound play(std::string_view notes, double beat, const Instrument& instrument, double hold = 1);

// A chord's notes one after the other, twice in each beat: "G2 D3 G3 B3 D4" lists them from the lowest.
Sound pick(std::string_view chords, double beat, double beatsInBar, const Instrument& instrument);
