#pragma once

#include "Applications/Common/Trellan/Road/Methods.h"
#include "Applications/Common/Trellan/Screens/MethodEditor.h"

namespace VKE {
// All that sets the editor of one kind of element apart from the others
struct ElementKindT {
    struct ElementMethodT {
        MethodT method;
        MakeElementT make;

        // In place of the kind's own
        std::optional<ABL::MessageIdT> refusal{};
    };

    ChainT chain;
    unsigned short name;
    unsigned short title;
    unsigned short help;
    ABL::MessageIdT refusal;
    short SettingsT::*method;

    // Before the inputs of each method
    FieldsT common;
    std::vector<ElementMethodT> methods;
    FieldsT details;

    bool takesPoints = false;
    bool isBloss = false;
};

// In the order of their menus
const std::vector<ElementKindT>& GetElementKinds();

const ElementKindT& GetKind(ChainT, const GMP::SegmentC&);
} // namespace VKE
