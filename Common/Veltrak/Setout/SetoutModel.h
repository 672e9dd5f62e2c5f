#pragma once

#include "Common/Veltrak/Design/CrossSection.h"
#include "Common/Veltrak/Setout/SetoutData.h"
#include "Screenkit/Model.h"

namespace VK {
// Which terrain model the plan shows, and how
enum class DTMDisplayInfoT { None, Design, Second };
enum class DTMDisplayKindT { Boundary, Triangles };

// Where the height of the design point comes from
enum class DesignHeightT { Design, Manual, JobPoint };

struct HeightSourcesT {
    DesignHeightT designHeight = DesignHeightT::Design;
    bool isDtmActive = false;
    bool is2ndDtmActive = false;
    DTMDisplayInfoT displayInfo = DTMDisplayInfoT::None;
    DTMDisplayKindT displayKind = DTMDisplayKindT::Boundary;
};

// The values of one set-out method by their numbers. One that it does not have reads as empty and is not written.
// Setting announces nothing.
class SetoutModelC : public GUI::ModelC {
public:
    explicit SetoutModelC(const std::vector<SetoutDataTypeT>& groups = {});
    void AddSetoutData(std::unique_ptr<SetoutDataI> data) { m_apoData.push_back(std::move(data)); }

    RCL::DoubleC GetDouble(long id) const { return Get<RCL::DoubleC>(id); }
    RCL::ChainageC GetChainage(long id) const { return Get<RCL::ChainageC>(id); }
    long GetLong(long id) const { return Get<long>(id); }
    bool GetBool(long id) const { return Get<bool>(id); }
    StringC GetStr(long id) const { return Get<StringC>(id); }
    GMP::LineC GetLine(long id) const { return Get<GMP::LineC>(id); }
    GMP::Point3DC GetPt3D(long id) const { return Get<GMP::Point3DC>(id); }

    void SetDouble(long id, const RCL::DoubleC& value) { Set(id, value); }
    void SetChainage(long id, const RCL::ChainageC& value) { Set(id, value); }
    void SetLong(long id, long value) { Set(id, value); }
    void SetBool(long id, bool value) { Set(id, value); }
    void SetStr(long id, const StringC& value) { Set(id, value); }
    void SetLine(long id, const GMP::LineC& value) { Set(id, value); }
    void SetPt3D(long id, const GMP::Point3DC& value) { Set(id, value); }

    // Of whatever type; empty: no such value
    std::optional<SetoutValueT> Find(long id) const;

    void InitValue(long id);

    // All, for a new set-out
    void InitSetoutData();
    void InitSetoutData(long dataType);

    // At the measured point
    const GMP::RefCountPtrC<CrossSectionC>& GetSection() const { return m_poSection; }

    HeightSourcesT m_oHeights;

private:
    template <class Value>
    Value Get(long id) const
    {
        const auto found = Find(id);
        const auto* const value = found ? std::get_if<Value>(&*found) : nullptr;
        return value ? *value : Value();
    }

    void Set(long id, const SetoutValueT&);

    std::vector<std::unique_ptr<SetoutDataI>> m_apoData;
    const GMP::RefCountPtrC<CrossSectionC> m_poSection = GMP::MakeRef<CrossSectionC>();
};

// VAL::ReferenceShiftMode; any other shifts square to the line
inline constexpr long SHIFT_VERTICALLY = 1;

// Computes the ends of the line that the reference shift lays beside two lines of the section. False, and no ends,
// without both; a line that is not cut here is told.
bool CalcShiftedSectionLine(SetoutModelC&);
} // namespace VK
