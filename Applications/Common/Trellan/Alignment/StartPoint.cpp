#include "Applications/Common/Trellan/Alignment/ElementEditor.h"
#include "Registry/Texts.h"

namespace VKE {
namespace {
class StartPointControllerC : public EditorC<GUI::ControllerC> {
public:
    StartPointControllerC(VKEditorModelC& model, ChainT chain) : m_oModel(model), m_eChain(chain)
    {
        SetTitleTok(IsPlan() ? T::PlanStartTitle : T::ProfileStartTitle);
        m_poPage = AddDialog(0,
                             std::make_unique<InputPageC>(model, IsPlan() ? T::PlanStartHelp : T::ProfileStartHelp,
                                                          InputPageC::ToolsT{.inverses = false, .points = true},
                                                          OpenIn(*this), [this] { m_bChanged = true; }),
                             true);
        SetFunctionKey(SHF4, TXT::RESET, [this] { Reset(); });
        Reset();
    }

private:
    bool IsPlan() const { return m_eChain == ChainT::Plan; }

    void Reset()
    {
        const GMP::Point3DC start = m_oModel.GetRoad().GetJoint(m_eChain, 0);
        m_poPage->Show({F_StartChainage, IsPlan() ? F_StartEast : F_StartHeight},
                       {{F_StartChainage, m_oModel.GetRoad().GetChainage(m_eChain, 0)},
                        {F_StartEast, start.GetX()},
                        {F_StartNorth, start.GetY()},
                        {F_StartHeight, start.GetY()}});
        m_bChanged = false;
    }

    void OnF1Pressed() override
    {
        ValuesC v;
        if (!m_poPage->TakeInput() || !m_poPage->Take(v))
            return;
        const RoadT& road = m_oModel.GetRoad();
        const GMP::VertexC start =
            IsPlan() ? GMP::VertexC(v[F_StartEast], v[F_StartNorth])
                     : GMP::VertexC(v[F_StartChainage] - road.alignment.GetStartChainage(), v[F_StartHeight]);
        const auto way = GMP::Plan::Between(road.GetJoint(m_eChain, 0), start);
        const bool isMoved = std::max(std::abs(way.x), std::abs(way.y)) >= GTK::TOLERANCE * (1 - 1e-4);
        const auto movesAll = isMoved ? ConfirmFollowingAdjustment(road.Get(m_eChain), 0) : true;
        const auto edit = [&](RoadT& changed) {
            return (!IsPlan() || changed.SetStartChainage(v[F_StartChainage])) &&
                   (!isMoved || changed.MoveStart(m_eChain, start, *movesAll));
        };
        if (!m_bChanged || !movesAll || ChangeChain(m_oModel, edit))
            Close(EC_KEY_CONT);
    }

    VKEditorModelC& m_oModel;
    const ChainT m_eChain;
    InputPageC* m_poPage;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeStartPointController(VKEditorModelC& model, ChainT chain)
{
    return std::make_unique<StartPointControllerC>(model, chain);
}
} // namespace VKE
