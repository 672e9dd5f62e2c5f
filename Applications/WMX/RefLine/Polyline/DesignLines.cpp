#include "Applications/WMX/RefLine/Polyline/DesignLines.h"

namespace REF {
DesignLinesC::DesignLinesC(GUI::StandardDialogC& page, StakePolyLineModelC& model, OnEnteredT onEntered)
    : m_oPage(page), m_poModel(&model), m_fnOnEntered(std::move(onEntered))
{}

L* DesignLinesC::AddChainage(long id, int label)
{
    L* const line = AddInput(m_oPage, id, label, {}, MAX_CHAINAGE);
    const auto show = [this](L& shown) {
        ShowValue(*AsChainage(&shown, m_poModel->GetConfigModel().m_eChainageFormat), m_poModel->GetPoint().chainage);
    };
    line->Bind(show, {});
    m_lChainageId = id;
    return Watch(line, [this](double chainage) { m_poModel->SetChainage(chainage); });
}

L* DesignLinesC::AddOffset(long id, int label)
{
    constexpr double MAX_OFFSET = 2000;
    L* const line = AddInput(m_oPage, id, label, {}, MAX_OFFSET);
    const auto show = [this](L& shown) {
        const bool isSpecific = m_poModel->HasSpecificOffset();
        const double limit = isSpecific ? GUI::NoBound : MAX_OFFSET;
        shown.GetNumberInputCtrl()->SetRangeStd(-limit, limit);
        Enable(&shown, !isSpecific);
        ShowValue(shown, m_poModel->GetPoints().GetOffset());
    };
    line->Bind(show, {});
    return Watch(line, [this](double offset) { m_poModel->SetOffset(offset); });
}

L* DesignLinesC::Watch(L* line, std::function<void(double)> take)
{
    m_mapTakers[line->GetId()] = std::move(take);
    m_oObserver.Attach(line->GetSubject());
    return line;
}

void DesignLinesC::OnChanged(unsigned short event, unsigned long datum)
{
    const long id = static_cast<long>(datum);
    L& line = *GetLine(m_oPage, id);
    const double value = line.GetValueStd();
    if (!IsEntered(event, line))
        return;
    const auto take = [this, id, value] {
        m_mapTakers.at(id)(value);
        if (m_poModel->GetPoint().status == GTK::GtkDesignPointC::StatusT::BeyondCentre)
            m_oPage.SetFocus(m_lChainageId);
    };
    m_fnOnEntered(take, id == m_lChainageId);
}
} // namespace REF
