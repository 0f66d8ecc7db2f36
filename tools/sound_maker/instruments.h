#pragma once

#include "sound.h"

// What the game's sounds are made of. Pitches are in hertz, lengths in seconds.

// A thumb piano: warm and round, for letters and melodies.
Sound kalimba(double pitch, double length = 1.2);
// Wooden bars, shorter and rounder.
Sound marimba(double pitch, double length = 0.8);
// Small metal bars: bright, for rewards.
Sound chime(double pitch, double length = 1.6);
// A string that is plucked; `brightness` is 0 to 1.
Sound string(double pitch, double length = 1.5, double brightness = 0.5);
Sound bass(double pitch, double length);
// Many soft voices at once, which come and go slowly.
Sound pad(double pitch, double length);

// A knock on wood.
Sound tap(double pitch, double length = 0.08);
// Wind, brushes, scrapes: noise that moves from one pitch to another.
Sound sweep(double from, double to, double length);
Sound noise(double length);
// A tone that glides from one pitch to another; `roughness` is 0 (a whistle) to 1 (a buzz).
Sound glide(double from, double to, double length, double roughness = 0);
