#include <algorithm>
#include <cstdlib>
#include <new>

// The address sanitizer brings its own `new`.
#if defined(__GLIBC__) && !__has_feature(address_sanitizer)
#    include <sys/mman.h>

namespace {

constexpr std::size_t largePage = 2 << 20, mostLeftOver = largePage / 2;

// Thousands of small pages take longer to come than a picture takes to be read or painted. The end comes in small ones
// where too much of a large one would be left over.
void* takeLargePages(std::size_t size) {
    const std::size_t whole = (size + mostLeftOver) / largePage * largePage;
    void* memory = nullptr;
    if (posix_memalign(&memory, largePage, std::max(size, whole)) != 0) return nullptr;
    madvise(memory, whole, MADV_HUGEPAGE);
    return memory;
}

}  // namespace

// All other forms of `new` and `delete` call these two.
void* operator new(std::size_t size) {
    const bool isSmall = size + mostLeftOver < largePage;
    void* memory = isSmall ? std::malloc(size > 0 ? size : 1) : takeLargePages(size);
    if (!memory) throw std::bad_alloc();
    return memory;
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

#endif
