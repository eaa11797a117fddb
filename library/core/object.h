#pragma once

// The root of every polymorphic class: objects are created with new, have one owner and are deleted through
// it.
class ZObject {
public:
    virtual ~ZObject() = default;
};
