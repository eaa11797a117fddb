#pragma once

// What a tiny module shows of itself: where its globals lie, of every kind that a linker may merge, and a
// callback as a host would keep it.
struct TinyModule {
    void* libraryGlobal;
    void* inlineGlobal;
    void* templateGlobal;
    int (*callback)();
};
