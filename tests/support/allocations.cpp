#include "tests/support/allocations.h"

#include <cerrno>
#include <cstdlib>

namespace {
thread_local size_t allocationCount = 0;
}

size_t AllocationCount() {
    return allocationCount;
}

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

// The sanitizers bring their own allocator, which reports to hooks.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, size_t),
                                                         void (*onFree)(const volatile void*));

static const int hooks = __sanitizer_install_malloc_and_free_hooks(
    [](const volatile void*, size_t) { ++allocationCount; }, [](const volatile void*) {});

#else

// A program's own allocation functions come before those of the C library, for every library that it loads.
#define REPLACEMENT __attribute__((visibility("default")))

extern "C" {
void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* block, size_t size);
void* __libc_memalign(size_t alignment, size_t size);

REPLACEMENT void* malloc(size_t size) {
    ++allocationCount;
    return __libc_malloc(size);
}

REPLACEMENT void* calloc(size_t count, size_t size) {
    ++allocationCount;
    return __libc_calloc(count, size);
}

REPLACEMENT void* realloc(void* block, size_t size) {
    ++allocationCount;
    return __libc_realloc(block, size);
}

REPLACEMENT void* aligned_alloc(size_t alignment, size_t size) {
    ++allocationCount;
    return __libc_memalign(alignment, size);
}

REPLACEMENT void* memalign(size_t alignment, size_t size) {
    ++allocationCount;
    return __libc_memalign(alignment, size);
}

REPLACEMENT int posix_memalign(void** block, size_t alignment, size_t size) {
    if (alignment < sizeof(void*) || (alignment & (alignment - 1))) return EINVAL;
    ++allocationCount;
    void* allocated = __libc_memalign(alignment, size);
    if (!allocated) return ENOMEM;
    *block = allocated;
    return 0;
}
}

#endif
