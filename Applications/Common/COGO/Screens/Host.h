#pragma once

#include "Applications/Common/COGO/Shell/Ids.h"
#include "Screenkit/Opener.h"

namespace COG {
// With the texts of coordinate geometry
template <class BaseT>
class HostC : public GUI::OpenerC<BaseT> {
public:
    HostC() : GUI::OpenerC<BaseT>(APPLICATION) {}
};
} // namespace COG
