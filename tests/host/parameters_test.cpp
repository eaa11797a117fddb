#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>
#include <sstream>

#include "tests/host/installed_modules.h"

namespace {

// A line for each parameter: the format, the product, the number by which projects know it, its name, whether
// it is a switch, and its default.
const char* const ListPath = SOURCE_FOLDER "/tests/host/parameters.txt";

std::vector<std::string> ListParameters(const std::string& product, ZPluginFormat format) {
    const auto plugin = ZLoadPlugin(GetInstalledPath(product, format), format);
    std::vector<std::string> lines;
    for (int index = 0; index < plugin->GetParameterCount(); ++index) {
        std::ostringstream line;
        line << GetFormatName(format) << ' ' << product << ' ' << plugin->GetParameterNumber(index) << ' '
             << plugin->GetParameterName(index) << (plugin->IsSwitch(index) ? " (switch)" : "") << " = "
             << plugin->GetParameterText(index);
        lines.push_back(line.str());
    }
    return lines;
}

std::vector<std::string> ListAllParameters() {
    std::vector<std::string> all;
    for (const std::string& product : ZProductNames)
        for (const ZPluginFormat format : {ZPluginFormat::VST2, ZPluginFormat::VST3})
            std::ranges::copy(ListParameters(product, format), std::back_inserter(all));
    return all;
}

// Saved projects hold the automation of each parameter under its number.
TEST(Parameters, KeepTheirNumbersInSavedProjects) {
    const std::vector<std::string> parameters = ListAllParameters();
    if (getenv("Z_WRITE_PARAMETERS")) {
        std::ofstream list(ListPath);
        for (const std::string& line : parameters) list << line << '\n';
        return;
    }
    std::ifstream list(ListPath);
    std::set<std::string> added(parameters.begin(), parameters.end());
    std::string differences;
    for (std::string line; std::getline(list, line);)
        if (!added.erase(line)) differences += "gone: " + line + '\n';
    for (const std::string& line : added) differences += "new: " + line + '\n';
    EXPECT_TRUE(differences.empty())
        << differences
        << "Where a line is gone, saved projects would automate the wrong parameter: a new one needs a sort "
           "key "
           "(see \"A parameter\" in docs/architecture.md). If all is well, write the list anew:\n"
           "Z_WRITE_PARAMETERS=1 ./test host_tests";
}

}  // namespace
