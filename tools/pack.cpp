// Packs authored content: see ContentPacker.h for what lies in its folder.
#include "ContentPacker.h"

#include <cstdio>

int main(int count, char** arguments) {
    const std::string first = count > 1 ? arguments[1] : "";
    const bool isUpdate = first == "--update";
    if (count != (isUpdate ? 6 : 4)) {
        std::puts("Usage: pack CONTENT DATA KEY                   makes the data folder of a program\n"
                  "       pack --update CONTENT DATA SERVER KEY   makes the updates for programs with that data\n"
                  "KEY is the file of the key that signs the scripts in updates. It is made if it is missing.");
        return 2;
    }
    morvane::ContentPacker packer;
    packer.key = ModuleKey(arguments[count - 1]);
    std::string problem = packer.Read(arguments[1 + isUpdate]);
    if (problem.empty())
        problem = isUpdate ? packer.WriteUpdate(arguments[3], arguments[4]) : packer.WriteData(arguments[2]);
    if (!problem.empty()) std::fprintf(stderr, "error: %s\n", problem.c_str());
    return problem.empty() ? 0 : 1;
}
