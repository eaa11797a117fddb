#pragma once

// What a tiny module shows to the test: the addresses of its globals, one of each kind that a linker may
// merge, and a callback such as hosts keep.
struct TinyModule {
    void* globalLock;
    void* randomGenerator;
    void* inlineGlobal;
    void* templateGlobal;
    int (*callback)();
};
