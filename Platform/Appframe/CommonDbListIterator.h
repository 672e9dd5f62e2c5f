#pragma once

#include "Appframe/DMSettings.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/Fwd.h"
#include "Screenkit/List.h"
#include "Screenkit/ListIterator.h"
#include "Toolbox/Text.h"

#include <vector>

namespace ABL {
class AreaListIteratorC;
class CodesIteratorC;
class CommonDbListIteratorC;
class GenericFeatureListCtrlC;
class GenericFeatureListIteratorC;
class GeometryPointIteratorC;
class LineListIteratorC;
class PointListIteratorC;
} // namespace ABL
namespace GMP {
class MultipointC;
class Point3DC;
} // namespace GMP
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Records of one job database, by unique id
class CommonDbListIteratorC : public GUI::ListIteratorC {
public:
    enum StateT { ITS_Element = 0, ITS_NoneSelected = 1, ITS_NoElement = 7 };
    explicit CommonDbListIteratorC(ODM::DbDatabaseC*);

    // re-reads
    ODM::DbDatabaseC* GetDatabase() const;
    void SetDatabase(ODM::DbDatabaseC*);

    bool Advance() override;
    bool StepBack() override;
    void Reset(bool toEnd) override;
    bool IsAtBegin() const override;
    bool IsAtEnd() const override;
    bool IsEmpty() const override;
    unsigned long GetItemCount() const override;
    const StringC& GetUniqueStr() const override;

    // Read again, stay on the same record or the nearest
    void Refresh() override;

    // The list's "<None>" entry
    void SelectNone(bool) override;

    StateT GetState() const;

    // 0 without element
    unsigned long GetCurrentUniqueId() const;

protected:
    // The unique ids in list order
    virtual void Select(std::vector<unsigned long>& ids) = 0;

    void UpdateState();
};
} // namespace ABL

namespace ABL {
// One row per technical point, element text = point id
class PointListIteratorC : public CommonDbListIteratorC {
public:
    explicit PointListIteratorC(ODM::DbDatabaseC*, const DMPointFilterSettingC& = {}, bool noneEntry = false);
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const;

    // Change it, then Refresh()
    DMPointFilterSettingC* GetFilterSetting();

    static StringC CreateUniqueString(const ODM::DbTechnicalPointRefC&);
    static void CreateFilterList(const DMPointFilterSettingC&, ODM::DbTechnicalPointFilterListC&,
                                 ODM::DbTechnicalPointSortCriterionC&);
    const StringC& GetElementStr() const override;

protected:
    void Select(std::vector<unsigned long>& ids) override;
};

// Element text = feature id
class GenericFeatureListIteratorC : public CommonDbListIteratorC {
    // 6 = planes
public:
    GenericFeatureListIteratorC(long featureType, ODM::DbDatabaseC*);

    ODM::DbFeatureRefC GetCurrentFeatureRef() const;
    const StringC& GetElementStr() const override;

protected:
    void Select(std::vector<unsigned long>& ids) override;
};
class LineListIteratorC : public GenericFeatureListIteratorC {
public:
    explicit LineListIteratorC(ODM::DbDatabaseC*, const DMLineFilterSettingC& = {}, bool noneEntry = false);
};
class AreaListIteratorC : public GenericFeatureListIteratorC {
public:
    explicit AreaListIteratorC(ODM::DbDatabaseC*, const DMAreaFilterSettingC& = {}, bool noneEntry = false);
};

// Code descriptors, element text = code id
class CodesIteratorC : public CommonDbListIteratorC {
    // 0 = thematic codes of every use
public:
    CodesIteratorC(ODM::DbDatabaseC*, ODM::DbCodeDescriptorC::IntendedUseKindT);

    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const;

    // Empty for a null reference
    static StringC CreateUniqueString(const ODM::DbCodeDescriptorRefC&);

    static ODM::DbCodeDescriptorRefC CreateRefFromUniqueString(const StringC&, ODM::DbDatabaseC*);
    const StringC& GetElementStr() const override;

protected:
    void Select(std::vector<unsigned long>& ids) override;
};

// The vertices of a multipoint that stand for job points
class GeometryPointIteratorC : public GUI::IndexListIteratorC {
    // Not owned
public:
    GeometryPointIteratorC(GMP::MultipointC*, ODM::DbDatabaseC*);

    // The point id
    unsigned long GetItemCount() const override;
    const StringC& GetText(unsigned long index) const override;

    // By the vertex id
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const;

    bool GetCurrentGeometryPoint(GMP::Point3DC&) const;
    bool IsCurrentEnabled() const;
    void EnableCurrent(bool);

    // Keeps the enabled flag
    void UpdateCurrentGeometryPoint(const GMP::Point3DC&);

    // The next one becomes current
    void RemovePoint();
};

// Table of features
class GenericFeatureListCtrlC : public GUI::ListDynCtrlC {
    // Not owned
public:
    GenericFeatureListCtrlC(long featureType, GenericFeatureListIteratorC*);

    // Default: name, date, time
    virtual void SetUpColumns();

    bool GetRow(GUI::ListIteratorC*, GUI::RowC*) override;
};
} // namespace ABL
