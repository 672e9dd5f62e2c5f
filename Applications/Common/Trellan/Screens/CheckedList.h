#pragma once

#include "Applications/Common/Trellan/Screens/ListPage.h"
#include "Applications/Common/Trellan/Screens/MapView.h"

namespace VKE {
// The list of the plan, the profile or the cross sections, with CHECK, which leads from one finding to the next.
class CheckedListC : public MapViewControllerC {
public:
    // The user has passed over all findings of a check that a conversion has asked for.
    static constexpr long EC_Passed = 10;

    // The list opens with the check, as a conversion wants it.
    void CheckForConversion() { m_oCheckRequest.Notify(0); }

protected:
    struct FindingT {
        std::size_t row;
        ABL::MsgDefC message;
        bool maySkip;
    };

    CheckedListC(VKEditorModelC&, const ABL::MessageIdT& nothingFound);

    // With the chainage and another column
    void AddList(unsigned short tab, unsigned short help, unsigned short secondColumn);

    virtual std::size_t CountRows() const = 0;
    virtual RowsC::CellsT GetCells(std::size_t row) const = 0;
    virtual std::vector<FindingT> FindFaults() const = 0;

    RowsC m_oRows{[this] { return CountRows(); }, [this](std::size_t row) { return GetCells(row); }};
    ListPageC* m_poList = nullptr;

private:
    // False: the user has stopped at a finding
    bool Check();

    const ABL::MessageIdT m_oNothingFound;
    OBS::SubjectC m_oCheckRequest;
    OBS::ObserverC m_oCheckObserver{[this](unsigned short, unsigned long) { Check() && Close(EC_Passed); }};
};
} // namespace VKE
