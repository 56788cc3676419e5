#pragma once

#include "ui/guide/GuideGroup.h"

namespace morvane {

// Logs the links of a guide that lead nowhere. The guide system drops them, and the guide would start anywhere, end too
// early or wait in vain.
void CheckGuide(const Guide::GuideGroup& group);

}
