#include "Appframe/Shell/PlugIn.h"

#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Applications/Common/COGO/Area/Choose.h"
#include "Applications/Common/COGO/Calculations/CurveCalcs.h"
#include "Applications/Common/COGO/Calculations/Intersection.h"
#include "Applications/Common/COGO/Calculations/Traverse.h"
#include "Applications/Common/COGO/Inverse/CurveInverse.h"
#include "Applications/Common/COGO/Inverse/Inverse.h"
#include "Applications/Common/COGO/Screens/ModifyValue.h"
#include "Applications/Common/COGO/Shell/Application.h"
#include "Applications/Common/COGO/Shift/MatchedPoints.h"
#include "Applications/Common/COGO/Shift/ShiftRotateScale.h"
#include "Common/Inverses/LastInverses.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"

namespace COG {
namespace {
// Makes its controller only when it has been allowed to start.
template <class ControllerT>
class SingleControllerAppC : public GUI::SingleControllerAppC {
    void OnInitApplication() override { SetController(std::make_unique<ControllerT>()); }
};

template <class ControllerT>
unsigned long StartAlone(unsigned long number, int a, int b)
{
    return ABL::StartApplication(std::make_unique<SingleControllerAppC<ControllerT>>(),
                                 std::make_unique<ABL::DefaultExecuteTesterC>(), number, a, b);
}

// A function as a controller for the menu, as a command, and as an application of its own
template <class ControllerT, unsigned short Controller, unsigned long Number, unsigned short ListTok,
          unsigned short MenuTok>
class FunctionC {
public:
    static unsigned long Start(int a, int b) { return StartAlone<ControllerT>(Number, a, b); }

private:
    ABL::ControllerFactoryC<ControllerT, Controller> m_oController;
    ABL::ControllerCommandFactoryC<ControllerT, Number, ABL::CT_Controller, ListTok, MenuTok, APPLICATION,
                                   ABL::DefaultExecuteTesterC>
        m_oCommand;
};

ABL::PlugInC<CogoApplicationC, APPLICATION> s_oPlugIn(GetVersion());

FunctionC<InverseControllerC, CTR::CogoInverse, CMD::CogoInverse, T::InverseCommand, T::InverseMenu> s_oInverse;
FunctionC<TraverseControllerC, CTR::CogoTraverse, CMD::CogoTraverse, T::TraverseCommand, T::TraverseEntry> s_oTraverse;
FunctionC<IntersectionControllerC, CTR::CogoIntersection, CMD::CogoIntersection, T::IntersectionCommand,
          T::IntersectionEntry>
    s_oIntersection;
FunctionC<LineCalcsControllerC, CTR::CogoLineCalcs, CMD::CogoLineCalcs, T::LineCalcsCommand, T::LineCalcsEntry>
    s_oLines;
FunctionC<ArcCalcsControllerC, CTR::CogoArcCalcs, CMD::CogoArcCalcs, T::ArcCalcsCommand, T::ArcCalcsEntry> s_oArcs;
FunctionC<ShiftRotateScaleControllerC, CTR::CogoShiftRotateScale, CMD::CogoShiftRotateScale, T::ShiftCommand,
          T::ShiftEntry>
    s_oShift;
FunctionC<AreaDivChooseControllerC, CTR::CogoAreaDivision, CMD::CogoAreaDivision, T::AreaDivisionCommand,
          T::AreaDivisionEntry>
    s_oAreaDivision;
FunctionC<InversePtLineControllerC, CTR::CogoPointToLine, CMD::CogoPointToLine, T::PtToLineCommand, T::PtToLineEntry>
    s_oPointToLine;
FunctionC<InversePtArcControllerC, CTR::CogoPointToArc, CMD::CogoPointToArc, T::PtToArcCommand, T::PtToArcEntry>
    s_oPointToArc;
FunctionC<InversePtCurrPosControllerC, CTR::CogoCurrentPosition, CMD::CogoCurrentPosition, T::CurrentPosCommand,
          T::CurrentPosEntry>
    s_oCurrentPosition;

ABL::ControllerFactoryC<MatchPntTablePanelControllerC, CTR::CogoMatchedPoints> s_oMatchedPoints;
ABL::ControllerFactoryC<LastInverseControllerC, CTR::CogoLastInverses> s_oLastInverses;
ABL::ControllerFactoryC<ModifyValueControllerC, CTR::CogoModifyValue> s_oCalculator;
ABL::ControllerFactoryC<ABL::DMPointNewControllerC, CTR::CogoTraverseResult> s_oTraverseResult;
ABL::ControllerFactoryC<ABL::DMPointNewControllerC, CTR::CogoIntersectionResult> s_oIntersectionResult;
} // namespace
} // namespace COG

extern "C" {
unsigned long Start10020(int a, int b)
{
    return COG::s_oPlugIn.Start(a, b);
}

unsigned long Start10021(int a, int b)
{
    return COG::s_oInverse.Start(a, b);
}

unsigned long Start10022(int a, int b)
{
    return COG::s_oTraverse.Start(a, b);
}

unsigned long Start10023(int a, int b)
{
    return COG::s_oIntersection.Start(a, b);
}

unsigned long Start10024(int a, int b)
{
    return COG::s_oLines.Start(a, b);
}

unsigned long Start10025(int a, int b)
{
    return COG::s_oArcs.Start(a, b);
}

unsigned long Start10026(int a, int b)
{
    return COG::s_oShift.Start(a, b);
}

unsigned long Start10027(int a, int b)
{
    return COG::s_oAreaDivision.Start(a, b);
}

unsigned long Start10028(int a, int b)
{
    return COG::StartAlone<COG::MatchPntTablePanelControllerC>(10028, a, b);
}

unsigned long Start10029(int a, int b)
{
    return COG::s_oPointToLine.Start(a, b);
}

unsigned long Start12200(int a, int b)
{
    return COG::s_oPointToArc.Start(a, b);
}

unsigned long Start12201(int a, int b)
{
    return COG::s_oCurrentPosition.Start(a, b);
}
}
