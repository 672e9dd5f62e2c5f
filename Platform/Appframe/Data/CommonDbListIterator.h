#pragma once

#include "Appframe/Data/DMSettings.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Toolbox/Text.h"

#include <functional>
#include <optional>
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
// Of the setup in force, in plan; none: no station is set
std::optional<SDI::PositionC> GetStationPlace();

// Records of one job database, by unique id. A field that shows one of them reads no others until somebody counts them
// or walks on.
class CommonDbListIteratorC : public GUI::ListIteratorC {
public:
    enum StateT { ITS_Element = 0, ITS_NoneSelected = 1, ITS_NoElement = 7 };
    explicit CommonDbListIteratorC(ODM::DbDatabaseC*);

    // Null: the measurement job, whichever it is; with another one the list is read anew
    ODM::DbDatabaseC* GetDatabase() const;

    // Re-reads
    void SetDatabase(ODM::DbDatabaseC*);

    // Stays with the job that it has at the moment, for a screen that has opened it.
    void KeepDatabase() { m_poDatabase = GetDatabase(); }

    bool Advance() override;
    bool StepBack() override;
    void Reset(bool toEnd) override;
    bool IsAtBegin() const override;
    bool IsAtEnd() const override;
    bool IsEmpty() const override;
    unsigned long GetItemCount() const override;
    const StringC& GetUniqueStr() const override;
    long GetPosition() const override;
    bool SetPosition(unsigned long index) override;
    bool SearchUnique(const StringC& text, bool nearest) override;

    // Read again, stay on the same record or the nearest
    void Refresh() override;

    // The list's "<None>" entry
    void SelectNone(bool) override;

    StateT GetState() const;

    // 0 without element, and while "<None>" is chosen
    unsigned long GetCurrentUniqueId() const;

    // To the record with this id. False: it is not in the list, the position stays
    bool GoToUniqueId(unsigned long id);

protected:
    // The unique ids in list order
    virtual void Select(std::vector<unsigned long>& ids) = 0;

    // Without reading all: this record if the list has it, or the one beside it in the list; beside 0 are the first and,
    // before it, the last. 0: there is none. Nothing: only Select can tell
    enum BesideT { BE_Itself, BE_Next, BE_Previous };
    virtual std::optional<unsigned long> Find(unsigned long /*id*/, BesideT) const { return std::nullopt; }

    // The text of the current element, read once for each; read(database, id) runs in a read transaction
    const StringC& GetCachedText(const std::function<StringC(ODM::DbDatabaseC*, unsigned long id)>& read) const;

    // Where the list stands, also while "<None>" is chosen
    unsigned long GetPlaceId() const;

private:
    enum ReadT { RD_Nothing, RD_One, RD_All };
    void Read(ReadT) const;
    void ReadAll();
    std::optional<unsigned long> FindInJob(unsigned long id, BesideT) const;
    std::optional<unsigned long> FindBeside(BesideT) const;
    void StandOn(unsigned long id);
    bool Step(BesideT);
    unsigned long GetOpening() const;

    JobPtrC m_poDatabase;
    unsigned long m_ulOpening = 0; // of the job when its records were read
    ReadT m_eRead = RD_Nothing;
    std::vector<unsigned long> m_vecIds; // all, or the current one
    std::size_t m_unIndex = 0;
    int m_lSteps = 0; // while only one was read
    bool m_bNone = false;
    mutable unsigned long m_ulTextOf = 0;
    mutable StringC m_strText;
    mutable StringC m_strUnique;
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

    // The job is needed for points of a line or area; null: the measurement job
    static void CreateFilterList(const DMPointFilterSettingC&, ODM::DbTechnicalPointFilterListC&,
                                 ODM::DbTechnicalPointSortCriterionC&, ODM::DbDatabaseC* = nullptr);
    const StringC& GetElementStr() const override;
    bool Search(const StringC& pointId, bool nearest) override;

    // What to tell the user whose typed id is not in the list
    StringC GetRefusal(const StringC& pointId) const;

    // Marks the point deleted
    bool Delete() override;

protected:
    void Select(std::vector<unsigned long>& ids) override;
    std::optional<unsigned long> Find(unsigned long id, BesideT) const override;

private:
    DMPointFilterSettingC m_oFilter;
};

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

// Code descriptors, element text = code id
class CodesIteratorC : public CommonDbListIteratorC {
public:
    // Use 0: thematic codes of every use, and free ones if wanted
    CodesIteratorC(ODM::DbDatabaseC*, ODM::DbCodeDescriptorC::IntendedUseKindT, bool withFree = false);

    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const;

    // Also while "<None>" is chosen
    ODM::DbCodeDescriptorRefC GetCodeOfRow() const;

    const StringC& GetElementStr() const override;
    const StringC& GetUniqueStr() const override;
    bool SearchUnique(const StringC& text, bool nearest) override;

protected:
    void Select(std::vector<unsigned long>& ids) override;

private:
    ODM::DbCodeDescriptorC::IntendedUseKindT m_eUse;
    const bool m_bWithFree;
    mutable StringC m_strUniqueCode;
};

// The vertices of a multipoint that stand for job points
class GeometryPointIteratorC : public GUI::IndexListIteratorC {
public:
    // Not owned
    GeometryPointIteratorC(GMP::MultipointC*, ODM::DbDatabaseC*);

    unsigned long GetItemCount() const override;

    // The point id
    const StringC& GetText(unsigned long index) const override;

    // By the vertex id
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const;

    bool GetCurrentGeometryPoint(GMP::Point3DC&) const;

    // Keeps the enabled flag
    void UpdateCurrentGeometryPoint(const GMP::Point3DC&);

    // The next one becomes current
    void RemovePoint();

private:
    unsigned Vertex(unsigned long index) const;

    GMP::MultipointC* m_poPoints;
    JobPtrC m_poDatabase;
    mutable StringC m_strText;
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
