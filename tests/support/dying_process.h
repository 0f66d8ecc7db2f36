#pragma once

#include <functional>

// Runs the work in a child process and kills it before one of its system calls. False when it came to its end before:
// count the steps up until then, and every moment at which a program can die was tried. What the work uses must exist
// before; threads don't come along.
bool diesAtStep(int step, const std::function<void()>& work);
