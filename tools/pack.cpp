// Packs authored content: see ContentPacker.h for what lies in its folder.
#include "ContentPacker.h"

#include <cstdio>

int main(int count, char** arguments) {
    const std::string first = count > 1 ? arguments[1] : "";
    if (!(count == 3 || (count == 5 && first == "--update"))) {
        std::puts("Usage: pack CONTENT DATA                   makes the data folder of a program\n"
                  "       pack --update CONTENT DATA SERVER   makes the updates for programs with that data");
        return 2;
    }
    const bool isUpdate = count == 5;
    morvane::ContentPacker packer;
    std::string problem = packer.Read(arguments[1 + isUpdate]);
    if (problem.empty())
        problem = isUpdate ? packer.WriteUpdate(arguments[3], arguments[4]) : packer.WriteData(arguments[2]);
    if (!problem.empty()) std::fprintf(stderr, "error: %s\n", problem.c_str());
    return problem.empty() ? 0 : 1;
}
