# Writes the mark of this build: cmake -P BuildMark.cmake COMPILER FILE
set(text "${CMAKE_ARGV3}")
file(GLOB_RECURSE headers ${CMAKE_CURRENT_LIST_DIR}/../src/*.h)
foreach(header ${headers})
    file(SHA256 ${header} hash)
    string(APPEND text ${hash})
endforeach()
string(SHA256 mark "${text}")
file(WRITE "${CMAKE_ARGV4}" "#include \"startup/update/ScriptModule.h\"\n"
                            "const char morvane::BuildMark[] = \"morvane build ${mark}\";\n")
