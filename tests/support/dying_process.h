#pragma once

#include <chrono>
#include <functional>

// Runs the work in a child process and kills it before one of its system calls. False when it came to its end before:
// count the steps up until then, and every moment at which a program can die was tried. What the work uses must exist
// before; threads don't come along.
bool diesAtStep(int step, const std::function<void()>& work);

// The same at any moment, and for whole programs: begins the work in a child process, and kills it so long after the
// work has called `isReady`. False when it came to its end before.
bool diesAfter(std::chrono::milliseconds time,
               const std::function<void(const std::function<void()>& isReady)>& work);
