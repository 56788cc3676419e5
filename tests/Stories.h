#pragma once

#include <cstdlib>

namespace morvane {

// The number of random stories that a test plays: `usual`, or more of them by the environment variable STORIES. A
// story's number is its seed.
//
//     for (int seed = 1; seed <= StoryCount(20); ++seed) Play(seed);
inline int StoryCount(int usual) {
    const char* count = std::getenv("STORIES");
    return count ? std::atoi(count) : usual;
}

}
