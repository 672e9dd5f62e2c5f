#pragma once

#include "Applications/WMX/RefLine/Polyline/PolylineModel.h"
#include "Screenkit/Controls/List.h"

// The points that have been staked on a polyline, as the job has them
namespace REF {
// One of them
struct StakedPointT {
    ODM::DbPointResultRefC result;
    StringC id, code;
    ODM::DbGenericResultC record;

    // Inside a transaction
    static StakedPointT Read(ODM::DbPointResultC&);
};

// Each in one transaction; false: the job is as it was, and the user has been told. The id is free.
// Other points with the same id keep theirs.
bool ChangeStakedPoint(const StakedPointT&, const StringC& id, const StringC& code);

// The same position under another id, with a design height that is higher by the correction. Null: nothing is stored
ODM::DbPointResultRefC DuplicateStakedPoint(const StakedPointT&, const StringC& id, const StringC& code,
                                            double correction, ChainageFormatT);

// What is missing reads "-----".
struct StakePolyLineStakedPointsRowDataC {
    StringC chainageText, offset, cutFill, height, designHeight, pointId, code;
    double chainage = 0;
    ODM::DbPointResultRefC result{};
};

// Those of the toolkit's chosen reference, by chainage; of equal ones the newest first. Deleting a row leaves the job
// as it is.
class StakePolyLineStakedPointsListIteratorC : public GUI::IndexListIteratorC {
public:
    using RowT = StakePolyLineStakedPointsRowDataC;

    explicit StakePolyLineStakedPointsListIteratorC(StakePolyLineModelC&);

    // Null when empty
    const RowT* GetRowData() const { return IsEmpty() ? nullptr : &m_aRows[Position()]; }

    unsigned long GetItemCount() const override { return m_aRows.size(); }
    const StringC& GetText(unsigned long index) const override { return m_aRows.at(index).chainageText; }
    bool Search(const StringC& chainage, bool nearest) override;

    // The unique id of the result
    const StringC& GetUniqueStr() const override;
    bool SearchUnique(const StringC&, bool nearest) override;

    // Stays at the same chainage, else goes to the first row
    void Refresh() override;

private:
    bool DeleteAt(unsigned long index) override;

    const UTL::RefPtrC<StakePolyLineModelC> m_poModel;
    std::vector<RowT> m_aRows;
    mutable StringC m_strUnique;
};

// With three sets of columns
class StakePolyLineStakedPointsListCtrlC : public GUI::ListDynCtrlC {
public:
    explicit StakePolyLineStakedPointsListCtrlC(StakePolyLineModelC&);
};
} // namespace REF
