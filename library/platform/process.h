#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ZPlatform {

// Starts a program, found by PATH, with its own name as the first argument. It gets no descriptors, signal
// settings or blocked signals of the host, and the host never learns that it had a child: neither SIGCHLD nor
// a zombie appears. The exit code when waiting, else 0; nothing, and the reason in errno, when it could not
// be started.
std::optional<int> RunProgram(const std::vector<std::string>& arguments, const std::string& workingDirectory,
                              bool wait);

}  // namespace ZPlatform
