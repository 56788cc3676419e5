#include "framework/module/AFramework.h"

namespace morvane {

REGISTER(AFramework)

std::unique_ptr<BaseShareFrameParams> AFramework::CreateShareParam() {
    return std::unique_ptr<BaseShareFrameParams>(Create<ShareFrameParams>());
}

}
