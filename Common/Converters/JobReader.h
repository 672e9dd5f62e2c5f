#pragma once

#include "Jobstore/DbCode.h"
#include "Obsrecords/DisplayAttributes.h"
#include "Obsrecords/Position.h"
#include "Shapecalc/CircularArc.h"
#include "Unitswap/Converter.h"

#include <optional>
#include <vector>

// What an export takes from a job, as plain values in the local grid. All of it is read inside a transaction.
namespace EXP {
struct CodeT {
    struct AttributeT {
        StringC name;
        StringC value;
    };
    StringC id{};
    StringC description{};
    std::optional<StringC> group{};
    std::vector<AttributeT> attributes{}; // those that have a value
    ODM::DbCodeDescriptorC::StringableFlagT linework{};
    double editTime = 0;
};
using CodesT = std::vector<CodeT>;

CodesT ReadCodes(const ODM::DbCodeInstanceSetC*);
StringC ReadPointId(const ODM::DbTechnicalPointRefC&);

// A straight or an arc of less than a full circle. The ids of its ends are those of job points.
struct PieceT {
    enum class KindT { Line, Irregular /* a chord of a curve that is no circle */, Arc };
    KindT kind;
    GMP::VertexC from, to;

    // Arcs only; the turn is positive to the left
    double turn = 0;
    double radius = 0;
    GMP::VertexC centre{};
    unsigned long midPoint = 0; // the job point that it was laid through
};

struct FeatureT {
    // Pieces without a gap; of an area the outer ring, then the holes
    using PathT = std::vector<PieceT>;

    StringC id{};
    bool isArea = false;
    SDI::DisplayAttributesC display{};
    CodesT codes{};
    std::vector<PathT> paths{};

    unsigned long GetPieceCount() const;
    double GetArea() const;
};

// The job's own coordinate system; null: it has none
ODM::DbTransformationSetRefC GetJobTrfSet(const ODM::DbDatabaseC&);

class JobReaderC {
public:
    explicit JobReaderC(ODM::DbDatabaseC&);

    // Each: none when the job's coordinate system cannot make it
    std::optional<SDI::PositionC> ToGrid(const SDI::PositionC&) const;
    std::optional<SDI::PositionC> ToWgs84(const SDI::PositionC&) const;
    std::optional<SDI::PositionC> ToWgs84Cartesian(const SDI::PositionC&) const;

    // The geoid or CSCS file for want of which a position could not be converted; empty: none
    const StringC& GetMissingFile() const { return m_strMissingFile; }

    // East, north and the height or NaN
    std::optional<GMP::VertexC> GetPlace(const SDI::PositionC&) const;

    // As it runs now (ABL::ReadOutline). None: it has no piece, or one without a place.
    std::optional<FeatureT> ReadFeature(const ODM::DbFeatureRefC&) const;

private:
    ODM::DbDatabaseC& m_oJob;
    CVT::ConverterC m_oConverter;
    mutable StringC m_strMissingFile;
};
} // namespace EXP
