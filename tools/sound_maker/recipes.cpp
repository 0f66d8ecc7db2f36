/*
 * Mixes the named sounds of the game from instruments and short scores. Helpers build parts such
 * as a hammer blow or a whole track, and recipes place them with at(), weigh them by
 * multiplication and add them up. Parts that go into larger mixes leave the level open; finished()
 * or leveled() comes last, once per sound. recipes() returns the list, whose functions run only
 * when a caller invokes make().
 */
#include "recipes.h"

#include "instruments.h"
#include "music.h"

// Letters and rewards share one scale, C major without its half tones: whatever sounds together sounds well.

namespace {

// Levels for finished() and leveled(). The balance of the whole set is changed here; only
// game_letter_appear, tab_switch and text_printing carry numbers of their own, 0.3, 0.3 and 0.14.
constexpr double loud = 0.7, soft = 0.4, music = 0.42;

// Each further letter of a word sounds one step higher.
Sound letter(const char* note) {
    return (kalimba(pitch(note), 0.9) + tap(pitch(note) * 1.5, 0.03) * 0.15).inRoom(0.25).finished(soft);
}

// With a hold of 3 each note rings three times its written length, so that a short tune blends
// into a chord. The result already has its room but no final level, because callers mix it
// further.
Sound notes(std::string_view line, double beat, const Instrument& instrument, double hold = 3) {
    return play(line, beat, instrument, hold).inRoom(0.4, 0.7);
}

Sound bells(double pitch, double length) {
    return chime(pitch, length);
}
Sound bars(double pitch, double length) {
    return marimba(pitch, length);
}
Sound thumbs(double pitch, double length) {
    return kalimba(pitch, length);
}
// string() takes three arguments, so it needs a wrapper to serve as an Instrument. A brightness of
// 0.2 makes its noise filter 0.25 + 0.6 * 0.2 = 0.37, duller than the 0.52 of harp().
Sound guitar(double pitch, double length) {
    return string(pitch, length, 0.2).below(3600);
}
Sound harp(double pitch, double length) {
    return string(pitch, length, 0.45).below(5500);
}

Sound coin() {
    return chime(pitch("B6"), 0.25) * 0.6 + chime(pitch("E7"), 0.7).at(0.05) * 0.8 + tap(4200, 0.02) * 0.2;
}
Sound coins(int count, double spacing) {
    Sound result;
    // Remainders scatter the coins without chance, so that every build gets the same. For i = 1
    // and a spacing of 0.06: place 0.2 + 0.6 * 7 / 10 = 0.62, time 0.06 * (1 + 0.3 * 5 / 7) =
    // 0.073, loudness 0.6 + 0.4 * 3 / 5 = 0.84.
    for (int i = 0; i < count; ++i) {
        const double place = 0.2 + 0.6 * (i * 7 % 10) / 10;
        result +=
            coin().from(place).at(i * spacing * (1 + 0.3 * (i * 5 % 7) / 7)) * (0.6 + 0.4 * (i * 3 % 5) / 5);
    }
    return result;
}

Sound hammer() {
    return tap(420, 0.12) + tap(1900, 0.05) * 0.5 + noise(0.02).below(3000).fadeOut(0.02) * 0.3;
}
Sound hammering(int blows, double spacing) {
    Sound result;
    // Counted from 0, blows 2, 5, 8 and so on have full strength and the others 0.75, which breaks
    // the evenness. The last one starts at (blows - 1) * spacing, which matters to whoever places
    // the next part.
    for (int i = 0; i < blows; ++i) result += hammer().at(i * spacing) * (i % 3 == 2 ? 1 : 0.75);
    return result;
}
Sound sawing(int strokes) {
    Sound result;
    for (int i = 0; i < strokes; ++i) {
        // Even strokes rise and odd ones fall, like forth and back. Each lasts 0.26 of the 0.27
        // seconds between starts, so four end at 3 * 0.27 + 0.26 = 1.07.
        result += sweep(i % 2 ? 1500 : 900, i % 2 ? 900 : 1600, 0.26).above(400).at(i * 0.27) * 0.7;
    }
    return result;
}
Sound painting(int strokes) {
    Sound result;
    for (int i = 0; i < strokes; ++i) {
        // Strokes leave a pause of 0.06 seconds and change sides. Five end at 4 * 0.4 + 0.34 =
        // 1.94, just before stable_PaintWalls starts done() at 2.
        result += sweep(2200, 3600, 0.34).below(5000).from(i % 2 ? 0.65 : 0.35).at(i * 0.4) * 0.5;
    }
    return result;
}
Sound digging(int times) {
    Sound result;
    // The scrape takes 0.16 seconds and the dull noise starts at 0.14, so the two run into each
    // other. One round ends at 0.44; planting() starts its tune at 0.45.
    for (int i = 0; i < times; ++i) {
        result +=
            (sweep(700, 2600, 0.16) * 0.8 + noise(0.3).below(900).fadeOut(0.28).at(0.14) * 0.5).at(i * 0.5);
    }
    return result;
}
Sound planting() {
    return digging(1) + notes("C5:0.5 E5:0.5 G5:0.5 C6:2", 0.22, thumbs).at(0.45) * 0.7;
}
Sound creak() {
    return glide(190, 260, 0.5, 0.75).below(1800) * 0.35 + sweep(500, 900, 0.5) * 0.25;
}
Sound engine(double length, double speed) {
    Sound result;
    // One burst every 1 / speed seconds, so `speed` must be above zero. A length of 0.7 and a
    // speed of 9 give 7 separate bursts; at 22 they start every 0.045 seconds, last 0.09 and
    // overlap to a hum.
    for (double time = 0; time < length; time += 1 / speed) {
        result += (glide(95, 55, 0.09, 0.6) * 0.8 + noise(0.06).below(700).fadeOut(0.05) * 0.5).at(time);
    }
    return result;
}
// The end of every restored thing.
Sound done() {
    return notes("G5:0.5 C6:0.5 E6:2", 0.2, bells) * 0.5;
}

Sound quack(double pitch) {
    const Sound throat = glide(pitch, pitch * 0.8, 0.16, 0.85);
    // The same buzz goes through two bands, 700 to 1500 and 2200 to 3200 Hz, which colour it like
    // a vowel. The factor 1.4 makes up for some of what the filters take away.
    return (throat.below(1500).above(700) + throat.below(3200).above(2200) * 0.6) * 1.4;
}
Sound cheer() {
    return notes("C5+E5+G5:0.5 C5+E5+G5:0.5 E5+G5+C6:1 G5+C6+E6:3", 0.2, bars);
}
Sound sparkle(const char* line) {
    // A written beat of 0.07 seconds rings for 0.56, so the quick notes pile up to a shimmer. A
    // final "G7:4" rings for 2.24.
    return notes(line, 0.07, bells, 8);
}
Sound rattle(int clicks, double spacing) {
    Sound result;
    for (int i = 0; i < clicks; ++i) result += tap(1300 + 80 * (i % 3), 0.03).at(i * spacing) * 0.6;
    return result;
}
Sound slowingRattle() {
    Sound result;
    double time = 0;
    for (int i = 0; i < 40; ++i) {
        result += tap(1200 + 60 * (i % 2), 0.035).at(time) * 0.6;
        // The pause grows with the square of i: 0.035 seconds after the first click, 0.208 before
        // the last, which falls at about 3.65 seconds. So the slowing is hardly heard at first and
        // plain at the end.
        time += 0.035 + 0.00012 * i * i;
    }
    return result;
}

Sound farmMusic() {
    // The decimal point matters: 60 / 92 in whole numbers would be 0, and all notes would fall on
    // the same moment.
    constexpr double beat = 60 / 92.0;
    // All four lines must fill the same 16 bars of 4 beats. In the three that play() reads, a
    // wrong length shifts everything after it, as bar lines are skipped without a check.
    constexpr const char* chords =
        "G2 D3 G3 B3 D4 | E2 B2 G3 B3 E4 | C3 G3 C4 E4 G4 | D3 A3 D4 F#4 A4 | "
        "G2 D3 G3 B3 D4 | E2 B2 G3 B3 E4 | D3 A3 C4 F#4 A4 | G2 D3 G3 B3 D4 | "
        "C3 G3 C4 E4 G4 | B2 F#3 B3 D4 F#4 | A2 E3 A3 C4 E4 | D3 A3 D4 F#4 A4 | "
        "G2 D3 G3 B3 D4 | E2 B2 G3 B3 E4 | D3 A3 C4 F#4 A4 | G2 D3 G3 B3 D4";
    constexpr const char* tune =
        "B4 D5 G5:1.5 F#5:0.5 | E5:2 D5 B4 | C5 E5 G5 E5 | D5:3 - | "
        "B4 D5 G5:1.5 A5:0.5 | B5:2 G5 E5 | C5 B4 A4 F#4 | G4:3 - | "
        "E5:1.5 D5:0.5 C5 E5 | D5:1.5 C#5:0.5 B4:2 | A4 C5 E5 D5 | F#5:2 D5:2 | "
        "B4 D5 G5:1.5 F#5:0.5 | E5:2 G5 B5 | C6 B5 A5 F#5 | G5:3 -";
    constexpr const char* low =
        "G2:2 D3:2 | E2:2 B2:2 | C3:2 G2:2 | D3:2 A2:2 | G2:2 D3:2 | E2:2 B2:2 | D3:2 A2:2 | G2:4 | "
        "C3:2 G2:2 | B2:2 F#2:2 | A2:2 E3:2 | D3:2 A2:2 | G2:2 D3:2 | E2:2 B2:2 | D3:2 A2:2 | G2:4";
    constexpr const char* air =
        "G3+B3:8 | C4+E4:4 | D4+F#4:4 | G3+B3:8 | C4+F#4:4 | G3+B3:4 | "
        "C4+E4:4 | B3+D4:4 | A3+C4:4 | D4+F#4:4 | G3+B3:8 | C4+F#4:4 | G3+B3:4";
    // The tune leads at 0.85 and the others lie under it. The bass holds 0.9 of its length to keep
    // its notes apart, the pad 1.2, so that one chord fades out while the next fades in.
    const Sound all = pick(chords, beat, 4, guitar).from(0.4) * 0.5 +
                      play(tune, beat, thumbs, 2).from(0.58) * 0.85 + play(low, beat, bass, 0.9) * 0.26 +
                      play(air, beat, pad, 1.2) * 0.16;
    // 64 beats are 41.7 seconds. The last notes and the room ring on beyond that, so the length of
    // the loop is given and not taken from the sound.
    return all.inRoom(0.45, 0.9).looped(64 * beat).leveled(music);
}

// Under a puzzle: little happens, so that it can be heard for long.
Sound puzzleMusic(double beat, std::string_view chords, std::string_view air, std::string_view drops) {
    const Sound ground = pick(chords, beat, 4, bars).below(2600);
    const Sound all = ground.from(0.42) * 0.38 + play(air, beat, pad, 1.15) * 0.3 +
                      play(drops, beat, thumbs, 3).from(0.62) * 0.42;
    return all.inRoom(0.6, 1.2).looped(64 * beat).leveled(music);
}
Sound levelMusic() {
    // Chords, held notes and drops each fill 64 beats, on which the loop in puzzleMusic() relies.
    // Five of the 16 bars in the last line are silent; they are still written, because a dash
    // moves the clock on.
    return puzzleMusic(60 / 76.0,
                       "C3 G3 C4 E4 G4 | A2 E3 A3 C4 E4 | F2 C3 A3 C4 F4 | G2 D3 B3 D4 G4 | "
                       "C3 G3 C4 E4 B4 | A2 E3 A3 C4 G4 | F2 C3 A3 C4 E4 | G2 D3 A3 D4 G4 | "
                       "F2 C3 A3 C4 E4 | E2 B2 G3 B3 E4 | D3 A3 D4 F4 A4 | G2 D3 B3 D4 G4 | "
                       "C3 G3 C4 E4 G4 | A2 E3 A3 C4 E4 | F2 C3 A3 C4 F4 | G2 D3 B3 D4 G4",
                       "E4+G4:4 C4+E4:4 A3+C4:4 B3+D4:4 E4+G4:4 C4+E4:4 A3+C4:4 B3+D4:4 | "
                       "A3+C4:4 G3+B3:4 A3+D4:4 B3+D4:4 E4+G4:4 C4+E4:4 A3+C4:4 B3+D4:4",
                       "-:2 G5:2 | -:4 | -:1 A5 C6:2 | -:4 | -:2 E5 G5 | -:4 | C6:3 - | -:4 | "
                       "-:2 A5:2 | G5:3 - | -:2 F5 A5 | D6:2 -:2 | -:2 G5:2 | -:4 | A5 C6:3 | B5:2 -:2");
}
Sound seasonalLevelMusic() {
    // In F major. B flat is written as A#, the same tone. 64 beats at 80 a minute make 48 seconds.
    return puzzleMusic(60 / 80.0,
                       "F2 C3 A3 C4 F4 | D3 A3 D4 F4 A4 | A#2 F3 A#3 D4 F4 | C3 G3 C4 E4 G4 | "
                       "F2 C3 A3 C4 E4 | D3 A3 C4 F4 A4 | G2 D3 A#3 D4 G4 | C3 G3 C4 E4 A#4 | "
                       "A#2 F3 A#3 D4 F4 | A2 E3 A3 C4 E4 | G2 D3 A#3 D4 G4 | C3 G3 C4 E4 G4 | "
                       "F2 C3 A3 C4 F4 | D3 A3 D4 F4 A4 | A#2 F3 A#3 D4 F4 | C3 G3 C4 E4 G4",
                       "A3+C4:4 F3+A3:4 A#3+D4:4 C4+E4:4 A3+C4:4 F3+A3:4 G3+A#3:4 C4+E4:4 | "
                       "A#3+D4:4 A3+C4:4 G3+A#3:4 C4+E4:4 A3+C4:4 F3+A3:4 A#3+D4:4 C4+E4:4",
                       "C6:2 -:2 | -:2 A5 F5 | -:4 | G5:3 - | -:2 E5 F5 | -:4 | D6 A#5:3 | -:4 | "
                       "-:2 F5:2 | E5 C5:3 | -:4 | G5:2 C6:2 | -:2 A5:2 | -:4 | D6:2 C6:2 | G5:2 -:2");
}
// A music box in three-four time.
Sound seasonalLobbyMusic() {
    constexpr double beat = 60 / 104.0;
    const Sound melody = play(
        "F#5:2 A5 | D6:2 C#6 | B5 A5 G5 | A5:3 | G5:2 B5 | E5:2 G5 | F#5 E5 D5 | E5:3 | "
        "F#5:2 A5 | D6:2 E6 | F#6 E6 D6 | B5:3 | G5 B5 D6 | C#6 A5 G5 | F#5 E5 C#5 | D5:3",
        beat, bells, 3);
    // A low note and two chords in each bar. Melody and steps both have 16 bars of 3 beats, hence
    // the loop of 48 beats, 27.7 seconds.
    const Sound steps = play(
        "D3 F#3+A3 F#3+A3 | D3 F#3+A3 F#3+A3 | G2 B3+D4 B3+D4 | A2 C#4+E4 C#4+E4 | "
        "G2 B3+D4 B3+D4 | E3 G3+B3 G3+B3 | A2 C#4+E4 C#4+E4 | A2 C#4+E4 C#4+E4 | "
        "D3 F#3+A3 F#3+A3 | B2 F#3+B3 F#3+B3 | G2 B3+D4 B3+D4 | G2 B3+D4 B3+D4 | "
        "E3 G3+B3 G3+B3 | A2 C#4+E4 C#4+E4 | A2 C#4+G4 C#4+G4 | D3 F#3+A3 F#3+A3",
        beat, harp, 1.6);
    return (melody.from(0.56) * 0.6 + steps.from(0.44) * 0.4).inRoom(0.5, 1).looped(48 * beat).leveled(music);
}
// Behind the games of chance.
Sound fairMusic(double beat, std::string_view tune) {
    // This accompaniment is fixed, so each tune passed in must have 8 bars of 4 beats and fit its
    // chords: C, F, G, C, A minor, F, G, C.
    const Sound steps = play(
        "C3 E4+G4 G2 E4+G4 | F2 C4+F4 C3 C4+F4 | G2 D4+F4 D3 D4+F4 | C3 E4+G4 G2 E4+G4 | "
        "A2 C4+E4 E3 C4+E4 | F2 C4+F4 C3 C4+F4 | G2 D4+F4 D3 D4+F4 | C3 E4+G4 C3 E4+G4",
        beat, harp, 0.9);
    return (steps.from(0.4) * 0.4 + play(tune, beat, bars, 1.5).from(0.6) * 0.7)
        .inRoom(0.35)
        .looped(32 * beat)
        .leveled(music);
}

}  // namespace

const std::vector<Recipe>& recipes() {
    // Built at the first call; other threads that call meanwhile wait until it is complete, which
    // matters as the workers in main() may ask for it at once. Each name becomes a file name and
    // part of a shell command, so names must be unique and consist of letters, digits and
    // underscores.
    static const std::vector<Recipe> list = {
        // The letter wheel.
        {"first_letter", [] { return letter("C5"); }},
        {"second_letter", [] { return letter("D5"); }},
        {"third_letter", [] { return letter("E5"); }},
        {"fourth_letter", [] { return letter("G5"); }},
        {"fifth_letter", [] { return letter("A5"); }},
        {"sixth_letter", [] { return letter("C6"); }},
        {"seventh_letter", [] { return letter("D6"); }},
        {"game_letter_appear",
         [] { return (marimba(pitch("G5"), 0.25) + tap(900, 0.04) * 0.4).finished(0.3); }},
        {"game_shuffle",
         [] { return (rattle(7, 0.05) + sweep(500, 2200, 0.4) * 0.5).inRoom(0.2).finished(soft); }},
        {"word_correct", [] { return notes("C5:0.5 E5:0.5 G5:0.5 C6:2", 0.13, thumbs).finished(loud); }},
        {"word_extra", [] { return notes("A5:0.5 D6:2", 0.12, bells).finished(soft); }},
        {"word_already_found", [] { return notes("E5:0.5 E5:1", 0.15, bars).finished(soft); }},
        {"word_invalid", [] { return (tap(230, 0.12) + tap(190, 0.16).at(0.1)).inRoom(0.2).finished(soft); }},
        {"game_end_level_v2",
         [] {
             // The last chord starts at 3 * 0.08 + 0.16 + 0.08 = 0.48 seconds, and the cheer joins
             // it at 0.55.
             return (notes("C5:0.5 E5:0.5 G5:0.5 C6:1 G5:0.5 C6+E6:4", 0.16, thumbs) + cheer().at(0.55) * 0.6)
                 .finished(loud);
         }},
        {"booster_hammer",
         [] { return (hammer() + chime(pitch("C6"), 0.6).at(0.05) * 0.4).inRoom(0.2).finished(loud); }},
        {"booster_dynamite",
         [] {
             return (sweep(3000, 4200, 0.35) * 0.3 +
                     (glide(110, 38, 0.6, 0.4) + noise(0.7).below(900).fadeOut(0.65)).at(0.35))
                 .inRoom(0.4)
                 .finished(loud);
         }},
        {"booster_fireworks",
         [] {
             return (glide(500, 2400, 0.5) * 0.3 + noise(0.5).below(2500).fadeOut(0.45).at(0.5) * 0.5 +
                     sparkle("G6 E7 C7 G7 E7 C7 D7 G6:4").at(0.55) * 0.6)
                 .inRoom(0.4)
                 .finished(loud);
         }},
        {"prebooster_ants",
         [] { return (rattle(16, 0.045) * 0.7 + notes("E5:0.5 G5:1", 0.2, bars).at(0.5)).finished(soft); }},
        {"prebooster_woodpecker",
         [] {
             Sound knocks;
             // The loudness falls from 1 to 1 - 0.06 * 8 = 0.52. From an eighteenth knock on the
             // factor would be negative.
             for (int i = 0; i < 9; ++i) knocks += tap(1050, 0.06).at(i * 0.055) * (1 - 0.06 * i);
             return knocks.inRoom(0.35).finished(loud);
         }},

        // Buttons and pop-ups.
        {"common_button", [] { return (tap(640, 0.07) + marimba(pitch("C5"), 0.15) * 0.4).finished(soft); }},
        {"tab_switch", [] { return (tap(980, 0.05) + tap(1300, 0.04).at(0.045) * 0.6).finished(0.3); }},
        {"popup_opening",
         [] {
             return (sweep(400, 1500, 0.28) * 0.5 + notes("G4:0.5 C5:1", 0.12, bars).at(0.08)).finished(soft);
         }},
        {"negative_sound", [] { return notes("Eb4:0.5 C4:1", 0.2, bars).finished(soft); }},
        {"text_printing", [] { return tap(1500, 0.025).below(3500).finished(0.14); }},
        {"level_loading",
         [] {
             return (sweep(300, 1400, 0.8) * 0.5 + notes("C4:0.5 G4:0.5 C5:0.5 E5:2", 0.15, harp).at(0.2))
                 .finished(soft);
         }},
        {"polaroid",
         [] {
             return (tap(2100, 0.03) + sweep(1800, 900, 0.5).at(0.06) * 0.5 + tap(700, 0.05).at(0.55))
                 .finished(soft);
         }},
        // The ad that one listens to.
        {"house_song",
         [] {
             return notes("C5:1 E5:1 G5:1 E5:1 A5:1 G5:1 E5:2 D5:1 F5:1 A5:1 F5:1 G5:1 E5:1 C5:3", 0.3,
                          thumbs)
                 .finished(soft);
         }},

        // Rewards.
        {"single_coin", [] { return coin().inRoom(0.2).finished(soft); }},
        {"pile_of_coins", [] { return coins(14, 0.06).inRoom(0.3).finished(loud); }},
        {"purchase",
         [] {
             return (coins(4, 0.07) + notes("C5+E5:0.5 E5+G5:0.5 G5+C6:2", 0.16, thumbs).at(0.25))
                 .finished(loud);
         }},
        {"reward",
         [] {
             return (notes("G4:0.5 C5:0.5 E5:0.5 G5:0.5 C6+E6:4", 0.11, thumbs) +
                     sparkle("C7 E7 G7 C8:4").at(0.5) * 0.35)
                 .finished(loud);
         }},
        {"task_complition",
         [] {
             return (notes("C5:0.5 G5:0.5 E5:0.5 C6:3", 0.17, thumbs) + done().at(0.5) * 0.5).finished(loud);
         }},
        {"daily_bonus_appearing",
         [] {
             return (sweep(500, 2500, 0.6) * 0.35 + sparkle("C6 D6 E6 G6 A6 C7:6").at(0.1)).finished(soft);
         }},
        {"daily_bonus_choose", [] { return notes("E5:0.5 A5:2", 0.13, thumbs).finished(loud); }},
        {"daily_bonus_remaining", [] { return notes("G5+B5:1 E5+G5:2", 0.15, bars).finished(soft); }},
        {"piggybank_shake", [] { return (coins(6, 0.05).below(5000) + rattle(4, 0.09)).finished(soft); }},
        {"piggy_bank_crash",
         [] {
             return (noise(0.25).above(1800).fadeOut(0.23) * 0.5 + tap(1700, 0.2) + chime(2900, 0.3) * 0.4 +
                     coins(12, 0.05).at(0.12))
                 .inRoom(0.3)
                 .finished(loud);
         }},
        {"appearing_egg",
         [] { return (glide(300, 620, 0.16) * 0.5 + marimba(pitch("E5"), 0.4).at(0.12)).finished(soft); }},
        {"cracking_egg",
         [] {
             return (tap(2300, 0.04) + tap(1800, 0.05).at(0.09) + tap(2600, 0.06).at(0.15) +
                     sparkle("E6 A6 C7:4").at(0.25) * 0.5)
                 .finished(soft);
         }},
        {"duck_sound", [] { return (quack(330) + quack(300).at(0.24)).inRoom(0.15).finished(soft); }},

        // The guessing game and the wheel of fortune.
        {"gwo_appear", [] { return notes("C5:0.5 E5:0.5 A5:2", 0.14, bars).finished(soft); }},
        {"gwo_click", [] { return tap(820, 0.06).finished(soft); }},
        {"gwo_spining", [] { return slowingRattle().finished(soft); }},
        {"gwo_cheer", [] { return cheer().finished(loud); }},
        {"wof_appear", [] { return notes("G4:0.5 C5:0.5 E5:0.5 G5:2", 0.12, bars).finished(soft); }},
        {"wof_click", [] { return tap(1100, 0.05).finished(soft); }},
        {"wof_spining", [] { return slowingRattle().finished(soft); }},
        {"wof_cheer", [] { return (cheer() + sparkle("G6 C7 E7 G7:4").at(0.6) * 0.4).finished(loud); }},

        // The farm is being restored.
        {"farmEntrance_FixEngine_broken",
         [] {
             // The seven bursts end at about 0.76 seconds; the knock at 0.8 and the hiss at 0.85
             // follow as the engine stops.
             return (engine(0.7, 9) + tap(300, 0.2).at(0.8) +
                     noise(0.6).below(2500).fadeOut(0.55).at(0.85) * 0.2)
                 .finished(loud);
         }},
        {"farmEntrance_FixEngine_fixing",
         [] { return (rattle(10, 0.09) + hammering(3, 0.3).at(1)).inRoom(0.2).finished(loud); }},
        {"farmEntrance_FixEngine_fixed",
         [] { return (engine(1.6, 22).fadeIn(0.3).fadeOut(0.4) + done().at(1.1)).finished(loud); }},
        {"farmEntrance_FixEntrance",
         [] { return (hammering(5, 0.26) + creak().at(1.3) + done().at(1.7)).inRoom(0.2).finished(loud); }},
        {"farmEntrance_FixSign",
         [] { return (hammering(4, 0.24) + done().at(1)).inRoom(0.2).finished(loud); }},
        {"farmEntrance_ClearRoad",
         [] { return (digging(3) + sweep(500, 1600, 0.5).at(1.4)).finished(loud); }},
        {"farmEntrance_ReplaceMailbox",
         [] {
             return (tap(500, 0.15) + hammering(2, 0.25).at(0.3) + chime(pitch("A5"), 0.8).at(0.9) * 0.6)
                 .finished(loud);
         }},
        {"farmEntrance_PushCar",
         [] {
             // Little of the noise lies below 260 Hz, so it is raised by 1.5 to be heard beside
             // the creaks.
             return (creak() + noise(1.6).below(260).fadeIn(0.5).fadeOut(0.7) * 1.5 + creak().at(0.8) * 0.7)
                 .finished(loud);
         }},
        {"decor_flowers", [] { return planting().finished(loud); }},
        {"decor_flowers_short", [] { return notes("E5:0.5 G5:0.5 C6:2", 0.13, thumbs).finished(soft); }},
        {"stable_FixWalls", [] { return (hammering(6, 0.23) + done().at(1.5)).inRoom(0.25).finished(loud); }},
        {"stable_PaintWalls", [] { return (painting(5) + done().at(2)).finished(loud); }},
        {"stableFixRoof",
         [] {
             // The parts follow each other: the sawing ends at 1.07 seconds, the hammering starts
             // at 1.15 with its last blow at 1.15 + 3 * 0.22 = 1.81, and done() comes at 2.1.
             // Whoever changes a count or a spacing must move what comes later.
             return (sawing(4) + hammering(4, 0.22).at(1.15) + done().at(2.1)).inRoom(0.2).finished(loud);
         }},
        {"stableFixTrough",
         [] {
             return (hammering(3, 0.26) + sweep(1200, 500, 0.7).at(0.8) * 0.6 + done().at(1.4))
                 .finished(loud);
         }},
        {"stableFixQuarterGates",
         [] { return (hammering(4, 0.24) + creak().at(1)).inRoom(0.2).finished(loud); }},
        {"stablePaintQuarterGates", [] { return (painting(4) + done().at(1.6)).finished(loud); }},
        {"stableFixRidingArena",
         [] { return (digging(2) + hammering(4, 0.24).at(1) + done().at(2)).finished(loud); }},
        {"stableReplaceDoor",
         [] {
             return (creak() + tap(260, 0.2).at(0.6) + hammering(3, 0.24).at(0.9)).inRoom(0.2).finished(loud);
         }},
        {"stablePaintDoor", [] { return (painting(4) + done().at(1.6)).finished(loud); }},
        {"stableFixFence",
         [] { return (sawing(3) + hammering(4, 0.22).at(0.9) + done().at(1.8)).inRoom(0.2).finished(loud); }},
        {"stableReplaceGates",
         [] {
             return (tap(240, 0.25) + creak().at(0.3) + hammering(3, 0.24).at(0.8))
                 .inRoom(0.2)
                 .finished(loud);
         }},
        {"stableFixObstacleCourse",
         [] {
             return (hammering(5, 0.22) + notes("C5:0.5 G5:0.5 C6:2", 0.15, thumbs).at(1.3)).finished(loud);
         }},

        // Tracks; they go round without a gap.
        {"music_background", farmMusic},
        {"music_background_level", levelMusic},
        {"seasonal_lobby_music", seasonalLobbyMusic},
        {"seasonal_wordgame_music", seasonalLevelMusic},
        {"gwo_backround",
         [] {
             return fairMusic(60 / 116.0,
                              "E5 G5 C6:2 | A5 F5 C5:2 | B4 D5 G5 F5 | E5:3 - | E5 A5 C6 A5 | F5 A5 C6:2 | "
                              "B5 G5 D5 F5 | C5:3 -");
         }},
        {"wof_backround",
         [] {
             // Eight bars like the tune above, but faster: 15.5 seconds a round instead of 16.6.
             return fairMusic(60 / 124.0,
                              "G5 E5 G5:2 | A5 C6 A5:2 | G5 F5 D5 B4 | C5:3 - | C6 B5 A5 E5 | A5 C6 F5:2 | "
                              "D5 F5 B5 G5 | C6:3 -");
         }},
    };
    return list;
}
