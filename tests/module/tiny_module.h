#pragma once

// What a tiny module shows of itself: where its globals lie, of each kind that a linker may merge, and a
// callback as a host would keep it.
struct TinyModule {
    void* globalLock;
    void* randomGenerator;
    void* inlineGlobal;
    void* templateGlobal;
    int (*callback)();
};
