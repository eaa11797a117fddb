#pragma once

#include <string>

// While it lives, the user has stored nothing yet. Make it before the plug-in.
class EmptyHome {
public:
    EmptyHome();
    ~EmptyHome();

    // The name may have folders, which are made.
    void Write(const std::string& name, const std::string& text) const;

    const std::string folder;

private:
    const std::string before;
};
