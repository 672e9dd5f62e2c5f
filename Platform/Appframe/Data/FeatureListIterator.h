#pragma once

#include "Appframe/Data/DMSettings.h"
#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Screenkit/Controls/List.h"

namespace ABL {
// Element text = feature id
class GenericFeatureListIteratorC : public CommonDbListIteratorC {
public:
    // ODM::DbFeatureC::FeatureTypeT; 6 = planes
    GenericFeatureListIteratorC(long featureType, ODM::DbDatabaseC*);

    ODM::DbFeatureRefC GetCurrentFeatureRef() const;
    const StringC& GetElementStr() const override;

    // Marks the feature deleted
    bool Delete() override;

protected:
    // Features with geometry of these kinds (bit value 1 << GMP::GeometryBaseC::TypeT)
    GenericFeatureListIteratorC(unsigned long geometryTypes, ODM::DbDatabaseC*, const DMLineFilterSettingC&,
                                bool noneEntry);

    void Select(std::vector<unsigned long>& ids) override;

private:
    long m_lFeatureType;
    unsigned long m_ulGeometryTypes = 0;
    DMLineFilterSettingC m_oFilter;
};
class LineListIteratorC : public GenericFeatureListIteratorC {
public:
    explicit LineListIteratorC(ODM::DbDatabaseC*, const DMLineFilterSettingC& = {}, bool noneEntry = false);
};
class AreaListIteratorC : public GenericFeatureListIteratorC {
public:
    explicit AreaListIteratorC(ODM::DbDatabaseC*, const DMAreaFilterSettingC& = {}, bool noneEntry = false);
};

// Table of features
class GenericFeatureListCtrlC : public GUI::ListDynCtrlC {
public:
    // The iterator is not owned
    GenericFeatureListCtrlC(long featureType, GenericFeatureListIteratorC*);

    // Called when the table is first shown; default: name, date, time
    virtual void SetUpColumns();

    void OnShow() override;
    bool GetRow(GUI::ListIteratorC*, GUI::RowC*) override;

private:
    bool m_bSetUp = false;
};
} // namespace ABL
